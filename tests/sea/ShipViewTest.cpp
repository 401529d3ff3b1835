#include <SDL2/SDL_image.h>
#include <gtest/gtest.h>

#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/TestProgram.h"
#include "game/accounts/PlayerShip.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/effects/DamagePopup.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/plates/WorldHpBarFX.h"
#include "game/sea/ships/SelectionRingFX.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/ships/ShipWake.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"
#include "support/CaptainWorld.h"

namespace {

// A ship of the game that no server knows of.
struct ShipViewTest : testing::Test {
  TestProgram program;
  Object* ship = nullptr;

  ShipViewTest() {
    RegisterPlayerShip(program.scene);
    ship = &program.scene.Instantiate(kPlayerShipTemplate);
  }
  template <class Part>
  Part& PartOf(const char* name) {
    return *ship->Find(fmt::format("Nameplate/{}", name))->Get<Part>();
  }
  WorldText& Text(const char* name) { return PartOf<WorldText>(name); }
  static Rect PlaceOf(const Drawable& part) { return part.Bounds(); }
};

TEST_F(ShipViewTest, TheNameplateMakesRoomForWhatACaptainHas) {
  auto& captain = *ship->Get<PlayerShipProfileOnline>();
  captain.accountId = 4711;
  captain.playerName = std::string("<b>Ali</b>");
  captain.faceChanged.Raise();
  program.Frames(1);
  EXPECT_EQ(Text("NameText").text, "<b>Ali</b>");
  EXPECT_FALSE(Text("NameText").style.readsTags);
  EXPECT_EQ(Text("IdText").text, "ID 4711");
  EXPECT_NEAR(PlaceOf(Text("IdText")).Center().x, 0, 0.02f);
  const float idHeight = Text("IdText").object().position().y;

  captain.titleId = std::string("captain_12");
  captain.bounty = 1500;
  captain.faceChanged.Raise();
  Text("GuildTag").text = "[SEA]";
  const auto badge = Sprite::Whole(std::make_shared<Texture>(64, 128));
  PartOf<SpriteRenderer>("RankIcon").sprite = PartOf<SpriteRenderer>("BPIcon").sprite = badge;
  PartOf<SpriteRenderer>("FlagIcon").sprite = badge;
  program.Frames(1);
  EXPECT_EQ(Text("TitleText").text, "<color=#FF5A4A>ARANIYOR · 1.500 altın</color>  Marrowind");
  EXPECT_LT(Text("IdText").object().position().y, idHeight);
  // From left to right, and none over the next.
  const Drawable* row[] = {&PartOf<SpriteRenderer>("RankIcon"), &Text("GuildTag"), &Text("NameText"),
                           &PartOf<SpriteRenderer>("BPIcon")};
  for (size_t i = 1; i < std::size(row); ++i)
    EXPECT_LT(PlaceOf(*row[i - 1]).max.x, PlaceOf(*row[i]).min.x) << i;
  EXPECT_LT(PlaceOf(PartOf<SpriteRenderer>("FlagIcon")).max.x, PlaceOf(Text("IdText")).min.x);

  captain.titleId = std::string();
  captain.bounty = 0;
  captain.faceChanged.Raise();
  program.Frames(1);
  EXPECT_EQ(Text("IdText").object().position().y, idHeight);
}

TEST_F(ShipViewTest, ALossOfHitPointsLeavesATrailBehind) {
  auto& stats = *ship->Get<PlayerStatsOnline>();
  const auto& bar = PartOf<WorldHpBarFX>("ShipHpBar");
  stats.maxHp = 1000;
  stats.currentHp = 1000;
  program.Frames(20);
  ASSERT_EQ(bar.Shown(), 1);
  stats.currentHp = 500;
  program.Frames(3, 0.1);
  EXPECT_EQ(bar.Shown(), 0.5f);
  EXPECT_EQ(bar.Trail(), 1);
  program.Frames(10, 0.1);
  EXPECT_GT(bar.Trail(), 0.5f);
  EXPECT_LT(bar.Trail(), 0.8f);
  stats.currentHp = 900;
  program.Frames(1, 0.1);
  EXPECT_NEAR(bar.Shown(), 0.75f, 0.001f);
  EXPECT_EQ(bar.Trail(), 0.9f) << "what is healed shows at once";
}

TEST(ShipSpriteController, TurnsThePictureWithTheShip) {
  const TemporaryFolder folder;
  std::string cells;
  for (const char* name : {"right", "up", "left", "down"})
    cells += fmt::format(R"({{"name":"{}","x":0,"y":0,"width":8,"height":8}},)", name);
  cells.pop_back();
  SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32);
  IMG_SavePNG(picture, (folder.path() / "beast.png").c_str());
  SDL_FreeSurface(picture);
  WriteFile(folder.path() / "beast.json",
            R"({"pixelsPerUnit":8,"pivot":[0.5,0.5],"border":[],"cells":[)" + cells + "]}");

  Program program({.resourceFolders = {folder.path()}});
  program.clock.TurnByHand(FromUnixSeconds(0));
  Object& beast = program.scene.Build("Beast", [](Object& object) {
    object.Add<ShipNetworkSync>();
    object.Add<ShipSpriteController>("beast");
  });
  const std::pair<Vec2, const char*> kViews[] = {{{1, 0}, "beast#down"},
                                                 {{1, 1}, "beast#right"},
                                                 {{-1, 2}, "beast#up"},
                                                 {{-3, -1}, "beast#left"},
                                                 {{0.01f, 0}, "beast#left"}};
  for (const auto& [heading, view] : kViews) {
    beast.Get<ShipNetworkSync>()->dir = heading;
    program.clock.Advance(0.01);
    program.RunFrame();
    EXPECT_EQ(beast.Get<SpriteRenderer>()->sprite->name, view) << heading.x << ' ' << heading.y;
  }
}

TEST(ShipsOfOthers, FadeIntoTheDistanceAndLeaveAWake) {
  CaptainWorld world(CaptainWorld::NothingElse);
  Program& ali = world.SignIn(5);
  world.SignIn(6, "Veli");
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(5) && world.PurseOf(6); }));
  world.Run(2s);
  auto& velisOnServer = *world.ShipOf(6)->object().Get<ShipMovement>();
  const Vec2 home = world.ShipOf(5)->object().Get<ShipMovement>()->basePos;
  Object& own = In(ali, []() -> Object& { return Network::Current().localPlayer()->object(); });
  Object& velis =
      In(ali, [&]() -> Object& { return Network::Current().Find(velisOnServer.netId())->object(); });
  EXPECT_TRUE(own.GetBelow<SelectionRingFX>());
  EXPECT_FALSE(velis.GetBelow<SelectionRingFX>());

  const std::pair<float, float> kOpacities[] = {{5, 1}, {14.25f, 0.5f}, {20, 0}, {13, 1}};
  for (const auto& [distance, opacity] : kOpacities) {
    In(world.server(), [&] { velisOnServer.ForceSetPosition(home + Vec2{distance, 0}); });
    world.Run(2s);
    for (const Drawable* part : velis.GetAllBelow<Drawable>())
      EXPECT_NEAR(part->opacity, opacity, 0.01f) << part->TypeName() << " at " << distance;
    EXPECT_EQ(own.Get<SpriteRenderer>()->opacity, 1);
  }

  // What happens to one out of sight must not show over an empty sea.
  In(world.server(), [&] { velisOnServer.ForceSetPosition(home + Vec2{20, 0}); });
  world.Run(1s);
  In(world.server(), [&] {
    auto& hull = *velisOnServer.Sibling<PlayerStatsOnline>();
    hull.ServerPlayImpactVisuals();
    hull.ServerPlayExplosion();
    hull.ServerShowHeal(50);
    hull.ServerShowImpact({.place = home + Vec2{20, 0}, .damage = 50, .critical = true});
    hull.Sibling<PlayerRepairOnline>()->isRepairing = true;
  });
  world.Run(200ms);
  EXPECT_EQ(ali.scene.First<Particles>()->Count(), 0);
  EXPECT_FALSE(ali.scene.First<DamagePopup>());
  for (const bool isSunk : {true, false}) {
    In(world.server(), [&] { velisOnServer.Sibling<PlayerStatsOnline>()->isDead = isSunk; });
    for (int frame = 0; frame < 20; ++frame) {
      world.Run(50ms);
      ASSERT_EQ(velis.Get<SpriteRenderer>()->opacity, 0) << isSunk << ' ' << frame;
    }
  }

  const auto& wake = *velis.GetBelow<ShipWake>();
  EXPECT_EQ(wake.Length(), 0);
  In(world.server(), [&] { velisOnServer.MoveToWorldServer(home + Vec2{0, 10}); });
  world.Run(1.5s);
  EXPECT_GT(wake.Length(), 3);
  In(world.server(), [&] { velisOnServer.ForceSetPosition(home); });
  world.Run(2s);
  EXPECT_EQ(wake.Length(), 0);
}

TEST(WhatOneLooksFor, ShowsOnTheWholeScreen) {
  CaptainWorld world([](Catalogues& content) { content.monsters.Add({.monsterName = "Turtle"}); });
  Program& ali = world.SignIn(5);
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(5) != nullptr; }));
  std::vector<uint32_t> things;
  In(world.server(), [&] {
    Scene& sea = Scene::Current();
    const Object& ship = world.ShipOf(5)->object();
    const Vec2 place = ship.position().Flat() + Vec2{30, 0};
    for (Object* thing : {&sea.Instantiate(ChestOnline::Template, place),
                          &sea.Instantiate(GlitterPickupOnline::Template, place),
                          &MakeSeaMonster(sea, Content().monsters[0], place).object()}) {
      const auto& map = *ship.Get<MapLocationOnline>();
      thing->Get<MapLocationOnline>()->ServerSetMap(map.mapNumber, map.mapLayer);
      Network::Current().Spawn(*thing);
      things.push_back(thing->Get<NetworkIdentity>()->netId());
    }
  });
  world.Run(2s);
  In(ali, [&] {
    for (const uint32_t thing : things) {
      const Object& seen = Network::Current().Find(thing)->object();
      EXPECT_EQ(ShipDistanceFade::OpacityOf(seen), 1) << seen.name();
    }
  });
}

TEST(NamesOfShips, InACrowdOnlyTheTargetsStaysBrightElseTheNearest) {
  CaptainWorld world(CaptainWorld::NothingElse);
  Program& ali = world.SignIn(5);
  world.SignIn(6, "Veli");
  world.SignIn(7, "Can");
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(5) && world.PurseOf(6) && world.PurseOf(7); }));
  const Vec2 home = world.ShipOf(5)->object().Get<ShipMovement>()->basePos;
  const std::pair<int32_t, Vec2> kPlaces[] = {{6, {4, 0}}, {7, {4.5f, 0}}};
  for (const auto& [account, place] : kPlaces) {
    auto& ship = *world.ShipOf(account)->object().Get<ShipMovement>();
    In(world.server(), [&] { ship.ForceSetPosition(home + place); });
  }
  const auto ship = [&](int32_t account) {
    const uint32_t id = world.ShipOf(account)->netId();
    return In(ali, [id]() -> Object* { return &Network::Current().Find(id)->object(); });
  };
  const auto brightness = [&](int32_t account) {
    return ship(account)->Find("Nameplate/NameText")->Get<WorldText>()->opacity;
  };
  world.Run(2s);
  EXPECT_EQ(brightness(6), 1);
  EXPECT_LT(brightness(7), 0.5f);
  EXPECT_EQ(ship(7)->Get<SpriteRenderer>()->opacity, 1) << "the ship itself";

  In(ali, [&] { OfOwnShip<PlayerTargeting>()->SelectTarget(ship(7)->Get<Combatant>()); });
  world.Run(2s);
  EXPECT_LT(brightness(6), 0.5f);
  EXPECT_EQ(brightness(7), 1);

  In(world.server(), [&] { world.ShipOf(6)->object().Get<PlayerShipProfileOnline>()->bounty = 400'000; });
  world.Run(2s);
  EXPECT_EQ(brightness(7), 1) << "the target's stays";
  In(ali, [&] { OfOwnShip<PlayerTargeting>()->SelectTarget(nullptr); });
  In(world.server(), [&] {
    world.ShipOf(6)->object().Get<ShipMovement>()->ForceSetPosition(home + Vec2{5.5f, 0});
  });
  world.Run(2s);
  EXPECT_EQ(brightness(6), 1) << "farther away, but wanted";
  EXPECT_LT(brightness(7), 0.5f);

  auto& velis = *world.ShipOf(6)->object().Get<ShipMovement>();
  In(world.server(), [&] { velis.ForceSetPosition(home + Vec2{7, 0}); });
  world.Run(2s);
  EXPECT_EQ(brightness(7), 1) << "only the line of the bounty lies on it";
  In(world.server(), [&] { velis.ForceSetPosition(home + Vec2{-4, 0}); });
  world.Run(2s);
  EXPECT_EQ(brightness(6), 1) << "nothing lies on it any more";
}

}  // namespace
