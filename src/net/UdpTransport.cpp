#include "net/UdpTransport.h"

#include <enet/enet.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <unordered_map>

#include "base/Log.h"

namespace {

constexpr size_t kPeersPerPort = 2000;
// Until then newcomers stay where they came in.
constexpr int kFillFirst = 200;
constexpr size_t kLargestFrame = 32 << 20;
// A line that lags so far behind never catches up.
constexpr size_t kMostWaiting = 4 << 20;
constexpr int kSocketBuffer = 8 << 20;
// Each look at a socket walks all its peers, so where there are many, arrivals are not looked at one by one.
// One look takes 256 of them.
constexpr auto kTurnOfMany = std::chrono::milliseconds(2);
constexpr enet_uint32 kBacklog = 200;

void StartEnet() {
  static const int result = enet_initialize();
  if (result != 0) throw std::runtime_error("the network library does not start");
}

// First byte of the two unsealed packets with which a connection begins.
enum class Opening : uint8_t { Hello = 1, Answer = 2, GoTo = 3 };

// Keeps the usual memory for the next time, but not what a rush has left behind.
void Empty(Bytes& bytes, size_t usual) {
  if (bytes.capacity() > usual)
    bytes = {};
  else
    bytes.clear();
}

enum class Order { Send, Disconnect };

// From the game's threads to a socket's: orders, and their frames in one row. Two rows take turns and keep
// their memory.
class Outbox {
 public:
  // True when it was empty: the other side may sleep.
  bool Put(int connection, Order order, std::span<const uint8_t> frame = {}) {
    const std::lock_guard lock(gate_);
    filling_.bytes.insert(filling_.bytes.end(), frame.begin(), frame.end());
    filling_.entries.push_back({connection, order, frame.size()});
    return filling_.entries.size() == 1;
  }
  template <class Do>
  void TakeAll(Do carryOut) {
    taken_.entries.clear();
    Empty(taken_.bytes, 4 << 20);
    {
      const std::lock_guard lock(gate_);
      std::swap(taken_, filling_);
    }
    std::span<const uint8_t> left = taken_.bytes;
    for (const Entry& entry : taken_.entries) {
      carryOut(entry.connection, entry.order, left.first(entry.size));
      left = left.subspan(entry.size);
    }
  }

 private:
  struct Entry {
    int connection;
    Order order;
    size_t size;
  };
  struct Row {
    std::vector<Entry> entries;
    Bytes bytes;
  };
  std::mutex gate_;
  Row filling_, taken_;
};

// From a socket's thread to the game's.
template <class T>
class Mailbox {
 public:
  void Put(T item) {
    const std::lock_guard lock(gate_);
    items_.push_back(std::move(item));
  }
  void TakeAll(std::vector<T>& into) {
    into.clear();
    const std::lock_guard lock(gate_);
    items_.swap(into);
  }

 private:
  std::mutex gate_;
  std::vector<T> items_;
};

struct Peer {
  int connection = 0;  // until the keys are exchanged
  SealedSession session;
  Bytes waiting;  // frames in a row, which are one frame as well
};

// One socket with its thread.
class Socket {
 public:
  // Callbacks run on the socket's thread.
  struct Callbacks {
    std::function<void(ENetPeer&)> connected;
    std::function<void(ENetPeer&, std::span<const uint8_t>)> received;
    std::function<void(ENetPeer&)> disconnected;
    std::function<void(int connection, Order, std::span<const uint8_t> frame)> carryOut;
    std::function<void()> ordersDone;  // all that there were
  };

  Socket(const ENetAddress* address, size_t peers) {
    StartEnet();
    host_ = enet_host_create(address, peers, 1, 0, 0);
    if (!host_)
      throw std::runtime_error(address ? "UDP port " + std::to_string(address->port) +
                                             " is taken: stop the other program or set another -port"
                                       : "no UDP socket can be opened");
    host_->maximumPacketSize = host_->maximumWaitingData = kLargestFrame;
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_RCVBUF, kSocketBuffer);
    enet_socket_set_option(host_->socket, ENET_SOCKOPT_SNDBUF, kSocketBuffer);
    wake_ = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
  }
  ~Socket() {
    ending_ = true;
    Wake();
    if (thread_.joinable()) thread_.join();
    enet_host_destroy(host_);
    close(wake_);
  }
  Socket(const Socket&) = delete;

  void Start(Callbacks callbacks) {
    callbacks_ = std::move(callbacks);
    thread_ = std::thread([this] { Loop(); });
  }
  void Put(int connection, Order order, std::span<const uint8_t> frame = {}) {
    if (outbox_.Put(connection, order, frame)) Wake();
  }
  ENetHost& host() { return *host_; }

  static void SendPacket(ENetPeer& peer, std::span<const uint8_t> data) {
    ENetPacket* packet = enet_packet_create(data.data(), data.size(), ENET_PACKET_FLAG_RELIABLE);
    if (enet_peer_send(&peer, 0, packet) != 0) enet_packet_destroy(packet);
  }

 private:
  void Wake() const { [[maybe_unused]] const auto written = write(wake_, &kOne, sizeof kOne); }

  void Loop() {
    pthread_setname_np(pthread_self(), "Network");
    pollfd waits[] = {{host_->socket, POLLIN, 0}, {wake_, POLLIN, 0}};
    while (true) {
      const auto turn = std::chrono::steady_clock::now();
      const bool ending = ending_;
      outbox_.TakeAll(callbacks_.carryOut);
      if (callbacks_.ordersDone) callbacks_.ordersDone();
      // Every call of service walks all peers; the rest of the events is taken without it.
      ENetEvent event;
      for (int more = enet_host_service(host_, &event, 0); more > 0;
           more = enet_host_check_events(host_, &event))
        Handle(event);
      if (ending) {
        FarewellAll();
        return;
      }
      poll(waits, 2, 10);
      const bool mayRest = host_->peerCount > 1 && host_->totalReceivedPackets < kBacklog && !ending_;
      host_->totalReceivedPackets = 0;
      if (mayRest) std::this_thread::sleep_until(turn + kTurnOfMany);
      uint64_t ignored;
      while (read(wake_, &ignored, sizeof ignored) > 0) {
      }
    }
  }

  void Handle(ENetEvent& event) {
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      // The default throttle takes the tick's rhythm for a bad line and chokes it.
      enet_peer_throttle_configure(event.peer, 1000, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
      enet_peer_timeout(event.peer, 32, 8000, 20000);
      callbacks_.connected(*event.peer);
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
      callbacks_.received(*event.peer, {event.packet->data, event.packet->dataLength});
      enet_packet_destroy(event.packet);
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
      callbacks_.disconnected(*event.peer);
    }
  }

  // Lets the last frames out before the socket goes.
  void FarewellAll() {
    for (size_t i = 0; i < host_->peerCount; ++i) {
      if (host_->peers[i].state == ENET_PEER_STATE_CONNECTED) enet_peer_disconnect_later(&host_->peers[i], 0);
    }
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
    ENetEvent event;
    while (host_->connectedPeers > 0 && std::chrono::steady_clock::now() < end) {
      if (enet_host_service(host_, &event, 20) > 0 && event.type == ENET_EVENT_TYPE_RECEIVE)
        enet_packet_destroy(event.packet);
    }
  }

  static constexpr uint64_t kOne = 1;
  ENetHost* host_;
  int wake_;
  std::atomic<bool> ending_ = false;
  Outbox outbox_;
  Callbacks callbacks_;
  std::thread thread_;
};

std::string AddressText(const ENetAddress& address) {
  char text[64] = "?";
  enet_address_get_host_ip(&address, text, sizeof text);
  return text;
}

// ---- Server

class UdpServer : public ServerTransport {
 public:
  explicit UdpServer(const UdpServerSetup& setup) : setup_(setup) {
    for (int i = 0; i < setup.ports; ++i) {
      const ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(setup.port + i)};
      ports_.push_back(std::make_unique<Port>(*this, i, address));
    }
    // Players may be waiting for a restart, and the first port's thread asks for all the others.
    for (const auto& port : ports_) port->Start();
  }
  ~UdpServer() override { ports_.clear(); }

  void Poll(std::vector<TransportEvent>& events) override { inbox_.TakeAll(events); }
  void Send(int connection, std::span<const uint8_t> frame) override {
    PortOf(connection).socket.Put(connection, Order::Send, frame);
  }
  void Disconnect(int connection) override { PortOf(connection).socket.Put(connection, Order::Disconnect); }
  std::string Describe() const override {
    return "UDP " + std::to_string(setup_.port) +
           (setup_.ports > 1 ? "-" + std::to_string(setup_.port + setup_.ports - 1) : "");
  }

 private:
  struct Port {
    Port(UdpServer& server_, int index_, const ENetAddress& address)
        : server(server_), index(index_), socket(&address, kPeersPerPort) {}
    void Start() {
      socket.Start({[this](ENetPeer& peer) { peer.data = &peers[&peer]; },
                    [this](ENetPeer& peer, std::span<const uint8_t> data) { Receive(peer, data); },
                    [this](ENetPeer& peer) { Lose(peer); },
                    [this](int connection, Order order, std::span<const uint8_t> frame) {
                      CarryOut(connection, order, frame);
                    },
                    [this] { SendWaiting(); }});
    }

    void Receive(ENetPeer& at, std::span<const uint8_t> data) {
      auto* peer = static_cast<Peer*>(at.data);
      if (!peer) return;
      if (!peer->session.IsReady()) return Open(at, *peer, data);
      auto frame = peer->session.Open(data);
      if (!frame) return enet_peer_disconnect(&at, 0);
      server.inbox_.Put({TransportEvent::Received, peer->connection, std::move(*frame), {}});
    }

    void Open(ENetPeer& at, Peer& peer, std::span<const uint8_t> data) {
      if (data.empty() || data[0] != static_cast<uint8_t>(Opening::Hello))
        return enet_peer_disconnect(&at, 0);
      if (const int better = server.BetterPort(index); better != index) {
        const uint8_t goTo[] = {static_cast<uint8_t>(Opening::GoTo), static_cast<uint8_t>(better)};
        Socket::SendPacket(at, goTo);
        return enet_peer_disconnect_later(&at, 0);
      }
      const auto answer = peer.session.Answer(data.subspan(1), server.setup_.key);
      if (!answer) return enet_peer_disconnect(&at, 0);
      Bytes packet = {static_cast<uint8_t>(Opening::Answer)};
      packet.insert(packet.end(), answer->begin(), answer->end());
      Socket::SendPacket(at, packet);
      // The port is part of the number, so that the game's thread finds its socket without asking.
      peer.connection = ++lastConnection * server.setup_.ports + index;
      players.emplace(peer.connection, &at);
      ++playerCount;
      server.inbox_.Put({TransportEvent::Connected, peer.connection, {}, AddressText(at.address)});
    }

    void Lose(ENetPeer& at) {
      const int connection = peers[&at].connection;
      peers.erase(&at);
      at.data = nullptr;
      if (connection == 0) return;
      players.erase(connection);
      --playerCount;
      server.inbox_.Put({TransportEvent::Disconnected, connection, {}, {}});
    }

    void CarryOut(int connection, Order order, std::span<const uint8_t> frame) {
      const auto found = players.find(connection);
      if (found == players.end()) return;
      ENetPeer& at = *found->second;
      Peer& peer = *static_cast<Peer*>(at.data);
      if (order == Order::Disconnect) {
        if (!peer.waiting.empty()) SendWaiting(at, peer);
        return enet_peer_disconnect_later(&at, 0);
      }
      if (peer.waiting.empty()) hasWaiting.push_back(connection);
      peer.waiting.insert(peer.waiting.end(), frame.begin(), frame.end());
      if (peer.waiting.size() <= kMostWaiting) return;
      peer.waiting = {};
      enet_peer_disconnect(&at, 0);
    }

    // The library looks at every packet that a slow line has not taken yet, at each turn, and at those that
    // are not confirmed for each that is. So few of them are there, and what comes meanwhile leaves together.
    static bool IsBehind(ENetPeer& at) {
      if (!enet_list_empty(&at.outgoingCommands)) return true;
      constexpr int kMostUnconfirmed = 16;
      int count = 0;
      for (auto* each = enet_list_begin(&at.sentReliableCommands);
           each != enet_list_end(&at.sentReliableCommands); each = enet_list_next(each)) {
        if (++count > kMostUnconfirmed) return true;
      }
      return false;
    }
    void SendWaiting() {
      std::erase_if(hasWaiting, [this](int connection) {
        const auto found = players.find(connection);
        if (found == players.end()) return true;
        ENetPeer& at = *found->second;
        Peer& peer = *static_cast<Peer*>(at.data);
        if (IsBehind(at)) return false;
        if (!peer.waiting.empty()) SendWaiting(at, peer);
        return true;
      });
    }
    static void SendWaiting(ENetPeer& at, Peer& peer) {
      Socket::SendPacket(at, peer.session.Seal(peer.waiting));
      Empty(peer.waiting, 16 << 10);
    }

    UdpServer& server;
    const int index;
    int lastConnection = 0;
    std::unordered_map<ENetPeer*, Peer> peers;
    std::unordered_map<int, ENetPeer*> players;  // those whose connection is open
    std::vector<int> hasWaiting;                 // connections
    std::atomic<int> playerCount = 0;
    Socket socket;  // last: its thread uses all of the above
  };

  Port& PortOf(int connection) { return *ports_[static_cast<size_t>(connection % setup_.ports)]; }

  int BetterPort(int from) const {
    if (from != 0 || ports_[0]->playerCount < kFillFirst) return from;
    const auto emptiest = std::min_element(ports_.begin(), ports_.end(), [](const auto& a, const auto& b) {
      return a->playerCount < b->playerCount;
    });
    return static_cast<int>(emptiest - ports_.begin());
  }

  UdpServerSetup setup_;
  Mailbox<TransportEvent> inbox_;
  std::vector<std::unique_ptr<Port>> ports_;
};

// ---- Client

// One client's connection. The socket's thread has it for itself, but for the inbox.
struct Line {
  Line(const UdpClientSetup& to, int lineNumber) : setup(to), number(lineNumber) {}

  const UdpClientSetup setup;
  const int number;
  Mailbox<TransportEvent> inbox;
  ENetPeer* peer = nullptr;
  SealedSession session;
  std::optional<int> moving;
};

class ClientSocket {
 public:
  explicit ClientSocket(size_t clients) : socket_(nullptr, clients) {
    socket_.Start({[](ENetPeer& peer) { SayHello(LineOf(peer)); },
                   [](ENetPeer& peer, std::span<const uint8_t> data) { Receive(LineOf(peer), data); },
                   [this](ENetPeer& peer) { End(LineOf(peer)); },
                   [this](int number, Order order, std::span<const uint8_t> frame) {
                     CarryOut(number, order, frame);
                   }});
  }

  std::shared_ptr<Line> Open(const UdpClientSetup& setup) {
    auto line = std::make_shared<Line>(setup, ++lastNumber_);
    opened_.Put(line);
    socket_.Put(0, Order::Send);  // looking up a name may take long, so the socket's thread does it
    return line;
  }
  void Put(int number, Order order, std::span<const uint8_t> frame = {}) {
    socket_.Put(number, order, frame);
  }

 private:
  static Line& LineOf(ENetPeer& peer) { return *static_cast<Line*>(peer.data); }

  void Connect(Line& line, int port) {
    ENetAddress address{0, static_cast<enet_uint16>(port)};
    if (enet_address_set_host(&address, line.setup.host.c_str()) != 0) {
      LogError("[Network] No machine is named {}.", line.setup.host);
      return End(line);
    }
    line.peer = enet_host_connect(&socket_.host(), &address, 1, 0);
    if (!line.peer) return End(line);
    line.peer->data = &line;
    enet_peer_timeout(line.peer, 8, 5000, 10000);
  }

  static void SayHello(Line& line) {
    line.session = {};
    Bytes packet = {static_cast<uint8_t>(Opening::Hello)};
    const Bytes hello = line.session.Hello();
    packet.insert(packet.end(), hello.begin(), hello.end());
    Socket::SendPacket(*line.peer, packet);
  }

  static void Receive(Line& line, std::span<const uint8_t> data) {
    if (line.session.IsReady()) {
      auto frame = line.session.Open(data);
      if (frame)
        line.inbox.Put({TransportEvent::Received, 0, std::move(*frame), {}});
      else
        enet_peer_disconnect(line.peer, 0);
    } else if (data.size() == 2 && data[0] == static_cast<uint8_t>(Opening::GoTo) && !line.moving) {
      line.moving = data[1];
    } else if (!data.empty() && data[0] == static_cast<uint8_t>(Opening::Answer) &&
               line.session.Finish(data.subspan(1), line.setup.serverKey)) {
      line.inbox.Put({TransportEvent::Connected, 0, {}, line.setup.host});
    } else {
      LogError("[Network] The server at {} is not the one whose key is set (serverKey).", line.setup.host);
      enet_peer_disconnect(line.peer, 0);
    }
  }

  void CarryOut(int number, Order order, std::span<const uint8_t> frame) {
    opened_.TakeAll(fresh_);
    for (auto& line : fresh_) {
      lines_.emplace(line->number, line);
      Connect(*line, line->setup.port);
    }
    const auto found = lines_.find(number);
    if (found == lines_.end()) return;
    Line& line = *found->second;
    if (order == Order::Send) {
      if (line.session.IsReady()) Socket::SendPacket(*line.peer, line.session.Seal(frame));
      return;
    }
    line.moving = 0;  // it goes to no other port any more
    enet_peer_disconnect_later(line.peer, 0);
    if (line.peer->state == ENET_PEER_STATE_DISCONNECTED) End(line);  // it was not open yet
  }

  void End(Line& line) {
    if (line.moving && *line.moving > 0 && !line.session.IsReady()) {
      const int port = line.setup.port + *line.moving;
      line.moving = 0;  // one move is enough for any server
      return Connect(line, port);
    }
    line.inbox.Put({TransportEvent::Disconnected, 0, {}, {}});
    lines_.erase(line.number);
  }

  std::atomic<int> lastNumber_ = 0;
  Mailbox<std::shared_ptr<Line>> opened_;
  std::vector<std::shared_ptr<Line>> fresh_;
  std::unordered_map<int, std::shared_ptr<Line>> lines_;
  Socket socket_;  // last: its thread uses all of the above
};

class UdpClient : public ClientTransport {
 public:
  UdpClient(std::shared_ptr<ClientSocket> socket, const UdpClientSetup& setup)
      : socket_(std::move(socket)), line_(socket_->Open(setup)) {}
  ~UdpClient() override { Disconnect(); }

  void Poll(std::vector<TransportEvent>& events) override { line_->inbox.TakeAll(events); }
  void Send(Bytes frame) override { socket_->Put(line_->number, Order::Send, frame); }
  void Disconnect() override { socket_->Put(line_->number, Order::Disconnect); }

 private:
  std::shared_ptr<ClientSocket> socket_;
  std::shared_ptr<Line> line_;
};

}  // namespace

std::unique_ptr<ServerTransport> ListenOnUdp(const UdpServerSetup& setup) {
  return std::make_unique<UdpServer>(setup);
}
std::unique_ptr<ClientTransport> ConnectByUdp(const UdpClientSetup& setup) {
  return ShareUdpSocket(1)(setup);
}
UdpConnector ShareUdpSocket(size_t clients) {
  return [socket = std::make_shared<ClientSocket>(clients)](const UdpClientSetup& setup) {
    return std::make_unique<UdpClient>(socket, setup);
  };
}
