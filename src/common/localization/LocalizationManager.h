// The language of the interface, chosen by the player and kept on the device, and every keyed text in it. A
// client has one; a dedicated server has none, and its texts are Turkish.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "common/localization/LocalizationDatabase.h"
#include "engine/Component.h"
#include "engine/Event.h"

class LocalizationManager : public Component {
 public:
  static constexpr std::string_view PrefKey = "SelectedGameLanguage";

  static LocalizationManager* Instance();
  // Gives a client its manager.
  static void Start(Program& program);

  // What most callers want: the key's text where there is a manager, else the Turkish text they bring along.
  static std::string L(std::string_view key, std::string_view turkish);

  // In the current language, else Turkish, else the fallback, else the key itself. Blank texts do not count,
  // and a blank key gives an empty text.
  std::string Get(std::string_view key, std::string_view fallback = {}) const;

  GameLanguage CurrentLanguage() const { return language_; }
  // Saves the choice and raises onLanguageChanged, also for the language that is current already.
  void SetLanguage(GameLanguage language);
  Event<> onLanguageChanged;

  // By the code that a device gives its language: "de" or "de_AT". English for one that the game does not
  // speak.
  static GameLanguage FromSystemLanguage(std::string_view code);

  // Set these before the manager is created. Without a database it reads the game's texts.
  std::shared_ptr<const LocalizationDatabase> database;
  GameLanguage defaultLanguage = GameLanguage::Turkish;  // when the saved choice is no language

  void OnCreate() override;

 private:
  void BuildLookup();
  void LoadSavedLanguage();
  void ShowLanguage();

  GameLanguage language_ = GameLanguage::Turkish;
  std::unordered_map<std::string_view, const LocalizationEntry*> lookup_;
};

// For code that is full of texts.
inline constexpr auto& L = LocalizationManager::L;
