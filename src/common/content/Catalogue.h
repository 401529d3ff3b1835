// A designers' list: records in the designers' order, found by their first member. Catalogues are plain
// values; each running program has its own, because operators change prices and stocks while it runs.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/Json.h"
#include "base/OrderedMap.h"

template <JsonRecord Record>
class Catalogue {
  static constexpr auto kId = JsonFirstMemberOf(static_cast<const Record*>(nullptr)).member;

 public:
  using Id = std::remove_cvref_t<decltype(std::declval<const Record&>().*kId)>;
  static constexpr bool kTextId = std::is_same_v<Id, std::string>;
  using Look = std::conditional_t<kTextId, std::string_view, Id>;

  // The file below the content folder, without ".json".
  explicit Catalogue(std::string file) : file_(std::move(file)) {}
  const std::string& File() const { return file_; }

  static const Id& IdOf(const Record& record) { return record.*kId; }

  // Null for an unknown id. Texts are compared exactly.
  Record* Find(const Look& id) {
    const auto found = places_.find(id);
    return found == places_.end() ? nullptr : &records_[found->second];
  }
  const Record* Find(const Look& id) const { return const_cast<Catalogue*>(this)->Find(id); }
  bool Has(const Look& id) const { return places_.contains(id); }

  // False, and nothing is added, when the id is taken.
  bool Add(Record record) {
    if (!places_.emplace(IdOf(record), records_.size()).second) return false;
    records_.push_back(std::move(record));
    return true;
  }

  size_t Size() const { return records_.size(); }
  bool IsEmpty() const { return records_.empty(); }
  Record& operator[](size_t place) { return records_[place]; }
  const Record& operator[](size_t place) const { return records_[place]; }
  auto begin() { return records_.begin(); }
  auto end() { return records_.end(); }
  auto begin() const { return records_.begin(); }
  auto end() const { return records_.end(); }

 private:
  using Hash = std::conditional_t<kTextId, TextHash, std::hash<Id>>;

  std::string file_;
  std::vector<Record> records_;
  std::unordered_map<Id, size_t, Hash, std::equal_to<>> places_;
};

// A file that holds rows without an id (places, rules), or one record.
template <class Value>
struct ContentFile {
  std::string file;
  Value value{};

  explicit ContentFile(std::string name) : file(std::move(name)) {}
  const Value* operator->() const { return &value; }
  Value* operator->() { return &value; }
  const Value& operator*() const { return value; }
  Value& operator*() { return value; }
};

// One list or file of the running program, for whoever needs no others:
// ContentOf<Catalogue<QuestDefinition>>(), ContentOf<PlayerShipTemplate>(). Content() has all of them, and
// costs a file that includes it seconds to compile.
template <class Part>
Part& ContentOf();
