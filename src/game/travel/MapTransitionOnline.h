// Takes a captain's ship across the edge of its sea map into the neighbouring one. The client offers it near
// an edge; the server decides everything again from where the ship is.
#pragma once

#include <optional>
#include <string>

#include "common/maps/MapGridLayout.h"
#include "net/NetworkComponent.h"

class MapLocationOnline;

class MapTransitionOnline : public NetworkComponent {
 public:
  static constexpr float edgeMargin = 1.2f, teleportPadding = 2;
  static constexpr double MapChangeCooldownSeconds = 1;

  void CmdChangeMap();
  void TargetShowMapChanged();

  // ---- Client: what stands at the edge where the own ship is
  struct Offer {
    bool isShown = false;
    std::string locked;  // why it cannot go there; empty when it can
  };
  Offer CurrentOffer() const;
  void ClientClickChangeMap();
  // To a captain who wants to leave the map where nothing is offered.
  void ClientTellWhyNot();

  void OnCreate() override;

 private:
  struct Exit {
    Vec2i way;  // the step on the grid of maps
    MapGridLayout::MapId map;
  };
  // None in the open sea and at the rim of the world.
  std::optional<Exit> ExitAt(Vec2 place, float margin = edgeMargin) const;
  bool CanAccess(MapGridLayout::MapId map) const;
  // Which level opens it; empty when he has that.
  std::string LevelNeeded(MapGridLayout::MapId map) const;
  // Nobody escapes from a fight into peaceful waters.
  bool WouldFlee(MapGridLayout::MapId map) const;
  // Empty when he may go there.
  std::string WhyNot(MapGridLayout::MapId map) const;
  bool IsInActiveCombat() const;

  MapLocationOnline* location_ = nullptr;
  double clientCooldownUntil_ = 0, serverNextChangeAllowed_ = 0;
};
