#include "engine/Component.h"

#include "engine/Object.h"
#include "engine/Routine.h"
#include "engine/Scene.h"

int NextClassNumber() {
  static std::atomic<int> count = 0;
  return count++;
}

Component::~Component() = default;

Scene& Component::scene() const {
  return object_->scene();
}

void Component::SetEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (enabled)
    scene().Run(*this);
  else
    scene().Halt(*this);
}

void Component::StopAllRoutines() {
  while (!routines_.empty()) {
    const auto routine = routines_.back();
    Routines::Stop(*routine);
  }
}

uint64_t Component::After(double seconds, std::function<void()> call) {
  return Routines::Current().AddTimer(*this, seconds, std::nullopt, std::move(call));
}

uint64_t Component::Every(double first, double interval, std::function<void()> call) {
  return Routines::Current().AddTimer(*this, first, interval, std::move(call));
}

void Component::CancelTimer(uint64_t timer) {
  Routines::Current().CancelTimer(timer);
}
