#include "net/Newcomers.h"

#include <algorithm>
#include <utility>

void Newcomers::Take(size_t place, uint32_t address) {
  Forget(place);
  places_[place] = {address, false, SteadyClock::now()};
  auto& held = heldBy_[address];
  crowds_.erase({held.size(), address});
  held.push_back(place);
  crowds_.emplace(held.size(), address);
}

void Newcomers::Forget(size_t place) {
  const auto address = std::exchange(places_[place].address, std::nullopt);
  if (!address) return;
  const auto found = heldBy_.find(*address);
  auto& held = found->second;
  crowds_.erase({held.size(), *address});
  std::erase(held, place);
  if (held.empty())
    heldBy_.erase(found);
  else
    crowds_.emplace(held.size(), *address);
}

std::optional<size_t> Newcomers::WhoGivesWay() const {
  if (crowds_.empty()) return std::nullopt;
  // In the order in which they were taken.
  const auto& held = heldBy_.at(crowds_.rbegin()->second);
  const auto silent = std::ranges::find_if(held, [this](size_t place) { return !places_[place].hasSpoken; });
  return silent == held.end() ? held.back() : *silent;
}
