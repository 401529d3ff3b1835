// Shows loot on the water, and how it opens when somebody takes it.
#pragma once

#include "engine/Component.h"

class Object;

class SeaLootView : public Component {
 public:
  static void AddTo(Object& loot);

  void OnCreate() override;

 private:
  void Refresh();

  bool isOpen_ = false;
};
