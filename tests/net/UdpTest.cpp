#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <string>
#include <thread>

#include "base/Log.h"
#include "net/Knock.h"
#include "net/Sealing.h"
#include "net/UdpSocket.h"
#include "net/UdpTransport.h"

namespace {

std::atomic<int> hoursAhead = 0;  // the machine's clock
std::atomic<size_t> largestDatagram = 0;
constexpr size_t kLarge = 1000;  // larger than what the library sends by itself
std::atomic<int> largeDatagrams = 0;
std::atomic<bool> isLineDead = false, isLineFull = false;

// There and back it takes more than a second.
void SendLate(int socket, const msghdr& datagram) {
  const std::string data(static_cast<const char*>(datagram.msg_iov->iov_base), datagram.msg_iov->iov_len);
  std::thread([socket, data, to = *static_cast<const sockaddr_in*>(datagram.msg_name)] {
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    sendto(socket, data.data(), data.size(), 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
  }).detach();
}

}  // namespace

extern "C" int gettimeofday(timeval* now, void*) noexcept {
  const auto time = std::chrono::system_clock::now().time_since_epoch() + std::chrono::hours(hoursAhead);
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(time);
  const auto rest = std::chrono::duration_cast<std::chrono::microseconds>(time - seconds);
  *now = {.tv_sec = seconds.count(), .tv_usec = rest.count()};
  return 0;
}
extern "C" int sendmmsg(int socket, mmsghdr* datagrams, unsigned count, int flags) {
  for (const mmsghdr& each : std::span(datagrams, count)) {
    const size_t size = each.msg_hdr.msg_iov->iov_len;
    largestDatagram = std::max(largestDatagram.load(), size);
    largeDatagrams += size > kLarge;
    if (isLineFull) SendLate(socket, each.msg_hdr);
  }
  if (isLineDead || isLineFull) return static_cast<int>(count);
  return static_cast<int>(syscall(SYS_sendmmsg, socket, datagrams, count, flags));
}

namespace {

// Real sockets take real time.
template <class Transport>
class Events {
 public:
  explicit Events(Transport& transport) : transport_(transport) {}
  TransportEvent Next() {
    for (int i = 0; i < 20000 && at_ == events_.size(); ++i) {
      transport_.Poll(fresh_);
      events_.insert(events_.end(), fresh_.begin(), fresh_.end());
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return at_ < events_.size() ? events_[at_++]
                                : TransportEvent{TransportEvent::Received, 0, {}, "nothing came"};
  }

 private:
  Transport& transport_;
  std::vector<TransportEvent> fresh_, events_;
  size_t at_ = 0;
};

// Listens where nobody else does: the same tests may run at the same time.
std::unique_ptr<ServerTransport> ListenSomewhere(UdpServerSetup& setup) {
  for (setup.port = 10'000 + getpid() % 10'000;; setup.port += setup.ports) {
    try {
      return ListenOnUdp(setup);
    } catch (const std::runtime_error&) {
      if (setup.port > 30'000) throw;
    }
  }
}

// One of this machine's other addresses, as a stranger who speaks the library's language.
class Stranger {
 public:
  Stranger(const char* address, int port, size_t lines) {
    ENetAddress own{0, 0};
    enet_address_set_host_ip(&own, address);
    enet_address_set_host_ip(&to_, "127.0.0.1");
    to_.port = static_cast<enet_uint16>(port);
    host = enet_host_create(&own, lines, 1, 0, 0);
  }
  ~Stranger() { enet_host_destroy(host); }
  uint32_t AskForStamp() {
    Knock knock;
    ENetBuffer buffer{&knock, sizeof knock};
    enet_socket_send(host->socket, &to_, &buffer, 1);
    enet_uint32 wait = ENET_SOCKET_WAIT_RECEIVE;
    enet_socket_wait(host->socket, &wait, 1000);
    ENetAddress from;
    EXPECT_EQ(enet_socket_receive(host->socket, &from, &buffer, 1), sizeof knock);
    return knock.stamp;
  }
  bool Connect(uint32_t stamp) { return enet_host_connect(host, &to_, 1, stamp) != nullptr; }

  ENetHost* host;

 private:
  ENetAddress to_{};
};

}  // namespace

TEST(KeyPair, StandsInTheProgramThatPlayersGet) {
  const TemporaryFolder folder;
  const std::string here = folder.path().string(), program = here + "/newest/corvane";
  const KeyPair key = KeyPair::LoadOrMake(folder.path() / "server.key");
  std::filesystem::create_directory(folder.path() / "version");
  std::filesystem::create_directory_symlink("version", folder.path() / "newest");
  WriteFile(program, "#!/bin/sh\necho \"$@\"");
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  const std::string command =
      "tools/pack " + here + ' ' + here + " play.example.org && cd " + here +
      " && mkdir home && tar -xzf corvane.tar.gz -C home && home/corvane/play -windowed >said";
  ASSERT_EQ(std::system(command.c_str()), 0);
  EXPECT_EQ(ReadFile(folder.path() / "said"),
            "-connect play.example.org -website https://play.example.org -serverKey " + key.PublicText() +
                " -windowed\n");
}

TEST(Udp, CarriesSealedFramesBothWays) {
  const KeyPair key = KeyPair::Make();
  UdpServerSetup setup = {.ports = 2, .key = key};
  const auto server = ListenSomewhere(setup);
  EXPECT_THROW(ListenOnUdp({.port = setup.port + 1, .ports = 1, .key = key}), std::runtime_error);
  // A machine may have several addresses.
  const auto client = ConnectByUdp({.host = "127.0.0.2", .port = setup.port, .serverKey = key.PublicText()});
  Events atServer(*server);
  Events atClient(*client);
  const TransportEvent joined = atServer.Next();
  ASSERT_EQ(joined.kind, TransportEvent::Connected);
  EXPECT_EQ(joined.address, "127.0.0.1");
  ASSERT_EQ(atClient.Next().kind, TransportEvent::Connected);

  const Bytes large(512 << 10, 7);
  client->Send(large);
  EXPECT_EQ(atServer.Next().data, large);
  server->Send(joined.connection, Bytes{1, 2, 3});
  server->Disconnect(joined.connection);
  EXPECT_EQ(atClient.Next().data, (Bytes{1, 2, 3})) << "what was sent before still arrives";
  EXPECT_EQ(atClient.Next().kind, TransportEvent::Disconnected);
  EXPECT_EQ(atServer.Next().kind, TransportEvent::Disconnected);
}

TEST(Udp, JoinsWhatWaitsAndLosesNothing) {
  UdpServerSetup setup = {.ports = 1, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  const auto client = ConnectByUdp({.host = "127.0.0.1", .port = setup.port});
  const int connection = Events(*server).Next().connection;
  Events atClient(*client);
  ASSERT_EQ(atClient.Next().kind, TransportEvent::Connected);
  Bytes sent, received;
  for (int i = 0; i < 2000; ++i) {
    const Bytes frame(1000, static_cast<uint8_t>(i % 251));
    server->Send(connection, frame);
    sent.insert(sent.end(), frame.begin(), frame.end());
  }
  server->Disconnect(connection);
  for (TransportEvent event = atClient.Next(); !event.data.empty(); event = atClient.Next()) {
    received.insert(received.end(), event.data.begin(), event.data.end());
  }
  EXPECT_TRUE(received == sent);
  EXPECT_LE(largestDatagram, 1200) << "many lines carry no larger ones";
}

TEST(Udp, GoesByAClockThatNobodySets) {
  const enet_uint32 before = enet_time_get();
  hoursAhead = 1;
  EXPECT_LT(enet_time_get() - before, 60'000u) << "all lines would seem dead";
  hoursAhead = 0;
}

TEST(Udp, GoesOnSoonAfterALineWasDead) {
  UdpServerSetup setup = {.ports = 1, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  const auto client = ConnectByUdp({.host = "127.0.0.1", .port = setup.port});
  Events atServer(*server);
  Events atClient(*client);
  const int connection = atServer.Next().connection;
  ASSERT_EQ(atClient.Next().kind, TransportEvent::Connected);
  client->Send({1});
  ASSERT_EQ(atServer.Next().kind, TransportEvent::Received);
  isLineDead = true;
  server->Send(connection, Bytes(kLarge));
  server->Flush();
  std::this_thread::sleep_for(std::chrono::seconds(3));
  // Just after a try it takes longest until the next.
  for (int i = 0, before = largeDatagrams; i < 10000 && largeDatagrams == before; ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  isLineDead = false;
  const auto back = std::chrono::steady_clock::now();
  EXPECT_EQ(atClient.Next().data.size(), kLarge);
  EXPECT_LT(std::chrono::steady_clock::now() - back, std::chrono::seconds(2));
}

TEST(Udp, DoesNotRepeatWhatIsOnlyLate) {
  UdpServerSetup setup = {.ports = 1, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  const auto client = ConnectByUdp({.host = "127.0.0.1", .port = setup.port});
  const int connection = Events(*server).Next().connection;
  ASSERT_EQ(Events(*client).Next().kind, TransportEvent::Connected);
  isLineFull = true;
  constexpr int kFrames = 8;
  const auto countSent = [&] {
    const int before = largeDatagrams;
    for (int i = 0; i < kFrames; ++i) {
      server->Send(connection, Bytes(kLarge));
      server->Flush();
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));
    return largeDatagrams - before;
  };
  countSent();  // the server learns what the line is like
  EXPECT_LT(countSent(), 1.5 * kFrames) << "the line would stay full";
  isLineFull = false;
}

TEST(Udp, GivesUpALineThatNeverCatchesUp) {
  UdpServerSetup setup = {.ports = 1, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  const auto client = ConnectByUdp({.host = "127.0.0.1", .port = setup.port});
  Events atServer(*server);
  const int connection = atServer.Next().connection;
  server->Send(connection, Bytes(17 << 20));
  EXPECT_EQ(atServer.Next().kind, TransportEvent::Disconnected);
}

// A changed client may say that it takes hardly anything at once. What it is to get must not fill the memory.
TEST(Udp, GivesUpWhoTakesLittle) {
  UdpServerSetup setup = {.ports = 1, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  Stranger stranger("127.0.0.2", setup.port, 1);
  stranger.host->incomingBandwidth = 1;
  ASSERT_TRUE(stranger.Connect(stranger.AskForStamp()));
  ENetEvent event;
  ASSERT_GT(enet_host_service(stranger.host, &event, 5000), 0);
  UdpSocket::SendPacket(*event.peer, SealedSession().Hello());
  enet_host_flush(stranger.host);
  const int connection = Events(*server).Next().connection;
  for (int i = 0; i < 50; ++i) {
    server->Send(connection, Bytes(100'000));
    server->Flush();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  while (enet_host_service(stranger.host, &event, 5000) > 0 && event.type == ENET_EVENT_TYPE_RECEIVE)
    enet_packet_destroy(event.packet);
  EXPECT_EQ(event.type, ENET_EVENT_TYPE_DISCONNECT);
}

TEST(Udp, GivesStrangersFewPlacesAndNotForLong) {
  UdpServerSetup setup = {.ports = 1, .longestUntilHello = std::chrono::seconds(5), .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  Stranger stranger("127.0.0.2", setup.port, 200);
  const auto countComing = [&, host = stranger.host](uint32_t stamp) {
    while (stranger.Connect(stamp)) {
    }
    int count = 0;
    ENetEvent event;
    while (enet_host_service(host, &event, 500) > 0) count += event.type == ENET_EVENT_TYPE_CONNECT;
    for (size_t i = 0; i < host->peerCount; ++i) enet_peer_reset(&host->peers[i]);
    return count;
  };
  EXPECT_EQ(countComing(0), 0) << "anybody can write another's address on a datagram";
  const uint32_t stamp = stranger.AskForStamp();
  const LogRecorder log;
  EXPECT_EQ(countComing(stamp), 50);
  EXPECT_EQ(countComing(stamp), 0) << "they still have their places";
  EXPECT_EQ(log.Count("127.0.0.2"), 1) << "the operator reads why players stay outside";
  std::this_thread::sleep_for(std::chrono::seconds(6));
  EXPECT_EQ(countComing(stamp), 50) << "who says nothing loses his place";
}

TEST(Udp, GivesAStrangersPlaceToANewcomer) {
  constexpr int kPlaces = 20, kWaiting = 3;
  UdpServerSetup setup = {.ports = 1, .places = kPlaces, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  Events atServer(*server);
  const UdpConnector connect = ShareUdpSocket(kPlaces + 1);
  std::vector<std::unique_ptr<ClientTransport>> lines;
  const auto come = [&](int count) {
    const size_t first = lines.size();
    for (int i = 0; i < count; ++i) lines.push_back(connect({.host = "127.0.0.1", .port = setup.port}));
    for (size_t i = first; i < lines.size(); ++i) {
      ASSERT_EQ(Events(*lines[i]).Next().kind, TransportEvent::Connected);
      lines[i]->Send({1});
    }
  };
  int newest = 0;
  come(kWaiting);
  for (int i = 0; i < 2 * kWaiting; ++i) newest = std::max(newest, atServer.Next().connection);
  come(kPlaces - kWaiting);
  for (int i = 0; i < 2 * (kPlaces - kWaiting); ++i) {
    const TransportEvent event = atServer.Next();
    if (event.kind == TransportEvent::Connected) server->KeepPlace(event.connection);
  }
  // He doesn't hear the answer, and asks to be let in again.
  Stranger deaf("127.0.0.2", setup.port, 1);
  deaf.Connect(deaf.AskForStamp());
  enet_host_flush(deaf.host);
  std::this_thread::sleep_for(std::chrono::milliseconds(700));
  ENetEvent event;
  EXPECT_GT(enet_host_service(deaf.host, &event, 1000), 0);
  const TransportEvent left = atServer.Next();
  EXPECT_EQ(left.kind, TransportEvent::Disconnected);
  EXPECT_EQ(left.connection, newest);
  for (size_t i = 0; i < kWaiting; ++i) lines[i]->Send({2});
  EXPECT_EQ(atServer.Next().kind, TransportEvent::Received) << "he costs nobody else his place";
}

TEST(Udp, RefusesAnImpostor) {
  UdpServerSetup setup = {.ports = 1, .key = KeyPair::Make()};
  const auto server = ListenSomewhere(setup);
  const auto client =
      ConnectByUdp({.host = "127.0.0.1", .port = setup.port, .serverKey = KeyPair::Make().PublicText()});
  EXPECT_EQ(Events(*client).Next().kind, TransportEvent::Disconnected);
}

TEST(Sealing, NoticesEveryChange) {
  const KeyPair lasting = KeyPair::Make();
  SealedSession client, server;
  const auto answer = server.Answer(client.Hello(), lasting);
  ASSERT_TRUE(answer && client.Finish(*answer, lasting.PublicText()));
  const Bytes plain = {1, 2, 3};
  const Bytes first = client.Seal(plain), second = client.Seal(plain);
  EXPECT_NE(first, second);
  EXPECT_EQ(server.Open(first), plain);
  EXPECT_FALSE(server.Open(first)) << "sent twice";
  Bytes changed = client.Seal(plain);
  changed[0] ^= 1;
  EXPECT_FALSE(server.Open(changed));
}

TEST(Sealing, KeepsItsLastingKey) {
  const TemporaryFolder folder;
  const KeyPair key = KeyPair::LoadOrMake(folder.path() / "server.key");
  EXPECT_EQ(KeyPair::LoadOrMake(folder.path() / "server.key").PublicText(), key.PublicText());
  WriteFile(folder.path() / "server.key", "short");
  EXPECT_THROW(KeyPair::LoadOrMake(folder.path() / "server.key"), std::runtime_error);
}

// It opens its only line itself, and whoever is on the same network can write to it.
TEST(Udp, LetsNobodyCallAClient) {
  Stranger silent("127.0.0.1", 1, 1), neighbour("127.0.0.2", 1, 1);
  ENetAddress own;
  ASSERT_EQ(enet_socket_get_address(silent.host->socket, &own), 0);
  const auto client = ConnectByUdp({.host = "127.0.0.1", .port = own.port});
  ENetAddress asking;
  Knock knock;
  ENetBuffer buffer{&knock, sizeof knock};
  enet_uint32 wait = ENET_SOCKET_WAIT_RECEIVE;
  enet_socket_wait(silent.host->socket, &wait, 5000);
  ASSERT_EQ(enet_socket_receive(silent.host->socket, &asking, &buffer, 1), sizeof knock);
  knock.stamp = 7;
  enet_socket_send(neighbour.host->socket, &asking, &buffer, 1);
  ASSERT_TRUE(enet_host_connect(neighbour.host, &asking, 1, 0));
  ENetEvent event;
  for (int i = 0; i < 20; ++i) EXPECT_EQ(enet_host_service(neighbour.host, &event, 50), 0);
  while (enet_socket_receive(silent.host->socket, &asking, &buffer, 1) > 0) {
  }
  wait = ENET_SOCKET_WAIT_RECEIVE;
  enet_socket_wait(silent.host->socket, &wait, 5000);
  EXPECT_EQ(enet_socket_receive(silent.host->socket, &asking, &buffer, 1), sizeof knock) << "it still asks";
}
