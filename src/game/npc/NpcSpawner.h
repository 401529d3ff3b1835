// The NPC ships of all maps, and the admirals that come when their crews have been thinned, or by the clock.
// Staff and events bring ships of their own here; what they bring does not come back once it is sunk.
#pragma once

#include <map>
#include <set>

#include "common/content/NpcPlaces.h"
#include "common/content/NpcTemplate.h"
#include "common/maps/MapRulesOnline.h"
#include "game/npc/EnemySpawner.h"
#include "game/npc/NpcIdentityOnline.h"

class NpcSpawner : public EnemySpawner {
 public:
  NpcSpawner();
  static NpcSpawner* Instance();

  // ---- The designers' lists. After a change of the first, call ServerRefreshRowsFor
  std::vector<NpcSpawnEntry> npcList;
  std::vector<AdmiralSpawnRule> admiralRules;

  // What staff may bring: the ships of the lists, each once, by their templateName.
  std::vector<const NpcTemplate*> GetAdminSpawnablePrefabs() const;

  // ---- Server
  // From 1 to 20 ships around a place. How many came: none for an unknown name.
  int32_t ServerAdminSpawnNear(std::string_view name, Vec2 center, int32_t mapNumber, int32_t mapLayer,
                               int32_t count);
  // One ship, with another name and hull if wanted.
  NpcIdentityOnline& ServerAdminSpawnBoss(const NpcTemplate& npc, Vec2 center, int32_t mapNumber,
                                          int32_t mapLayer, std::string_view displayName = {},
                                          float hpMultiplier = 1);
  NpcIdentityOnline& ServerSpawnBossNearMapCenter(const NpcTemplate& npc, int32_t mapNumber, int32_t mapLayer,
                                                  std::string_view displayName = {}, float hpMultiplier = 1);
  // `prepare` changes the ship before anybody sees it.
  using Prepare = std::function<void(NpcIdentityOnline&)>;
  NpcIdentityOnline& SpawnNpcAt(const NpcTemplate& npc, Vec2 place, int32_t mapNumber, int32_t mapLayer,
                                const Prepare& prepare = {});
  // Anywhere on a map, but where it does not lie in wait for those who cast off from the harbour.
  NpcIdentityOnline& SpawnNpcAnywhere(const NpcTemplate& npc, int32_t mapNumber, int32_t mapLayer,
                                      const Prepare& prepare = {});
  // Near the ship whose sinking has brought it. All captains hear of it.
  NpcIdentityOnline& SpawnAdmiral(const NpcTemplate& admiral, const Enemy& sunk, float radius,
                                  const Prepare& prepare = {});
  // How many ships went. Those of the roster come back after a while.
  int32_t ServerAdminClearMap(int32_t mapNumber, int32_t mapLayer);
  // Takes these ships out of the world and puts those of the current npcList there. Says how many, for a log.
  std::string ServerRefreshRowsFor(const std::set<std::string>& templates);
  // −1 when none comes by the clock.
  double ServerSecondsToNextTimedAdmiral() const;
  static bool IsInCombat(const Enemy& npc);
  // For a captain who may have next to no hull: of several places on a map the one farthest from these ships.
  // One in sight of a tower that fires at him is taken only when there is no other.
  static Vec2 FindCalmPlace(int32_t mapNumber, int32_t mapLayer, const Object& ship);

  void OnCreate() override;

 private:
  void FillRoster() override;
  Enemy& Make(const std::string& prefab, Vec2 place) override;
  bool AllowsSpawn(const Virtual& npc) const override;
  bool IsBusy(const Enemy& npc) const override { return IsInCombat(npc); }
  void Tend(Virtual& npc) override;
  void OnKilled(Enemy& npc) override { CheckAdmiralSpawn(npc); }
  void TendGuests();
  Vec2 GetNearPosition(Vec2 center, float radius, int32_t mapNumber, int32_t mapLayer) const;

  // ---- NpcSpawner.Admirals.cpp
  struct TimedAdmiral {
    size_t rule;
    double nextSpawn;  // real time
    bool isWarned = false;
    Ref<NpcIdentityOnline> afloat[MapRulesOnline::SeaMapLayers] = {};  // on each layer
  };
  void CheckAdmiralSpawn(const Enemy& killed);
  void StartTimedAdmirals();
  void CheckTimedAdmirals();
  bool ServerSpawnTimedAdmiral(TimedAdmiral& timed);

  std::map<std::tuple<std::string, int32_t, int32_t>, int32_t> killCounts_;  // by name and map
  std::list<Virtual> guests_;                                                // in the world, but in no roster
  std::vector<TimedAdmiral> timedAdmirals_;
};
