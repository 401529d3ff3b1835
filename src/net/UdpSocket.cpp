#include "net/UdpSocket.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <system_error>

#include "net/Datagrams.h"

namespace {

constexpr int kSocketBuffer = 8 << 20;
// Many tunnels and telephones carry no larger datagrams, and firewalls may keep that from who sends them.
constexpr enet_uint32 kLargestDatagram = 1200;
// Of packets that lack an earlier one. More are on the way only from those who want to fill the memory.
constexpr size_t kMostUnread = 4 * UdpSocket::kLargestPacket;
// Each look at a socket walks all its peers, so where there are many, arrivals are not looked at one by one.
// One look takes 256 of them.
constexpr auto kTurnOfMany = std::chrono::milliseconds(2);
constexpr enet_uint32 kBacklog = 200;
// The library ends its look at everyone who comes. So many in a turn are 10,000 a second.
constexpr int kMostNewcomers = 50;
// The library waits twice as long before each further try, and takes a line that was held up for a slow one:
// after five dead seconds it would be silent for ten. So it waits no longer than this beyond two round trips.
// Not less either: a full line that gets again what it only brings late would stay full for ever.
constexpr enet_uint32 kLongestPause = 1000;  // milliseconds
// So many fit into the time after which a line is lost. Who lets more of them go by only pretends to live,
// and the library drops him once it waits longer again.
constexpr int kMostTries = 25;
constexpr auto kBetweenLooks = std::chrono::milliseconds(250);
constexpr enet_uint32 kDeadLineIsLost = 20'000;

void StartEnet() {
  static const int result = enet_initialize();
  if (result != 0) throw std::runtime_error("the network library does not start");
}

}  // namespace

// ---- Orders

bool Outbox::Put(int connection, Order order, std::span<const uint8_t> frame) {
  const bool sleeps = HandOver();
  const std::lock_guard lock(gate_);
  filling_.Add(connection, order, frame);
  return sleeps || filling_.entries.size() == 1;
}

bool Outbox::HandOver() {
  if (gathered_.entries.empty()) return false;
  const std::lock_guard lock(gate_);
  if (filling_.entries.empty()) {
    std::swap(filling_, gathered_);
    return true;
  }
  filling_.entries.insert(filling_.entries.end(), gathered_.entries.begin(), gathered_.entries.end());
  filling_.bytes.insert(filling_.bytes.end(), gathered_.bytes.begin(), gathered_.bytes.end());
  gathered_.entries.clear();
  gathered_.bytes.clear();
  return true;
}

void Outbox::TakeAll(const std::function<void(int, Order, std::span<const uint8_t>)>& carryOut) {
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

// ---- The socket

UdpSocket::UdpSocket(const ENetAddress* address, size_t peers) {
  StartEnet();
  host_ = enet_host_create(address, peers, 1, 0, 0);
  if (!host_) {
    throw std::system_error(
        errno, std::generic_category(),
        address ? "UDP port " + std::to_string(address->port) + " cannot be used" : "no UDP socket");
  }
  host_->maximumPacketSize = kLargestPacket;
  host_->maximumWaitingData = kMostUnread;
  enet_socket_set_option(host_->socket, ENET_SOCKOPT_RCVBUF, kSocketBuffer);
  enet_socket_set_option(host_->socket, ENET_SOCKOPT_SNDBUF, kSocketBuffer);
  wake_ = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
}

UdpSocket::~UdpSocket() {
  Stop();
  enet_host_destroy(host_);
  close(wake_);
}

void UdpSocket::Start(Callbacks callbacks) {
  callbacks_ = std::move(callbacks);
  thread_ = std::thread([this] { Loop(); });
}

void UdpSocket::Stop() {
  ending_ = true;
  WakeUp();
  if (thread_.joinable()) thread_.join();
}

void UdpSocket::Put(int connection, Order order, std::span<const uint8_t> frame) {
  if (outbox_.Put(connection, order, frame)) WakeUp();
}

void UdpSocket::HandOver() {
  if (outbox_.HandOver()) WakeUp();
}

void UdpSocket::WakeUp() const {
  constexpr uint64_t kOne = 1;
  [[maybe_unused]] const auto written = write(wake_, &kOne, sizeof kOne);
}

void UdpSocket::SendPacket(ENetPeer& peer, std::span<const uint8_t> data) {
  ENetPacket* packet = enet_packet_create(data.data(), data.size(), ENET_PACKET_FLAG_RELIABLE);
  if (enet_peer_send(&peer, 0, packet) != 0) enet_packet_destroy(packet);
}

void UdpSocket::SendDatagram(const ENetAddress& to, std::span<const uint8_t> data) {
  const ENetBuffer buffer{const_cast<uint8_t*>(data.data()), data.size()};
  enet_socket_send(host_->socket, &to, &buffer, 1);
}

void UdpSocket::Loop() {
  pthread_setname_np(pthread_self(), "Network");
  Datagrams datagrams(*host_, callbacks_.admits);
  pollfd waits[] = {{host_->socket, POLLIN, 0}, {wake_, POLLIN, 0}};
  while (true) {
    const auto turn = std::chrono::steady_clock::now();
    const bool ending = ending_;
    outbox_.TakeAll(callbacks_.carryOut);
    callbacks_.ordersDone();
    KeepTrying(turn);
    // Every call of service walks all peers, so the events that one has gathered are taken without it.
    ENetEvent event;
    for (int newcomers = 0; newcomers < kMostNewcomers && enet_host_service(host_, &event, 0) > 0;
         ++newcomers) {
      const bool isLast = event.type == ENET_EVENT_TYPE_RECEIVE;
      do Handle(event);
      while (enet_host_check_events(host_, &event) > 0);
      if (isLast) break;
    }
    datagrams.SendAll();
    if (ending) return FarewellAll(datagrams);
    // Most ports of a home server have no player all evening.
    if (!datagrams.HasMore()) poll(waits, 2, host_->connectedPeers > 0 ? 10 : 50);
    const bool mayRest = host_->peerCount > 1 && host_->totalReceivedPackets < kBacklog && !ending_;
    host_->totalReceivedPackets = 0;
    if (mayRest) std::this_thread::sleep_until(turn + kTurnOfMany);
    uint64_t ignored;
    while (read(wake_, &ignored, sizeof ignored) > 0) {
    }
  }
}

void UdpSocket::KeepTrying(std::chrono::steady_clock::time_point now) {
  if (now < nextLook_) return;
  nextLook_ = now + kBetweenLooks;
  for (ENetPeer& peer : std::span(host_->peers, host_->peerCount)) {
    ENetList& unconfirmed = peer.sentReliableCommands;
    if (peer.state != ENET_PEER_STATE_CONNECTED || enet_list_empty(&unconfirmed)) continue;
    const enet_uint32 longest = 2 * peer.roundTripTime + kLongestPause;
    for (auto* each = enet_list_begin(&unconfirmed); each != enet_list_end(&unconfirmed);
         each = enet_list_next(each)) {
      auto& packet = *reinterpret_cast<ENetOutgoingCommand*>(each);
      if (packet.sendAttempts < kMostTries)
        packet.roundTripTimeout = std::min(packet.roundTripTimeout, longest);
    }
    const auto& first = *reinterpret_cast<const ENetOutgoingCommand*>(enet_list_begin(&unconfirmed));
    peer.nextTimeout = first.sentTime + first.roundTripTimeout;
  }
}

void UdpSocket::Handle(ENetEvent& event) {
  if (event.type == ENET_EVENT_TYPE_CONNECT) {
    // The default throttle takes the tick's rhythm for a bad line and chokes it.
    enet_peer_throttle_configure(event.peer, 1000, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
    enet_peer_timeout(event.peer, 0, kDeadLineIsLost, kDeadLineIsLost);  // by time alone
    event.peer->mtu = kLargestDatagram;
    callbacks_.connected(*event.peer);
  } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
    callbacks_.received(*event.peer, {event.packet->data, event.packet->dataLength});
    enet_packet_destroy(event.packet);
  } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
    callbacks_.disconnected(*event.peer);
  }
}

// Lets the last frames out before the socket goes.
void UdpSocket::FarewellAll(Datagrams& datagrams) {
  for (size_t i = 0; i < host_->peerCount; ++i) {
    if (host_->peers[i].state == ENET_PEER_STATE_CONNECTED) enet_peer_disconnect_later(&host_->peers[i], 0);
  }
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
  while (host_->connectedPeers > 0 && std::chrono::steady_clock::now() < end) {
    ENetEvent event;
    while (enet_host_service(host_, &event, 0) > 0) {
      if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
    }
    datagrams.SendAll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}
