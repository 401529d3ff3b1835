#include "net/NetworkIdentity.h"

#include <algorithm>

#include "net/Network.h"

NetworkRef NetworkRef::To(const NetworkIdentity* identity) {
  return {identity ? identity->netId() : 0};
}
NetworkIdentity* NetworkRef::Get() const {
  return Network::Current().Find(netId);
}

NetworkIdentity* NetworkRef::SeenBy(const Connection* client) const {
  NetworkIdentity* identity = Get();
  return identity && client && identity->IsObservedBy(*client) ? identity : nullptr;
}

bool NetworkIdentity::IsObservedBy(const Connection& connection) const {
  return std::ranges::binary_search(observers_, &connection, {}, &Observer::connection);
}

void NetworkIdentity::OnCreate() {
  onHost_ = Network::Current().IsHost();
  for (const auto& component : object().components()) {
    auto* networked = CastComponent<NetworkComponent>(component.get());
    if (!networked) continue;
    networked->identity_ = this;
    networked->index_ = static_cast<uint8_t>(components_.size());
    components_.push_back(networked);
    if (networked->smoothed_ != 0 && !networked->IsForOwnerOnly()) smoothedComponents_.push_back(networked);
  }
}

void NetworkIdentity::ReportStrays() const {
  for (const NetworkComponent* component : object().GetAllBelow<NetworkComponent>(Object::Which::All)) {
    if (!component->identity_ && component->object().GetUpwards<NetworkIdentity>() == this)
      component->ReportStray();
  }
}

void NetworkIdentity::OnDestroy() {
  if (IsSpawned()) Network::Current().Unspawn(*this);
}

void NetworkIdentity::SetOnServer(bool onServer) {
  onServer_ = onServer;
  for (NetworkComponent* component : components_) component->onServer_ = onServer;
}

void NetworkIdentity::WriteSpawn(WireWriter& writer, bool forOwner) const {
  for (const NetworkComponent* component : components_) {
    if (forOwner || !component->IsForOwnerOnly()) component->WriteFull(writer);
  }
}

void NetworkIdentity::WriteNews(WireWriter& writer, bool forOwner) const {
  for (const NetworkComponent* component : changedComponents_) {
    if (forOwner || !component->IsForOwnerOnly()) component->WriteFields(writer, component->News());
  }
}

void NetworkIdentity::WriteSmoothed(WireWriter& writer, uint32_t tick) const {
  for (NetworkComponent* component : smoothedComponents_)
    component->WriteFields(writer, component->RecentlySmoothed(tick));
}

bool NetworkIdentity::HasSmoothedChange() const {
  return std::ranges::any_of(smoothedComponents_, [](const NetworkComponent* component) {
    return (component->changed_ & component->smoothed_) != 0;
  });
}

void NetworkIdentity::ForgetSmoothed() {
  for (NetworkComponent* component : smoothedComponents_) component->recent_ = component->lessRecent_ = 0;
}

void NetworkIdentity::RunHooks() {
  for (NetworkComponent* component : components_) component->RunHooks();
}
