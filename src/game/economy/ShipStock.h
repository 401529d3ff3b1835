// What a ship carries of one kind of goods, by id. The session saves it; every change but a shot leaves a
// line in the trail.
#pragma once

#include <cstdint>
#include <string>

#include "base/Caller.h"
#include "net/Synced.h"

class Component;

class ShipStock {
 public:
  using Counts = SyncedMap<std::string, int32_t>;
  // `type` is that of ActivityLog::Item.
  ShipStock(const Component& owner, std::string_view type, Counts& counts)
      : owner_(owner), type_(type), counts_(counts) {}

  static int32_t CountOf(const Counts& counts, const std::string& id);
  void Add(const std::string& id, std::string_view displayName, int32_t amount, Caller caller);
  // As many as there are; says how many that was.
  int32_t Remove(const std::string& id, std::string_view displayName, int32_t amount, Caller caller);

 private:
  void Store(const std::string& id, std::string_view displayName, int32_t count, Caller caller);

  const Component& owner_;
  std::string_view type_;
  Counts& counts_;
};
