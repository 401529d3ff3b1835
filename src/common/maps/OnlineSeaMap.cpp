/*
 * Converts between world places and chart coordinates, a column number and a two-letter row, and
 * holds the program's one active sea. Everything is derived from MapBounds, a box centred on the
 * object and sized by its cells, so moving the object moves the whole chart. Columns count up with
 * x, but rows count down from the top, which is why the row methods pass the y limits in reverse.
 */
#include "common/maps/OnlineSeaMap.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapRulesOnline.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"

namespace {

const ProgramLocal<Ref<OnlineSeaMap>> activeMap;

// The cell, of `count`, that a place lies in; 0 on an axis without extent.
int32_t CellAt(float place, float first, float last, int32_t count) {
  // Works with first above last too: from 100 down to 0 in 10 cells, place 75 gives 0.25 and cell
  // 2. The far edge gives 10 and is clamped to 9.
  const float t = first == last ? 0 : Clamp01((place - first) / (last - first));
  return std::clamp(ToWhole(std::floor(t * static_cast<float>(count))), 0, count - 1);
}

}  // namespace

OnlineSeaMap* OnlineSeaMap::Instance() {
  return activeMap->Get();
}

void OnlineSeaMap::SetActiveInstance(OnlineSeaMap& map) {
  *activeMap = map;
}

void OnlineSeaMap::OnCreate() {
  // The first sea created stands in until another is set.
  if (!Instance()) SetActiveInstance(*this);
}

Rect OnlineSeaMap::MapBounds() const {
  return Rect::FromCenter(object().position().Flat(), {cellWidth * static_cast<float>(GetColumnCount()),
                                                       cellHeight * static_cast<float>(GetRowCount())});
}

void OnlineSeaMap::PositionSelf() {
  const MapGridLayout* grid = MapGridLayout::Instance();
  if (!grid || MapRulesOnline::IsSpecialMap(mapNumber, mapLayer)) return;
  // The grid gives a corner, but the object's position is the centre, hence half the size. Special
  // maps stay where they are.
  object().SetPosition(grid->GetMapOrigin(mapNumber, mapLayer) + MapBounds().Size() * 0.5f);
}

int32_t OnlineSeaMap::GetColumnFromWorldX(float x) const {
  const Rect bounds = MapBounds();
  return minColumn + CellAt(x, bounds.min.x, bounds.max.x, GetColumnCount());
}

std::string OnlineSeaMap::GetRowFromWorldY(float y) const {
  const Rect bounds = MapBounds();
  return IndexToRow(RowToIndex(minRow) + CellAt(y, bounds.max.y, bounds.min.y, GetRowCount()));
}

std::string OnlineSeaMap::GetCoordText(Vec2 point) const {
  return Format("{0}/{1}", GetColumnFromWorldX(point.x), GetRowFromWorldY(point.y));
}

float OnlineSeaMap::GetWorldXForColumn(int32_t column) const {
  const Rect bounds = MapBounds();
  // Gives the edge where the column begins, not its middle; columns outside the map end up on its
  // border.
  const float part = static_cast<float>(column - minColumn) / static_cast<float>(GetColumnCount());
  return Lerp(bounds.min.x, bounds.max.x, Clamp01(part));
}

float OnlineSeaMap::GetWorldYForRowIndex(int32_t rowIndex) const {
  const Rect bounds = MapBounds();
  const float part = static_cast<float>(rowIndex - RowToIndex(minRow)) / static_cast<float>(GetRowCount());
  return Lerp(bounds.max.y, bounds.min.y, Clamp01(part));
}

int32_t OnlineSeaMap::RowToIndex(std::string_view row) {
  // Too short a row counts as "AA". "BE" gives 1 * 26 + 4 = 30, and characters after the second
  // are ignored.
  if (row.size() < 2) return 0;
  const auto letter = [](char c) {
    const int upper = c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c;
    return std::clamp<int>(upper, 'A', 'Z') - 'A';
  };
  return letter(row[0]) * 26 + letter(row[1]);
}

std::string OnlineSeaMap::IndexToRow(int32_t index) {
  // Undoes RowToIndex for 0 to 675, "AA" to "ZZ"; the index has to be in that range.
  return {static_cast<char>('A' + index / 26), static_cast<char>('A' + index % 26)};
}
