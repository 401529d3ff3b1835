// Plays pictures one after the other on the image of its object, for as long as it is active.
#pragma once

#include "engine/Routine.h"
#include "ui/UiImage.h"

class SkullAnimator : public Component {
 public:
  enum class AnimationMode { Loop, PingPong, Once };

  std::vector<SpritePtr> frames;
  Ref<UiImage> targetImage;  // none: that of the same object
  float fps = 12;
  AnimationMode animMode = AnimationMode::PingPong;

  void StartAnimation();
  void StopAnimation() { StopAllRoutines(); }

  void OnCreate() override;
  void OnEnable() override { StartAnimation(); }
  void OnDisable() override { StopAnimation(); }

 private:
  Routine Play();
};
