// Makes an object known across the network: its number, its owner, and who sees it. Add it before the
// object's NetworkComponents are created; templates of networked objects begin with it.
#pragma once

#include "engine/Event.h"
#include "engine/Object.h"
#include "net/NetworkComponent.h"

// A networked object as a field or argument: it travels by number, and is looked up when used.
struct NetworkRef {
  uint32_t netId = 0;

  static NetworkRef To(const NetworkIdentity* identity);
  static NetworkRef To(const NetworkComponent& component) { return {component.netId()}; }
  // Null when it is not there, or not visible from here.
  NetworkIdentity* Get() const;
  bool operator==(const NetworkRef&) const = default;
};

class NetworkIdentity : public Component {
 public:
  uint32_t netId() const { return netId_; }
  bool IsSpawned() const { return netId_ != 0; }
  Connection* owner() const { return owner_.Get(); }
  bool IsOwnedHere() const { return ownedHere_; }
  const std::vector<Connection*>& observers() const { return observers_; }
  bool IsObservedBy(const Connection& connection) const;
  const std::vector<NetworkComponent*>& components() const { return components_; }
  // On a host: whether its player may see the object. What it may not see is there, but not shown.
  bool IsVisibleHere() const { return visibleHere_; }
  Event<bool> visibleHereChanged;

  void OnCreate() override;
  void OnDestroy() override;

 private:
  friend class Network;
  friend class NetworkComponent;
  friend class SyncedField;

  void WriteSpawn(WireWriter& writer, bool forOwner) const;
  // False when there is nothing to write.
  bool WriteChange(WireWriter& writer, bool forOwner) const;
  void RunHooks();

  uint32_t netId_ = 0;
  uint32_t seat_ = 0;  // on the server, among all that are spawned
  Ref<Connection> owner_;
  bool onHost_ = false;  // the program is server and client in one
  bool ownedHere_ = false, onServer_ = false, onClient_ = false, visibleHere_ = true;
  bool inSceneFile_ = false;  // exists on both sides from the scene's load, and is paired by its path
  std::vector<Connection*> observers_;  // sorted
  std::vector<NetworkComponent*> components_;
  std::vector<NetworkComponent*> changedComponents_;  // in this tick
};
