#include "game/progression/TrophyText.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/NpcNames.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"

namespace {

bool HasPlace(std::string_view text) {
  return text.find("{0}") != text.npos;
}

}  // namespace

std::string TrophyText::Name(const TrophyDefinition& trophy) {
  return LocalizationManager::L("TROPHY_NAME_" + trophy.trophyId, trophy.displayName);
}

std::string TrophyText::ShelfName(const TrophyShelfDefinition& shelf) {
  return LocalizationManager::L("TROPHY_SHELF_" + shelf.shelfId, shelf.displayName);
}

std::string TrophyText::Description(const TrophyDefinition& trophy) {
  return LocalizationManager::L("TROPHY_DESC_LOCKED", trophy.description);
}

std::string TrophyText::Effect(const TrophyDefinition& trophy, int32_t levelIndex) {
  if (levelIndex < 0 || levelIndex >= trophy.MaxLevel()) return {};
  const TrophyLevelEffect& level = trophy.levels[levelIndex];
  const std::string value = FormatValue(level.bonusValue);
  const std::string text = LocalizationManager::L("TROPHY_STAT_" + std::string(EnumName(trophy.statKey)), "");
  if (HasPlace(text)) return Format(text, value);
  return level.effectDescription.empty() ? FormatOrRaw(trophy.effectText, value) : level.effectDescription;
}

std::string TrophyText::Levels(const TrophyDefinition& trophy, int32_t level) {
  const int32_t most = trophy.MaxLevel();
  if (most < 1) return Description(trophy);
  const std::string text = "<color=#E8C872>" +
                           (level > 0 ? L("TROPHY_INFO_CURRENT", "Şu an") : L("TROPHY_INFO_REWARD", "Ödül")) +
                           HudUi::Colon() + "</color>" + Effect(trophy, std::clamp(level, 1, most) - 1);
  if (level < 1 && most == 1) return text;
  const auto later = [&trophy](const std::string& when, int32_t other) {
    return when + HudUi::Colon() + Effect(trophy, other - 1);
  };
  return text + "\n<color=#A7B0B8>" +
         (level >= most ? L("TROPHY_INFO_MAX_LEVEL", "Maksimum seviyede")
          : level > 0   ? later(L("TROPHY_INFO_NEXT", "Sonraki seviye"), level + 1)
                        : later(FormatOrRaw(L("TROPHY_INFO_MAX", "Maks. (Sv.{0})"), most), most)) +
         "</color>";
}

std::string TrophyText::FormatValue(float value) {
  return value < 1000 ? Decimal(value, "0.##") : Grouped(ToWhole<int64_t>(value));
}

std::string TrophyText::Requirement(const TrophyRequirement& requirement) {
  constexpr std::string_view kHit = "hit:";
  const std::string_view key = requirement.requirementKey;
  if (EqualIgnoreCase(key.substr(0, kHit.size()), kHit)) {
    const std::string text = LocalizationManager::L("TROPHY_REQ_HIT", "");
    if (HasPlace(text))
      return Format(text, NpcNames::Display(TrophyProgressKeys::NameOfStable(Trim(key.substr(kHit.size())))));
    return NpcNames::DisplayInText(requirement.displayText);
  }
  return NpcNames::DisplayInText(
      LocalizationManager::L("TROPHY_REQ_" + ToUpper(key), requirement.displayText));
}
