// The map that a networked thing is on. Everything on the sea has one: ships, monsters, towers, chests. Only
// the server changes it; a new thing is on 0/0 until it is placed.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Event.h"
#include "engine/Routine.h"
#include "net/NetworkComponent.h"

class Drawable;

class MapLocationOnline : public NetworkComponent {
 public:
  // Set directly only for things that never move to another map.
  Synced<int32_t> mapNumber{this, &MapLocationOnline::OnMapSynced};
  Synced<int32_t> mapLayer{this, &MapLocationOnline::OnMapSynced};
  // An admiral of the hunt: every captain on the hunt map sees it, however far away.
  bool isSeenAcrossHuntMap = false;
  // A ship under a stealth light: nobody but its owner is told of it.
  bool isSeenByOwnerOnly = false;
  // But for the captain of a ship with this: staff who watch others.
  bool seesHiddenShips = false;

  // Server. What is out of range takes the nearest map that there is. Who sees the thing follows a frame
  // later.
  void ServerSetMap(int32_t number, int32_t layer);

  bool IsOn(int32_t number, int32_t layer) const { return mapNumber == number && mapLayer == layer; }
  bool IsSameMap(const MapLocationOnline* other) const {
    return other && IsOn(other->mapNumber, other->mapLayer);
  }
  // "3/2"
  std::string MapCode() const;

  // Client: the own ship has come, or its map has changed. When number and layer change together this comes
  // twice, the first time with the new number and the old layer.
  static Event<MapLocationOnline&>& LocalMapChanged();

  // Server: a ship that has not come to its map yet sees nothing.
  bool HasBeenPlaced() const { return hasBeenPlaced_; }

  void OnServerStart() override;
  void OnServerStop() override;
  void OnClientStart() override;
  void OnOwnerStart() override;

 private:
  void OnMapSynced(int32_t before, int32_t now);
  void ShowMap();
  Routine RebuildNextFrame(int32_t oldNumber, int32_t oldLayer);
  static void RebuildPlayersSeenBy(Connection& captain, int32_t number, int32_t layer);
  Routine ShowMapNextFrame();
  void ShowHere(bool visible);

  std::vector<Ref<Drawable>> hidden_;
  bool hasBeenPlaced_ = false;
};
