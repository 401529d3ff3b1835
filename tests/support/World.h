// A server and any number of clients in one process, with a clock that the test turns, a network in memory, a
// temporary data folder, and a web site that answers what the test says. Every test starts from nothing.
#pragma once

#include <functional>
#include <memory>

#include "base/AtomicFileUtility.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/HttpClient.h"
#include "engine/Physics.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Resources.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "engine/Workers.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

// Answers every request with what `answer` says, after `delay` seconds of test time.
struct TestWebsite {
  std::function<HttpAnswer(const HttpRequest&)> answer = [](const HttpRequest&) { return HttpAnswer{}; };
  double delay = 0;
  std::vector<HttpRequest> requests;
};

class World {
 public:
  // `prepare` gives each program, server and client, what the game gives it: templates, scenes, its network
  // manager. `serverData` is for a server that goes on with what another process has left there; its clients
  // show no interface, because such tests play many days.
  explicit World(std::function<void(Program&)> prepare, Path serverData = {});
  ~World();

  MemoryNetwork network;
  TestWebsite website;
  TemporaryFolder folder;

  Program& server() { return *server_; }
  // The data of a client outlives it under the same name.
  Program& AddClient(const std::string& name, const std::string& address = "10.0.0.1");
  // A program that is not connected yet.
  Program& AddProgram(const std::string& name);
  // As when the player's machine loses its power.
  void Drop(Program& client);
  void StopServer() { server_.reset(); }
  // How far the clock of the server's machine is ahead when it starts.
  std::chrono::hours serverClockAhead{0};
  void StartServer();

  // Lets time pass for all, frame by frame.
  void Run(std::chrono::duration<double> time);
  // Until it is so, for at most `most`. Says whether it came to be.
  [[nodiscard]] bool RunUntil(const std::function<bool()>& condition,
                              std::chrono::duration<double> most = 30s);
  double frameStep = 1.0 / 60;
  // A client whose program stands still while time goes on.
  const Program* heldUp = nullptr;

 private:
  std::unique_ptr<Program> Make(const Path& data, bool showsInterface, std::chrono::hours ahead = 0h);
  void RunFrame();

  std::function<void(Program&)> prepare_;
  const Path serverData_;
  const bool clientsShowInterface_;
  std::unique_ptr<Program> server_;
  std::vector<std::unique_ptr<Program>> clients_;
  double now_ = 0;
};

// Runs code as part of a program: In(world.server(), [] { … });
template <class Call>
decltype(auto) In(Program& program, Call call) {
  const Program::Use use(program);
  return call();
}
