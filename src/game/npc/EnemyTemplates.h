// The templates of NPC ships and sea monsters. What one of them is, its designer record says: server and
// clients know it by its place in the catalogue.
#pragma once

#include "base/Vector.h"

class MonsterIdentityOnline;
class NpcIdentityOnline;
class Scene;
struct MonsterTemplate;
struct NpcTemplate;

void RegisterEnemies(Scene& scene);

// Server: in the world, but on no map yet, and not on the network.
NpcIdentityOnline& MakeNpcShip(Scene& scene, const NpcTemplate& npc, Vec2 place);
MonsterIdentityOnline& MakeSeaMonster(Scene& scene, const MonsterTemplate& monster, Vec2 place);
