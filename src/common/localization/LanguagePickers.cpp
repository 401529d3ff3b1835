#include "common/localization/LanguagePickers.h"

#include "common/localization/LocalizationManager.h"
#include "ui/UiDropdown.h"

namespace {

void Choose(GameLanguage language) {
  if (LocalizationManager* manager = LocalizationManager::Instance()) manager->SetLanguage(language);
}

}  // namespace

void LanguageDropdownUI::OnStart() {
  auto* dropdown = Sibling<UiDropdown>();
  if (!dropdown) return;
  dropdown->pictures = flags;
  // In the order of GameLanguage.
  dropdown->SetOptions(
      {"Türkçe", "English", "Português", "Deutsch", "Italiano", "Français", "Español", "Română"});
  if (const LocalizationManager* manager = LocalizationManager::Instance())
    dropdown->SetSilently(static_cast<int>(manager->CurrentLanguage()));
  dropdown->onChange.Subscribe(*this, [](int option) { Choose(static_cast<GameLanguage>(option)); });
}

void LanguageSelectionUI::OnStart() {
  for (const Entry& entry : entries) {
    if (entry.button)
      entry.button->onClick.Subscribe(*this, [language = entry.language] { Choose(language); });
  }
}

void LanguageSelectionUI::ShowLanguage() {
  const LocalizationManager* manager = LocalizationManager::Instance();
  if (!manager) return;
  for (const Entry& entry : entries) {
    if (entry.highlight) entry.highlight->SetActive(entry.language == manager->CurrentLanguage());
  }
}
