// Which classes the components of an object have, in their order. The objects of a scene that are made alike
// share one, so a class is looked for once, and not on each of five thousand ships.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/ComponentType.h"

class Makeup {
 public:
  // The same with one more at the end.
  Makeup& With(const ComponentType& next) {
    auto& longer = longer_[&next];
    if (!longer) longer = std::make_unique<Makeup>();
    return *longer;
  }

  static constexpr int kNowhere = -1;
  // Where the first component of that class stands. `search` says so when nobody has asked yet.
  template <class T, class Search>
  int PlaceOf(Search search) {
    const auto number = static_cast<size_t>(ClassNumber<T>());
    if (number >= places_.size()) places_.resize(number + 1, kNotAsked);
    int& place = places_[number];
    if (place == kNotAsked) place = search();
    return place;
  }

 private:
  static constexpr int kNotAsked = -2;
  std::vector<int> places_;  // by class number
  std::unordered_map<const ComponentType*, std::unique_ptr<Makeup>> longer_;
};
