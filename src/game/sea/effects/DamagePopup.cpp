#include "game/sea/effects/DamagePopup.h"

#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/plates/Nameplate.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

namespace {

constexpr int kPopupOrder = 120;  // over ships and their names
constexpr float kSeconds = 1, kSize = 0.65f, kCriticalScale = 1.6f;

}  // namespace

DamagePopup& DamagePopup::Add(Scene& scene, Vec2 place, std::string text, Color color, float size) {
  Object& object = scene.Add("DamagePopup");
  auto& words = object.Add<WorldText>();
  words.text = std::move(text);
  words.sortingOrder = kPopupOrder;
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

void DamagePopup::AddIcon(std::string_view picture, float side) {
  const float size = text_->style.size * 0.9f;
  auto& icon = object().AddChild("Icon").Add<SpriteRenderer>(Sprites::Load(picture), kPopupOrder);
  icon.size = Vec2{size, size};
  icon.object().SetLocalPosition({side * (text_->LocalBounds().Width() / 2 + size * 0.6f), 0});
}

void DamagePopup::Spawn(Scene& scene, const Combatant::Impact& impact) {
  constexpr Color kNormal = {1, 0.32f, 0.22f, 1}, kPowder = {1, 0.45f, 0, 1}, kShield = {0.2f, 1, 1, 1};
  const bool isPowder = impact.powder && (impact.critical || !impact.shield);
  const Color color = isPowder ? kPowder : impact.shield ? kShield : kNormal;
  DamagePopup& popup = Add(scene, impact.place + Vec2{0, impact.critical ? 0.8f : 0.6f},
                           Grouped(impact.damage), color, kSize * (impact.critical ? kCriticalScale : 1));
  if (impact.powder) popup.AddIcon("Icons/powder", -1);
  if (impact.shield) popup.AddIcon("Icons/shield", 1);
  if (!impact.critical) return;
  constexpr float kAngle = 35 * 3.14159265f / 180;
  popup.isCritical_ = true;
  popup.way_ = {Random::Current().Chance(0.5f) ? std::sin(kAngle) : -std::sin(kAngle), std::cos(kAngle)};
}

void DamagePopup::SpawnHeal(Scene& scene, Vec2 place, int32_t amount) {
  constexpr Color kGreen = {40 / 255.0f, 210 / 255.0f, 60 / 255.0f, 1};
  Add(scene, place + Vec2{0, 0.6f}, "+" + Grouped(amount), kGreen, kSize);
}

void DamagePopup::OnFrame() {
  constexpr float kRise = 1.5f, kPopSeconds = 0.16f, kShakeSeconds = 0.25f;
  age_ += Clock::Current().FrameStep();
  if (age_ >= kSeconds) return object().Destroy();
  const float share = age_ / kSeconds, eased = 1 - std::pow(1 - share, 3.0f);
  const float q = Clamp01(age_ / kPopSeconds) - 1;
  const float scale =
      Nameplate::ScaleForView() * std::max(0.01f, 1 + 2.70158f * q * q * q + 1.70158f * q * q);
  object().SetLocalScale({scale, scale});
  Vec2 place = start_ + way_ * (eased * kRise) + Vec2{eased * drift_, 0};
  if (isCritical_ && age_ < kShakeSeconds)
    place += Random::Current().InUnitDisc() * (0.04f * (1 - age_ / kShakeSeconds));
  object().SetPosition(place);
  for (Drawable* part : object().GetAllBelow<Drawable>())
    part->opacity = share < 0.6f ? 1 : 1 - (share - 0.6f) / 0.4f;
}
