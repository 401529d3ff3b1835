#include "game/progression/PlayerLevelOnline.h"

#include "common/content/Catalogue.h"
#include "common/maps/MapCharts.h"
#include "engine/Scene.h"
#include "game/travel/WorldMapUI.h"

int32_t PlayerLevelOnline::GetRequiredLevel(int32_t mapNumber) {
  const MapLevelEntry* entry = ContentOf<Catalogue<MapLevelEntry>>().Find(mapNumber);
  return entry ? entry->requiredLevel : 1;
}

void PlayerLevelOnline::OnLevelChanged(int32_t, int32_t) {
  if (!IsOwner()) return;
  if (auto* map = scene().First<WorldMapUI>(Object::Which::All)) map->UpdateLevelOverlays();
}
