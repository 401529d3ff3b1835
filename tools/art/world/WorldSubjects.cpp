#include "world/WorldSubjects.h"

// A subject is painted again when its recipes change, or the code that reads them.
std::vector<Subject> WorldSubjects() {
  const std::string code = "tools/art/world/", renderer = code + "render";
  return {
      {"ships", {"content/art/hulls.json", "content/art/ships.json", renderer, code + "ships"}, ShipJobs},
      {"ship-models",
       {"content/art/hulls.json", "content/art/ships.json", renderer, code + "models", code + "ships"},
       ShipModelJobs},
      {"islands",
       {"content/art/islands.json", "content/world/maps.json", "content/world/island-shapes.json",
        "content/world/islands.json", "content/world/scenery.json", renderer, code + "islands",
        code + "masonry", code + "ships", "src/common/maps/MapCharts.cpp"},
       IslandJobs},
      {"towers", {"content/art/towers.json", renderer, code + "towers", code + "masonry"}, TowerJobs},
      {"sea-chests", {"content/art/sea-chests.json", renderer, code + "models", code + "chests"}, ChestJobs},
      {"effects", {"content/art/effects.json", renderer, code + "effects"}, EffectJobs},
      {"shells", {"content/art/shells.json", renderer, code + "effects"}, ShellJobs},
      {"particles", {renderer, code + "effects"}, ParticleJobs},
      {"monsters", {"content/art/monsters.json", renderer, code + "models", code + "monsters"}, MonsterJobs},
      {"sea", {"content/art/sea.json", renderer, code + "sea"}, SeaJobs},
      {"sea-floor-models", {renderer, code + "models/LiveModel.cpp", code + "floor"}, SeaFloorJobs},
      {"postcards", {"content/art", "content/world", "tools/art/world"}, PostcardJobs, true},
  };
}
