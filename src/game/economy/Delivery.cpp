#include "game/economy/Delivery.h"

#include <algorithm>
#include <functional>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedStock.h"
#include "common/saving/ShipAccount.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

constexpr int64_t kMostDays = 1'000'000;

// ---- What there is to give

struct Known {
  std::string_view type;  // in the trail
  std::string name;
};

template <class Definition>
std::optional<Known> Name(std::string_view type, const Definition* definition) {
  return definition ? std::optional<Known>({type, definition->displayName}) : std::nullopt;
}

// Nothing for what no catalogue knows.
std::optional<Known> Identify(const Goods& goods) {
  switch (goods.kind) {
    case Goods::Gold:
      return {{"gold", {}}};
    case Goods::Pearl:
      return {{"pearl", {}}};
    case Goods::Coin:
      return {{"coin", {}}};
    case Goods::Mojo:
      return {{"mojo", {}}};
    case Goods::PremiumDays:
      return {{"premium", {}}};
    case Goods::Item:
      return Name("item", ItemDatabase::GetItem(goods.id));
    case Goods::Ammo:
      return Name("ammo", AmmoDatabase::GetAmmo(goods.id));
    case Goods::Harpoon:
      return Name("harpoon", HarpoonDatabase::Get(goods.id));
    case Goods::Cannon:
      return Name("cannon", CannonDatabase::GetCannon(goods.id));
    case Goods::Sail:
      return Name("sail", SailDatabase::GetSail(goods.id));
    case Goods::Pirate:
      return Name("pirate", PirateDatabase::GetPirate(goods.id));
    case Goods::ShipSkin: {
      const ShipSkinDefinition* skin = PlayerShipSkinOnline::GetSkin(ParseInt(goods.id).value_or(0));
      if (!skin || skin->skinCategory != ShipSkinCategory::Special) return std::nullopt;
      return {{"skin", skin->skinName}};
    }
  }
  return std::nullopt;
}

// Each kind and id once, so that what fits one by one also fits together.
std::optional<std::vector<Goods>> SumUp(const std::vector<Goods>& goods) {
  std::vector<Goods> sums;
  for (Goods each : goods) {
    if (each.amount < 1 || !Identify(each)) return std::nullopt;
    if (each.kind <= Goods::Mojo) each.id.clear();
    const auto same = std::ranges::find_if(
        sums, [&](const Goods& sum) { return sum.kind == each.kind && sum.id == each.id; });
    if (same == sums.end())
      sums.push_back(each);
    else
      same->amount = SaturatingAdd(same->amount, each.amount);
  }
  return sums;
}

// ---- Where it goes

// The place of one kind of goods, and what still fits there.
struct Shelf {
  int64_t room;
  std::function<void(int64_t amount)> add;
};

int64_t RoomBelow(int64_t most, int64_t held) {
  return held >= most ? 0 : most - std::max<int64_t>(held, 0);
}

// What comes before the module's turn is added to what the account has. Throws when that cannot be loaded.
template <class Module>
Module& Loaded(Object& ship) {
  auto* module = ship.Get<Module>();
  const auto* guard = ship.Get<GuardsSaves>();
  if (!module || !guard || guard->WritableAccount() < 1)
    throw std::runtime_error("the ship keeps no account");
  module->ServerLoad(guard->WritableAccount());
  return *module;
}

Shelf ShelfAboard(Object& ship, const Goods& goods, Caller caller) {
  const std::string& id = goods.id;
  const auto inDepot = [&](EquipmentDepot& depot, auto add) {
    return Shelf{RoomBelow(EquipmentDepot::MostOfAKind, depot.OwnedOf(id)),
                 [=](int64_t amount) { add(static_cast<int32_t>(amount)); }};
  };
  switch (goods.kind) {
    case Goods::Gold: {
      auto& wallet = Loaded<PlayerWalletOnline>(ship);
      return {RoomBelow(INT64_MAX, wallet.gold),
              [&wallet, caller](int64_t amount) { wallet.ServerAddGold(amount, caller); }};
    }
    case Goods::Pearl: {
      auto& wallet = Loaded<PlayerWalletOnline>(ship);
      return {RoomBelow(INT64_MAX, wallet.pearl),
              [&wallet, caller](int64_t amount) { wallet.ServerAddPearl(amount, caller); }};
    }
    case Goods::Coin: {
      auto& wallet = Loaded<PlayerWalletOnline>(ship);
      return {RoomBelow(INT64_MAX, wallet.coin),
              [&wallet, caller](int64_t amount) { wallet.ServerAddCoin(amount, caller); }};
    }
    case Goods::Mojo: {
      auto& wallet = Loaded<PlayerWalletOnline>(ship);
      return {RoomBelow(INT32_MAX, wallet.mojo), [&wallet, caller](int64_t amount) {
                wallet.ServerAddMojo(static_cast<int32_t>(amount), caller);
              }};
    }
    case Goods::Item: {
      auto& items = Loaded<PlayerItemInventoryOnline>(ship);
      return {items.RoomFor(id), [&items, id, caller](int64_t amount) {
                items.ServerAddItem(id, static_cast<int32_t>(amount), caller);
              }};
    }
    case Goods::Ammo: {
      auto& ammo = Loaded<PlayerAmmoInventoryOnline>(ship);
      return {RoomBelow(ammo.maxAmmoPerType, ammo.GetAmmoAmount(id)), [&ammo, id, caller](int64_t amount) {
                ammo.ServerAddAmmo(id, static_cast<int32_t>(amount), caller);
              }};
    }
    case Goods::Harpoon: {
      auto& harpoons = Loaded<PlayerHarpoonOnline>(ship);
      return {RoomBelow(EquipmentDepot::MostOfAKind, harpoons.GetCount(id)),
              [&harpoons, id, caller](int64_t amount) {
                harpoons.ServerAddHarpoon(id, static_cast<int32_t>(amount), caller);
              }};
    }
    case Goods::Cannon: {
      auto& cannons = Loaded<PlayerCannonInventoryOnline>(ship);
      return inDepot(cannons, [&cannons, id, caller](int32_t amount) {
        cannons.ServerAddCannonToDepot(id, amount, caller);
      });
    }
    case Goods::Sail: {
      auto& sails = Loaded<PlayerShipInventoryOnline>(ship);
      return inDepot(sails,
                     [&sails, id, caller](int32_t amount) { sails.ServerAddSail(id, amount, caller); });
    }
    case Goods::Pirate: {
      auto& pirates = Loaded<PlayerPirateInventoryOnline>(ship);
      return inDepot(pirates, [&pirates, id, caller](int32_t amount) {
        pirates.ServerAddPirateToDepot(id, amount, caller);
      });
    }
    case Goods::PremiumDays: {
      auto& premium = Loaded<PlayerPremiumOnline>(ship);
      return {kMostDays, [&premium](int64_t days) { premium.AddPremiumDays(static_cast<int32_t>(days)); }};
    }
    case Goods::ShipSkin: {
      auto& skins = Loaded<PlayerShipSkinOnline>(ship);
      return {INT64_MAX,
              [&skins, skinId = *ParseInt(id)](int64_t) { skins.ServerUnlockSpecialSkin(skinId); }};
    }
  }
  throw std::logic_error("unknown goods");
}

// The same in the save store, of an account that no ship holds.
Shelf ShelfAshore(int32_t accountId, const Goods& goods, Caller caller) {
  const Known known = *Identify(goods);
  const auto money = [&](std::string category, int64_t most) {
    const int64_t held = PlayerSaveUtility::LoadLong(accountId, category);
    return Shelf{RoomBelow(most, held), [=](int64_t amount) {
                   PlayerSaveUtility::SaveLong(accountId, category, held + amount);
                   ActivityLog::Money(nullptr, accountId, known.type, amount, held + amount, caller);
                 }};
  };
  const auto record = [=, id = goods.id](int64_t amount, int64_t after) {
    ActivityLog::Item(nullptr, accountId, known.type, id, known.name, amount, after, caller);
  };
  const auto stock = [&](std::string_view prefix, int64_t most) {
    const std::string category = SavedStock::CategoryOf(prefix, goods.id);
    const int64_t held = PlayerSaveUtility::LoadInt(accountId, category);
    return Shelf{RoomBelow(most, held), [=](int64_t amount) {
                   PlayerSaveUtility::SaveLong(accountId, category, held + amount);
                   record(amount, held + amount);
                 }};
  };
  const auto depot = [&](std::string_view inDepot, std::string_view equipped) {
    const auto countIn = [&](std::string_view category) -> int64_t {
      const auto all = PlayerSaveUtility::LoadIntDictionary(accountId, category);
      const int32_t* count = all.Find(goods.id);
      return count ? *count : 0;
    };
    const int64_t held = countIn(inDepot);
    return Shelf{RoomBelow(EquipmentDepot::MostOfAKind, held + countIn(equipped)),
                 [=, id = goods.id](int64_t amount) {
                   // Read again: another kind of cannon may have come meanwhile.
                   auto all = PlayerSaveUtility::LoadIntDictionary(accountId, inDepot);
                   all.Set(id, static_cast<int32_t>(held + amount));
                   PlayerSaveUtility::SaveIntDictionary(accountId, inDepot, all);
                   record(amount, held + amount);
                 }};
  };
  switch (goods.kind) {
    case Goods::Gold:
      return money("Wallet_Gold", INT64_MAX);
    case Goods::Pearl:
      return money("Wallet_Pearl", INT64_MAX);
    case Goods::Coin:
      return money("Wallet_Coin", INT64_MAX);
    case Goods::Mojo:
      return money("Wallet_Mojo", INT32_MAX);
    case Goods::Item:
      return stock("Item_", PlayerItemInventoryOnline::CapOf(goods.id));
    case Goods::Ammo:
      return stock("Ammo_", EquipmentDepot::MostOfAKind);
    case Goods::Harpoon:
      return stock("Harpoon_", EquipmentDepot::MostOfAKind);
    case Goods::Cannon:
      return depot("CannonDepot", "CannonEquipped");
    case Goods::Sail:
      return depot("SailDepot", "SailEquipped");
    case Goods::Pirate:
      return depot("PirateDepot", "PirateEquipped");
    case Goods::PremiumDays:
      return {kMostDays, [accountId](int64_t days) {
                const int64_t end = PlayerSaveUtility::LoadLong(accountId, "PremiumExpire");
                PlayerSaveUtility::SaveLong(accountId, "PremiumExpire",
                                            PlayerPremiumOnline::ExtendedBy(days, end));
              }};
    case Goods::ShipSkin:
      return {INT64_MAX, [accountId, id = goods.id](int64_t) {
                PlayerShipSkinOnline::TakeOverOldFiles(accountId);
                std::string skins = PlayerSaveUtility::LoadString(accountId, "SpecialSkins");
                if (std::ranges::count(Split(skins, ','), id) > 0) return;
                if (!skins.empty()) skins += ',';
                PlayerSaveUtility::SaveString(accountId, "SpecialSkins", skins + id);
              }};
  }
  throw std::logic_error("unknown goods");
}

// ---- On its way

using FindShelf = std::function<Shelf(const Goods&)>;

DeliveryResult Deliver(const std::vector<Goods>& goods, const FindShelf& find, bool isOnlyAsked = false) {
  const auto sums = SumUp(goods);
  if (!sums) return DeliveryResult::Impossible;
  std::vector<Shelf> shelves;
  try {
    for (const Goods& each : *sums) shelves.push_back(find(each));
  } catch (const std::exception& error) {
    LogWarning("[Delivery] not now: {}", error.what());
    return DeliveryResult::NotNow;
  }
  for (size_t i = 0; i < shelves.size(); ++i) {
    if ((*sums)[i].amount > shelves[i].room) return DeliveryResult::NoRoom;
  }
  if (isOnlyAsked) return DeliveryResult::Given;
  PlayerSaveUtility::SaveTogether([&] {
    for (size_t i = 0; i < shelves.size(); ++i) shelves[i].add((*sums)[i].amount);
  });
  return DeliveryResult::Given;
}

}  // namespace

std::string Goods::Name() const {
  const auto known = Identify(*this);
  return known ? known->name : std::string();
}

std::optional<Goods> Goods::Named(std::string_view id, int64_t amount) {
  for (const Kind kind : {Ammo, Cannon, Harpoon, Sail, Item, Pirate}) {
    if (Goods goods{kind, amount, std::string(id)}; Identify(goods)) return goods;
  }
  return std::nullopt;
}

DeliveryResult Delivery::Give(int32_t accountId, const std::vector<Goods>& goods, Caller caller) {
  if (accountId < 1) return DeliveryResult::Impossible;
  if (Object* ship = CorvaneNetworkManager::ServerFindShip(accountId)) return Give(*ship, goods, caller);
  if (PlayerSaveUtility::IsWriteLocked(accountId)) return DeliveryResult::NotNow;
  return Deliver(goods, [&](const Goods& each) { return ShelfAshore(accountId, each, caller); });
}

DeliveryResult Delivery::Give(Object& ship, const std::vector<Goods>& goods, Caller caller) {
  return Deliver(goods, [&](const Goods& each) { return ShelfAboard(ship, each, caller); });
}

std::optional<int64_t> Delivery::GiveWhatFits(Object& ship, const Goods& goods, Caller caller) {
  int64_t room = 0;
  const auto measure = [&](const Goods& each) {
    Shelf shelf = ShelfAboard(ship, each, caller);
    room = shelf.room;
    return shelf;
  };
  const DeliveryResult result = Deliver({goods}, measure, true);
  if (result != DeliveryResult::Given && result != DeliveryResult::NoRoom) return std::nullopt;
  const int64_t amount = std::min(goods.amount, room);
  if (amount > 0) Give(ship, {{goods.kind, amount, goods.id}}, caller);
  return amount;
}

DeliveryResult Delivery::Check(Object& ship, const std::vector<Goods>& goods) {
  return Deliver(
      goods, [&](const Goods& each) { return ShelfAboard(ship, each, {}); }, true);
}
