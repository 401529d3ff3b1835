#include "game/sea/effects/ProjectileVisuals.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/effects/FireFx.h"
#include "game/sea/ships/DragonModelView.h"
#include "net/Network.h"
#include "render/FlipBook.h"
#include "render/Picture.h"

namespace {

constexpr int kFrames = 16;  // of each shell: a full turn, or its headings
constexpr float kTurnsPerSecond = 1.1f;

// The looks are written for a ball 0.13 wide. Ours are larger, because one sees the sea from higher up.
constexpr float kBall = 0.3f, kBombs = 1.25f, kThrownSize = 1.8f, kEnlarged = 1.7f;
constexpr float kLeastFire = 0.5f;  // a smaller ball smokes and bursts like one of this size

constexpr int kBroadside = 8, kFewGuns = 3;
constexpr float kStagger = 0.06f;                // between two shots
constexpr float kSmokeLag = 0.08f;               // or it would begin on top of what glows
constexpr float kMuzzle = 0.35f, kHull = 0.45f;  // over the water
constexpr float kTowerMuzzle = 1.2f, kTowerWall = 0.8f;
constexpr float kArc = 1.4f, kThrownArc = 2.5f, kMissileArc = 1.5f;

constexpr ParticleKind kSplash = {.picture = Mote::Splash, .life = {0.75f}, .size = {1.7f}};
constexpr ParticleKind kGunSmoke = {.picture = Mote::GunSmoke, .life = {0.75f}, .size = {1.9f}};

Vec2 PlaceOf(const Object& object) {
  return object.position().Flat();
}

// Balls are painted in the usual grey, which this takes out again.
Color OnIron(Color wanted) {
  constexpr Color kIronGrey = AmmoDefinition::kIronGrey;
  return {wanted.r / kIronGrey.r, wanted.g / kIronGrey.g, wanted.b / kIronGrey.b, wanted.a};
}

}  // namespace

bool ProjectileVisuals::IsOutOfSight(Vec2 place) {
  constexpr float kMaxVisibleDistance = 16;
  const NetworkIdentity* own = Network::Current().localPlayer();
  return own && Distance(PlaceOf(own->object()), place) > kMaxVisibleDistance;
}

void ProjectileVisuals::OnCreate() {
  particles_ = &object().GetOrAdd<Particles>();
  light_ = Sprites::Load("ShipFx/EmberAdditive");
  shells_ = Sprites::LoadCells("Effects/shells");
  // Read now, not when the first shot falls.
  if (!shells_.empty() && Picture::Current().IsSeen()) shells_.front()->texture->Pixels();
  for (size_t first = 0; first < shells_.size(); first += kFrames) {
    const std::string& name = shells_[first]->name;  // "Effects/shells#Plain0"
    const size_t start = name.find('#') + 1;
    rows_[name.substr(start, name.size() - start - 1)] = first;
  }
}

ProjectileVisuals::Film ProjectileVisuals::FilmOf(const std::vector<std::string>& frames,
                                                  float framesPerSecond) {
  Film film = {.framesPerSecond = std::max(framesPerSecond, 1.0f)};
  for (const std::string& frame : frames) film.frames.push_back(Sprites::LoadOrStandIn(frame));
  return film;
}

void ProjectileVisuals::Launch(const Combatant& shooter, const Combatant::Shot& shot) {
  const NetworkIdentity* target = shot.target.Get();
  const Vec2 from = PlaceOf(shooter.object()), to = target ? PlaceOf(target->object()) : shot.targetPlace;
  if (IsOutOfSight(from)) return;
  const auto* hit = target ? target->object().Get<Combatant>() : nullptr;
  const Projectile one = {.shooter = shooter.object(),
                          .target = target ? &target->object() : nullptr,
                          .start = from,
                          .to = to,
                          .flight = std::clamp(shot.flightSeconds, 0.05f, 5.0f),
                          .muzzle = shooter.kind() == Combatant::Kind::Tower ? kTowerMuzzle : kMuzzle,
                          .hull = hit && hit->kind() == Combatant::Kind::Tower ? kTowerWall : kHull,
                          .size = 1,
                          .share = 1,
                          .hits = true};
  const Vec2 ahead = to == from ? Vec2{1, 0} : (to - from).Normalized();
  if (const HarpoonDefinition* harpoon = HarpoonDatabase::Get(shot.ammoId))
    Throw(one, ahead, *harpoon);
  else if (const UsableItemDefinition* item = ItemDatabase::GetItem(shot.ammoId))
    Throw(one, ahead, *item);
  else
    Fire(one, ahead, AmmoDatabase::GetAmmo(shot.ammoId),
         shot.weapon == Combatant::Weapon::Broadside ? kBroadside : kFewGuns);
}

void ProjectileVisuals::Throw(Projectile one, Vec2 ahead, const HarpoonDefinition& harpoon) {
  one.look = &ShotLook::OfHarpoon(harpoon.harpoonId);
  one.film = FilmOf(harpoon.projectileFrames, harpoon.projectileAnimFps);
  one.arc = kMissileArc;
  one.size = kThrownSize;
  one.from = ahead * 0.4f;
  flying_.push_back(one);
}

void ProjectileVisuals::Throw(Projectile one, Vec2 ahead, const UsableItemDefinition& item) {
  one.look = &ShotLook::OfItem(item.itemId);
  one.isMissile = one.look == &FireFx::HellFire();
  const bool isColdFire = one.look == &FireFx::Riders();
  if (isColdFire)
    one.swirl = std::min(item.slowDuration, 10.0f);
  else
    one.hit = FilmOf(item.hitEffectFrames, item.hitEffectAnimFps);
  if (!one.isMissile && !isColdFire) Dress(one, item);
  one.arc = one.isMissile ? kMissileArc : kThrownArc;
  one.size = kThrownSize;
  one.from = ahead * 0.4f;
  flying_.push_back(one);
}

// In the smoke and the glow that its designer gave it.
void ProjectileVisuals::Dress(Projectile& one, const UsableItemDefinition& item) {
  if (!item.tipGlowSprite.empty()) {
    one.film = FilmOf({item.tipGlowSprite}, 1);
    one.film.scale = std::max(item.tipGlowScale, 0.01f) / kThrownSize;
    one.film.color = item.tipGlowColor;
    one.film.pointsAhead = false;
  }
  if (item.smokeTrailSprite.empty()) return;
  static constexpr ParticleKind::Shade kClearsLate[] = {{0, {}}, {0.8f, {}}, {1, {1, 1, 1, 0}}};
  const float width = std::max(item.smokeTrailStartWidth, 0.01f);
  one.smoke = {{{.picture = particles_->Own(Sprites::LoadOrStandIn(item.smokeTrailSprite)),
                 .life = {item.smokeTrailTime > 0 ? item.smokeTrailTime : one.flight},
                 .size = {width / (kEnlarged * kThrownSize)},
                 .endSize = std::max(item.smokeTrailEndWidth, 0.01f) / width,
                 .angle = {0, 6.28f},
                 .color = item.smokeTrailColor,
                 .shades = kClearsLate},
                {.unit = std::min(1 / std::max(item.smokeTrailMinVertexDistance, 0.01f), 2 / width)}}};
}

void ProjectileVisuals::Fire(Projectile one, Vec2 ahead, const AmmoDefinition* ammo, int count) {
  Random& random = Random::Current();
  const Vec2 aside = {-ahead.y, ahead.x};
  const int missing = random.Whole(1, count);     // one of them falls into the water
  const int first = random.Whole(0, kBroadside);  // a single rocket, too, has any colour
  const float flight = one.flight;
  std::vector<SpritePtr> variants;
  one.arc = std::min(kArc, 0.3f * Distance(one.start, one.to));
  auto* dragon = ammo && ammo->dragonFire ? one.shooter->Get<DragonModelView>() : nullptr;
  const auto mouth = dragon ? dragon->Breathe(one.to) : std::nullopt;
  if (mouth) one.arc *= 0.3f;
  if (count == kBroadside) one.density = 0.55f;  // their trails lie over each other
  if (ammo) {
    if (ammo->overrideArcHeight) one.arc = ammo->arcHeightOverride;
    one.size = std::max(ammo->projectileScale, 0.01f);
    if (ammo->bombShell != BombShellStyle::None) one.size *= kBombs;
    if (!ShotLook::IsPainted(*ammo)) {
      one.film = FilmOf(ammo->projectileFrames, ammo->projectileAnimFps);
      if (one.film.frames.empty() && !ammo->icon.empty()) one.film = FilmOf({ammo->icon}, 1);
    }
    if (ammo->useFixedVariantPerShot) variants = one.film.frames;
    if (ShotLook::IsBall(*ammo)) one.tint = OnIron(ammo->cannonballTint);
    one.hit = FilmOf(ammo->hitEffectFrames, ammo->hitEffectFps);
    one.hit.scale = std::max(ammo->hitEffectScale, 0.01f);
  }
  for (int i = 0; i < count; ++i) {
    const float along = random.Range(-0.9f, 0.9f);
    one.look = &ShotLook::Of(ammo, first + i);
    one.from = aside * along + ahead * 0.5f;
    one.hits = i != missing;
    one.aside = one.hits ? random.InUnitDisc() * 0.6f : aside * (along < 0 ? -1.5f : 1.5f) - ahead * 0.4f;
    one.age = kStagger * static_cast<float>(-i);
    one.flight = flight * random.Range(0.95f, 1.05f);
    one.bow = random.Range(-0.3f, 0.3f);
    one.turn = random.Range(0, kFrames);
    if (mouth) {
      one.from = mouth->water - one.start;
      one.muzzle = mouth->height;
    }
    if (!variants.empty()) one.film.frames = {variants[static_cast<size_t>(i) % variants.size()]};
    flying_.push_back(one);
    if (!mouth)
      particles_->Emit(
          kGunSmoke, one.start + one.from, 1,
          {.delay = -one.age, .height = one.muzzle, .angle = std::atan2(ahead.y * IsoView::K, ahead.x)});
    // The first one stands for the volley.
    one.hit = {};
    one.share = one.look->furtherShots;
  }
}

// ---- On its way

ProjectileVisuals::Spot ProjectileVisuals::SpotOf(const Projectile& one, float age) {
  float share = Clamp01(age / one.flight);
  if (one.isMissile) share += (share * share * share - share) * 0.55f;
  const Vec2 shooter = one.shooter ? PlaceOf(*one.shooter) : one.start;
  const Vec2 muzzle = shooter + (one.start - shooter) * share + one.from;
  const Vec2 way = one.to + one.aside - muzzle;
  const float hump = std::sin(share * std::numbers::pi_v<float>);
  return {muzzle + way * share + Vec2{-way.y, way.x}.Normalized() * (hump * one.bow),
          std::lerp(one.muzzle, one.hits ? one.hull : 0, share) + hump * one.arc};
}

void ProjectileVisuals::OnAfterFrame() {
  const Clock& clock = Clock::Current();
  const float step = clock.FrameStep();
  for (Projectile& one : flying_) {
    one.age += step;
    if (one.target) one.to = PlaceOf(*one.target);
    if (one.age <= 0) continue;
    const Spot before = SpotOf(one, one.age - std::min(step, one.age)), now = SpotOf(one, one.age);
    const float size = kEnlarged * std::max(one.size, kLeastFire);
    const bool isOwn = !one.smoke.empty();
    for (const auto& [kind, rate] : isOwn ? std::span<const ShotLook::Trail>(one.smoke) : one.look->trail)
      particles_->Leave(kind, {rate.second * one.density, rate.unit * one.density}, before.water, now.water,
                        step, {.delay = isOwn ? kSmokeLag : 0, .height = now.height, .scale = size});
    if (one.age >= one.flight) Land(one);
  }
  std::erase_if(flying_, [](const Projectile& one) { return one.age >= one.flight; });

  std::erase_if(swirls_, [&](const Swirl& swirl) { return !swirl.target || clock.GameTime() >= swirl.end; });
  for (const Swirl& swirl : swirls_) FireFx::Swirl(*particles_, *swirl.target, clock.GameTime(), step);
}

void ProjectileVisuals::Land(const Projectile& one) {
  const Vec2 place = one.to + one.aside;
  if (!one.hits) return particles_->Emit(kSplash, place, 1);
  const float size = kEnlarged * std::max(one.size, kLeastFire);
  for (const auto& [kind, count, delay] : one.look->landing)
    particles_->Emit(kind, place, count * one.share, {.delay = delay, .scale = size});
  if (!one.hit.frames.empty()) {
    Object& shown = FlipBook::PlayOnce(scene(), one.hit.frames, place + Vec2{0, one.hull}, sortingOrder + 1,
                                       one.hit.framesPerSecond)
                        .object();
    shown.SetLocalScale({one.hit.scale, one.hit.scale});
    if (one.target) shown.SetParent(one.target.Get(), Object::Keep::WorldPlace);  // which sails on
  }
  if (one.swirl > 0 && one.target) swirls_.push_back({one.target, Clock::Current().GameTime() + one.swirl});
}

// ---- Picture

std::string ProjectileVisuals::Describe() const {
  return Format("{0} in the air", flying_.size());
}

void ProjectileVisuals::Draw(WorldPainter& painter) const {
  DrawLights(painter);
  DrawShells(painter);
  DrawFilms(painter);
}

namespace {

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
    if (one.age < 0 || !one.film.frames.empty()) continue;
    const Spot spot = SpotOf(one, one.age);
    const Vec2 at = painter.WorldToPixels(spot.water) + Vec2{0, spot.height * painter.PixelsPerUnit().x};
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
    const auto row = one.look->shell ? rows_.find(one.look->shell) : rows_.end();
    if (one.age < 0 || row == rows_.end() || !one.film.frames.empty()) continue;
    const auto onScreen = [&](const Spot& spot) {
      return painter.WorldToPixels(spot.water) + Vec2{0, spot.height * painter.PixelsPerUnit().x};
    };
    const Spot spot = SpotOf(one, one.age);
    float frame = one.turn + one.age * kTurnsPerSecond * kFrames;
    if (one.look->pointsAhead) {
      const Vec2 way = onScreen(SpotOf(one, one.age + 0.03f)) - onScreen(SpotOf(one, one.age - 0.03f));
      frame = std::atan2(way.y, way.x) / (2 * std::numbers::pi_v<float>)*kFrames + kFrames + 0.5f;
    }
    const Sprite& picture = *shells_[row->second + static_cast<size_t>(frame) % kFrames];
    const float size = kBall * one.size * picture.Size().x;
    AddPicture(painter, picture, painter.WorldToPixels(spot.water), size * 0.8f, {0, 0, 0, 0.25f});
    AddPicture(painter, picture, onScreen(spot), size * (1 + 0.1f * (spot.height - kMuzzle)), one.tint);
  }
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, shells_.front()->texture, {}, {}, "shells");
  painter.list.AddQuads(painter.corners);
}

// Most point along their way.
void ProjectileVisuals::DrawFilms(WorldPainter& painter) const {
  const float unit = painter.PixelsPerUnit().x;
  for (const Projectile& one : flying_) {
    if (one.age < 0 || one.film.frames.empty()) continue;
    const auto frame = static_cast<size_t>(one.age * one.film.framesPerSecond) % one.film.frames.size();
    const Sprite& picture = *one.film.frames[frame];
    const auto onScreen = [&](float age) {
      const Spot spot = SpotOf(one, age);
      return painter.WorldToPixels(spot.water) + Vec2{0, spot.height * unit};
    };
    const Vec2 at = onScreen(one.age), way = onScreen(one.age + 0.03f) - onScreen(one.age - 0.03f);
    const Vec2 right = (one.film.pointsAhead ? way.Normalized() : Vec2{1, 0}) *
                       (picture.Size().x * one.size * one.film.scale * unit / 2);
    const Vec2 up = Vec2{-right.y, right.x} * (picture.Size().y / picture.Size().x);
    const Rect texture = picture.TextureArea();
    const DrawVertex corners[] = {{at - right - up, texture.min, one.film.color},
                                  {at + right - up, {texture.max.x, texture.min.y}, one.film.color},
                                  {at + right + up, texture.max, one.film.color},
                                  {at - right + up, {texture.min.x, texture.max.y}, one.film.color}};
    painter.list.Begin(painter.order, picture.texture, {}, {}, picture.name);
    painter.list.AddQuads(corners);
  }
}
