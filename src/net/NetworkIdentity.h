// Makes an object known across the network: its number, its owner, and who sees it. Add it before the
// object's NetworkComponents are created; templates of networked objects begin with it.
#pragma once

#include "engine/Event.h"
#include "engine/Object.h"
#include "net/NetworkComponent.h"
#include "net/Observer.h"

// A networked object as a field or argument: it travels by number, and is looked up when used.
struct NetworkRef {
  uint32_t netId = 0;

  static NetworkRef To(const NetworkIdentity* identity);
  static NetworkRef To(const NetworkComponent& component) { return {component.netId()}; }
  // Null when it is not there. The server finds everything, a client what it sees.
  NetworkIdentity* Get() const;
  // For what a client names in a command: null, too, when that client does not see it.
  //   NetworkIdentity* target = aim.SeenBy(connection());
  NetworkIdentity* SeenBy(const Connection* client) const;
  bool operator==(const NetworkRef&) const = default;
};

class NetworkIdentity : public Component {
 public:
  uint32_t netId() const { return netId_; }
  bool IsSpawned() const { return netId_ != 0; }
  Connection* owner() const { return owner_.Get(); }
  // Sorted by connection.
  const std::vector<Observer>& observers() const { return observers_; }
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

  void SetOnServer(bool onServer);
  void WriteSpawn(WireWriter& writer, bool forOwner) const;
  // What changed in this tick and cannot wait.
  void WriteNews(WireWriter& writer, bool forOwner) const;
  void WriteSmoothed(WireWriter& writer, uint32_t tick) const;
  bool HasSmoothedChange() const;
  void ForgetSmoothed();
  void RunHooks();
  // Logs the networked components that it does not know: those on children, and those that came late.
  void ReportStrays() const;

  uint32_t netId_ = 0;
  uint32_t seat_ = 0;  // on the server, among all that are spawned
  Ref<Connection> owner_;
  bool onHost_ = false;  // the program is server and client in one
  bool ownedHere_ = false, onServer_ = false, onClient_ = false, visibleHere_ = true;
  std::string nameInScene_;  // of what exists on both sides from the scene's load; empty for all else
  std::vector<Observer> observers_;
  std::vector<NetworkComponent*> components_;
  std::vector<NetworkComponent*> smoothedComponents_;  // those that have smoothed fields
  std::vector<NetworkComponent*> changedComponents_;   // in this tick
};
