// The game's name and its compass on the dark sea: what a player sees while there is nothing to play yet.
#pragma once

#include "ui/UiImage.h"

struct TitleCard {
  // Fills the canvas; nothing below it can be pressed.
  static TitleCard Build(UiRect& canvas);
  // The compass goes on turning with the real time.
  void Turn() const;

  Ref<UiImage> glow;
  Ref<UiRect> compass;
};
