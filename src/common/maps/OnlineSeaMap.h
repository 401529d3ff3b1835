// One map's stretch of sea, with its coordinates: numbered columns from the left, lettered rows from the top.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Vector.h"
#include "engine/Component.h"

class OnlineSeaMap : public Component {
 public:
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
  int32_t minColumn = 1, maxColumn = 60;
  std::string minRow = "AA", maxRow = "CI";
  float cellWidth = 2.2f, cellHeight = 2.2f;

  // The sea of the local player's map; on a dedicated server the first one made.
  static OnlineSeaMap* Instance();
  static void SetActiveInstance(OnlineSeaMap& map);

  Rect MapBounds() const;
  // Puts a sea map into its cell of the grid.
  void PositionSelf();
  Vec2 ClampWorldPoint(Vec2 point) const { return MapBounds().Clamp(point); }

  int32_t GetColumnCount() const { return maxColumn - minColumn + 1; }
  int32_t GetRowCount() const { return RowToIndex(maxRow) - RowToIndex(minRow) + 1; }
  // "12/BE"
  std::string GetCoordText(Vec2 point) const;
  int32_t GetColumnFromWorldX(float x) const;
  std::string GetRowFromWorldY(float y) const;
  float GetWorldXForColumn(int32_t column) const;      // its left edge
  float GetWorldYForRowIndex(int32_t rowIndex) const;  // its top edge

  // "AA" is 0, "AB" 1, "BA" 26.
  static int32_t RowToIndex(std::string_view row);
  static std::string IndexToRow(int32_t index);

  void OnCreate() override;
  void OnStart() override { PositionSelf(); }
};
