// How a ship looks from the outside. The server's mover writes it, the ship's sprite shows it.
#pragma once

#include <optional>

#include "net/NetworkComponent.h"

class ShipNetworkSync : public NetworkComponent {
 public:
  Smoothed<Vec2> dir{this, Vec2{0, -1}};  // where the bow points
  Synced<Vec2> side{this};                // a shift of the picture
  Smoothed<bool> isDiagonal{this};
  Synced<bool> isMoving{this};

  void ServerSetVisualState(Vec2 newDir, bool diagonal, bool moving) {
    const bool setsOutOrStops = moving != isMoving;
    dir = newDir;
    isDiagonal = diagonal;
    isMoving = moving;
    // Whoever hears less often of the ship would see it sail on past a sharp turn, or its goal.
    constexpr float kSlightTurn = 0.9f;
    if (!setsOutOrStops && Dot(newDir.Normalized(), toldDir_) > kSlightTurn) return;
    toldDir_ = newDir.Normalized();
    dir.SendNow();
  }
  void ServerSetStopped() { ServerSetVisualState(dir, false, false); }

  // ---- What a client shows. Of the own ship it knows more than the server has told yet.
  struct Look {
    Vec2 dir;
    bool isMoving;
  };
  std::optional<Look> foreseen;
  Look Shown() const { return foreseen ? *foreseen : Look{dir, isMoving}; }

 private:
  Vec2 toldDir_;
};
