#include <gmock/gmock.h>

#include "world/WorldSubjects.h"

namespace {

const Path kProject = CORVANE_SOURCE_DIR;

// A project of its own, with one word of a recipe changed.
void Misspell(const Path& project, const std::string& recipe, std::string_view word, std::string_view wrong) {
  std::filesystem::create_directories(project / "content");
  std::filesystem::copy(kProject / "content/art", project / "content/art",
                        std::filesystem::copy_options::recursive);
  std::string text = ReadFile(project / recipe).value();
  text.replace(text.find(word), word.size(), wrong);
  WriteFile(project / recipe, text);
}

TEST(WorldPictures, ABrokenRecipeNamesItsPlace) {
  const TemporaryFolder folder;
  Misspell(folder.path(), "content/art/ships.json", "\"hull\": \"sloop\"", "\"hull\": \"sloup\"");
  EXPECT_THAT([&] { ShipJobs(ArtFolder(folder.path(), folder.path())); },
              testing::ThrowsMessage<std::runtime_error>(
                  "content/art/ships.json: skins[0].hull: there is no \"sloup\""));
}

// No clock, no chance, no order of threads may show in a picture.
TEST(WorldPictures, AreTheSameEachTime) {
  const TemporaryFolder first, second;
  for (const TemporaryFolder* target : {&first, &second}) {
    const ArtFolder folder(kProject, target->path());
    TowerJobs(folder).back()();
    EffectJobs(folder).front()();
  }
  for (const char* picture : {"Towers/tower_2.png", "Effects/explosion.png"}) {
    EXPECT_TRUE(ReadFile(first.path() / picture).value() == ReadFile(second.path() / picture)) << picture;
  }
}

}  // namespace
