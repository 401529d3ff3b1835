#include "common/maps/IsoGridBridge.h"

#include <cmath>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"

Vec2i IsoTileGrid::WorldToCell(Vec2 world) const {
  const float across = world.x / cellSize.x, up = world.y / cellSize.y;
  return {ToWhole(std::floor(up + across)), ToWhole(std::floor(up - across))};
}

Vec2 IsoTileGrid::GetCellCenterWorld(Vec2i cell) const {
  return Vec2(Vec2i{cell.x - cell.y, cell.x + cell.y + 1}) * cellSize * 0.5f;
}

IsoGridBridge* IsoGridBridge::Instance() {
  return Scene::Current().First<IsoGridBridge>();
}

void IsoGridBridge::OnCreate() {
  if (Instance() != this) {
    LogWarning("[IsoGridBridge] Sahnede birden fazla instance var, ikincisi göz ardı ediliyor.");
    return;
  }
  grid_ = Sibling<IsoTileGrid>();
  if (!grid_) LogError("[IsoGridBridge] 'grid' alanı boş: aynı objeye bir IsoTileGrid ekleyin.");
}

bool IsoGridBridge::IsBlocked(Vec2i cell) {
  const auto known = blocked_.find(cell);
  if (known != blocked_.end()) return known->second;
  return blocked_[cell] = Program::Current().physics.OverlapCircle(CellToWorldCenter(cell), checkRadius,
                                                                   obstacleMask) != nullptr;
}
