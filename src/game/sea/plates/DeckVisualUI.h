// The decks of a captain's ship as a row of small studs: first the elite ones in blue, then the gold ones.
#pragma once

#include "render/Drawable.h"

class PlayerDeckOnline;

class DeckVisualUI : public Drawable {
 public:
  void OnCreate() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  const PlayerDeckOnline* decks_ = nullptr;
};
