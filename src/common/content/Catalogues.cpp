/*
 * Builds all the game's content in two passes, first reading every group and then checking it, and
 * keeps one result for each running program. Content hands out that result for reading and
 * changing.
 */
#include "common/content/Catalogues.h"

#include "common/content/ContentGroups.h"
#include "common/content/ContentLoader.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"

Catalogues LoadCatalogues(const Resources& resources) {
  Catalogues catalogues;
  ContentLoader loader(resources);
  ReadShips(loader, catalogues);
  ReadWeapons(loader, catalogues);
  ReadEconomy(loader, catalogues);
  ReadEnemies(loader, catalogues);
  ReadProgression(loader, catalogues);
  ReadGuild(loader, catalogues);
  ReadEvents(loader, catalogues);
  ReadWorld(loader, catalogues);
  loader.Finish();  // what could not be read would only cause further faults
  // The checks start only when every group is read, since each is given all the catalogues and may
  // compare its records with those of another group.
  CheckShips(loader, catalogues);
  CheckWeapons(loader, catalogues);
  CheckEconomy(loader, catalogues);
  CheckEnemies(loader, catalogues);
  CheckProgression(loader, catalogues);
  CheckGuild(loader, catalogues);
  CheckEvents(loader, catalogues);
  CheckWorld(loader, catalogues);
  // Concludes the second pass, as the call above did the first, before the catalogues are handed
  // out.
  loader.Finish();
  return catalogues;
}

Catalogues& Content() {
  // The initializer does the loading when a program's value is created. A program without resource
  // folders gets empty catalogues, and nothing is read or checked.
  struct Loaded {
    Catalogues value = Program::Current().resources.folders().empty()
                           ? Catalogues()
                           : LoadCatalogues(Program::Current().resources);
  };
  static const ProgramLocal<Loaded> loaded;
  return loaded->value;
}
