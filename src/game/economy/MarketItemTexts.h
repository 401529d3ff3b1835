// What captains read of an offer, and which offers they no longer see.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

struct AmmoDefinition;
struct CannonDefinition;
struct HarpoonDefinition;
struct MarketItemDefinition;
struct PirateDefinition;
struct SailDefinition;
struct ShipSkinDefinition;

struct MarketItemTexts {
  static std::string Name(const MarketItemDefinition& offer);
  // With how many of it one purchase brings.
  static std::string NameWithAmount(const MarketItemDefinition& offer);
  static std::string Description(const MarketItemDefinition& offer);
  // A description may say how many of it one can buy in a week: "{0}".
  static std::string WithWeeklyLimit(const std::string& description, std::string_view itemId);
  // What one compares before buying, a figure on each line; all that is in a pack. Empty for goods without
  // figures.
  static std::string Facts(const std::string& itemId);
  static std::string Facts(const CannonDefinition& cannon);
  static std::string Facts(const SailDefinition& sail);
  static std::string Facts(const PirateDefinition& pirate);
  static std::string Facts(const AmmoDefinition& ammo);
  static std::string Facts(const HarpoonDefinition& harpoon);

  // What speaks against buying it: the captain's ship carries none that is weaker, or another deck comes
  // first. Empty otherwise.
  static std::string Warning(const std::string& itemId);

  // What elite designs add to a hull, by the level that they need.
  using EliteHp = std::map<int32_t, int32_t>;
  static EliteHp HpOfEliteDesigns();
  static int32_t EliteLevel();  // the captain's own; 0 without a ship
  // What a special design is good for, to a captain of that level.
  static std::string SkinText(const ShipSkinDefinition& skin, const EliteHp& eliteHp, int32_t eliteLevel);
  // What else than HP a design gives, "+5% damage to NPCs", or as short as fits below its picture.
  static std::vector<std::string> SkinBonuses(const ShipSkinDefinition& skin, bool isShort = false);
  // What a special design adds to the hull, for a captain of that level, and as a table of all levels.
  static std::string SkinHp(int32_t bonusHp, const EliteHp& eliteHp, int32_t eliteLevel);
  static std::string SkinHpTable(int32_t bonusHp, const EliteHp& eliteHp, int32_t eliteLevel);

  // The special design that the offer is; null for anything else.
  static const ShipSkinDefinition* SkinOf(const MarketItemDefinition& offer);
  // What one can have only once, and the captain has.
  static bool IsOwnedOneTimeItem(const MarketItemDefinition& offer);
};
