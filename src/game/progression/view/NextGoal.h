// What a captain comes to next, and how much of the way is done. It stands wherever his progress does.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct NextGoal {
  std::string what;         // "Next ship: Emerald Crane"
  float share = 0;          // of the way
  std::string_view window;  // where to go for it, an entry of TopBarDrawers

  std::string Text() const;  // both

  // Of the own ship; none where nothing is left.
  static std::optional<NextGoal> Ship();
  static std::optional<NextGoal> Deck();
  static std::optional<NextGoal> BattleRank();
  static std::optional<NextGoal> Trophy();
  // The one of them that is closest.
  static std::optional<NextGoal> Closest();
};
