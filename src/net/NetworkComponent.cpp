#include "net/NetworkComponent.h"

#include <algorithm>

#include "net/Network.h"

// ---- SyncedField

SyncedField::SyncedField(NetworkComponent* owner) : owner_(owner) {
  if (owner->fields_.size() >= 64)
    throw std::logic_error("a networked component has at most 64 synchronised fields");
  bit_ = uint64_t{1} << owner->fields_.size();
  owner->fields_.push_back(this);
}

void SyncedField::MarkChanged() {
  const bool isFirst = std::exchange(owner_->changed_, owner_->changed_ | bit_) == 0;
  NetworkIdentity* identity = owner_->identity_;
  if (!identity && isFirst && owner_->IsRunning()) owner_->ReportStray();
  if (!identity || !identity->onServer_) return;
  if (identity->onClient_) owner_->hooks_ |= bit_;
  if (!isFirst) return;
  if (identity->changedComponents_.empty()) Network::Current().changedSeats_.push_back(identity->seat_);
  identity->changedComponents_.push_back(owner_);
}

void SyncedField::LogRefusal() const {
  LogError("[{}] A synchronised value is too large to travel. The old one stays.", owner_->TypeName());
}

void SyncedField::MarkHook() {
  owner_->hooks_ |= bit_;
}

void SyncedField::MarkSmoothed() {
  owner_->smoothed_ |= bit_;
}

void SyncedField::MarkUrgent() {
  MarkChanged();
  owner_->urgent_ |= bit_;
}

bool SyncedField::HooksRunHere() const {
  const NetworkIdentity* identity = owner_->identity_;
  return identity && identity->onHost_;
}

// ---- NetworkComponent

bool NetworkComponent::IsClient() const {
  return identity_ && identity_->onClient_;
}
bool NetworkComponent::IsOwner() const {
  return identity_ && identity_->ownedHere_;
}
uint32_t NetworkComponent::netId() const {
  return identity_ ? identity_->netId() : 0;
}
Connection* NetworkComponent::connection() const {
  return identity_ ? identity_->owner() : nullptr;
}
Connection* NetworkComponent::HostConnection() const {
  return Network::Current().hostConnection();
}

bool NetworkComponent::RunsHere(Target target, Receivers to, const CallInfo& info) const {
  const Network& network = Network::Current();
  if (!network.IsHost() || !IsServer()) return false;
  Connection* host = network.hostConnection();
  switch (target) {
    case Target::Server:
      return info.rule.from == CommandRule::BeforeLogin || host->IsLoginGateOpen();
    case Target::Owner:
      return connection() == host;
    case Target::Connections:
      return std::ranges::count(to, host) > 0;
    case Target::Observers:
      return IsForOwnerOnly() ? IsOwner() : identity_->IsVisibleHere();
  }
  return false;
}

bool NetworkComponent::NeedsWire(Target target, Receivers to, const CallInfo& info) const {
  const Network& network = Network::Current();
  if (!identity_) ReportStray();
  if (target == Target::Server) {
    if (network.IsHost()) return !RunsHere(target, to, info);
    if (!network.IsClient()) LogError("[Network] Command {} needs a client.", info.name);
    if (network.IsConnected() && !IsClient())
      LogWarning("[Network] {} is not sent: the server doesn't know the object.", info.name);
    return network.IsConnected() && IsClient();
  }
  if (!network.IsServer()) {
    LogError("[Network] {} can be sent by the server only.", info.name);
    return false;
  }
  if (!IsServer()) {
    LogWarning("[Network] {} is not sent: the object is not spawned.", info.name);
    return false;
  }
  if (target == Target::Observers) return !identity_->observers().empty();
  const auto isFar = [](const Connection* client) { return client && !client->IsHost(); };
  return target == Target::Owner ? isFar(connection()) : std::ranges::any_of(to, isFar);
}

void NetworkComponent::ReportStray() const {
  const auto* identity = object().GetUpwards<NetworkIdentity>();
  if (!identity) return;
  LogError(
      "[{}] It is not networked, because it came to {} too late, or to a child. Add it beside the "
      "NetworkIdentity while the object is built.",
      TypeName(), identity->object().name());
}

void NetworkComponent::SendBytes(Target target, Receivers to, const CallInfo& info, const Bytes& arguments) {
  Connection* const owner = connection();
  Network::Current().SendCall(*this, target == Target::Server,
                              target == Target::Observers && !IsForOwnerOnly(),
                              target == Target::Connections ? to : Receivers(&owner, 1), info, arguments);
}

void NetworkComponent::WriteFull(WireWriter& writer) const {
  for (const SyncedField* field : fields_) field->WriteFull(writer);
}

void NetworkComponent::WriteFields(WireWriter& writer, uint64_t which) const {
  if (which == 0) return;
  writer.Byte(index_);
  writer.Unsigned(which);
  for (size_t i = 0; i < fields_.size() && which >> i != 0; ++i) {
    if (which >> i & 1) fields_[i]->WriteChange(writer);
  }
}

uint64_t NetworkComponent::RecentlySmoothed(uint32_t tick) {
  const uint32_t span = tick / kMostTicksBetween;
  if (span != span_) {
    lessRecent_ = span == span_ + 1 ? recent_ : 0;
    recent_ = 0;
    span_ = span;
  }
  recent_ |= changed_ & smoothed_;
  return recent_ | lessRecent_;
}

void NetworkComponent::ReadFull(WireReader& reader) {
  for (SyncedField* field : fields_) field->ReadFull(reader);
}

void NetworkComponent::ReadChange(WireReader& reader) {
  const uint64_t mask = reader.Unsigned();
  if (fields_.size() < 64 && mask >> fields_.size() != 0)
    throw WireError("a change of a field that does not exist");
  for (size_t i = 0; i < fields_.size(); ++i) {
    if (mask >> i & 1) fields_[i]->ReadChange(reader);
  }
}

void NetworkComponent::RunHooks() {
  const uint64_t due = std::exchange(hooks_, 0);
  for (size_t i = 0; i < fields_.size() && due >> i != 0; ++i) {
    if ((due >> i & 1) == 0) continue;
    call_detail::Guard(TypeName(), "A hook", [&] { fields_[i]->RunHook(); });
  }
}

void NetworkComponent::ForgetChanges() {
  for (size_t i = 0; i < fields_.size(); ++i) {
    if (changed_ >> i & 1) fields_[i]->ForgetChange();
  }
  changed_ = urgent_ = 0;
}
