// Admirals: when do they come, and who hears of it.
#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/NpcNames.h"
#include "common/content/NpcTemplate.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "game/npc/NpcSpawner.h"

void NpcSpawner::CheckAdmiralSpawn(const Enemy& killed) {
  const auto& location = *killed.object().Get<MapLocationOnline>();
  const int32_t number = location.mapNumber, layer = location.mapLayer;
  for (const AdmiralSpawnRule& rule : admiralRules) {
    const NpcTemplate* admiral = ContentOf<Catalogue<NpcTemplate>>().Find(rule.admiralPrefab);
    if (!admiral || IsBlank(rule.triggerNpcName) || killed.InternalName() != rule.triggerNpcName) continue;
    if (rule.minMap >= 1 && (number < rule.minMap || number > rule.maxMap)) continue;
    int32_t& kills = killCounts_[{rule.triggerNpcName, number, layer}];
    if (++kills < rule.requiredKills) continue;
    kills = 0;
    SpawnAdmiral(*admiral, killed, rule.spawnNearRadius);
  }
}

NpcIdentityOnline& NpcSpawner::SpawnAdmiral(const NpcTemplate& admiral, const Enemy& sunk, float radius,
                                            const Prepare& prepare) {
  const auto& location = *sunk.object().Get<MapLocationOnline>();
  const int32_t number = location.mapNumber, layer = location.mapLayer;
  const Vec2 place = GetNearPosition(sunk.object().position().Flat(), radius, number, layer);
  ServerNotice::ToAll(
      Format("{0} {1}/{2} haritasında görüldü!", NpcNames::Display(admiral.npcName), number, layer));
  return SpawnNpcAt(admiral, place, number, layer, prepare);
}

// ---- By the clock

void NpcSpawner::StartTimedAdmirals() {
  constexpr double kCheckSeconds = 10;
  const double now = Clock::Current().RealTime();
  for (size_t i = 0; i < admiralRules.size(); ++i) {
    const AdmiralSpawnRule& rule = admiralRules[i];
    if (rule.spawnEveryMinutes > 0 && rule.timedMap > 0 &&
        ContentOf<Catalogue<NpcTemplate>>().Has(rule.admiralPrefab))
      timedAdmirals_.push_back({i, now + rule.spawnEveryMinutes * 60.0});
  }
  if (!timedAdmirals_.empty()) Every(kCheckSeconds, kCheckSeconds, [this] { CheckTimedAdmirals(); });
}

double NpcSpawner::ServerSecondsToNextTimedAdmiral() const {
  if (timedAdmirals_.empty()) return -1;
  return std::ranges::min(timedAdmirals_, {}, &TimedAdmiral::nextSpawn).nextSpawn -
         Clock::Current().RealTime();
}

void NpcSpawner::CheckTimedAdmirals() {
  const double now = Clock::Current().RealTime();
  for (TimedAdmiral& timed : timedAdmirals_) {
    const AdmiralSpawnRule& rule = admiralRules[timed.rule];
    const std::string name =
        NpcNames::Display(ContentOf<Catalogue<NpcTemplate>>().Find(rule.admiralPrefab)->npcName);
    const double left = timed.nextSpawn - now;
    if (left <= 0) {
      timed.nextSpawn = now + rule.spawnEveryMinutes * 60.0;
      timed.isWarned = false;
      if (ServerSpawnTimedAdmiral(timed)) {
        ServerNotice::ToAll(
            Format("{0} {1}. haritaya çıktı! Hasar veren herkes payını alır.", name, rule.timedMap));
      }
    } else if (!timed.isWarned && left <= rule.timedWarnMinutes * 60.0) {
      timed.isWarned = true;
      ServerNotice::ToAll(Format("{0} {1} dakika içinde {2}. haritada çıkacak!", name,
                                 static_cast<int32_t>(std::ceil(left / 60)), rule.timedMap));
    }
  }
}

// On each layer where the last one is not afloat any more.
bool NpcSpawner::ServerSpawnTimedAdmiral(TimedAdmiral& timed) {
  const AdmiralSpawnRule& rule = admiralRules[timed.rule];
  bool any = false;
  for (int32_t layer = 1; layer <= MapRulesOnline::SeaMapLayers; ++layer) {
    Ref<NpcIdentityOnline>& admiral = timed.afloat[layer - 1];
    if (admiral) continue;
    admiral = ServerSpawnBossNearMapCenter(*ContentOf<Catalogue<NpcTemplate>>().Find(rule.admiralPrefab),
                                           rule.timedMap, layer);
    any = true;
  }
  return any;
}
