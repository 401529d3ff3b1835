#include "net/Newcomers.h"

#include <algorithm>
#include <limits>

namespace {

constexpr int64_t kNever = std::numeric_limits<int64_t>::max();

}  // namespace

Newcomers::Crowd Newcomers::CrowdOf(uint32_t address) const {
  const auto& held = heldBy_.at(address);  // in the order in which they were taken
  const auto silent = std::ranges::find_if(held, [this](size_t place) { return !places_[place].hasSpoken; });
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
    places_[place] = {address, false, ++turns_};
    held.push_back(place);
    ++silent_;
  });
}

void Newcomers::Speak(size_t place) {
  const auto address = places_[place].address;
  if (!address || places_[place].hasSpoken) return;
  Change(*address, [&](auto&) { places_[place].hasSpoken = true; });
  --silent_;
  ++spoken_;
}

void Newcomers::Forget(size_t place) {
  const auto address = places_[place].address;
  if (!address) return;
  Change(*address, [&](auto& held) { std::erase(held, place); });
  --(places_[place].hasSpoken ? spoken_ : silent_);
  places_[place].address.reset();
}

std::span<const size_t> Newcomers::HeldBy(uint32_t address) const {
  const auto found = heldBy_.find(address);
  return found == heldBy_.end() ? std::span<const size_t>() : found->second;
}

std::optional<size_t> Newcomers::WhoGivesWay() const {
  if (crowds_.empty()) return std::nullopt;
  auto crowd = crowds_.begin();
  // A few are only silent because they have just come, and live far away.
  if (silent_ * 8 < spoken_) {
    const auto spoken = crowds_.lower_bound({crowd->minusPlaces, kNever, 0, 0});
    if (spoken != crowds_.end() && spoken->minusPlaces == crowd->minusPlaces) crowd = spoken;
  }
  const auto held = HeldBy(crowd->address);
  const auto silent = std::ranges::find_if(held, [this](size_t place) { return !places_[place].hasSpoken; });
  return silent == held.end() ? held.back() : *silent;
}
