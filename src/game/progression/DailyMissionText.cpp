#include "game/progression/DailyMissionText.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/NpcNames.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/LocalizationManager.h"

namespace {

struct NamedRequirement {
  std::string_view prefix, key, turkish;
};
constexpr NamedRequirement kNamed[] = {
    {"hit", "DAILY_REQ_HIT", "{1} hedefine {0} kez isabet et"},
    {"sink", "DAILY_REQ_SINK", "{0} adet {1} batır"},
    {"kill", "DAILY_REQ_KILL", "{0} adet {1} öldür"},
};

}  // namespace

std::string DailyMissionText::Title(const DailyMissionDefinition::Mission& mission) {
  const std::string count = Grouped(mission.count);
  if (!IsBlank(mission.titleKey)) {
    const std::string& fallback = mission.titleFallback.empty() ? mission.titleKey : mission.titleFallback;
    return FormatOrRaw(LocalizationManager::L(mission.titleKey, fallback), count, "");
  }

  const std::string_view key = Trim(mission.requirementKey);
  const size_t colon = key.find(':');
  if (colon != key.npos && colon > 0) {
    const std::string prefix = ToLower(key.substr(0, colon));
    for (const NamedRequirement& named : kNamed) {
      if (prefix != named.prefix) continue;
      // The data names ships by their internal names.
      const std::string target =
          NpcNames::Display(TrophyProgressKeys::NameOfStable(Trim(key.substr(colon + 1))));
      return FormatOrRaw(LocalizationManager::L(named.key, named.turkish), count, target);
    }
  }
  return FormatOrRaw(LocalizationManager::L("DAILY_REQ_" + ToUpper(key), std::string(key) + " x{0}"), count,
                     "");
}
