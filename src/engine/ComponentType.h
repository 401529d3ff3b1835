// What the scene knows of a component class: its printable name, which per-frame callbacks it overrides, and which
// other classes it can be asked as.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <string_view>
#include <type_traits>

class Component;

int NextClassNumber();

// A small number for each class that is ever asked for.
template <class T>
int ClassNumber() {
  static const int number = NextClassNumber();
  return number;
}

template <class T>
constexpr std::string_view ClassName() {
  // "constexpr std::string_view ClassName() [with T = ShipMovement; std::string_view = …]"
  std::string_view name = __PRETTY_FUNCTION__;
  name.remove_prefix(name.find("T = ") + 4);
  name = name.substr(0, name.find_first_of(";]"));
  const size_t colons = name.rfind("::");
  return colons == name.npos ? name : name.substr(colons + 2);
}

class ComponentType {
 public:
  std::string_view name;
  bool runsEachFrame = false, runsAfterFrame = false, runsEachStep = false;
  // Lower ones run first, equal ones in the order of their creation. A class states its own with a number or
  // enumerator kAfterFrameOrder; those without one come last.
  int afterFrameOrder = INT32_MAX;

  template <class T>
  static const ComponentType& Of() {
    static const ComponentType type(static_cast<const T*>(nullptr));
    return type;
  }

  // Whether components of this type can be seen as a T. `sample` is one of them.
  template <class T>
  bool Is(const Component& sample) const;

 private:
  static constexpr int kRemembered = 1024;

  template <class T>
  explicit ComponentType(const T*) : name(ClassName<T>()) {
    runsEachFrame = !std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>;
    runsAfterFrame = !std::is_same_v<decltype(&T::OnAfterFrame), void (Component::*)()>;
    runsEachStep = !std::is_same_v<decltype(&T::OnFixedStep), void (Component::*)()>;
    if constexpr (requires { T::kAfterFrameOrder; }) afterFrameOrder = static_cast<int>(T::kAfterFrameOrder);
  }

  // By class number: 0 not asked yet, 1 yes, 2 no. Asking the compiler's own tables each time would cost ten times more.
  mutable std::array<std::atomic<uint8_t>, kRemembered> answers_{};
};
