// bench_network [clients ...]: what a server's frame costs when every client's object moves every frame and
// is seen by 30 others. First on the network in memory (the work of the main thread alone), then with 500
// clients on real UDP.
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>

#include "Listeners.h"
#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "net/Network.h"
#include "net/UdpTransport.h"

namespace {

using SteadyClock = std::chrono::steady_clock;

double Milliseconds(SteadyClock::duration time) {
  return std::chrono::duration<double, std::milli>(time).count();
}

class Mover : public NetworkComponent {
 public:
  Smoothed<Vec2> place{this};
  void OnFrame() override { place = *place.operator->() + Vec2{0.01f, 0.02f}; }
};

// Groups of 31 that see each other.
class Neighbours : public InterestManagement {
 public:
  static int Group(const NetworkIdentity& object) { return static_cast<int>(object.object().position().x); }
  bool MaySee(const NetworkIdentity& object, Connection& connection) override {
    return connection.player() && Group(object) == Group(*connection.player());
  }
  void FillObservers(const NetworkIdentity& object, std::vector<Observer>& observers) override {
    for (Connection* connection : groups_[Group(object)]) observers.push_back({connection});
  }
  void Join(Connection& connection, int group) { groups_[group].push_back(&connection); }

 private:
  std::map<int, std::vector<Connection*>> groups_;
};

class Manager : public NetworkManager {
 public:
  int joined = 0;
  void OnServerAddPlayer(Connection& connection) override {
    const int group = joined++ / 31;
    scene().First<Neighbours>()->Join(connection, group);
    Network::Current().SpawnPlayer(connection, scene().Instantiate("Mover", {static_cast<float>(group), 0}));
  }
};

void Prepare(Program& program) {
  program.scene.RegisterTemplate("Mover", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<Mover>();
  });
  Object& manager = program.scene.Add("Network");
  manager.Add<Manager>();
  Network::Current().SetInterest(&manager.Add<Neighbours>());
}

struct Times {
  std::vector<double> all;
  double At(double share) {
    std::sort(all.begin(), all.end());
    return all[static_cast<size_t>(share * static_cast<double>(all.size() - 1))];
  }
};

void MeasureInMemory(int clients) {
  const auto before = static_cast<double>(mallinfo2().uordblks);
  Program program({.showsInterface = false});
  program.clock.TurnByHand(SystemUtcNow());
  Prepare(program);
  auto transport = std::make_unique<Listeners>(clients, clients);
  Listeners& listeners = *transport;
  Network::Current().StartServer(std::move(transport));
  const auto frame = [&] {
    program.clock.Advance(1.0 / 60);
    program.RunFrame();
  };
  for (int i = 0; i < 20; ++i) frame();
  const double memory = (static_cast<double>(mallinfo2().uordblks) - before) / clients / 1024;
  listeners.bytes = 0;
  Times times;
  constexpr int kFrames = 600;
  for (int i = 0; i < kFrames; ++i) {
    const auto start = SteadyClock::now();
    frame();
    times.all.push_back(Milliseconds(SteadyClock::now() - start));
  }
  std::printf("%8d  memory  %8.2f %8.2f  %10.0f  %10.1f\n", clients, times.At(0.5), times.At(0.99),
              static_cast<double>(listeners.bytes) / clients / kFrames, memory);
}

void MeasureOverUdp(int clients) {
  Program program({.showsInterface = false});
  Prepare(program);
  const KeyPair key = KeyPair::Make();
  Network::Current().StartServer(ListenOnUdp({.port = 47900, .ports = 4, .key = key}));
  std::vector<std::unique_ptr<ClientTransport>> players;
  std::atomic<bool> ending = false;
  std::atomic<size_t> received = 0;
  for (int i = 0; i < clients; ++i) players.push_back(ConnectByUdp({.host = "127.0.0.1", .port = 47900}));
  std::thread drain([&] {
    std::vector<TransportEvent> events;
    while (!ending) {
      for (auto& player : players) {
        player->Poll(events);
        for (const auto& event : events) {
          received += event.data.size();
          if (event.kind == TransportEvent::Connected) player->Send({1, 2});
        }
      }
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  });
  const Manager& manager = *program.scene.First<Manager>();
  Times times;
  auto next = SteadyClock::now();
  const auto giveUp = next + std::chrono::seconds(60);
  while (manager.joined < clients && SteadyClock::now() < giveUp) {
    program.RunFrame();
    std::this_thread::sleep_until(next += std::chrono::microseconds(16667));
  }
  received = 0;
  constexpr int kFrames = 600;
  next = SteadyClock::now();
  for (int i = 0; i < kFrames; ++i) {
    const auto start = SteadyClock::now();
    program.RunFrame();
    times.all.push_back(Milliseconds(SteadyClock::now() - start));
    std::this_thread::sleep_until(next += std::chrono::microseconds(16667));
  }
  std::printf("%8d  UDP     %8.2f %8.2f  %10.0f\n", manager.joined, times.At(0.5), times.At(0.99),
              static_cast<double>(received) / clients / kFrames);
  ending = true;
  drain.join();
}

}  // namespace

int main(int count, char** words) {
  std::printf("%u cores\n clients  line      median      p99  bytes/frame  KiB/client\n",
              std::thread::hardware_concurrency());
  if (count > 1) {
    for (int i = 1; i < count; ++i) MeasureInMemory(ParseInt(words[i]).value_or(100));
    return 0;
  }
  for (const int clients : {100, 1000, 5000}) MeasureInMemory(clients);
  MeasureOverUdp(500);
}
