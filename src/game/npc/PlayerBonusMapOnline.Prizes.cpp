// What runs of bonus maps win, and how many a day.
#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Time.h"
#include "common/GameCalendar.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "net/Network.h"

namespace {

using Prize = BonusMapDatabase::Prize;
using PrizeType = BonusMapDatabase::PrizeType;

constexpr std::string_view kDailyLimit = "BonusMap_DailyRunLimit";

std::string Key(std::string_view what, int32_t map) {
  return Format("BonusMap_{0}_{1}", what, map);
}

// Accounts count days since 1 January 2000.
constexpr UtcTime kFirstDay = std::chrono::sys_days(std::chrono::year(2000) / 1 / 1);
constexpr int32_t kLastDay = 1'000'000;

bool IsOver(int32_t day) {
  return GameCalendar::IsOver(kFirstDay + std::chrono::days(day));
}

}  // namespace

// ---- What is kept

void PlayerBonusMapOnline::Load(int32_t accountId) {
  const auto load = [accountId](std::string_view what, int32_t map, int32_t otherwise) {
    return PlayerSaveUtility::LoadInt(accountId, Key(what, map), otherwise);
  };
  for (int32_t map = 0; map < MaxMaps; ++map) {
    MapState state;
    const MapDef* definition = ContentOf<BonusMapDatabase>().Get(map);
    const int32_t wave = load("Wave", map, 0), paid = load("Paid", map, -1);
    // The designers may have taken waves away.
    if (wave > 0 && definition && wave <= std::ssize(definition->waves)) state.pausedWave = wave;
    runDay_[map] = std::clamp(load("RunDay", map, -1), -1, kLastDay);
    if (!IsOver(runDay_[map])) state.runsToday = std::max(load("RunCount", map, 0), 0);
    paid_[map] = paid < 0 ? state.pausedWave > 0 : paid;
    state.hullEnd = PlayerSaveUtility::LoadLong(accountId, Key("HullEnd", map));
    state.damageEnd = PlayerSaveUtility::LoadLong(accountId, Key("DmgEnd", map));
    maps[map] = state;
  }
  dailyLimit = ServerDailyLimit();
  ServerRecalculateHp();
}

void PlayerBonusMapOnline::Save(int32_t accountId) {
  for (int32_t map = 0; map < MaxMaps; ++map) {
    const MapState& state = maps[map];
    PlayerSaveUtility::SaveInt(accountId, Key("Wave", map), state.pausedWave);
    PlayerSaveUtility::SaveInt(accountId, Key("Paid", map), paid_[map]);
    PlayerSaveUtility::SaveInt(accountId, Key("RunDay", map), runDay_[map]);
    PlayerSaveUtility::SaveInt(accountId, Key("RunCount", map), state.runsToday);
    PlayerSaveUtility::SaveLong(accountId, Key("HullEnd", map), state.hullEnd);
    PlayerSaveUtility::SaveLong(accountId, Key("DmgEnd", map), state.damageEnd);
  }
}

// ---- The day

void PlayerBonusMapOnline::ServerRollDay() {
  const UtcTime today = GameCalendar::Today();
  for (int32_t map = 0; map < MaxMaps; ++map) {
    if (!IsOver(runDay_[map])) continue;
    runDay_[map] = static_cast<int32_t>((today - kFirstDay) / std::chrono::days(1));
    ChangeState(map, [](MapState& state) { state.runsToday = 0; });
  }
}

int32_t PlayerBonusMapOnline::TotalRunsToday() const {
  int32_t total = 0;
  for (const auto& map : maps) total += map->runsToday;
  return total;
}

int32_t PlayerBonusMapOnline::ServerDailyLimit() {
  return std::max(
      0, Program::Current().preferences.GetInt(kDailyLimit, ContentOf<BonusMapDatabase>().dailyRunLimit));
}

void PlayerBonusMapOnline::ServerSetDailyLimit(int32_t limit) {
  if (!ServerGuard()) return;
  Program::Current().preferences.SetInt(kDailyLimit, std::clamp(limit, 0, 999));
  for (auto* captain : Scene::Current().All<PlayerBonusMapOnline>()) captain->dailyLimit = ServerDailyLimit();
}

// ---- Prizes

// By weight, of those that the captain can still win.
const Prize* PlayerBonusMapOnline::RollPrize(const MapDef& map) const {
  const auto* skins = Sibling<PlayerShipSkinOnline>();
  std::vector<const Prize*> open;
  float weights = 0;
  for (const Prize& prize : map.prizes) {
    const bool isSkin = prize.type == PrizeType::SpecialSkin;
    if (prize.chancePercent <= 0 ||
        (isSkin && (prize.skinId < 1 || (skins && skins->HasSpecialSkin(prize.skinId)))))
      continue;
    open.push_back(&prize);
    weights += prize.chancePercent;
  }
  if (open.empty()) return nullptr;
  float left = weights * Random::Current().Unit();
  const auto drawn =
      std::ranges::find_if(open, [&](auto* prize) { return (left -= prize->chancePercent) < 0; });
  return drawn == open.end() ? open.back() : *drawn;
}

std::string PlayerBonusMapOnline::PrizeCode(const Prize& prize) {
  if (prize.type == PrizeType::SpecialSkin) {
    const ShipSkinDefinition* skin = PlayerShipSkinOnline::GetSkin(prize.skinId);
    return "SKIN|" + (skin ? skin->skinName : Format("#{0}", prize.skinId));
  }
  if (prize.type == PrizeType::Damage)
    return Format("DMG|{0}|{1}", FormatNumber(prize.value, "0.#"), prize.days);
  return Format("HULL|{0}|{1}", RoundHalfEven<int64_t>(prize.value), prize.days);
}

// Returns its code.
std::string PlayerBonusMapOnline::ServerApplyPrize(int32_t map, const Prize* prize) {
  if (!prize) return LocalizationManager::L("BONUSMAP_PRIZE_NONE", "—");
  if (prize->type == PrizeType::SpecialSkin) {
    if (auto* skins = Sibling<PlayerShipSkinOnline>()) skins->ServerUnlockSpecialSkin(prize->skinId);
    return PrizeCode(*prize);
  }
  const int64_t seconds = std::max(prize->days, 1) * int64_t{86'400};
  const auto prolong = [seconds](int64_t& end) { end = std::max(Clock::UnixNow(), end) + seconds; };
  ChangeState(map, [&](MapState& state) {
    prolong(prize->type == PrizeType::Damage ? state.damageEnd : state.hullEnd);
  });
  ServerRecalculateHp();
  return PrizeCode(*prize);
}

float PlayerBonusMapOnline::PrizeValue(const MapDef& map, PrizeType type) {
  const auto prize = std::ranges::find(map.prizes, type, &Prize::type);
  return prize == map.prizes.end() ? 0 : prize->value;
}

float PlayerBonusMapOnline::DamageBonusPercent() const {
  float percent = 0;
  for (int32_t map = 0; map < std::min(MaxMaps, ContentOf<BonusMapDatabase>().Count()); ++map) {
    if (Clock::UnixNow() < maps[map]->damageEnd)
      percent += PrizeValue(*ContentOf<BonusMapDatabase>().Get(map), PrizeType::Damage);
  }
  return percent;
}

int32_t PlayerBonusMapOnline::HullBonusHp() const {
  float hp = 0;
  for (int32_t map = 0; map < std::min(MaxMaps, ContentOf<BonusMapDatabase>().Count()); ++map) {
    if (Clock::UnixNow() < maps[map]->hullEnd)
      hp += PrizeValue(*ContentOf<BonusMapDatabase>().Get(map), PrizeType::HullHp);
  }
  return RoundHalfEven(hp);
}

void PlayerBonusMapOnline::ServerRecalculateHp() {
  auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats) return;
  const int32_t bonus = HullBonusHp();
  if (const int32_t change = bonus - std::exchange(appliedHpBonus_, bonus); change != 0)
    stats->ServerAddMaxHp(change);
}
