// Keeps the parts of a ship's nameplate in their places, whatever comes and goes: guild tag and rank before
// the name, the badge of battle after it; below that the title, the account number with the flag, and the
// ship's hit points.
#pragma once

#include "game/sea/Nameplate.h"

class Drawable;
class SpriteRenderer;
class WorldText;

class NameplateLayout : public Nameplate {
 public:
  // In units, from the name to the guild's tag, and from there on to the badges.
  float spacing = 0.17f, rankSpacing = 0.1f, bpSpacing = 0.12f;

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void ArrangeNameRow();
  void ArrangeLinesBelow();

  WorldText *name_ = nullptr, *guildTag_ = nullptr, *title_ = nullptr, *id_ = nullptr;
  SpriteRenderer *rankIcon_ = nullptr, *bpIcon_ = nullptr, *flag_ = nullptr;
  Drawable* hpBar_ = nullptr;
};
