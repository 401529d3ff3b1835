/*
 * Answers for whichever sea OnlineSeaMap holds as the active one, asked anew at each call, with
 * fixed answers while there is none.
 */
#include "common/maps/OnlineMapBounds.h"

#include "base/Format.h"
#include "common/maps/OnlineSeaMap.h"

Rect OnlineMapBounds::Bounds() {
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  return sea ? sea->MapBounds() : Rect::FromCenter({}, {100, 100});
}

std::string OnlineMapBounds::GetCoordinateText(Vec2 point) {
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  if (!sea) return "--/--";
  return Format("{0:D2}/{1}", sea->GetColumnFromWorldX(point.x), sea->GetRowFromWorldY(point.y));
}
