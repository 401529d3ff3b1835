// Keeps chests and glitter on all sea maps. Each has its place, but is in the world only while a captain is
// near. What was taken comes back later, somewhere else.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "base/Vector.h"
#include "engine/Component.h"

class SeaLoot;

class LootSpawnerOnline : public Component {
 public:
  bool virtualizePopulation = true;  // else all of it is in the world at any time
  float spawnRadius = 75, despawnRadius = 95;
  double sweepInterval = 0.75;

  void OnStart() override;
  void OnFrame() override;

 private:
  // What one kind of loot keeps from shores, edges and its like, and how long it stays away.
  struct Habits {
    std::string_view prefab;
    float spacing, edgePadding;
    float respawnMin, respawnMax;
  };
  struct Piece {
    Vec2 place;
    std::string kind;
    Ref<SeaLoot> live;
    bool wasLive = false;
    double backAt = 0;  // game time
  };
  struct Field {
    const Habits& habits;
    int32_t mapNumber, mapLayer, count;
    std::function<std::string()> drawKind;
    std::vector<Piece> pieces = {};  // placed when the first captain comes
  };

  void Sweep(Field& field, double now);
  void Place(const Field& field, Piece& piece) const;
  // Puts it into the world or takes it out, if that is still right.
  void Follow(const Field& field, Piece& piece);
  bool IsWanted(const Field& field, const Piece& piece) const;

  std::vector<Field> fields_;
  std::deque<std::pair<Field*, Piece*>> due_;
  double nextSweep_ = 0;
};
