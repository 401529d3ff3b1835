/*
 * Each frame Measure decides which of three radii apply, and all else follows from them: captions,
 * hit point labels and the drawn rings. A radius of 0 means that a ring is not shown. The labels
 * hang on the other fighters rather than on this object, so they are kept in a list by target and
 * used again.
 */
#include "game/sea/ships/ScoutRangeRings.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/content/Catalogues.h"
#include "common/localization/LocalizationManager.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Scene.h"
#include "game/combat/CombatRange.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/ShipAttackPower.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/sea/IsoView.h"
#include "game/sea/plates/Nameplate.h"
#include "game/sea/plates/WorldHpBarFX.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/WorldText.h"

namespace {

// Knowledge with no more than this left already counts as over.
constexpr double kLeastSeconds = 0.05;
constexpr float kWidth = 0.09f;
constexpr int kSegments = 144;
constexpr int kTextOrder = 101;  // over names

}  // namespace

void ScoutRangeRings::AddTo(Object& ownShip) {
  ownShip.Build("ScoutRangeRings", [](Object& rings) {
    IsoView::MarkGround(&rings, false);
    rings.Add<ScoutRangeRings>();
  });
}

void ScoutRangeRings::OnCreate() {
  // Just under the ships, so that hulls cover the lines.
  sortingOrder = ShipSpriteController::kOrder - 1;
  // The ship must be the direct parent, as AddTo builds it; its components are read from there.
  ship_ = object().parent();
  for (Ring& ring : rings_) {
    ring.caption = &object().AddChild("RangeCaption").Add<WorldText>();
    ring.caption->sortingOrder = kTextOrder;
    ring.caption->style.size = 0.42f;
    ring.caption->paint.color = {1, 1, 1, 0.85f};
    ring.caption->paint.outline = {0.02f, 0.06f, 0.12f, 0.7f};
    ring.caption->paint.outlineWidth = 0.04f;
    ring.caption->SetEnabled(false);
  }
}

void ScoutRangeRings::OnAfterFrame() {
  // Comes first, because captions and labels use the radii of this frame. Without scouting ShowHp
  // gets 0 and hides all labels, even if an awaited target shows a ring.
  Measure();
  PlaceCaptions();
  ShowHp(IsScouting() ? std::max({CannonRadius(), HarpoonRadius(), BoardingRadius()}) : 0);
}

bool ScoutRangeRings::IsScouting() const {
  const double end = ship_->Get<PlayerItemInventoryOnline>()->scoutEndTime;
  return end - Clock::Current().NetworkTime() > kLeastSeconds;
}

void ScoutRangeRings::Measure() {
  // Cleared first, so a ring whose reason has ended disappears without further care.
  for (Ring& ring : rings_) ring.radius = 0;
  const bool isScouting = IsScouting();
  const Combatant* awaited = ship_->Get<PlayerTargeting>()->AwaitedTarget();
  const bool isMonster = awaited && awaited->kind() == Combatant::Kind::SeaMonster;
  // An awaited sea monster calls for the harpoon's ring, another target for the cannons'. Scouting
  // shows both, and the boarders' ring too.
  if (isScouting || (awaited && !isMonster)) rings_[0].radius = ShipAttackPower::Compute(*ship_).bestRange;
  const auto& harpoons = *ship_->Get<PlayerHarpoonOnline>();
  const HarpoonDefinition* harpoon = harpoons.Selected();
  // With no harpoon selected this ring stays away, even while scouting.
  if (harpoon && (isScouting || isMonster)) rings_[1].radius = harpoons.HarpoonRange(*harpoon);
  if (isScouting) rings_[2].radius = ContentOf<PlayerShipTemplate>().boardingRange;
}

void ScoutRangeRings::PlaceCaptions() {
  constexpr float kSails = 2.2f;
  const float scale = Nameplate::ScaleForView(), line = 0.5f * scale;
  const std::string texts[] = {LocalizationManager::L("SCOUT_RANGE_CANNON", "Top menzili"),
                               LocalizationManager::L("SCOUT_RANGE_HARPOON", "Zıpkın menzili"),
                               LocalizationManager::L("SCOUT_RANGE_BOARDING", "Ele geçirme menzili")};
  // On top of each ring, from the smallest on, clear of the ship and of the caption before.
  float free = kSails;
  std::array<size_t, 3> order = {0, 1, 2};
  // Sorts indices and not the rings, whose places in the array carry their meaning. Rings without
  // a radius come first and are skipped.
  std::ranges::sort(order, {}, [this](size_t ring) { return rings_[ring].radius; });
  for (const size_t i : order) {
    const auto& [radius, caption] = rings_[i];
    caption->SetEnabled(radius > 0);
    if (radius <= 0) continue;
    caption->text = texts[i];
    const float top = IsoView::WorldToScreenVec({0, radius * CombatRange::VerticalScale}).y;
    // At scale 1, rings whose tops lie at 1.5, 2 and 6 get captions at 2.2, 2.7 and 6.3: the first
    // is held clear of the sails, the second of the first caption, and the third has room of its
    // own.
    caption->object().SetLocalPosition({0, free = std::max(top + 0.3f * scale, free)});
    caption->object().SetLocalScale({scale, scale});
    free += line;
  }
}

// ---- Hit points

std::string ScoutRangeRings::FormatHp(int32_t hp) {
  const auto shortened = [hp](int32_t unit, int decimals, char letter) {
    const int32_t parts = decimals == 2 ? 100 : decimals == 1 ? 10 : 1;
    // Whole-number division cuts off instead of rounding. 15,987 with one decimal becomes 159
    // tenths, so 15.9K.
    const int32_t all = hp / (unit / parts);
    std::string text = std::to_string(all / parts);
    if (const int32_t rest = all % parts; rest > 0) {
      // Hundredths below ten need a zero in front: 1,050,000 has a rest of 5 and reads 1.05M.
      // Zeros at the end go, so 1,500,000 reads 1.5M.
      text += '.' + std::string(rest * 10 < parts ? "0" : "") + std::to_string(rest);
      while (text.back() == '0') text.pop_back();
    }
    return text + letter;
  };
  // Fewer decimals as the number grows keep the text short: 1.99M, 12.3M, 123M.
  if (hp >= 1'000'000) return shortened(1'000'000, hp > 99'999'999 ? 0 : hp > 9'999'999 ? 1 : 2, 'M');
  return hp >= 1000 ? shortened(1000, hp > 99'999 ? 0 : 1, 'K') : std::to_string(hp);
}

void ScoutRangeRings::ShowHp(float radius) {
  // Labels whose target or text is gone are dropped before the loop below touches the texts.
  std::erase_if(labels_, [](const Label& label) { return !label.target || !label.text; });
  // All go dark first and those within reach are lit again, so a target that leaves, sinks or
  // hides needs no handling of its own.
  for (const Label& label : labels_) label.text->SetEnabled(false);
  if (radius <= 0) return;
  for (Combatant* target : scene().All<Combatant>()) {
    const Object& object = target->object();
    // A target exactly at the radius still counts as within reach.
    if (&object == ship_ || target->currentHp < 1 || PlayerStealthOnline::IsHidden(object) ||
        CombatRange::Distance(ship_->position().Flat(), object.position().Flat()) > radius)
      continue;
    WorldText& text = LabelOf(*target);
    text.text = "HP: " + FormatHp(std::max(target->EffectiveRemainingHp(), 0));
    text.SetEnabled(true);
  }
}

WorldText& ScoutRangeRings::LabelOf(Combatant& target) {
  // A target's label is made once and then found here, so repeated frames do not pile up children.
  const auto known =
      std::ranges::find(labels_, &target, [](const Label& label) { return label.target.Get(); });
  if (known != labels_.end()) return *known->text;
  const auto* bar = target.object().GetBelow<WorldHpBarFX>();
  // Hung on the bar where there is one, so that it keeps its place beneath it; otherwise on the
  // fighter itself, a little lower.
  Object& label = (bar ? bar->object() : target.object()).AddChild("ScoutHp");
  label.SetLocalPosition({0, bar ? -0.36f : -0.6f});  // clear of the bar
  auto& text = label.Add<WorldText>();
  text.sortingOrder = kTextOrder;
  text.style.size = 0.4f;
  text.style.bold = true;
  text.paint.outline = {0, 0, 0, 0.8f};
  text.paint.outlineWidth = 0.05f;
  labels_.push_back({target, text});
  return text;
}

// ---- Rings

Rect ScoutRangeRings::Bounds() const {
  // Spans the largest radius on both axes; the vertical scale is applied only in DrawRing.
  const float radius = std::max({CannonRadius(), HarpoonRadius(), BoardingRadius()});
  return Rect::FromCenter(ship_->position().Flat(), Vec2{radius, radius} * 2);
}

void ScoutRangeRings::Draw(WorldPainter& painter) const {
  painter.corners.clear();
  // Taken by reference, since the address tells the cannons' solid ring from the two dashed ones.
  for (const Ring& ring : rings_)
    if (ring.radius > 0) DrawRing(painter, ring.radius, &ring != &rings_[0]);
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, nullptr, {}, {}, "scout's rings");
  painter.list.AddQuads(painter.corners);
}

void ScoutRangeRings::DrawRing(WorldPainter& painter, float radius, bool isDashed) const {
  constexpr Color kColor = {1, 1, 1, 0.7f};
  const Vec2 middle = ship_->position().Flat();
  // The line thickens with the plates' scale, so it stays visible from far away.
  const float half = kWidth / 2 * Nameplate::ScaleForView();
  const auto point = [&](int i, float away) {
    const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / kSegments;
    // Flattened as combat measures distance, so the drawn edge is the real limit of reach.
    const Vec2 out = {std::cos(angle), std::sin(angle) * CombatRange::VerticalScale};
    return DrawVertex{painter.WorldToPixels(middle + out * (radius + away)), {}, kColor};
  };
  // Each segment spans 2.5 degrees. Dashed rings leave out every second one, which makes 72
  // dashes.
  const int step = isDashed ? 2 : 1;
  // The last solid segment ends at point 144, a full turn, and so meets the first. The corners go
  // around the quad: inner, outer, then outer and inner of the next point.
  for (int i = 0; i < kSegments; i += step)
    painter.corners.insert(painter.corners.end(),
                           {point(i, -half), point(i, half), point(i + 1, half), point(i + 1, -half)});
}
