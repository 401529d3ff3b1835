// How a captain sees himself: one of the painted faces, or a photo of the player's own. It is kept on this
// device, for each account.
#pragma once

#include "base/Files.h"
#include "engine/Routine.h"
#include "ui/UiImage.h"

class CaptainPicture : public Component {
 public:
  static CaptainPicture& AddTo(UiRect& frame);

  void Refresh();
  // Asks the player for another one.
  void Choose();

 private:
  void Take(int32_t face);
  Routine TakePhoto(Path file);
  Routine ReadPhoto();

  SpritePtr photo_;
  Routine reading_;
};
