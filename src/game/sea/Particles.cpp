#include "game/sea/Particles.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "render/PaintTexture.h"

namespace {

constexpr size_t kMost = 6000;  // more would only be a cloud

float Any(ParticleKind::Range range) {
  return range.least == range.most ? range.least : Random::Current().Range(range.least, range.most);
}

// A white one; `cover` is asked for places from -1 to 1.
SpritePtr Shape(float (*cover)(Vec2)) {
  constexpr int kSize = 32;
  return Sprite::Whole(PaintTexture(kSize, kSize, [cover](float x, float y) {
    return Color{1, 1, 1, cover(Vec2{x, y} * 2 / kSize - Vec2{1, 1})};
  }));
}

}  // namespace

void Particles::OnCreate() {
  constexpr const char* kNames[kPictures] = {"ShipFx/Smoke",
                                             "Effects/splash",
                                             "Effects/explosion",
                                             "",
                                             "",
                                             "Combat/Ice/ice_shard",
                                             "Combat/Ice/ice_flake",
                                             "ShipFx/FireAdditive",
                                             "Combat/Fireworks/Havai1",
                                             "ShipFx/EmberAdditive"};
  pictures_[static_cast<size_t>(ParticlePicture::Square)] = {Shape([](Vec2) { return 1.0f; })};
  pictures_[static_cast<size_t>(ParticlePicture::Heart)] = {Shape([](Vec2 at) {
    const float x = at.x * 1.25f, y = at.y * 1.25f + 0.25f, round = x * x + y * y - 1;
    return -30 * (round * round * round - x * x * y * y * y);
  })};
  for (size_t i = 0; i < kPictures; ++i) {
    if (!*kNames[i] || !Sprites::Exists(kNames[i])) continue;
    pictures_[i] = Sprites::LoadCells(kNames[i]);
    if (pictures_[i].empty()) pictures_[i] = {Sprites::Load(kNames[i])};
  }
}

void Particles::Emit(const ParticleKind& kind, Vec2 place, float count, Start start) {
  Random& random = Random::Current();
  const float whole = std::floor(count);
  const int number = static_cast<int>(whole) + (random.Chance(count - whole) ? 1 : 0);
  for (int i = 0; i < number && particles_.size() < kMost; ++i) {
    const float size = Any(kind.size);
    particles_.push_back({.picture = kind.picture,
                          .place = place + random.InUnitDisc() * kind.scatter,
                          .speed = random.InUnitDisc() * kind.speed + start.ahead * kind.ahead,
                          .height = kind.height + start.height,
                          .rise = Any(kind.rise),
                          .gravity = kind.gravity,
                          .age = -start.delay,
                          .life = Any(kind.life),
                          .size = size,
                          .endSize = size * kind.endSize,
                          .angle = Any(kind.angle),
                          .color = Mix(kind.color, kind.otherColor, random.Unit())});
  }
}

void Particles::OnAfterFrame() {
  const float step = Clock::Current().FrameStep();
  for (Particle& particle : particles_) {
    particle.age += step;
    if (particle.age < 0) continue;
    particle.place += particle.speed * step;
    particle.rise -= particle.gravity * step;
    particle.height += particle.rise * step;
  }
  std::erase_if(particles_, [](const Particle& one) { return one.age >= one.life || one.height < 0; });
}

Rect Particles::Bounds() const {
  return {{-10'000, -10'000}, {10'000, 10'000}};  // each looks for itself whether it is seen
}

std::string Particles::Describe() const {
  return Format("{0} particles", particles_.size());
}

void Particles::Draw(WorldPainter& painter) const {
  const float unit = painter.PixelsPerUnit().x;
  for (size_t picture = 0; picture < kPictures; ++picture) {
    const auto& cells = pictures_[picture];
    if (cells.empty()) continue;
    painter.corners.clear();
    for (const Particle& one : particles_) {
      if (static_cast<size_t>(one.picture) != picture || one.age < 0) continue;
      const float share = one.age / one.life;
      const auto cell = static_cast<size_t>(share * static_cast<float>(cells.size()));
      const Sprite& sprite = *cells[std::min(cell, cells.size() - 1)];
      const float width = std::lerp(one.size, one.endSize, share) * unit;
      const Vec2 size = {width, width * sprite.Size().y / sprite.Size().x};
      const Vec2 at = painter.WorldToPixels(one.place) + Vec2{0, one.height * unit};
      if (!painter.Sees({at - size, at + size})) continue;
      const Vec2 right = {std::cos(one.angle), std::sin(one.angle)}, up = {-right.y, right.x};
      const Rect texture = sprite.TextureArea();
      // Cells are painted as they fade; a single picture has to be made paler.
      const Color color =
          cells.size() > 1 ? one.color : one.color.WithAlpha(one.color.a * (1 - share * share));
      const auto corner = [&](float x, float y, Vec2 shown) {
        const Vec2 from = (Vec2{x, y} - sprite.pivot) * size;
        painter.corners.push_back({at + right * from.x + up * from.y, shown, color});
      };
      corner(0, 0, texture.min);
      corner(1, 0, {texture.max.x, texture.min.y});
      corner(1, 1, texture.max);
      corner(0, 1, {texture.min.x, texture.max.y});
    }
    if (painter.corners.empty()) continue;
    const bool glows = picture == static_cast<size_t>(ParticlePicture::Ember);
    painter.list.Begin(painter.order, cells.front()->texture,
                       {.kind = glows ? Material::Kind::Brighten : Material::Kind::Picture}, {}, "particles");
    painter.list.AddQuads(painter.corners);
  }
}
