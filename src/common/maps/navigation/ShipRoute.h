// The route of one move order on the server: straight where nothing lies between, else by the route planner.
#pragma once

#include "common/maps/navigation/SeaGridNav.h"
#include "engine/Physics.h"

struct ShipRouteSettings {
  float radius = 0.9f;  // of the water that the hull needs
  LayerMask obstacles = 0;
  int32_t maxSearchNodes = 160'000;
  int32_t zigzagTightness = 1;
  bool clampBlockedDestinationToNearestFree = true;
  bool freeAngleMovement = true;  // legs in any direction; else along the diagonals only
  bool isNpc = false;

  // For ships that do without the sea grid: the path service, and what they do when it knows no way.
  bool useSeaGridMovement = true;
  bool usePathService = true;
  bool usePathServiceForNpc = false;
  float serviceWaypointMinDistance = 0.08f;
  bool usePhysicsFallbackPath = true;              // round obstacles over the micro grid
  bool fallbackToMicroPathIfServiceFails = false;  // else straight on, whatever lies between
  float microCell = 0.5f;

  // The planner tests places a quarter of a unit apart. With this much water a hull clears the capes between
  // them.
  float PlannedRadius() const { return radius + 0.035f; }
};

// True when a hull of that radius can go straight.
bool IsDirectLineClear(Vec2 from, Vec2 to, float radius, LayerMask obstacles);

// Whether BuildShipRoute answers at once. Where it does not, the map is still being charted: ask again in a
// later frame.
bool IsShipRouteReady(Vec2 from, Vec2 destination, const Rect& mapBounds, const ShipRouteSettings& settings);

// False, with an empty route, when there is no way: the ship stays where it is.
[[nodiscard]] bool BuildShipRoute(Vec2 from, Vec2 destination, const Rect& mapBounds,
                                  const ShipRouteSettings& settings, Legs& route);
