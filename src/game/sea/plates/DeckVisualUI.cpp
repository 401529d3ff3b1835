#include "game/sea/plates/DeckVisualUI.h"

#include <algorithm>

#include "engine/Object.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/sea/ships/ShipFxSprites.h"
#include "render/SpriteShape.h"

namespace {

// In units.
constexpr float kPitch = 0.21f, kStud = 0.15f, kRim = 0.21f;
constexpr Color kGold = {1, 0.6f, 0, 1}, kElite = {0.15f, 0.65f, 1, 1}, kInk = {0.02f, 0.04f, 0.08f, 0.9f};

}  // namespace

void DeckVisualUI::OnCreate() {
  decks_ = object().GetUpwards<PlayerDeckOnline>();
}

Rect DeckVisualUI::Bounds() const {
  return PlacementOf(object()).Around(Rect::FromCenter({}, {kPitch * PlayerDeckOnline::MaxDeckCount, kRim}));
}

void DeckVisualUI::Draw(WorldPainter& painter) const {
  if (!decks_) return;
  const int64_t elite = decks_->eliteDeckCount,
                count = std::min<int64_t>(elite + decks_->ownedDeckCount, PlayerDeckOnline::MaxDeckCount);
  if (count < 1 || !painter.Sees(painter.toPixels.Around(Rect::FromCenter({}, {kPitch * 8, kRim})))) return;
  const SpritePtr stud = ShipFxSprites::BarFill();
  painter.corners.clear();
  for (int64_t i = 0; i < count; ++i) {
    const Vec2 place = {kPitch * (static_cast<float>(i) - static_cast<float>(count - 1) / 2), 0};
    const auto add = [&](float size, Color color) {
      const float pixelSize = size / stud->area.Height();
      AddSprite(painter.corners, *stud,
                {SpriteMode::Sliced, Rect::FromCenter(place, {size, size}), pixelSize}, color,
                painter.toPixels);
    };
    add(kRim, kInk);
    add(kStud, i < elite ? kElite : kGold);
  }
  painter.list.Begin(painter.order, stud->texture, {}, {}, "decks");
  painter.list.AddQuads(painter.corners);
}
