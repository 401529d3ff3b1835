// Keeps where the captain is and how the ship does: map, place, and with the other modules everything that belongs to
// the account. Loads once after the login, saves every 30 seconds, after purchases, at logout and at the end.
//
// Many features refuse to act for a player until IsSessionLoaded is true.
#pragma once

#include "game/maps/MapGridLayout.h"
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

  void OnServerStart() override;
  void OnServerStop() override;

 private:
  void Write();
  void LoadPlace(int32_t accountId);
  void StartInHarbour();

  bool sessionLoaded_ = false;
  bool saveIsDue_ = false;
  double lastSaveTime_ = -9999;
};

// Where a captain goes on after a break: the same map, but from the hunt and the bonus maps back to the sea.
MapGridLayout::MapId ServerSeaMapFor(int32_t accountId, MapGridLayout::MapId map);

// Everything that a player's ship keeps of the account, into the save store and on its way to the disk. Does nothing
// for a ship whose account has moved on.
void ServerSaveShip(Object& ship);
