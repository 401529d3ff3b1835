/*
 * Decides on the server which captains are told of which things, and how often. OnFrame works
 * through a queue of net ids, a limited number in each frame, and refills it from MapContents when
 * it has run empty and the interval is over; RebuildForIdentity puts single things into the same
 * queue. FillObservers answers for one thing, FillSeen for one connection, and MaySee for a pair.
 * Things without a map location are unknown to MapContents, so their ids are kept apart in
 * onNoMap_.
 */
#include "common/maps/MapInterestManagement.h"

#include <algorithm>

#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/Scene.h"

namespace {

int64_t MapKey(const MapLocationOnline& location) {
  // The number fills the upper half and the layer the lower. The unsigned cast keeps a negative
  // layer from spilling its sign bits over the number.
  return static_cast<int64_t>(location.mapNumber) << 32 | static_cast<uint32_t>(location.mapLayer.Get());
}

Vec2 PlaceOf(const NetworkIdentity& object) {
  return object.object().position().Flat();
}

// Ships sail straight on between two turns, and of those everybody hears at once. So this only corrects.
Pace PaceAt(float distance) {
  constexpr float kGunshot = 12, kNear = 22, kFar = 35;
  // A limit belongs to the slower side: exactly 12 gives Every8th, exactly 35 Every32nd.
  if (distance < kGunshot) return Pace::Every4th;
  if (distance < kNear) return Pace::Every8th;
  return distance < kFar ? Pace::Every16th : Pace::Every32nd;
}

bool IsSeenFromAfar(const MapLocationOnline& location) {
  // Off the hunt map the flag has no effect, and distance decides as for other things.
  return location.isSeenAcrossHuntMap && location.IsOn(0, 0);
}

}  // namespace

bool MapInterestManagement::IsInsideDistance(Vec2 a, Vec2 b) const {
  // At least 1, so a setting of zero or less cannot blind everybody or, once squared, count as a
  // wide range.
  const float distance = std::max(1.0f, hardObserverDistance);
  return (a - b).SquaredLength() <= distance * distance;
}

bool MapInterestManagement::MaySee(const NetworkIdentity& object, Connection& connection) {
  const NetworkIdentity* ship = connection.player();
  if (!ship) return false;
  // Comes before the tests of map and distance, so a captain's own ship is visible even before it
  // is placed.
  if (ship == &object) return true;
  const auto* location = object.object().Get<MapLocationOnline>();
  if (!location) return showObjectsWithoutMapLocation;
  const auto* own = ship->object().Get<MapLocationOnline>();
  // A ship that has not been placed reads 0/0 and would otherwise pass for one on the hunt map.
  if (!own || !own->HasBeenPlaced() || !location->IsSameMap(own)) return false;
  if (location->isSeenByOwnerOnly && !own->seesHiddenShips) return false;
  return IsSeenFromAfar(*location) || IsInsideDistance(PlaceOf(object), PlaceOf(*ship));
}

void MapInterestManagement::FillObservers(const NetworkIdentity& object, std::vector<Observer>& observers) {
  const auto* location = object.object().Get<MapLocationOnline>();
  if (!location) {
    // Noted here because sweeps and FillSeen have no other list of such things.
    onNoMap_.insert(object.netId());
    for (const auto& connection : Network::Current().connections()) {
      if (MaySee(object, *connection)) observers.push_back({connection.get()});
    }
    return;
  }
  const bool fromAfar = IsSeenFromAfar(*location);
  const Vec2 place = PlaceOf(object);
  for (const Captain& captain : CaptainsOn(*location)) {
    if (location->isSeenByOwnerOnly && !captain.seesHiddenShips) continue;
    if (fromAfar || IsInsideDistance(place, captain.place))
      observers.push_back({captain.connection, PaceAt(Distance(place, captain.place))});
  }
}

// A captain who comes is on no map yet. After a restart all come at once, and nobody should look through all
// ships for each of them.
void MapInterestManagement::FillSeen(Connection& connection, std::vector<NetworkIdentity*>& objects) {
  const NetworkIdentity* ship = connection.player();
  const auto* own = ship ? ship->object().Get<MapLocationOnline>() : nullptr;
  if (own && own->HasBeenPlaced()) return InterestManagement::FillSeen(connection, objects);
  // Ids that the network no longer finds must go first, since the loop below uses what it finds
  // without a test for null.
  std::erase_if(onNoMap_, [](uint32_t netId) { return !Network::Current().Find(netId); });
  for (const uint32_t netId : onNoMap_) {
    NetworkIdentity* object = Network::Current().Find(netId);
    if (MaySee(*object, connection)) objects.push_back(object);
  }
}

const std::vector<MapInterestManagement::Captain>& MapInterestManagement::CaptainsOn(
    const MapLocationOnline& location) {
  MapCaptains& map = captainsByMap_[MapKey(location)];
  const int64_t frame = Clock::Current().FrameNumber();
  // Gathered at the first call in a frame; a captain who joins the map after that is missing until
  // the next frame. The reference stays valid when other maps are added, but its contents change
  // with the next gathering.
  if (std::exchange(map.frame, frame) == frame) return map.captains;
  map.captains.clear();
  for (const MapLocationOnline* player :
       MapContents::GetPlayersOnMap(location.mapNumber, location.mapLayer)) {
    if (Connection* connection = player->connection())
      map.captains.push_back({connection, PlaceOf(player->identity()), player->seesHiddenShips});
  }
  // Puts captains in order of connection, whatever order they came to the map in, and
  // FillObservers keeps that order.
  std::ranges::sort(map.captains, {}, &Captain::connection);
  return map.captains;
}

void MapInterestManagement::OnFrame() {
  Network& network = Network::Current();
  if (!network.IsServer()) return;
  const double now = Clock::Current().NetworkTime();
  if (now >= nextSweep_) {
    // Moves on even if the queue is not empty, so sweeps never pile up. At 60 a frame, five
    // thousand things take 84 frames, and a sweep that falls due meanwhile is left out.
    nextSweep_ = now + std::max(0.1f, rebuildInterval);
    if (queue_.empty()) {
      // So a frame asks for the captains of one map or two.
      for (const MapLocationOnline* thing : MapContents::MapByMap()) Enqueue(thing->netId());
      for (const uint32_t netId : onNoMap_) Enqueue(netId);
    }
  }
  if (queue_.empty()) return;
  for (int32_t left = std::clamp(maxObserverRebuildsPerFrame, 1, 1000); left > 0 && !queue_.empty();) {
    NetworkIdentity* object = network.Find(queue_.front());
    // Before the pop, while front still names this id, and before the rebuild, so that the thing
    // can be queued again from then on.
    queued_.erase(queue_.front());
    queue_.pop_front();
    // Things that are gone do not count towards the frame's limit.
    if (!object) continue;
    network.RebuildObservers(*object);
    --left;
  }
}

void MapInterestManagement::Enqueue(uint32_t netId) {
  // An id that is already waiting keeps its place; queue_ and queued_ must hold the same ids.
  if (netId != 0 && queued_.insert(netId).second) queue_.push_back(netId);
}

void MapInterestManagement::RebuildForIdentity(NetworkIdentity& object) {
  Network& network = Network::Current();
  if (!network.IsServer()) return;
  if (auto* management = Scene::Current().First<MapInterestManagement>())
    management->Enqueue(object.netId());
  else
    network.RebuildObservers(object);
}

void MapInterestManagement::RebuildAllOnMap(int32_t mapNumber, int32_t mapLayer) {
  // Goes through everything spawned, not just one map, so its cost grows with the whole server.
  for (const auto& [netId, object] : Network::Current().spawned()) {
    const auto* location = object->object().Get<MapLocationOnline>();
    if (location && location->IsOn(mapNumber, mapLayer)) RebuildForIdentity(*object);
  }
}
