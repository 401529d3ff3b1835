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

// What has no catalogue of its own, by the id under which markets offer it.
struct Other {
  std::string_view id;
  Goods::Kind kind;
  int32_t amount;  // that one purchase brings
  std::string_view type, turkish;
};
constexpr Other kOthers[] = {{"gunner_support", Goods::Crew, 1, "crew", "Topçu Desteği"},
                             {"repairman_john", Goods::Crew, 7, "crew", "Tamirci John"},
                             {"fuse_boy", Goods::Crew, 14, "crew", "Fitilci Çocuk"},
                             {"gun_loader", Goods::Crew, 14, "crew", "Top Doldurucu"},
                             {"crystal_blessing", Goods::Crew, 1, "crew", "Kristal Nimeti"}};
const Other* FindOther(std::string_view id) {
  const auto* other = std::ranges::find(kOthers, id, &Other::id);
  return other == std::end(kOthers) ? nullptr : other;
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
      const ShipSkinDefinition* skin = ContentOf<Catalogue<ShipSkinDefinition>>().Find(SkinId());
      if (!skin || skin->skinCategory != ShipSkinCategory::Special) return std::nullopt;
      return {{"skin", skin->skinName}};
    }
    case Deck:
      return Known("deck", ContentOf<Catalogue<DeckDefinition>>().Find(id));
    default:
      const Other* other = FindOther(id);
      return other ? std::optional<Description>({other->type, std::string(other->turkish)}) : std::nullopt;
  }
  return std::nullopt;
}

std::string Goods::Name() const {
  const auto description = Describe();
  return description ? description->name : std::string();
}

int32_t Goods::SkinId() const {
  return kind == ShipSkin ? ParseInt(id).value_or(0) : 0;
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
  if (const Other* other = FindOther(offerId)) return Goods{other->kind, other->amount, std::string(offerId)};
  return std::nullopt;
}

std::optional<Goods> Goods::SoldBy(const MarketItemDefinition& offer, int32_t quantity) {
  const auto units = int64_t{quantity} * offer.amountPerPurchase;
  auto goods = ByForm(offer.itemId);
  if (!goods) return Named(offer.itemId, units);
  // Whatever operators have written as their number.
  const bool comeOneByOne = goods->kind == Deck || goods->kind == ShipSkin || goods->kind == Crew;
  goods->amount *= comeOneByOne ? quantity : units;
  return goods->Describe() ? goods : std::nullopt;
}
