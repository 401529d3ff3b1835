/*
 * Runs the client's end of a connection, from the first event to the loss of the server.
 * ReceiveFromServer polls the transport and cuts each frame into messages, and HandleServerMessage
 * gives each to its reader by the first byte. A reader that meets nonsense throws, and
 * ReceiveFromServer then ends the connection. Spawns enter objects into spawned_ under their
 * numbers, by which later changes, calls and removals find them. Pings and pongs meanwhile fit the
 * network's clock to the server's.
 */
#include <algorithm>

#include "NetworkProtocol.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "net/Network.h"

namespace {

constexpr int kQuickPings = 8;  // of each connection, before they come once a second

}  // namespace

void Network::StartClient(std::unique_ptr<ClientTransport> transport) {
  Stop();
  HookIntoFrame();
  clientTransport_ = std::move(transport);
  isClient_ = true;
  // With this the first pong begins the network's time anew instead of correcting that of an
  // earlier connection.
  clockSet_ = false;
  pings_ = 0;
  nextPing_ = 0;
  lastServerTime_ = 0;
  if (NetworkManager* manager = Manager()) manager->OnClientStart();
}

void Network::LoseServer() {
  clientTransport_.reset();
  toServer_.clear();
  isClient_ = connected_ = false;
  roundTripTime_ = 0;
  Clock::Current().FollowServersUtc({});
  // The map is empty before the first object is destroyed, so nothing that a destruction sets off
  // can disturb this loop or find these objects there.
  for (const auto& [netId, object] : std::exchange(spawned_, {})) {
    object->netId_ = 0;
    object->onClient_ = object->ownedHere_ = false;
    // What a spawn made goes with the connection; objects that belong to the scene stay in it.
    if (object->nameInScene_.empty()) object->object().Destroy();
  }
  if (NetworkManager* manager = Manager())
    call_detail::Guard("NetworkManager", "OnClientDisconnect", [manager] { manager->OnClientDisconnect(); });
}

void Network::ReceiveFromServer() {
  clientTransport_->Poll(events_);
  for (const TransportEvent& event : events_) {
    if (event.kind == TransportEvent::Connected) {
      const NetworkManager* manager = Manager();
      if (manager && manager->authenticator) {
        call_detail::Guard("NetworkAuthenticator", "OnClientAuthenticate",
                           [manager] { manager->authenticator->OnClientAuthenticate(); });
      }
      // What is said before acceptance leaves at once: there is no tick yet.
      if (!toServer_.empty()) clientTransport_->Send(std::exchange(toServer_, {}));
    } else if (event.kind == TransportEvent::Disconnected) {
      return LoseServer();
    } else {
      traffic.bytesIn += event.data.size();
      try {
        WireReader reader(event.data);
        while (!reader.IsAtEnd() && clientTransport_)
          HandleServerMessage(reader.Raw(reader.Count(limits.messageFromServer + 64)));
      } catch (const std::exception& error) {
        LogError("[Network] The server sent what this program does not understand: {}", error.what());
        // Before LoseServer, which drops the transport. A handler may have dropped it already.
        if (clientTransport_) clientTransport_->Disconnect();
        return LoseServer();
      }
    }
    // A handler may have stopped the client, and what is left of the events then concerns nobody.
    if (!clientTransport_) return;
  }
}

void Network::HandleServerMessage(std::span<const uint8_t> message) {
  WireReader reader(message);
  switch (static_cast<protocol::ToClient>(reader.Byte())) {
    case protocol::ToClient::Message:
      return HandleCustomMessage(fromServer_, nullptr, reader);
    case protocol::ToClient::Call:
      return ReadCall(reader);
    case protocol::ToClient::Spawn:
      return ReadSpawn(reader);
    case protocol::ToClient::Change:
      return ReadChange(reader);
    case protocol::ToClient::Pong:
      return ReadPong(reader);
    case protocol::ToClient::Remove:
      if (NetworkIdentity* object = Find(ReadValue<uint32_t>(reader))) {
        // Taken out of spawned_ first, so that the destruction does not meet an object that still
        // counts as spawned.
        Unspawn(*object);
        if (object->nameInScene_.empty()) object->object().Destroy();
      }
      return;
    case protocol::ToClient::Accepted: {
      connected_ = true;
      SendPing();  // before the scene is ready: its objects find the server's time
      NetworkManager* manager = Manager();
      if (manager)
        call_detail::Guard("NetworkManager", "OnClientConnect", [manager] { manager->OnClientConnect(); });
      if (manager && !manager->onlineScene.empty()) {
        Scene::Current().Load(manager->onlineScene);
      } else {
        NameSceneObjects();
        protocol::Append(toServer_, protocol::ToServer::Ready);
      }
      return;
    }
  }
  // Every case above returns, so only an unknown first byte gets here.
  throw WireError("a message of an unknown kind");
}

// Reads in the order in which Network::Show writes, so the two must change together. The ownership
// is 0 for an object of others, 1 for the client's own and 2 for his player.
void Network::ReadSpawn(WireReader& reader) {
  const auto netId = ReadValue<uint32_t>(reader);
  const auto ownership = ReadValue<uint8_t>(reader);
  const bool inScene = ReadValue<bool>(reader);
  const auto name = ReadValue<std::string>(reader);
  const auto position = ReadValue<Vec3>(reader);
  if (netId == 0) throw WireError("an object without a number");
  if (Find(netId)) throw WireError("an object came twice");

  Scene& scene = Scene::Current();
  NetworkIdentity* identity = nullptr;
  // Both ways below go through this, and it sets the identity that the rest works with. Its second
  // check catches one object under two numbers, where the Find above catches one number used
  // twice.
  const auto introduce = [&](Object& object) {
    identity = object.Get<NetworkIdentity>();
    if (!identity) throw WireError(name + " is no networked object");
    if (identity->IsSpawned()) throw WireError(name + " came twice");
    identity->netId_ = netId;
    identity->ownedHere_ = ownership != 0;
    identity->onClient_ = true;
    spawned_.emplace(netId, identity);
    if (ownership == 2) localPlayer_ = identity;
  };
  if (inScene) {
    const auto found = sceneObjects_.find(name);
    if (found == sceneObjects_.end() || !found->second) throw WireError("the scene has no object " + name);
    introduce(found->second->object());
    identity->object().SetPosition(position);
  } else {
    if (!scene.HasTemplate(name)) throw WireError("no template is named " + name);
    scene.Instantiate(name, position, nullptr, introduce);
  }
  // Nothing separates the components' states. Their order and the rule for owners must match what
  // the server wrote, or each component would read its neighbour's bytes; what is left over at the
  // end gives a mismatch away.
  for (NetworkComponent* component : identity->components_) {
    if (ownership != 0 || !component->IsForOwnerOnly()) component->ReadFull(reader);
  }
  if (!reader.IsAtEnd()) throw WireError("the state of " + name + " is longer than expected");
  // Only now, so that hooks and starts find the whole state and not half of it.
  StartOnClient(*identity);
}

void Network::StartOnClient(NetworkIdentity& object) {
  object.onClient_ = true;
  object.RunHooks();
  // A copy, so that a start which changes the object's list does not upset the loops. Any start
  // may also unspawn the object, hence the question before each. All client starts come before the
  // first owner start.
  const auto components = object.components_;
  for (NetworkComponent* component : components) {
    if (object.IsSpawned())
      call_detail::Guard(component->TypeName(), "OnClientStart", [&] { component->OnClientStart(); });
  }
  for (NetworkComponent* component : components) {
    if (object.IsSpawned() && object.ownedHere_)
      call_detail::Guard(component->TypeName(), "OnOwnerStart", [&] { component->OnOwnerStart(); });
  }
}

void Network::ReadChange(WireReader& reader) {
  NetworkIdentity* object = Find(ReadValue<uint32_t>(reader));
  // A change for an object that is not here is passed over, not held against the server.
  if (!object) return;
  while (!reader.IsAtEnd()) {
    const size_t index = reader.Byte();
    if (index >= object->components_.size()) throw WireError("a change of a component that does not exist");
    object->components_[index]->ReadChange(reader);
  }
  // After the last component, so that a hook sees everything the message brought.
  object->RunHooks();
}

void Network::ReadCall(WireReader& reader) {
  const auto netId = ReadValue<uint32_t>(reader);
  const size_t index = reader.Byte();
  const uint64_t number = reader.Unsigned();
  // The number is an index into the list of calls, so both programs need the same list in the same
  // order. Commands are refused, for they go the other way.
  if (number >= AllCalls().size() || AllCalls()[number]->isCommand) throw WireError("an unknown call");
  NetworkIdentity* object = Find(netId);
  if (!object) return;
  if (index >= object->components_.size()) throw WireError("a call for a component that does not exist");
  AllCalls()[number]->run(*object->components_[index], reader, Sender{});
}

// ---- The server's clock

void Network::SendPing() {
  const double now = Clock::Current().RealTime();
  // The first seven pings put the next one 0.1 seconds off, the eighth and later ones a full
  // second.
  nextPing_ = now + (++pings_ < kQuickPings ? 0.1 : 1);
  Bytes body;
  WireWriter writer(body);
  // The pong brings this time back, so the trip is measured by the client's clock alone.
  WriteValue(writer, now);
  WriteValue(writer, lastServerTime_);
  WriteValue(writer, now - lastServerTimeAt_);
  protocol::Append(toServer_, protocol::ToServer::Ping, body);
}

bool Network::IsAnswered() const {
  constexpr double kSilence = 5;  // slow lines answer, too
  // The silence counts from when the last answered ping was sent, not from when its answer came.
  // Without a transport there is nobody to wait for.
  return !clientTransport_ || Clock::Current().RealTime() - lastAnswered_ < kSilence;
}

void Network::ReadPong(WireReader& reader) {
  Clock& clock = Clock::Current();
  const double now = clock.RealTime();
  const auto readSeconds = [&reader] {
    constexpr double kFarFuture = 1e11;  // all of them together still make a date
    const auto seconds = ReadValue<double>(reader);
    // Asked this way round, so that a NaN is refused as well.
    if (!(std::abs(seconds) < kFarFuture)) throw WireError("a time that is none");
    return seconds;
  };
  lastAnswered_ = readSeconds();
  const double trip = now - lastAnswered_;
  lastServerTime_ = readSeconds();
  lastServerTimeAt_ = now;
  if (!(trip >= 0)) return;
  // Older servers do not say how far ahead their UTC is.
  if (!reader.IsAtEnd()) clock.FollowServersUtc(readSeconds());
  // The first answers wait for a game that loads its sea, so the one that came fastest knows best.
  const bool isFirst = !std::exchange(clockSet_, true);
  const bool isBest = isFirst || (pings_ <= kQuickPings && trip < roundTripTime_);
  // The mean moves by an eighth: from 0.10, a trip of 0.18 makes it 0.11.
  roundTripTime_ = isBest ? trip : roundTripTime_ + (trip - roundTripTime_) / 8;
  // Takes the answer to have left halfway: a server's time of 100 after a trip of 0.2, read at 50
  // here, gives an offset of 50.1.
  const double offset = lastServerTime_ + trip / 2 - now;
  if (isFirst) return clock.BeginNetworkTime(offset);
  // Such a sight counts whole, and so does a jump; small differences are the way's, not the clock's. What
  // took long, because somebody was held up, does not say when in that time the server gave its answer.
  const double difference = offset - clock.NetworkOffset();
  // After a trip of 0.2 a difference above 1.1 is a jump; after one of 4 seconds it takes more
  // than 3.
  if (isBest || std::abs(difference) > 1 + trip / 2) return clock.SetNetworkOffset(offset);
  // A tenth at a time: a difference of 0.5 moves the clock by 0.05. After a trip of a second or
  // more it stays as it is.
  if (trip < 1) clock.SetNetworkOffset(clock.NetworkOffset() + difference / 10);
}
