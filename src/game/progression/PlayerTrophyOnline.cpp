/*
 * Holds a captain's trophy state, answers questions about it, turns placed trophies into ship
 * bonuses, and loads and saves it. Slot levels and assignments are keyed by SlotKey, trophy levels
 * and progress by trophy id. A placed trophy works at the lower of its own level and its slot's
 * level. Load fills the maps, moves progress to the present requirements and only then refreshes
 * the bonuses; later changes to assignments or trophy levels must call RefreshBonuses themselves.
 */
#include "game/progression/PlayerTrophyOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/TrophyDefinition.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedText.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/TrophyProgressMove.h"

// ---- Questions

std::string PlayerTrophyOnline::SlotKey(std::string_view shelfId, int32_t slotIndex) {
  return std::string(shelfId) + '_' + std::to_string(slotIndex);
}

// 0 means that the slot hasn't been bought.
int32_t PlayerTrophyOnline::GetSlotLevel(std::string_view shelfId, int32_t slotIndex) const {
  const int32_t* level = slotLevels.Find(SlotKey(shelfId, slotIndex));
  return level ? *level : 0;
}

std::string PlayerTrophyOnline::GetTrophyInSlot(std::string_view shelfId, int32_t slotIndex) const {
  const std::string* trophyId = slotAssignments.Find(SlotKey(shelfId, slotIndex));
  return trophyId ? *trophyId : std::string();
}

int32_t PlayerTrophyOnline::GetTrophyLevel(const std::string& trophyId) const {
  const int32_t* level = trophyLevels.Find(trophyId);
  return level ? *level : 0;
}

// 0 when the trophy stands nowhere, which MostLevelOf takes as no limit from a slot.
int32_t PlayerTrophyOnline::GetSlotLevelHoldingTrophy(const std::string& trophyId) const {
  for (const auto& [slot, held] : slotAssignments) {
    if (held != trophyId) continue;
    const int32_t* level = slotLevels.Find(slot);
    return level ? *level : 0;
  }
  return 0;
}

int32_t PlayerTrophyOnline::MostLevelOf(const TrophyDefinition& trophy) const {
  const int32_t slotLevel = GetSlotLevelHoldingTrophy(trophy.trophyId);
  return slotLevel > 0 ? std::min(slotLevel, trophy.MaxLevel()) : trophy.MaxLevel();
}

// Counts levels above 0 and not entries, since loading can leave an entry at 0 when its text can't
// be read.
int32_t PlayerTrophyOnline::UnlockedTrophyCount() const {
  return static_cast<int32_t>(
      std::ranges::count_if(trophyLevels, [](const auto& trophy) { return trophy.value > 0; }));
}

// Asks for as many counts as the trophy has requirements, also when nothing is saved, so that
// callers can walk both lists with one index.
std::vector<int32_t> PlayerTrophyOnline::GetRequirementProgress(const TrophyDefinition& trophy) const {
  const std::string* progress = trophyProgress.Find(trophy.trophyId);
  return SavedText::Counts(progress ? std::string_view(*progress) : std::string_view(),
                           trophy.unlockRequirements.size());
}

// The average of the requirements' shares, each capped at 1 so that surplus in one can't make up
// for another. With 50 of 100 and 30 of 10 it is (0.5 + 1) / 2 = 0.75.
float PlayerTrophyOnline::GetProgress(const TrophyDefinition& trophy) const {
  const std::vector<int32_t> counts = GetRequirementProgress(trophy);
  float sum = 0;
  for (size_t i = 0; i < counts.size(); ++i)
    sum += Clamp01(static_cast<float>(counts[i]) /
                   static_cast<float>(trophy.unlockRequirements[i].requiredCount));
  return counts.empty() ? 0 : sum / static_cast<float>(counts.size());
}

// ---- What they do for the ship

// Asked with every shot.
float PlayerTrophyOnline::SumSlottedBonus(TrophyStat stat) const {
  float sum = 0;
  for (const auto& [slot, trophyId] : slotAssignments) {
    const TrophyDefinition* trophy = TrophyDatabase::GetTrophy(trophyId);
    if (!trophy || trophy->statKey != stat) continue;
    const int32_t* slotLevel = slotLevels.Find(slot);
    // A trophy of level 3 in a slot of level 2 counts as level 2 and reads levels[1], as levels
    // start at 1 and the list at 0. A level of 0 or above the trophy's maximum adds nothing.
    const int32_t level = std::min(GetTrophyLevel(trophyId), slotLevel ? *slotLevel : 0);
    if (level > 0 && level <= trophy->MaxLevel())
      sum += trophy->levels[static_cast<size_t>(level) - 1].bonusValue;
  }
  return sum;
}

void PlayerTrophyOnline::RefreshBonuses() {
  if (auto* stats = Sibling<PlayerStatsOnline>()) {
    const int32_t hp = std::max(0, RoundHalfEven(SumSlottedBonus(TrophyStat::MaxHpFlat)));
    // The hull takes a difference, so appliedHp_ remembers what was given before: from 100 to 150
    // it gets +50, and a second call without changes gets 0. Without stats appliedHp_ stays as it
    // is and the whole amount remains due.
    stats->ServerRefitHull(hp - std::exchange(appliedHp_, hp));
  }
  if (auto* movement = Sibling<ShipMovement>())
    movement->trophySpeedMultiplier = 1 + SumSlottedBonus(TrophyStat::SpeedPercent) / 100;
}

// ---- With the account

void PlayerTrophyOnline::Load(int32_t accountId) {
  const auto load = [accountId](std::string_view category) {
    return PlayerSaveUtility::LoadString(accountId, category);
  };
  // Read before the older list of activated slots, which only fills in level 1 where no level is
  // known. The other way round would work only as long as the levels overwrite it.
  for (const auto& [slot, text] : SavedText::Pairs(load("Trophy_SlotLevels"))) {
    if (const int32_t level = ParseInt(text).value_or(0); level > 0) slotLevels.Set(slot, level);
  }
  // The first accounts noted only that a slot was there.
  const std::string activated = load("Trophy_ActivatedSlots");
  for (const std::string_view slot : Split(activated, ';')) {
    if (!slot.empty() && !slotLevels.Find(std::string(slot))) slotLevels.Set(std::string(slot), 1);
  }
  for (const auto& [slot, trophyId] : SavedText::Pairs(load("Trophy_Slots"))) {
    if (!trophyId.empty()) slotAssignments.Set(slot, trophyId);
  }
  for (const auto& [trophyId, level] : SavedText::Pairs(load("Trophy_Levels")))
    trophyLevels.Set(trophyId, ParseInt(level).value_or(0));
  for (const auto& [trophyId, counts] : SavedText::Pairs(load("Trophy_Progress")))
    trophyProgress.Set(trophyId, counts);
  // Needs the progress loaded above. The bonuses come last, since they read slot levels,
  // assignments and trophy levels together.
  MoveProgress(accountId);
  RefreshBonuses();
}

// Progress is saved as bare counts in the order of the requirements, so a changed list would
// credit them to the wrong ones. The keys noted at the last save tell what each count stood for;
// where none were noted, FirstKeys supplies them. Trophies for which Moved returns nothing keep
// their text.
void PlayerTrophyOnline::MoveProgress(int32_t accountId) {
  OrderedMap<std::string, std::string> noted;
  for (const auto& [trophyId, keys] :
       SavedText::Pairs(PlayerSaveUtility::LoadString(accountId, "Trophy_ProgressKeys")))
    noted.Set(trophyId, keys);
  for (const TrophyDefinition& trophy : ContentOf<Catalogue<TrophyDefinition>>()) {
    const std::string* progress = trophyProgress.Find(trophy.trophyId);
    if (!progress) continue;
    const std::string* keys = noted.Find(trophy.trophyId);
    const std::string_view oldKeys = keys ? *keys : TrophyProgressMove::FirstKeys(trophy.trophyId);
    const auto moved = TrophyProgressMove::Moved(trophy, oldKeys, *progress);
    if (!moved) continue;
    const std::string now = SavedText::OfCounts(*moved);
    // Logged before the Set below, because progress points to the entry that it overwrites.
    ActivityLog::Event(
        this, "trophy.layout",
        Format("Kupa gereksinimleri değişmiş, ilerleme taşındı: {0} [{1}]={2} -> [{3}]={4}", trophy.trophyId,
               oldKeys, *progress, TrophyProgressMove::RequirementKeys(trophy), now));
    trophyProgress.Set(trophy.trophyId, now);
  }
}

void PlayerTrophyOnline::Save(int32_t accountId) {
  std::string activated, keys;
  for (const auto& [slot, level] : slotLevels) activated += slot + ';';
  for (const auto& [trophyId, counts] : trophyProgress) {
    const TrophyDefinition* trophy = TrophyDatabase::GetTrophy(trophyId);
    // Notes the present requirements beside the progress, for MoveProgress to compare at the next
    // load. Progress of a trophy that isn't in the catalogue is still saved, but without keys.
    if (trophy) keys += trophyId + '=' + TrophyProgressMove::RequirementKeys(*trophy) + ';';
  }
  const auto save = [accountId](std::string_view category, std::string_view text) {
    PlayerSaveUtility::SaveString(accountId, category, text);
  };
  save("Trophy_SlotLevels", SavedText::OfPairs(slotLevels));
  save("Trophy_ActivatedSlots", activated);
  save("Trophy_Slots", SavedText::OfPairs(slotAssignments));
  save("Trophy_Levels", SavedText::OfPairs(trophyLevels));
  save("Trophy_Progress", SavedText::OfPairs(trophyProgress));
  save("Trophy_ProgressKeys", keys);
}
