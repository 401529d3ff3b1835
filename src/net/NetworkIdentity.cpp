#include "net/NetworkIdentity.h"

#include <algorithm>

#include "net/Network.h"

NetworkRef NetworkRef::To(const NetworkIdentity* identity) {
  return {identity ? identity->netId() : 0};
}
NetworkIdentity* NetworkRef::Get() const {
  return Network::Current().Find(netId);
}

bool NetworkIdentity::IsObservedBy(const Connection& connection) const {
  return std::binary_search(observers_.begin(), observers_.end(), &connection);
}

void NetworkIdentity::OnCreate() {
  onHost_ = Network::Current().IsHost();
  for (const auto& component : object().components()) {
    auto* networked = CastComponent<NetworkComponent>(component.get());
    if (!networked) continue;
    networked->identity_ = this;
    networked->index_ = static_cast<uint8_t>(components_.size());
    components_.push_back(networked);
  }
}

void NetworkIdentity::OnDestroy() {
  if (IsSpawned()) Network::Current().Unspawn(*this);
}

void NetworkIdentity::WriteSpawn(WireWriter& writer, bool forOwner) const {
  for (const NetworkComponent* component : components_) {
    if (forOwner || !component->IsForOwnerOnly()) component->WriteFull(writer);
  }
}

bool NetworkIdentity::WriteChange(WireWriter& writer, bool forOwner) const {
  bool any = false;
  for (const NetworkComponent* component : changedComponents_) {
    if (!forOwner && component->IsForOwnerOnly()) continue;
    if (!std::exchange(any, true)) writer.Unsigned(netId_);
    writer.Byte(component->index_);
    component->WriteChange(writer);
  }
  return any;
}

void NetworkIdentity::RunHooks() {
  for (NetworkComponent* component : components_) component->RunHooks();
}
