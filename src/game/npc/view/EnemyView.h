// What a client shows of an enemy besides its picture's heading: whole or torn, its name and hit points, and
// how it sinks. The great ones are heard when they come into view.
#pragma once

#include <string>

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class Enemy;
class FighterPlate;

class EnemyView : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  static void AddTo(Object& enemy);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void Refresh();
  void Sink();
  void Announce();

  Enemy* enemy_ = nullptr;
  FighterPlate* plate_ = nullptr;
  std::string picture_;
  bool isTorn_ = false, isAnnounced_ = false;
  float sunk_ = 0;  // 1 when nothing is left to see
};
