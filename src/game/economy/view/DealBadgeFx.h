// Marks the special offers of a market on their cards: a golden glow, and badges that breathe while a light
// runs over them now and then.
#pragma once

#include <string>
#include <vector>

#include "ui/UiImage.h"

struct MarketItemDefinition;

class DealBadgeFx : public Component {
 public:
  // Nothing for an ordinary offer. The badges hang on the card's well.
  static void Mark(UiImage& card, UiRect& well, const MarketItemDefinition& offer);

  void OnFrame() override;

 private:
  struct Badge {
    Ref<UiImage> image;
    Ref<UiRect> shine;
    Color from, to;
    float offset;  // in seconds, so that they don't move in step
  };
  struct Kind;
  void AddBadge(UiRect& well, const Kind& kind, std::string text, float down);

  Ref<UiImage> glow_;
  std::vector<Badge> badges_;
  float time_ = 0;
};
