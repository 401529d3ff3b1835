// What one sees and hears of a fight: cannonballs on their way, splashes, splinters, fire and smoke, and the
// numbers of the damage. All of it is plain records in one drawable, so a sea battle costs few batches.
#pragma once

#include <vector>

#include "engine/Ref.h"
#include "game/combat/Combatant.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Drawable.h"
#include "render/Sprite.h"

class BattleFx : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  void OnCreate() override;
  void OnAfterFrame() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

 private:
  enum class Look : uint8_t { Ball, Fire, Ember, Smoke, Splash, Explosion };
  static constexpr size_t kLooks = 6;

  struct Shell {
    Vec2 from, to;      // on the water
    Ref<Object> aim;    // followed as long as it is there
    Vec2 off;           // where in the target's hull
    float age, flight;  // seconds; not started below 0
    Vec2 At(float share) const { return from + (to - from) * share; }
  };
  struct Puff {
    Look look;
    Vec2 place, speed;  // on the water, a second
    float height = 0, rise = 0;
    float age = 0, life = 1;  // seconds; not started below 0
    float size = 1, growth = 0;
    Color color;
  };

  void ShowShot(const Combatant& shooter, const Combatant::Shot& shot);
  void ShowImpact(const Combatant::Impact& impact);
  void BurstOfFire(Vec2 place, int count, float size);
  void Explode(const Combatant& ship);
  void Splash(Vec2 place);
  void Add(Look look, Vec2 place, Puff puff);
  // Quieter with the distance from the own ship.
  static void Play(const char* clip, Vec2 place, float pitch = 1);

  std::vector<Shell> shells_;
  std::vector<Puff> puffs_;
  std::vector<SpritePtr> pictures_[kLooks];  // one, or the cells of an animation
};

// A number that rises from a ship and fades.
class DamagePopup : public Component {
 public:
  static void Spawn(Scene& scene, Vec2 place, const Combatant::Impact& impact);
  void OnFrame() override;

 private:
  static DamagePopup& Add(Scene& scene, Vec2 place, std::string text, Color color, float size);
  class WorldText* text_ = nullptr;
  Vec2 start_, way_ = {0, 1};
  float age_ = 0, drift_ = 0;
};
