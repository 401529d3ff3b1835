// Lets a button that pays or gives something rest after each press, so that a double click counts once: until
// the server has done what the press asked for, and at least as long as a double click takes. Also while the
// line stands still, because every press would arrive once it goes on.
//
//   RestsUntilAnswered::On(UiKit::Btn("Donate", card, …));
//
// Enter in a field beside the button presses it with PressIfAwake, so that it rests for both.
#pragma once

#include "ui/UiControl.h"

class Network;

class RestsUntilAnswered : public Component {
 public:
  // After the button has its action.
  static UiButton& On(UiButton& button);
  // For a button that asks first, or a list whose entries do: all in it rests. Call Begin once the player has
  // said yes.
  static RestsUntilAnswered& AddTo(UiRect& element);
  void Begin();
  static void PressIfAwake(UiButton& button) {
    if (button.AcceptsInput()) button.Press();
  }
  // Both sides of every program.
  static void Listen(Network& network);

  void OnFrame() override;

 private:
  double pressedAt_ = 0;
  uint32_t question_ = 0;
};
