#include <gmock/gmock.h>

#include "Harbour.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerStealthOnline.h"
#include "ui/UiLabel.h"

namespace {

struct ItemsTest : Harbour {
  Program* client;
  static void FillItems(Catalogues& content) {
    content.items.Add({.itemId = "speed_stone", .displayName = "Hız Taşı"});
    content.items.Add({.itemId = "strong_speed_stone", .displayName = "Güçlü Taş", .speedMultiplier = 1.5f});
    content.items.Add({.itemId = "tortuga_light",
                       .displayName = "Işık",
                       .durationSeconds = 100,
                       .cooldownSeconds = 200,
                       .isTortugaLight = true});
    content.items.Add({.itemId = "hunt_talisman", .displayName = "Tılsım", .isTeleportTalisman = true});
    content.items.Add({.itemId = "bonus_piece_green", .displayName = "Parça"});
    content.items.Add({.itemId = "bonus_map_green", .displayName = "Harita"});
    content.bonusMaps->maps.push_back({});
  }
  ItemsTest() : Harbour(FillItems) {
    client = &world.Arrive(kAli);
    world.Run(3s);
    In(world.server(), [&] {
      for (const char* id :
           {"powder", "patch", "speed_stone", "strong_speed_stone", "tortuga_light", "hunt_talisman"})
        Items().ServerAddItem(id, 3);
    });
  }
  PlayerItemInventoryOnline& Items() { return Of<PlayerItemInventoryOnline>(); }
  int32_t Left(const char* id) { return Items().GetItemAmount(id); }
  // As the captain's client does.
  void Use(const std::string& id) {
    In(*client, [&] {
      auto* items = Network::Current().localPlayer()->object().Get<PlayerItemInventoryOnline>();
      items->ToServer<&PlayerItemInventoryOnline::CmdUseItem>(id);
    });
    world.Run(100ms);
  }
};

}  // namespace

// The sign-in is still under way, and his things come some frames later.
TEST_F(Harbour, HearsACaptainFromTheFirstMomentButWhenHisThingsAreThere) {
  In(world.server(), [] { Delivery::Give(kAli, {{Goods::Item, 3, "powder"}}); });
  Program& client = world.SignIn(kAli);
  ASSERT_TRUE(world.RunUntil([&] { return In(client, [] { return Network::Current().localPlayer(); }); }));
  In(client, [] {
    auto* items = Network::Current().localPlayer()->object().Get<PlayerItemInventoryOnline>();
    items->ToServer<&PlayerItemInventoryOnline::CmdUseItem>("powder");
  });
  world.Run(3s);
  EXPECT_TRUE(Of<PlayerItemInventoryOnline>().powderEnabled);
}

TEST_F(ItemsTest, PatchTheHullWhenItNeedsIt) {
  Use("patch");
  EXPECT_EQ(Left("patch"), 3) << "the hull is whole";
  In(world.server(), [&] { Of<PlayerStatsOnline>().currentHp = 500; });
  Use("patch");
  Use("patch");
  EXPECT_EQ(Left("patch"), 2) << "the second one waits";
  EXPECT_EQ(Of<PlayerStatsOnline>().currentHp, 800);
  Use("unicorn");
  Use("");
}

TEST_F(ItemsTest, SpeedStonesShareTheirCooldown) {
  Use("strong_speed_stone");
  EXPECT_EQ(Of<ShipMovement>().speedMultiplier, 1.5f);
  Use("speed_stone");
  EXPECT_EQ(Left("speed_stone"), 3);
  world.Run(20s);
  EXPECT_EQ(Of<ShipMovement>().speedMultiplier, 1);
  Use("speed_stone");
  EXPECT_EQ(Left("speed_stone"), 2);
  EXPECT_EQ(Of<ShipMovement>().speedMultiplier, 1.25f);
}

TEST_F(ItemsTest, PowderIsSpentWhileItIsOn) {
  In(world.server(), [&] { EXPECT_FALSE(Items().ServerConsumePowder()); });
  Use("powder");
  In(world.server(), [&] {
    for (int shot = 0; shot < 3; ++shot) EXPECT_TRUE(Items().ServerConsumePowder());
    EXPECT_FALSE(Items().ServerConsumePowder());
  });
  EXPECT_FALSE(Items().powderEnabled);
}

TEST_F(ItemsTest, TheStealthLightHidesTheShip) {
  Use("tortuga_light");
  EXPECT_TRUE(PlayerStealthOnline::IsHidden(Ship()));
  In(world.server(), [&] { Of<PlayerStealthOnline>().ServerBreakInvisible(); });
  Use("tortuga_light");
  EXPECT_FALSE(PlayerStealthOnline::IsHidden(Ship())) << "not before its time";
  world.Run(200s);
  Use("tortuga_light");
  world.Run(99s);
  EXPECT_TRUE(PlayerStealthOnline::IsHidden(Ship()));
  world.Run(2s);
  EXPECT_FALSE(PlayerStealthOnline::IsHidden(Ship()));
  EXPECT_EQ(Left("tortuga_light"), 1);
}

TEST_F(ItemsTest, TheStealthLightGivesNobodyAwayWhoWatchesForTheStaff) {
  In(world.server(), [&] { Of<PlayerStealthOnline>().ServerHide(1000, PlayerStealthOnline::By::Staff); });
  Use("tortuga_light");
  world.Run(101s);
  EXPECT_TRUE(PlayerStealthOnline::IsHidden(Ship()));
  EXPECT_EQ(Left("tortuga_light"), 3);
}

TEST_F(ItemsTest, ATalismanLeadsToTheHuntAndBack) {
  const auto map = [&] { return Of<MapLocationOnline>().MapCode(); };
  In(world.server(), [&] { Of<ShipMovement>().ServerPlaceOnMap(3, 2, {150, 200}); });
  Use("hunt_talisman");
  world.Run(5s);
  In(world.server(),
     [&] { Of<PlayerStatsOnline>().serverDamaged.Raise(&Of<PlayerStatsOnline>().identity()); });
  world.Run(15s);
  EXPECT_EQ(map(), "3/2") << "somebody shot at the ship";
  EXPECT_EQ(Left("hunt_talisman"), 3);
  In(world.server(), [&] { Of<PlayerStatsOnline>().isDead = true; });
  Use("hunt_talisman");
  world.Run(16s);
  EXPECT_EQ(Left("hunt_talisman"), 3) << "a sunk ship would only be sent back";
  In(world.server(), [&] { Of<PlayerStatsOnline>().ServerAdminRestoreFull(); });
  Use("hunt_talisman");
  world.Run(16s);
  EXPECT_EQ(map(), "0/0");
  EXPECT_EQ(Left("hunt_talisman"), 2);
  const auto askToLeave = [&] {
    In(*client, [] {
      auto* items = Network::Current().localPlayer()->object().Get<PlayerItemInventoryOnline>();
      items->ToServer<&PlayerItemInventoryOnline::CmdRequestLeaveHuntMap>();
    });
  };
  askToLeave();
  world.Run(16s);
  EXPECT_EQ(map(), "3/2");

  Use("hunt_talisman");
  world.Run(16s);
  askToLeave();
  world.Run(10s);
  In(world.server(), [&] { Items().ServerReturnFromSpecialMapNow(); });
  world.Run(100ms);
  EXPECT_EQ(map(), "3/2");
  In(*client, [] {
    const auto notices = Scene::Current().First<RewardMessageUI>()->object().GetAllBelow<UiLabel>();
    ASSERT_EQ(notices.size(), 1u);
    EXPECT_EQ(notices[0]->text, "Av Haritasından ayrıldın!");
  });

  Use("hunt_talisman");
  world.Drop(*client);
  world.Run(16s);
  EXPECT_EQ(map(), "3/2") << "nobody is aboard";
  EXPECT_EQ(Left("hunt_talisman"), 1);
}

TEST_F(ItemsTest, PiecesBecomeMaps) {
  In(world.server(), [&] {
    Items().ServerAddItem("bonus_piece_green", 14);
    EXPECT_EQ(Left("bonus_map_green"), 0);
    Items().ServerAddItem("bonus_piece_green", 17);
    EXPECT_EQ(Left("bonus_map_green"), 2);
    EXPECT_EQ(Left("bonus_piece_green"), 1);
    Items().ServerAddItem("bonus_map_green", 99'998);
    Items().ServerAddItem("bonus_piece_green", 29);
    EXPECT_EQ(Left("bonus_piece_green"), 30) << "there is no room for more maps";
  });
}

TEST_F(ItemsTest, PiecesThatCameAshoreBecomeMapsAtTheSignIn) {
  constexpr int32_t kVeli = 6;
  for (int times = 0; times < 2; ++times)
    In(world.server(), [] { Delivery::Give(kVeli, {{Goods::Item, 10, "bonus_piece_green"}}); });
  Program& veli = world.Arrive(kVeli, "Veli");
  world.Run(500ms);
  const auto& items = *world.ShipOf(kVeli)->object().Get<PlayerItemInventoryOnline>();
  EXPECT_EQ(items.GetItemAmount("bonus_map_green"), 1);
  EXPECT_EQ(items.GetItemAmount("bonus_piece_green"), 5);
  EXPECT_THAT(CaptainWorld::ScreenOf(veli), testing::HasSubstr("Parçalar birleşti"));
}
