#include "game/content/Catalogues.h"

#include "game/content/ContentGroups.h"
#include "game/content/ContentLoader.h"

Catalogues LoadCatalogues(const Path& contentFolder) {
  Catalogues catalogues;
  ContentLoader loader(contentFolder);
  ReadShips(loader, catalogues);
  ReadWeapons(loader, catalogues);
  CheckShips(loader, catalogues);
  CheckWeapons(loader, catalogues);
  loader.Finish();
  return catalogues;
}
