// Whatever was shot or thrown, on its way: cannonballs, bomb shells, harpoons, fire. It leaves with its
// shooter, follows its target, and bursts there. Plain records, drawn in three batches.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/Ref.h"
#include "game/combat/Combatant.h"
#include "game/sea/AfterFrameOrder.h"
#include "game/sea/effects/ShotLook.h"
#include "render/Drawable.h"

struct HarpoonDefinition;
struct UsableItemDefinition;

class ProjectileVisuals : public Drawable {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // Farther from the own ship than a captain sees others: a fight there must not show over an empty sea.
  static bool IsOutOfSight(Vec2 place);

  void Launch(const Combatant& shooter, const Combatant::Shot& shot);

  void OnCreate() override;
  void OnAfterFrame() override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

 private:
  // Pictures of the designers' own: in flight, or where it lands.
  struct Film {
    std::vector<SpritePtr> frames;
    float framesPerSecond = 12;
    float scale = 1;
    Color color;
    bool pointsAhead = true;
  };
  struct Projectile {
    const ShotLook* look;
    Film film, hit;  // without a film, the look's shell is shown
    Ref<Object> shooter, target;
    Vec2 from, start;    // on the water; beside the shooter
    Vec2 to, aside;      // on the water; beside the target
    float age, flight;   // seconds; not started below 0
    float muzzle, hull;  // over the water, of the shooter and of the target
    float arc, bow;      // how far it rises, and swings to the side
    float size;
    float share;        // of its burst when it lands
    float density = 1;  // of its trail
    float swirl;        // how long cold fire then circles the target
    bool isMissile, hits;
    float turn;                          // where its tumbling begins
    Color tint;                          // of its shell
    std::vector<ShotLook::Trail> smoke;  // in place of the look's trail
  };
  void Throw(Projectile one, Vec2 ahead, const HarpoonDefinition& harpoon);
  void Throw(Projectile one, Vec2 ahead, const UsableItemDefinition& item);
  void Dress(Projectile& one, const UsableItemDefinition& item);
  void Fire(Projectile one, Vec2 ahead, const AmmoDefinition* ammo, int count);

  struct Spot {
    Vec2 water;
    float height;
  };
  static Spot SpotOf(const Projectile& one, float age);
  void Land(const Projectile& one);
  void DrawShells(WorldPainter& painter) const;
  void DrawFilms(WorldPainter& painter) const;
  static Film FilmOf(const std::vector<std::string>& frames, float framesPerSecond);
  void DrawLights(WorldPainter& painter) const;

  struct Swirl {
    Ref<Object> target;
    double end;
  };

  std::vector<Projectile> flying_;
  std::vector<Swirl> swirls_;
  std::map<std::string, size_t, std::less<>> rows_;  // by name, in the sheet of shells
  std::vector<SpritePtr> shells_;
  SpritePtr light_;
  Particles* particles_ = nullptr;
};
