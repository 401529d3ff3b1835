#include "game/staff/CaptainsGoods.h"

#include <algorithm>

#include "base/Text.h"
#include "common/Captain.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/Coffer.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/ShipStock.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/staff/CaptainsShipParts.h"

namespace {

// The row that has the word among its words; null when none has.
template <class Rows, class Row>
const Row* Find(const Rows& rows, std::string_view Row::*words, std::string_view typed) {
  const std::string wanted = ToLower(Trim(typed));
  const auto found = std::ranges::find_if(
      rows, [&](const Row& row) { return std::ranges::count(Split(row.*words, ' '), wanted) > 0; });
  return found == std::end(rows) ? nullptr : &*found;
}

std::optional<Goods::Kind> MoneyOf(std::string_view currency) {
  if (currency == "gold") return Goods::Gold;
  if (currency == "pearl") return Goods::Pearl;
  if (currency == "coin") return Goods::Coin;
  return std::nullopt;
}

int64_t ChangeMoney(const Object& ship, Goods::Kind money, int64_t by, Caller caller) {
  const Coffer captain = Coffer::OfCaptain(Captain::Of(ship).account);
  const auto result = by > 0 ? Coffer::Move(money, by, Coffer::World(), captain, caller)
                             : Coffer::Move(money, -by, captain, Coffer::World(), caller);
  return result == Coffer::Result::Moved ? by : 0;
}

int64_t TakeExperience(Object& ship, int64_t amount) {
  auto& stats = PartOf<PlayerStatsOnline>(ship);
  auto& level = PartOf<PlayerLevelOnline>(ship);
  const int64_t taken = std::min({amount, stats.totalXp.Get(), int64_t{level.questXp}});
  if (taken < 1) return 0;
  stats.ServerSetTotalXp(stats.totalXp - taken);
  level.ServerSetQuestXp(level.questXp - static_cast<int32_t>(taken));
  return taken;
}

int64_t TakeElitePoints(Object& ship, int64_t amount) {
  auto& stats = PartOf<PlayerStatsOnline>(ship);
  const auto taken = static_cast<int32_t>(std::min<int64_t>(amount, stats.elitePoint));
  if (taken > 0) stats.ServerSetElitePoint(stats.elitePoint - taken);
  return taken;
}

}  // namespace

// ---- Money and experience

std::optional<std::string_view> CaptainsGoods::CurrencyOf(std::string_view typed) {
  struct Currency {
    std::string_view words, name;
  };
  static constexpr Currency kCurrencies[] = {{"gold altin altın", "gold"},
                                             {"pearl inci", "pearl"},
                                             {"coin coins", "coin"},
                                             {"xp exp", "xp"},
                                             {"questxp quest_xp", "questxp"},
                                             {"elite elitepoint ep", "elite"},
                                             {"bp battlepoint battle_point", "bp"}};
  const Currency* found = Find(kCurrencies, &Currency::words, typed);
  return found ? std::optional(found->name) : std::nullopt;
}

bool CaptainsGoods::IsMoney(std::string_view currency) {
  return MoneyOf(currency).has_value();
}

int64_t CaptainsGoods::Change(Object& ship, std::string_view currency, int64_t by, Caller caller) {
  if (const auto money = MoneyOf(currency)) return ChangeMoney(ship, *money, by, caller);
  if (currency == "bp")
    return PartOf<PlayerRankingStatsOnline>(ship).ServerAdminAdjustBattlePoint(by, caller);
  if (by < 0) return -(currency == "elite" ? TakeElitePoints(ship, -by) : TakeExperience(ship, -by));
  const auto points = static_cast<int32_t>(std::min<int64_t>(by, INT32_MAX));
  if (currency == "elite") PartOf<PlayerStatsOnline>(ship).ServerAddElitePoint(points);
  if (currency == "xp") PartOf<PlayerStatsOnline>(ship).ServerAddXp(points);
  if (currency == "questxp") PartOf<PlayerLevelOnline>(ship).ServerAddQuestXp(points);
  return points;
}

// ---- Goods

Goods CaptainsGoods::Of(const InventoryIdResolver::Entry& entry, int64_t amount) {
  constexpr Goods::Kind kKinds[] = {Goods::Item, Goods::Cannon,  Goods::Ammo,
                                    Goods::Sail, Goods::Harpoon, Goods::Item};
  static_assert(std::size(kKinds) == EnumEntries(InventoryKind{}).size());
  return {kKinds[static_cast<size_t>(entry.kind)], amount, std::string(entry.id)};
}

int32_t CaptainsGoods::CountOf(Object& ship, const Goods& goods) {
  switch (goods.kind) {
    case Goods::Cannon:
      return ShipStock::CountOf(PartOf<PlayerCannonInventoryOnline>(ship).depotCannons, goods.id);
    case Goods::Ammo:
      return PartOf<PlayerAmmoInventoryOnline>(ship).GetAmmoAmount(goods.id);
    case Goods::Sail:
      return ShipStock::CountOf(PartOf<PlayerShipInventoryOnline>(ship).depotSails, goods.id);
    case Goods::Harpoon:
      return PartOf<PlayerHarpoonOnline>(ship).GetCount(goods.id);
    default:
      return PartOf<PlayerItemInventoryOnline>(ship).GetItemAmount(goods.id);
  }
}

void CaptainsGoods::Take(Object& ship, const Goods& goods) {
  const auto amount = static_cast<int32_t>(goods.amount);
  switch (goods.kind) {
    case Goods::Cannon:
      PartOf<PlayerCannonInventoryOnline>(ship).ServerRemoveCannonFromDepot(goods.id, amount);
      break;
    case Goods::Ammo:
      PartOf<PlayerAmmoInventoryOnline>(ship).ServerRemoveAmmo(goods.id, amount);
      break;
    case Goods::Sail:
      PartOf<PlayerShipInventoryOnline>(ship).ServerRemoveSail(goods.id, amount);
      break;
    case Goods::Harpoon:
      PartOf<PlayerHarpoonOnline>(ship).ServerRemoveHarpoon(goods.id, amount);
      break;
    default:
      PartOf<PlayerItemInventoryOnline>(ship).ServerConsumeItem(goods.id, amount);
  }
}

// ---- Crews and blessings

std::span<const CaptainsGoods::Buff> CaptainsGoods::Buffs() {
  using Buffs = PlayerTimedBuffOnline;
  static constexpr Buff kBuffs[] = {
      {"repairman repairman_john", "Tamirci John", "Repairman John", &Buffs::ServerAddRepairmanJohnDays},
      {"fuse_boy fuseboy", "Fitilci Çocuk", "Fuse Boy", &Buffs::ServerAddFuseBoyDays},
      {"gun_loader gunloader", "Topçu Yardımcısı", "Gun Loader", &Buffs::ServerAddGunLoaderDays},
      {"crystal crystal_blessing", "Kristal Kutsaması", "Crystal Blessing",
       &Buffs::ServerAddCrystalBlessingDays},
      {"mojo_deck mojodeck", "Mojo Güvertesi", "Mojo Deck", &Buffs::ServerAddMojoDeckDays},
      {"gunner_support gunner", "Topçu Desteği (kalıcı)", "Gunner Support (permanent)", nullptr}};
  return kBuffs;
}

const CaptainsGoods::Buff* CaptainsGoods::AddBuff(Object& ship, std::string_view typed, int32_t days) {
  const Buff* buff = Find(Buffs(), &Buff::words, typed);
  if (!buff) return nullptr;
  auto& buffs = PartOf<PlayerTimedBuffOnline>(ship);
  if (buff->addDays)
    (buffs.*buff->addDays)(days);
  else
    buffs.ServerUnlockGunnerSupport();
  return buff;
}
