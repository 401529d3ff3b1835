// A class-wide value that each running program has for itself: several programs live in one test, so nothing
// of the game is a mutable static. Made at its first use, destroyed with its program.
//
//   ProgramLocal<std::map<int, Connection*>> onlineByAccountId;
//   onlineByAccountId->erase(7);
#pragma once

#include <cstddef>
#include <memory>

class ProgramLocalBase {
 protected:
  ProgramLocalBase();
  using Slot = std::shared_ptr<void>;
  // The value's place in the current program.
  Slot& CurrentSlot() const;

 private:
  size_t index_;
};

template <class T>
class ProgramLocal : ProgramLocalBase {
 public:
  T& Get() const {
    Slot& slot = CurrentSlot();
    if (slot) return *static_cast<T*>(slot.get());
    // Making the value may itself make others and move the slot.
    auto made = std::make_shared<T>();
    T& value = *made;
    CurrentSlot() = std::move(made);
    return value;
  }
  T& operator*() const { return Get(); }
  T* operator->() const { return &Get(); }
  void Reset() const { CurrentSlot().reset(); }
};
