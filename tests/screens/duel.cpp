// Two captains meet on a map where captains fight, one sinks the other and that one comes back. Keeps
// pictures of both screens: duel <folder> [fight | chest | signs | stake | siege | map]. The signs are what
// ships carry about with them in all their states, the arms of a kraken and a dragon's fire; the map is a
// bonus map that a captain of level 3 plays, told in words.
#include <cstdio>

#include "app/Window.h"
#include "common/content/Catalogues.h"
#include "common/content/SeaLootDefinitions.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/operators/ConnectionIp.h"
#include "engine/Input.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/SeaLoot.h"
#include "game/islands/IslandManager.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/npc/NpcSpawner.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/SocialNet.h"
#include "render/Picture.h"
#include "support/CaptainWorld.h"

namespace {

// The part of that captain's ship as the server has it. Neither the ship nor the part is checked,
// so the captain must have arrived and the ship must carry such a part.
template <class Part>
Part& Of(CaptainWorld& world, int32_t account) {
  return *world.ShipOf(account)->object().Get<Part>();
}

}  // namespace

// The server and both captains live in this one process, and time passes through world.Run and
// world.RunUntil. Each scene is a lambda that changes something on the server or presses keys,
// lets time pass and keeps pictures.
int main(int count, char** words) {
  if (count < 2) {
    std::puts("duel <folder> [fight | chest | signs | stake | siege | map]");
    return 2;
  }
  const Path folder = words[1];
  std::filesystem::create_directories(folder);
  CaptainWorld world;
  In(world.server(), [] {
    // Each account gets an address of its own that ends in its number. It is set before the
    // captains sign in, so they arrive with different ones.
    ConnectionIp::TestOverride.Get() = [](int account) { return "10.0.0." + std::to_string(account); };
  });
  // With 20 steps to the second, a Run of 100 ms is two steps.
  world.frameStep = 1.0 / 20;
  constexpr int32_t kAli = 5, kVeli = 6;
  Program &ali = world.SignIn(kAli, "Ali"), &veli = world.SignIn(kVeli, "Veli");
  const std::string_view part = count > 2 ? words[2] : "";
  std::optional<Window> left, right;
  // The bonus map is told in words and does without windows, so the map scene must not call keep.
  if (part != "map") {
    left.emplace(ali, Window::Setup{.isHidden = true});
    right.emplace(veli, Window::Setup{.isHidden = true});
  }
  // Takes both screens at the same moment of the world, as no time passes between the two
  // pictures.
  const auto keep = [&](const char* name) {
    for (Program* captain : {&ali, &veli}) {
      const Path file = folder / fmt::format("{}-{}.png", name, captain == &ali ? "ali" : "veli");
      In(*captain, [&] { WriteFile(file, EncodePng(*Picture::Current().Capture())); });
      std::puts(file.c_str());
    }
  };
  // One press takes 200 ms of the world's time, half with the key down and half after its release.
  // Captains who press one after the other are therefore apart: with Tab and F for each, the
  // second F comes 400 ms after the first.
  const auto press = [&](Program& captain, const char* key) {
    In(captain, [&] { Input::Current().PressKey(key); });
    world.Run(100ms);
    In(captain, [&] {
      Input::Current().EndFrame();
      Input::Current().ReleaseKey(key);
    });
    world.Run(100ms);
  };

  // Nothing below checks for a ship, so both must be there before the first scene.
  if (!world.RunUntil([&] { return world.PurseOf(kAli) && world.PurseOf(kVeli); })) {
    std::puts("the captains do not arrive");
    return 1;
  }
  world.Run(6s);
  In(world.server(), [&] {
    // Between themselves.
    NpcSpawner::Instance()->object().SetActive(false);
    for (Enemy* enemy : world.server().scene.All<Enemy>()) enemy->object().Destroy();
    float aside = 0;
    for (const int32_t account : {kAli, kVeli}) {
      Object& ship = world.ShipOf(account)->object();
      // Four times as many cannons for Ali, because the scenes wait for Veli to be the one who
      // sinks.
      ship.Get<PlayerCannonInventoryOnline>()->equippedCannons.Set("cannon_60", account == kAli ? 40 : 10);
      // std::exchange gives the old value and leaves 5 behind: Ali lies at x = 66 and Veli at x =
      // 71.
      ship.Get<ShipMovement>()->ServerPlaceOnMap(3, 1, {66 + std::exchange(aside, 5.0f), 198});
    }
  });
  for (Program* captain : {&ali, &veli}) {
    In(*captain, [&] {
      // The calendar is closed only if there is one, so that it does not cover the pictures.
      if (auto* calendar = captain->scene.First<LoginBonusPanelUI>()) calendar->Close();
    });
  }
  world.Run(2s);
  const auto fight = [&] {
    keep("1-met");
    for (Program* captain : {&ali, &veli}) {
      press(*captain, "Tab");
      press(*captain, "F");
    }
    world.Run(600ms);
    keep("2-volley");
    const auto& stats = *world.ShipOf(kVeli)->object().Get<PlayerStatsOnline>();
    // A wait that runs out only prints a line. The scene goes on and keeps its pictures, and the
    // program still returns 0, so a failure is seen in the output alone.
    if (!world.RunUntil([&] { return stats.currentHp < stats.maxHp / 2; }, 300s)) std::puts("nobody is hurt");
    keep("3-hurt");
    if (!world.RunUntil([&] { return stats.isDead.Get(); }, 300s)) std::puts("nobody sinks");
    world.Run(500ms);
    keep("4-sunk");
    world.Run(2s);
    // Sent as a command from Veli's own client, without the window for it.
    In(veli, [] { OfOwnShip<PlayerStatsOnline>()->ToServer<&PlayerStatsOnline::CmdRequestRespawn>(); });
    world.Run(3s);
    keep("5-back");
    press(veli, "Q");
    world.Run(3300ms);
    keep("6-repairs");
  };
  const auto chest = [&] {
    const SeaLoot* loot = nullptr;
    In(world.server(), [&] {
      // Takes the first kind in the catalogue, which must not be empty, and gives Ali the key for
      // just that kind before he reaches the chest.
      const ChestDefinition& kind = *Content().chests.begin();
      Object& finder = world.ShipOf(kAli)->object();
      finder.Get<PlayerItemInventoryOnline>()->ServerAddItem(kind.requiredKeyItemId, 1);
      Object& object = Scene::Current().Instantiate(ChestOnline::Template, finder.position() + Vec3{-4, 3});
      // The kind and the map are set before Spawn, so the chest already has them when the captains
      // first hear of it.
      object.Get<SeaLoot>()->kind = kind.chestId;
      object.Get<MapLocationOnline>()->mapNumber = 3;
      object.Get<MapLocationOnline>()->mapLayer = 1;
      Network::Current().Spawn(object);
      loot = object.Get<SeaLoot>();
      Of<ShipMovement>(world, kAli).MoveToWorldServer(object.position().Flat());
    });
    // The chest is looked at only until it is taken; the pictures after that no longer touch the
    // pointer.
    if (!world.RunUntil([&] { return loot->isTaken.Get(); }, 20s)) std::puts("the chest stays closed");
    // Eight pictures, 100 ms apart, follow the opening from its start to 700 ms later.
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g", "h"}) {
      keep(fmt::format("chest-{}", name).c_str());
      world.Run(100ms);
    }
  };
  const auto signs = [&] {
    In(world.server(), [&] {
      Of<ShipMovement>(world, kVeli).ServerPlaceOnMap(3, 1, {68, 195});
      Of<PlayerStatsOnline>(world, kVeli).ServerAdminRestoreFull();
      Of<PlayerShipSkinOnline>(world, kAli).selectedSkinId = 277;
      Of<PlayerShipSkinOnline>(world, kVeli).selectedSkinId = 900;
      Of<PlayerDizzyEffectOnline>(world, kAli).ServerApplyDizzy(6);
      // He gets a course of 12 to the side so that the picture finds him under way.
      Of<ShipMovement>(world, kVeli).MoveToWorldServer({80, 195});
    });
    world.Run(2500ms);
    keep("7-skins");
    In(world.server(), [&] {
      Of<ShipMovement>(world, kVeli).ServerPlaceOnMap(3, 1, {68, 195});
      Of<PlayerFreezeEffectOnline>(world, kVeli).ServerApplyFreeze(5);
      Of<PlayerTimedBuffOnline>(world, kVeli).ServerAddCrystalBlessingDays(1);
      // The spawner was switched off at the start, so it is found only when inactive objects are
      // searched too.
      NpcSpawner* spawner = world.server().scene.First<NpcSpawner>(Object::Which::All);
      spawner->ServerAdminSpawnBoss(*Content().npcs.Find("Void Kraken"), {70, 197}, 3, 1);
    });
    // The HP are noted once the kraken is there, and the first drop below them counts as its
    // strike.
    const int32_t whole = Of<PlayerStatsOnline>(world, kVeli).currentHp;
    if (!world.RunUntil([&] { return Of<PlayerStatsOnline>(world, kVeli).currentHp < whole; }, 20s))
      std::puts("the kraken sleeps");
    keep("8-kraken-strikes");
    for (const char* name : {"9-kraken-a", "9-kraken-b", "9-kraken-c", "9-kraken-d", "9-kraken-e"}) {
      world.Run(600ms);
      keep(name);
    }
    In(world.server(), [&] {
      // The kraken has to go and Veli has to be whole again before the dragon comes, otherwise a
      // blow from the kraken could pass for the dragon's.
      for (Enemy* enemy : world.server().scene.All<Enemy>()) enemy->object().Destroy();
      Of<PlayerStatsOnline>(world, kVeli).ServerAdminRestoreFull();
      NpcSpawner* spawner = world.server().scene.First<NpcSpawner>(Object::Which::All);
      spawner->ServerAdminSpawnBoss(*Content().npcs.Find("Sirrush"), {74, 192}, 3, 1);
    });
    const int32_t healed = Of<PlayerStatsOnline>(world, kVeli).currentHp;
    if (!world.RunUntil([&] { return Of<PlayerStatsOnline>(world, kVeli).currentHp < healed; }, 20s))
      std::puts("the dragon sleeps");
    // The pictures of the dragon run from 2.0 s to 3.4 s after the first loss of HP, one every 200
    // ms.
    world.Run(1800ms);
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g", "h"}) {
      world.Run(200ms);
      keep(fmt::format("dragon-{}", name).c_str());
    }
  };
  const auto map = [&] {
    In(world.server(), [&] {
      auto& guns = Of<PlayerCannonInventoryOnline>(world, kAli).equippedCannons;
      // Without this the 40 cannons from the start would stay beside the 80 set here.
      guns.Clear();
      guns.Set("cannon_36", 80);
      Of<PlayerAmmoInventoryOnline>(world, kAli).ServerAddAmmo("iron_shot", 50'000);
      Of<PlayerAmmoInventoryOnline>(world, kAli).ServerSelectAmmo("iron_shot");
      // The map must be among his items before he enters with it.
      Of<PlayerItemInventoryOnline>(world, kAli).ServerAddItem("bonus_map_green", 1);
      Of<PlayerBonusMapOnline>(world, kAli).ServerEnter(0);
    });
    auto& run = Of<PlayerBonusMapOnline>(world, kAli);
    // Each round is one second of the world, so a run that does not end is left after 1800 s, half
    // an hour. seen holds the last wave that was printed.
    for (int32_t second = 0, seen = 0; run.IsInRun() && second < 1800; ++second) {
      world.Run(1s);
      In(ali, [] {
        auto& targeting = *OfOwnShip<PlayerTargeting>();
        // Ali plays by himself, with one decision a second: he takes a target if he has none and
        // fires if he is not firing. He repairs only when there is still no target after the
        // search.
        if (!targeting.CurrentTarget()) targeting.CycleTarget(1);
        if (!targeting.IsAttacking()) targeting.Attack();
        auto& crew = *OfOwnShip<PlayerRepairOnline>();
        if (!targeting.CurrentTarget() && !crew.isRepairing)
          crew.ToServer<&PlayerRepairOnline::CmdStartRepair>();
      });
      // A wave is told once, and only when some of its ships are afloat. While the number has
      // changed but nobody is there yet, seen stays as it was and the next second asks again.
      if (run.RunWave() == seen || run.AliveCount() == 0) continue;
      seen = run.RunWave();
      std::printf("wave %d after %d s, %d HP\n", seen, second,
                  Of<PlayerStatsOnline>(world, kAli).currentHp.Get());
    }
    const auto& stats = Of<PlayerStatsOnline>(world, kAli);
    std::printf("ends with %d HP, %d runs today\n", stats.currentHp.Get(), run.TotalRunsToday());
  };
  // On a map where nobody else may fire at another.
  const auto stake = [&] {
    // Places and restores both anew, since the scene may run alone or after others that left them
    // elsewhere and damaged. Ali lies at x = 330, Veli at x = 335.
    In(world.server(), [&] {
      float aside = 0;
      for (const int32_t account : {kAli, kVeli}) {
        Of<ShipMovement>(world, account).ServerPlaceOnMap(2, 1, {330 + std::exchange(aside, 5.0f), 66});
        Of<PlayerStatsOnline>(world, account).ServerAdminRestoreFull();
        Of<PlayerLevelOnline>(world, account).currentLevel = 5;
        // Enough for each to pay the stake of 500,000 four times over.
        Of<PlayerWalletOnline>(world, account).ServerAddGold(2'000'000);
      }
      Of<PlayerShipProfileOnline>(world, kVeli).bounty = 60'000;
    });
    // Lets the captains' own clients learn of the new map, the level and the gold before the
    // challenge is sent.
    world.Run(3s);
    In(ali, [] { SocialNet::SendDuel(DuelOp::Challenge, "Veli", true, 500'000); });
    world.Run(1s);
    In(veli, [] { SocialNet::AcceptDuel(); });
    world.Run(1s);
    keep("stake-1-begun");
    for (Program* captain : {&ali, &veli}) {
      press(*captain, "Tab");
      press(*captain, "F");
    }
    if (!world.RunUntil([&] { return Of<PlayerStatsOnline>(world, kVeli).isDead.Get(); }, 170s))
      std::puts("nobody sinks in the duel");
    world.Run(500ms);
    keep("stake-2-won");
  };
  // Ali's guild has an island, and Veli's takes it.
  const auto siege = [&] {
    auto& islands = *world.server().scene.First<IslandManager>();
    const IslandPlacement& island = Content().islands[0];
    const auto place = [&](int32_t account, Vec2 fromIsland) {
      // The island's place is counted from the corner of its own map, so the corner is added to
      // get a place in the world. With 6 and -2 to the side, the two captains lie 8 apart.
      const Vec2 corner = MapGridLayout::Instance()->GetMapBounds(island.mapNumber, island.mapLayer).min;
      Of<ShipMovement>(world, account)
          .ServerPlaceOnMap(island.mapNumber, island.mapLayer, corner + island.at + fromIsland);
      Of<PlayerStatsOnline>(world, account).ServerAdminRestoreFull();
    };
    In(world.server(), [&] {
      auto& guilds = *GuildManagerOnline::Instance();
      // The guilds come first: the relation names one by its tag, and the island is given by the
      // id of Ali's.
      std::ignore = guilds.ServerCreateGuild({kAli, "Ali"}, "Kara Bayrak", "KB");
      std::ignore = guilds.ServerCreateGuild({kVeli, "Veli"}, "Mavi Deniz", "MD");
      std::ignore = guilds.ServerSetRelation(kVeli, "KB", false);
      islands.ServerGiveIsland(island.islandId, guilds.ServerGetPlayerGuild(kAli)->guildId);
      place(kAli, {6, -14});
      place(kVeli, {-2, -14});
    });
    const auto& stats = Of<PlayerStatsOnline>(world, kVeli);
    // Veli was just restored, so the first HP he lacks shows that he is being shot at.
    if (!world.RunUntil([&] { return stats.currentHp < stats.maxHp; }, 20s)) std::puts("the towers sleep");
    keep("siege-1-shot-at");
    press(veli, "Tab");
    press(veli, "F");
    // The damage is a share of the whole HP, not of what is left. A tower of 1000 HP loses 700 at
    // 0.7, and the blow of 1 then deals 1000 to the 300 that remain. Veli is named as the one who
    // strikes, as his guild is to take the island.
    const auto hit = [&](float share) {
      In(world.server(), [&] {
        for (IslandTowerIdentity* tower : islands.SpawnedTowers(island.islandId)) {
          const auto damage = static_cast<int32_t>(static_cast<float>(tower->maxHp) * share);
          tower->ServerTakeDamage(damage,
                                  &world.ShipOf(kVeli)->object().Get<PlayerStatsOnline>()->identity());
        }
      });
    };
    hit(0.7f);
    world.Run(1500ms);
    keep("siege-2-wrecks");
    hit(1);
    world.Run(200ms);
    keep("siege-3-falls");
    world.Run(1s);
    keep("siege-4-taken");
    // Ali is brought back and made whole, so that he is near when the new towers stand.
    In(world.server(), [&] { place(kAli, {6, -14}); });
    world.Run(8s);
    keep("siege-5-new-towers");
  };
  // Without a word the five scenes run in this order in the same world, each with what the one
  // before left behind. The bonus map runs only when it is named, and an unknown word runs
  // nothing.
  if (part.empty() || part == "fight") fight();
  if (part.empty() || part == "chest") chest();
  if (part.empty() || part == "signs") signs();
  if (part.empty() || part == "stake") stake();
  if (part.empty() || part == "siege") siege();
  if (part == "map") map();
}
