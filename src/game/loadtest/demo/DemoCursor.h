// A hand that plays before a camera: its pointer is drawn, moves as a person moves it, and presses the
// mouse's buttons. The game cannot tell it from a player's, and hears no other hand meanwhile.
#pragma once

#include "engine/Input.h"
#include "engine/Routine.h"

class UiImage;

class DemoCursor : public Component {
 public:
  // In pixels.
  Vec2 place;

  // ---- One at a time. Waiting for them is optional
  // In a slight curve, slowly at first and in the end.
  Routine MoveTo(Vec2 to, double seconds);
  // Over the middle of an element; nothing for none.
  Routine MoveTo(const Object* element, double seconds);
  // Stays where it is, as far as a hand can.
  Routine Wiggle(double seconds);
  Routine Click(int button = 0);
  // Holds the button from here to the middle of the element.
  Routine DragTo(const Object* element, double seconds);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  Routine Ripple();

  Input hand_;
  Ref<UiImage> arrow_, ring_;
};
