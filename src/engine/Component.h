// One concern of an object: how it moves, what it owns, how it is drawn. Override the callbacks you need,
// publicly.
//
//   OnCreate              once, when the object first becomes active; inside the call that made it active
//   OnEnable, OnDisable   with each change of "active in the tree and switched on"
//   OnStart               once, before the component's first per-frame callback
//   OnFrame               each frame
//   OnAfterFrame          each frame, after all OnFrame and the routines that were due
//   OnFixedStep           every 0.02 s of game time
//   OnDestroy             once; Refs to the component read null by then
//   OnQuit                when the program ends
//
// Only classes that override a per-frame callback are visited each frame.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/ComponentType.h"
#include "engine/Ref.h"

class Object;
class Program;
class Scene;
struct RoutineState;

class Component : public Referable {
 public:
  virtual ~Component();

  Object& object() const { return *object_; }
  Scene& scene() const;
  // What the same object has of that class, or null: `if (auto* movement = Sibling<ShipMovement>()) …`
  template <class T>
  T* Sibling() const;
  std::string_view TypeName() const { return type_->name; }
  const ComponentType& type() const { return *type_; }

  // The component's own switch.
  void SetEnabled(bool enabled);
  bool IsEnabled() const { return enabled_; }
  // Switched on, and the object is active in the tree.
  bool IsRunning() const { return running_; }
  bool IsDestroyed() const { return IsForgotten(); }

  void StopAllRoutines();
  // Calls later, in game time, until the component is destroyed, also while it is inactive. The number
  // cancels it.
  uint64_t After(double seconds, std::function<void()> call);
  uint64_t Every(double first, double interval, std::function<void()> call);
  void CancelTimer(uint64_t timer);

  virtual void OnCreate() {}
  virtual void OnEnable() {}
  virtual void OnDisable() {}
  virtual void OnStart() {}
  virtual void OnFrame() {}
  virtual void OnAfterFrame() {}
  virtual void OnFixedStep() {}
  virtual void OnDestroy() {}
  virtual void OnQuit() {}
  // What Scene::Describe() prints of it, for example a label's text.
  virtual std::string Describe() const { return {}; }

 private:
  friend class Object;
  friend class Scene;
  friend class Routines;

  Object* object_ = nullptr;
  const ComponentType* type_ = nullptr;
  std::vector<std::shared_ptr<RoutineState>> routines_;
  bool enabled_ = true, created_ = false, running_ = false, started_ = false;
};

template <class T>
bool ComponentType::Is(const Component& sample) const {
  if constexpr (std::is_base_of_v<T, Component>) {
    return true;
  } else {
    const int number = ClassNumber<T>();
    if (number >= kRemembered) return dynamic_cast<const T*>(&sample) != nullptr;
    uint8_t answer = answers_[number].load(std::memory_order_relaxed);
    if (answer == 0) {
      answer = dynamic_cast<const T*>(&sample) ? 1 : 2;
      answers_[number].store(answer, std::memory_order_relaxed);
    }
    return answer == 1;
  }
}

// For a component that is known to be a T.
template <class T>
T* CastKnownComponent(Component* component) {
  if constexpr (std::is_base_of_v<Component, T>)
    return static_cast<T*>(component);
  else
    return dynamic_cast<T*>(component);
}

template <class T>
T* CastComponent(Component* component) {
  return component->type().Is<T>(*component) ? CastKnownComponent<T>(component) : nullptr;
}
