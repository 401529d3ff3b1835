#include "net/Network.h"

#include <algorithm>

#include "NetworkProtocol.h"
#include "base/Crypto.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"

namespace {

const ProgramLocal<Network> network;

}  // namespace

Network::Network() {
  AllCalls();
  AllMessages();
}

Network::~Network() = default;

Network& Network::Current() {
  return *network;
}

bool ServerGuard(std::source_location location) {
  if (Network::Current().IsServer()) return true;
  LogWarning("[Server] function '{}' called when server was not active", location.function_name());
  return false;
}

NetworkManager* Network::Manager() const {
  return Scene::Current().First<NetworkManager>(Object::Which::All);
}

void Network::HookIntoFrame() {
  if (std::exchange(inFrame_, true)) return;
  Program& program = Program::Current();
  program.networkIn.SubscribeForever([this] { ReceiveAll(); });
  program.networkOut.SubscribeForever([this] { SendAll(); });
  program.scene.sceneStarted.SubscribeForever([this] { OnSceneStarted(); });
  program.quitting.SubscribeForever([this] { Stop(); });
}

void Network::ReceiveAll() {
  if (serverTransport_ || isServer_) ReceiveFromClients();
  if (clientTransport_) ReceiveFromServer();
}

void Network::SendAll() {
  endedConnections_.clear();
  if (!isServer_ && !isClient_) return;
  const double now = Clock::Current().RealTime();
  const NetworkManager* manager = Manager();
  const double interval = 1.0 / (manager ? manager->sendRate : 60);
  // A frame that comes a little early is in time: else every second one would be left out.
  if (now + interval / 4 < nextSend_) return;
  nextSend_ = std::max(nextSend_ + interval, now);
  if (isServer_) {
    EncodeChanges();
    SendToClients();
  }
  if (clientTransport_ && connected_) {
    if (now >= nextPing_) SendPing();
    if (!toServer_.empty()) {
      traffic.bytesOut += toServer_.size();
      clientTransport_->Send(std::exchange(toServer_, {}));
    }
  }
}

void Network::OnSceneStarted() {
  if (isServer_) StartSceneObjects();
  if (clientTransport_ && connected_) {
    NameSceneObjects();
    protocol::Append(toServer_, protocol::ToServer::Ready);
  }
  if (hostConnection_ && !hostConnection_->inScene_) EnterScene(*hostConnection_);
}

void Network::Stop() {
  if (isReceiving_) {
    stopsAfterwards_ = true;
    return;
  }
  if (isServer_) {
    if (NetworkManager* manager = Manager())
      call_detail::Guard("NetworkManager", "OnServerStop", [manager] { manager->OnServerStop(); });
    StopObjects();
    for (const auto& connection : connections_) connection->Disconnect();
    isServer_ = false;
    // A host's command may still run for one of them.
    std::ranges::move(std::exchange(connections_, {}), std::back_inserter(endedConnections_));
    connectionByNumber_.clear();
    hostConnection_ = nullptr;
    leaving_.clear();
    changedSeats_.clear();
    serverTransport_.reset();
    if (isClient_) LoseServer();
  }
  if (clientTransport_) {
    if (!toServer_.empty()) clientTransport_->Send(std::exchange(toServer_, {}));
    clientTransport_->Disconnect();
    LoseServer();
  }
}

// Server and client give the same names: the path, and a number behind it for all but the first of those that
// share one.
void Network::NameSceneObjects() {
  sceneObjects_.clear();
  for (NetworkIdentity* object : Scene::Current().All<NetworkIdentity>(Object::Which::All)) {
    if (object->IsSpawned()) continue;
    const std::string path = object->object().PathInTree();
    std::string name = path;
    for (int number = 2; !sceneObjects_.try_emplace(name, object).second; ++number)
      name = path + " #" + std::to_string(number);
    object->nameInScene_ = std::move(name);
  }
}

NetworkIdentity* Network::Find(uint32_t netId) const {
  const auto found = spawned_.find(netId);
  return found == spawned_.end() ? nullptr : found->second;
}

void Network::SendMessage(const Bytes& bytes, Connection* to) {
  if (to) {
    if (to->IsHost()) {
      WireReader reader(bytes);
      HandleCustomMessage(fromServer_, nullptr, reader);
    } else {
      protocol::Append(to->out_, protocol::ToClient::Message, bytes);
    }
  } else if (hostConnection_) {
    Bytes message;
    protocol::AppendBody(message, protocol::ToServer::Message, bytes);
    HandleClientMessage(*hostConnection_, message);
  } else if (clientTransport_) {
    protocol::Append(toServer_, protocol::ToServer::Message, bytes);
  }
}

void Network::HandleCustomMessage(const std::map<uint32_t, Handler>& handlers, Connection* sender,
                                  WireReader& reader) {
  uint32_t id;
  std::memcpy(&id, reader.Raw(sizeof id).data(), sizeof id);
  const auto found = handlers.find(id);
  if (found == handlers.end()) throw WireError("an unknown message");
  const auto handle = found->second.handle;  // it may replace itself
  handle(sender, reader);
}

void call_detail::RunForStaff(NetworkComponent& component, CommandRule::Right right, const Deed& deed,
                              const std::function<void()>& body) {
  if (const auto& gate = Network::Current().staffGate) gate(component, right, deed, body);
}

void Network::SendCall(NetworkComponent& component, bool toServer, bool toObservers,
                       std::span<Connection* const> to, const CallInfo& info, const Bytes& arguments) {
  Bytes body;
  WireWriter writer(body);
  writer.Unsigned(component.netId());
  writer.Byte(component.index_);
  writer.Unsigned(static_cast<uint64_t>(info.number));
  writer.Raw(arguments.data(), arguments.size());
  if (!toServer) {
    if (!toObservers) {
      for (Connection* client : to) {
        if (client && !client->IsHost()) protocol::Append(client->out_, protocol::ToClient::Call, body);
      }
      return;
    }
    for (const Observer& observer : component.identity().observers()) {
      if (!observer.connection->IsHost())
        protocol::Append(observer.connection->out_, protocol::ToClient::Call, body);
    }
    return;
  }
  if (body.size() > limits.messageFromClient) throw WireError("a command is too large to send");
  if (hostConnection_) {
    Bytes message;
    protocol::AppendBody(message, protocol::ToServer::Command, body);
    HandleClientMessage(*hostConnection_, message);
  } else {
    protocol::Append(toServer_, protocol::ToServer::Command, body);
  }
}

std::string Network::Fingerprint() {
  std::string all;
  for (const CallInfo* call : AllCalls()) all += std::string(call->name) + '(' + call->shape + ")\n";
  for (const MessageInfo* message : AllMessages()) all += std::string(message->name) + message->shape + '\n';
  Scene& scene = Scene::Current();
  std::vector<std::string> templates = scene.TemplateNames();
  std::sort(templates.begin(), templates.end());
  for (const std::string& name : templates) {
    for (const auto& component : scene.TemplateSample(name).components()) {
      const auto* networked = CastComponent<NetworkComponent>(component.get());
      if (!networked) continue;
      all += name + '.' + std::string(networked->TypeName());
      for (const SyncedField* field : networked->fields_) all += ' ' + field->Shape();
      all += '\n';
    }
  }
  return ToHex(Sha1(all));
}

// ---- What a game without reactions of its own gets

void NetworkManager::OnServerAddPlayer(Connection& connection) {
  if (playerTemplate.empty()) return;
  Network::Current().SpawnPlayer(connection, scene().Instantiate(playerTemplate));
}

void NetworkManager::OnServerDisconnect(Connection& connection) {
  if (NetworkIdentity* player = connection.player()) player->object().Destroy();
}

void NetworkManager::OnServerStop() {
  Network::Current().StopObjects();
}
