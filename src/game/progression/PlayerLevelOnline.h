// A captain's level, which opens maps, and the experience from quests and fights that leads to the next one.
// Experience alone raises nothing: the level's test must be passed as well.
#pragma once

#include "common/saving/PlayerModule.h"
#include "engine/Event.h"

class PlayerLevelOnline : public PlayerModule {
 public:
  Synced<int32_t> currentLevel{this, &PlayerLevelOnline::OnLevelChanged, 1};
  // Since the first day; no level-up takes any.
  Synced<int32_t> questXp{this, &PlayerLevelOnline::OnXpChanged};
  bool levelDataLoaded = false;

  bool CanAccessMap(int32_t mapNumber) const { return currentLevel >= GetRequiredLevel(mapNumber); }
  static int32_t GetRequiredLevel(int32_t mapNumber);
  // 0 on the last level.
  int32_t GetRequiredXpForCurrentLevel() const;

  // ---- Server
  void ServerAddQuestXp(int32_t amount);
  // By one level, if the experience is there.
  bool ServerTryLevelUp();
  // By staff, also downwards; only once loaded.
  void ServerSetQuestXp(int32_t value);
  void ServerAdminSetMaxLevel();
  Event<> serverLevelRaised;  // and saved

  // ---- The own client; the views subscribe
  void TargetOnLevelUp(int32_t newLevel);
  // A new level, to be celebrated.
  static Event<int32_t>& LevelReached();
  // Also when the account has been loaded.
  static Event<>& OwnLevelChanged();

  void OnServerStart() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void TellOfLevel();
  void OnLevelChanged(int32_t before, int32_t now);
  void OnXpChanged(int32_t before, int32_t now);
};
