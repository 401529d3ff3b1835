// What captains can be given: money, equipment and memberships.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct MarketItemDefinition;

struct Goods {
  enum Kind : int32_t {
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
    // Only markets sell them, to who is at sea.
    Deck,  // by the id of its catalogue
    Crew   // days of a "fuse_boy"; a "gunner_support" stays for good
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
  // Of a ship's design; 0 for all else.
  int32_t SkinId() const;
  // Of whatever catalogue knows the id; nothing when none does.
  static std::optional<Goods> Named(std::string_view id, int64_t amount);

  // ---- What an offer of a market sells
  // What one of them is, where the id has a form that says so: "ship_skin_101", "gold_deck_3", "premium_7",
  // "fuse_boy". Also for one that does not exist.
  static std::optional<Goods> ByForm(std::string_view offerId);
  // What so many of them bring; nothing for packs, which hold several, and for what nobody knows.
  static std::optional<Goods> SoldBy(const MarketItemDefinition& offer, int32_t quantity);
};
