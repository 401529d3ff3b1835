// A light that runs over a button every few seconds.
#pragma once

#include "engine/Component.h"

class UiRect;

class CoinShine : public Component {
 public:
  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;

 private:
  Ref<UiRect> bar_;
  double first_ = 0;  // when it ran, or will run, first; unscaled time
};
