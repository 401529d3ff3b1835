// The game's own sea with two captains on it, on a day of the test's choice.
#pragma once

#include <gmock/gmock.h>

#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/npc/NpcSpawner.h"
#include "support/CaptainWorld.h"

struct EventDay : testing::Test {
  static constexpr int32_t kAli = 5, kVeli = 6;

  UtcTime now;  // when a server starts
  CaptainWorld world;
  Program *ali = nullptr, *veli = nullptr;

  explicit EventDay(std::string_view utc = "2026-06-01 12:30")
      : now(Moment(utc)), world([this](Program& program) {
          program.clock.SetUtc(now);
          CaptainWorld::PrepareGame(program);
          // The designers' own day of triple pearls may be another one by now.
          *Content().pearlEvent = {
              .startYear = 2027, .startMonth = 1, .startDay = 2, .startHourUtc = 12, .durationHours = 12};
        }) {
    SignIn();
  }
  static UtcTime Moment(std::string_view utc) { return *ParseTime(utc, "yyyy-MM-dd HH:mm"); }
  void SignIn() {
    ali = &world.Arrive(kAli, "Ali");
    veli = &world.Arrive(kVeli, "Veli");
  }
  void GoOnTo(std::string_view utc) {
    now = Moment(utc);
    In(world.server(), [&] { Clock::Current().SetUtc(now); });
    world.Run(2s);
  }
  // With the same data, at that moment.
  void StartAnew(std::string_view utc) {
    for (Program* client : {ali, veli}) world.Drop(*client);
    world.StopServer();
    now = Moment(utc);
    world.StartServer();
    SignIn();
  }

  Object& Ship(int32_t account) { return world.ShipOf(account)->object(); }
  template <class T>
  T& Of(int32_t account) {
    return *Ship(account).Get<T>();
  }
  void Place(int32_t account, int32_t map, int32_t layer, Vec2 fromMiddle = {}) {
    In(world.server(), [&] {
      const Vec2 middle = MapGridLayout::Instance()->GetMapBounds(map, layer).Center();
      Of<ShipMovement>(account).ServerPlaceOnMap(map, layer, middle + fromMiddle);
    });
  }

  // Every ship of that kind that is afloat, wherever it is.
  std::vector<NpcIdentityOnline*> Afloat(std::string_view kind) {
    std::vector<NpcIdentityOnline*> ships;
    for (auto* ship : world.server().scene.All<NpcIdentityOnline>()) {
      if (ship->currentHp > 0 && ship->Template().templateName == kind) ships.push_back(ship);
    }
    return ships;
  }
  // Ships that the captain meets on his map.
  void Sink(std::string_view kind, int32_t count, int32_t account) {
    In(world.server(), [&] {
      const auto& here = Of<MapLocationOnline>(account);
      const NpcTemplate& npc = *Content().npcs.Find(kind);
      for (; count > 0; --count)
        Hit(NpcSpawner::Instance()->SpawnNpcAt(npc, Ship(account).position().Flat(), here.mapNumber,
                                               here.mapLayer),
            npc.maxHp, account);
    });
  }
  void Hit(NpcIdentityOnline& ship, int32_t damage, int32_t account) {
    In(world.server(), [&] { ship.ServerTakeDamage(damage, &Of<MapLocationOnline>(account).identity()); });
  }
};
