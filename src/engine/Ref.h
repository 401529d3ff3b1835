// A hold on an object or component that may disappear. Once it is destroyed the Ref reads as null, but it still
// compares, sorts and hashes as before, so it serves as a key. For the game thread only.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

class Referable {
 public:
  Referable();
  Referable(const Referable&) = delete;
  Referable& operator=(const Referable&) = delete;

  // Rises with the order of creation and is never used twice.
  uint64_t id() const { return id_; }

 protected:
  ~Referable() { Forget(); }
  // From now on every Ref to this reads as null.
  void Forget();
  bool IsForgotten() const { return forgotten_; }

 private:
  template <class T>
  friend class Ref;
  struct Life {
    uint64_t id;
    int refs;
    bool alive;
  };
  Life* ShareLife();

  uint64_t id_;
  Life* life_ = nullptr;
  bool forgotten_ = false;
};

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : target_(target), life_(target ? target->ShareLife() : nullptr) {}
  Ref(T& target) : Ref(&target) {}
  Ref(const Ref& other) : target_(other.target_), life_(other.life_) {
    if (life_) ++life_->refs;
  }
  template <class U>
    requires std::convertible_to<U*, T*>
  Ref(const Ref<U>& other) : target_(other.target_), life_(other.life_) {
    if (life_) ++life_->refs;
  }
  Ref(Ref&& other) noexcept : target_(other.target_), life_(std::exchange(other.life_, nullptr)) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(target_, other.target_);
    std::swap(life_, other.life_);
    return *this;
  }
  ~Ref() {
    if (life_ && --life_->refs == 0) delete life_;
  }

  T* Get() const { return life_ && life_->alive ? target_ : nullptr; }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }
  explicit operator bool() const { return Get() != nullptr; }

  // 0 for a Ref that never pointed anywhere.
  uint64_t id() const { return life_ ? life_->id : 0; }
  bool operator==(const Ref& other) const { return id() == other.id(); }
  std::strong_ordering operator<=>(const Ref& other) const { return id() <=> other.id(); }

 private:
  template <class U>
  friend class Ref;
  T* target_ = nullptr;
  Referable::Life* life_ = nullptr;
};

// For lists that nobody may empty for long: before one grows, what is gone leaves it.
template <class List, class IsGone>
void MakeRoom(List& list, IsGone isGone) {
  if (list.size() < list.capacity()) return;
  std::erase_if(list, isGone);
  list.reserve(list.size() * 2 + 4);
}

template <class T>
struct std::hash<Ref<T>> {
  size_t operator()(const Ref<T>& ref) const { return std::hash<uint64_t>{}(ref.id()); }
};
