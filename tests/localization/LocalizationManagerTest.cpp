#include "common/localization/LocalizationManager.h"

#include <gtest/gtest.h>

#include "Translated.h"
#include "base/Log.h"
#include "common/localization/ShipSkinNames.h"
#include "common/localization/UiStrings.h"
#include "engine/Preferences.h"

namespace {

LocalizationManager& AddManager(Program& program) {
  return program.scene.Add("Localization").Add<LocalizationManager>();
}

}  // namespace

TEST(LocalizationManager, FallsBackToTurkishThenToTheCaller) {
  const Translated game(GameLanguage::German, {{.key = "A", .turkish = "bir", .german = "eins"},
                                               {.key = "B", .turkish = "iki", .german = " "},
                                               {.key = "C"},
                                               {.key = "A", .turkish = "son", .german = "zuletzt"}});
  const LocalizationManager& manager = *LocalizationManager::Instance();
  EXPECT_EQ(manager.Get("A", "x"), "zuletzt");
  EXPECT_EQ(manager.Get("B", "x"), "iki");
  EXPECT_EQ(manager.Get("C", "x"), "x");
  EXPECT_EQ(manager.Get("?", " "), "?");
  EXPECT_EQ(manager.Get(" ", "x"), "");
}

TEST(LocalizationManager, RemembersTheChosenLanguage) {
  const TemporaryFolder data;
  {
    Program program({.dataFolder = data.path()});
    const Program::Use use(program);
    LocalizationManager& manager = AddManager(program);
    int changes = 0;
    manager.onLanguageChanged.SubscribeForever([&] { ++changes; });
    manager.SetLanguage(GameLanguage::Romanian);
    manager.SetLanguage(GameLanguage::Romanian);
    EXPECT_EQ(changes, 2);
    AddManager(program);
    EXPECT_EQ(LocalizationManager::Instance(), &manager) << "a later scene's manager gives way";
  }
  Program program({.dataFolder = data.path()});
  const Program::Use use(program);
  EXPECT_EQ(AddManager(program).CurrentLanguage(), GameLanguage::Romanian);
}

TEST(LocalizationManager, TakesTheDefaultForASavedValueThatIsNoLanguage) {
  Program program({});
  const Program::Use use(program);
  program.preferences.SetInt("SelectedGameLanguage", 9);
  program.scene.Build("Localization", [](Object& object) {
    object.Add<LocalizationManager>().defaultLanguage = GameLanguage::Spanish;
  });
  EXPECT_EQ(LocalizationManager::Instance()->CurrentLanguage(), GameLanguage::Spanish);
}

TEST(LocalizationManager, FollowsTheDevice) {
  EXPECT_EQ(LocalizationManager::FromSystemLanguage("de_AT"), GameLanguage::German);
  EXPECT_EQ(LocalizationManager::FromSystemLanguage("tr"), GameLanguage::Turkish);
  EXPECT_EQ(LocalizationManager::FromSystemLanguage("ja_JP"), GameLanguage::English);
  EXPECT_EQ(LocalizationManager::FromSystemLanguage("en_US_POSIX"), GameLanguage::English);
}

// Whoever leaves a comma too many may not see it in his own language.
TEST(LocalizationManager, AFaultyFileCostsNobodyMoreThanItsTexts) {
  const TemporaryFolder folder;
  const Path texts = folder.path() / "texts";
  for (const char* kind : {"localization", "phrases"}) {
    std::filesystem::create_directories(texts / kind);
    WriteFile(texts / kind / "a.json", "[,]");
    WriteFile(texts / kind / "b.json", R"([{"key": "A", "turkish": "bir", "german": "eins"}])");
  }
  WriteFile(texts / "ship-names.json", "{,}");
  const LogRecorder log;
  Program program({.resourceFolders = {folder.path()}});
  const Program::Use use(program);
  AddManager(program).SetLanguage(GameLanguage::German);
  EXPECT_EQ(LocalizationManager::L("A", "x"), "eins");
  ASSERT_TRUE(UiStrings::Get("bir", GameLanguage::German));
  EXPECT_EQ(ShipSkinNames::Localized("Altın Martı", GameLanguage::German), "Altın Martı");
  for (const char* file : {"localization/a.json", "phrases/a.json", "ship-names.json"})
    EXPECT_TRUE(log.Has(file)) << file;
}
