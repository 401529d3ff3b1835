// The content by subject. All groups are read before the first is checked, because they refer to each other.
#pragma once

#include "common/content/Catalogues.h"
#include "common/content/ContentLoader.h"

void ReadShips(ContentLoader& loader, Catalogues& catalogues);
void CheckShips(ContentLoader& loader, const Catalogues& catalogues);
void ReadWeapons(ContentLoader& loader, Catalogues& catalogues);
void CheckWeapons(ContentLoader& loader, const Catalogues& catalogues);
void ReadWorld(ContentLoader& loader, Catalogues& catalogues);
void CheckWorld(ContentLoader& loader, const Catalogues& catalogues);
void ReadEconomy(ContentLoader& loader, Catalogues& catalogues);
void CheckEconomy(ContentLoader& loader, const Catalogues& catalogues);
void ReadEnemies(ContentLoader& loader, Catalogues& catalogues);
void CheckEnemies(ContentLoader& loader, const Catalogues& catalogues);
void ReadProgression(ContentLoader& loader, Catalogues& catalogues);
void CheckProgression(ContentLoader& loader, const Catalogues& catalogues);
void ReadGuild(ContentLoader& loader, Catalogues& catalogues);
void CheckGuild(ContentLoader& loader, const Catalogues& catalogues);
void ReadEvents(ContentLoader& loader, Catalogues& catalogues);
void CheckEvents(ContentLoader& loader, const Catalogues& catalogues);

// Rewards of all kinds name their goods the same way: "Item", "Ammo", "Cannon", "Harpoon", "Sail". Other
// kinds, such as "Gold", need no id.
void CheckGoods(ContentLoader& loader, const Catalogues& catalogues, std::string_view kind,
                std::string_view id);
void CheckSkin(ContentLoader& loader, const Catalogues& catalogues, int32_t specialSkinId);
