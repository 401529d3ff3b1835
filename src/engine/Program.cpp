#include "engine/Program.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "engine/FrameCost.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr double kFixedStep = 0.02;
thread_local Program* current = nullptr;
const ProgramLocal<FrameCost> lastFrame;

class Stopwatch {
 public:
  double Milliseconds() const {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start_).count();
  }
  // Since the last lap.
  double Lap() {
    const double lap = Milliseconds();
    start_ = std::chrono::steady_clock::now();
    return lap;
  }

 private:
  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace

// ---- Values of classes

ProgramLocalBase::ProgramLocalBase() {
  static std::atomic<size_t> count = 0;
  index_ = count++;
}

ProgramLocalBase::Slot& ProgramLocalBase::CurrentSlot() const {
  auto& locals = Program::Current().locals_;
  if (index_ >= locals.size()) locals.resize(index_ + 1);
  return locals[index_];
}

// ---- Program

Program::Program(ProgramSetup setup)
    : dataFolder(std::move(setup.dataFolder)),
      showsInterface(setup.showsInterface),
      commandLine(std::move(setup.commandLine)),
      random(std::make_unique<Random>()),
      preferences(files, dataFolder.empty() ? Path() : dataFolder / "preferences"),
      resources(std::move(setup.resourceFolders)),
      workers([this](std::function<void()> call) { Post(std::move(call)); }) {
  http = MakeHttpClient([this](std::function<void()> call) { Post(std::move(call)); });
  settings.UseCommandLine(commandLine);
  if (!current) current = this;
}

Program::~Program() {
  {
    const Use use(*this);
    End();
    scene.DestroyAll();
    // Values of classes may use each other while they go, the youngest first.
    while (!locals_.empty()) {
      const auto last = std::move(locals_.back());
      locals_.pop_back();
    }
    preferences.Save();
  }
  if (current == this) current = nullptr;
}

Program& Program::Current() {
  if (!current) throw std::logic_error("no program runs on this thread");
  return *current;
}

const FrameCost& FrameCost::OfLastFrame() {
  return *lastFrame;
}

bool Program::IsRunning() {
  return current != nullptr;
}

Program::Use::Use(Program& program) : before_(std::exchange(current, &program)) {}
Program::Use::~Use() {
  current = before_;
}

void Program::Post(std::function<void()> call) {
  const std::lock_guard lock(postGate_);
  posted_.push_back(std::move(call));
}

void Program::RunPosted() {
  std::vector<std::function<void()>> calls;
  {
    const std::lock_guard lock(postGate_);
    calls.swap(posted_);
  }
  for (const auto& call : calls) {
    try {
      call();
    } catch (const std::exception& error) {
      LogError("[Program] A call from another thread failed: {}", error.what());
    }
  }
}

void Program::RunFixedSteps() {
  unusedStepTime_ += clock.FrameStep();
  // The longest frame holds fifteen steps; a hair of rounding must not lose one.
  while (unusedStepTime_ >= kFixedStep - 1e-9) {
    unusedStepTime_ -= kFixedStep;
    scene.RunFixedStep();
    routines.RunFixedStep();
  }
}

void Program::RunFrame() {
  const Use use(*this);
  const Stopwatch whole;
  Stopwatch phase;
  FrameCost cost;
  clock.BeginFrame();
  scene.LoadPending();
  devices.Raise();
  input.Raise();
  networkIn.Raise();
  cost.networkIn = phase.Lap();
  RunFixedSteps();
  scene.RunFrame();
  cost.game = phase.Lap();
  routines.RunDue();
  RunPosted();
  cost.routines = phase.Lap();
  scene.RunAfterFrame();
  if (showsInterface) {
    beforeInterface.Raise();
    layout.Raise();
    draw.Raise();
  }
  routines.RunEndOfFrame();
  cost.game += phase.Lap();
  networkOut.Raise();
  cost.networkOut = phase.Lap();
  preferences.Save();
  scene.FreeDestroyed();
  cost.whole = whole.Milliseconds();
  *lastFrame = cost;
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

void Program::End() {
  if (std::exchange(ended_, true)) return;
  const Use use(*this);
  quitRequested_ = true;
  scene.Quit();
  quitting.Raise();
}
