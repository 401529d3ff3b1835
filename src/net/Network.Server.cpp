#include <algorithm>

#include "NetworkProtocol.h"
#include "engine/Program.h"
#include "net/Network.h"

namespace {

// As long as a captain may be idle; a player's running game says something every second.
constexpr double kLongestSilence = 300;
// From its acceptance until it has loaded the scene; a ship has its own time to sign in.
constexpr double kLongestLoading = 45;

}  // namespace

void Connection::Disconnect() {
  if (std::exchange(closing_, true) || IsHost()) return;
  // What is on its way to the client still arrives.
  if (!out_.empty()) network_.serverTransport_->Send(number_, std::exchange(out_, {}));
  network_.serverTransport_->Disconnect(number_);
}

// ---- Start

void Network::StartServer(std::unique_ptr<ServerTransport> transport) {
  HookIntoFrame();
  serverTransport_ = std::move(transport);
  isServer_ = true;
  NetworkManager* manager = Manager();
  if (manager) manager->OnServerStart();
  Scene& scene = Program::Current().scene;
  if (manager && !manager->onlineScene.empty() && scene.currentName() != manager->onlineScene)
    scene.Load(manager->onlineScene);
  else
    StartSceneObjects();
}

void Network::StartHost(std::unique_ptr<ServerTransport> transport) {
  isClient_ = connected_ = true;
  hostConnection_ = &AddConnection(0, "localhost", true);
  StartServer(std::move(transport));
  NetworkManager* manager = Manager();
  if (manager) manager->OnClientStart();
  Accept(*hostConnection_);
  if (manager) manager->OnClientConnect();
  if (!manager || manager->onlineScene.empty() ||
      Program::Current().scene.currentName() == manager->onlineScene) {
    EnterScene(*hostConnection_);
  }
}

void Network::StartSceneObjects() {
  for (NetworkIdentity* object : Program::Current().scene.All<NetworkIdentity>()) {
    if (object->IsSpawned() || object->IsDestroyed()) continue;
    object->inSceneFile_ = true;
    Spawn(object->object());
  }
}

Connection& Network::AddConnection(int number, std::string address, bool isHost) {
  connections_.push_back(
      std::unique_ptr<Connection>(new Connection(*this, number, std::move(address), isHost)));
  connections_.back()->windowStart_ = Program::Current().clock.RealTime();
  return *(connectionByNumber_[number] = connections_.back().get());
}

// ---- Connections come and go

void Network::Accept(Connection& connection) {
  if (std::exchange(connection.accepted_, true)) return;
  connection.acceptedAt_ = Program::Current().clock.RealTime();
  if (!connection.IsHost()) protocol::Append(connection.out_, protocol::ToClient::Accepted);
  if (NetworkManager* manager = Manager()) manager->OnServerConnect(connection);
}

void Network::Reject(Connection& connection) {
  leaving_.push_back({connection.number(), Program::Current().clock.RealTime() + 1});
}

void Network::EnterScene(Connection& connection) {
  if (!connection.accepted_ || std::exchange(connection.inScene_, true)) return;
  if (NetworkManager* manager = Manager()) manager->OnServerAddPlayer(connection);
  RebuildObserved(connection);
}

void Network::Close(Connection& connection, std::string_view reason) {
  if (connection.closing_) return;
  LogWarning("[Network] Connection {} from {} is closed: {}", connection.number(), connection.address(),
             reason);
  connection.out_.clear();
  connection.Disconnect();
}

void Network::EndConnection(Connection& connection) {
  connection.closing_ = true;
  if (NetworkManager* manager = Manager()) manager->OnServerDisconnect(connection);
  for (const uint32_t seat : std::exchange(connection.observed_, {}))
    std::erase(seats_[seat]->observers_, &connection);
  connectionByNumber_.erase(connection.number());
  const auto found = std::find_if(connections_.begin(), connections_.end(),
                                  [&](const auto& each) { return each.get() == &connection; });
  endedConnections_.push_back(std::move(*found));
  connections_.erase(found);
}

void Network::ReceiveFromClients() {
  const double now = Program::Current().clock.RealTime();
  std::erase_if(leaving_, [&](const Leaving& leaving) {
    if (leaving.at > now) return false;
    if (const auto found = connectionByNumber_.find(leaving.connection); found != connectionByNumber_.end())
      found->second->Disconnect();
    return true;
  });
  for (const auto& connection : connections_) {
    if (!connection->waiting_.empty()) RunWaiting(*connection);
    // A game that hangs still has a socket that answers.
    if (connection->IsHost()) continue;
    if (now - connection->windowStart_ > kLongestSilence) Close(*connection, "its game stands still");
    if (connection->accepted_ && !connection->inScene_ && now - connection->acceptedAt_ > kLongestLoading)
      Close(*connection, "it never came to sea");
  }
  if (!serverTransport_) return;
  serverTransport_->Poll(events_);
  for (TransportEvent& event : events_) {
    if (event.kind == TransportEvent::Connected) {
      Connection& connection = AddConnection(event.connection, std::move(event.address), false);
      const NetworkManager* manager = Manager();
      if (NetworkAuthenticator* authenticator = manager ? manager->authenticator.Get() : nullptr) {
        authenticator->OnServerAuthenticate(connection);
      } else {
        Accept(connection);
      }
      continue;
    }
    const auto found = connectionByNumber_.find(event.connection);
    if (found == connectionByNumber_.end()) continue;
    if (event.kind == TransportEvent::Disconnected)
      EndConnection(*found->second);
    else if (!found->second->closing_)
      HandleFrame(*found->second, event.data);
    if (!isServer_) return;  // a message may have stopped the server
  }
}

// ---- What clients send

void Network::HandleFrame(Connection& connection, const Bytes& frame) {
  traffic.bytesIn += frame.size();
  const double now = Program::Current().clock.RealTime();
  if (now - connection.windowStart_ >= 1) {
    connection.windowStart_ = now;
    connection.windowBytes_ = 0;
    connection.windowCalls_ = 0;
  }
  connection.windowBytes_ += frame.size();
  try {
    WireReader reader(frame);
    while (!reader.IsAtEnd() && !connection.closing_) {
      const auto message = reader.Raw(reader.Count(limits.messageFromClient + 64));
      if (connection.windowBytes_ > limits.bytesPerSecond ||
          ++connection.windowCalls_ > limits.callsPerSecond) {
        throw WireError("it sends more than it may");
      }
      HandleClientMessage(connection, message);
    }
  } catch (const std::exception& error) {
    Close(connection, error.what());
  }
}

void Network::HandleClientMessage(Connection& connection, std::span<const uint8_t> message) {
  WireReader reader(message);
  const auto kind = static_cast<protocol::ToServer>(reader.Byte());
  if (!connection.accepted_) {
    // Only the hello is heard.
    if (kind != protocol::ToServer::Message) throw WireError("it speaks before it is accepted");
    uint32_t id;
    std::memcpy(&id, WireReader(reader).Raw(sizeof id).data(), sizeof id);
    const auto found = fromClient_.find(id);
    if (found == fromClient_.end() || found->second.when != When::BeforeAccepted)
      throw WireError("it speaks before it is accepted");
    return HandleCustomMessage(fromClient_, &connection, reader);
  }
  if (kind == protocol::ToServer::Ping) return HandlePing(connection, reader);
  if (kind == protocol::ToServer::Ready) return EnterScene(connection);

  const bool mustWait = MustWait(connection, message);
  const bool overtakes = !connection.gateOpen_ && !mustWait;
  if (!mustWait && (connection.waiting_.empty() || overtakes)) return RunClientMessage(connection, message);
  connection.waiting_.emplace_back(message.begin(), message.end());
  connection.waitingBytes_ += message.size();
  const bool tooMuch = connection.gateOpen_ ? connection.waitingBytes_ > limits.queueBytes
                                            : connection.waiting_.size() > limits.waitingCalls ||
                                                  connection.waitingBytes_ > limits.waitingBytes;
  if (tooMuch) throw WireError("too much of it waits");
}

// Before login everything waits but the calls that serve it.
bool Network::MustWait(const Connection& connection, std::span<const uint8_t> message) const {
  if (connection.gateOpen_) return false;
  WireReader reader(message);
  if (static_cast<protocol::ToServer>(reader.Byte()) != protocol::ToServer::Command) return true;
  reader.Unsigned();
  reader.Byte();
  const uint64_t call = reader.Unsigned();
  return call >= AllCalls().size() || AllCalls()[call]->rule != CommandRule::BeforeLogin;
}

void Network::RunWaiting(Connection& connection) {
  if (!connection.gateOpen_ || connection.closing_) return;
  const Clock& clock = Program::Current().clock;
  const double end = clock.RealTime() + limits.secondsPerFrame;
  try {
    do {
      const Bytes message = std::move(connection.waiting_.front());
      connection.waiting_.pop_front();
      connection.waitingBytes_ -= message.size();
      RunClientMessage(connection, message);
    } while (!connection.waiting_.empty() && !connection.closing_ && clock.RealTime() < end);
  } catch (const std::exception& error) {
    Close(connection, error.what());
  }
}

void Network::RunClientMessage(Connection& connection, std::span<const uint8_t> message) {
  WireReader reader(message);
  switch (static_cast<protocol::ToServer>(reader.Byte())) {
    case protocol::ToServer::Message:
      return HandleCustomMessage(fromClient_, &connection, reader);
    case protocol::ToServer::Command:
      return RunCommand(connection, reader);
    default:
      throw WireError("a message of an unknown kind");
  }
}

void Network::RunCommand(Connection& connection, WireReader& reader) {
  const auto netId = ReadValue<uint32_t>(reader);
  const size_t index = reader.Byte();
  const uint64_t number = reader.Unsigned();
  if (number >= AllCalls().size()) throw WireError("an unknown call");
  const CallInfo& call = *AllCalls()[number];
  NetworkIdentity* object = Find(netId);
  if (!object) return;  // it may have gone while the command was on its way
  if (call.rule != CommandRule::Anyone && object->owner() != &connection)
    throw WireError("a command for an object that is not its own");
  if (index >= object->components_.size()) throw WireError("a command for a component that does not exist");
  call.run(*object->components_[index], reader, Sender{&connection});
}

void Network::HandlePing(Connection& connection, WireReader& reader) {
  const auto sent = ReadValue<double>(reader), echo = ReadValue<double>(reader),
             held = ReadValue<double>(reader);
  const double now = Program::Current().clock.NetworkTime();
  if (const double sample = now - echo - held; echo > 0 && sample >= 0 && sample < 60) {
    const bool first = connection.roundTripTime_ == 0;
    const double difference = sample - connection.roundTripTime_;
    connection.roundTripTime_ += first ? sample : difference / 8;
    connection.roundTripVariance_ +=
        first ? sample / 2 : (std::abs(difference) - connection.roundTripVariance_) / 4;
  }
  Bytes body;
  WireWriter writer(body);
  WriteValue(writer, sent);
  WriteValue(writer, now);
  protocol::Append(connection.out_, protocol::ToClient::Pong, body);
}

// ---- Objects

void Network::Spawn(Object& object, Connection* owner) {
  auto* identity = object.Get<NetworkIdentity>();
  if (!identity) throw std::logic_error(object.name() + " has no NetworkIdentity");
  if (!isServer_ || identity->IsSpawned() || !object.IsActive()) return;
  identity->netId_ = ++lastNetId_;
  spawned_.emplace(identity->netId_, identity);
  GiveSeat(*identity);
  identity->owner_ = owner;
  identity->onServer_ = true;
  identity->visibleHere_ = false;
  if (owner && owner->IsHost()) {
    identity->ownedHere_ = true;
    if (owner->player() == identity) localPlayer_ = identity;
  }
  for (NetworkComponent* component : identity->components_) component->ForgetChanges();
  identity->changedComponents_.clear();
  for (NetworkComponent* component : identity->components_) {
    component->OnServerStart();
    if (!identity->IsSpawned()) return;
  }
  RebuildObservers(*identity);
  if (isClient_) StartOnClient(*identity);
}

void Network::GiveSeat(NetworkIdentity& object) {
  if (freeSeats_.empty()) {
    freeSeats_.push_back(static_cast<uint32_t>(seats_.size()));
    seats_.push_back(nullptr);
    changeOfSeat_.emplace_back();
  }
  object.seat_ = freeSeats_.back();
  freeSeats_.pop_back();
  seats_[object.seat_] = &object;
}

void Network::SpawnPlayer(Connection& connection, Object& object) {
  connection.player_ = object.Get<NetworkIdentity>();
  Spawn(object, &connection);
}

void Network::RemoveOwner(NetworkIdentity& object) {
  if (Connection* owner = object.owner(); owner && owner->player() == &object) owner->player_ = nullptr;
  object.owner_ = nullptr;
}

void Network::Unspawn(NetworkIdentity& object) {
  if (object.onServer_) {
    for (NetworkComponent* component : object.components_) {
      try {
        component->OnServerStop();
      } catch (const std::exception& error) {
        LogError("[{}] OnServerStop failed: {}", component->TypeName(), error.what());
      }
    }
    while (!object.observers_.empty()) Hide(object, *object.observers_.back(), true);
    seats_[object.seat_] = nullptr;
    freeSeats_.push_back(object.seat_);
  }
  spawned_.erase(object.netId_);
  object.netId_ = 0;
  object.onServer_ = object.onClient_ = object.ownedHere_ = false;
}

void Network::StopObjects() {
  while (!spawned_.empty() && isServer_) Unspawn(*spawned_.begin()->second);
}

// ---- Who sees what

void Network::RebuildObservers(NetworkIdentity& object) {
  if (!object.onServer_) return;
  std::vector<Connection*> seeing;
  if (interest_) {
    interest_->FillObservers(object, seeing);
  } else {
    for (const auto& connection : connections_) seeing.push_back(connection.get());
  }
  if (Connection* owner = object.owner()) seeing.push_back(owner);
  std::erase_if(
      seeing, [](const Connection* connection) { return !connection->IsInScene() || connection->closing_; });
  std::sort(seeing.begin(), seeing.end());
  seeing.erase(std::unique(seeing.begin(), seeing.end()), seeing.end());
  if (seeing == object.observers_) return;
  const auto before = object.observers_;
  std::vector<Connection*> changed;
  std::set_difference(before.begin(), before.end(), seeing.begin(), seeing.end(),
                      std::back_inserter(changed));
  for (Connection* connection : changed) Hide(object, *connection, true);
  changed.clear();
  std::set_difference(seeing.begin(), seeing.end(), before.begin(), before.end(),
                      std::back_inserter(changed));
  for (Connection* connection : changed) Show(object, *connection);
}

void Network::RebuildObserved(Connection& connection) {
  for (const auto& [netId, object] : spawned_) RebuildObserved(connection, *object);
}

void Network::RebuildObserved(Connection& connection, NetworkIdentity& object) {
  SetObserved(object, connection,
              object.owner() == &connection || !interest_ || interest_->MaySee(object, connection));
}

void Network::SetObserved(NetworkIdentity& object, Connection& connection, bool sees) {
  if (!object.onServer_ || object.IsObservedBy(connection) == sees) return;
  if (sees)
    Show(object, connection);
  else
    Hide(object, connection, true);
}

void Network::Show(NetworkIdentity& object, Connection& connection) {
  if (!connection.inScene_ || connection.closing_) return;
  object.observers_.insert(std::lower_bound(object.observers_.begin(), object.observers_.end(), &connection),
                           &connection);
  connection.observed_.push_back(object.seat_);
  if (connection.IsHost()) {
    object.visibleHere_ = true;
    object.visibleHereChanged.Raise(true);
    return;
  }
  Bytes body;
  WireWriter writer(body);
  const bool own = object.owner() == &connection;
  WriteValue(writer, object.netId_);
  WriteValue(writer, static_cast<uint8_t>(own ? (connection.player() == &object ? 2 : 1) : 0));
  WriteValue(writer, object.inSceneFile_);
  WriteValue(writer, object.inSceneFile_ ? object.object().PathInTree() : object.object().name());
  WriteValue(writer, object.object().position());
  object.WriteSpawn(writer, own);
  protocol::Append(connection.out_, protocol::ToClient::Spawn, body);
}

void Network::Hide(NetworkIdentity& object, Connection& connection, bool tell) {
  std::erase(object.observers_, &connection);
  const auto found = std::find(connection.observed_.begin(), connection.observed_.end(), object.seat_);
  if (found != connection.observed_.end()) {
    *found = connection.observed_.back();
    connection.observed_.pop_back();
  }
  if (connection.IsHost()) {
    object.visibleHere_ = false;
    object.visibleHereChanged.Raise(false);
  } else if (tell && !connection.closing_) {
    Bytes body;
    WireWriter(body).Unsigned(object.netId_);
    protocol::Append(connection.out_, protocol::ToClient::Remove, body);
  }
}

// ---- The end of a tick

void Network::EncodeChanges() {
  changes_.clear();
  WireWriter writer(changes_);
  for (size_t i = 0; i < changedObjects_.size(); ++i) {
    NetworkIdentity* object = changedObjects_[i].Get();
    if (!object || !object->IsSpawned() || object->changedComponents_.empty()) continue;
    // Each version behind its length, as it will stand in a frame. Its length takes as many bytes as it
    // needs, so the body is written first and turned round.
    const auto encode = [&](bool forOwner, uint32_t& start, uint32_t& size) {
      start = static_cast<uint32_t>(changes_.size());
      writer.Byte(static_cast<uint8_t>(protocol::ToClient::Change));
      if (!object->WriteChange(writer, forOwner)) {
        changes_.resize(start);
        size = 0;
        return;
      }
      const size_t body = changes_.size() - start;
      writer.Unsigned(body);
      std::rotate(changes_.begin() + start, changes_.begin() + start + static_cast<ptrdiff_t>(body),
                  changes_.end());
      size = static_cast<uint32_t>(changes_.size()) - start;
    };
    Change& change = changeOfSeat_[object->seat_];
    changedSeats_.push_back(object->seat_);
    change.owner = object->owner() ? object->owner()->number() : -1;
    encode(false, change.start, change.size);
    change.ownerStart = change.start;
    change.ownerSize = change.size;
    const auto& changed = object->changedComponents_;
    const bool hasPrivate =
        std::any_of(changed.begin(), changed.end(),
                    [](const NetworkComponent* component) { return component->IsForOwnerOnly(); });
    if (hasPrivate && object->owner()) encode(true, change.ownerStart, change.ownerSize);
    for (NetworkComponent* component : object->changedComponents_) component->ForgetChanges();
    object->changedComponents_.clear();
  }
  if (!isClient_) return changedObjects_.clear();
  for (const auto& object : std::exchange(changedObjects_, {})) {
    if (object && object->onClient_) object->RunHooks();
  }
}

void Network::SendToClients() {
  // Which ships have moved is chance to the processor, and a wrong guess costs it more than a copy. So there
  // is no question: what has not changed has the length 0, and every copy has a length that almost all
  // changes fit into. Both sides have room for it.
  constexpr size_t kCopied = 32;
  changes_.resize(changes_.size() + kCopied);
  Bytes frame;  // one for all: it stays in the processor's cache
  for (const auto& connection : connections_) {
    if (connection->IsHost() || connection->closing_) continue;
    const Bytes calls = std::exchange(connection->out_, {});
    size_t size = calls.size();
    const size_t room = size + (connection->observed_.size() + 1) * kCopied;
    if (frame.size() < room) frame.resize(room);
    std::copy(calls.begin(), calls.end(), frame.begin());
    for (const uint32_t seat : connection->observed_) {
      const Change& change = changeOfSeat_[seat];
      const bool isOwn = change.owner == connection->number();
      const uint8_t* from = changes_.data() + (isOwn ? change.ownerStart : change.start);
      const size_t length = isOwn ? change.ownerSize : change.size;
      std::memcpy(frame.data() + size, from, kCopied);
      if (length > kCopied) {
        frame.resize(frame.size() + length);
        std::memcpy(frame.data() + size + kCopied, from + kCopied, length - kCopied);
      }
      size += length;
    }
    if (size == 0) continue;
    traffic.bytesOut += size;
    serverTransport_->Send(connection->number(), {frame.data(), size});
  }
  for (const uint32_t seat : changedSeats_) changeOfSeat_[seat] = {};
  changedSeats_.clear();
}
