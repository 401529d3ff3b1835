/*
 * Pays out the loot of a glitter when ships come near it. OnCaptainsNear picks one captain, draws
 * a row from the loot table of this kind, draws an amount within that row and passes it through
 * Boosted. Grant then hands over the result, goods by way of Delivery, XP and health by way of the
 * captain's stats, and returns the Turkish line about it. That line ends the notice to the owner,
 * after trophy and quest progress have been counted.
 */
#include "game/economy/GlitterPickupOnline.h"

#include "base/Format.h"
#include "common/content/Databases.h"
#include "common/content/SeaLootDefinitions.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/LocalizationManager.h"
#include "common/operators/BetaBoost.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/DrawByWeight.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "net/NetworkIdentity.h"

namespace {

// Gives it, and says what it was. What does not fit is lost.
std::string Grant(Object& captain, const GlitterLootEntry& row, int32_t amount, Caller caller) {
  const auto line = [&](std::string_view key, std::string_view turkish, const std::string& name = {}) {
    return FormatOrRaw(LocalizationManager::L(key, turkish), Grouped(amount), name);
  };
  // Returns the catalogue name, which is empty for money, so only the item, ammunition and harpoon
  // lines use it.
  const auto give = [&](Goods::Kind kind) {
    const Goods goods = {kind, amount, row.itemId};
    Delivery::GiveWhatFits(captain, goods, caller);
    return goods.Name();
  };
  auto* stats = captain.Get<PlayerStatsOnline>();
  switch (row.rewardType) {
    case GlitterRewardType::Gold:
      give(Goods::Gold);
      return line("MSG_GOLD_WON", "{0} Altın kazandın.");
    case GlitterRewardType::Pearl:
      give(Goods::Pearl);
      return line("MSG_PEARL_WON", "{0} İnci kazandın.");
    case GlitterRewardType::Mojo:
      give(Goods::Mojo);
      return line("MSG_MOJO_WON", "⚗ {0} Mojo kazandın!");
    case GlitterRewardType::Xp:
      stats->ServerAddXp(amount);
      return line("MSG_EXP_WON", "{0} EXP kazandın.");
    case GlitterRewardType::Hp:
      stats->ServerHeal(amount);
      return line("MSG_HP_WON", "{0} Can kazandın.");
    case GlitterRewardType::Item:
      // The delivery happens while the arguments of this call are worked out: without give there
      // would be neither a name nor the goods.
      return line("MSG_ITEM_WON", "{0}x {1} kazandın.", give(Goods::Item));
    case GlitterRewardType::Ammo:
      return line("MSG_ITEM_WON", "{0}x {1} kazandın.", give(Goods::Ammo));
    case GlitterRewardType::Harpoon:
      return line("MSG_ITEM_WON", "{0}x {1} kazandın.", give(Goods::Harpoon));
  }
  return {};
}

// Only XP, gold and pearls are boosted; mojo, health and goods keep the amount that was drawn.
int32_t Boosted(GlitterRewardType type, int32_t amount) {
  if (type == GlitterRewardType::Xp) return BetaBoost::Xp(amount);
  const bool isMoney = type == GlitterRewardType::Gold || type == GlitterRewardType::Pearl;
  return isMoney ? BetaBoost::Loot(amount) : amount;
}

}  // namespace

SeaLoot::Look GlitterPickupOnline::LookOf(bool) const {
  const GlitterDefinition* glitter = GlitterDatabase::Get(kind.Get());
  return glitter ? Look{glitter->animationFrames, glitter->animFps} : Look{};
}

void GlitterPickupOnline::OnCaptainsNear(const std::vector<Object*>& captains) {
  const GlitterDefinition* glitter = GlitterDatabase::Get(kind.Get());
  // An unknown kind ends here, before Take, and nobody is given anything.
  if (!glitter) return;
  // Needs at least one captain in the list. Only the first is rewarded, however many are near.
  Object& captain = *captains.front();
  constexpr double kSecondsToBeSeen = 0.1;
  Take(kSecondsToBeSeen);
  const GlitterLootEntry& row = DrawByWeight(glitter->lootTable);
  // Both ends can be drawn: a row from 5 to 10 gives 5, 10 or anything between. The boost comes
  // afterwards, so it can lead beyond the maximum of the row.
  const int32_t amount =
      Boosted(row.rewardType, Random::Current().WholeInclusive(row.minAmount, row.maxAmount));
  const std::string won = Grant(captain, row, amount, {TypeName(), "CollectServer"});
  PlayerTrophyOnline::ServerAdd(captain, TrophyProgressKeys::GlitterPickup, 1);
  if (auto* quests = captain.Get<PlayerQuestOnline>()) quests->ServerNotifyGlitter();
  ServerNotice::ToOwner(
      *captain.Get<NetworkIdentity>(),
      FormatOrRaw(LocalizationManager::L("MSG_GLITTER_PICKED_TITLE", "{0} topladın!"), glitter->displayName) +
          "\n" + won);
}
