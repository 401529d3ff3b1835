// Who sees whom: a captain sees what is on the same map and near enough. Who sees a thing is decided anew
// twice a second, spread over frames.
#pragma once

#include <cstdint>
#include <deque>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "engine/Ref.h"
#include "net/Network.h"

class MapLocationOnline;

class MapInterestManagement : public InterestManagement {
 public:
  float hardObserverDistance = 60;
  float rebuildInterval = 0.5f;  // seconds
  int32_t maxObserverRebuildsPerFrame = 60;
  bool showObjectsWithoutMapLocation = true;

  // The owner of a thing sees it in any case.
  bool MaySee(const NetworkIdentity& object, Connection& connection) override;
  void FillObservers(const NetworkIdentity& object, std::vector<Observer>& observers) override;
  void FillSeen(Connection& connection, std::vector<NetworkIdentity*>& objects) override;

  // Soon, in their turn. Without an interest management at once.
  static void RebuildForIdentity(NetworkIdentity& object);
  static void RebuildAllOnMap(int32_t mapNumber, int32_t mapLayer);

  void OnEnable() override { Network::Current().SetInterest(this); }
  void OnDisable() override { Network::Current().SetInterest(nullptr); }
  void OnFrame() override;

 private:
  // The captains on a map, gathered once in a frame: all of its rebuilds ask for them.
  struct Captain {
    Connection* connection;
    Vec2 place;
    bool seesHiddenShips;
  };
  struct MapCaptains {
    int64_t frame = -1;
    std::vector<Captain> captains;
  };
  void Enqueue(uint32_t netId);
  const std::vector<Captain>& CaptainsOn(const MapLocationOnline& location);
  bool IsInsideDistance(Vec2 a, Vec2 b) const;

  std::deque<uint32_t> queue_;
  std::unordered_set<uint32_t> queued_;
  double nextSweep_ = 0;
  std::unordered_map<int64_t, MapCaptains> captainsByMap_;
  std::set<uint32_t> onNoMap_;  // objects without a map location
};
