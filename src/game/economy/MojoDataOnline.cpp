/*
 * Draws the prizes first, since only drawn prizes can be tested for room, and charges after that
 * test. Draw splits its result into goods for Delivery, a count of timed decks for the buffs, and
 * texts for the captain. The texts go to the owner's side, where TargetShowRewards raises
 * RewardsWon for whoever listens.
 */
#include "game/economy/MojoDataOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/MojoRewardDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/ProgramLocal.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/DrawByWeight.h"
#include "game/economy/PlayerWalletOnline.h"
#include "net/Network.h"

namespace {

const ProgramLocal<Event<const std::vector<std::string>&>> rewardsWon;

// The duration text in Draw names 7 days by itself, so the two must change together.
constexpr int32_t kDeckDays = 7;

struct Prizes {
  std::vector<Goods> goods;
  int32_t decks = 0;
  std::vector<std::string> lines;
};

// Currencies roll between minAmount and maxAmount, the rest between minCount and maxCount, both
// ends included. A MojoDeck row must not come here, since the default case would turn it into
// gold; Draw takes it out first.
Goods GoodsOf(const MojoRewardEntry& row) {
  Random& random = Random::Current();
  const auto amount = [&] {
    return random.WholeInclusive(static_cast<int32_t>(row.minAmount), static_cast<int32_t>(row.maxAmount));
  };
  const auto count = [&] { return random.WholeInclusive(row.minCount, row.maxCount); };
  switch (row.rewardType) {
    case MojoRewardType::Pearl:
      return {Goods::Pearl, amount()};
    case MojoRewardType::Ammo:
      return {Goods::Ammo, count(), row.ammoAsset};
    case MojoRewardType::Item:
      return {Goods::Item, count(), row.itemAsset};
    case MojoRewardType::Harpoon:
      return {Goods::Harpoon, count(), row.harpoonAsset};
    default:
      return {Goods::Gold, amount()};
  }
}

Prizes Draw(const MojoRewardDefinition& cauldron, int32_t uses) {
  Prizes prizes;
  for (int32_t left = uses * cauldron.rewardsPerUse; left > 0; --left) {
    const MojoRewardEntry& row = DrawByWeight(cauldron.rewards);
    const std::string name = MojoDataOnline::NameOf(row);
    if (row.rewardType == MojoRewardType::MojoDeck) {
      ++prizes.decks;
      prizes.lines.push_back(name + "|" + LocalizationManager::L("MOJO_REWARD_MOJODECK_DURATION", "7 Gün"));
      continue;
    }
    // Goods without an id are currencies and show the grouped amount; those with an id show a
    // count, such as x5.
    const Goods goods = GoodsOf(row);
    prizes.lines.push_back(name + "|" +
                           (goods.id.empty() ? Grouped(goods.amount) : Format("x{0}", goods.amount)));
    prizes.goods.push_back(goods);
  }
  return prizes;
}

}  // namespace

Event<const std::vector<std::string>&>& MojoDataOnline::RewardsWon() {
  return *rewardsWon;
}

// The row's own text wins, then the name of its goods; the name of the enum value is the last
// resort.
std::string MojoDataOnline::NameOf(const MojoRewardEntry& row) {
  if (!row.displayNameOverride.empty()) return row.displayNameOverride;
  const auto goods = Goods::Named(row.GoodsId(), 1);
  return goods ? goods->Name() : std::string(EnumName(row.rewardType));
}

void MojoDataOnline::CmdUseMojoKazan(int32_t uses, bool mayTakePearls) {
  const auto& cauldron = ContentOf<MojoRewardDefinition>();
  auto* wallet = Sibling<PlayerWalletOnline>();
  if (!wallet || cauldron.rewards.empty()) return;
  uses = std::clamp(uses, 1, MaxQtyPerUse);
  if (wallet->mojo < uses && !mayTakePearls) return;
  // Payment does not mix currencies: 3 uses with 2 Mojo cost 300 pearls, and the 2 Mojo stay. The
  // clamp above keeps the cost between 100 and 10,000.
  const int32_t cost = uses * PearlCostPerUse;
  if (wallet->mojo < uses && wallet->pearl < cost) {  // before the draw, which takes its time
    return ServerNotice::ToOwner(
        identity(), HudUi::Pack("Yetersiz İnci! En az {0} İncin olmalı.",
                                "Not enough Pearl! You need at least {0} Pearl.", {Grouped(cost)}));
  }
  Prizes prizes = Draw(cauldron, uses);
  // A draw of nothing but decks has no goods to store, so it skips the check.
  if (!prizes.goods.empty() && Delivery::Check(object(), prizes.goods) != DeliveryResult::Given) {
    return ServerNotice::ToOwner(
        identity(),
        HudUi::Pack("Kazanın ödülleri deponuza sığmıyor; ücret alınmadı. Yer açıp tekrar deneyin.",
                    "The cauldron rewards do not fit your storage; nothing was charged. Free some "
                    "space and retry."));
  }
  const Caller payer = {"PlayerWalletOnline", "CmdUseMojoKazan"}, giver = {TypeName(), "ServerGrantSet"};
  // Handed to ServerPay as the step that the pearls pay for; false reports that the goods were not
  // given. Decks come after the goods, so a failed delivery adds no deck days. Two decks add 14
  // days in one call.
  const auto deliver = [&] {
    if (!prizes.goods.empty() && Delivery::Give(object(), prizes.goods, giver) != DeliveryResult::Given)
      return false;
    if (auto* buffs = Sibling<PlayerTimedBuffOnline>())
      buffs->ServerAddMojoDeckDays(kDeckDays * prizes.decks);
    return true;
  };
  if (wallet->mojo >= uses) {
    PlayerSaveUtility::SaveTogether([&] {
      if (wallet->ServerSpendMojo(uses, payer)) deliver();
    });
  } else if (wallet->ServerPay(MarketCurrencyType::Pearl, cost, deliver, payer) !=
             PlayerWalletOnline::Payment::Done) {
    return;  // nothing was delivered, and he has his pearls back
  }
  if (connection()) ToOwner<&MojoDataOnline::TargetShowRewards>(std::move(prizes.lines));
}
