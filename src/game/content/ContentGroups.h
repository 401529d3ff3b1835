// The content by subject. All groups are read before the first is checked, because they refer to each other.
#pragma once

#include "game/content/Catalogues.h"
#include "game/content/ContentLoader.h"

void ReadShips(ContentLoader& loader, Catalogues& catalogues);
void CheckShips(ContentLoader& loader, const Catalogues& catalogues);
void ReadWeapons(ContentLoader& loader, Catalogues& catalogues);
void CheckWeapons(ContentLoader& loader, const Catalogues& catalogues);
