#include "game/travel/view/WorldMapRestyle.h"

#include "base/Format.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapRulesOnline.h"
#include "common/windows/HudElements.h"
#include "common/windows/UiKit.h"

namespace {

constexpr Color kGold = {0.98f, 0.84f, 0.5f, 1};
// Bright, because they light up the kit's dark cards until these look like water.
constexpr Color kCellSea = {0.95f, 1.75f, 1.7f, 1}, kCellSeaDeep = {0.8f, 1.5f, 1.5f, 1},
                kCellSafe = {0.8f, 2.4f, 1.75f, 1};

// The edges between the columns, and those between the rows from the bottom up.
constexpr float kColX[] = {52, 246, 442, 640, 833};
constexpr float kRowY[] = {1715, 1495, 1213, 937, 673, 412, 135};

Rect Cells(int fromRow, int toRow, int fromColumn, int toColumn) {
  const auto corner = [](int row, int column) {
    return Vec2{(kColX[column] - kColX[0]) / (kColX[4] - kColX[0]),
                (kRowY[row] - kRowY[0]) / (kRowY[6] - kRowY[0])};
  };
  return {corner(fromRow, fromColumn), corner(toRow + 1, toColumn + 1)};
}

void AddWaterOfWar(UiRect& grid) {
  UiRect& area = WorldMapRestyle::Place(UiRect::Add(grid, "WM_PvP"), Cells(1, 3, 0, 3));
  for (const float turn : {38.0f, -38.0f}) {
    UiImage& blade = HudUi::Img("Blade", area, "Combat/soft_circle", {1, 0.85f, 0.6f, 0.1f});
    blade.rect().sizeDelta = {16, 300};
    blade.object().SetLocalRotation(turn);
  }
  UiLabel& text =
      HudUi::Txt("PvP", area, "PvP", 84, {1, 0.86f, 0.6f, 0.11f}, {TextSide::Center, TextHeight::Glyphs});
  text.style.font = Fonts::Load(Fonts::kTitles);
  text.rect().Stretch();
}

}  // namespace

Rect WorldMapRestyle::Cell(int row, int column) {
  return Cells(row, row, column, column);
}

UiRect& WorldMapRestyle::Place(UiRect& rect, const Rect& part, float inset) {
  rect.anchorMin = part.min;
  rect.anchorMax = part.max;
  rect.SetOffsets({inset, inset}, {-inset, -inset});
  return rect;
}

void WorldMapRestyle::Apply(UiRect& mapPanel) {
  UiRect& grid = UiRect::Add(mapPanel, "WM_Grid").Stretch();
  UiKit::Img("Well", grid, "well").rect().Stretch(-3, -3, -3, -3);
  for (int row = 0; row < kRows; ++row) {
    for (int column = 0; column < kColumns; ++column) {
      UiImage& cell = UiKit::Img(Format("Cell_{0}_{1}", row, column), grid, "card");
      cell.color = row == 0 ? kCellSafe : (row + column) % 2 == 1 ? kCellSeaDeep : kCellSea;
      Place(cell.rect(), Cell(row, column), 1.5f);
    }
  }
  AddWaterOfWar(grid);
  for (int map = 1; map <= MapRulesOnline::SeaMapLast; ++map) {
    for (int layer = 1; layer <= MapRulesOnline::SeaMapLayers; ++layer) {
      const MapGridLayout::GridCell at = MapGridLayout::MapToGrid(map, layer);
      UiLabel& label =
          UiKit::Txt(Format("Label_{0}_{1}", map, layer), grid, Format("{0}/{1}", map, layer), 21,
                     at.row == 0 ? Color{0.8f, 1, 0.86f, 1} : kGold, {TextSide::Center, TextHeight::Glyphs});
      label.style.bold = true;
      label.outlineWidth = 1.5f;
      label.outline = Color::Hex(0x030914);
      Place(label.rect(), Cell(at.row, at.col));
    }
  }
}
