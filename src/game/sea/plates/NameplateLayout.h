// Keeps the parts of a ship's nameplate in their places, whatever comes and goes: guild tag and rank before
// the name, the badge of battle after it; below that the title, the account number with the flag, and the
// ship's hit points.
#pragma once

#include <vector>

#include "game/sea/plates/Nameplate.h"

class Drawable;
class SpriteRenderer;
class WorldText;

class NameplateLayout : public Nameplate {
 public:
  // In units, from the name to the guild's tag, and from there on to the badges.
  float spacing = 0.17f, rankSpacing = 0.1f, bpSpacing = 0.12f;

  static constexpr int kOrder = 100;  // over all ships

  // A small picture. Those of one side stand in the order in which they came, away from the text.
  enum class Side { BeforeName, AfterName, BeforeId };
  SpriteRenderer& AddBadge(std::string name, Side side);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  struct Badge {
    SpriteRenderer* picture;
    Side side;
  };
  void ArrangeNameRow();
  void ArrangeLinesBelow();

  WorldText *name_ = nullptr, *guildTag_ = nullptr, *title_ = nullptr, *id_ = nullptr;
  Drawable* hpBar_ = nullptr;
  std::vector<Badge> badges_;
};
