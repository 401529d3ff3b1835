/*
 * Turns a list of goods into shelves, one for each kind and id, and fills them only when all have
 * room. SumUp merges the list, KeeperOf picks the module that keeps a kind, and that module offers
 * its shelf aboard the ship or ashore in the save. Deliver runs these steps for giving and for
 * checking alike, with the way to a shelf passed in as a function. No shelf is filled before all
 * are found and measured.
 */
#include "game/economy/Delivery.h"

#include <algorithm>
#include <functional>

#include "base/Log.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Object.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/Shelf.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

// Each kind and id once, so that what fits one by one also fits together.
std::optional<std::vector<Goods>> SumUp(const std::vector<Goods>& goods) {
  std::vector<Goods> sums;
  for (Goods each : goods) {
    if (each.amount < 1 || !each.Describe()) return std::nullopt;
    // Money is told apart by kind alone. With an id left on it, two sums of gold could stay
    // separate and each be measured against the whole room.
    if (each.kind <= Goods::Mojo) each.id.clear();
    // With room for 4, two entries of 3 would each fit, but their sum of 6 does not. A shelf may
    // also remember what was held when it was made, so a second one for the same id could write
    // over what the first has added.
    const auto same = std::ranges::find_if(
        sums, [&](const Goods& sum) { return sum.kind == each.kind && sum.id == each.id; });
    if (same == sums.end())
      sums.push_back(each);
    else
      same->amount = SaturatingAdd(same->amount, each.amount);
  }
  return sums;
}

// ---- Who keeps it

// What comes before the module's turn is added to what the account has. Throws when that cannot be loaded.
template <class Module>
Module& Loaded(Object& ship) {
  auto* module = ship.Get<Module>();
  const int32_t account = Captain::AccountToSave(ship);
  if (!module || account < 1) throw std::runtime_error("the ship keeps no account");
  module->ServerLoad(account);
  return *module;
}

// Both only find the shelf and leave it unfilled. Either may throw when the goods cannot be given
// now, which Deliver turns into NotNow and ShelfFor into an empty shelf.
struct Keeper {
  Shelf (*aboard)(Object& ship, const Goods& goods);
  Shelf (*ashore)(int32_t accountId, const Goods& goods);
};
template <class Module>
constexpr Keeper KeptBy = {
    [](Object& ship, const Goods& goods) { return Loaded<Module>(ship).ShelfFor(goods); },
    [](int32_t accountId, const Goods& goods) -> Shelf {
      // A module without ShelfAshore still compiles and throws here, so for a captain ashore
      // Deliver answers NotNow.
      if constexpr (requires { Module::ShelfAshore(accountId, goods); })
        return Module::ShelfAshore(accountId, goods);
      else
        throw std::runtime_error("only who is at sea can have it");
    }};

const Keeper& KeeperOf(Goods::Kind kind) {
  switch (kind) {
    case Goods::Gold:
    case Goods::Pearl:
    case Goods::Coin:
    case Goods::Mojo:
      return KeptBy<PlayerWalletOnline>;
    case Goods::Item:
      return KeptBy<PlayerItemInventoryOnline>;
    case Goods::Ammo:
      return KeptBy<PlayerAmmoInventoryOnline>;
    case Goods::Harpoon:
      return KeptBy<PlayerHarpoonOnline>;
    case Goods::Cannon:
      return KeptBy<PlayerCannonInventoryOnline>;
    case Goods::Sail:
      return KeptBy<PlayerShipInventoryOnline>;
    case Goods::Pirate:
      return KeptBy<PlayerPirateInventoryOnline>;
    case Goods::PremiumDays:
      return KeptBy<PlayerPremiumOnline>;
    case Goods::ShipSkin:
      return KeptBy<PlayerShipSkinOnline>;
    case Goods::Deck:
      return KeptBy<PlayerDeckOnline>;
    case Goods::Crew:
      return KeptBy<PlayerTimedBuffOnline>;
  }
  throw std::logic_error("unknown goods");
}

// ---- On its way

using FindShelf = std::function<Shelf(const Goods&)>;

// Without a caller it is only asked.
DeliveryResult Deliver(const std::vector<Goods>& goods, const FindShelf& find, std::optional<Caller> caller) {
  const auto sums = SumUp(goods);
  if (!sums) return DeliveryResult::Impossible;
  std::vector<Shelf> shelves;
  try {
    // The shelves stand in the order of the sums, so the same index means the same goods in both
    // lists below.
    for (const Goods& each : *sums) shelves.push_back(find(each));
  } catch (const std::exception& error) {
    LogWarning("[Delivery] not now: {}", error.what());
    return DeliveryResult::NotNow;
  }
  for (size_t i = 0; i < shelves.size(); ++i) {
    // One shelf that is too small refuses the whole list, which is why this loop ends before the
    // first add.
    if ((*sums)[i].amount > shelves[i].room) return DeliveryResult::NoRoom;
  }
  if (!caller) return DeliveryResult::Given;
  PlayerSaveUtility::SaveTogether([&] {
    for (size_t i = 0; i < shelves.size(); ++i) shelves[i].add((*sums)[i].amount, *caller);
  });
  return DeliveryResult::Given;
}

}  // namespace

DeliveryResult Delivery::Give(int32_t accountId, const std::vector<Goods>& goods, Caller caller) {
  if (accountId < 1) return DeliveryResult::Impossible;
  // At sea the modules of the ship take the goods. The write lock is asked, and the shelves of the
  // save are used, only for a captain ashore.
  if (const Captain captain = Captain::AtSea(accountId)) return Give(captain.ship->object(), goods, caller);
  if (PlayerSaveUtility::IsWriteLocked(accountId)) return DeliveryResult::NotNow;
  return Deliver(
      goods, [&](const Goods& each) { return KeeperOf(each.kind).ashore(accountId, each); }, caller);
}

DeliveryResult Delivery::Give(Object& ship, const std::vector<Goods>& goods, Caller caller) {
  return Deliver(
      goods, [&](const Goods& each) { return KeeperOf(each.kind).aboard(ship, each); }, caller);
}

std::optional<int64_t> Delivery::GiveWhatFits(Object& ship, const Goods& goods, Caller caller) {
  // Filled by measure while Deliver looks for the shelf, since the answer of Deliver tells only
  // whether the whole amount fits, not how much would.
  int64_t room = 0;
  const auto measure = [&](const Goods& each) {
    Shelf shelf = KeeperOf(each.kind).aboard(ship, each);
    room = shelf.room;
    return shelf;
  };
  const DeliveryResult result = Deliver({goods}, measure, std::nullopt);
  // NoRoom is no failure here: of 10 with room for 4, Deliver says NoRoom and 4 are given. Without
  // any room the answer is 0, which differs from nothing, the answer for goods that cannot be
  // given now.
  if (result != DeliveryResult::Given && result != DeliveryResult::NoRoom) return std::nullopt;
  const int64_t amount = std::min(goods.amount, room);
  if (amount > 0) Give(ship, {{goods.kind, amount, goods.id}}, caller);
  return amount;
}

DeliveryResult Delivery::Check(Object& ship, const std::vector<Goods>& goods) {
  return Deliver(
      goods, [&](const Goods& each) { return KeeperOf(each.kind).aboard(ship, each); }, std::nullopt);
}

Shelf Delivery::ShelfFor(Object& ship, const Goods& goods) {
  if (!goods.Describe()) return {};
  try {
    return KeeperOf(goods.kind).aboard(ship, goods);
  } catch (const std::exception& error) {
    LogWarning("[Delivery] not now: {}", error.what());
    return {};
  }
}
