#include <algorithm>
#include <set>

#include "common/content/ContentGroups.h"
#include "common/maps/MapRulesOnline.h"

namespace {

void CheckMap(ContentLoader& loader, int32_t mapNumber, int32_t mapLayer) {
  loader.Require(
      MapRulesOnline::IsSeaMap(mapNumber, mapLayer) || MapRulesOnline::IsHuntMap(mapNumber, mapLayer),
      Format("there is no map {0}/{1}", mapNumber, mapLayer));
}

// Whether one whose sinking counts is on any map where it does.
bool HasPrey(const Catalogues& all, const AdmiralSpawnRule& rule) {
  return std::ranges::any_of(*all.rosters, [&](const NpcSpawnEntry& row) {
    const NpcTemplate* npc = all.npcs.Find(row.npcPrefab);
    return npc && npc->npcName == rule.triggerNpcName &&
           (rule.minMap < 1 || (row.mapNumber >= rule.minMap && row.mapNumber <= rule.maxMap));
  });
}

void CheckNpcs(ContentLoader& loader, const Catalogues& all) {
  std::set<std::string> names, displayNames;
  loader.Each(all.npcs, [&](const NpcTemplate& npc) {
    loader.Require(!IsBlank(npc.displayName), "displayName is missing");
    loader.Require(names.insert(ToLower(npc.npcName)).second, "another ship has this npcName");
    loader.Require(displayNames.insert(npc.displayName).second, "another ship has this displayName");
    loader.Within("maxHp", npc.maxHp, 1, 100'000'000);
    loader.Within("minDamage", npc.minDamage, 1, npc.maxDamage);
    loader.Within("attackRange", npc.attackRange, 1, 15);
    loader.Within("attackCooldown", npc.attackCooldown, 0.5f, 60);
    loader.Within("rewardGold", npc.rewardGold, 0, 1'000'000'000);
    loader.Within("rewardPearl", npc.rewardPearl, 0, 1'000'000'000);
    loader.Within("rewardXp", npc.rewardXp, 0, 1'000'000'000);
    loader.Known(all.ammunition, npc.ammoDefinition);
    if (!npc.dropAmmoId.empty()) loader.Known(all.ammunition, npc.dropAmmoId);
    for (const int32_t skin : {npc.eventRewardSkinId, npc.huntSkinTier1Id, npc.huntSkinTier2Id,
                               npc.huntSkinTier3Id, npc.dropSkinId}) {
      if (skin > 0) CheckSkin(loader, all, skin);
    }
  });

  loader.In(all.npcs.File(), {});
  // Without these the autumn event cannot be switched on.
  for (const char* name : {"Dreadfang", "Captain_Bone", "Nightmare", "Mariantur"})
    loader.Known(all.npcs, name);
  loader.Require(std::ranges::count_if(all.npcs, &NpcTemplate::hasKrakenAttack) == 1,
                 "exactly one ship must have hasKrakenAttack");
}

void CheckPlaces(ContentLoader& loader, const Catalogues& all) {
  int32_t ships = 0;
  loader.EachRow(all.rosters, [&](const NpcSpawnEntry& row) {
    loader.Known(all.npcs, row.npcPrefab);
    loader.Within("count", row.count, 1, 100);
    CheckMap(loader, row.mapNumber, row.mapLayer);
    const NpcTemplate* npc = all.npcs.Find(row.npcPrefab);
    loader.Require(!npc || npc->maxHp <= 100'000,
                   "a boss would be back after seconds: give it a rule in enemies/admirals.json");
    ships += row.count;
  });
  // The autumn event brings another 320.
  loader.In(all.rosters.file, {});
  loader.Within("the number of ships", ships, 1, 2048 - 320);

  loader.EachRow(all.admirals, [&](const AdmiralSpawnRule& rule) {
    loader.Known(all.npcs, rule.admiralPrefab);
    if (rule.spawnEveryMinutes > 0) CheckMap(loader, rule.timedMap, 1);
    loader.Require(rule.triggerNpcName.empty() || HasPrey(all, rule),
                   Format("no ship with the npcName \"{0}\" sails on maps {1} to {2}", rule.triggerNpcName,
                          rule.minMap, rule.maxMap));
  });

  loader.Each(all.monsters, [&](const MonsterTemplate& monster) {
    loader.Within("maxHp", monster.maxHp, 1, 10'000'000);
    for (const MonsterItemReward& reward : monster.itemRewards) {
      CheckGoods(loader, all, EnumName(reward.kind), reward.itemId);
      loader.Within("minAmount", reward.minAmount, 1, reward.maxAmount);
      loader.Within("chance", reward.chance, 0, 1);
    }
  });
  loader.EachRow(all.monsterPlaces, [&](const MonsterMapEntry& row) {
    loader.Known(all.monsters, row.monsterPrefab);
    loader.Within("count", row.count, 1, 100);
    CheckMap(loader, row.mapNumber, row.mapLayer);
  });
}

void CheckBonusMaps(ContentLoader& loader, const Catalogues& all) {
  for (const BonusMapDatabase::MapDef& map : all.bonusMaps->maps) {
    loader.In(all.bonusMaps.file, map.id);
    loader.Require(BonusMapDatabase::IsBonusMapNumber(map.mapNumber), "mapNumber must be 21, 22 or 23");
    loader.Known(all.items, map.pieceItemId);
    loader.Known(all.items, map.mapItemId);
    loader.Within("piecesRequired", map.piecesRequired, 1, 1000);
    loader.Require(!map.waves.empty(), "waves is empty");
    for (const std::string& npc : map.defaultNpcs) loader.Known(all.npcs, npc);
    for (const BonusMapDatabase::Wave& wave : map.waves) {
      for (const auto& npc : wave.npcs) loader.Known(all.npcs, npc.npcPrefab);
      loader.Require(!wave.npcs.empty() || !map.defaultNpcs.empty(), "a wave has no ships");
    }
    for (const BonusMapDatabase::Prize& prize : map.prizes) {
      loader.Within("chancePercent", prize.chancePercent, 0, 100);
      if (prize.type == BonusMapDatabase::PrizeType::SpecialSkin) CheckSkin(loader, all, prize.skinId);
    }
  }
  loader.In(all.bonusMaps.file, {});
  loader.Within("the number of maps", all.bonusMaps->Count(), 1, 3);  // players keep the state of three
}

}  // namespace

void ReadEnemies(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.npcs);
  loader.Read(catalogues.rosters);
  loader.Read(catalogues.admirals);
  loader.Read(catalogues.monsters);
  loader.Read(catalogues.monsterPlaces);
  loader.Read(catalogues.bonusMaps);

  int32_t row = 0;
  for (NpcTemplate& npc : catalogues.npcs) {
    npc.npcType = ++row;
    if (npc.npcName.empty()) npc.npcName = npc.templateName;
    if (npc.picture.empty()) npc.picture = "Ships/npc_" + std::to_string(row);
  }
  row = 0;
  for (MonsterTemplate& monster : catalogues.monsters) {
    ++row;
    if (monster.picture.empty()) monster.picture = "Monsters/" + std::to_string(row);
  }
  for (BonusMapDatabase::MapDef& map : catalogues.bonusMaps->maps) {
    if (map.mapIcon.empty()) map.mapIcon = "Icons/" + map.mapItemId;
    if (map.pieceIcon.empty()) map.pieceIcon = "Icons/" + map.pieceItemId;
    if (map.hullIcon.empty()) map.hullIcon = "Icons/bonus_hull";
  }
  if (catalogues.bonusMaps->damageIcon.empty()) catalogues.bonusMaps->damageIcon = "Icons/bonus_damage";
}

void CheckEnemies(ContentLoader& loader, const Catalogues& catalogues) {
  CheckNpcs(loader, catalogues);
  CheckPlaces(loader, catalogues);
  CheckBonusMaps(loader, catalogues);
}
