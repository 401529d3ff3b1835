#include "net/UdpTransport.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <mutex>
#include <unordered_map>

#include "base/Log.h"
#include "net/Datagrams.h"
#include "net/Knock.h"
#include "net/Newcomers.h"
#include "net/UdpSocket.h"

namespace {

using SteadyClock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// Until then newcomers stay where they came in.
constexpr int kFillFirst = 200;
// Behind one address there may be a whole school, but not a crowd that keeps all others out.
constexpr int kMostFromOneAddress = 50;
constexpr size_t kLargestFromServer = 32 << 20, kLargestFromClient = 1 << 20;
// A line that lags so far behind never catches up.
constexpr size_t kMostWaiting = 4 << 20;
// Where there are many, what a line gets within this time leaves together, because a server's work is counted
// in packets. Nobody sees it: ships sail on by themselves.
constexpr auto kBetweenPackets = 30ms;
constexpr auto kKnockAgain = 250ms;
constexpr int kMostKnocks = 20;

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

// One end of a line, which carries frames of any size in packets that are not too large for the library.
class SealedLine {
 public:
  SealedSession session;

  void Send(ENetPeer& to, std::span<const uint8_t> frame) {
    for (;; frame = frame.subspan(kPiece)) {
      const auto piece = frame.first(std::min(frame.size(), kPiece));
      UdpSocket::SendPacket(to, session.Seal(piece));
      if (piece.size() < kPiece) return;
    }
  }
  // False for a packet that was changed on its way, and for a frame that is larger than it may be.
  template <class Do>
  [[nodiscard]] bool Receive(std::span<const uint8_t> packet, size_t largestFrame, Do takeFrame) {
    auto piece = session.Open(packet);
    if (!piece || begun_.size() + piece->size() > largestFrame) return false;
    const bool isLast = piece->size() < kPiece;
    if (begun_.empty())
      begun_ = std::move(*piece);
    else
      begun_.insert(begun_.end(), piece->begin(), piece->end());
    if (isLast) takeFrame(std::exchange(begun_, {}));
    return true;
  }

 private:
  // A piece of this size is followed by another, an empty one if need be.
  static constexpr size_t kPiece = 64 << 10;
  Bytes begun_;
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
    // Players may be waiting for a restart, and each port's thread asks for all the others.
    for (const auto& port : ports_) port->Start();
  }
  ~UdpServer() override {
    for (const auto& port : ports_) port->socket.Stop();
  }

  void Poll(std::vector<TransportEvent>& events) override { inbox_.TakeAll(events); }
  void Send(int connection, std::span<const uint8_t> frame) override {
    PortOf(connection).socket.Gather(connection, frame);
  }
  void Flush() override {
    for (const auto& port : ports_) port->socket.HandOver();
  }
  bool GathersFrames(int connection) const override { return PortOf(connection).IsCrowded(); }
  void Disconnect(int connection) override { PortOf(connection).socket.Put(connection, Order::Disconnect); }
  void KeepPlace(int connection) override { PortOf(connection).socket.Put(connection, Order::KeepPlace); }
  std::string Describe() const override {
    return "UDP " + std::to_string(setup_.port) +
           (setup_.ports > 1 ? "-" + std::to_string(setup_.port + setup_.ports - 1) : "");
  }

 private:
  struct Peer {
    int connection = 0;  // until the keys are exchanged
    bool hasSpoken = false;
    SteadyClock::time_point openedAt = SteadyClock::now();
    SealedLine line;
    Bytes waiting;  // frames in a row, which are one frame as well
    SteadyClock::time_point nextPacket;
  };

  struct Port {
    Port(UdpServer& server_, int index_, const ENetAddress& address)
        : server(server_),
          index(index_),
          newcomers(server_.setup_.places),
          socket(&address, server_.setup_.places) {}
    void Start() {
      socket.Start({[this](const ENetAddress& from, std::span<const uint8_t> datagram) {
                      return Admits(from, datagram);
                    },
                    [this](ENetPeer& peer) { Welcome(peer); },
                    [this](ENetPeer& peer, std::span<const uint8_t> data) { Receive(peer, data); },
                    [this](ENetPeer& peer) { Lose(peer); },
                    [this](int connection, Order order, std::span<const uint8_t> frame) {
                      CarryOut(connection, order, frame);
                    },
                    [this] {
                      SendWaiting();
                      DropTheSilent();
                    }});
    }

    bool Admits(const ENetAddress& from, std::span<const uint8_t> datagram) {
      if (auto knock = Knock::Read(datagram)) {
        if (knock->stamp != 0) return false;  // an answer: two servers could go on for ever
        knock->stamp = server.stamps_.Make(from.host);
        knock->port = server.PortForNewcomer(index) - index;
        socket.SendDatagram(from, knock->Datagram());
        return false;
      }
      const auto opening = OpeningIn(datagram);
      if (!opening) return IsModest(socket.host(), datagram);
      if (!server.stamps_.IsGood(from.host, opening->stamp)) return false;
      if (!server.MayEnter(from.host)) {
        server.TellOfCrowd(from);
        return false;
      }
      if (HasPlace(from, *opening)) return false;
      // Connections that are not open yet are counted by the library.
      socket.host().duplicatePeers =
          IsThisMachine(from.host) ? ENET_PROTOCOL_MAXIMUM_PEER_ID : kMostFromOneAddress;
      MakeRoom(from.host);
      return true;
    }

    bool HasPlace(const ENetAddress& from, const Opening& opening) {
      return std::ranges::any_of(newcomers.HeldBy(from.host), [&](size_t place) {
        const ENetPeer& peer = socket.host().peers[place];
        return peer.state != ENET_PEER_STATE_DISCONNECTED && peer.address.port == from.port &&
               peer.connectID == opening.number;
      });
    }

    void MakeRoom(enet_uint32 address) {
      const std::span all(socket.host().peers, socket.host().peerCount);
      // The library gives a newcomer the first that is free.
      auto place = std::ranges::find(all, ENET_PEER_STATE_DISCONNECTED, &ENetPeer::state);
      if (place == all.end()) {
        const auto givesWay = newcomers.WhoGivesWay();
        if (!givesWay) return;
        place = all.begin() + static_cast<std::ptrdiff_t>(*givesWay);
        place->data ? Drop(*place) : enet_peer_reset(&*place);
      }
      const auto peer = static_cast<size_t>(place - all.begin());
      newcomers.Take(peer, address);
      Datagrams::Of(socket.host().socket)->Meet(peer);
    }
    size_t PlaceOf(const ENetPeer& at) { return static_cast<size_t>(&at - socket.host().peers); }

    void Welcome(ENetPeer& at) {
      if (!server.Enter(at.address.host)) return enet_peer_reset(&at);
      at.data = &peers[&at];
      ++places;
    }

    void Receive(ENetPeer& at, std::span<const uint8_t> data) {
      Peer& peer = *static_cast<Peer*>(at.data);
      if (peer.connection == 0) return Open(at, peer, data);
      if (!std::exchange(peer.hasSpoken, true)) newcomers.Speak(PlaceOf(at));
      if (!peer.line.Receive(data, kLargestFromClient, [&](Bytes frame) {
            server.inbox_.Put({TransportEvent::Received, peer.connection, std::move(frame), {}});
          }))
        Drop(at);
    }

    void Open(ENetPeer& at, Peer& peer, std::span<const uint8_t> hello) {
      const auto answer = peer.line.session.Answer(hello, server.setup_.key);
      if (!answer) return Drop(at);
      UdpSocket::SendPacket(at, *answer);
      // The port is part of the number, so that the game's thread finds its socket without asking.
      peer.connection = ++lastConnection * server.setup_.ports + index;
      players.emplace(peer.connection, &at);
      server.inbox_.Put({TransportEvent::Connected, peer.connection, {}, AddressText(at.address)});
    }

    // Without a farewell, for which one would have to wait.
    void Drop(ENetPeer& at) {
      Lose(at);
      enet_peer_reset(&at);
    }
    void Lose(ENetPeer& at) {
      const int connection = static_cast<Peer*>(at.data)->connection;
      server.Leave(at.address.host);
      --places;
      peers.erase(&at);
      at.data = nullptr;
      if (connection == 0) return;
      players.erase(connection);
      server.inbox_.Put({TransportEvent::Disconnected, connection, {}, {}});
    }

    void DropTheSilent() {
      const auto now = SteadyClock::now();
      if (now < nextLook) return;
      nextLook = now + 1s;
      expected = 0;
      std::vector<ENetPeer*> silent;
      for (const auto& [at, peer] : peers) {
        if (!peer.hasSpoken && now - peer.openedAt > server.setup_.longestUntilHello) silent.push_back(at);
      }
      for (ENetPeer* at : silent) Drop(*at);
    }

    void CarryOut(int connection, Order order, std::span<const uint8_t> frame) {
      const auto found = players.find(connection);
      if (found == players.end()) return;
      ENetPeer& at = *found->second;
      Peer& peer = *static_cast<Peer*>(at.data);
      if (order == Order::KeepPlace) return newcomers.Forget(PlaceOf(at));
      if (order == Order::Disconnect) {
        if (!peer.waiting.empty()) SendWaiting(at, peer);
        return enet_peer_disconnect_later(&at, 0);
      }
      if (peer.waiting.empty()) hasWaiting.push_back(&at);
      peer.waiting.insert(peer.waiting.end(), frame.begin(), frame.end());
      if (peer.waiting.size() <= kMostWaiting) return;
      peer.waiting = {};
      enet_peer_disconnect(&at, 0);
    }

    // Each packet that the library holds for a slow line, unsent or unconfirmed, costs time again and again.
    // So it gets few; what comes meanwhile gathers in `waiting` and leaves as one.
    static bool IsBehind(ENetPeer& at) {
      if (!enet_list_empty(&at.outgoingCommands)) return true;
#if ENET_VERSION >= ENET_VERSION_CREATE(1, 3, 18)  // keeps unsent packets in a list of their own
      if (!enet_list_empty(&at.outgoingSendReliableCommands)) return true;
#endif
      constexpr int kMostUnconfirmed = 16;
      int count = 0;
      for (auto* each = enet_list_begin(&at.sentReliableCommands);
           each != enet_list_end(&at.sentReliableCommands); each = enet_list_next(each)) {
        if (++count > kMostUnconfirmed) return true;
      }
      return false;
    }
    bool IsCrowded() const { return places >= kFillFirst; }
    void SendWaiting() {
      const auto now = SteadyClock::now();
      const auto between = IsCrowded() ? kBetweenPackets : 0ms;
      std::erase_if(hasWaiting, [&](ENetPeer* at) {
        auto* peer = static_cast<Peer*>(at->data);
        if (!peer || peer->waiting.empty()) return true;
        if (now < peer->nextPacket || IsBehind(*at)) return false;
        peer->nextPacket = now + between;
        SendWaiting(*at, *peer);
        return true;
      });
    }
    static void SendWaiting(ENetPeer& at, Peer& peer) {
      peer.line.Send(at, peer.waiting);
      Empty(peer.waiting, 16 << 10);
    }

    UdpServer& server;
    const int index;
    int lastConnection = 0;
    SteadyClock::time_point nextLook;
    Newcomers newcomers;
    std::unordered_map<ENetPeer*, Peer> peers;
    std::unordered_map<int, ENetPeer*> players;  // those whose connection is open
    std::vector<ENetPeer*> hasWaiting;
    // Taken, and given to newcomers in the last second.
    std::atomic<int> places = 0, expected = 0;
    UdpSocket socket;  // last: its thread uses all of the above
  };

  Port& PortOf(int connection) const { return *ports_[static_cast<size_t>(connection % setup_.ports)]; }

  int PortForNewcomer(int asked) {
    const auto load = [](const auto& port) { return port->places + port->expected; };
    auto port = ports_.begin() + asked;
    if (load(*port) >= kFillFirst) port = std::ranges::min_element(ports_, {}, load);
    ++(*port)->expected;
    return static_cast<int>(port - ports_.begin());
  }

  static bool IsThisMachine(enet_uint32 address) { return ntohl(address) == INADDR_LOOPBACK; }
  [[nodiscard]] bool MayEnter(enet_uint32 address) {
    const std::lock_guard lock(gate_);
    const auto found = connectionsFrom_.find(address);
    return found == connectionsFrom_.end() || found->second < kMostFromOneAddress || IsThisMachine(address);
  }
  // A relay or a container's network may hide all players behind its own address.
  void TellOfCrowd(const ENetAddress& behind) {
    const std::lock_guard lock(gate_);
    const auto now = SteadyClock::now();
    if (now < nextWarning_) return;
    nextWarning_ = now + 1min;
    LogWarning("[Network] {} connections come from {}, and no more are let in from there",
               kMostFromOneAddress, AddressText(behind));
  }
  [[nodiscard]] bool Enter(enet_uint32 address) {
    const std::lock_guard lock(gate_);
    return MayEnter(address) && ++connectionsFrom_[address];
  }
  void Leave(enet_uint32 address) {
    const std::lock_guard lock(gate_);
    if (--connectionsFrom_[address] == 0) connectionsFrom_.erase(address);
  }

  UdpServerSetup setup_;
  const Stamps stamps_;
  Mailbox<TransportEvent> inbox_;
  std::recursive_mutex gate_;
  std::unordered_map<enet_uint32, int> connectionsFrom_;
  SteadyClock::time_point nextWarning_;
  std::vector<std::unique_ptr<Port>> ports_;
};

// ---- Client

// One client's connection. The socket's thread has it for itself, but for the inbox.
struct Line {
  Line(const UdpClientSetup& to, int lineNumber) : setup(to), number(lineNumber) {}

  const UdpClientSetup setup;
  const int number;
  Mailbox<TransportEvent> inbox;
  ENetAddress address{};
  int knocks = 0;
  SteadyClock::time_point nextKnock;
  ENetPeer* peer = nullptr;  // until the server has answered a knock
  SealedLine sealed;
};

class ClientSocket {
 public:
  explicit ClientSocket(size_t clients) : socket_(nullptr, clients) {
    socket_.Start(
        {[this](const ENetAddress& from, std::span<const uint8_t> datagram) {
           const auto knock = Knock::Read(datagram);
           if (knock) Connect(from, *knock);
           return !knock && !OpeningIn(datagram);  // nobody calls a client
         },
         [](ENetPeer& peer) { SayHello(LineOf(peer)); },
         [](ENetPeer& peer, std::span<const uint8_t> data) { Receive(LineOf(peer), data); },
         [this](ENetPeer& peer) { End(LineOf(peer)); },
         [this](int number, Order order, std::span<const uint8_t> frame) { CarryOut(number, order, frame); },
         [this] { KnockWhereNobodyAnswered(); }});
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

  void Begin(Line& line) {
    line.address.port = static_cast<enet_uint16>(line.setup.port);
    if (enet_address_set_host(&line.address, line.setup.host.c_str()) == 0)
      return knocking_.push_back(line.number);
    LogError("[Network] No machine is named {}.", line.setup.host);
    End(line);
  }

  void KnockWhereNobodyAnswered() {
    if (knocking_.empty()) return;
    const auto now = SteadyClock::now();
    std::erase_if(knocking_, [&](int number) {
      const auto found = lines_.find(number);
      if (found == lines_.end() || found->second->peer) return true;
      Line& line = *found->second;
      if (now < line.nextKnock) return false;
      if (++line.knocks > kMostKnocks) return End(line), true;
      line.nextKnock = now + kKnockAgain;
      socket_.SendDatagram(line.address, Knock{.line = static_cast<uint32_t>(number)}.Datagram());
      return false;
    });
  }

  void Connect(const ENetAddress& from, const Knock& answer) {
    const auto found = lines_.find(static_cast<int>(answer.line));
    if (found == lines_.end() || found->second->peer) return;
    Line& line = *found->second;
    if (from.host != line.address.host || from.port != line.address.port) return;  // nobody has asked him
    line.address.port = static_cast<enet_uint16>(line.setup.port + answer.port);
    line.peer = enet_host_connect(&socket_.host(), &line.address, 1, answer.stamp);
    if (!line.peer) return End(line);
    line.peer->data = &line;
    enet_peer_timeout(line.peer, 8, 5000, 10000);
  }

  static void SayHello(Line& line) { UdpSocket::SendPacket(*line.peer, line.sealed.session.Hello()); }

  static void Receive(Line& line, std::span<const uint8_t> data) {
    if (line.sealed.session.IsReady()) {
      if (!line.sealed.Receive(data, kLargestFromServer, [&](Bytes frame) {
            line.inbox.Put({TransportEvent::Received, 0, std::move(frame), {}});
          }))
        enet_peer_disconnect(line.peer, 0);
    } else if (line.sealed.session.Finish(data, line.setup.serverKey)) {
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
      Begin(*line);
    }
    const auto found = lines_.find(number);
    if (found == lines_.end()) return;
    Line& line = *found->second;
    if (order == Order::Send) {
      if (line.sealed.session.IsReady()) line.sealed.Send(*line.peer, frame);
      return;
    }
    if (line.peer) enet_peer_disconnect_later(line.peer, 0);
    // It was not open yet.
    if (!line.peer || line.peer->state == ENET_PEER_STATE_DISCONNECTED) End(line);
  }

  void End(Line& line) {
    line.inbox.Put({TransportEvent::Disconnected, 0, {}, {}});
    lines_.erase(line.number);
  }

  std::atomic<int> lastNumber_ = 0;
  Mailbox<std::shared_ptr<Line>> opened_;
  std::vector<std::shared_ptr<Line>> fresh_;
  std::unordered_map<int, std::shared_ptr<Line>> lines_;
  std::vector<int> knocking_;  // lines
  UdpSocket socket_;           // last: its thread uses all of the above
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
