#include "common/localization/HudUi.h"

#include <algorithm>
#include <unordered_map>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/UiStrings.h"
#include "engine/ProgramLocal.h"

namespace {

struct Phrases {
  // One Turkish text can have several English ones: "Filo" is "Guild" and "Fleet".
  OrderedMap<std::string, std::vector<std::string>> englishByTurkish;

  // What L has given in one language, for Retranslate. Made when somebody asks.
  struct Shown {
    std::string_view turkish, english;
    bool isUpper;
  };
  std::unordered_map<std::string, Shown> shown;
  std::optional<GameLanguage> shownIn;
};
const ProgramLocal<Phrases> phrases;

const std::unordered_map<std::string, Phrases::Shown>& ShownIn(GameLanguage language) {
  if (std::exchange(phrases->shownIn, language) == language) return phrases->shown;
  phrases->shown.clear();
  for (const auto& [turkish, englishTexts] : phrases->englishByTurkish) {
    for (const std::string& english : englishTexts) {
      const std::string text = HudUi::In(turkish, english, language);
      phrases->shown.try_emplace(text, Phrases::Shown{turkish, english, false});
      phrases->shown.try_emplace(HudUi::Capitals(text, language), Phrases::Shown{turkish, english, true});
    }
  }
  return phrases->shown;
}

}  // namespace

GameLanguage HudUi::Lang() {
  const LocalizationManager* manager = LocalizationManager::Instance();
  return manager ? manager->CurrentLanguage() : GameLanguage::Turkish;
}

std::string HudUi::L(std::string_view turkish, std::string_view english) {
  auto& known = phrases->englishByTurkish[turkish];
  if (std::find(known.begin(), known.end(), english) == known.end()) {
    known.emplace_back(english);
    phrases->shownIn.reset();
  }
  return In(turkish, english, Lang());
}

std::string HudUi::In(std::string_view turkish, std::string_view english, GameLanguage language) {
  if (language == GameLanguage::Turkish) return std::string(turkish);
  const std::string* text = UiStrings::Get(turkish, language);
  return text ? *text : std::string(english);
}

std::string HudUi::Capitals(std::string_view text, GameLanguage language) {
  return ToUpper(language == GameLanguage::Turkish ? ReplaceAll(text, "i", "İ") : std::string(text));
}

std::string HudUi::Percent(std::string_view number) {
  return (Lang() == GameLanguage::Turkish ? "%" : "") + std::string(number) + PercentSign();
}

std::string HudUi::PercentSign() {
  const GameLanguage language = Lang();
  const bool hasBlank = language == GameLanguage::German || language == GameLanguage::French;
  return (hasBlank ? "\u00A0" : "") + In("", "%", language);
}

std::string HudUi::Colon() {
  return Lang() == GameLanguage::French ? "\u00A0: " : ": ";
}

std::optional<std::string> HudUi::Retranslate(std::string_view shown, GameLanguage from, GameLanguage to) {
  if (shown.empty()) return std::nullopt;
  const auto& known = ShownIn(from);
  const auto found = known.find(std::string(shown));
  if (found == known.end()) return std::nullopt;
  const auto& [turkish, english, isUpper] = found->second;
  std::string text = In(turkish, english, to);
  return isUpper ? Capitals(text, to) : text;
}

std::string HudUi::Pack(std::string_view turkish, std::string_view english,
                        const std::vector<std::string>& arguments) {
  std::string packed = kPackMark + std::string(turkish) + kPackMark + std::string(english);
  for (std::string argument : arguments) {
    std::replace(argument.begin(), argument.end(), kPackMark, ' ');
    packed += kPackMark + argument;
  }
  return packed;
}

std::string HudUi::Finished(std::string text) {
  std::replace(text.begin(), text.end(), kPackMark, ' ');
  return kPackMark + text;
}

std::string HudUi::Unpack(std::string_view text) {
  if (!text.starts_with(kPackMark)) return std::string(text);
  const auto parts = Split(text.substr(1), kPackMark);
  if (parts.size() < 2) return std::string(parts[0]);
  const std::string format = L(parts[0], parts[1]);
  if (parts.size() == 2) return format;
  try {
    return FormatList(format, {parts.begin() + 2, parts.end()});
  } catch (const FormatError&) {
    return format;
  }
}
