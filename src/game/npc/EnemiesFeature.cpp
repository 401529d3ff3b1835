/*
 * Hooks the enemies into the game: their registration into the program, the bonus map component
 * onto ships, and the two spawners into the sea.
 */
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterSpawner.h"
#include "game/npc/NpcSpawner.h"
#include "game/npc/PlayerBonusMapOnline.h"

namespace {

void AddToProgram(Program& program) {
  RegisterEnemies(program.scene);
}

void AddToShip(Object& ship) {
  ship.Add<PlayerBonusMapOnline>();
}

void AddToSea(Scene& sea) {
  sea.Add("NpcSpawner").Add<NpcSpawner>();
  sea.Add("MonsterSpawner").Add<MonsterSpawner>();
}

}  // namespace

// A const at this level is private to its file unless it is declared extern.
extern const Feature EnemiesFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToSea = AddToSea};
