// Shows a model in place of the picture of something that floats and does not sail: a chest. It rocks in its
// own time. When it is opened it shakes, its lid flies up, and it goes in light.
#pragma once

#include <string>

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class ModelRenderer;
class SpriteRenderer;

class StaticModelView : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  std::string path;  // of the model; the picture stays where there is none
  float bobAmplitude = 0.03f;

  void PlayOpen(float seconds);
  // The model is what one sees.
  bool IsSeen() const;

  void OnCreate() override;
  void OnEnable() override;
  void OnAfterFrame() override;

 private:
  void Open();

  SpriteRenderer* picture_ = nullptr;
  ModelRenderer* model_ = nullptr;
  float yaw_ = 0, phase_ = 0;  // degrees, seconds
  double openedAt_ = 0;
  float openFor_ = 0;  // seconds; 0 while it is closed
  float shake_ = 0, pop_ = 0, fade_ = 1;
};
