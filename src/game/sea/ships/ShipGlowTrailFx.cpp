#include "game/sea/ships/ShipGlowTrailFx.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "engine/Workers.h"
#include "game/accounts/FlagDatabase.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/CountryShips.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/water/SeaMapColors.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr Color kFallback = {1, 0.78f, 0.3f, 1};
constexpr float kUsualShip = 2.2f;  // long; the sizes below are for such a one
constexpr float kFarthestStep = 2;  // a longer one is a jump to another place

using Shade = ParticleKind::Shade;
using Growth = ParticleKind::Growth;
constexpr Color kNothing = {1, 1, 1, 0};
constexpr Shade kBreath[] = {{0, kNothing}, {0.5f, {}}, {1, kNothing}};
constexpr Shade kAppears[] = {{0, kNothing}, {0.18f, {}}, {1, kNothing}};
constexpr Shade kStays[] = {{0, kNothing}, {0.2f, {}}, {0.8f, {}}, {1, kNothing}};
constexpr Growth kMistGrows[] = {{0, 0.7f}, {1, 2}}, kWispGrows[] = {{0, 0.6f}, {0.5f, 1.1f}, {1, 0.7f}},
                 kFlagGrows[] = {{0, 0.45f}, {0.35f, 1}, {1, 1.25f}};

constexpr ParticleKind kAura = {.picture = Mote::Glow,
                                .life = {1.4f, 1.9f},
                                .size = {3.1f, 3.8f},
                                .endSize = 1.25f,
                                .shades = kBreath,
                                .isUnderShips = true,
                                .isFlat = true};
constexpr ParticleKind kTrail = {.picture = Mote::Glow,
                                 .life = {0.9f, 1.4f},
                                 .size = {0.4f, 0.7f},
                                 .endSize = 2,
                                 .scatter = 0.18f,
                                 .shades = kAppears,
                                 .isUnderShips = true,
                                 .isFlat = true};
constexpr ParticleKind kMist = {.life = {1.2f, 1.9f},
                                .size = {0.4f, 0.7f},
                                .scatter = 0.2f,
                                .rise = {0.02f, 0.08f},
                                .angle = {0, 6.28f},
                                .shades = kAppears,
                                .growth = kMistGrows,
                                .spin = {-0.6f, 0.6f},
                                .isUnderShips = true};
constexpr ParticleKind kSparks = {.picture = Mote::Ember,
                                  .life = {0.8f, 1.5f},
                                  .size = {0.14f, 0.26f},
                                  .scatter = 0.6f,
                                  .speed = 0.1f,
                                  .height = 0.2f,
                                  .rise = {0.25f, 0.6f},
                                  .shades = kAppears,
                                  .gust = 0.25f};
constexpr ParticleKind kHalo = {.picture = Mote::Glow,
                                .life = {1.1f, 1.5f},
                                .size = {1.6f, 2.1f},
                                .endSize = 1.4f,
                                .height = 0.3f,
                                .shades = kBreath};
constexpr ParticleKind kWisps = {.picture = Mote::Ember,
                                 .life = {2.2f, 3.2f},
                                 .size = {0.3f, 0.5f},
                                 .height = 0.25f,
                                 .rise = {0.02f, 0.08f},
                                 .shades = kStays,
                                 .growth = kWispGrows,
                                 .orbit = {0.8f, 1.3f}};
constexpr ParticleKind kFlags = {.life = {1.5f, 2.4f},
                                 .size = {0.65f, 0.85f},
                                 .scatter = 0.28f,
                                 .speed = 0.12f,
                                 .height = 0.1f,
                                 .rise = {0.05f, 0.2f},
                                 .angle = {-0.45f, 0.45f},
                                 .color = {1, 1, 1, 0.95f},
                                 .otherColor = {1, 1, 1, 0.75f},
                                 .shades = kAppears,
                                 .growth = kFlagGrows,
                                 .spin = {-0.7f, 0.7f},
                                 .gust = 0.12f};

ParticleKind Colored(ParticleKind kind, Color color, float alpha, Color other, float otherAlpha) {
  kind.color = color.WithAlpha(Clamp01(alpha));
  kind.otherColor = other.WithAlpha(Clamp01(otherAlpha));
  return kind;
}

// Every sixteenth pixel each way. Runs on a worker.
std::vector<uint8_t> Sample(const Texture& texture) {
  constexpr int kStep = 16;
  const std::vector<uint8_t> all = texture.ReadFile();
  std::vector<uint8_t> pixels;
  for (int y = 0; y < texture.height(); y += kStep) {
    for (int x = 0; x < texture.width(); x += kStep) {
      const auto first = all.begin() + (y * texture.width() + x) * 4;
      pixels.insert(pixels.end(), first, first + 4);
    }
  }
  return pixels;
}

struct Known {
  std::map<TexturePtr, Color> colors;
};
const ProgramLocal<Known> known;

}  // namespace

Color ShipGlowTrailFx::BoldestColor(std::span<const uint8_t> pixels) {
  constexpr float kLeastWeight = 4;
  struct Hue {
    float weight = 0, r = 0, g = 0, b = 0;
  };
  std::array<Hue, 12> hues;
  for (size_t i = 0; i + 3 < pixels.size(); i += 4) {
    const float r = pixels[i] / 255.0f, g = pixels[i + 1] / 255.0f, b = pixels[i + 2] / 255.0f;
    const float value = std::max({r, g, b}), range = value - std::min({r, g, b});
    if (pixels[i + 3] < 128 || value < 0.12f || range < 0.25f * value) continue;
    const float sixth = value == r ? (g - b) / range : value == g ? 2 + (b - r) / range : 4 + (r - g) / range;
    const float hue = (sixth < 0 ? sixth + 6 : sixth) / 6;
    const bool isWood = hue > 0.02f && hue < 0.15f && value < 0.8f;
    if (isWood) continue;
    Hue& bin = hues[std::min<size_t>(static_cast<size_t>(hue * 12), 11)];
    bin.weight += range;
    bin.r += r * range, bin.g += g * range, bin.b += b * range;
  }
  const Hue& best = *std::ranges::max_element(hues, {}, &Hue::weight);
  if (best.weight <= kLeastWeight) return kFallback;
  // As bright as can be, and bolder.
  const float value = std::max({best.r, best.g, best.b});
  const float saturation = 1 - std::min({best.r, best.g, best.b}) / value;
  const float bolder = std::clamp(saturation * 1.3f, 0.6f, 0.9f) / saturation;
  const auto part = [&](float sum) { return 1 - (1 - sum / value) * bolder; };
  return {part(best.r), part(best.g), part(best.b), 1};
}

void ShipGlowTrailFx::OnCreate() {
  looks_ = Sibling<ShipSpriteController>();
  picture_ = Sibling<SpriteRenderer>();
}

ShipGlowTrailFx::Dress ShipGlowTrailFx::DressOf() const {
  if (const auto* skins = Sibling<PlayerShipSkinOnline>()) {
    const ShipSkinDefinition* skin = skins->GetSelectedSkin();
    return {skin && skin->skinCategory == ShipSkinCategory::Special, looks_->Portrait()->texture, skin,
            SeaMapColors::WaterHere()};
  }
  const auto* npc = Sibling<NpcIdentityOnline>();
  return {npc && npc->IsRenowned(), looks_->Portrait()->texture, nullptr, SeaMapColors::WaterHere()};
}

Routine ShipGlowTrailFx::PutOn(Dress dress) {
  layers_.clear();
  if (!dress.glows) co_return;
  Color color = dress.skin ? dress.skin->glowColor : kNothing;
  if (color.a <= 0) {
    if (!known->colors.contains(dress.picture)) {
      Later<std::vector<uint8_t>> reading =
          Program::Current().workers.Run([picture = dress.picture] { return Sample(*picture); });
      const std::vector<uint8_t> pixels = co_await reading;
      known->colors[dress.picture] = BoldestColor(pixels);
    }
    color = known->colors[dress.picture];
  }
  Build(color, dress.skin ? std::clamp(dress.skin->glowIntensity, 1.0f, 3.0f) : 1,
        dress.skin ? dress.skin->glowAccent : kNothing);
  if (dress.skin) AddFlags(CountryShips::CodeOf(dress.skin->skinId));
}

void ShipGlowTrailFx::Build(Color color, float intensity, Color accent) {
  color = SeaMapColors::SeenOnWater(color);
  const Color light = Mix(color, {1, 1, 1, 1}, 0.45f);
  const bool isStrong = intensity > 1;
  const float seen = std::max(intensity, 2.0f);  // less would be lost on the waves
  layers_ = {{Colored(kAura, light, 0.42f * seen, color, 0.32f * seen), {.second = 2.6f}, true},
             {Colored(kTrail, color, 0.42f, light, 0.32f), {.second = 1.5f, .unit = 7}},
             {Colored(kMist, light, 0.22f, color, 0.16f), {.unit = 4}},
             {Colored(kSparks, light, 1, color, 1), {.second = 7 * intensity, .unit = 5 * intensity}}};
  if (!isStrong) return;
  ParticleKind& aura = layers_.front().kind;
  const float reach =
      std::clamp(0.68f * intensity, 1.0f, 1.2f);  // a larger one would lie over the neighbours
  aura.size = {aura.size.least * reach, aura.size.most * reach};
  layers_.push_back({Colored(kHalo, {1, 0.97f, 0.85f}, 0.16f * intensity, light, 0.12f * intensity),
                     {.second = 2.4f},
                     true});
  if (accent.a > 0)
    layers_.push_back(
        {Colored(kWisps, accent, 1, Mix(accent, {1, 1, 1, 1}, 0.4f), 1), {.second = 4}, true, 1});
}

void ShipGlowTrailFx::AddFlags(std::string_view code) {
  const SpritePtr flag = code.empty() ? nullptr : FlagDatabase::Get(code);
  auto* particles = flag ? scene().First<Particles>() : nullptr;
  if (!particles) return;
  layers_.push_back({kFlags, {.second = 0.3f, .unit = 0.8f}});
  layers_.back().kind.picture = particles->Own(flag);
}

void ShipGlowTrailFx::OnAfterFrame() {
  if (Dress dress = DressOf(); dress != dress_) {
    dress_ = dress;
    dressing_.Stop();
    dressing_ = PutOn(dress);
  }
  const Vec2 place = object().position().Flat(), before = std::exchange(before_, place);
  const float opacity = picture_->IsEnabled() ? picture_->opacity : 0;
  if (layers_.empty() || opacity <= 0 || Distance(before, place) > kFarthestStep) return;
  auto* particles = scene().First<Particles>();
  if (!particles) return;
  const float step = Clock::Current().FrameStep(), scale = std::max(looks_->HullLength() / kUsualShip, 0.7f);
  for (const Layer& layer : layers_) {
    Particles::Start start = {.scale = scale, .tint = {1, 1, 1, opacity}};
    if (!layer.rides) {
      particles->Leave(layer.kind, {layer.rate.second, layer.rate.unit / scale}, before, place, step, start);
      continue;
    }
    start.carrier = object();
    const Vec2 away = Random::Current().Direction() * (layer.away * scale);
    particles->Emit(layer.kind, away, layer.rate.second * step, start);
  }
}
