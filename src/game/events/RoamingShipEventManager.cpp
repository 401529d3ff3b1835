#include "game/events/RoamingShipEventManager.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Text.h"
#include "common/OnlineAccounts.h"
#include "common/content/Catalogue.h"
#include "common/content/NpcNames.h"
#include "common/content/NpcTemplate.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/events/KrakenSchedule.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/server/ServerRestartManager.h"
#include "net/Network.h"

namespace {

constexpr UtcTime kBegin = std::chrono::sys_days(std::chrono::year(2000) / 1 / 1);

std::chrono::hours Interval(const RoamingShipEvent& event) {
  return std::chrono::hours(std::max(event.intervalHours, 1));
}

UtcTime BeginOf(const RoamingShipEvent& event, int64_t slot) {
  return kBegin + std::chrono::hours(event.firstHourUtc) + Interval(event) * slot;
}

// The number of the last round. Its line's end says that nothing is missing; the first files had none, and
// there a cut shows in a number that is too small for any round since there are events.
int64_t ReadSlot(const std::string& text) {
  constexpr int64_t kEarliest = 9000;  // with one round a day
  const auto slot = ParseInt64(Trim(text));
  if (!slot || (!text.ends_with('\n') && *slot < kEarliest)) throw std::runtime_error("it is no round");
  return *slot;
}
std::string WriteSlot(const int64_t& slot) {
  return std::to_string(slot) + "\n";
}

std::string Seen(const std::string& ship, const std::string& maps) {
  return Format("{0} görüldü! Haritalar: {1}", ship, maps);
}

// "2/1", "5/2".
std::vector<std::string> CodesOf(std::vector<RoamingShipEventManager::Map> maps) {
  std::ranges::sort(maps, {}, [](auto map) { return std::pair(map.mapNumber, map.mapLayer); });
  std::vector<std::string> codes;
  for (const auto map : maps) codes.push_back(KrakenSchedule::MapText(map));
  return codes;
}

std::string TextOf(const std::vector<std::string>& codes) {
  return fmt::format("{}", fmt::join(codes, ", "));
}

const NpcTemplate* FindShip(const RoamingShipEvent& event) {
  return ContentOf<Catalogue<NpcTemplate>>().Find(event.shipPrefab);
}

}  // namespace

RoamingShipEventManager::RoamingShipEventManager(RoamingShipEvent settings)
    : RoamingShipEventManager(settings, "roamingships/" + settings.saveKey + "_slot.dat", Seen) {}

RoamingShipEventManager::RoamingShipEventManager(RoamingShipEvent settings, const Path& slotFile,
                                                 Announcement announcement)
    : event(std::move(settings)), announcement_(announcement), lastSlot_(slotFile, {ReadSlot, WriteSlot}) {}

void RoamingShipEventManager::AddAllTo(Scene& sea) {
  for (const RoamingShipEvent& event : ContentOf<Catalogue<RoamingShipEvent>>())
    sea.Add("RoamingShips").Add<RoamingShipEventManager>(event);
}

// ---- When

int64_t RoamingShipEventManager::SlotIndexAt(const RoamingShipEvent& event, UtcTime moment) {
  const double hours = std::chrono::duration<double, std::ratio<3600>>(moment - kBegin).count();
  return static_cast<int64_t>(
      std::floor((hours - event.firstHourUtc) / static_cast<double>(Interval(event).count())));
}

UtcTime RoamingShipEventManager::NextRoundUtc(const RoamingShipEvent& event, UtcTime now) {
  return BeginOf(event, SlotIndexAt(event, now) + 1);
}

void RoamingShipEventManager::OnStart() {
  if (Network::Current().IsServer() && FindShip(event)) Open();
}

Routine RoamingShipEventManager::Open() {
  co_await lastSlot_.Load(*this);
  // A later one was counted with other hours than the designers want now.
  const int64_t now = SlotIndexAt(event, Clock::Current().UtcNow());
  if (lastSlot_.IsNew() || *lastSlot_ > now) lastSlot_.Change([now](int64_t& slot) { slot = now; });
  comesWithServer_ = event.spawnOnServerStart && event.eventActive;
  if (comesWithServer_) lastSlot_.ChangeUnsaved([now](int64_t& slot) { slot = now - 1; });
  Every(1, 1, [this] { Tick(); });
  OnlineAccounts::Events().accountLoaded.Subscribe(*this, [this](const Object& captainsShip) {
    constexpr double kLooksRound = 8;
    After(kLooksRound, [this, ship = Ref(captainsShip.Get<NetworkIdentity>()), told = roundsTold_] {
      if (ship && told == roundsTold_) TellNewcomer(*ship);
    });
  });
}

void RoamingShipEventManager::Tick() {
  if (!event.eventActive) return;
  const UtcTime now = Clock::Current().UtcNow();
  PreAnnounceIfDue(now);
  const int64_t current = SlotIndexAt(event, now);
  // One beyond the next was counted while the clock was ahead.
  const bool isNew = current > *lastSlot_ || current < *lastSlot_ - 1;
  if (!isNew || IsCloseToDailyRestart(now)) return;
  lastSlot_.Change([current](int64_t& slot) { slot = current; });
  ServerStartRound(!std::exchange(comesWithServer_, false));
}

bool RoamingShipEventManager::IsCloseToDailyRestart(UtcTime moment) const {
  const auto* restart = ServerRestartManager::Instance();
  return restart && restart->IsCloseToDailyRestart(moment, event.skipMinutesBeforeDailyRestart);
}

void RoamingShipEventManager::PreAnnounceIfDue(UtcTime now) {
  const UtcTime next = NextRoundUtc(event, now);
  if (!event.announce || next == announced_ ||
      next - now > std::chrono::minutes(event.announceMinutesBefore) || IsCloseToDailyRestart(next))
    return;
  announced_ = next;
  const std::string minutes = std::to_string(std::chrono::ceil<std::chrono::minutes>(next - now).count());
  // Where they come is known when they need all the maps.
  const bool areMapsKnown = !event.specificMaps.empty() && event.shipCount >= std::ssize(event.specificMaps);
  std::string maps;
  for (const std::string& map : event.specificMaps) maps += (maps.empty() ? "" : ", ") + map;
  ServerNotice::ToAll(
      areMapsKnown
          ? HudUi::Pack("{0} {1} dakika sonra {2} haritasında! Filonu topla.",
                        "{0} appears on {2} in {1} minutes! Gather your fleet.", {ShipName(), minutes, maps})
          : HudUi::Pack("{0} {1} dakika sonra denizde! Filonu topla.",
                        "{0} appears in {1} minutes! Gather your fleet.", {ShipName(), minutes}));
}

// ---- Where

bool RoamingShipEventManager::HasBrought(const NpcIdentityOnline& ship) const {
  return std::ranges::any_of(ships_, [&ship](const auto& own) { return own.Get() == &ship; });
}

std::string RoamingShipEventManager::ShipName() const {
  return NpcNames::Display(FindShip(event)->npcName);
}

// Of the event's maps, those without one of its ships.
std::vector<RoamingShipEventManager::Map> RoamingShipEventManager::FreeMaps() const {
  std::vector<Map> maps;
  for (const std::string& code : event.specificMaps) {
    const auto map = KrakenSchedule::TryParseMaps(code);
    if (map && std::ranges::find(maps, map->front()) == maps.end())
      maps.push_back(map->front());
    else
      LogWarning("[RoamingShip:{}] Geçersiz harita girişi: '{}' (beklenen: 7/1)", event.saveKey, code);
  }
  if (event.specificMaps.empty()) {
    for (int32_t number = event.mapNumberFrom; number <= event.mapNumberTo; ++number) {
      for (int32_t layer = event.mapLayerFrom; layer <= event.mapLayerTo; ++layer)
        maps.push_back({number, layer});
    }
  }
  for (const Map map : MapsOfShips()) std::erase(maps, map);
  return maps;
}

std::vector<RoamingShipEventManager::Map> RoamingShipEventManager::MapsOfShips() const {
  std::vector<Map> maps;
  for (const auto& ship : ships_) {
    if (!ship || ship->currentHp < 1) continue;
    const auto& location = *ship->object().Get<MapLocationOnline>();
    maps.push_back({location.mapNumber, location.mapLayer});
  }
  return maps;
}

// Beginners have other things to look at, and nobody needs to know of what he cannot reach.
void RoamingShipEventManager::TellNewcomer(const NetworkIdentity& captain) const {
  const std::vector<Map> maps = MapsOfShips();
  const auto& level = *captain.object().Get<PlayerLevelOnline>();
  const auto isOpen = [&level](Map map) { return level.CanAccessMap(map.mapNumber); };
  if (event.announce && level.currentLevel > 1 && std::ranges::any_of(maps, isOpen))
    ServerNotice::ToOwner(captain, announcement_(ShipName(), TextOf(CodesOf(maps))));
}

std::vector<std::string> RoamingShipEventManager::ServerStartRound(bool tellsAll) {
  std::erase_if(ships_, [](const auto& ship) { return !ship || ship->currentHp < 1; });
  if (event.relocateSurvivors) {
    for (const auto& ship : std::exchange(ships_, {})) {
      ship->ServerPayPartialSharedRewardsBeforeDespawn();
      ship->object().Destroy();
    }
  }
  std::vector<Map> free = FreeMaps(), taken;
  while (!free.empty() && std::ssize(taken) < event.shipCount) {
    const auto map = free.begin() + Random::Current().Whole(0, static_cast<int32_t>(free.size()));
    ships_.emplace_back(NpcSpawner::Instance()->SpawnNpcAnywhere(
        *FindShip(event), map->mapNumber, map->mapLayer, [this](NpcIdentityOnline& ship) {
          if (event.maxHpOverride < 1) return;
          ship.maxHp = event.maxHpOverride;
          ship.currentHp = event.maxHpOverride;
        }));
    taken.push_back(*map);
    free.erase(map);
  }
  std::vector<std::string> codes = CodesOf(std::move(taken));
  const std::string maps = TextOf(codes);
  LogInfo("[RoamingShips:{}] {} gemi çıktı: {}", event.saveKey, codes.size(), maps);
  if (event.announce && tellsAll && !codes.empty()) {
    ServerNotice::ToAll(announcement_(ShipName(), maps));
    ++roundsTold_;
  }
  return codes;
}
