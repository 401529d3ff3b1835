#include "game/hud/SeaMapCoordinateOverlay.h"

#include <algorithm>

#include "common/maps/OnlineSeaMap.h"
#include "common/windows/HudElements.h"
#include "game/hud/HudLayout.h"
#include "render/Camera.h"

namespace {

constexpr float kThickness = 24, kEdgeMargin = 10;

}  // namespace

SeaMapCoordinateOverlay& SeaMapCoordinateOverlay::AddTo(UiRect& hud) {
  UiRect& whole = UiRect::Add(hud, "SeaMapCoordinateOverlay").Stretch();
  auto& overlay = whole.object().Add<SeaMapCoordinateOverlay>();
  UiRect& top = UiRect::Add(whole, "Columns");
  top.anchorMin = {0, 1};
  top.anchorMax = {1, 1};
  top.SetOffsets({30, -58 - kThickness}, {0, -58});
  UiRect& left = UiRect::Add(whole, "Rows");
  left.anchorMin = {0, 0};
  left.anchorMax = {0, 1};
  left.SetOffsets({4, 30}, {4 + kThickness, -90});
  overlay.columns_.rect = top;
  overlay.rows_.rect = left;
  return overlay;
}

void SeaMapCoordinateOverlay::OnAfterFrame() {
  const Camera* camera = Camera::Main();
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  if (!camera || !sea) return;
  const Rect seen = camera->SeenGround();

  std::vector<Line> columns;
  const int32_t lastColumn = sea->GetColumnFromWorldX(seen.max.x);
  for (int32_t column = sea->GetColumnFromWorldX(seen.min.x); column <= lastColumn; ++column) {
    columns.push_back({{sea->GetWorldXForColumn(column), seen.max.y}, std::to_string(column)});
  }
  Show(columns_, *camera, columns);

  std::vector<Line> rows;
  const int32_t lastRow = OnlineSeaMap::RowToIndex(sea->GetRowFromWorldY(seen.min.y));
  for (int32_t row = OnlineSeaMap::RowToIndex(sea->GetRowFromWorldY(seen.max.y)); row <= lastRow; ++row) {
    rows.push_back({{seen.min.x, sea->GetWorldYForRowIndex(row)}, OnlineSeaMap::IndexToRow(row)});
  }
  Show(rows_, *camera, rows);
}

void SeaMapCoordinateOverlay::Show(Strip& strip, const Camera& camera, const std::vector<Line>& lines) {
  const Rect area = strip.rect->Area(), view = camera.PixelView();
  const bool isUpright = area.Height() > area.Width();
  // Where the sea is smaller than the screen, the names move inwards with its edges. In its corner they leave
  // each other room.
  const Vec2 low = strip.rect->FromScreen(view.min), high = strip.rect->FromScreen(view.max);
  const float across = isUpright ? std::max(area.Center().x, low.x + kThickness / 2)
                                 : std::min(area.Center().y, high.y - kThickness / 2);
  const float first = isUpright ? std::max(area.min.y, low.y) : std::max(area.min.x, low.x + kThickness);
  const float last = isUpright ? std::min(area.max.y, high.y - kThickness) : std::min(area.max.x, high.x);
  const std::vector<Rect> taken = HudLayout::TakenAreas();
  size_t count = 0;
  for (const Line& line : lines) {
    Vec2 place = strip.rect->FromScreen(camera.ToScreen(line.place));
    (isUpright ? place.x : place.y) = across;
    const float along = isUpright ? place.y : place.x;
    const Vec2 pixel = strip.rect->ToScreen(place);
    const auto covers = [pixel](const Rect& panel) { return panel.Grown(kEdgeMargin).Contains(pixel); };
    if (along < first + kEdgeMargin || along > last - kEdgeMargin || std::ranges::any_of(taken, covers))
      continue;
    if (count == strip.labels.size()) {
      UiLabel& made =
          HudUi::Txt("Label", *strip.rect, "", 14, HudUi::TextColor, {TextSide::Center, TextHeight::Middle});
      made.rect().sizeDelta = {kThickness, kThickness};
      made.outlineWidth = 0.8f;
      made.outline = Color::Hex(0x050A16);
      strip.labels.emplace_back(made);
    }
    UiLabel& label = *strip.labels[count++];
    label.text = line.name;
    label.rect().SetLocalPosition(place);
    label.object().SetActive(true);
  }
  for (; count < strip.labels.size(); ++count) strip.labels[count]->object().SetActive(false);
}
