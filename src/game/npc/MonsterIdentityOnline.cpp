#include "game/npc/MonsterIdentityOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/content/MonsterTemplate.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/ShipStock.h"

MonsterIdentityOnline::MonsterIdentityOnline()
    : Enemy(monsterName, {TrophyProgressKeys::HitMonster, "damage_monster", TrophyProgressKeys::KillMonster,
                          QuestGoalType::KillMonster}) {}

const MonsterTemplate& MonsterIdentityOnline::Template() const {
  static const MonsterTemplate unknown;
  const auto& all = ContentOf<Catalogue<MonsterTemplate>>();
  const auto row = static_cast<size_t>(monsterType - 1);
  return row < all.Size() ? all[row] : unknown;
}

void MonsterIdentityOnline::ServerBecome(const MonsterTemplate& monster) {
  monsterType = static_cast<int32_t>(&monster - &*ContentOf<Catalogue<MonsterTemplate>>().begin()) + 1;
  monsterName = monster.monsterName;
  maxHp = monster.maxHp;
  currentHp = monster.maxHp;
  rewardGold = monster.rewardGold;
  rewardPearl = monster.rewardPearl;
  rewardXp = monster.rewardXp;
  useDamageShareReward = monster.useDamageShareReward;
}

std::string MonsterIdentityOnline::KillKey() const {
  return TrophyProgressKeys::Kill(InternalName());
}

// Each row has its own chance. When none comes up, one is drawn by weight.
void MonsterIdentityOnline::GiveSpoils(NetworkIdentity& captain) {
  const auto& rows = Template().itemRewards;
  Random& random = Random::Current();
  bool any = false;
  float weights = 0;
  const auto weight = [](const MonsterItemReward& row) { return std::max(row.chance, 0.0001f); };
  for (const MonsterItemReward& row : rows) {
    if (random.Unit() <= row.chance && GiveOneReward(captain, row)) any = true;
    weights += weight(row);
  }
  if (any || rows.empty()) return;
  float left = weights * random.Unit();
  const auto drawn = std::ranges::find_if(rows, [&](auto& row) { return (left -= weight(row)) <= 0; });
  GiveOneReward(captain, drawn == rows.end() ? rows.back() : *drawn);
}

bool MonsterIdentityOnline::GiveOneReward(NetworkIdentity& captain, const MonsterItemReward& row) {
  const int32_t amount = Random::Current().WholeInclusive(row.minAmount, row.maxAmount);
  if (amount < 1) return false;
  const std::string& id = row.itemId;
  const Caller caller = {TypeName(), "GiveOneReward"};
  std::string name = id;
  // What of it fits into the stock; nothing when the stock refuses it.
  const auto store = [&](auto* stock, const auto* definition, auto count, auto add) -> int64_t {
    if (!stock || !definition) return 0;
    name = definition->displayName;
    const int64_t before = count(*stock);
    add(*stock);
    return count(*stock) - before;
  };
  Object& ship = captain.object();
  const Catalogues& all = Content();
  int64_t stored = 0;
  switch (row.kind) {
    case MonsterExtraRewardKind::Item:
      stored = store(
          ship.Get<PlayerItemInventoryOnline>(), all.items.Find(id),
          [&](auto& stock) { return stock.GetItemAmount(id); },
          [&](auto& stock) { stock.ServerAddItem(id, amount, caller); });
      break;
    case MonsterExtraRewardKind::Cannon:
      stored = store(
          ship.Get<PlayerCannonInventoryOnline>(), all.cannons.Find(id),
          [&](auto& stock) { return ShipStock::CountOf(stock.depotCannons, id); },
          [&](auto& stock) { stock.ServerAddCannonToDepot(id, amount, caller); });
      break;
    case MonsterExtraRewardKind::Harpoon:
      stored = store(
          ship.Get<PlayerHarpoonOnline>(), all.harpoons.Find(id),
          [&](auto& stock) { return stock.GetCount(id); },
          [&](auto& stock) { stock.ServerAddHarpoon(id, amount, caller); });
      break;
    case MonsterExtraRewardKind::Ammo:
      stored = store(
          ship.Get<PlayerAmmoInventoryOnline>(), all.ammunition.Find(id),
          [&](auto& stock) { return stock.GetAmmoAmount(id); },
          [&](auto& stock) { stock.ServerAddAmmo(id, amount, caller); });
      break;
  }
  if (stored > 0) ServerNotice::ToOwner(captain, Format("{0}x {1} kazandın.", stored, name));
  if (stored < amount) {
    ServerNotice::ToOwner(captain,
                          HudUi::Pack("Depon dolu: bu ganimetin sığmayan kısmı alınamadı.",
                                      "Storage full: the part of this loot that did not fit was lost."));
  }
  return true;
}
