// What a captain does with others, beside all else: sails in a group of five, talks, bids at the auction, and
// duels with a rival for a stake.
#pragma once

#include <cstdint>
#include <memory>

class Company {
 public:
  // The ship of the rival is known by its network number, once it was seen.
  Company(int number, int rival, std::shared_ptr<const uint32_t> rivalsShip);

  // Says whether a duel keeps the captain from anything else.
  bool Act();

 private:
  static void Answer();
  void Begin() const;
  void Fight() const;

  int number_, rival_;
  std::shared_ptr<const uint32_t> rivalsShip_;
  double nextLook_ = 0, nextDeed_ = 0;
};
