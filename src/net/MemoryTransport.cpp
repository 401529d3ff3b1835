/*
 * Client and server in one process hand each other events through queues in a state they share.
 * Put gives an event the time it falls due, after what the line does to it, and lays it in the
 * other side's queue; a poll takes out what has fallen due by the clock that SetTime moves. Each
 * connection has a pair of queues under its number, and a flag for each end that is still there.
 * The server's poll erases a pair once both ends are gone.
 */
#include "net/MemoryTransport.h"

#include <deque>
#include <map>
#include <optional>

namespace {

struct Due {
  double at;
  TransportEvent event;
};

// One direction of one connection.
struct Stream {
  std::deque<Due> events;
  // Put lets no later event fall due before this, so the queue stays in order of time and Take may
  // stop at the first that is not due.
  double latest = 0;
};

struct Pair {
  Stream toServer, toClient;
  bool clientThere = true, serverThere = true;
};

}  // namespace

struct MemoryNetwork::Shared {
  // Not owned. The ends keep this state alive, but Put reads the line here, so the network must
  // outlive every end that still sends.
  MemoryNetwork* network;
  double now = 0;
  std::optional<Random> random{1};
  bool listening = false;
  int lastConnection = 0;
  std::map<int, Pair> pairs;

  void Put(Stream& stream, TransportEvent event) {
    const Line& line = network->line;
    double at = now + line.delay + line.jitter * random->Unit();
    // Sent again after a round trip.
    while (line.loss > 0 && random->Chance(static_cast<float>(line.loss))) at += 2 * line.delay + 0.03;
    // With a delay of 0.1, no jitter and one loss, an event sent at 0 is due at 0.33. The next,
    // sent at 0.05 without loss, would be due at 0.15, but waits for 0.33 as well.
    stream.latest = std::max(stream.latest, at);
    stream.events.push_back({stream.latest, std::move(event)});
  }

  void Take(Stream& stream, std::vector<TransportEvent>& events) const {
    while (!stream.events.empty() && stream.events.front().at <= now) {
      events.push_back(std::move(stream.events.front().event));
      stream.events.pop_front();
    }
  }
};

namespace {

using Shared = std::shared_ptr<MemoryNetwork::Shared>;

class MemoryServer : public ServerTransport {
 public:
  explicit MemoryServer(Shared shared) : shared_(std::move(shared)) { shared_->listening = true; }
  ~MemoryServer() override {
    shared_->listening = false;
    for (auto& [number, pair] : shared_->pairs) {
      // Goes through the line like anything else, so a client first gets what was sent before it.
      if (pair.serverThere) shared_->Put(pair.toClient, {TransportEvent::Disconnected, 0, {}, {}});
      pair.serverThere = false;
    }
  }
  void Poll(std::vector<TransportEvent>& events) override {
    events.clear();
    for (auto entry = shared_->pairs.begin(); entry != shared_->pairs.end();) {
      auto& pair = entry->second;
      if (pair.serverThere) shared_->Take(pair.toServer, events);
      // A farewell still under way keeps the server's end there: it goes only when the queue has
      // run empty.
      if (pair.serverThere && !pair.clientThere && pair.toServer.events.empty()) pair.serverThere = false;
      entry = pair.serverThere || pair.clientThere ? std::next(entry) : shared_->pairs.erase(entry);
    }
  }
  void Send(int connection, std::span<const uint8_t> frame) override {
    const auto found = shared_->pairs.find(connection);
    if (found == shared_->pairs.end() || !found->second.serverThere) return;
    shared_->Put(found->second.toClient,
                 {TransportEvent::Received, 0, Bytes(frame.begin(), frame.end()), {}});
  }
  void Disconnect(int connection) override {
    const auto found = shared_->pairs.find(connection);
    if (found == shared_->pairs.end() || !found->second.serverThere) return;
    shared_->Put(found->second.toClient, {TransportEvent::Disconnected, 0, {}, {}});
    // What the client had under way is dropped. The server's own notice is due now, whatever the
    // queue's latest time, so the next poll hands it out.
    found->second.toServer.events.clear();
    found->second.toServer.events.push_back(
        {shared_->now, {TransportEvent::Disconnected, connection, {}, {}}});
  }
  bool GathersFrames(int) const override { return shared_->network->gathersFrames; }
  std::string Describe() const override { return "memory"; }

 private:
  Shared shared_;
};

class MemoryClient : public ClientTransport {
 public:
  MemoryClient(Shared shared, const std::string& address)
      : shared_(std::move(shared)), number_(++shared_->lastConnection) {
    Pair& pair = shared_->pairs[number_];
    pair.serverThere = shared_->listening;
    if (!shared_->listening) {
      shared_->Put(pair.toClient, {TransportEvent::Disconnected, 0, {}, {}});
      return;
    }
    // Both ends hear of the connection after one way of the line, without an answer in between.
    shared_->Put(pair.toServer, {TransportEvent::Connected, number_, {}, address});
    shared_->Put(pair.toClient, {TransportEvent::Connected, 0, {}, {}});
  }
  ~MemoryClient() override { MemoryClient::Disconnect(); }
  void Poll(std::vector<TransportEvent>& events) override {
    events.clear();
    if (const auto found = shared_->pairs.find(number_); found != shared_->pairs.end())
      shared_->Take(found->second.toClient, events);
  }
  void Send(Bytes frame) override {
    const auto found = shared_->pairs.find(number_);
    if (found == shared_->pairs.end() || !found->second.serverThere) return;
    shared_->Put(found->second.toServer, {TransportEvent::Received, number_, std::move(frame), {}});
  }
  void Disconnect() override {
    const auto found = shared_->pairs.find(number_);
    // The exchange lets the farewell go once, though the destructor comes here again after an
    // explicit Disconnect.
    if (found == shared_->pairs.end() || !std::exchange(found->second.clientThere, false)) return;
    if (found->second.serverThere)
      shared_->Put(found->second.toServer, {TransportEvent::Disconnected, number_, {}, {}});
  }

 private:
  Shared shared_;
  int number_;
};

}  // namespace

MemoryNetwork::MemoryNetwork() : shared_(std::make_shared<Shared>()) {
  shared_->network = this;
}
std::unique_ptr<ServerTransport> MemoryNetwork::Listen() {
  return std::make_unique<MemoryServer>(shared_);
}
std::unique_ptr<ClientTransport> MemoryNetwork::Connect(std::string address) {
  return std::make_unique<MemoryClient>(shared_, address);
}
void MemoryNetwork::SetTime(double now) {
  shared_->now = now;
}
void MemoryNetwork::SetSeed(uint64_t seed) {
  shared_->random.emplace(seed);
}
