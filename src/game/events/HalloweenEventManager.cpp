#include "game/events/HalloweenEventManager.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/EventDefinitions.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/events/RoamingShipEventManager.h"
#include "game/npc/NpcIdentityOnline.h"
#include "net/NetworkIdentity.h"

namespace {

// They come as roaming ships do, but stay until they are sunk.
RoamingShipEvent Pumpkins() {
  const HalloweenEventDefinition& set = HalloweenEventManager::Definition();
  return {.saveKey = "halloween",
          .eventActive = set.eventActive,
          .shipPrefab = set.pumpkinPrefab,
          .shipCount = set.pumpkinMapCount < 1 ? INT32_MAX : set.pumpkinMapCount,
          .intervalHours = set.pumpkinIntervalHours,
          .firstHourUtc = set.pumpkinFirstHourUtc,
          .spawnOnServerStart = false,
          .skipMinutesBeforeDailyRestart = set.skipMinutesBeforeDailyRestart,
          .mapNumberFrom = set.pumpkinMapNumberFrom,
          .mapNumberTo = set.pumpkinMapNumberTo,
          .mapLayerFrom = set.pumpkinMapLayerFrom,
          .mapLayerTo = set.pumpkinMapLayerTo,
          .relocateSurvivors = false,
          .announce = set.announcePumpkin};
}

std::string PumpkinsSeen(const std::string&, const std::string& maps) {
  return Format("Bonus Pumpkin göründü! Haritalar: {0}. Son vuruşu yapan bir yapboz parçası kazanır.", maps);
}

}  // namespace

HalloweenEventManager* HalloweenEventManager::Instance() {
  return Scene::Current().First<HalloweenEventManager>();
}

const HalloweenEventDefinition& HalloweenEventManager::Definition() {
  return ContentOf<HalloweenEventDefinition>();
}

double HalloweenEventManager::SecondsToNextPumpkin() const {
  return std::max(0.0, nextPumpkin_ - Clock::Current().NetworkTime());
}

void HalloweenEventManager::ServerTellNextPumpkin() {
  const Clock& clock = Clock::Current();
  const UtcTime now = clock.UtcNow();
  const auto left = RoamingShipEventManager::NextRoundUtc(pumpkins_->event, now) - now;
  const double next = clock.NetworkTime() + std::chrono::duration<double>(left).count();
  if (std::fabs(next - nextPumpkin_) > 1) nextPumpkin_ = next;
}

std::vector<std::string> HalloweenEventManager::ServerSpawnPumpkins() {
  return pumpkins_->ServerStartRound();
}

void HalloweenEventManager::OnServerStart() {
  pumpkins_ = scene()
                  .Add("Pumpkins")
                  .Add<RoamingShipEventManager>(Pumpkins(), "halloween/pumpkin_slot.dat", PumpkinsSeen);
  ServerRefresh();
  Every(0, 1, [this] { ServerTellNextPumpkin(); });
  NpcIdentityOnline::ServerDamaged().Subscribe(
      *this,
      [this](NpcIdentityOnline& npc, NetworkIdentity*, int32_t hpBefore) { OnNpcDamaged(npc, hpBefore); });
  NpcIdentityOnline::ServerDied().Subscribe(
      *this, [this](NpcIdentityOnline& npc, NetworkIdentity* killer, bool forRestart) {
        OnNpcDied(npc, killer, forRestart);
      });
}

void HalloweenEventManager::ServerRefresh() {
  eventActive = Definition().eventActive;
  rewardSpecialSkinId = Definition().rewardSpecialSkinId;
  if (pumpkins_) pumpkins_->event.eventActive = eventActive;
}

// Also after the event: who has found a pumpkin that is left gets his piece.
void HalloweenEventManager::OnNpcDied(NpcIdentityOnline& npc, NetworkIdentity* killer, bool forRestart) {
  DismissCrewOf(npc);
  if (forRestart || !killer || !pumpkins_ || !pumpkins_->HasBrought(npc)) return;
  if (auto* puzzle = killer->object().Get<PlayerEventPuzzleOnline>()) puzzle->ServerGrantMissingPiece();
}
