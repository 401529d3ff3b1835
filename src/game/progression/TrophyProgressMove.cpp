#include "game/progression/TrophyProgressMove.h"

#include <algorithm>

#include "base/Text.h"
#include "common/content/TrophyDefinition.h"
#include "common/saving/SavedText.h"

namespace {

struct Renamed {
  std::string_view before, now;
};

constexpr Renamed kFirstKeys[] = {
    {"t_admiral_epaulette", "hit_event_admiral|hit:Amatsu|hit:Sunflare"},
    {"t_boarding_hook", "boarding_win|boarding_gold|pvp_kill"},
    {"t_buccaneer_ledger", "hit:Tortuga Gang|hit:Thirteen Wolves|hit:Black Tide Raiders"},
    {"t_crimson_cutlass", "pvp_kill|pvp_kill_equal|battle_rank"},
    {"t_deep_net", "hit:Shadowfin|hit:Miremaw|hit:Sandfang"},
    {"t_dutchman_lantern", "hit:Flying Dutchman|hit:Zezuro|quest_complete"},
    {"t_frozen_heart", "hit:Iceclaw|hit:Frostwhale|hit:Glowkraken"},
    {"t_spikeback_spine", "hit:Ironjaw|hit:Sea Serpent|hit:Dreadspine"},
    {"t_molten_scale", "hit:Embermaw|hit:Magmashell|hit:Hellspine"},
    {"t_renegade_colours", "hit:Red Korsar|hit:Gallows Crew|hit:Silver Cutlass"},
    {"t_tower_crown", "hit_tower|tower_destroy|level"},
    {"t_war_drum", "pvp_kill|boarding_defend|battle_rank"},
};

// Monsters that have made room for others.
constexpr Renamed kSuccessors[] = {
    {"hit:Miremaw", "hit:Jadeshell Turtle"},     {"hit:Mossback", "hit:Jadeshell Turtle"},
    {"hit:Dreadspine", "hit:Bogfang Crocodile"}, {"hit:Gravescale", "hit:Bogfang Crocodile"},
    {"hit:Glowkraken", "hit:Reefclaw Crab"},     {"hit:Frostpincer", "hit:Reefclaw Crab"},
    {"hit:Sandfang", "hit:Gloomtide"},           {"hit:Sea Serpent", "hit:Coilfang Eel"},
    {"hit:Embermaw", "hit:Cinder Sawray"},       {"hit:Iceclaw", "hit:Glacier Isopod"},
    {"hit:Ironjaw", "hit:Spikeback Pike"},       {"hit:Shadowfin", "hit:Duskwave Orca"},
    {"hit:Frostwhale", "hit:Moonfin Shark"},     {"hit:Hellspine", "hit:Scorchtail Salamander"},
};

bool IsSameDeed(std::string_view oldKey, std::string_view key) {
  for (const Renamed& monster : kSuccessors) {
    if (EqualIgnoreCase(monster.before, oldKey)) oldKey = monster.now;
  }
  return EqualIgnoreCase(oldKey, key);
}

}  // namespace

std::string TrophyProgressMove::RequirementKeys(const TrophyDefinition& trophy) {
  std::string keys;
  for (const TrophyRequirement& requirement : trophy.unlockRequirements)
    keys += (keys.empty() ? "" : "|") + requirement.requirementKey;
  return keys;
}

std::string_view TrophyProgressMove::FirstKeys(std::string_view trophyId) {
  const auto* first = std::ranges::find(kFirstKeys, trophyId, &Renamed::before);
  return first == std::end(kFirstKeys) ? std::string_view() : first->now;
}

std::optional<std::vector<int32_t>> TrophyProgressMove::Moved(const TrophyDefinition& trophy,
                                                              std::string_view oldKeys,
                                                              std::string_view progress) {
  const auto& now = trophy.unlockRequirements;
  std::vector<std::string_view> before = Split(oldKeys, '|');
  if (oldKeys.empty() ||
      std::ranges::equal(before, now, IsSameDeed, {}, &TrophyRequirement::requirementKey))
    return std::nullopt;
  const std::vector<int32_t> counts = SavedText::Counts(progress, before.size());
  std::vector<int32_t> moved;
  for (const TrophyRequirement& requirement : now) {
    const auto found = std::ranges::find_if(before, [&](std::string_view key) {
      return !key.empty() && IsSameDeed(key, requirement.requirementKey);
    });
    if (found == before.end()) {
      moved.push_back(0);
      continue;
    }
    moved.push_back(std::clamp(counts[found - before.begin()], 0, requirement.requiredCount));
    *found = {};  // two requirements of one kind have a counter each
  }
  return moved;
}
