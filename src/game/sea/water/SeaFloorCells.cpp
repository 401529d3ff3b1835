#include "game/sea/water/SeaFloorCells.h"

#include "game/sea/water/SeaMapColors.h"
#include "game/sea/water/SeaWaterStyle.h"

void SeaFloorCells::FindSeas() {
  seas_.clear();
  for (SpriteRenderer* sea : SeaWaterStyle::FindSeaRenderers()) seas_.push_back({sea, {}});
}

void SeaFloorCells::Refresh() {
  std::erase_if(seas_, [](const Sea& sea) { return !sea.picture; });
  for (Sea& sea : seas_) sea.area = sea.picture->Bounds();
}

Rect SeaFloorCells::Bounds() const {
  if (seas_.empty()) return {};
  Rect all = seas_.front().area;
  for (const Sea& sea : seas_) all = all.Including(sea.area.min).Including(sea.area.max);
  return all;
}

std::optional<Color> SeaFloorCells::WaterAt(Vec2 place) const {
  for (const Sea& sea : seas_) {
    if (sea.area.Contains(place)) return SeaMapColors::AverageColor(sea.picture->sprite->texture);
  }
  return {};
}
