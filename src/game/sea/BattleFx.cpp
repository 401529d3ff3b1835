#include "game/sea/BattleFx.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/Sounds.h"
#include "game/hud/SlotIcon.h"
#include "game/sea/ShipFxSprites.h"
#include "net/Network.h"
#include "render/WorldText.h"

namespace {

constexpr int kOrder = 60;            // over ships, under their names
constexpr float kFarthestHeard = 40;  // units
constexpr float kGravity = 9;
constexpr int kBalls = 4;            // of a volley; more would only be a cloud
constexpr float kBallDelay = 0.07f;  // between two of them
constexpr float kPopupSeconds = 1;

Vec2 PlaceOf(const Component& part) {
  return part.object().position().Flat();
}

float ArcHeight(Vec2 from, Vec2 to) {
  return std::clamp(Distance(from, to) * 0.22f, 0.6f, 3.5f);
}

}  // namespace

void BattleFx::OnCreate() {
  sortingOrder = kOrder;
  const char* names[kLooks] = {"",
                               "ShipFx/FireAdditive",
                               "ShipFx/EmberAdditive",
                               "ShipFx/Smoke",
                               "Effects/splash",
                               "Effects/explosion"};
  pictures_[0] = {ShipFxSprites::Ball()};
  for (size_t i = 1; i < kLooks; ++i) {
    if (!Sprites::Exists(names[i])) continue;
    pictures_[i] = Sprites::LoadCells(names[i]);
    if (pictures_[i].empty()) pictures_[i] = {Sprites::Load(names[i])};
  }
  Combatant::ShotSeen().Subscribe(
      *this, [this](Combatant& shooter, const Combatant::Shot& shot) { ShowShot(shooter, shot); });
  Combatant::ImpactSeen().Subscribe(
      *this, [this](Combatant&, const Combatant::Impact& impact) { ShowImpact(impact); });
  Combatant::HitSeen().Subscribe(*this, [this](Combatant& ship) { BurstOfFire(PlaceOf(ship), 6, 0.7f); });
  Combatant::ExplosionSeen().Subscribe(*this, [this](Combatant& ship) { Explode(ship); });
}

// ---- What the server tells

void BattleFx::ShowShot(const Combatant& shooter, const Combatant::Shot& shot) {
  const NetworkIdentity* target = shot.target.Get();
  const Vec2 from = PlaceOf(shooter), to = target ? PlaceOf(*target) : shot.targetPlace;
  Random& random = Random::Current();
  for (int i = 0; i < kBalls; ++i) {
    const float delay = kBallDelay * static_cast<float>(i);
    const Vec2 muzzle = from + random.InUnitDisc() * 0.5f;
    shells_.push_back({.from = muzzle,
                       .to = to,
                       .aim = target ? &target->object() : nullptr,
                       .off = random.InUnitDisc() * 0.7f,
                       .age = -delay,
                       .flight = std::max(0.2f, shot.flightSeconds - delay)});
    const Vec2 ahead = (to - from).Normalized();
    Add(Look::Fire, muzzle + ahead * 0.5f,
        {.speed = ahead * 1.5f,
         .height = 0.35f,
         .age = -delay,
         .life = 0.18f,
         .size = 0.7f,
         .color = {1, 0.8f, 0.45f, 1}});
    Add(Look::Smoke, muzzle + ahead * 0.6f,
        {.speed = ahead * 0.8f,
         .height = 0.4f,
         .rise = 0.5f,
         .age = -delay,
         .life = 1.1f,
         .size = 0.5f,
         .growth = 1.1f,
         .color = {0.95f, 0.95f, 0.95f, 0.6f}});
  }
  Play(shot.isBroadside ? "SFX/cannon_large" : "SFX/cannon_medium", from, random.Range(0.92f, 1.08f));
}

void BattleFx::ShowImpact(const Combatant::Impact& impact) {
  if (impact.damage > 0) {
    BurstOfFire(impact.place, impact.critical ? 9 : 5, impact.critical ? 0.9f : 0.6f);
    Play("SFX/impact_wood", impact.place, Random::Current().Range(0.9f, 1.1f));
  }
  DamagePopup::Spawn(scene(), impact.place, impact);
}

void BattleFx::BurstOfFire(Vec2 place, int count, float size) {
  Random& random = Random::Current();
  for (int i = 0; i < count; ++i) {
    const Vec2 spot = place + random.InUnitDisc() * 0.6f;
    Add(Look::Fire, spot,
        {.height = 0.3f,
         .rise = 0.8f,
         .life = random.Range(0.25f, 0.5f),
         .size = size,
         .growth = 0.5f,
         .color = {1, 0.7f, 0.35f, 0.9f}});
    Add(Look::Ember, spot,
        {.speed = random.InUnitDisc() * 2.5f,
         .height = 0.4f,
         .rise = random.Range(2, 4),
         .life = random.Range(0.4f, 0.8f),
         .size = 0.22f,
         .color = {1, 0.85f, 0.5f, 1}});
    Add(Look::Smoke, spot,
        {.speed = random.InUnitDisc() * 0.3f,
         .height = 0.5f,
         .rise = 0.7f,
         .age = -0.1f,
         .life = random.Range(0.8f, 1.4f),
         .size = size,
         .growth = 1,
         .color = {0.35f, 0.33f, 0.32f, 0.55f}});
  }
}

void BattleFx::Explode(const Combatant& ship) {
  const Vec2 place = PlaceOf(ship);
  Add(Look::Explosion, place, {.life = 0.9f, .size = 4.5f, .color = {1, 1, 1, 1}});
  BurstOfFire(place, 14, 1.1f);
  Play("SFX/explosion", place);
}

void BattleFx::Splash(Vec2 place) {
  Add(Look::Splash, place, {.life = 0.55f, .size = 1.3f, .color = {1, 1, 1, 0.9f}});
}

void BattleFx::Add(Look look, Vec2 place, Puff puff) {
  puff.look = look;
  puff.place = place;
  if (!pictures_[static_cast<size_t>(look)].empty()) puffs_.push_back(puff);
}

void BattleFx::Play(const char* clip, Vec2 place, float pitch) {
  const NetworkIdentity* own = Network::Current().localPlayer();
  const float away = own ? Distance(PlaceOf(*own), place) : 0;
  const float volume = UIAudioManager::EffectsVolume() * std::max(0.0f, 1 - away / kFarthestHeard);
  if (volume > 0.01f) Sounds::Current().Play(clip, volume, pitch);
}

// ---- Each frame

void BattleFx::OnAfterFrame() {
  const float step = Clock::Current().FrameStep();
  for (Shell& shell : shells_) {
    shell.age += step;
    if (shell.aim) shell.to = shell.aim->position().Flat() + shell.off;
    if (shell.age >= shell.flight) Splash(shell.to);
  }
  std::erase_if(shells_, [](const Shell& shell) { return shell.age >= shell.flight; });
  for (Puff& puff : puffs_) {
    puff.age += step;
    if (puff.age < 0) continue;
    puff.place += puff.speed * step;
    puff.height += puff.rise * step;
    if (puff.look == Look::Ember) puff.rise -= kGravity * step;
    puff.size += puff.growth * step;
  }
  std::erase_if(puffs_, [](const Puff& puff) { return puff.age >= puff.life || puff.height < 0; });
}

Rect BattleFx::Bounds() const {
  return {{-10'000, -10'000}, {10'000, 10'000}};  // each part looks for itself whether it is seen
}

std::string BattleFx::Describe() const {
  return Format("{0} shells, {1} puffs", shells_.size(), puffs_.size());
}

void BattleFx::Draw(WorldPainter& painter) const {
  const Vec2 unit = painter.PixelsPerUnit();
  const auto quad = [&](const Sprite& picture, Vec2 at, float size, Color color) {
    const Vec2 half = Vec2{size, size * picture.Size().y / picture.Size().x} * (unit.x / 2);
    const Rect texture = picture.TextureArea();
    if (!painter.Sees({at - half, at + half})) return;
    painter.corners.insert(painter.corners.end(),
                           {{at - half, texture.min, color},
                            {at + Vec2{half.x, -half.y}, {texture.max.x, texture.min.y}, color},
                            {at + half, texture.max, color},
                            {at + Vec2{-half.x, half.y}, {texture.min.x, texture.max.y}, color}});
  };
  const auto flush = [&](const SpritePtr& picture, Material::Kind kind, std::string_view label) {
    if (painter.corners.empty()) return;
    painter.list.Begin(painter.order, picture->texture, {.kind = kind}, {}, label);
    painter.list.AddQuads(painter.corners);
    painter.corners.clear();
  };
  for (const Look look : {Look::Smoke, Look::Splash, Look::Explosion, Look::Fire, Look::Ember}) {
    const auto& cells = pictures_[static_cast<size_t>(look)];
    if (cells.empty()) continue;
    const bool fades = cells.size() == 1;
    painter.corners.clear();
    for (const Puff& puff : puffs_) {
      if (puff.look != look || puff.age < 0) continue;
      const float share = puff.age / puff.life;
      const auto cell =
          std::min(cells.size() - 1, static_cast<size_t>(share * static_cast<float>(cells.size())));
      Color color = puff.color;
      if (fades) color.a *= 1 - share * share;
      quad(*cells[cell], painter.WorldToPixels(puff.place) + Vec2{0, puff.height * unit.x}, puff.size, color);
    }
    const bool glows = look == Look::Fire || look == Look::Ember;
    flush(cells.front(), glows ? Material::Kind::Brighten : Material::Kind::Picture, "battle");
  }
  // Balls last: whoever is shot at wants to see them.
  const auto& ball = pictures_[static_cast<size_t>(Look::Ball)];
  if (ball.empty()) return;
  for (const Shell& shell : shells_) {
    if (shell.age < 0) continue;
    const float share = shell.age / shell.flight;
    const Vec2 water = painter.WorldToPixels(shell.At(share));
    const float height = 4 * share * (1 - share) * ArcHeight(shell.from, shell.to) + 0.3f;
    quad(*ball.front(), water, 0.24f, {0, 0.05f, 0.1f, 0.35f});
    quad(*ball.front(), water + Vec2{0, height * unit.x}, 0.3f, {1, 1, 1, 1});
  }
  flush(ball.front(), Material::Kind::Picture, "shells");
}

// ---- Numbers

DamagePopup& DamagePopup::Add(Scene& scene, Vec2 place, std::string text, Color color, float size) {
  Object& object = scene.Add("DamagePopup");
  object.SetPosition(place);
  auto& words = object.Add<WorldText>();
  words.text = std::move(text);
  words.sortingOrder = 120;
  words.style.size = size;
  words.style.bold = true;
  words.paint.color = Mix(color, {1, 1, 1, 1}, 0.45f);
  words.paint.lowerColor = color;
  words.paint.outline = {0.08f, 0.02f, 0.01f, 1};
  words.paint.outlineWidth = size * 0.09f;
  auto& popup = object.Add<DamagePopup>();
  popup.text_ = &words;
  popup.start_ = place;
  popup.drift_ = Random::Current().Range(-0.18f, 0.18f);
  popup.OnFrame();
  return popup;
}

void DamagePopup::Spawn(Scene& scene, Vec2 place, const Combatant::Impact& impact) {
  constexpr Color kNormal = {1, 0.32f, 0.22f, 1}, kPowder = {1, 0.45f, 0, 1}, kShield = {0.2f, 1, 1, 1};
  const bool isPowder = impact.powder && (impact.critical || !impact.shield);
  const Color color = isPowder ? kPowder : impact.shield ? kShield : kNormal;
  DamagePopup& popup = Add(scene, place + Vec2{0, impact.critical ? 0.8f : 0.6f},
                           SlotIcon::Grouped(impact.damage), color, impact.critical ? 1.05f : 0.65f);
  if (!impact.critical) return;
  constexpr float kAngle = 35 * 3.14159265f / 180;
  popup.way_ = {Random::Current().Chance(0.5f) ? std::sin(kAngle) : -std::sin(kAngle), std::cos(kAngle)};
}

void DamagePopup::OnFrame() {
  constexpr float kRise = 1.5f, kPopSeconds = 0.16f;
  age_ += Clock::Current().FrameStep();
  if (age_ >= kPopupSeconds) return object().Destroy();
  const float share = age_ / kPopupSeconds, eased = 1 - std::pow(1 - share, 3.0f);
  const float q = Clamp01(age_ / kPopSeconds) - 1;
  const float scale = std::max(0.01f, 1 + 2.70158f * q * q * q + 1.70158f * q * q);
  object().SetLocalScale({scale, scale});
  object().SetPosition(start_ + way_ * (eased * kRise) + Vec2{eased * drift_, 0});
  text_->opacity = share < 0.6f ? 1 : 1 - (share - 0.6f) / 0.4f;
}
