// While a scout's knowledge lasts, the own ship shows how far its cannons, harpoon and boarders reach, and
// all within reach show their hit points. A ring lies on the water as combat measures it: who is inside is in
// range. An attack that waits for its target to come into reach shows the one ring that it takes.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/Ref.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"

class Combatant;
class WorldText;

class ScoutRangeRings : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  static void AddTo(Object& ownShip);
  // 999, 15.9K, 1.99M: cut off, never rounded up.
  static std::string FormatHp(int32_t hp);

  float CannonRadius() const { return rings_[0].radius; }
  float HarpoonRadius() const { return rings_[1].radius; }
  float BoardingRadius() const { return rings_[2].radius; }

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;

 private:
  struct Ring {
    float radius = 0;  // none: nothing to show
    WorldText* caption = nullptr;
  };
  struct Label {
    Ref<Combatant> target;
    Ref<WorldText> text;
  };
  bool IsScouting() const;
  void Measure();
  void PlaceCaptions();
  void ShowHp(float radius);
  WorldText& LabelOf(Combatant& target);
  void DrawRing(WorldPainter& painter, float radius, bool isDashed) const;

  Object* ship_ = nullptr;
  std::array<Ring, 3> rings_;  // of the cannons, the harpoon, the boarders
  std::vector<Label> labels_;
};
