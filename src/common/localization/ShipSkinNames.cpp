#include "common/localization/ShipSkinNames.h"

#include "base/Log.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationDatabase.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"

namespace {

struct NameTexts {
  std::vector<LocalizationEntry> countries, colors, classes, flamas, nouns;
};
JSON_RECORD(NameTexts, countries, colors, classes, flamas, nouns)

struct Names {
  TextTable countries;  // whole names
  TextTable flamas;     // titles, whole names too, or before a ship class
  TextTable classes, colors, nouns;

  Names() {
    constexpr std::string_view kFile = "texts/ship-names.json";
    NameTexts texts;
    try {
      texts = FromJson<NameTexts>(Program::Current().resources.Read(kFile).value_or("{}"));
    } catch (const JsonError& error) {
      LogError("[Texts] {}: {}", kFile, error.what());  // ships have their Turkish names then
    }
    countries = ByTurkish(std::move(texts.countries));
    flamas = ByTurkish(std::move(texts.flamas));
    classes = ByTurkish(std::move(texts.classes));
    colors = ByTurkish(std::move(texts.colors));
    nouns = ByTurkish(std::move(texts.nouns));
  }
};
const ProgramLocal<Names> names;

// "Kara Kraken Kalyonu": the Black Kraken Galleon. Only the first class that ends the name is tried.
std::string TitleAndClass(std::string_view name, GameLanguage language) {
  for (const auto& [className, shipClass] : names->classes) {
    const std::string ending = ' ' + className;
    if (!name.ends_with(ending)) continue;
    const LocalizationEntry* title = names->flamas.Find(name.substr(0, name.size() - ending.size()));
    if (!title) return {};
    const std::string &titleText = title->In(language), &classText = shipClass.In(language);
    return language == GameLanguage::English ? titleText + ' ' + classText : classText + ' ' + titleText;
  }
  return {};
}

std::string ColorAndNoun(std::string_view name, GameLanguage language) {
  const size_t blank = name.find(' ');
  if (blank == name.npos) return {};
  const LocalizationEntry* color = names->colors.Find(name.substr(0, blank));
  const LocalizationEntry* noun = names->nouns.Find(name.substr(blank + 1));
  if (!color || !noun) return {};
  const std::string &colorText = color->In(language), &nounText = noun->In(language);
  if (language == GameLanguage::English) return colorText + ' ' + nounText;
  if (language == GameLanguage::German) {
    // One word: "Gold" and "Möwe" make "Goldmöwe".
    const std::string_view first = Utf16Prefix(nounText, 1);
    return colorText + ToLower(first) + nounText.substr(first.size());
  }
  return nounText + ' ' + colorText;
}

}  // namespace

std::string ShipSkinNames::Localized(std::string_view turkish) {
  return Localized(turkish, HudUi::Lang());
}

std::string ShipSkinNames::Localized(std::string_view turkish, GameLanguage language) {
  if (language == GameLanguage::Turkish || !IsGameLanguage(language)) return std::string(turkish);
  if (const LocalizationEntry* title = names->flamas.Find(turkish)) return title->In(language);
  if (const LocalizationEntry* whole = names->countries.Find(turkish)) return whole->In(language);
  std::string composed = TitleAndClass(turkish, language);
  if (composed.empty()) composed = ColorAndNoun(turkish, language);
  return composed.empty() ? std::string(turkish) : composed;
}
