// A map that is walked in the order in which its keys came. Adding and finding cost the same whatever its
// size; removing costs a step for each later entry.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

// Lets maps with text keys be asked for a std::string_view without making a string.
struct TextHash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
};

template <class Key, class Value>
class OrderedMap {
  static constexpr bool kTextKey = std::is_same_v<Key, std::string>;
  using Look = std::conditional_t<kTextKey, std::string_view, Key>;
  using Hash = std::conditional_t<kTextKey, TextHash, std::hash<Key>>;

 public:
  struct Entry {
    Key key;
    Value value;
  };

  Value* Find(const Look& key) {
    const auto found = places_.find(key);
    return found == places_.end() ? nullptr : &entries_[found->second].value;
  }
  const Value* Find(const Look& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
  bool Contains(const Look& key) const { return places_.contains(key); }

  // The value of the key, made with its default when it is new.
  Value& operator[](const Look& key) {
    if (Value* value = Find(key)) return *value;
    places_.emplace(Key(key), static_cast<uint32_t>(entries_.size()));
    return entries_.emplace_back(Entry{Key(key), Value{}}).value;
  }

  void Set(const Look& key, Value value) { (*this)[key] = std::move(value); }

  bool Remove(const Look& key) {
    const auto found = places_.find(key);
    if (found == places_.end()) return false;
    const uint32_t place = found->second;
    places_.erase(found);
    entries_.erase(entries_.begin() + place);
    for (uint32_t at = place; at < entries_.size(); ++at) places_.find(entries_[at].key)->second = at;
    return true;
  }

  // The entry keeps its place and value. False when `from` is missing or `to` is taken.
  bool Rename(const Look& from, const Look& to) {
    const auto found = places_.find(from);
    if (found == places_.end() || places_.contains(to)) return false;
    const uint32_t place = found->second;
    places_.erase(found);
    entries_[place].key = Key(to);
    places_.emplace(Key(to), place);
    return true;
  }

  void Clear() {
    entries_.clear();
    places_.clear();
  }

  size_t Size() const { return entries_.size(); }
  bool IsEmpty() const { return entries_.empty(); }
  const Entry& At(size_t place) const { return entries_[place]; }

  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

 private:
  std::vector<Entry> entries_;
  std::unordered_map<Key, uint32_t, Hash, std::equal_to<>> places_;
};
