// The running program's network: a server, a client, or a host that is both. The game steers it with a
// NetworkManager, and decides who sees what with an InterestManagement.
//
// One client receives calls, messages, spawns and removals in the order in which the server made them.
// Changed fields follow at the end of the tick, so a call can arrive before the state that was changed before
// it: send what the receiver needs as arguments.
#pragma once

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <source_location>
#include <span>
#include <string>

#include "net/Connection.h"
#include "net/ModestLog.h"
#include "net/NetworkIdentity.h"
#include "net/Transport.h"

// Decides whether a connection counts. Only messages marked BeforeAccepted are heard until then.
class NetworkAuthenticator : public Component {
 public:
  // Call Accept or Reject of the network, now or later.
  virtual void OnServerAuthenticate(Connection& connection) = 0;
  virtual void OnClientAuthenticate() = 0;
};

class InterestManagement : public Component {
 public:
  // May this connection see this object now?
  virtual bool MaySee(const NetworkIdentity& object, Connection& connection) = 0;
  // All that a connection may see which has just come. By default each object is asked.
  virtual void FillSeen(Connection& connection, std::vector<NetworkIdentity*>& objects);
  // All that may see it, and at which pace its smoothed fields travel to them. Asked again at each rebuild;
  // quickest when they come sorted by connection. An owner who is not among them is added.
  virtual void FillObservers(const NetworkIdentity& object, std::vector<Observer>& observers) = 0;
};

// The game's reactions. One per scene; keep it across scenes.
class NetworkManager : public Component {
 public:
  std::string onlineScene;     // loaded by a client when it was accepted, and by a server when it starts
  std::string playerTemplate;  // built for each client that is in the scene
  Ref<NetworkAuthenticator> authenticator;
  // How often changes leave, in ticks a second.
  float sendRate = 60;

  virtual void OnServerStart() {}
  // By default every object's OnServerStop runs; the server still counts as active.
  virtual void OnServerStop();
  virtual void OnServerConnect(Connection&) {}
  // The client is in the scene. By default its player is built from the template.
  virtual void OnServerAddPlayer(Connection& connection);
  // By default the player's object goes too.
  virtual void OnServerDisconnect(Connection& connection);
  virtual void OnClientStart() {}
  virtual void OnClientConnect() {}
  // The connection ended or never came about.
  virtual void OnClientDisconnect() {}
};

struct NetworkLimits {
  size_t messageFromClient = 16 << 10;
  size_t messageFromServer = 16 << 20;
  // Before the login gate is open.
  size_t waitingCalls = 500, waitingBytes = 1 << 20;
  // After it. Commands and messages that would take a client's share of a frame's time wait for the next
  // frame. When all clients together have taken theirs, the others still have the least share.
  size_t queueBytes = 4 << 20;
  double secondsPerFrame = 0.002, secondsOfAll = 0.008, leastSeconds = 0.0002;
  // A client that sends more in a second is cut.
  size_t bytesPerSecond = 8 << 20;
  int callsPerSecond = 2000;
};

class Network {
 public:
  Network();
  ~Network();
  Network(const Network&) = delete;
  static Network& Current();

  bool IsServer() const { return isServer_; }
  bool IsClient() const { return isClient_; }  // started; see IsConnected
  bool IsHost() const { return isServer_ && isClient_; }
  bool IsConnected() const { return connected_; }
  // On a client: whether the server has answered in the last seconds. A dead line is lost only after twenty.
  bool IsAnswered() const;
  // … whether it has what left before that moment of RealTime. Known up to a second late.
  bool HasServerHeard(double sent) const { return lastAnswered_ >= sent; }
  double roundTripTime() const { return roundTripTime_; }

  // ---- Start and stop. A host without a transport refuses connections from outside
  void StartServer(std::unique_ptr<ServerTransport> transport);
  void StartHost(std::unique_ptr<ServerTransport> transport = nullptr);
  void StartClient(std::unique_ptr<ClientTransport> transport);
  // A server that is stopped by a command or message stops when all of the frame are done.
  void Stop();

  NetworkLimits limits;

  // ---- Connections, in the order of joining
  const std::vector<std::unique_ptr<Connection>>& connections() const { return connections_; }
  Connection* hostConnection() const { return hostConnection_; }
  void Accept(Connection& connection);
  // Closes a second later, so that a message with the reason still arrives.
  void Reject(Connection& connection);

  // ---- Objects
  // Makes an active object known. What was set before is in the first state.
  void Spawn(Object& object, Connection* owner = nullptr);
  // The same, as the player's own object of that connection.
  void SpawnPlayer(Connection& connection, Object& object);
  // The object stays on the server without an owner.
  void RemoveOwner(NetworkIdentity& object);
  NetworkIdentity* Find(uint32_t netId) const;
  // In the order of spawning.
  const std::map<uint32_t, NetworkIdentity*>& spawned() const { return spawned_; }
  // This client's own ship, or null.
  NetworkIdentity* localPlayer() const { return localPlayer_.Get(); }
  void StopObjects();

  // ---- Staff. Runs the body of a command that asks for a right, if its sender has it, and keeps the record
  std::function<void(NetworkComponent& component, CommandRule::Right right, const Deed& deed,
                     const std::function<void()>& body)>
      staffGate;

  // ---- Who sees what
  void SetInterest(InterestManagement* interest) { interest_ = interest; }
  void RebuildObservers(NetworkIdentity& object);
  void RebuildObserved(Connection& connection, NetworkIdentity& object);
  void SetObserved(NetworkIdentity& object, Connection& connection, bool sees);

  // ---- Messages: plain structs that belong to no object. One handler for each type; a new one replaces it
  enum class When { SignedIn, BeforeAccepted };
  template <class Message>
  void OnMessageFromClient(std::function<void(Connection&, Message)> handle, When when = When::SignedIn) {
    fromClient_[call_detail::kMessage<Message>.id] = {
        [handle = std::move(handle)](Connection* sender, WireReader& reader) {
          const Message message = ReadWhole<Message>(reader);
          call_detail::Guard("Network", ClassName<Message>(), [&] { handle(*sender, message); });
        },
        when};
  }
  template <class Message>
  void OnMessageFromServer(std::function<void(Message)> handle) {
    fromServer_[call_detail::kMessage<Message>.id] = {
        [handle = std::move(handle)](Connection*, WireReader& reader) {
          const Message message = ReadWhole<Message>(reader);
          call_detail::Guard("Network", ClassName<Message>(), [&] { handle(message); });
        },
        When::BeforeAccepted};
  }
  template <class Message>
  void SendToServer(const Message& message) {
    SendMessage(EncodeMessage(message), nullptr);
  }
  template <class Message>
  void SendTo(Connection& connection, const Message& message) {
    SendMessage(EncodeMessage(message), &connection);
  }
  enum class Who { Accepted, InScene };
  template <class Message>
  void SendToAll(const Message& message, Who who = Who::InScene) {
    const Bytes bytes = EncodeMessage(message);
    for (const auto& connection : connections_) {
      if (who == Who::InScene ? connection->IsInScene() : connection->IsAccepted())
        SendMessage(bytes, connection.get());
    }
  }

  // Equal on two programs exactly when they understand each other.
  std::string Fingerprint();

  // ---- What the last frame cost, for metrics
  struct Traffic {
    uint64_t bytesIn = 0, bytesOut = 0;
  };
  Traffic traffic;

 private:
  friend class Connection;
  friend class NetworkComponent;
  friend class NetworkIdentity;
  friend class SyncedField;
  struct Handler {
    std::function<void(Connection*, WireReader&)> handle;
    When when = When::SignedIn;
  };
  struct Leaving {
    int connection;
    double at;
  };

  template <class Message>
  static Message ReadWhole(WireReader& reader) {
    Message message = ReadValue<Message>(reader);
    if (!reader.IsAtEnd()) throw WireError("a message is longer than its type");
    return message;
  }
  template <class Message>
  Bytes EncodeMessage(const Message& message) {
    Bytes bytes;
    WireWriter writer(bytes);
    const uint32_t id = call_detail::kMessage<Message>.id;
    writer.Raw(&id, sizeof id);
    WriteValue(writer, message);
    return bytes;
  }
  void SendMessage(const Bytes& bytes, Connection* to);
  void SendCall(NetworkComponent& component, bool toServer, bool toObservers, std::span<Connection* const> to,
                const CallInfo& info, const Bytes& arguments);

  NetworkManager* Manager() const;
  void HookIntoFrame();
  void ReceiveAll();
  void SendAll();

  // Server
  void ReceiveFromClients();
  void LetComeAndGo();
  void BringToSea(Connection& connection);
  void HandleEvent(TransportEvent& event);
  void Welcome(Connection& connection);
  void HandleFrame(Connection& connection, const Bytes& frame);
  void HandleClientMessage(Connection& connection, std::span<const uint8_t> message);
  enum class Turn { Now, Later, Never };
  Turn TurnOf(Connection& connection, const CallInfo* command, bool isNew);
  void RunClientMessage(Connection& connection, std::span<const uint8_t> message);
  void RunWaiting(Connection& connection);
  void RunCommand(Connection& connection, WireReader& reader);
  void HandlePing(Connection& connection, WireReader& reader);
  void EnterScene(Connection& connection);
  void Close(Connection& connection, std::string_view reason);
  void EndConnection(Connection& connection);
  void EncodeChanges();
  void EncodeChange(NetworkIdentity& object);
  std::vector<Connection*> WhoIsToldNow() const;
  void SendToClients();
  std::span<const std::vector<uint32_t>> DueSeats(const Connection& connection) const;
  size_t CopySmoothed(const Connection& connection, uint8_t* to) const;
  void Show(NetworkIdentity& object, Connection& connection, Pace pace = Pace::EveryTick);
  void Hide(NetworkIdentity& object, Connection& connection, bool tell);
  void SetPace(const NetworkIdentity& object, Observer& observer, Pace pace);
  void Unspawn(NetworkIdentity& object);
  void GiveSeat(NetworkIdentity& object);
  void NameSceneObjects();
  void StartSceneObjects();
  void StartOnClient(NetworkIdentity& object);
  void OnSceneStarted();
  Connection& AddConnection(int number, std::string address, bool isHost);

  // Client
  void ReceiveFromServer();
  void HandleServerMessage(std::span<const uint8_t> message);
  void ReadSpawn(WireReader& reader);
  void ReadChange(WireReader& reader);
  void ReadCall(WireReader& reader);
  void ReadPong(WireReader& reader);
  void SendPing();
  void LoseServer();

  void HandleCustomMessage(const std::map<uint32_t, Handler>& handlers, Connection* sender,
                           WireReader& reader);
  static void Append(Bytes& out, std::span<const uint8_t> head, std::span<const uint8_t> body = {});

  bool isServer_ = false, isClient_ = false, connected_ = false;
  bool inFrame_ = false;
  bool isReceiving_ = false, stopsAfterwards_ = false;
  std::unique_ptr<ServerTransport> serverTransport_;
  std::unique_ptr<ClientTransport> clientTransport_;
  std::vector<TransportEvent> events_;
  std::map<uint32_t, Handler> fromClient_, fromServer_;
  std::map<uint32_t, NetworkIdentity*> spawned_;
  std::map<std::string, Ref<NetworkIdentity>, std::less<>> sceneObjects_;
  uint32_t lastNetId_ = 0;
  Ref<InterestManagement> interest_;

  std::vector<std::unique_ptr<Connection>> connections_, endedConnections_;
  std::map<int, Connection*> connectionByNumber_;
  Connection* hostConnection_ = nullptr;
  double secondsInFrame_ = 0;  // that the commands and messages of all have taken
  std::vector<Leaving> leaving_;
  ModestLog aboutStrangers_{"people who have not signed in"}, aboutCaptains_{"captains"};
  // The smoothed fields of an object as they travel, encoded once for all who see it. Objects have seats so
  // that thousands of clients, who each look up all they see, do so in little memory.
  struct Seat {
    std::array<uint8_t, 40> message;
    uint32_t size = 0;
    uint32_t changedAt = 0;  // the tick
  };
  std::vector<Seat> seats_;
  std::vector<NetworkIdentity*> objectOfSeat_;
  std::vector<uint32_t> freeSeats_;
  std::vector<uint32_t> changedSeats_;    // of what has changed in this tick, or has gone since
  Bytes body_, message_, ownersMessage_;  // of the object that is being encoded
  uint32_t tick_ = kMostTicksBetween;
  double nextSend_ = 0;

  Bytes toServer_;
  Ref<NetworkIdentity> localPlayer_;
  double nextPing_ = 0, roundTripTime_ = 0, lastServerTime_ = 0, lastServerTimeAt_ = 0;
  double lastAnswered_ = 0;  // when the last ping left that was answered
  int pings_ = 0;
  bool clockSet_ = false;
};

// For operations that only a server may do: logs who called it elsewhere, and says false.
[[nodiscard]] bool ServerGuard(std::source_location location = std::source_location::current());
