// The login screen comes to life: the form rises and fades in, the logo plays its pictures and bobs, and the
// background breathes. Each of them may be missing.
#pragma once

#include "ui/UiImage.h"

class LoginScreenFX : public Component {
 public:
  Ref<UiRect> panel, logo, background;

  void OnStart() override;
  void OnFrame() override;

 private:
  void LoadLogoFrames();
  void ReadAhead(const SpritePtr& frame);

  std::vector<SpritePtr> logoFrames_;
  Vec2 panelAt_, logoAt_;
  double start_ = 0;
};
