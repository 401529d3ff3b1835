// Who holds a port's places and has not signed in yet. When all places are taken, one of them gives way to
// the next newcomer: of the address that holds most of them, so a crowd behind few addresses costs itself its
// places, and nobody else. Of equal ones it is the address with the oldest place that never spoke, or when
// nearly all have spoken, with the oldest place of those who have.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

class Newcomers {
 public:
  explicit Newcomers(size_t places) : places_(places) {}

  // Whoever held the place before has left it, with or without a word.
  void Take(size_t place, uint32_t address);
  void Speak(size_t place);
  void Forget(size_t place);  // its holder has signed in
  // Some of them may be free again.
  std::span<const size_t> HeldBy(uint32_t address) const;

  // Call it when no place is free. Of the address's places the oldest goes that never spoke. When all have
  // spoken the newest goes, so that somebody always gets through, also behind an address that many share.
  std::optional<size_t> WhoGivesWay() const;

 private:
  struct Place {
    std::optional<uint32_t> address;  // none when free or signed in
    bool hasSpoken = false;
    int64_t turn = 0;  // in which it was taken
  };
  // As a rule the first gives way: the one with most places, then with the oldest silent one, then the
  // oldest.
  struct Crowd {
    int64_t minusPlaces, silentSince, oldest;
    uint32_t address;
    auto operator<=>(const Crowd&) const = default;
  };
  Crowd CrowdOf(uint32_t address) const;
  template <class Do>
  void Change(uint32_t address, Do change);

  std::vector<Place> places_;
  std::unordered_map<uint32_t, std::vector<size_t>> heldBy_;
  std::set<Crowd> crowds_;
  int64_t turns_ = 0;
  size_t silent_ = 0, spoken_ = 0;  // places
};
