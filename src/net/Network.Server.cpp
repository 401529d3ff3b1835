// Captains come and go, and what they send.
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

// Whether it waits when it comes too often. That takes memory, so an order of the staff waits only when its
// sender may give it.
bool MayWait(const CallInfo& command, const Connection& sender) {
  if (command.rule.tooOften != CommandRule::Waits) return false;
  if (command.rule.right == CommandRule::Everybody) return true;
  auto* ship = sender.player() ? sender.player()->object().Get<NetworkComponent>() : nullptr;
  bool hasRight = false;
  if (ship) call_detail::RunForStaff(*ship, command.rule.right, {}, [&hasRight] { hasRight = true; });
  return hasRight;
}

}  // namespace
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
  connection.Warn("[Network] Connection {} from {} is closed: {}", connection.number(), connection.address(),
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
    for (const uint32_t seat : seats) {
      std::erase_if(objectOfSeat_[seat]->observers_,
                    [&](const Observer& observer) { return observer.connection == &connection; });
    }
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
  aboutStrangers_.Tick();
  aboutCaptains_.Tick();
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
  // What a stranger has sent is looked at in each frame, and its right would take long to find each time.
  const bool waits = command && (isNew || connection.gateOpen_) && MayWait(*command, connection);
  if (command && !waits && isNew && !connection.Use(*command, waits)) return Turn::Never;
  if (!connection.gateOpen_) {
    const bool isLogin = command && command->rule.from == CommandRule::BeforeLogin;
    return isLogin && secondsInFrame_ < limits.secondsOfAll ? Turn::Now : Turn::Later;
  }
  if (isNew && !connection.waiting_.empty()) return Turn::Later;
  const double share = secondsInFrame_ < limits.secondsOfAll ? limits.secondsPerFrame : limits.leastSeconds;
  if (connection.secondsInFrame_ >= share) return Turn::Later;
  return waits && !connection.Use(*command, waits) ? Turn::Later : Turn::Now;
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
  const Clock& clock = Clock::Current();
  const double now = clock.NetworkTime(),
               utc = std::chrono::duration<double>(clock.UtcNow().time_since_epoch()).count();
  if (const double sample = now - echo - held; echo > 0 && sample >= 0 && sample < 60) {
    const bool isFirst = connection.roundTripTime_ == 0;
    connection.roundTripTime_ += isFirst ? sample : (sample - connection.roundTripTime_) / 8;
  }
  Bytes body;
  WireWriter writer(body);
  WriteValue(writer, sent);
  WriteValue(writer, now);
  WriteValue(writer, utc - now);
  protocol::Append(connection.out_, protocol::ToClient::Pong, body);
}
