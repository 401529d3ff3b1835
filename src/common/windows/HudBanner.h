// Notices over the sea: a bold outlined text on a dark band with thin gold edges and a soft glow, which pops
// in.
#pragma once

#include "ui/UiImage.h"
#include "ui/UiLabel.h"

struct HudBanner {
  static constexpr Color GoldAccent = {0.98f, 0.82f, 0.42f, 1};
  static constexpr Color RedAccent = {1, 0.42f, 0.36f, 1};

  // Painted by code when it is first asked for. Its ends fade, its middle stretches.
  static const SpritePtr& Band();

  // Null everywhere means: nothing to do.
  static void StyleText(UiLabel* text, float size, Color color);
  // A band behind the text, as large as it needs; the same one when it is called again.
  static UiImage* Plate(UiLabel* text, Color accent);
  static void Fit(UiLabel* text, UiImage* plate);
  // Puts the text into a line of its own with a band, for a list of notices.
  static UiRect* WrapLine(UiLabel* line, Color textColor, Color accent);
  static void Pop(UiRect* element, float from = 1.18f);
};

// Shrinks an element from a larger size to its own, in 0.18 s of real time.
class BannerPop : public Component {
 public:
  void Play(float start);
  void OnFrame() override;

 private:
  float progress_ = 1, from_ = 1.18f;
};
