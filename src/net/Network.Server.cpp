#include <algorithm>

#include "NetworkProtocol.h"
#include "engine/Clock.h"
#include "engine/FrameCost.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "net/Network.h"

namespace {

// As long as a captain may be idle; a player's running game says something every second.
constexpr double kLongestSilence = 300;
// From its acceptance until it has loaded the scene; a ship has its own time to sign in.
constexpr double kLongestLoading = 45;

// Those who have loaded the scene come to sea one by one, and go one by one when their line has ended: after
// a restart, or when a line to many of them breaks, it is all captains at once. They have what the others
// leave of a frame, but not more than this.
constexpr double kFrame = 1.0 / 60, kMostToComeAndGo = 0.008;
struct Crowd {
  std::deque<Ref<Connection>> going, coming;
  double secondsInLastFrame = 0;
};
const ProgramLocal<Crowd> crowd;

// The command that a message holds; null for other messages.
const CallInfo* CommandIn(std::span<const uint8_t> message) {
  WireReader reader(message);
  if (static_cast<protocol::ToServer>(reader.Byte()) != protocol::ToServer::Command) return nullptr;
  reader.Unsigned();  // the object
  reader.Byte();      // its component
  const uint64_t number = reader.Unsigned();
  if (number >= AllCalls().size()) throw WireError("an unknown call");
  if (!AllCalls()[number]->isCommand) throw WireError("a call that only the server may make");
  return AllCalls()[number];
}

constexpr double kSecondsBetweenReports = 60;

auto IsBy(const Connection& connection) {
  return [&connection](const Observer& observer) { return observer.connection == &connection; };
}

void Remove(std::vector<uint32_t>& seats, uint32_t seat) {
  const auto found = std::find(seats.begin(), seats.end(), seat);
  *found = seats.back();
  seats.pop_back();
}

}  // namespace

void Connection::OpenLoginGate() {
  gateOpen_ = true;
  if (!IsHost()) network_.serverTransport_->KeepPlace(number_);
}

void Connection::Disconnect() {
  if (std::exchange(closing_, true) || IsHost()) return;
  // What is on its way to the client still arrives.
  if (!out_.empty()) network_.serverTransport_->Send(number_, std::exchange(out_, {}));
  network_.serverTransport_->Disconnect(number_);
}

// Whether a command may run now by its rule. Counts what is dropped.
bool Connection::Use(const CallInfo& command) {
  const double now = Clock::Current().RealTime();
  auto found = std::ranges::find(allowances_, &command, &Allowance::command);
  if (found == allowances_.end()) found = allowances_.insert(found, {&command});
  const double cost = 1 / command.rule.perSecond, atOnce = std::max(0.0, 1 - cost);
  constexpr double kRounding = 1e-6;
  if (found->usedUntil > now + atOnce + kRounding) {
    if (command.rule.tooOften == CommandRule::Waits) return false;
    ++found->dropped;
    if (dropsReportedAt_ == 0) dropsReportedAt_ = now + kSecondsBetweenReports;
    return false;
  }
  found->usedUntil = std::max(found->usedUntil, now) + cost;
  return true;
}

// One line for all that was dropped.
void Connection::ReportDrops() {
  if (dropsReportedAt_ == 0) return;
  dropsReportedAt_ = 0;
  std::string calls;
  for (Allowance& allowance : allowances_) {
    if (const int dropped = std::exchange(allowance.dropped, 0); dropped > 0)
      calls += fmt::format(" {} ({})", allowance.command->name, dropped);
  }
  LogWarning("[Network] Connection {} from {} sent commands too often; these were dropped:{}", number_,
             address_, calls);
}

// ---- Start

void Network::StartServer(std::unique_ptr<ServerTransport> transport) {
  HookIntoFrame();
  serverTransport_ = std::move(transport);
  isServer_ = true;
  NetworkManager* manager = Manager();
  if (manager) manager->OnServerStart();
  Scene& scene = Scene::Current();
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
  if (!manager || manager->onlineScene.empty() || Scene::Current().currentName() == manager->onlineScene) {
    EnterScene(*hostConnection_);
  }
}

void Network::StartSceneObjects() {
  NameSceneObjects();
  for (NetworkIdentity* object : Scene::Current().All<NetworkIdentity>()) {
    if (!object->IsSpawned() && !object->IsDestroyed()) Spawn(object->object());
  }
}

Connection& Network::AddConnection(int number, std::string address, bool isHost) {
  connections_.push_back(
      std::unique_ptr<Connection>(new Connection(*this, number, std::move(address), isHost)));
  connections_.back()->windowStart_ = Clock::Current().RealTime();
  return *(connectionByNumber_[number] = connections_.back().get());
}

// ---- Connections come and go

void Network::Accept(Connection& connection) {
  if (std::exchange(connection.accepted_, true)) return;
  connection.acceptedAt_ = Clock::Current().RealTime();
  if (!connection.IsHost()) protocol::Append(connection.out_, protocol::ToClient::Accepted);
  if (NetworkManager* manager = Manager()) manager->OnServerConnect(connection);
}

void Network::Reject(Connection& connection) {
  leaving_.push_back({connection.number(), Clock::Current().RealTime() + 1});
}

void Network::EnterScene(Connection& connection) {
  if (!connection.accepted_ || std::exchange(connection.inScene_, true)) return;
  if (NetworkManager* manager = Manager()) manager->OnServerAddPlayer(connection);
  if (!interest_) {
    for (const auto& [netId, object] : spawned_) SetObserved(*object, connection, true);
    return;
  }
  std::vector<NetworkIdentity*> seen;
  interest_->FillSeen(connection, seen);
  for (NetworkIdentity* object : seen) SetObserved(*object, connection, true);
}

void Network::Close(Connection& connection, std::string_view reason) {
  if (connection.closing_) return;
  LogWarning("[Network] Connection {} from {} is closed: {}", connection.number(), connection.address(),
             reason);
  connection.out_.clear();
  connection.Disconnect();
}

void Network::EndConnection(Connection& connection) {
  connection.ReportDrops();
  if (NetworkManager* manager = Manager())
    call_detail::Guard("NetworkManager", "OnServerDisconnect",
                       [&] { manager->OnServerDisconnect(connection); });
  for (const auto& seats : std::exchange(connection.observed_, {})) {
    for (const uint32_t seat : seats) std::erase_if(objectOfSeat_[seat]->observers_, IsBy(connection));
  }
  const auto found = std::find_if(connections_.begin(), connections_.end(),
                                  [&](const auto& each) { return each.get() == &connection; });
  endedConnections_.push_back(std::move(*found));
  connections_.erase(found);
}

void Network::ReceiveFromClients() {
  isReceiving_ = true;
  const Clock& clock = Clock::Current();
  const double now = clock.RealTime();
  std::erase_if(leaving_, [&](const Leaving& leaving) {
    if (leaving.at > now) return false;
    if (const auto found = connectionByNumber_.find(leaving.connection); found != connectionByNumber_.end())
      found->second->Disconnect();
    return true;
  });
  secondsInFrame_ = 0;
  for (const auto& connection : connections_) {
    connection->secondsInFrame_ = 0;
    if (!connection->waiting_.empty()) RunWaiting(*connection);
    if (connection->dropsReportedAt_ != 0 && now >= connection->dropsReportedAt_) connection->ReportDrops();
    // A game that hangs still has a socket that answers.
    if (connection->IsHost()) continue;
    if (now - connection->windowStart_ > kLongestSilence) Close(*connection, "its game stands still");
    if (connection->accepted_ && !connection->inScene_ && now - connection->acceptedAt_ > kLongestLoading)
      Close(*connection, "it never came to sea");
  }
  if (serverTransport_) {
    serverTransport_->Poll(events_);
    for (TransportEvent& event : events_) HandleEvent(event);
  }
  LetComeAndGo();
  isReceiving_ = false;
  if (std::exchange(stopsAfterwards_, false)) Stop();
}

void Network::LetComeAndGo() {
  auto& [going, coming, secondsInLastFrame] = *crowd;
  const Clock& clock = Clock::Current();
  const double start = clock.RealTime();
  const double left = kFrame - (FrameCost::OfLastFrame().whole / 1000 - secondsInLastFrame);
  const double end = start + std::clamp(left, 0.0, kMostToComeAndGo);
  // One of them at least, however slow the machine is.
  while (!going.empty() || !coming.empty()) {
    auto& queue = going.empty() ? coming : going;
    const Ref<Connection> next = std::move(queue.front());
    queue.pop_front();
    if (!next) continue;
    if (&queue == &going)
      EndConnection(*next);
    else if (!next->closing_)
      BringToSea(*next);
    else
      continue;
    if (clock.RealTime() >= end) break;
  }
  secondsInLastFrame = clock.RealTime() - start;
}

void Network::BringToSea(Connection& connection) {
  try {
    EnterScene(connection);
  } catch (const std::exception& error) {
    Close(connection, error.what());
  }
}

void Network::HandleEvent(TransportEvent& event) {
  if (event.kind == TransportEvent::Connected)
    return Welcome(AddConnection(event.connection, std::move(event.address), false));
  const auto found = connectionByNumber_.find(event.connection);
  if (found == connectionByNumber_.end()) return;
  if (event.kind == TransportEvent::Disconnected) {
    found->second->closing_ = true;
    crowd->going.emplace_back(*found->second);
    connectionByNumber_.erase(found);
  } else if (!found->second->closing_) {
    HandleFrame(*found->second, event.data);
  }
}

void Network::Welcome(Connection& connection) {
  const NetworkManager* manager = Manager();
  NetworkAuthenticator* authenticator = manager ? manager->authenticator.Get() : nullptr;
  try {
    if (authenticator)
      authenticator->OnServerAuthenticate(connection);
    else
      Accept(connection);
  } catch (const std::exception& error) {
    Close(connection, error.what());
  }
}

// ---- What clients send

void Network::HandleFrame(Connection& connection, const Bytes& frame) {
  traffic.bytesIn += frame.size();
  const double now = Clock::Current().RealTime();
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
  if (kind == protocol::ToServer::Ready) {
    crowd->coming.emplace_back(connection);
    return;
  }

  const CallInfo* command = CommandIn(message);
  const Turn turn = TurnOf(connection, command, true);
  if (turn == Turn::Now) return RunClientMessage(connection, message);
  if (turn == Turn::Never) return;
  connection.waiting_.emplace_back(message.begin(), message.end());
  connection.waitingBytes_ += message.size();
  const bool tooMuch = connection.gateOpen_ ? connection.waitingBytes_ > limits.queueBytes
                                            : connection.waiting_.size() > limits.waitingCalls ||
                                                  connection.waitingBytes_ > limits.waitingBytes;
  if (tooMuch) throw WireError("too much of it waits");
}

// Before login everything waits but the commands that serve it, and those too when many captains come at
// once. After it what comes too fast waits, and all that comes behind it.
Network::Turn Network::TurnOf(Connection& connection, const CallInfo* command, bool isNew) {
  const bool waits = command && command->rule.tooOften == CommandRule::Waits;
  if (command && !waits && isNew && !connection.Use(*command)) return Turn::Never;
  if (!connection.gateOpen_) {
    const bool isLogin = command && command->rule.from == CommandRule::BeforeLogin;
    return isLogin && secondsInFrame_ < limits.secondsOfAll ? Turn::Now : Turn::Later;
  }
  if (isNew && !connection.waiting_.empty()) return Turn::Later;
  const double share = secondsInFrame_ < limits.secondsOfAll ? limits.secondsPerFrame : limits.leastSeconds;
  if (connection.secondsInFrame_ >= share) return Turn::Later;
  return waits && !connection.Use(*command) ? Turn::Later : Turn::Now;
}

void Network::RunWaiting(Connection& connection) {
  try {
    const auto isNext = [&](const Bytes& message) {
      return TurnOf(connection, CommandIn(message), false) == Turn::Now;
    };
    while (!connection.closing_) {
      // What signs a captain in passes by all that waits for it; after that one waits for the other.
      const size_t all = connection.waiting_.size(),
                   mayRun = connection.gateOpen_ ? std::min<size_t>(all, 1) : all;
      const auto end = connection.waiting_.begin() + static_cast<ptrdiff_t>(mayRun);
      const auto next = std::find_if(connection.waiting_.begin(), end, isNext);
      if (next == end) return;
      const Bytes message = std::move(*next);
      connection.waiting_.erase(next);
      connection.waitingBytes_ -= message.size();
      RunClientMessage(connection, message);
    }
  } catch (const std::exception& error) {
    Close(connection, error.what());
  }
}

void Network::RunClientMessage(Connection& connection, std::span<const uint8_t> message) {
  const Clock& clock = Clock::Current();
  const double start = clock.RealTime();
  WireReader reader(message);
  const auto kind = static_cast<protocol::ToServer>(reader.Byte());
  if (kind == protocol::ToServer::Message)
    HandleCustomMessage(fromClient_, &connection, reader);
  else if (kind == protocol::ToServer::Command)
    RunCommand(connection, reader);
  else
    throw WireError("a message of an unknown kind");
  const double taken = clock.RealTime() - start;
  connection.secondsInFrame_ += taken;
  secondsInFrame_ += taken;
}

void Network::RunCommand(Connection& connection, WireReader& reader) {
  const auto netId = ReadValue<uint32_t>(reader);
  const size_t index = reader.Byte();
  const CallInfo& call = *AllCalls()[reader.Unsigned()];
  NetworkIdentity* object = Find(netId);
  if (!object) return;  // it may have gone while the command was on its way
  if (call.rule.from != CommandRule::Anyone && object->owner() != &connection)
    throw WireError("a command for an object that is not its own");
  if (index >= object->components_.size()) throw WireError("a command for a component that does not exist");
  call.run(*object->components_[index], reader, Sender{&connection});
}

void Network::HandlePing(Connection& connection, WireReader& reader) {
  const auto sent = ReadValue<double>(reader), echo = ReadValue<double>(reader),
             held = ReadValue<double>(reader);
  const double now = Clock::Current().NetworkTime();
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
  identity->ForgetSmoothed();
  identity->ReportStrays();
  for (NetworkComponent* component : identity->components_) {
    call_detail::Guard(component->TypeName(), "OnServerStart", [component] { component->OnServerStart(); });
    if (!identity->IsSpawned()) return;
  }
  RebuildObservers(*identity);
  if (isClient_) StartOnClient(*identity);
}

void Network::GiveSeat(NetworkIdentity& object) {
  if (freeSeats_.empty()) {
    freeSeats_.push_back(static_cast<uint32_t>(seats_.size()));
    seats_.emplace_back();
    objectOfSeat_.push_back(nullptr);
  }
  object.seat_ = freeSeats_.back();
  freeSeats_.pop_back();
  seats_[object.seat_].changedAt = 0;
  objectOfSeat_[object.seat_] = &object;
}

void Network::SpawnPlayer(Connection& connection, Object& object) {
  auto* identity = object.Get<NetworkIdentity>();
  connection.player_ = identity;
  if (!identity || !identity->IsSpawned()) return Spawn(object, &connection);
  // A player comes back to an object that has stayed: the client gets it anew, as its own.
  SetObserved(*identity, connection, false);
  identity->owner_ = &connection;
  RebuildObservers(*identity);
}

void Network::RemoveOwner(NetworkIdentity& object) {
  if (Connection* owner = object.owner(); owner && owner->player() == &object) owner->player_ = nullptr;
  object.owner_ = nullptr;
}

void Network::Unspawn(NetworkIdentity& object) {
  if (object.onServer_) {
    for (NetworkComponent* component : object.components_)
      call_detail::Guard(component->TypeName(), "OnServerStop", [component] { component->OnServerStop(); });
    while (!object.observers_.empty()) Hide(object, *object.observers_.back().connection, true);
    objectOfSeat_[object.seat_] = nullptr;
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

void InterestManagement::FillSeen(Connection& connection, std::vector<NetworkIdentity*>& objects) {
  for (const auto& [netId, object] : Network::Current().spawned()) {
    if (MaySee(*object, connection)) objects.push_back(object);
  }
}

void Network::RebuildObservers(NetworkIdentity& object) {
  if (!object.onServer_) return;
  std::vector<Observer> seeing;
  if (interest_) {
    interest_->FillObservers(object, seeing);
  } else {
    for (const auto& connection : connections_) seeing.push_back({connection.get()});
  }
  Connection* owner = object.owner();
  if (owner && std::none_of(seeing.begin(), seeing.end(), IsBy(*owner))) seeing.push_back({owner});
  std::erase_if(seeing, [](const Observer& observer) {
    return !observer.connection->IsInScene() || observer.connection->closing_;
  });
  if (!std::ranges::is_sorted(seeing, {}, &Observer::connection))
    std::ranges::sort(seeing, {}, &Observer::connection);
  if (seeing == object.observers_) return;
  std::vector<Observer> gone, arrived;
  auto before = object.observers_.begin();
  for (const Observer& observer : seeing) {
    while (before != object.observers_.end() && before->connection < observer.connection)
      gone.push_back(*before++);
    if (before == object.observers_.end() || before->connection != observer.connection)
      arrived.push_back(observer);
    else
      SetPace(object, *before++, observer.pace);
  }
  gone.insert(gone.end(), before, object.observers_.end());
  for (const Observer& observer : gone) Hide(object, *observer.connection, true);
  for (const Observer& observer : arrived) Show(object, *observer.connection, observer.pace);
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

void Network::SetPace(const NetworkIdentity& object, Observer& observer, Pace pace) {
  if (observer.pace == pace) return;
  Connection& connection = *observer.connection;
  Remove(connection.observed_[static_cast<size_t>(observer.pace)], object.seat_);
  connection.observed_[static_cast<size_t>(pace)].push_back(object.seat_);
  observer.pace = pace;
  // What the old pace still held back.
  const Seat& seat = seats_[object.seat_];
  if (seat.changedAt + kMostTicksBetween > tick_ && !connection.IsHost())
    connection.out_.insert(connection.out_.end(), seat.message.begin(), seat.message.begin() + seat.size);
}

void Network::Show(NetworkIdentity& object, Connection& connection, Pace pace) {
  if (!connection.inScene_ || connection.closing_) return;
  object.observers_.insert(
      std::ranges::lower_bound(object.observers_, &connection, {}, &Observer::connection),
      {&connection, pace});
  connection.observed_[static_cast<size_t>(pace)].push_back(object.seat_);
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
  const bool isInScene = !object.nameInScene_.empty();
  WriteValue(writer, isInScene);
  WriteValue(writer, isInScene ? object.nameInScene_ : object.object().name());
  WriteValue(writer, object.object().position());
  call_detail::Guard(object.object().name(), "Showing it", [&] {
    object.WriteSpawn(writer, own);
    protocol::Append(connection.out_, protocol::ToClient::Spawn, body);
  });
}

void Network::Hide(NetworkIdentity& object, Connection& connection, bool tell) {
  const auto observer = std::find_if(object.observers_.begin(), object.observers_.end(), IsBy(connection));
  if (observer == object.observers_.end()) return;
  Remove(connection.observed_[static_cast<size_t>(observer->pace)], object.seat_);
  object.observers_.erase(observer);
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
  ++tick_;
  const auto changed = std::exchange(changedObjects_, {});
  for (const auto& object : changed) {
    if (!object || !object->IsSpawned() || object->changedComponents_.empty()) continue;
    call_detail::Guard(object->object().name(), "Sending its changes", [&] { EncodeChange(*object); });
    for (NetworkComponent* component : object->changedComponents_) component->ForgetChanges();
    object->changedComponents_.clear();
  }
  if (!isClient_) return;
  for (const auto& object : changed) {
    if (object && object->onClient_) object->RunHooks();
  }
}

// What cannot wait goes to all observers at once. Smoothed fields lie on the object's seat until each
// observer's turn comes.
void Network::EncodeChange(NetworkIdentity& object) {
  bool isPublic = false, isPrivate = false;
  for (const NetworkComponent* component : object.changedComponents_) {
    if (component->News() != 0) (component->IsForOwnerOnly() ? isPrivate : isPublic) = true;
  }
  const auto encode = [&](bool withNews, bool forOwner, Bytes& message) {
    body_.clear();
    message.clear();
    WireWriter writer(body_);
    writer.Unsigned(object.netId_);
    if (withNews) object.WriteNews(writer, forOwner);
    object.WriteSmoothed(writer, tick_);
    protocol::Append(message, protocol::ToClient::Change, body_);
  };
  if (isPrivate && object.owner()) encode(true, true, ownersMessage_);
  Seat& seat = seats_[object.seat_];
  if (!isPublic && object.HasSmoothedChange()) {
    encode(false, false, message_);
    isPublic = message_.size() > seat.message.size();
    if (!isPublic) {
      std::copy(message_.begin(), message_.end(), seat.message.begin());
      seat.size = static_cast<uint32_t>(message_.size());
      seat.changedAt = tick_;
    }
  }
  if (!isPublic && !isPrivate) return;
  if (isPublic) encode(true, false, message_);
  for (const Observer& observer : object.observers_) {
    Connection& connection = *observer.connection;
    const bool isOwners = isPrivate && object.owner() == &connection;
    if (!(isPublic || isOwners) || connection.IsHost() || connection.closing_) continue;
    const Bytes& message = isOwners ? ownersMessage_ : message_;
    connection.out_.insert(connection.out_.end(), message.begin(), message.end());
  }
  if (!isPublic) return;
  seat.changedAt = 0;
  object.ForgetSmoothed();
}

void Network::SendToClients() {
  Bytes frame;  // one for all: it stays in the processor's cache
  for (const auto& connection : connections_) {
    if (connection->IsHost() || connection->closing_) continue;
    const Bytes calls = std::exchange(connection->out_, {});
    size_t room = calls.size();
    for (const auto& seats : connection->observed_) room += seats.size() * sizeof(Seat::message);
    if (frame.size() < room) frame.resize(room);
    std::copy(calls.begin(), calls.end(), frame.begin());
    const size_t size = calls.size() + CopySmoothed(*connection, frame.data() + calls.size());
    if (size == 0) continue;
    traffic.bytesOut += size;
    serverTransport_->Send(connection->number(), {frame.data(), size});
  }
}

// Which ships have moved is chance to the processor, and a wrong guess costs it more than a copy. So there is
// no question: everything is copied, and what has not changed is overwritten by the next. The paces of a
// connection fall on the same ticks, so that it gets few datagrams.
size_t Network::CopySmoothed(const Connection& connection, uint8_t* to) const {
  const uint8_t* const start = to;
  const uint32_t turn = tick_ + static_cast<uint32_t>(connection.number());
  for (size_t pace = 0; pace < kPaces; ++pace) {
    const uint32_t ticks = TicksBetween(static_cast<Pace>(pace));
    if (turn % ticks != 0) break;
    const uint32_t since = tick_ - ticks;
    for (const uint32_t number : connection.observed_[pace]) {
      const Seat& seat = seats_[number];
      std::memcpy(to, seat.message.data(), sizeof seat.message);
      to += seat.changedAt > since ? seat.size : 0;
    }
  }
  return static_cast<size_t>(to - start);
}
