// What captains can be given: money, equipment and memberships.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct Goods {
  enum Kind {
    // Money.
    Gold,
    Pearl,
    Coin,
    Mojo,
    // By the id of their catalogue.
    Item,
    Ammo,
    Harpoon,
    Cannon,
    Sail,
    Pirate,
    // Neither.
    PremiumDays,
    ShipSkin,  // by its number; one that the captain has already does no harm
  };
  Kind kind = Gold;
  int64_t amount = 1;
  std::string id;

  struct Description {
    std::string_view type;  // in the trail
    std::string name;       // Turkish; empty for money
  };
  // Nothing for what no catalogue knows.
  std::optional<Description> Describe() const;
  std::string Name() const;
  // Of whatever catalogue knows the id; nothing when none does.
  static std::optional<Goods> Named(std::string_view id, int64_t amount);
};
