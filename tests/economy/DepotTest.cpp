#include <gmock/gmock.h>

#include "Harbour.h"
#include "common/localization/HudUi.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/EquipmentSetup.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"

namespace {

struct DepotTest : Harbour {
  Program& client = world.Arrive(kAli);
  DepotTest() {
    world.Run(3s);
    In(world.server(), [&] { Cannons().ServerAddCannonToDepot("cannon_60", 100); });
  }
  PlayerCannonInventoryOnline& Cannons() { return Of<PlayerCannonInventoryOnline>(); }
  int32_t Equipped(const std::string& id) {
    const int32_t* count = Cannons().equippedCannons.Find(id);
    return count ? *count : 0;
  }
  template <auto Command, class... Arguments>
  void Order(Arguments... arguments) {
    In(client, [&] {
      auto* cannons = Network::Current().localPlayer()->object().Get<PlayerCannonInventoryOnline>();
      cannons->ToServer<Command>(arguments...);
    });
    world.Run(100ms);
  }
};

}  // namespace

TEST_F(DepotTest, MovesWhatThereIsAndWhatFits) {
  const std::string id = "cannon_60";
  EXPECT_EQ(Equipped("cannon_30"), 20) << "the new captain's";
  for (const int32_t amount : {0, -1, INT32_MIN}) {
    Order<&EquipmentDepot::CmdEquip>(id, amount);
    Order<&EquipmentDepot::CmdUnequip>(std::string("cannon_30"), amount);
    Order<&EquipmentDepot::CmdDiscard>(id, amount);
  }
  EXPECT_EQ(Cannons().TotalEquipped(), 20);
  Order<&EquipmentDepot::CmdEquip>(id, 5);
  EXPECT_EQ(Equipped(id), 5);
  Order<&EquipmentDepot::CmdEquip>(id, INT32_MAX);
  EXPECT_EQ(Equipped(id), 85);
  Order<&EquipmentDepot::CmdUnequip>(id, 200);
  EXPECT_EQ(Equipped(id), 0);
  Order<&EquipmentDepot::CmdEquipStrongest>();
  EXPECT_EQ(Cannons().TotalEquipped(), 105);
  Order<&EquipmentDepot::CmdUnequipAll>();
  EXPECT_EQ(Cannons().TotalEquipped(), 0);
  EXPECT_EQ(Cannons().OwnedOf(id), 100);
  Order<&EquipmentDepot::CmdDiscard>(id, 30);
  EXPECT_EQ(Cannons().OwnedOf(id), 70);
}

TEST_F(DepotTest, AFullShipTellsOfStrongerCannonsAndTakesThemOnceItIsEmptied) {
  In(world.server(), [&] { Cannons().ServerAddCannonToDepot("cannon_30", 100); });
  const auto tells = [&] { return In(world.server(), [&] { return Cannons().KeepsBackStronger(); }); };
  EXPECT_FALSE(tells()) << "there is room";
  Order<&EquipmentDepot::CmdEquip>(std::string("cannon_30"), 85);
  EXPECT_TRUE(tells());
  Order<&EquipmentDepot::CmdEquipStrongest>();
  EXPECT_EQ(Equipped("cannon_30"), 105) << "what is on board stays";
  const auto isUseless = [&](const char* id) {
    return In(world.server(), [&] { return Cannons().HasNoUseFor(id); });
  };
  EXPECT_TRUE(isUseless("cannon_30"));
  EXPECT_FALSE(isUseless("cannon_36") || isUseless("square_sail"));
  Order<&EquipmentDepot::CmdUnequipAll>();
  Order<&EquipmentDepot::CmdEquipStrongest>();
  EXPECT_EQ(Equipped("cannon_60"), 100);
  EXPECT_EQ(Equipped("cannon_30"), 5);
  EXPECT_EQ(Cannons().OwnedOf("cannon_30"), 120);
  EXPECT_FALSE(tells()) << "only weaker ones are left";
}

TEST_F(DepotTest, KeepsTheStrongestOnBoardWhenABlessingEnds) {
  std::string told;
  In(client, [&] {
    Network::Current().OnMessageFromServer<ServerNotice>(
        [&](const ServerNotice& notice) { told = HudUi::Unpack(notice.text); });
  });
  auto& buffs = Of<PlayerTimedBuffOnline>();
  In(world.server(), [&] { buffs.ServerAddCrystalBlessingDays(1); });
  Order<&EquipmentDepot::CmdEquipStrongest>();
  EXPECT_EQ(Cannons().TotalEquipped(), 115);
  In(world.server(), [&] { buffs.crystalBlessingEndUnix = 0; });
  world.Run(1s);
  EXPECT_EQ(Equipped("cannon_60"), 95);
  EXPECT_EQ(Equipped("cannon_30"), 10);
  EXPECT_THAT(told, testing::EndsWith(": 10"));
}

TEST_F(DepotTest, StaysAsItIsInAFight) {
  In(world.server(), [&] { Of<PlayerCombatOnline>().autoAttacking = true; });
  In(world.server(), [&] { Cannons().CmdUnequipAll(); });
  EXPECT_EQ(Cannons().TotalEquipped(), 20);
}

TEST_F(DepotTest, DecksComeInTurn) {
  In(world.server(), [&] {
    auto& decks = Of<PlayerDeckOnline>();
    EXPECT_FALSE(decks.ServerTryBuyDeck(2));
    EXPECT_FALSE(decks.ServerTryBuyEliteDeck(1));
    for (int32_t deck = 1; deck <= 8; ++deck) EXPECT_TRUE(decks.ServerTryBuyDeck(deck));
    EXPECT_FALSE(decks.ServerTryBuyDeck(9));
    EXPECT_EQ(decks.GetTotalBonusCannons(), 48);
    for (int32_t deck = 1; deck <= 8; ++deck) EXPECT_TRUE(decks.ServerTryBuyEliteDeck(deck));
    EXPECT_FALSE(decks.ServerTryBuyEliteDeck(9));
    EXPECT_EQ(decks.ownedDeckCount, 0);
    EXPECT_EQ(decks.GetTotalBonusHp(), 80'000);
  });
}

TEST_F(DepotTest, ASetupComesBackWholeOrNotAtAll) {
  using Setups = PlayerEquipmentLoadoutOnline;
  const auto order = [&]<auto Command>(auto... arguments) {
    In(client, [&] {
      auto* setups = Network::Current().localPlayer()->object().Get<Setups>();
      setups->ToServer<Command>(arguments...);
    });
    world.Run(1100ms);
  };
  order.template operator()<&Setups::CmdSave>(1);
  order.template operator()<&Setups::CmdCustomize>(1, std::string(" Av "), 2);
  order.template operator()<&Setups::CmdCustomize>(1, std::string("<b>"), 2);
  order.template operator()<&Setups::CmdSave>(3);
  order.template operator()<&Setups::CmdApply>(-1);
  EXPECT_EQ(Setups::TryRead(Of<Setups>().profiles[1])->displayName, "Av");

  Order<&EquipmentDepot::CmdUnequipAll>();
  Order<&EquipmentDepot::CmdEquip>(std::string("cannon_60"), 90);
  order.template operator()<&Setups::CmdApply>(1);
  EXPECT_EQ(Equipped("cannon_30"), 20);
  EXPECT_EQ(Equipped("cannon_60"), 0);
  EXPECT_EQ(Cannons().OwnedOf("cannon_60"), 100);

  Order<&EquipmentDepot::CmdUnequipAll>();
  Order<&EquipmentDepot::CmdDiscard>(std::string("cannon_30"), 1);
  order.template operator()<&Setups::CmdApply>(1);
  EXPECT_EQ(Cannons().TotalEquipped(), 0) << "one of them is gone";
}
