// Everything that lives as long as the process: clock, chance, scene, files, settings. Code reaches the
// running one through Program::Current(); a test runs several side by side.
//
// A frame, in this order:
//   1  clocks advance; `devices`, then `input`        7  `beforeInterface`
//   2  `networkIn`                                    8  `layout`
//   3  fixed steps, and routines that wait for one    9  `draw`
//   4  OnFrame                                       10  routines that wait for the frame's end
//   5  due routines and timers, answers from outside 11  `networkOut`; memory of destroyed objects is freed
//   6  OnAfterFrame
// What steps 1 to 7 change is seen in the same frame.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "base/Files.h"
#include "engine/Event.h"

// Whoever uses one of the program's parts includes its header.
class AtomicFileUtility;
class Clock;
class CommandLine;
class HttpClient;
class Physics;
class Preferences;
class Random;
class Resources;
class Routines;
class Scene;
class Settings;
class Workers;
template <class T>
class Later;

struct ProgramSetup {
  std::vector<std::string> commandLine;
  // What the program keeps. Without one it keeps nothing.
  Path dataFolder;
  // Where content and painted pictures are found, the first that has a file wins.
  std::vector<Path> resourceFolders;
  // False for a dedicated server. A client without a graphics device still has its whole interface.
  bool showsInterface = true;
};

class Program {
  struct Parts;
  std::unique_ptr<Parts> parts_;

 public:
  explicit Program(ProgramSetup setup);
  ~Program();
  Program(const Program&) = delete;

  static Program& Current();

  // Makes a program the current one of this thread while it lives.
  class Use {
   public:
    explicit Use(Program& program);
    ~Use();
    Use(const Use&) = delete;

   private:
    Program* before_;
  };

  // ---- What it has. Clock, Scene and Random are also had without this header: Clock::Current()
  const Path dataFolder;
  const bool showsInterface;
  CommandLine& commandLine;
  Settings& settings;
  Clock& clock;
  AtomicFileUtility& files;
  Preferences& preferences;
  Resources& resources;
  Routines& routines;
  Physics& physics;
  Scene& scene;
  Workers& workers;
  std::unique_ptr<Random> random;
  std::unique_ptr<HttpClient> http;

  // ---- The frame
  // Mouse and keys are read in `devices`, and answered from `input` on.
  Event<> devices, input, networkIn, beforeInterface, layout, draw, networkOut;
  void RunFrame();
  // Frames until Quit, at most frameRateLimit a second.
  void Run();
  float frameRateLimit = 60;

  // Calls on the game thread, with the answers from outside. From any thread.
  void Post(std::function<void()> call);
  // The same with an answer, for threads that need one. The call still runs when nobody waits any more, so it
  // holds what it uses by value.
  //   program.Ask([] { return PlayerCount(); }).WaitFor(5s)
  template <class Call, class Result = std::invoke_result_t<Call>>
  Later<Result> Ask(Call call) {
    Later<Result> later;
    Post([later, call = std::move(call)]() mutable {
      try {
        later.Deliver(call());
      } catch (...) {
        later.Deliver(std::nullopt, std::current_exception());
      }
    });
    return later;
  }

  // ---- The end
  void Quit();  // also from a signal handler
  bool IsQuitting() const;
  Event<> quitting;
  // OnQuit of every component, then the quitting event. Runs once; the destructor sees to it.
  void End();

 private:
  friend class ProgramLocalBase;

  void RunFixedSteps();
  void FreeDestroyed();
  void RunPosted();
};
