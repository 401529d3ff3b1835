// Dolphins that swim through the view now and then: they wander, keep off islands, come up to breathe, and
// sometimes leap. Only for who asks for them with -seaLife.
#pragma once

#include <deque>
#include <vector>

#include "base/Vector.h"
#include "engine/Component.h"
#include "engine/Ref.h"
#include "game/sea/AfterFrameOrder.h"

class ModelRenderer;
class Program;

class SeaLife : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From the first scene on.
  static void Start(Program& program);

  // A piece of a dolphin's way up and down: from one depth and speed to another, or a leap. Depths are
  // lengths of its body; 0 is the surface, and above it is more.
  struct Piece {
    float seconds = 1;
    float from = 0, fromSpeed = 0, to = 0, toSpeed = 0;
    float gravity = 0;  // of a leap
    struct Depth {
      float rise, speed;
    };
    Depth At(float time) const;
  };

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  struct Dolphin {
    Ref<Object> body;
    Vec2 place;
    float heading, speed, mood;  // degrees; units a second; any number
    float turn = 0;              // degrees a second
    std::deque<Piece> plan{};
    float time = 0;  // in the first piece of the plan
    Piece::Depth depth = {-1, 0};
  };
  bool SpawnPod(const class Camera& camera);
  void Swim(Dolphin& dolphin, float step);
  void Splash(const Dolphin& dolphin, bool leaves);
  static void Plan(Dolphin& dolphin);
  bool IsWater(Vec2 place, float radius) const;

  std::vector<Dolphin> dolphins_;
  double nextPod_ = 0;
};
