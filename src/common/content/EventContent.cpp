#include <algorithm>
#include <set>

#include "base/Time.h"
#include "common/content/ContentGroups.h"
#include "common/maps/MapRulesOnline.h"

void ReadEvents(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.halloween);
  loader.Read(catalogues.hunts);
  loader.Read(catalogues.eventQuests);
  loader.Read(catalogues.roamingShips);
  loader.Read(catalogues.pearlEvent);
}

void CheckEvents(ContentLoader& loader, const Catalogues& all) {
  const HalloweenEventDefinition& halloween = *all.halloween;
  loader.In(all.halloween.file, {});
  loader.Known(all.npcs, halloween.pumpkinPrefab);
  if (halloween.rewardSpecialSkinId > 0) CheckSkin(loader, all, halloween.rewardSpecialSkinId);
  for (const HalloweenBand& band : halloween.bands) {
    loader.In(all.halloween.file, band.shipPrefab);
    loader.Known(all.npcs, band.shipPrefab);
    loader.Known(all.npcs, band.admiralPrefab);
    const NpcTemplate* ship = all.npcs.Find(band.shipPrefab);
    loader.Require(!ship || ship->isEventCounterNpc, "without isEventCounterNpc it brings no admiral");
    loader.Within("mapNumberFrom", band.mapNumberFrom, 1, band.mapNumberTo);
    loader.Within("mapNumberTo", band.mapNumberTo, 1, MapRulesOnline::SeaMapLast);
  }
  for (const MinionRule& rule : halloween.minionRules) {
    loader.In(all.halloween.file, rule.admiralNpcName);
    loader.Known(all.npcs, rule.minionPrefab);
    loader.Require(
        std::ranges::any_of(all.npcs, [&](auto& npc) { return npc.npcName == rule.admiralNpcName; }),
        "no ship has this npcName");
    loader.Within("hpThreshold", rule.hpThreshold, 0, 1);
  }

  loader.EachRow(all.hunts, [&](const HuntEventDefinition& hunt) {
    loader.Known(all.npcs, hunt.admiralPrefab);
    loader.Within("requiredKills", hunt.requiredKills, 1, 100'000);
    // Without counted ships on the map its admiral never comes.
    loader.Require(std::ranges::any_of(*all.rosters,
                                       [&](const NpcSpawnEntry& row) {
                                         const NpcTemplate* npc = all.npcs.Find(row.npcPrefab);
                                         return row.mapNumber == hunt.mapNumber &&
                                                row.mapLayer == hunt.mapLayer && npc &&
                                                npc->isEventCounterNpc;
                                       }),
                   "no ship with isEventCounterNpc sails on this map");
  });

  loader.In(all.eventQuests.file, {});
  loader.Within("the number of quests", all.eventQuests->eventQuestPool.size(), 2, 1000);
  for (const std::string& id : all.eventQuests->eventQuestPool) {
    loader.Known(all.quests, id);
    const QuestDefinition* quest = all.quests.Find(id);
    loader.Require(!quest || quest->isEventQuest, Format("\"{0}\" has no isEventQuest", id));
  }

  loader.Each(all.roamingShips, [&](const RoamingShipEvent& event) {
    loader.Known(all.npcs, event.shipPrefab);
    loader.Within("shipCount", event.shipCount, 1, 24);
    loader.Within("intervalHours", event.intervalHours, 1, 168);
    loader.Within("mapNumberFrom", event.mapNumberFrom, 1, event.mapNumberTo);
    loader.Within("mapNumberTo", event.mapNumberTo, 1, MapRulesOnline::SeaMapLast);
  });

  const PearlEventConfig& pearls = *all.pearlEvent;
  loader.In(all.pearlEvent.file, {});
  loader.Require(FromCalendar({.year = pearls.startYear,
                               .month = pearls.startMonth,
                               .day = pearls.startDay,
                               .hour = pearls.startHourUtc,
                               .minute = pearls.startMinuteUtc})
                     .has_value(),
                 "there is no such date or time");
}
