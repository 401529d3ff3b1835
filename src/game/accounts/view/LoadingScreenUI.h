// What the player sees between signing in and sailing: the game's compass, a moving bar and a tip.
#pragma once

#include "common/windows/TitleCard.h"
#include "engine/Routine.h"
#include "ui/UiLabel.h"

class LoadingScreenUI : public Component {
 public:
  // On a canvas of its own above everything else, hidden, kept across scenes.
  static LoadingScreenUI& AddTo(Scene& scene);

  // It comes at once and fades when it goes.
  void Show(bool visible);
  void SetText(std::string info, std::string bottom);
  void SetBottomText(std::string bottom) { bottomText_->text = std::move(bottom); }

  float fadeOutDuration = 0.8f;

  void OnCreate() override;
  void OnFrame() override;

 private:
  void AddSkull(UiRect& canvas);
  Routine FadeOut();
  UiFade& Fade() const { return *Sibling<UiFade>(); }

  TitleCard card_;
  Ref<UiRect> tipBox_, barFill_;
  Ref<UiLabel> infoText_, bottomText_;
};
