// Pictures of the game on the login screen, one at a time.
#pragma once

#include "engine/Routine.h"
#include "ui/UiControl.h"
#include "ui/UiImage.h"

class LoginScreenshotCarousel : public Component {
 public:
  std::vector<SpritePtr> screenshots;
  Ref<UiImage> displayImage;
  Ref<UiButton> leftButton, rightButton;
  bool autoAdvance = false;
  float autoAdvanceSeconds = 5;
  float fadeDuration = 0.15f;  // 0: at once

  // In the lower right corner, with the pictures "Login/scene_0" and so on. Nothing where there are none.
  static void AddTo(UiRect& screen);

  // These wait their full time for the next one.
  void ShowNext() { Step(1); }
  void ShowPrevious() { Step(-1); }
  void ShowImmediate(int index);
  void ShowFaded(int index);
  int CurrentIndex() const { return current_; }

  void OnStart() override;

 private:
  int Count() const { return static_cast<int>(screenshots.size()); }
  void Step(int by);
  void RestartTimer();
  Routine Advance();
  Routine Fade(SpritePtr next);

  int current_ = 0;
  float opacity_ = 1;  // of the picture between two changes
  Routine fading_, advancing_;
};
