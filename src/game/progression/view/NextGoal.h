// What a captain comes to next, and how much of the way is done. It stands wherever his progress does.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct NextGoal {
  std::string what;              // "Next ship: Emerald Crane"
  float share = 0;               // of the way
  std::string_view window;       // where to go for it, an entry of TopBarDrawers
  float given = 0;               // of the share: what came with his level, not by what he did for it
  void (*openPage)() = nullptr;  // instead, where a window has several pages
  bool isCounted = false;        // it says itself how far: "Cannon slots: 20 / 105"

  std::string Text() const;  // what, and how far
  void Open() const;
  bool IsCloserThan(const NextGoal& other) const { return share - given > other.share - other.given; }

  // Of the own ship; none where nothing is left.
  static std::optional<NextGoal> Cannons();
  static std::optional<NextGoal> Ship();
  static std::optional<NextGoal> Deck();
  static std::optional<NextGoal> BattleRank();
  static std::optional<NextGoal> Trophy();
  // Cannons as long as places for them are empty, then the one that is closest by his own deeds.
  static std::optional<NextGoal> Closest();
};
