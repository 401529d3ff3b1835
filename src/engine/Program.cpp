#include "engine/Program.h"

#include <time.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <mutex>
#include <thread>

#include "base/AtomicFileUtility.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/FrameCost.h"
#include "engine/HttpClient.h"
#include "engine/Physics.h"
#include "engine/Preferences.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "engine/Workers.h"

namespace {

constexpr double kFixedStep = 0.02;
// Of a frame, for calls from other threads: a slow website may answer for a thousand captains at once.
constexpr double kSecondsForPosted = 0.004;
thread_local Program* current = nullptr;

// Measures a frame by two clocks.
class FrameWatch {
 public:
  // The time since the last lap belongs to this part.
  void Lap(double FrameCost::*part) {
    const Times before = std::exchange(lap_, Times());
    real.*part += lap_.real - before.real;
    computed.*part += lap_.computed - before.computed;
  }
  void End() {
    const Times now;
    real.whole = now.real - start_.real;
    computed.whole = now.computed - start_.computed;
  }
  FrameCost real, computed;

 private:
  struct Times {
    double real = Milliseconds(CLOCK_MONOTONIC), computed = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
  };
  static double Milliseconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
  }
  Times start_, lap_ = start_;
};
const ProgramLocal<FrameWatch> lastFrame;

}  // namespace

// Later parts are destroyed first.
struct Program::Parts {
  // Calls from other threads. First of all, because the last worker may still hand one over.
  std::mutex postGate;
  std::vector<std::function<void()>> posted;
  std::deque<std::function<void()>>
      waitingCalls;  // taken over from them; the game thread has these for itself

  CommandLine commandLine;
  Settings settings;
  Clock clock;
  AtomicFileUtility files;
  Preferences preferences;
  Resources resources;
  Routines routines;
  Physics physics;
  Scene scene;
  Workers workers;

  std::vector<std::shared_ptr<void>> locals;
  double unusedStepTime = 0;
  std::atomic<bool> quitRequested = false;
  bool ended = false;

  Parts(Program& program, ProgramSetup& setup)
      : commandLine(std::move(setup.commandLine)),
        files(setup.dataFolder.empty() ? Path() : setup.dataFolder / "together.journal"),
        preferences(files, setup.dataFolder.empty() ? Path() : setup.dataFolder / "preferences"),
        resources(std::move(setup.resourceFolders)),
        workers([&program](std::function<void()> call) { program.Post(std::move(call)); }) {}
};

// ---- Values of classes

ProgramLocalBase::ProgramLocalBase() {
  static std::atomic<size_t> count = 0;
  index_ = count++;
}

ProgramLocalBase::Slot& ProgramLocalBase::CurrentSlot() const {
  auto& locals = Program::Current().parts_->locals;
  if (index_ >= locals.size()) locals.resize(index_ + 1);
  return locals[index_];
}

// ---- Program

Program::Program(ProgramSetup setup)
    : parts_(std::make_unique<Parts>(*this, setup)),
      dataFolder(std::move(setup.dataFolder)),
      showsInterface(setup.showsInterface),
      commandLine(parts_->commandLine),
      settings(parts_->settings),
      clock(parts_->clock),
      files(parts_->files),
      preferences(parts_->preferences),
      resources(parts_->resources),
      routines(parts_->routines),
      physics(parts_->physics),
      scene(parts_->scene),
      workers(parts_->workers),
      random(std::make_unique<Random>()) {
  http = MakeHttpClient(settings, [this](std::function<void()> call) { Post(std::move(call)); });
  settings.UseCommandLine(commandLine);
  if (!current) current = this;
}

Program::~Program() {
  {
    const Use use(*this);
    End();
    scene.DestroyAll();
    FreeDestroyed();
    // Values of classes may use each other while they go, the youngest first.
    while (!parts_->locals.empty()) {
      const auto last = std::move(parts_->locals.back());
      parts_->locals.pop_back();
    }
    preferences.Save();
  }
  if (current == this) current = nullptr;
}

Program& Program::Current() {
  if (!current) throw std::logic_error("no program runs on this thread");
  return *current;
}

Clock& Clock::Current() {
  return Program::Current().clock;
}
Scene& Scene::Current() {
  return Program::Current().scene;
}
Random& Random::Current() {
  return *Program::Current().random;
}

const FrameCost& FrameCost::OfLastFrame() {
  return lastFrame->real;
}
const FrameCost& FrameCost::ComputedInLastFrame() {
  return lastFrame->computed;
}

Program::Use::Use(Program& program) : before_(std::exchange(current, &program)) {}
Program::Use::~Use() {
  current = before_;
}

void Program::Post(std::function<void()> call) {
  const std::lock_guard lock(parts_->postGate);
  parts_->posted.push_back(std::move(call));
}

void Program::RunPosted() {
  auto& calls = parts_->waitingCalls;
  {
    const std::lock_guard lock(parts_->postGate);
    std::ranges::move(std::exchange(parts_->posted, {}), std::back_inserter(calls));
  }
  const double end = clock.RealTime() + kSecondsForPosted;
  while (!calls.empty()) {
    const auto call = std::move(calls.front());
    calls.pop_front();
    try {
      call();
    } catch (const std::exception& error) {
      LogError("[Program] A call from another thread failed: {}", error.what());
    }
    if (clock.RealTime() >= end) return;
  }
}

void Program::RunFixedSteps() {
  parts_->unusedStepTime += clock.FrameStep();
  // The longest frame holds fifteen steps; a hair of rounding must not lose one.
  while (parts_->unusedStepTime >= kFixedStep - 1e-9) {
    parts_->unusedStepTime -= kFixedStep;
    scene.RunFixedStep();
    routines.RunFixedStep();
  }
}

void Program::RunFrame() {
  const Use use(*this);
  FrameWatch watch;
  clock.BeginFrame();
  scene.LoadPending();
  devices.Raise();
  input.Raise();
  networkIn.Raise();
  watch.Lap(&FrameCost::networkIn);
  RunFixedSteps();
  scene.RunFrame();
  watch.Lap(&FrameCost::game);
  routines.RunDue();
  RunPosted();
  watch.Lap(&FrameCost::routines);
  scene.RunAfterFrame();
  if (showsInterface) {
    beforeInterface.Raise();
    layout.Raise();
    draw.Raise();
  }
  routines.RunEndOfFrame();
  watch.Lap(&FrameCost::game);
  networkOut.Raise();
  watch.Lap(&FrameCost::networkOut);
  preferences.Save();
  FreeDestroyed();
  watch.End();
  *lastFrame = watch;
}

void Program::FreeDestroyed() {
  routines.FreeStopped();  // their locals may still look at their component
  scene.FreeDestroyed();
}

void Program::Run() {
  auto next = std::chrono::steady_clock::now();
  while (!IsQuitting()) {
    RunFrame();
    const auto now = std::chrono::steady_clock::now();
    // A late frame is not caught up with a burst of early ones.
    next = std::max(next + std::chrono::duration_cast<std::chrono::nanoseconds>(
                               std::chrono::duration<double>(1 / frameRateLimit)),
                    now);
    std::this_thread::sleep_until(next);
  }
}

void Program::Quit() {
  parts_->quitRequested = true;
}

bool Program::IsQuitting() const {
  return parts_->quitRequested;
}

void Program::End() {
  if (std::exchange(parts_->ended, true)) return;
  const Use use(*this);
  parts_->quitRequested = true;
  scene.Quit();
  quitting.Raise();
  files.BeginShutdown();
}
