// A UDP socket with a thread of its own, on which the network library keeps up to so many connections.
#pragma once

#include <enet/enet.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

#include "net/Wire.h"

class Datagrams;

enum class Order { Send, Disconnect, KeepPlace };

// From the game's threads to a socket's: orders, and their frames in one row. The rows take turns and keep
// their memory.
class Outbox {
 public:
  // True when the other side may sleep.
  bool Put(int connection, Order order, std::span<const uint8_t> frame);
  // The same for one thread that sends to thousands: its frames wait for HandOver, which says whether there
  // were any, or for its next order.
  void Gather(int connection, std::span<const uint8_t> frame) {
    gathered_.Add(connection, Order::Send, frame);
  }
  bool HandOver();
  void TakeAll(const std::function<void(int connection, Order, std::span<const uint8_t> frame)>& carryOut);

 private:
  struct Entry {
    int connection;
    Order order;
    size_t size;
  };
  struct Row {
    std::vector<Entry> entries;
    Bytes bytes;

    void Add(int connection, Order order, std::span<const uint8_t> frame) {
      bytes.insert(bytes.end(), frame.begin(), frame.end());
      entries.push_back({connection, order, frame.size()});
    }
  };
  Row gathered_;
  std::mutex gate_;
  Row filling_, taken_;
};

class UdpSocket {
 public:
  // They run on the socket's thread.
  struct Callbacks {
    // May the library hear of this datagram?
    std::function<bool(const ENetAddress& from, std::span<const uint8_t> datagram)> admits;
    std::function<void(ENetPeer&)> connected;
    std::function<void(ENetPeer&, std::span<const uint8_t>)> received;
    std::function<void(ENetPeer&)> disconnected;
    std::function<void(int connection, Order, std::span<const uint8_t> frame)> carryOut;
    std::function<void()> ordersDone;  // all that there were; at least every 50 ms
  };
  static constexpr size_t kLargestPacket = (64 << 10) + 64;

  // Without an address it takes any free port.
  UdpSocket(const ENetAddress* address, size_t peers);
  ~UdpSocket();
  UdpSocket(const UdpSocket&) = delete;

  void Start(Callbacks callbacks);
  // The last frames still leave.
  void Stop();
  void Put(int connection, Order order, std::span<const uint8_t> frame = {});
  // To lock, and to wake the socket's thread, for each of a thousand frames costs more than they do.
  void Gather(int connection, std::span<const uint8_t> frame) { outbox_.Gather(connection, frame); }
  void HandOver();

  // ---- For the callbacks
  ENetHost& host() { return *host_; }
  static void SendPacket(ENetPeer& peer, std::span<const uint8_t> data);
  // Past the library, to anybody.
  void SendDatagram(const ENetAddress& to, std::span<const uint8_t> data);

 private:
  void WakeUp() const;
  void Loop();
  // A line that comes back after a while is used again at once.
  void KeepTrying(std::chrono::steady_clock::time_point now);
  void Handle(ENetEvent& event);
  void FarewellAll(Datagrams& datagrams);

  ENetHost* host_;
  int wake_;
  std::chrono::steady_clock::time_point nextLook_;
  std::atomic<bool> ending_ = false;
  Outbox outbox_;
  Callbacks callbacks_;
  std::thread thread_;
};
