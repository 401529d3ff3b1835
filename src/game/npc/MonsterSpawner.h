// The sea monsters of all maps.
#pragma once

#include "common/content/MonsterTemplate.h"
#include "game/npc/EnemySpawner.h"

class MonsterSpawner : public EnemySpawner {
 public:
  MonsterSpawner();

  std::vector<MonsterMapEntry> mapEntries;  // the designers' list

  void OnCreate() override;

 private:
  void FillRoster() override;
  Enemy& Make(const std::string& prefab, Vec2 place) override;
};
