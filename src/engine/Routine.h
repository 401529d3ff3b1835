// Work that takes time, written as one function of a component:
//
//   Routine PlayerOfflineKeeper::StayInTheWorld(float seconds) {
//     co_await RealSeconds{seconds};
//     ServerSaveAndRemove();
//   }
//
// Its first step runs inside the call that starts it. It ends with its component, when the object becomes
// inactive, or when it is stopped; a stopped routine never runs its remaining steps. Destructors of its
// locals do run: let them free resources, never change the game. Pass arguments by value, and never make a
// lambda with captures a routine.
//
// What the server does for each captain's ship all the time is a timer (Component::Every), which keeps its
// rhythm. A wait counts from now: each late frame would bring more routines together, until a thousand wake in
// the same one.
//
// An error ends the routine and is logged; if another routine waits for it, the error goes on there. A
// condition of Until that throws is an error of the routine that waits for it.
//
// Waiting never lasts for ever. Who waits for a routine goes on when that one has ended, however it came: at
// its last line, stopped, with its object, or because it never started. Any number of routines may wait for
// one Later.
#pragma once

#include <chrono>
#include <condition_variable>
#include <coroutine>
#include <exception>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <unordered_map>
#include <vector>

#include "engine/Component.h"

// ---- What a routine can wait for with co_await. Besides these: another Routine, and a Later<T>
struct NextFrame {};
struct NextFixedStep {};
struct EndOfFrame {};  // after drawing
struct GameSeconds {
  double seconds;
};
struct RealSeconds {
  double seconds;
};
struct Until {
  std::function<bool()> condition;  // asked each frame
};

struct RoutineState {
  std::coroutine_handle<> handle;  // null once it has ended
  Component* owner = nullptr;      // lives as long as the routine runs
  std::string_view ownerName;
  std::vector<std::shared_ptr<RoutineState>> waiters;
  std::exception_ptr error;
  bool running = true, stopped = false;
};

// A value that another thread or the web delivers. The game thread waits for it in a routine, or blocks with
// Wait(). An exception of the worker reaches whoever takes the value.
template <class T>
class Later {
 public:
  struct Shared {
    std::mutex gate;
    std::condition_variable_any arrived;
    std::optional<T> value;
    std::exception_ptr error;
    bool done = false;
    std::vector<std::function<void(const Later&)>> onDone;  // run on the game thread
  };

  Later() : shared_(std::make_shared<Shared>()) {}
  bool IsDone() const {
    const std::lock_guard lock(shared_->gate);
    return shared_->done;
  }
  T Wait() const {
    std::unique_lock lock(shared_->gate);
    shared_->arrived.wait(lock, [this] { return shared_->done; });
    lock.unlock();
    return Take();
  }
  // Nothing when it did not come in time, or before `stop` asked to end.
  std::optional<T> WaitFor(std::chrono::milliseconds patience, std::stop_token stop = {}) const {
    std::unique_lock lock(shared_->gate);
    if (!shared_->arrived.wait_for(lock, std::move(stop), patience, [this] { return shared_->done; }))
      return std::nullopt;
    lock.unlock();
    return Take();
  }
  // For the side that delivers, on any thread. Follow it with Program::Post(Arrived) so that waiting routines
  // go on.
  void Deliver(std::optional<T> value, std::exception_ptr error = {}) const {
    {
      const std::lock_guard lock(shared_->gate);
      shared_->value = std::move(value);
      shared_->error = error;
      shared_->done = true;
    }
    shared_->arrived.notify_all();
  }
  void Arrived() const {
    for (const auto& call : std::exchange(shared_->onDone, {})) call(*this);
  }
  T Take() const {
    if (shared_->error) std::rethrow_exception(shared_->error);
    return *shared_->value;
  }
  // Game thread: calls once the value is there, at once when it already is. The call gets this Later, and
  // must not keep one: each would keep the other for ever when the value never comes.
  void Then(std::function<void(const Later&)> call) const {
    if (IsDone())
      call(*this);
    else
      shared_->onDone.push_back(std::move(call));
  }

 private:
  std::shared_ptr<Shared> shared_;
};

// The result of work that has none.
struct NoResult {};

class Routine {
 public:
  struct promise_type;

  Routine() = default;
  bool IsRunning() const { return state_ && state_->handle && !state_->stopped; }
  void Stop();

 private:
  friend class Routines;
  explicit Routine(std::shared_ptr<RoutineState> state) : state_(std::move(state)) {}
  std::shared_ptr<RoutineState> state_;
};

// All routines and timers of a program. Each kind of waiting has its list, so those that wait cost nothing.
class Routines {
 public:
  static Routines& Current();

  std::shared_ptr<RoutineState> Begin(Component& owner);
  void End(const std::shared_ptr<RoutineState>& state);
  static void Stop(RoutineState& state);

  // Called by a routine that pauses.
  void WaitFor(NextFrame, const std::shared_ptr<RoutineState>& state) { Park(nextFrame_, state); }
  void WaitFor(NextFixedStep, const std::shared_ptr<RoutineState>& state) { Park(nextStep_, state); }
  void WaitFor(EndOfFrame, const std::shared_ptr<RoutineState>& state) { Park(endOfFrame_, state); }
  void WaitFor(GameSeconds wait, const std::shared_ptr<RoutineState>& state);
  void WaitFor(RealSeconds wait, const std::shared_ptr<RoutineState>& state);
  void WaitFor(Until wait, const std::shared_ptr<RoutineState>& state);
  void WaitForEnd(const Routine& other, const std::shared_ptr<RoutineState>& state);
  // For waits whose end comes from outside: hands the routine back with Resume.
  void Pause(const std::shared_ptr<RoutineState>& state);
  void Resume(const std::shared_ptr<RoutineState>& state);

  uint64_t AddTimer(Component& owner, double first, std::optional<double> interval,
                    std::function<void()> call);
  void CancelTimer(uint64_t timer);

  void RunDue();
  void RunFixedStep() { ResumeAll(nextStep_); }
  void RunEndOfFrame() { ResumeAll(endOfFrame_); }
  // Before the memory of destroyed components goes.
  void FreeStopped();

 private:
  using List = std::vector<std::shared_ptr<RoutineState>>;
  struct Timer {
    uint64_t number;
    Ref<Component> owner;
    std::optional<double> interval;
    std::shared_ptr<const std::function<void()>> call;  // null once it is over
  };
  struct Wake {
    double due;
    uint64_t order;
    std::shared_ptr<RoutineState> state;  // or, when null, a timer
    std::shared_ptr<Timer> timer;
    bool operator<(const Wake& other) const {
      return std::pair(due, order) < std::pair(other.due, other.order);
    }
  };
  // By the moment in which they are due. Only those that a frame takes are brought into their order, because
  // a thousand captains wait for tens of thousands.
  class WakeQueue {
   public:
    void Add(Wake wake) { moments_[MomentOf(wake.due)].push_back(std::move(wake)); }
    std::vector<Wake> TakeDue(double now);

   private:
    static int64_t MomentOf(double time);
    std::map<int64_t, std::vector<Wake>> moments_;
  };

  void Park(List& list, const std::shared_ptr<RoutineState>& state);
  void ResumeAll(List& list);
  void ResumeReady();
  void RunWakes(WakeQueue& queue, double now);
  void RunTimer(Timer& timer);
  void LogUnclaimedErrors();

  using Conditions = std::vector<std::pair<Until, std::shared_ptr<RoutineState>>>;

  List nextFrame_, nextStep_, endOfFrame_, ready_, discarded_, failed_;
  Conditions conditions_;
  // Emptied lists that keep their memory from one frame to the next.
  List resuming_;
  Conditions asking_;
  WakeQueue gameWakes_, realWakes_;
  std::unordered_map<uint64_t, std::shared_ptr<Timer>> timers_;  // by number
  uint64_t lastOrder_ = 0;
};

struct Routine::promise_type {
  std::shared_ptr<RoutineState> state;

  // The routine's object comes first: a member function's own component, or a free function's first argument.
  template <class Owner, class... Arguments>
  promise_type(Owner&& owner, Arguments&&...)
      : state(Routines::Current().Begin(const_cast<std::remove_cvref_t<Owner>&>(owner))) {}

  Routine get_return_object() {
    state->handle = std::coroutine_handle<promise_type>::from_promise(*this);
    return Routine(state);
  }

  template <class Suspend>
  struct Awaiter {
    std::shared_ptr<RoutineState> state;
    Suspend suspend;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) { suspend(state); }
    void await_resume() const {
      if (state->error) std::rethrow_exception(std::exchange(state->error, nullptr));
    }
  };

  struct FirstStep {
    std::shared_ptr<RoutineState> state;
    bool await_ready() const { return !state->stopped; }
    void await_suspend(std::coroutine_handle<>) const { Routines::Current().Pause(state); }
    void await_resume() const {}
  };
  FirstStep initial_suspend() { return {state}; }
  std::suspend_never final_suspend() noexcept {
    Routines::Current().End(state);
    return {};
  }
  void return_void() {}
  void unhandled_exception() { state->error = std::current_exception(); }

  template <class Wait>
  requires requires(Wait wait, std::shared_ptr<RoutineState> s) { Routines::Current().WaitFor(wait, s); }
  auto await_transform(Wait wait) {
    const auto suspend = [wait](const std::shared_ptr<RoutineState>& waiting) {
      Routines::Current().WaitFor(wait, waiting);
    };
    return Awaiter<decltype(suspend)>{state, suspend};
  }

  struct RoutineAwaiter {
    std::shared_ptr<RoutineState> state;
    Routine other;
    bool await_ready() const { return !other.IsRunning(); }
    void await_suspend(std::coroutine_handle<>) const { Routines::Current().WaitForEnd(other, state); }
    void await_resume() const {
      if (other.state_ && other.state_->error)
        std::rethrow_exception(std::exchange(other.state_->error, nullptr));
    }
  };
  RoutineAwaiter await_transform(Routine other) { return {state, std::move(other)}; }

  template <class T>
  struct LaterAwaiter {
    std::shared_ptr<RoutineState> state;
    Later<T> later;
    bool await_ready() const { return later.IsDone(); }
    void await_suspend(std::coroutine_handle<>) const {
      Routines::Current().Pause(state);
      later.Then([waiting = state](const auto&) { Routines::Current().Resume(waiting); });
    }
    T await_resume() const { return later.Take(); }
  };
  template <class T>
  LaterAwaiter<T> await_transform(Later<T> later) {
    return {state, std::move(later)};
  }
};
