#include "common/maps/MapLocationOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/maps/CaptainsShip.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapInterestManagement.h"
#include "common/maps/MapRulesOnline.h"
#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "net/Network.h"
#include "render/Drawable.h"

namespace {

// Captains who come to a map see the others there, and those see them. After a restart all come at once, so
// this has its share of a frame.
constexpr double kSecondsForArrivals = 0.008;
struct Arrivals {
  int64_t frame = 0;
  double seconds = 0;  // in that frame
};
const ProgramLocal<Arrivals> arrivals;

bool IsFrameFull() {
  const int64_t now = Clock::Current().FrameNumber();
  if (std::exchange(arrivals->frame, now) != now) arrivals->seconds = 0;
  return arrivals->seconds > kSecondsForArrivals;
}

}  // namespace

Event<MapLocationOnline&>& MapLocationOnline::LocalMapChanged() {
  static const ProgramLocal<Event<MapLocationOnline&>> changed;
  return *changed;
}

std::string MapLocationOnline::MapCode() const {
  return Format("{0}/{1}", mapNumber.Get(), mapLayer.Get());
}

void MapLocationOnline::ServerSetMap(int32_t number, int32_t layer) {
  if (!ServerGuard()) return;
  hasBeenPlaced_ = true;
  const int32_t oldNumber = mapNumber, oldLayer = mapLayer;
  const bool isBonus = MapRulesOnline::IsBonusMap(number);
  mapNumber = isBonus ? number : std::clamp(number, 0, MapRulesOnline::SeaMapLast);
  mapLayer = isBonus ? std::clamp(layer, 1, MapRulesOnline::BonusMapMaxSlots)
                     : std::clamp(layer, 0, MapRulesOnline::SeaMapLayers);

  MapContents::Remove(*this, oldNumber, oldLayer);
  MapContents::Add(*this);
  RebuildNextFrame(oldNumber, oldLayer);
  const bool enteredHunt = IsOn(0, 0) && !MapRulesOnline::IsHuntMap(oldNumber, oldLayer);
  if (enteredHunt) MapInterestManagement::RebuildAllOnMap(0, 0);
}

Routine MapLocationOnline::RebuildNextFrame(int32_t oldNumber, int32_t oldLayer) {
  do co_await NextFrame{};
  while (connection() && IsFrameFull());
  Connection* captain = connection();
  if (!captain) {
    MapInterestManagement::RebuildForIdentity(identity());
    co_return;
  }
  const double start = Clock::Current().RealTime();
  // Captains see one another at once. Between the others nothing has changed.
  Network::Current().RebuildObservers(identity());
  RebuildPlayersSeenBy(*captain, mapNumber, mapLayer);
  if (oldNumber > 0) RebuildPlayersSeenBy(*captain, oldNumber, oldLayer);
  arrivals->seconds += Clock::Current().RealTime() - start;
}

void MapLocationOnline::RebuildPlayersSeenBy(Connection& captain, int32_t number, int32_t layer) {
  for (MapLocationOnline* player : MapContents::GetPlayersOnMap(number, layer)) {
    Network::Current().RebuildObserved(captain, player->identity());
  }
}

void MapLocationOnline::OnMapSynced(int32_t, int32_t) {
  if (IsOwner()) ShowMap();
}

void MapLocationOnline::ShowMap() {
  if (MapGridLayout* grid = MapGridLayout::Instance()) grid->OnLocalPlayerMapChanged(mapNumber, mapLayer);
  LocalMapChanged().Raise(*this);
}

// A host has every ship of its server in its scene, and shows those that its own captain may see.
void MapLocationOnline::OnClientStart() {
  if (!IsServer()) return;
  identity().visibleHereChanged.Subscribe(*this, [this](bool visible) { ShowHere(visible); });
  ShowHere(identity().IsVisibleHere());
}

void MapLocationOnline::ShowHere(bool visible) {
  if (visible) {
    for (const Ref<Drawable>& drawable : std::exchange(hidden_, {})) {
      if (drawable) drawable->SetEnabled(true);
    }
    return;
  }
  for (Drawable* drawable : object().GetAllBelow<Drawable>(Object::Which::All)) {
    if (!drawable->IsEnabled()) continue;
    drawable->SetEnabled(false);
    hidden_.emplace_back(drawable);
  }
}

void MapLocationOnline::OnOwnerStart() {
  ShowMapNextFrame();
}

// Also when no change ever arrives: a ship that waited on the hunt map comes with the numbers of a new one.
Routine MapLocationOnline::ShowMapNextFrame() {
  co_await NextFrame{};
  ShowMap();
}

void MapLocationOnline::OnServerStart() {
  // A captain's ship comes when it has signed in.
  if (!Sibling<CaptainsShip>()) MapContents::Add(*this);
}

void MapLocationOnline::OnServerStop() {
  MapContents::Remove(*this, mapNumber, mapLayer);
}
