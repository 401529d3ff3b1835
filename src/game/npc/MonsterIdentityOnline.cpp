#include "game/npc/MonsterIdentityOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/content/MonsterTemplate.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/windows/ServerNotice.h"
#include "game/economy/Delivery.h"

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
  constexpr Goods::Kind kGoods[] = {Goods::Item, Goods::Cannon, Goods::Harpoon, Goods::Ammo};
  static_assert(std::size(kGoods) == EnumEntries(MonsterExtraRewardKind{}).size());
  const int32_t amount = Random::Current().WholeInclusive(row.minAmount, row.maxAmount);
  const Goods goods{kGoods[static_cast<size_t>(row.kind)], amount, row.itemId};
  const auto given = Delivery::GiveWhatFits(captain.object(), goods, {TypeName(), "GiveOneReward"});
  if (!given) return false;
  if (*given > 0) ServerNotice::ToOwner(captain, Format("{0}x {1} kazandın.", *given, goods.Name()));
  if (*given < amount) {
    ServerNotice::ToOwner(captain,
                          HudUi::Pack("Depon dolu: bu ganimetin sığmayan kısmı alınamadı.",
                                      "Storage full: the part of this loot that did not fit was lost."));
  }
  return true;
}
