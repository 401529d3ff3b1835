#include "Harbour.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "engine/Scene.h"
#include "engine/Sounds.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/LootSpawnerOnline.h"
#include "game/events/WinterEvent.h"

namespace {

struct LootTest : Harbour {
  Program* client;
  static void FillLoot(Catalogues& content) {
    content.items.Add({.itemId = "chest_key", .displayName = "Anahtar"});
    content.chests.Add(
        {.chestId = "oak",
         .rewards = {{.rewardType = ChestRewardType::Item, .itemId = "patch", .maxAmount = 1}}});
    content.glitter.Add(
        {.glitterId = "spark", .lootTable = {{.rewardType = GlitterRewardType::Pearl, .maxAmount = 10}}});
    content.lootPlaces->chests = {{.maxChestCount = 2, .chestDefinition = "oak"}};
    content.lootPlaces->glitter = {{.totalCount = 5, .normalDefinition = "spark", .rareDefinition = "spark"}};
  }
  LootTest() : Harbour(FillLoot) {
    world.Run(1s);  // the sea is there
    auto& spawner = *world.server().scene.First<LootSpawnerOnline>();
    spawner.spawnRadius = spawner.despawnRadius = 1000;
    client = &world.Arrive(kAli);
    world.Run(3s);
  }
  template <class T>
  std::vector<T*> Pieces() {
    return world.server().scene.All<T>();
  }
  void SailTo(const Component& piece) {
    // Near enough to hear it first.
    const Vec2 place = piece.object().position().Flat();
    for (const Vec2 away : {Vec2{9, 0}, Vec2{}}) {
      In(world.server(), [&] { Of<ShipMovement>().ForceSetPosition(place + away); });
      world.Run(300ms);
    }
  }
};

}  // namespace

TEST_F(LootTest, GlitterGoesToWhoeverComes) {
  ASSERT_EQ(Pieces<GlitterPickupOnline>().size(), 5u);
  EXPECT_FALSE(client->scene.All<GlitterPickupOnline>().empty()) << "the captain sees what is near";
  std::string heard;
  In(*client, [&] {
    Sounds::Current().asked.SubscribeForever([&](const SoundRequest& sound) { heard += sound.clip; });
  });
  SailTo(*Pieces<GlitterPickupOnline>()[0]);
  EXPECT_EQ(heard, "SFX/glitter");
  EXPECT_EQ(Of<PlayerWalletOnline>().pearl, 10);
  EXPECT_EQ(Pieces<GlitterPickupOnline>().size(), 4u);
  world.Run(10s);
  EXPECT_EQ(Pieces<GlitterPickupOnline>().size(), 5u) << "somewhere else";
}

TEST_F(LootTest, IsLeftAloneByStaffWhoWatchSomebody) {
  In(world.server(), [&] {
    Of<MapLocationOnline>().seesHiddenShips = true;
    Of<PlayerItemInventoryOnline>().ServerAddItem("chest_key", 1);
  });
  SailTo(*Pieces<GlitterPickupOnline>()[0]);
  SailTo(*Pieces<ChestOnline>()[0]);
  EXPECT_EQ(Pieces<SeaLoot>().size(), 7u) << "the one whom they watch would see it go";
}

TEST_F(LootTest, ComesAndGoesWithTheCaptainsOrIsAlwaysThere) {
  In(world.server(), [&] { Of<MapLocationOnline>().ServerSetMap(2, 1); });
  world.Run(3s);
  EXPECT_TRUE(Pieces<SeaLoot>().empty());
  world.server().scene.First<LootSpawnerOnline>()->virtualizePopulation = false;
  world.Run(3s);
  EXPECT_EQ(Pieces<SeaLoot>().size(), 7u);
}

TEST_F(LootTest, ChestsAskForAKeyAndForRoom) {
  auto& items = Of<PlayerItemInventoryOnline>();
  const ChestOnline& chest = *Pieces<ChestOnline>().at(0);
  SailTo(chest);
  EXPECT_FALSE(chest.isTaken) << "no key";
  In(world.server(), [&] {
    items.ServerAddItem("patch", 100'000);
    items.ServerAddItem("chest_key", 3);
  });
  world.Run(1s);
  EXPECT_FALSE(chest.isTaken) << "no room";
  In(world.server(), [&] { EXPECT_TRUE(items.ServerConsumeItem("patch", 10)); });
  world.Run(300ms);
  EXPECT_TRUE(chest.isTaken);
  world.Run(2s);
  EXPECT_EQ(Pieces<ChestOnline>().size(), 1u);
  EXPECT_EQ(items.GetItemAmount("chest_key"), 2) << "it opens once";
  EXPECT_EQ(items.GetItemAmount("patch"), 99'991);
}

TEST_F(LootTest, WinterAddsSnowballsToAChest) {
  In(world.server(), [&] {
    Content().ammunition.Add({.ammoId = "snowball", .displayName = "Kartopu"});
    Clock::Current().SetUtc(std::chrono::sys_days(std::chrono::December / 24 / 2026));
    Of<PlayerItemInventoryOnline>().ServerAddItem("chest_key", 1);
  });
  SailTo(*Pieces<ChestOnline>().at(0));
  const int32_t snowballs = Of<PlayerAmmoInventoryOnline>().GetAmmoAmount("snowball");
  EXPECT_TRUE(snowballs >= 50 && snowballs <= 150) << snowballs;
}

TEST(WinterEvent, FollowsThePlayersClocks) {
  using namespace std::chrono;
  const auto holds = [](year_month_day day, seconds time) {
    return WinterEvent::IsActive(sys_days(day) + time);
  };
  EXPECT_FALSE(holds(November / 30 / 2026, 21h - 1s));
  EXPECT_TRUE(holds(November / 30 / 2026, 21h));
  EXPECT_TRUE(holds(January / 10 / 2027, 21h - 1s));
  EXPECT_FALSE(holds(January / 10 / 2027, 21h));
}
