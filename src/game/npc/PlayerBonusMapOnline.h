// A captain's runs of bonus maps. The ship goes alone to an empty copy of the map, where waves of NPC ships
// come until all are sunk; that wins a prize. Whoever sinks or leaves on the way goes on at the same wave
// later, without another map item.
//
// PlayerBonusMapOnline.Run.cpp has the run, .Prizes.cpp what it wins and the day's count, .Texts.cpp what the
// captain is told.
#pragma once

#include <array>
#include <map>
#include <string>

#include "common/content/BonusMapDatabase.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"

class NpcIdentityOnline;

class PlayerBonusMapOnline : public PlayerModule {
 public:
  static constexpr int32_t MaxMaps = 3;

  struct MapState {
    int32_t pausedWave = 0;  // where the run goes on; 0 without one
    int32_t runsToday = 0;
    int64_t hullEnd = 0, damageEnd = 0;  // of its prizes, in Unix seconds
    bool operator==(const MapState&) const = default;
  };
  std::array<Synced<MapState>, MaxMaps> maps{Synced<MapState>(this), Synced<MapState>(this),
                                             Synced<MapState>(this)};
  Synced<int32_t> dailyLimit{this, 3};  // of completed runs of all maps together; 0 has no limit

  // ---- Questions, on either side. A map is named by its place in the catalogue
  MapState StateOf(int32_t map) const { return map >= 0 && map < MaxMaps ? maps[map].Get() : MapState{}; }
  int32_t TotalRunsToday() const;
  // Of all prizes that still last.
  float DamageBonusPercent() const;
  int32_t HullBonusHp() const;
  static float PrizeValue(const BonusMapDatabase::MapDef& map, BonusMapDatabase::PrizeType type);

  // ---- Server: entering. The item inventory asks before its talisman begins to work, and enters after it
  // One of the keys of Message(); empty when the captain may enter now.
  std::string ServerCanEnter(int32_t map);
  void ServerEnter(int32_t map);
  bool IsInRun() const { return runMap_ >= 0; }
  int32_t RunWave() const { return runWave_; }
  int32_t AliveCount();
  // For the operator: from 0 to 999, for every captain at once.
  static void ServerSetDailyLimit(int32_t limit);

  // ---- In the player's language
  static std::string MapName(int32_t map);
  // What the captain's screen calls the map with that code: "3/2", or a bonus map's name.
  static std::string MapTitle(std::string_view mapCode);
  static std::string Message(std::string_view key);
  static std::string RewardText(const BonusMapDatabase::WaveReward& reward);
  static std::string PrizeLabel(std::string_view code);
  // How to get there, and what one may win.
  static std::string HelpText(int32_t map);

  // ---- What the captain's client is told
  void TargetMessage(std::string key);
  void TargetEntered(int32_t map, int32_t wave, bool resumed);
  void TargetWaveState(int32_t map, int32_t wave, int32_t alive);
  void TargetWaveCleared(int32_t map, int32_t wave);
  void TargetCompleted(int32_t map, std::string prizeCode, int32_t returnSeconds);
  void TargetRunPaused(int32_t map, int32_t wave, bool sunk);
  // The signs of a run on the play screen follow these: the map, the wave and the ships left; −1 at its end.
  static Event<int32_t, int32_t, int32_t>& WaveShown();

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override;
  void OnServerStop() override;

 private:
  using MapDef = BonusMapDatabase::MapDef;
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  template <class Change>
  void ChangeState(int32_t map, Change change) {
    MapState state = maps[map];
    change(state);
    maps[map] = state;
  }

  // ---- The run
  void BeginRun(int32_t map, bool resumed);
  Routine RunLoop(int32_t map);
  Routine ReturnAfter(double seconds);
  void ServerCompleteRun(int32_t map);
  void ServerSpawnWave(const MapDef& map, const BonusMapDatabase::Wave& wave);
  void ServerRegatherStragglers();
  void ServerGrantWaveReward(const BonusMapDatabase::WaveReward& reward);
  Vec2 PlaceNearOwner() const;
  bool IsOnHeldSlot() const;
  void WatchSlot();
  void PauseRun(bool sunk);
  void ServerDespawnAll();
  void ServerReleaseSlot();
  template <auto Method, class... Arguments>
  void Tell(Arguments&&... arguments) {
    if (connection()) ToOwner<Method>(std::forward<Arguments>(arguments)...);
  }

  // ---- Prizes and days
  void ServerRollDay();
  static int32_t ServerDailyLimit();
  const BonusMapDatabase::Prize* RollPrize(const MapDef& map) const;
  std::string ServerApplyPrize(int32_t map, const BonusMapDatabase::Prize* prize);
  // By which the client tells the captain of it (PrizeLabel).
  static std::string PrizeCode(const BonusMapDatabase::Prize& prize);
  void ServerRecalculateHp();

  int32_t runMap_ = -1, runWave_ = 0;
  int32_t leftMap_ = -1;                      // whose run waits for a captain without a line
  int32_t heldMapNumber_ = 0, heldSlot_ = 0;  // the copy of the map that the ship has for itself
  std::vector<Ref<NpcIdentityOnline>> alive_;
  std::map<Ref<NpcIdentityOnline>, Vec2> stragglers_;  // where they were when it was last looked
  Routine runRoutine_;

  std::array<int32_t, MaxMaps> paid_{};  // 1 when the item of the paused run has been taken
  std::array<int32_t, MaxMaps> runDay_{-1, -1, -1};
  int32_t appliedHpBonus_ = 0;
};
