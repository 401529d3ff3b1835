#include "game/sea/effects/Particles.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "render/PaintTexture.h"
#include "render/Picture.h"

namespace {

constexpr size_t kMost = 12'000;  // more would only be a cloud
constexpr int kUnderShips = 15;   // over wakes and islands

constexpr auto kPictures = static_cast<size_t>(ParticlePicture::Own);
constexpr std::pair<ParticlePicture, const char*> kPainted[] = {
    {ParticlePicture::Smoke, "ShipFx/Smoke"},         {ParticlePicture::GunSmoke, "Effects/smoke"},
    {ParticlePicture::Splash, "Effects/splash"},      {ParticlePicture::Explosion, "Effects/explosion"},
    {ParticlePicture::Shard, "Combat/Ice/ice_shard"}, {ParticlePicture::Flake, "Combat/Ice/ice_flake"},
    {ParticlePicture::Fire, "ShipFx/FireAdditive"},   {ParticlePicture::Star, "Combat/Fireworks/Havai1"},
    {ParticlePicture::Ember, "ShipFx/EmberAdditive"}};

float Any(ParticleKind::Range range) {
  return range.least == range.most ? range.least : Random::Current().Range(range.least, range.most);
}

// The value of a curve of keys at a share of the life; `Blend` mixes two neighbours.
template <class Key, class Blend>
auto Along(std::span<const Key> keys, float share, const Blend& blend) {
  size_t next = 0;
  while (next < keys.size() && keys[next].at <= share) ++next;
  if (next == 0) return blend(keys.front(), keys.front(), 0.0f);
  if (next == keys.size()) return blend(keys.back(), keys.back(), 0.0f);
  const Key &before = keys[next - 1], &after = keys[next];
  return blend(before, after, (share - before.at) / (after.at - before.at));
}

// A white one; `cover` is asked for places from -1 to 1.
SpritePtr Shape(float (*cover)(Vec2)) {
  constexpr int kSide = 64;
  return Sprite::Whole(PaintTexture(kSide, kSide, [cover](float x, float y) {
    return Color{1, 1, 1, cover(Vec2{x, y} * 2 / kSide - Vec2{1, 1})};
  }));
}

}  // namespace

Vec2 Particles::Particle::Place() const {
  return carrier ? carrier->position().Flat() + place : place;
}

bool Particles::Particle::IsGone() const {
  return age >= life || height < 0 || (carrier.id() != 0 && !carrier);
}

void Particles::OnCreate() {
  clouds_.resize(kPictures);
  const auto own = [this](ParticlePicture picture, SpritePtr shape) {
    clouds_[static_cast<size_t>(picture)].pictures = {std::move(shape)};
  };
  own(ParticlePicture::Ring, Shape([](Vec2 at) {  // nearer to the viewer it is brighter
        const float line = Clamp01(1 - std::fabs(at.Length() - 0.84f) / 0.13f);
        return line * line * (0.8f - 0.2f * at.y);
      }));
  own(ParticlePicture::Glow, Shape([](Vec2 at) {
        const float near = std::max(0.0f, 1 - at.SquaredLength());
        return near * near;
      }));
  own(ParticlePicture::Disc, Shape([](Vec2 at) { return 8 * (0.95f - at.Length()); }));
  own(ParticlePicture::Square, Shape([](Vec2) { return 1.0f; }));
  own(ParticlePicture::Heart, Shape([](Vec2 at) {
        const float x = at.x * 1.25f, y = at.y * 1.25f + 0.25f, round = x * x + y * y - 1;
        return -30 * (round * round * round - x * x * y * y * y);
      }));
  // A sliver, wider at its top and lighter to the right.
  own(ParticlePicture::Bone, Shape([](Vec2 at) {
        const float half = 0.05f * std::sin(9 * at.y) + (1 - std::fabs(at.y)) * (at.y > 0 ? 0.42f : 0.3f);
        return 18 * (half - std::fabs(at.x + 0.08f * at.y));
      }));
  for (const auto& [picture, name] : kPainted) {
    if (!Sprites::Exists(name)) continue;
    auto& pictures = clouds_[static_cast<size_t>(picture)].pictures;
    pictures = Sprites::LoadCells(name);
    if (pictures.empty()) pictures = {Sprites::Load(name)};
    // Read now, not when the first shot falls.
    if (Picture::Current().IsSeen()) pictures.front()->texture->Pixels();
  }
}

ParticlePicture Particles::Own(const SpritePtr& picture) {
  size_t i = kPictures;
  while (i < clouds_.size() && clouds_[i].pictures.front() != picture) ++i;
  if (i == clouds_.size()) clouds_.push_back({.pictures = {picture}});
  return static_cast<ParticlePicture>(i);
}

void Particles::Emit(const ParticleKind& kind, Vec2 place, float count, const Start& start) {
  Random& random = Random::Current();
  const float whole = std::floor(count);
  const int wanted = static_cast<int>(whole) + (random.Chance(count - whole) ? 1 : 0);
  const int number = std::min(wanted, static_cast<int>(kMost - std::min(kMost, Count())));
  Cloud& cloud = clouds_[static_cast<size_t>(kind.picture)];
  for (int i = 0; i < number; ++i) {
    const float size = Any(kind.size) * start.scale;
    const float aside = kind.spread > 0 ? random.Range(-kind.spread, kind.spread) : 0;
    const Vec2 ahead = start.ahead * std::cos(aside) + Vec2{-start.ahead.y, start.ahead.x} * std::sin(aside);
    (kind.isUnderShips ? cloud.under : cloud.over)
        .push_back({.place = place + random.InUnitDisc() * (kind.scatter * start.scale),
                    .speed = (random.InUnitDisc() * kind.speed + ahead * kind.ahead) * start.scale,
                    .height = kind.height * start.scale + start.height,
                    .rise = Any(kind.rise) * start.scale,
                    .gravity = kind.gravity * start.scale,
                    .age = -start.delay,
                    .life = Any(kind.life),
                    .size = size,
                    .endSize = size * kind.endSize,
                    .angle = Any(kind.angle) + start.angle,
                    .spin = Any(kind.spin),
                    .orbit = Any(kind.orbit),
                    .calm = kind.calm * start.scale,
                    .drag = kind.drag,
                    .gust = kind.gust,
                    .gustWidth = kind.gustWidth,
                    .color = Mix(kind.color, kind.otherColor, random.Unit()) * start.tint,
                    .shades = kind.shades,
                    .growth = kind.growth,
                    .isFlat = kind.isFlat,
                    .carrier = start.carrier});
  }
}

void Particles::Leave(const ParticleKind& kind, Rate rate, Vec2 from, Vec2 to, float seconds,
                      const Start& start) {
  Random& random = Random::Current();
  float count = std::min(rate.second * seconds + rate.unit * Distance(from, to), float{kMost});
  for (; count > 0; --count) Emit(kind, from + (to - from) * random.Unit(), std::min(count, 1.0f), start);
}

size_t Particles::Count() const {
  size_t count = 0;
  for (const Cloud& cloud : clouds_) count += cloud.over.size() + cloud.under.size();
  return count;
}

void Particles::OnAfterFrame() {
  const float step = Clock::Current().FrameStep();
  const auto move = [step](Particle& one) {
    one.age += step;
    if (one.age < 0) return;
    if (one.drag > 0) {
      const float pace = one.speed.Length();
      if (pace > one.calm) one.speed *= std::lerp(one.calm, pace, std::pow(1 - one.drag, step * 60)) / pace;
    }
    one.place += one.speed * step;
    if (one.gust > 0) {
      const float whirl = one.age * 2 + one.life * 40;  // each life is another
      one.place.x += one.gust * step * std::sin(one.height / one.gustWidth * 6 + whirl);
      one.height += one.gust * step * std::cos(one.place.x / one.gustWidth * 6 + whirl) / 2;
    }
    if (one.orbit != 0) one.place = Rotate(one.place, one.orbit * step * 57.29578f);
    one.angle += one.spin * step;
    one.rise -= one.gravity * step;
    one.height += one.rise * step;
  };
  ForEachList([&](auto& list) {
    std::for_each(list.begin(), list.end(), move);
    std::erase_if(list, [](const Particle& one) { return one.IsGone(); });
  });
}

std::string Particles::Describe() const {
  return Format("{0} particles", Count());
}

void Particles::Draw(WorldPainter& painter) const {
  DrawOrder under = painter.order;
  under.order = kUnderShips;
  for (size_t i = 0; i < clouds_.size(); ++i) {
    DrawBatch(painter, i, clouds_[i].under, under);
    DrawBatch(painter, i, clouds_[i].over, painter.order);
  }
}

void Particles::DrawBatch(WorldPainter& painter, size_t cloud, const std::vector<Particle>& particles,
                          const DrawOrder& order) const {
  const auto& cells = clouds_[cloud].pictures;
  if (cells.empty() || particles.empty()) return;
  const float unit = painter.PixelsPerUnit().x;
  const float flatness = (painter.WorldToPixels({0, 1}) - painter.WorldToPixels({})).y / unit;
  painter.corners.clear();
  for (const Particle& one : particles) {
    if (one.age < 0) continue;
    const float share = one.age / one.life;
    const auto cell = static_cast<size_t>(share * static_cast<float>(cells.size()));
    const Sprite& sprite = *cells[std::min(cell, cells.size() - 1)];
    float width = std::lerp(one.size, one.endSize, share) * unit;
    if (!one.growth.empty())
      width = one.size * unit * Along(one.growth, share, [](auto& from, auto& to, float part) {
                return std::lerp(from.size, to.size, part * part * (3 - 2 * part));
              });
    const Vec2 size = {width, width * sprite.Size().y / sprite.Size().x};
    const Vec2 at = painter.WorldToPixels(one.Place()) + Vec2{0, one.height * unit};
    if (!painter.Sees({at - size, at + size})) continue;
    const Vec2 right = {std::cos(one.angle), std::sin(one.angle)}, up = {-right.y, right.x};
    const Rect texture = sprite.TextureArea();
    Color color = one.color;
    if (!one.shades.empty())
      color = color * Along(one.shades, share,
                            [](auto& from, auto& to, float part) { return Mix(from.color, to.color, part); });
    else if (cells.size() == 1)  // cells are painted as they fade
      color.a *= 1 - share * share;
    const Vec2 lie = {1, one.isFlat ? flatness : 1};
    const auto corner = [&](float x, float y, Vec2 shown) {
      const Vec2 from = (Vec2{x, y} - sprite.pivot) * size;
      painter.corners.push_back({at + (right * from.x + up * from.y) * lie, shown, color});
    };
    corner(0, 0, texture.min);
    corner(1, 0, {texture.max.x, texture.min.y});
    corner(1, 1, texture.max);
    corner(0, 1, {texture.min.x, texture.max.y});
  }
  if (painter.corners.empty()) return;
  const bool glows = cloud == static_cast<size_t>(ParticlePicture::Ember);
  painter.list.Begin(order, cells.front()->texture,
                     {.kind = glows ? Material::Kind::Brighten : Material::Kind::Picture}, {}, "particles");
  painter.list.AddQuads(painter.corners);
}
