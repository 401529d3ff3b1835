// State that the server owns and clients see. Members of a NetworkComponent, in the order in which they
// travel:
//
//   Synced<int64_t> gold{this};
//   Synced<int64_t> pearl{this, &PlayerWalletOnline::OnPearlChanged};   // (old, now), on clients
//
// Set it on the server like a plain value; an equal value sends nothing, and one that is too large to travel
// is refused, with a line in the log. What changed travels at the end of the tick. All fields of an update
// are stored before the first hook runs. SyncedList and SyncedMap keep insertion order.
//
//   Smoothed<Vec2> place{this};
//
// is for what receivers smooth: it travels less often to those who are far away.
#pragma once

#include <functional>
#include <memory>

#include "base/OrderedMap.h"
#include "net/Wire.h"

class NetworkComponent;

class SyncedField {
 public:
  explicit SyncedField(NetworkComponent* owner);
  virtual ~SyncedField() = default;
  SyncedField(const SyncedField&) = delete;
  SyncedField& operator=(const SyncedField&) = delete;

  virtual void WriteFull(WireWriter& writer) const = 0;
  virtual void WriteChange(WireWriter& writer) const = 0;
  virtual void ReadFull(WireReader& reader) = 0;
  virtual void ReadChange(WireReader& reader) = 0;
  // After all fields of an update are stored.
  virtual void RunHook() = 0;
  // The change has been written for all who see it.
  virtual void ForgetChange() {}
  virtual std::string Shape() const = 0;

 protected:
  // Takes the change to the observers, and on a host to the hook.
  void MarkChanged();
  void MarkHook();
  void MarkSmoothed();
  void MarkUrgent();
  // For a value that is too large: the old one stays.
  void LogRefusal() const;
  // On a host, whose changes never cross a wire.
  bool HooksRunHere() const;
  NetworkComponent& owner() const { return *owner_; }

 private:
  NetworkComponent* owner_;
  uint64_t bit_;
};

template <class T>
class Synced : public SyncedField {
  template <class Owner>
  using ValueHook = void (Owner::*)(T, T);
  template <class Owner>
  using ReferenceHook = void (Owner::*)(const T&, const T&);

 public:
  template <class Owner>
  explicit Synced(Owner* owner, T value = {}) : SyncedField(owner), value_(std::move(value)) {}
  template <class Owner>
  Synced(Owner* owner, ValueHook<Owner> hook, T value = {}) : SyncedField(owner), value_(std::move(value)) {
    byValue_ = static_cast<ValueHook<NetworkComponent>>(hook);
  }
  template <class Owner>
  Synced(Owner* owner, ReferenceHook<Owner> hook, T value = {})
      : SyncedField(owner), value_(std::move(value)) {
    byReference_ = static_cast<ReferenceHook<NetworkComponent>>(hook);
  }

  const T& Get() const { return value_; }
  operator const T&() const { return value_; }
  const T* operator->() const { return &value_; }

  void Set(T value) {
    if (IsSame(value_, value)) return;
    if (!FitsWire(value)) return LogRefusal();
    if (HooksRunHere()) KeepOld();
    value_ = std::move(value);
    MarkChanged();
  }
  Synced& operator=(T value) {
    Set(std::move(value));
    return *this;
  }

  void WriteFull(WireWriter& writer) const override { WriteValue(writer, value_); }
  void WriteChange(WireWriter& writer) const override { WriteValue(writer, value_); }
  void ReadFull(WireReader& reader) override { ReadChange(reader); }
  void ReadChange(WireReader& reader) override {
    T value = ReadValue<T>(reader);
    if (IsSame(value_, value)) return;
    KeepOld();
    value_ = std::move(value);
    MarkHook();
  }
  void RunHook() override {
    const std::unique_ptr<T> old = std::move(old_);
    if (!old || IsSame(*old, value_)) return;
    if (byValue_)
      (owner().*byValue_)(*old, value_);
    else
      (owner().*byReference_)(*old, value_);
  }
  std::string Shape() const override { return WireShape<T>(); }

 private:
  static bool IsSame(const T& a, const T& b) {
    // Floats by their bits: a position may creep by less than what counts as one point.
    if constexpr (std::is_same_v<T, Vec2> || std::is_same_v<T, Vec3>)
      return std::memcmp(&a, &b, sizeof a) == 0;
    else if constexpr (std::equality_comparable<T>)
      return a == b;
    else
      return false;
  }
  void KeepOld() {
    if ((byValue_ || byReference_) && !old_) old_ = std::make_unique<T>(value_);
  }

  T value_;
  std::unique_ptr<T> old_;  // while a hook waits for its turn
  ValueHook<NetworkComponent> byValue_ = nullptr;
  ReferenceHook<NetworkComponent> byReference_ = nullptr;
};

// The interest management says how often it travels to whom, the newest value each time. Other changes of the
// object don't take it along.
template <class T>
class Smoothed final : public Synced<T> {
 public:
  template <class Owner, class... Rest>
  explicit Smoothed(Owner* owner, Rest&&... rest) : Synced<T>(owner, std::forward<Rest>(rest)...) {
    this->MarkSmoothed();
  }
  // For a change that smoothing would show too late, such as a sharp turn: all hear of it at the end of the
  // tick.
  void SendNow() { this->MarkUrgent(); }
  using Synced<T>::operator=;
};

enum class ListChange { Add, Set, Remove, Clear };

// Clients hear of each change through `onChange`: (what, at which index). The first content reports nothing.
template <class T>
class SyncedList final : public SyncedField {
 public:
  using Hook = std::function<void(ListChange, int)>;
  explicit SyncedList(NetworkComponent* owner, Hook onChange = {})
      : SyncedField(owner), onChange_(std::move(onChange)) {}

  const std::vector<T>& Get() const { return items_; }
  size_t Size() const { return items_.size(); }
  const T& operator[](size_t index) const { return items_[index]; }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

  void Add(T item) { Do({ListChange::Add, static_cast<uint32_t>(items_.size()), std::move(item)}); }
  void Set(size_t index, T item) { Do({ListChange::Set, static_cast<uint32_t>(index), std::move(item)}); }
  void Remove(size_t index) { Do({ListChange::Remove, static_cast<uint32_t>(index), {}}); }
  void Clear() {
    if (!items_.empty()) Do({ListChange::Clear, 0, {}});
  }

  void WriteFull(WireWriter& writer) const override {
    writer.Unsigned(number_);
    WriteValue(writer, items_);
  }
  void ReadFull(WireReader& reader) override {
    number_ = reader.Unsigned();
    ReadValue(reader, items_);
  }
  void WriteChange(WireWriter& writer) const override {
    writer.Unsigned(number_ - changes_.size());
    writer.Unsigned(changes_.size());
    for (const Change& change : changes_) {
      writer.Byte(static_cast<uint8_t>(change.what));
      writer.Unsigned(change.index);
      if (change.what == ListChange::Add || change.what == ListChange::Set) WriteValue(writer, change.item);
    }
  }
  void ReadChange(WireReader& reader) override {
    uint64_t number = reader.Unsigned();
    for (size_t left = reader.Count(kLongestWireArray); left > 0; --left) {
      Change change{static_cast<ListChange>(reader.Byte()), ReadValue<uint32_t>(reader), {}};
      if (change.what == ListChange::Add || change.what == ListChange::Set) ReadValue(reader, change.item);
      // What came with the full state is not done twice.
      if (++number <= number_) continue;
      if (!Apply(change)) throw WireError("a list change does not fit");
      number_ = number;
      if (onChange_) heard_.push_back(std::move(change));
    }
    MarkHook();
  }
  void RunHook() override {
    for (const Change& change : std::exchange(heard_, {}))
      onChange_(change.what, static_cast<int>(change.index));
  }
  void ForgetChange() override {
    if (onChange_ && HooksRunHere()) heard_.insert(heard_.end(), changes_.begin(), changes_.end());
    changes_.clear();
  }
  std::string Shape() const override { return "list" + WireShape<T>(); }

 private:
  struct Change {
    ListChange what;
    uint32_t index;
    T item;
  };
  bool Apply(const Change& change) {
    switch (change.what) {
      case ListChange::Add:
        items_.push_back(change.item);
        return true;
      case ListChange::Clear:
        items_.clear();
        return true;
      case ListChange::Set:
      case ListChange::Remove:
        break;
      default:
        return false;
    }
    if (change.index >= items_.size()) return false;
    if (change.what == ListChange::Set)
      items_[change.index] = change.item;
    else
      items_.erase(items_.begin() + change.index);
    return true;
  }
  void Do(Change change) {
    if (!FitsWire(change.item)) return LogRefusal();
    if (!Apply(change)) throw std::out_of_range("a synchronised list has no such index");
    ++number_;
    changes_.push_back(std::move(change));
    MarkChanged();
  }

  std::vector<T> items_;
  std::vector<Change> changes_, heard_;  // to be sent, and to be reported here
  uint64_t number_ = 0;
  Hook onChange_;
};

template <class Key, class Value>
class SyncedMap final : public SyncedField {
 public:
  using Hook = std::function<void(ListChange, const Key&)>;
  explicit SyncedMap(NetworkComponent* owner, Hook onChange = {})
      : SyncedField(owner), onChange_(std::move(onChange)) {}

  const OrderedMap<Key, Value>& Get() const { return entries_; }
  const Value* Find(const Key& key) const { return entries_.Find(key); }
  size_t Size() const { return entries_.Size(); }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

  void Set(const Key& key, Value value) {
    const Value* before = entries_.Find(key);
    if constexpr (std::equality_comparable<Value>) {
      if (before && *before == value) return;
    }
    Do({before ? ListChange::Set : ListChange::Add, key, std::move(value)});
  }
  bool Remove(const Key& key) {
    if (!entries_.Contains(key)) return false;
    Do({ListChange::Remove, key, {}});
    return true;
  }
  void Clear() {
    if (!entries_.IsEmpty()) Do({ListChange::Clear, {}, {}});
  }

  void WriteFull(WireWriter& writer) const override {
    writer.Unsigned(number_);
    writer.Unsigned(entries_.Size());
    for (const auto& [key, value] : entries_) {
      WriteValue(writer, key);
      WriteValue(writer, value);
    }
  }
  void ReadFull(WireReader& reader) override {
    number_ = reader.Unsigned();
    entries_.Clear();
    for (size_t left = reader.Count(kLongestWireArray); left > 0; --left) {
      const Key key = ReadValue<Key>(reader);
      entries_.Set(key, ReadValue<Value>(reader));
    }
  }
  void WriteChange(WireWriter& writer) const override {
    writer.Unsigned(number_ - changes_.size());
    writer.Unsigned(changes_.size());
    for (const Change& change : changes_) {
      writer.Byte(static_cast<uint8_t>(change.what));
      if (change.what != ListChange::Clear) WriteValue(writer, change.key);
      if (change.what == ListChange::Add || change.what == ListChange::Set) WriteValue(writer, change.value);
    }
  }
  void ReadChange(WireReader& reader) override {
    uint64_t number = reader.Unsigned();
    for (size_t left = reader.Count(kLongestWireArray); left > 0; --left) {
      Change change{static_cast<ListChange>(reader.Byte()), {}, {}};
      if (change.what > ListChange::Clear) throw WireError("a map change of no known kind");
      if (change.what != ListChange::Clear) ReadValue(reader, change.key);
      if (change.what == ListChange::Add || change.what == ListChange::Set) ReadValue(reader, change.value);
      if (++number <= number_) continue;
      Apply(change);
      number_ = number;
      if (onChange_) heard_.push_back(std::move(change));
    }
    MarkHook();
  }
  void RunHook() override {
    for (const Change& change : std::exchange(heard_, {})) onChange_(change.what, change.key);
  }
  void ForgetChange() override {
    if (onChange_ && HooksRunHere()) heard_.insert(heard_.end(), changes_.begin(), changes_.end());
    changes_.clear();
  }
  std::string Shape() const override { return "map" + WireShape<Key>() + WireShape<Value>(); }

 private:
  struct Change {
    ListChange what;
    Key key;
    Value value;
  };
  void Apply(const Change& change) {
    if (change.what == ListChange::Clear)
      entries_.Clear();
    else if (change.what == ListChange::Remove)
      entries_.Remove(change.key);
    else
      entries_.Set(change.key, change.value);
  }
  void Do(Change change) {
    if (!FitsWire(change.key) || !FitsWire(change.value)) return LogRefusal();
    Apply(change);
    ++number_;
    changes_.push_back(std::move(change));
    MarkChanged();
  }

  OrderedMap<Key, Value> entries_;
  std::vector<Change> changes_, heard_;  // to be sent, and to be reported here
  uint64_t number_ = 0;
  Hook onChange_;
};
