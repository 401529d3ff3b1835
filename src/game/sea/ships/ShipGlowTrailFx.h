// The glow of admirals and of ships in a special skin: light around the hull, embers and mist where they
// have passed, at higher intensities sparks that circle them. A country's ship trails small flags. The colour
// is the skin's own, else the boldest one in the ship's picture.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Routine.h"
#include "game/sea/AfterFrameOrder.h"
#include "game/sea/effects/Particles.h"

class ShipSpriteController;
class SpriteRenderer;
struct ShipSkinDefinition;

class ShipGlowTrailFx : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // From pixels, four bytes each; gold where no bold colour is found.
  static Color BoldestColor(std::span<const uint8_t> pixels);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  struct Layer {
    ParticleKind kind;
    Particles::Rate rate;
    bool rides = false;  // with the ship
    float away = 0;      // from its middle
  };
  // What it wears and sails on, as far as the glow depends on it.
  struct Dress {
    bool glows = false;
    TexturePtr picture;
    const ShipSkinDefinition* skin = nullptr;  // none: an admiral
    Color water;
    bool operator==(const Dress&) const = default;
  };
  Dress DressOf() const;
  Routine PutOn(Dress dress);
  void Build(Color color, float intensity, Color accent);
  void AddFlags(std::string_view code);

  const ShipSpriteController* looks_ = nullptr;
  const SpriteRenderer* picture_ = nullptr;
  std::vector<Layer> layers_;
  Dress dress_;
  Routine dressing_;
  Vec2 before_;
};
