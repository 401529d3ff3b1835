// Keeps where the captain is and how the hull does, and has the ship's modules save themselves: every 30
// seconds, after purchases, at logout and at the end. A captain's first session brings the new captain's kit,
// and level 12 the Lord of the Abyss.
//
// Many features refuse to act for a player until IsSessionLoaded is true.
#pragma once

#include "common/maps/MapGridLayout.h"
#include "engine/Routine.h"
#include "net/NetworkComponent.h"

class PlayerSessionSaveOnline : public NetworkComponent {
 public:
  float autoSaveSeconds = 30;  // 0 switches it off

  static constexpr double MinSecondsBetweenImmediateSaves = 0.25;

  bool IsSessionLoaded() const { return sessionLoaded_; }
  void ServerLoadSession();
  // After purchases and the like: at once, or when a quarter of a second has passed since the last save.
  void ServerSaveNow();
  // Before the ship or the server goes: without waiting.
  void ServerSaveLast();
  // Whoever raises a level calls it too.
  void ServerTryAbyssLordPackage();
  void TargetAbyssLordPackage(int64_t pearl, int64_t gold);

  void OnServerStart() override;
  void OnServerStop() override;

 private:
  void Write();
  void LoadPlace(int32_t accountId);
  void StartInHarbour();
  Routine ServerGiveWhatIsDue();
  void ServerNewCaptainKit();

  bool sessionLoaded_ = false, isFirstVoyage_ = false;
  bool saveIsDue_ = false;
  double lastSaveTime_ = -9999;
};

// Where a captain goes on after a break: the same map, but from the hunt and the bonus maps back to the sea.
MapGridLayout::MapId ServerSeaMapFor(int32_t accountId, MapGridLayout::MapId map);
// For that, before the ship goes to one of those.
void ServerRememberSeaMap(const Object& ship);

// Everything that a player's ship keeps of the account, into the save store and on its way to the disk. Does
// nothing for a ship whose account has moved on.
void ServerSaveShip(Object& ship);
