#include "common/localization/LocalizationManager.h"

#include <unicode/uloc.h>

#include <algorithm>

#include "base/Text.h"
#include "common/localization/FollowsLanguage.h"
#include "common/localization/ServerTextTranslator.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"

namespace {

const ProgramLocal<Ref<LocalizationManager>> instance;

}  // namespace

LocalizationManager* LocalizationManager::Instance() {
  return instance->Get();
}

void LocalizationManager::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.Add("Localization").Add<LocalizationManager>();
  ServerTextTranslator::PrewarmAsync();
}

std::string LocalizationManager::L(std::string_view key, std::string_view turkish) {
  const LocalizationManager* manager = Instance();
  return manager ? manager->Get(key, turkish) : std::string(turkish);
}

void LocalizationManager::OnCreate() {
  if (Instance()) return object().Destroy();
  *instance = this;
  scene().KeepAcrossScenes(object());
  BuildLookup();
  LoadSavedLanguage();
  ShowLanguage();
}

void LocalizationManager::BuildLookup() {
  if (!database) {
    database =
        std::make_shared<LocalizationDatabase>(LocalizationDatabase::Load(Program::Current().resources));
  }
  for (const LocalizationEntry& entry : database->entries) {
    if (!IsBlank(entry.key)) lookup_[entry.key] = &entry;
  }
}

void LocalizationManager::LoadSavedLanguage() {
  const Preferences& preferences = Program::Current().preferences;
  if (!preferences.Has(PrefKey)) {
    language_ = FromSystemLanguage(uloc_getDefault());
    return;
  }
  language_ = static_cast<GameLanguage>(preferences.GetInt(PrefKey));
  if (!IsGameLanguage(language_)) language_ = defaultLanguage;
}

void LocalizationManager::SetLanguage(GameLanguage language) {
  language_ = language;
  Preferences& preferences = Program::Current().preferences;
  preferences.SetInt(PrefKey, static_cast<int>(language));
  preferences.Save();
  ShowLanguage();
  onLanguageChanged.Raise();
}

void LocalizationManager::ShowLanguage() {
  for (FollowsLanguage* follower : scene().All<FollowsLanguage>()) {
    if (follower->IsRunning()) follower->ShowLanguage();
  }
}

std::string LocalizationManager::Get(std::string_view key, std::string_view fallback) const {
  if (IsBlank(key)) return {};
  if (const auto found = lookup_.find(key); found != lookup_.end()) {
    const LocalizationEntry& entry = *found->second;
    if (const std::string& text = entry.In(language_); !IsBlank(text)) return text;
    if (!IsBlank(entry.turkish)) return entry.turkish;
  }
  return std::string(IsBlank(fallback) ? key : fallback);
}

GameLanguage LocalizationManager::FromSystemLanguage(std::string_view code) {
  const std::string_view language = code.substr(0, code.find_first_of("_-."));
  const auto known = std::ranges::find(kLanguageCodes, language);
  return known == std::end(kLanguageCodes) ? GameLanguage::English
                                           : static_cast<GameLanguage>(known - std::begin(kLanguageCodes));
}
