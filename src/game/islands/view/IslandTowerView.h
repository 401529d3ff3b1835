// What a client shows of an island's tower: whole or as a wreck, whose it is, its name and hit points.
#pragma once

#include "engine/Component.h"

class FighterPlate;
class IslandTowerIdentity;
class SpriteRenderer;

class IslandTowerView : public Component {
 public:
  static void AddTo(Object& tower);

  void OnCreate() override;

 private:
  void Refresh();

  IslandTowerIdentity* tower_ = nullptr;
  FighterPlate* plate_ = nullptr;
  SpriteRenderer* picture_ = nullptr;
  bool stands_ = true;
};
