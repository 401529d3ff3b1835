// Who sees whom: a captain sees what is on the same map and near enough. Who sees a thing is decided anew
// twice a second, spread over frames.
#pragma once

#include <cstdint>
#include <deque>
#include <unordered_map>
#include <unordered_set>

#include "engine/Ref.h"
#include "net/Network.h"

class MapInterestManagement : public InterestManagement {
 public:
  float hardObserverDistance = 60;
  float rebuildInterval = 0.5f;  // seconds
  int32_t maxObserverRebuildsPerFrame = 60;
  bool showObjectsWithoutMapLocation = true;

  // The owner of a thing sees it in any case.
  bool MaySee(const NetworkIdentity& object, Connection& connection) override;
  void FillObservers(const NetworkIdentity& object, std::vector<Connection*>& observers) override;

  // Soon, in their turn. Without an interest management at once.
  static void RebuildForIdentity(NetworkIdentity& object);
  static void RebuildAllOnMap(int32_t mapNumber, int32_t mapLayer);

  void OnEnable() override { Network::Current().SetInterest(this); }
  void OnDisable() override { Network::Current().SetInterest(nullptr); }
  void OnFrame() override;

 private:
  // A captain's place when the frame's rebuilds began.
  struct Observer {
    Connection* connection;
    Vec2 place;
  };
  void Enqueue(uint32_t netId);
  void IndexObservers();
  bool IsInsideDistance(Vec2 a, Vec2 b) const;

  std::deque<uint32_t> queue_;
  std::unordered_set<uint32_t> queued_;
  double nextSweep_ = 0;
  std::unordered_map<int64_t, std::vector<Observer>> observersByMap_;  // while a frame's rebuilds run
  bool indexed_ = false;
};
