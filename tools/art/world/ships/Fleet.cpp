#include "world/ships/Fleet.h"

#include <algorithm>

#include "world/WorldSubjects.h"

namespace {

// A country's ship: three bands on its sails, or `first` as an emblem on `middle`.
struct FlagColours {
  Color first, middle, last;
  Emblem pattern = Emblem::BandsAcross;
  std::optional<Color> hull;  // else `first`
};
JSON_RECORD(FlagColours, first, middle, last, pattern, hull)

struct ShipLook {
  int32_t number = 0;  // the skin's id, or the enemy's row in the table of names
  std::string name, hull, timber, cloth;
  Emblem emblem = Emblem::None;
  std::optional<Color> gilding;
  std::optional<FlagColours> flag;  // dresses the ship in place of timber, cloth and emblem
  bool streamers = false;           // long pennants, to be known by from afar
};
JSON_RECORD(ShipLook, number, name, hull, timber, cloth, emblem, gilding, flag, streamers)

struct ShipRecipes {
  std::map<std::string, Timber> timbers;
  std::map<std::string, Cloth> cloths;
  std::vector<ShipLook> skins, enemies;
};
JSON_RECORD(ShipRecipes, timbers, cloths, skins, enemies)

Dress FlagDress(const FlagColours& flag) {
  const auto dyed = [](Color colour) { return Mix(colour, Color::Hex(0xFBE9C6), 0.15f); };
  const Color planks = dyed(flag.hull.value_or(flag.first)), sail = dyed(flag.middle);
  return {.timber = {Color::Hex(0x3C2620), planks, Color::Hex(0xF0E6CC), planks},
          .cloth = {sail, Mix(sail, Color::Hex(0x4A5A80), 0.35f), dyed(flag.first), dyed(flag.last), {}, {}},
          .emblem = flag.pattern,
          .gilding = {}};
}

}  // namespace

std::vector<Fleet> ReadFleets(const ArtFolder& folder) {
  const auto hulls = folder.Recipe<std::map<std::string, Hull>>("art/hulls.json");
  const auto recipes = folder.Recipe<ShipRecipes>("art/ships.json");

  std::map<std::string, Fleet> fleets;
  const auto add = [&](const std::string& list, const std::string& name, const std::vector<ShipLook>& looks) {
    for (size_t i = 0; i < looks.size(); ++i) {
      const ShipLook& look = looks[i];
      const std::string place = "content/art/ships.json: " + list + "[" + std::to_string(i) + "]";
      const Hull& hull = Named(hulls, look.hull, place + ".hull");
      Dress dress = look.flag ? FlagDress(*look.flag)
                              : Dress{Named(recipes.timbers, look.timber, place + ".timber"),
                                      Named(recipes.cloths, look.cloth, place + ".cloth"),
                                      look.emblem,
                                      {}};
      dress.gilding = look.gilding;
      // All ships of a fleet have the same shape.
      Fleet& fleet = fleets[look.hull + (look.streamers ? " with streamers" : "")];
      fleet.hull = hull;
      fleet.hull.streamers |= look.streamers;
      fleet.ships.push_back({name + std::to_string(look.number), dress});
    }
  };
  add("skins", "skin_", recipes.skins);
  add("enemies", "npc_", recipes.enemies);

  std::vector<Fleet> order;
  for (auto& [name, fleet] : fleets) order.push_back(std::move(fleet));
  std::stable_sort(order.begin(), order.end(),
                   [](const Fleet& a, const Fleet& b) { return a.ships.size() > b.ships.size(); });
  return order;
}
