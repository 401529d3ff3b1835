#include "world/ships/ShipModel.h"

#include "world/render/Grain.h"
#include "world/render/Render.h"

Trim Trim::For(float heading) {
  const float right = Cos(heading), up = Sin(heading);
  // Booms swing to the side that shows the sail, and change sides when the ship points straight up or down.
  const float boom = -0.80f * up * std::fabs(up) * (right >= -0.01f ? 1.0f : -1.0f);
  const float lee = std::fabs(up) < 0.2f ? (right > 0 ? -1.0f : 1.0f) : (boom < 0 ? 1.0f : -1.0f);
  return {-0.68f * right, boom, lee};
}

ShipModel::ShipModel(const Hull& hull, const Dress& dress, Trim trim, bool damaged, float detail)
    : hull_(hull), dress_(dress), damaged_(damaged), trim_(trim) {
  mesh_.detail = detail;
}

Vec3 ShipModel::Stem() const {
  return hull_.SideAt(1, hull_.RailAt(1), 1);
}

Mesh ShipModel::Build() {
  const Fittings& fittings = hull_.fittings;
  rope_ = mesh_.Plain(0x3A2A22);
  mast_ = mesh_.Plain(ToLight(fittings.mast));
  yard_ = mesh_.Plain(ToLight(fittings.yard));
  inside_ = mesh_.Plain(ToLight(fittings.inside));
  rail_ = mesh_.Plain(ToLight(dress_.gilding.value_or(fittings.rail)), 0.15f);
  gilding_ = mesh_.Plain(ToLight(dress_.gilding.value_or(fittings.gilding)), 0.6f);
  AddHull();
  AddRigging();
  AddSnowOrGlow();
  if (hull_.icebreaker) AddIronBow();  // no snow stays on it
  return std::move(mesh_);
}

// Snow lies on all that is flat but cloth. A phantom's sails have faded and rot from the foot up, and its
// edges shine.
void ShipModel::AddSnowOrGlow() {
  if (!hull_.icebreaker && !hull_.phantom) return;
  const Rgb snow = Light(0xE6F0F8), mould = Light(0x3E6660),
            shine = ToLight(dress_.cloth.glow.value_or(Color::Hex(0x4FE0B8)));
  for (Material& material : mesh_.materials) {
    material.paint = [=, paint = material.paint, phantom = hull_.phantom, cloth = material.thin](
                         const Spot& at, Surface& surface) {
      paint(at, surface);
      if (phantom) {
        if (cloth) {
          const float grey = Dot(surface.colour, Rgb{0.33f, 0.34f, 0.33f});
          surface.colour = Mix(surface.colour, Rgb{0.8f, 1, 0.95f} * grey, 0.45f);
          surface.colour = Mix(surface.colour, mould, 0.8f * SmoothStep(0.3f, 0.9f, at.v));
        }
        const float edge = 1 - std::max(0.0f, Dot(at.normal, kToCamera));
        surface.colour += shine * (0.45f * edge * edge);
        surface.glow += 0.35f * edge;
      } else if (!cloth) {
        const float lying = at.normal.z + 0.25f * Grain(at.place.x * 0.3f, at.place.y * 0.3f);
        surface.colour = Mix(surface.colour, snow, SmoothStep(0.55f, 0.8f, lying));
      }
    };
  }
}
