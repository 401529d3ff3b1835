/*
 * Finds a bonus map's place in the list by its map item, its piece item or its number, with one
 * linear search for all three. The first match wins, and −1 means none.
 */
#include "common/content/BonusMapDatabase.h"

namespace {
template <class Value>
int32_t IndexOf(const std::vector<BonusMapDatabase::MapDef>& maps, auto member, const Value& value) {
  for (size_t i = 0; i < maps.size(); ++i) {
    if (maps[i].*member == value) return static_cast<int32_t>(i);
  }
  return -1;
}
}  // namespace

int32_t BonusMapDatabase::IndexOfMapItem(std::string_view itemId) const {
  // Without this check, an empty id would match the first map whose own item id was left empty.
  return itemId.empty() ? -1 : IndexOf(maps, &MapDef::mapItemId, itemId);
}

int32_t BonusMapDatabase::IndexOfPieceItem(std::string_view itemId) const {
  return itemId.empty() ? -1 : IndexOf(maps, &MapDef::pieceItemId, itemId);
}

int32_t BonusMapDatabase::IndexOfMapNumber(int32_t mapNumber) const {
  return IndexOf(maps, &MapDef::mapNumber, mapNumber);
}
