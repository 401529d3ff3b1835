#include "net/Newcomers.h"

#include <algorithm>
#include <limits>

Newcomers::Crowd Newcomers::CrowdOf(uint32_t address) const {
  const auto& held = heldBy_.at(address);  // in the order in which they were taken
  const auto silent = std::ranges::find_if(held, [this](size_t place) { return !places_[place].hasSpoken; });
  constexpr int64_t kNever = std::numeric_limits<int64_t>::max();
  return {-std::ssize(held), silent == held.end() ? kNever : places_[*silent].turn,
          places_[held.front()].turn, address};
}

template <class Do>
void Newcomers::Change(uint32_t address, Do change) {
  auto& held = heldBy_[address];
  if (!held.empty()) crowds_.erase(CrowdOf(address));
  change(held);
  if (held.empty())
    heldBy_.erase(address);
  else
    crowds_.insert(CrowdOf(address));
}

void Newcomers::Take(size_t place, uint32_t address) {
  Forget(place);
  Change(address, [&](auto& held) {
    places_[place] = {address, false, SteadyClock::now(), ++turns_};
    held.push_back(place);
  });
}

void Newcomers::Speak(size_t place) {
  if (const auto address = places_[place].address)
    Change(*address, [&](auto&) { places_[place].hasSpoken = true; });
}

void Newcomers::Forget(size_t place) {
  const auto address = places_[place].address;
  if (!address) return;
  Change(*address, [&](auto& held) { std::erase(held, place); });
  places_[place].address.reset();
}

std::span<const size_t> Newcomers::HeldBy(uint32_t address) const {
  const auto found = heldBy_.find(address);
  return found == heldBy_.end() ? std::span<const size_t>() : found->second;
}

std::optional<size_t> Newcomers::WhoGivesWay() const {
  if (crowds_.empty()) return std::nullopt;
  const auto held = HeldBy(crowds_.begin()->address);
  const auto silent = std::ranges::find_if(held, [this](size_t place) { return !places_[place].hasSpoken; });
  return silent == held.end() ? held.back() : *silent;
}
