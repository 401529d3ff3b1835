#include "common/content/Goods.h"

#include <algorithm>
#include <iterator>

#include "base/Numbers.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/DeckDefinition.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/PirateDefinition.h"
#include "common/content/SailDefinition.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/UsableItemDefinition.h"

namespace {

template <class Definition>
std::optional<Goods::Description> Known(std::string_view type, const Definition* definition) {
  return definition ? std::optional<Goods::Description>({type, definition->displayName}) : std::nullopt;
}

struct CrewForDays {
  std::string_view id;
  int32_t days;  // for one purchase
  std::string_view turkish;
};
constexpr CrewForDays kCrews[] = {{"gunner_support", 1, "Topçu Desteği"},
                                  {"repairman_john", 7, "Tamirci John"},
                                  {"fuse_boy", 14, "Fitilci Çocuk"},
                                  {"gun_loader", 14, "Top Doldurucu"},
                                  {"crystal_blessing", 1, "Kristal Nimeti"}};
const CrewForDays* FindCrew(std::string_view id) {
  const auto* crew = std::ranges::find(kCrews, id, &CrewForDays::id);
  return crew == std::end(kCrews) ? nullptr : crew;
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
      const ShipSkinDefinition* skin =
          ContentOf<Catalogue<ShipSkinDefinition>>().Find(ParseInt(id).value_or(0));
      if (!skin || skin->skinCategory != ShipSkinCategory::Special) return std::nullopt;
      return {{"skin", skin->skinName}};
    }
    case Deck:
      return Known("deck", ContentOf<Catalogue<DeckDefinition>>().Find(id));
    case Crew:
      return FindCrew(id) ? std::optional<Description>({"crew", std::string(FindCrew(id)->turkish)})
                          : std::nullopt;
  }
  return std::nullopt;
}

std::string Goods::Name() const {
  const auto description = Describe();
  return description ? description->name : std::string();
}

std::optional<Goods> Goods::Named(std::string_view id, int64_t amount) {
  for (const Kind kind : {Ammo, Cannon, Harpoon, Sail, Item, Pirate}) {
    if (Goods goods{kind, amount, std::string(id)}; goods.Describe()) return goods;
  }
  return std::nullopt;
}

std::optional<Goods> Goods::ByForm(std::string_view offerId) {
  constexpr std::string_view kSkin = "ship_skin_";
  if (offerId.starts_with(kSkin)) return Goods{ShipSkin, 1, std::string(offerId.substr(kSkin.size()))};
  if (offerId.starts_with("gold_deck_") || offerId.starts_with("elite_deck_"))
    return Goods{Deck, 1, std::string(offerId)};
  if (offerId.starts_with("premium_")) return Goods{PremiumDays};
  if (const CrewForDays* crew = FindCrew(offerId)) return Goods{Crew, crew->days, std::string(offerId)};
  return std::nullopt;
}

std::optional<Goods> Goods::SoldBy(const MarketItemDefinition& offer, int32_t quantity) {
  const auto units = int64_t{quantity} * offer.amountPerPurchase;
  auto goods = ByForm(offer.itemId);
  if (!goods) return Named(offer.itemId, units);
  goods->amount *= goods->kind == PremiumDays ? units : quantity;
  return goods->Describe() ? goods : std::nullopt;
}
