// Lets what appears by itself over the sea sleep at first: who sails there by taps or clicks would press its
// buttons without having seen them. It wakes once nobody has touched its place for a moment, at most after 5
// s, and looks asleep until then. What is touched there meanwhile is the water below it, never a window.
//
//   SleepsAtFirst::Begin(box.object());  // whenever it appears
#pragma once

#include "engine/Component.h"

class SleepsAtFirst : public Component {
 public:
  static void Begin(Object& shown);
  // For what a captain sees who steers no ship now: nothing below it is touched, and it wakes whatever he
  // does.
  static void BeginOverWreck(Object& shown);

  void OnFrame() override;

 private:
  bool IsTouched() const;
  void SetAwake(bool isAwake);
  double shownAt_ = 0, touchedAt_ = 0;
  bool letsThrough_ = true;
};
