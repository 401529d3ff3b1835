#include "game/npc/MonsterSpawner.h"

#include "common/content/Catalogues.h"
#include "common/content/MonsterTemplate.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"

MonsterSpawner::MonsterSpawner()
    : EnemySpawner({.edgePadding = 5,
                    .passes = {{.tries = 40, .shore = 6, .spacing = 10, .fromCaptains = 35},
                               {.tries = 40, .shore = 3, .spacing = 5, .fromCaptains = 0},
                               {.tries = 100, .shore = 3, .spacing = 0, .fromCaptains = 0}},
                    .leastShore = 3}) {
  respawnDelay = 60;
  maxSpawnsPerSweep = maxDespawnsPerSweep = 8;
  keepsHp = false;
}

void MonsterSpawner::OnCreate() {
  mapEntries = *Content().monsterPlaces;
}

void MonsterSpawner::FillRoster() {
  for (const MonsterMapEntry& row : mapEntries)
    AddToRoster(row.monsterPrefab, row.count, row.mapNumber, row.mapLayer);
}

Enemy& MonsterSpawner::Make(const std::string& prefab, Vec2 place) {
  return MakeSeaMonster(scene(), *ContentOf<Catalogue<MonsterTemplate>>().Find(prefab), place);
}
