/*
 * Finds the trail type and the display name of goods by looking up their id in the catalogue that
 * belongs to their kind. Describe does the lookup, and both Name and Named rest on it: Named tries
 * one kind after another until Describe knows the id.
 */
#include "game/economy/Goods.h"

#include "base/Numbers.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Databases.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "game/combat/PlayerShipSkinOnline.h"

namespace {

// Turns a null definition into "unknown", so that each catalogue case above needs only its lookup.
template <class Definition>
std::optional<Goods::Description> Known(std::string_view type, const Definition* definition) {
  return definition ? std::optional<Goods::Description>({type, definition->displayName}) : std::nullopt;
}

}  // namespace

std::optional<Goods::Description> Goods::Describe() const {
  switch (kind) {
    case Gold:
      return {{"gold", {}}};
    case Pearl:
      return {{"pearl", {}}};
    case Coin:
      return {{"coin", {}}};
    case Mojo:
      return {{"mojo", {}}};
    case PremiumDays:
      return {{"premium", {}}};
    case Item:
      return Known("item", ItemDatabase::GetItem(id));
    case Ammo:
      return Known("ammo", AmmoDatabase::GetAmmo(id));
    case Harpoon:
      return Known("harpoon", HarpoonDatabase::Get(id));
    case Cannon:
      return Known("cannon", CannonDatabase::GetCannon(id));
    case Sail:
      return Known("sail", SailDatabase::GetSail(id));
    case Pirate:
      return Known("pirate", PirateDatabase::GetPirate(id));
    case ShipSkin: {
      // An id that is no number is looked up as skin 0. Skins outside the Special category count
      // as unknown, just like missing ones.
      const ShipSkinDefinition* skin = PlayerShipSkinOnline::GetSkin(ParseInt(id).value_or(0));
      if (!skin || skin->skinCategory != ShipSkinCategory::Special) return std::nullopt;
      return {{"skin", skin->skinName}};
    }
  }
  return std::nullopt;
}

// Empty for money and for unknown goods alike; only Describe tells the two apart.
std::string Goods::Name() const {
  const auto description = Describe();
  return description ? description->name : std::string();
}

std::optional<Goods> Goods::Named(std::string_view id, int64_t amount) {
  // The order decides when two catalogues share an id: ammunition wins over a cannon. Money must
  // stay out of this list, because Describe accepts it with any id.
  for (const Kind kind : {Ammo, Cannon, Harpoon, Sail, Item, Pirate}) {
    if (Goods goods{kind, amount, std::string(id)}; goods.Describe()) return goods;
  }
  return std::nullopt;
}
