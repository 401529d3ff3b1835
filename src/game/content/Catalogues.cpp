#include "game/content/Catalogues.h"

#include "game/content/ContentGroups.h"
#include "game/content/ContentLoader.h"

Catalogues LoadCatalogues(const Path& contentFolder) {
  Catalogues catalogues;
  ContentLoader loader(contentFolder);
  ReadShips(loader, catalogues);
  ReadWeapons(loader, catalogues);
  ReadEconomy(loader, catalogues);
  loader.Finish();  // what could not be read would only cause further faults
  CheckShips(loader, catalogues);
  CheckWeapons(loader, catalogues);
  CheckEconomy(loader, catalogues);
  loader.Finish();
  return catalogues;
}
