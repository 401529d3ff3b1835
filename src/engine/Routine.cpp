/*
 * Drives the coroutines and timers of components, step by step. A routine that waits puts its
 * shared state into the list or queue for its kind of wait; RunDue, RunFixedStep or RunEndOfFrame
 * later takes it out and resumes it. Stopping does not search those lists: the entry stays behind
 * and is skipped at its turn, because the state is marked stopped or has lost its handle. Whoever
 * waited for a routine that ended or was stopped goes on by way of ready_. Frames that could not
 * be destroyed at once wait in discarded_ for FreeStopped.
 */
#include "engine/Routine.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Program.h"

namespace {

void LogFailure(const RoutineState& state) {
  try {
    std::rethrow_exception(state.error);
  } catch (const std::exception& error) {
    LogError("[{}] A routine failed: {}", state.ownerName, error.what());
  } catch (...) {
    LogError("[{}] A routine failed.", state.ownerName);
  }
}

}  // namespace

void Routine::Stop() {
  if (state_) Routines::Stop(*state_);
}

Routines& Routines::Current() {
  return Program::Current().routines;
}

std::shared_ptr<RoutineState> Routines::Begin(Component& owner) {
  auto state = std::make_shared<RoutineState>();
  state->owner = &owner;
  // The log reads this copy of the name, since a failure is reported after the routine has let go
  // of its owner.
  state->ownerName = owner.TypeName();
  if (owner.IsDestroyed() || !owner.object().IsActive()) {
    LogWarning("[{}] No routine starts on an inactive object.", owner.TypeName());
    // The coroutine frame exists even so: FirstStep sees the mark, suspends before the body and
    // hands the frame to discarded_.
    state->stopped = true;
  } else {
    owner.routines_.push_back(state);
  }
  return state;
}

void Routines::End(const std::shared_ptr<RoutineState>& state) {
  // The frame frees itself after final_suspend, so without a handle neither Stop nor FreeStopped
  // can destroy it a second time.
  state->handle = nullptr;
  state->running = false;
  std::erase(state->owner->routines_, state);
  if (state->waiters.empty()) {
    // Whoever started it may still wait for it in this very step; only then is the error unclaimed.
    if (state->error) failed_.push_back(state);
    return;
  }
  ready_.insert(ready_.end(), state->waiters.begin(), state->waiters.end());
  state->waiters.clear();
}

void Routines::Stop(RoutineState& state) {
  if (state.stopped || !state.handle) return;
  state.stopped = true;
  // Compares addresses, as there is only a reference here and no shared pointer to look for.
  std::erase_if(state.owner->routines_, [&state](const auto& each) { return each.get() == &state; });
  if (!state.waiters.empty()) {
    auto& ready = Current().ready_;
    ready.insert(ready.end(), state.waiters.begin(), state.waiters.end());
    state.waiters.clear();
  }
  // One that stops itself is still running: it goes when it next pauses.
  if (!state.running) std::exchange(state.handle, nullptr).destroy();
}

void Routines::Pause(const std::shared_ptr<RoutineState>& state) {
  state->running = false;
  // The awaiter that calls this lies in the frame itself, so the frame is put aside instead of
  // being destroyed under it.
  if (state->stopped) discarded_.push_back(state);
}

void Routines::Park(List& list, const std::shared_ptr<RoutineState>& state) {
  Pause(state);
  list.push_back(state);
}

void Routines::Resume(const std::shared_ptr<RoutineState>& state) {
  if (state->stopped || !state->handle) return;
  state->running = true;
  state->handle.resume();
  // If this step ended or stopped another routine, those who waited for it go on at once and not a
  // frame later.
  ResumeReady();
}

void Routines::WaitFor(GameSeconds wait, const std::shared_ptr<RoutineState>& state) {
  Pause(state);
  // The order number breaks ties: of two waits due at the same time, the one begun first wakes
  // first.
  gameWakes_.Add({Clock::Current().GameTime() + wait.seconds, ++lastOrder_, state, nullptr});
}

void Routines::WaitFor(RealSeconds wait, const std::shared_ptr<RoutineState>& state) {
  Pause(state);
  realWakes_.Add({Clock::Current().RealTime() + wait.seconds, ++lastOrder_, state, nullptr});
}

void Routines::WaitFor(Until wait, const std::shared_ptr<RoutineState>& state) {
  Pause(state);
  conditions_.emplace_back(std::move(wait), state);
}

void Routines::WaitForEnd(const Routine& other, const std::shared_ptr<RoutineState>& state) {
  Pause(state);
  // RoutineAwaiter asks IsRunning before it suspends, so the other routine has a state here and
  // has not ended.
  other.state_->waiters.push_back(state);
}

void Routines::ResumeAll(List& list) {
  if (list.empty()) return;
  // A routine that waits for the same thing again lands in the emptied list and gets its turn next
  // time, not in this loop.
  resuming_.swap(list);
  for (const auto& state : resuming_) Resume(state);
  resuming_.clear();
}

void Routines::ResumeReady() {
  while (!ready_.empty()) {
    // Copied and taken out before the step, because the step may add to ready_ and move its
    // elements. Calling the handle directly, not Resume, lets a chain of waiters run in this loop
    // instead of nesting calls.
    const auto state = ready_.front();
    ready_.erase(ready_.begin());
    if (state->stopped || !state->handle) continue;
    state->running = true;
    state->handle.resume();
  }
}

uint64_t Routines::AddTimer(Component& owner, double first, std::optional<double> interval,
                            std::function<void()> call) {
  const uint64_t number = ++lastOrder_;
  auto timer = std::make_shared<Timer>(
      Timer{number, owner, interval, std::make_shared<const std::function<void()>>(std::move(call))});
  timers_.emplace(number, timer);
  gameWakes_.Add({Clock::Current().GameTime() + first, number, nullptr, std::move(timer)});
  return number;
}

void Routines::CancelTimer(uint64_t number) {
  const auto found = timers_.find(number);
  if (found == timers_.end()) return;
  // The wake stays in gameWakes_ until it is due; RunTimer then finds no call and does nothing.
  found->second->call = nullptr;
  timers_.erase(found);
}

void Routines::RunTimer(Timer& timer) {
  if (!timer.call) return;
  if (!timer.owner) return CancelTimer(timer.number);
  // The call may cancel its own timer or destroy its component. The copy of the pointer keeps the
  // function alive while it runs, and the reference tells the log whether the owner is still
  // there.
  const Ref<Component> owner = timer.owner;
  const auto call = timer.call;
  if (!timer.interval) CancelTimer(timer.number);
  try {
    (*call)();
  } catch (const std::exception& error) {
    LogError("[{}] A timer failed: {}", owner ? owner->TypeName() : "Component", error.what());
  }
}

int64_t Routines::WakeQueue::MomentOf(double time) {
  // A moment is a sixteenth of a second: 2.3 s gives 36.8 and so moment 36. The clamp keeps an
  // endless wait within the range of the integer.
  constexpr double kInASecond = 16, kNever = 1e15;
  return static_cast<int64_t>(std::floor(std::clamp(time * kInASecond, -kNever, kNever)));
}

std::vector<Routines::Wake> Routines::WakeQueue::TakeDue(double now) {
  std::vector<Wake> due;
  while (!moments_.empty() && moments_.begin()->first <= MomentOf(now)) {
    auto& wakes = moments_.begin()->second;
    const auto later =
        std::partition(wakes.begin(), wakes.end(), [now](const Wake& wake) { return wake.due <= now; });
    std::move(wakes.begin(), later, std::back_inserter(due));
    wakes.erase(wakes.begin(), later);
    // Only the moment that contains now can hold wakes still to come. At 2.30 s, moment 36 runs
    // from 2.25 to 2.3125, so a wake due at 2.31 stays, and later moments need no look.
    if (!wakes.empty()) break;
    moments_.erase(moments_.begin());
  }
  std::sort(due.begin(), due.end());
  return due;
}

void Routines::RunWakes(WakeQueue& queue, double now) {
  now += 1e-9;  // sums of frame steps fall short by a hair
  // What is added meanwhile waits for the next frame, even with nothing to wait for.
  for (const Wake& wake : queue.TakeDue(now)) {
    if (wake.state) {
      Resume(wake.state);
      continue;
    }
    RunTimer(*wake.timer);
    // A timer without interval, or one cancelled meanwhile, has lost its call by now; what goes on
    // from here has an interval.
    if (!wake.timer->call) continue;
    // It keeps its rhythm. If it counted from now, each late frame would bring more timers together, until
    // all that a thousand captains do twice a second is done in one frame.
    const double interval = std::max(*wake.timer->interval, 1e-3);
    // With an interval of 0.5, due at 10.0 and now 11.2, two further turns were missed, and the
    // next is at 10.0 + 3 * 0.5 = 11.5. The late timer has run once, not three times.
    const double missed = std::floor((now - wake.due) / interval);
    queue.Add({wake.due + (missed + 1) * interval, ++lastOrder_, nullptr, wake.timer});
  }
}

void Routines::RunDue() {
  const Clock& clock = Clock::Current();
  ResumeReady();  // those who waited for one that was stopped
  ResumeAll(nextFrame_);
  RunWakes(gameWakes_, clock.GameTime());
  RunWakes(realWakes_, clock.RealTime());
  if (!conditions_.empty()) {
    // Routines resumed below may wait for new conditions; those go into the emptied list and are
    // first asked in the next frame.
    asking_.swap(conditions_);
    for (auto& [wait, state] : asking_) {
      if (state->stopped || !state->handle) continue;
      // Stays true when the condition throws, so the routine is resumed and its awaiter rethrows
      // the stored error.
      bool isMet = true;
      try {
        isMet = wait.condition();
      } catch (...) {
        state->error = std::current_exception();  // thrown where the routine waits
      }
      if (isMet)
        Resume(state);
      else
        conditions_.emplace_back(std::move(wait), state);
    }
    asking_.clear();
  }
  LogUnclaimedErrors();
}

void Routines::FreeStopped() {
  while (!discarded_.empty()) {
    // Destructors of locals may discard further routines, so the list is taken out before it is
    // walked and looked at again afterwards.
    for (const auto& state : std::exchange(discarded_, {})) {
      if (state->handle) std::exchange(state->handle, nullptr).destroy();
    }
  }
}

void Routines::LogUnclaimedErrors() {
  for (const auto& state : std::exchange(failed_, {})) {
    // Empty when someone awaited the routine after it had failed: RoutineAwaiter takes the error
    // out of the state.
    if (state->error) LogFailure(*state);
  }
}
