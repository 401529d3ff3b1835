// How a ship looks from the outside. The server's mover writes it, the ship's sprite shows it.
#pragma once

#include <optional>

#include "net/NetworkComponent.h"

class ShipNetworkSync : public NetworkComponent {
 public:
  Synced<Vec2> dir{this, Vec2{0, -1}};  // where the bow points
  Synced<Vec2> side{this};              // a shift of the picture
  Synced<bool> isDiagonal{this};
  Synced<bool> isMoving{this};

  void ServerSetVisualState(Vec2 newDir, bool diagonal, bool moving) {
    dir = newDir;
    isDiagonal = diagonal;
    isMoving = moving;
  }
  void ServerSetStopped() { ServerSetVisualState(dir, false, false); }

  // ---- What a client shows. Of the own ship it knows more than the server has told yet.
  struct Look {
    Vec2 dir;
    bool isMoving;
  };
  std::optional<Look> foreseen;
  Look Shown() const { return foreseen ? *foreseen : Look{dir, isMoving}; }
};
