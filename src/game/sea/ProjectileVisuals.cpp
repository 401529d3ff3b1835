/*
 * Turns each shot into flying pictures, their trails and their landing. Launch fills flying_ with
 * one entry per visible shell, OnAfterFrame ages the entries, leaves trails and removes those that
 * have landed, and Draw only reads them. SpotOf is the one source of place and height, so trail,
 * light, shadow and shell agree at any age. OnCreate must come first: Launch emits through
 * particles_, and drawing finds its pictures through rows_.
 */
#include "game/sea/ProjectileVisuals.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/FireFx.h"
#include "net/Network.h"

namespace {

constexpr float kMaxVisibleDistance = 16;  // from the own ship to the guns
constexpr int kFrames = 16;                // of each shell: a full turn, or its headings
constexpr float kTurnsPerSecond = 1.1f;

// The looks are written for a ball 0.13 wide. Ours are larger, because one sees the sea from higher up.
constexpr float kBall = 0.3f, kBombs = 1.25f, kEnlarged = 1.7f;

constexpr int kBroadside = 8, kFewGuns = 3;
constexpr float kStagger = 0.06f;                // between two shots
constexpr float kMuzzle = 0.35f, kHull = 0.45f;  // over the water
constexpr float kArc = 1.4f, kThrownArc = 2.5f, kMissileArc = 1.5f;

using Picture = ParticlePicture;
constexpr ParticleKind kSplash = {.picture = Picture::Splash, .life = {0.6f}, .size = {1.3f}};
constexpr ParticleKind kGunSmoke = {.picture = Picture::GunSmoke, .life = {0.75f}, .size = {1.9f}};

Vec2 PlaceOf(const Object& object) {
  return object.position().Flat();
}

// Without an own ship nothing counts as far, so every shot is shown.
bool IsFarAway(Vec2 place) {
  const NetworkIdentity* own = Network::Current().localPlayer();
  return own && Distance(PlaceOf(own->object()), place) > kMaxVisibleDistance;
}

}  // namespace

void ProjectileVisuals::OnCreate() {
  particles_ = &object().GetOrAdd<Particles>();
  light_ = Sprites::Load("ShipFx/EmberAdditive");
  shells_ = Sprites::LoadCells("Effects/shells");
  if (!shells_.empty()) shells_.front()->texture->Pixels();  // read now, not when the first shot falls
  // The cells come in runs of kFrames for each look. The first name of a run loses all up to '#'
  // and its last digit, so "Effects/shells#Plain0" is kept as "Plain" with the index of its first
  // cell.
  for (size_t first = 0; first < shells_.size(); first += kFrames) {
    const std::string& name = shells_[first]->name;  // "Effects/shells#Plain0"
    const size_t start = name.find('#') + 1;
    rows_[name.substr(start, name.size() - start - 1)] = first;
  }
}

void ProjectileVisuals::Launch(const Combatant& shooter, const Combatant::Shot& shot) {
  Random& random = Random::Current();
  const NetworkIdentity* target = shot.target.Get();
  const Vec2 from = PlaceOf(shooter.object()), to = target ? PlaceOf(target->object()) : shot.targetPlace;
  if (IsFarAway(from)) return;
  // Shooter and goal may be at the same place, which gives no direction; then the shot points
  // along x. The second vector is the first turned by a quarter.
  const Vec2 ahead = to == from ? Vec2{1, 0} : (to - from).Normalized(), aside = {-ahead.y, ahead.x};
  Projectile one = {.shooter = shooter.object(),
                    .target = target ? &target->object() : nullptr,
                    .start = from,
                    .to = to,
                    .flight = std::clamp(shot.flightSeconds, 0.05f, 5.0f),
                    .arc = kThrownArc,
                    .size = 1,
                    .share = 1,
                    .hits = true};

  const UsableItemDefinition* item = ItemDatabase::GetItem(shot.ammoId);
  const bool isHarpoon = HarpoonDatabase::Get(shot.ammoId) != nullptr;
  // Items and harpoons fly as a single projectile and leave here, without gun smoke, scatter or a
  // miss.
  if (item || isHarpoon) {
    one.look = isHarpoon ? &ShotLook::OfHarpoon(shot.ammoId) : &ShotLook::OfItem(shot.ammoId);
    one.isMissile = one.look == &FireFx::HellFire();
    if (isHarpoon || one.isMissile) one.arc = kMissileArc;
    if (one.look == &FireFx::Riders()) one.swirl = std::min(item->slowDuration, 10.0f);
    one.size = 1.8f;
    one.from = ahead * 0.4f;
    flying_.push_back(one);
    return;
  }

  const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(shot.ammoId);
  const int count = shot.weapon == Combatant::Weapon::Broadside ? kBroadside : kFewGuns;
  // The draw starts at 1, so shot 0, which lands with its full share of particles, is never the
  // one that misses.
  const int missing = random.Whole(1, count);  // one of them falls into the water
  // Short shots fly flatter: over 2 units the arc is 0.6 high, and from about 4.7 units on it
  // stays at 1.4.
  const float usualArc = std::min(kArc, 0.3f * Distance(from, to));
  one.arc = ammo && ammo->overrideArcHeight ? ammo->arcHeightOverride : usualArc;
  one.size = ammo ? std::max(ammo->projectileScale, 0.5f) : 1;
  if (ammo && ammo->bombShell != BombShellStyle::None) one.size *= kBombs;
  // The same entry serves as a pattern for all shots of the salvo. The common flight time is kept
  // apart, or the random factors below would multiply from shot to shot.
  const float flight = one.flight;
  for (int i = 0; i < count; ++i) {
    const float along = random.Range(-0.9f, 0.9f);
    one.look = &ShotLook::Of(ammo, i);
    one.from = aside * along + ahead * 0.5f;
    one.hits = i != missing;
    // Hits scatter around the target. The miss goes 1.5 to the side its gun stands on and 0.4
    // short, so it does not cross the hull.
    one.aside = one.hits ? random.InUnitDisc() * 0.6f : aside * (along < 0 ? -1.5f : 1.5f) - ahead * 0.4f;
    // A negative age is time still to wait: shot 3 starts at -0.18 and leaves 0.18 seconds later.
    // Its smoke gets the same delay.
    one.age = kStagger * static_cast<float>(-i);
    one.flight = flight * random.Range(0.95f, 1.05f);
    one.bow = random.Range(-0.3f, 0.3f);
    one.share = i == 0 ? 1 : one.look->furtherShots;
    one.turn = random.Range(0, kFrames);
    flying_.push_back(one);
    particles_->Emit(kGunSmoke, from + one.from, 1,
                     {.delay = -one.age, .height = kMuzzle, .angle = std::atan2(ahead.y * 0.64f, ahead.x)});
  }
}

// ---- On its way

ProjectileVisuals::Spot ProjectileVisuals::SpotOf(const Projectile& one, float age) {
  // Ages outside the flight stay at its two ends, so callers may ask a little before the start or
  // after the landing.
  float share = Clamp01(age / one.flight);
  // Missiles start slowly and end fast: half of the time gives about 0.29 of the way. At 0 and 1
  // the added term is zero, so start and landing keep their times.
  if (one.isMissile) share += (share * share * share - share) * 0.55f;
  const Vec2 shooter = one.shooter ? PlaceOf(*one.shooter) : one.start;
  // At the start this is the gun of the shooter where it is now, at the end the place where it
  // fired. The shell thus leaves a moving ship properly, and later moves of that ship pull at it
  // less and less.
  const Vec2 muzzle = shooter + (one.start - shooter) * share + one.from;
  const Vec2 way = one.to + one.aside - muzzle;
  // Zero at both ends and 1 halfway, so neither bow nor arc shifts the muzzle or the landing. A
  // hit with an arc of 1.4 is 0.4 + 1.4 = 1.8 high in the middle.
  const float hump = std::sin(share * std::numbers::pi_v<float>);
  return {muzzle + way * share + Vec2{-way.y, way.x}.Normalized() * (hump * one.bow),
          std::lerp(kMuzzle, one.hits ? kHull : 0, share) + hump * one.arc};
}

void ProjectileVisuals::OnAfterFrame() {
  const Clock& clock = Clock::Current();
  const float step = clock.FrameStep();
  for (Projectile& one : flying_) {
    one.age += step;
    // The shell follows a moving target; once the target is gone, its last place remains the goal.
    if (one.target) one.to = PlaceOf(*one.target);
    if (one.age <= 0) continue;
    // In the first frame of flight the step is cut to the age, so the trail begins at the muzzle
    // and not before it.
    const Spot before = SpotOf(one, one.age - std::min(step, one.age)), now = SpotOf(one, one.age);
    const float size = kEnlarged * one.size;
    for (const auto& [kind, rate] : one.look->trail)
      particles_->Leave(kind, rate, before.water, now.water, step, {.height = now.height, .scale = size});
    if (one.age >= one.flight) Land(one);
  }
  // The same test as for landing above, so each shell lands exactly once before it goes.
  std::erase_if(flying_, [](const Projectile& one) { return one.age >= one.flight; });

  // Swirls without a target must go first, because the loop below dereferences it.
  std::erase_if(swirls_, [&](const Swirl& swirl) { return !swirl.target || clock.GameTime() >= swirl.end; });
  for (const Swirl& swirl : swirls_) FireFx::Swirl(*particles_, *swirl.target, clock.GameTime(), step);
}

void ProjectileVisuals::Land(const Projectile& one) {
  const Vec2 place = one.to + one.aside;
  if (!one.hits) return particles_->Emit(kSplash, place, 1);
  for (const auto& [kind, count, delay] : one.look->landing)
    particles_->Emit(kind, place, count * one.share, {.delay = delay, .scale = kEnlarged * one.size});
  if (one.swirl > 0 && one.target) swirls_.push_back({one.target, Clock::Current().GameTime() + one.swirl});
}

// ---- Picture

Rect ProjectileVisuals::Bounds() const {
  return {{-10'000, -10'000}, {10'000, 10'000}};  // each looks for itself whether it is seen
}

std::string ProjectileVisuals::Describe() const {
  return Format("{0} in the air", flying_.size());
}

void ProjectileVisuals::Draw(WorldPainter& painter) const {
  DrawLights(painter);
  DrawShells(painter);
}

namespace {

// The width is in units of the world. Both half sides use the horizontal scale, so pictures stay
// square; those off the screen add no corners.
void AddPicture(WorldPainter& painter, const Sprite& picture, Vec2 at, float width, Color color) {
  const Vec2 half = Vec2{width, width} * (painter.PixelsPerUnit().x / 2);
  if (!painter.Sees({at - half, at + half})) return;
  const Rect texture = picture.TextureArea();
  painter.corners.insert(painter.corners.end(),
                         {{at - half, texture.min, color},
                          {at + Vec2{half.x, -half.y}, {texture.max.x, texture.min.y}, color},
                          {at + half, texture.max, color},
                          {at + Vec2{-half.x, half.y}, {texture.min.x, texture.max.y}, color}});
}

}  // namespace

void ProjectileVisuals::DrawLights(WorldPainter& painter) const {
  if (!light_) return;
  painter.corners.clear();
  for (const Projectile& one : flying_) {
    if (one.age < 0) continue;
    const Spot spot = SpotOf(one, one.age);
    const Vec2 at = painter.WorldToPixels(spot.water) + Vec2{0, spot.height * painter.PixelsPerUnit().x};
    // Between 0.7 and 1 of the light's strength; the shell's own turn shifts the beat, so a salvo
    // does not pulse as one.
    const float flicker = 0.85f + 0.15f * std::sin(one.age * 37 + one.turn);
    for (const auto& [color, size] : one.look->lights)
      AddPicture(painter, *light_, at, size * kEnlarged * one.size * 1.6f,
                 color.WithAlpha(color.a * flicker));
  }
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, light_->texture, {.kind = Material::Kind::Brighten}, {},
                     "lights of shells");
  painter.list.AddQuads(painter.corners);
}

void ProjectileVisuals::DrawShells(WorldPainter& painter) const {
  painter.corners.clear();
  for (const Projectile& one : flying_) {
    // Looks without a known shell are skipped here, but still show trail and lights. So there are
    // corners only if shells_ has pictures, which front() below relies on.
    const auto row = one.look->shell ? rows_.find(one.look->shell) : rows_.end();
    if (one.age < 0 || row == rows_.end()) continue;
    const auto onScreen = [&](const Spot& spot) {
      return painter.WorldToPixels(spot.water) + Vec2{0, spot.height * painter.PixelsPerUnit().x};
    };
    const Spot spot = SpotOf(one, one.age);
    float frame = one.turn + one.age * kTurnsPerSecond * kFrames;
    // The heading is measured on the screen, arc included. It lies between -8 and 8 frames; adding
    // 16 keeps it positive for the cast, and 0.5 rounds it. Straight up gives 4 + 16.5 = 20.5, so
    // frame 20 % 16 = 4.
    if (one.look->pointsAhead) {
      const Vec2 way = onScreen(SpotOf(one, one.age + 0.03f)) - onScreen(SpotOf(one, one.age - 0.03f));
      frame = std::atan2(way.y, way.x) / (2 * std::numbers::pi_v<float>)*kFrames + kFrames + 0.5f;
    }
    const Sprite& picture = *shells_[row->second + static_cast<size_t>(frame) % kFrames];
    const float size = kBall * one.size * picture.Size().x;
    // The shadow: the same picture in thin black on the water below. It is added first, so the
    // shell covers it.
    AddPicture(painter, picture, painter.WorldToPixels(spot.water), size * 0.8f, {0, 0, 0, 0.25f});
    // One unit above the muzzle the shell is a tenth larger, as if nearer to the eye.
    AddPicture(painter, picture, onScreen(spot), size * (1 + 0.1f * (spot.height - kMuzzle)), {});
  }
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, shells_.front()->texture, {}, {}, "shells");
  painter.list.AddQuads(painter.corners);
}
