/*
 * Reads the goods, markets, packs, codes, auction, workshop and loot, fills in what the designers
 * left out, and checks the result. ReadEconomy first reads its own lists and then copies names and
 * icons from the goods into the offers that sell them. Some of those goods, such as cannons, sails
 * and decks, are not read here, so the groups that read them must run earlier. CheckEconomy runs
 * after all reading, looks at the completed records and changes nothing; its faults gather in the
 * loader. CheckGoods and CheckSkin also serve the other groups.
 */
#include <map>
#include <set>

#include "common/content/ContentGroups.h"
#include "common/content/Goods.h"
#include "common/content/LevelRequirements.h"
#include "common/maps/MapRulesOnline.h"

namespace {

// Null if the id has no form that Goods knows, or if no skin has the number found in it.
const ShipSkinDefinition* SkinOf(const Catalogues& catalogues, std::string_view offerId) {
  const auto goods = Goods::ByForm(offerId);
  return goods ? catalogues.skins.Find(goods->SkinId()) : nullptr;
}

// Takes over what the offer leaves out. False when the list has no such goods.
template <class Record, class Offer>
bool NameByGoods(const Catalogue<Record>& goods, Offer& offer) {
  const Record* record = goods.Find(offer.itemId);
  if (!record) return false;
  if (offer.displayName.empty()) offer.displayName = record->displayName;
  if (offer.icon.empty()) offer.icon = record->icon;
  // Not all goods and offers have the same members. These tests are made at compile time, so one
  // template serves all pairs, and a member that is missing is skipped.
  if constexpr (requires { record->nameKey; }) {
    if (offer.nameKey.empty()) offer.nameKey = record->nameKey;
  }
  if constexpr (requires { offer.displayNameEnglish; }) {
    if (offer.displayNameEnglish.empty()) offer.displayNameEnglish = record->displayNameEnglish;
  }
  // The comma makes this hold only if both the offer and the record have an English description.
  if constexpr (requires { offer.descriptionEnglish, record->descriptionEnglish; }) {
    if (offer.description.empty()) offer.description = record->description;
    if (offer.descriptionEnglish.empty()) offer.descriptionEnglish = record->descriptionEnglish;
  }
  return true;
}

// Stops at the first list that has the id, so the order decides if two lists share one. A list
// that has not been read yet matches nothing.
template <class Offer>
bool NameByAnyGoods(const Catalogues& all, Offer& offer) {
  return NameByGoods(all.items, offer) || NameByGoods(all.ammunition, offer) ||
         NameByGoods(all.cannons, offer) || NameByGoods(all.harpoons, offer) ||
         NameByGoods(all.sails, offer) || NameByGoods(all.pirates, offer) || NameByGoods(all.decks, offer) ||
         NameByGoods(all.starterPacks, offer) || NameByGoods(all.premiums, offer);
}

void CompleteMarket(const Catalogues& all, Catalogue<MarketItemDefinition>& market) {
  for (MarketItemDefinition& offer : market) {
    // Skins come first and are done by the end of this block: they get neither a nameKey nor a
    // descriptionKey.
    if (const ShipSkinDefinition* skin = SkinOf(all, offer.itemId)) {
      // Without a key the name is put together by ShipSkinNames, and the windows write the description
      // themselves.
      if (offer.displayName.empty()) offer.displayName = skin->skinName;
      if (offer.icon.empty()) offer.icon = skin->buttonIcon;
      if (offer.description.empty()) offer.description = "x1 " + skin->skinName;
      continue;
    }
    // Offers whose goods have no record, because their id says it all, get an icon path made from
    // the id.
    if (!NameByAnyGoods(all, offer) && offer.icon.empty()) offer.icon = "Icons/" + offer.itemId;
    // Reached with an empty key only if the goods gave none.
    if (offer.nameKey.empty()) offer.nameKey = "MARKET_" + ToUpper(offer.itemId);
    // Goods never pass on a description key, so it comes from the offer's own id: "powder" gives
    // "MARKET_DESC_POWDER".
    if (offer.descriptionKey.empty()) offer.descriptionKey = "MARKET_DESC_" + ToUpper(offer.itemId);
  }
}

// Expects offers that CompleteMarket has been through; otherwise names left out on purpose would
// be reported as missing.
void CheckMarket(ContentLoader& loader, const Catalogues& all,
                 const Catalogue<MarketItemDefinition>& market) {
  loader.Each(market, [&](const MarketItemDefinition& offer) {
    // NameByAnyGoods writes into the offer it is given. The real one is const here and only the
    // answer matters, so an empty one with the same id takes the writing.
    MarketItemDefinition named;
    named.itemId = offer.itemId;
    const auto goods = Goods::ByForm(offer.itemId);
    // An id that Goods cannot read must be in some list, and so must skins, decks and premium
    // days. Other kinds are complete through the form of their id and pass without a record.
    const bool needsRecord = !goods || goods->kind == Goods::ShipSkin || goods->kind == Goods::Deck ||
                             goods->kind == Goods::PremiumDays;
    loader.Require(!needsRecord || SkinOf(all, offer.itemId) || NameByAnyGoods(all, named),
                   "no catalogue has these goods");
    loader.Require(!IsBlank(offer.displayName), "displayName, the Turkish name, is missing");
    // CompleteMarket gives a skin's offer no English name or description, so neither is asked for.
    if (!SkinOf(all, offer.itemId)) {
      loader.Require(!IsBlank(offer.displayNameEnglish), "displayNameEnglish is missing");
      loader.Require(!IsBlank(offer.description) && !IsBlank(offer.descriptionEnglish),
                     "description or descriptionEnglish is missing");
    }
    loader.Within("price", offer.price, 1, 1'000'000'000'000);
    loader.Within("amountPerPurchase", offer.amountPerPurchase, 1, 1'000'000);
    // A purchase delivers pirates one by one.
    loader.Require(offer.amountPerPurchase == 1 || !all.pirates.Has(offer.itemId),
                   "pirates are sold one by one");
  });
}

template <class Entry>
void CheckAmounts(ContentLoader& loader, const Entry& entry) {
  // Using maxAmount as the upper bound checks the order of the two as well: 5 with a maximum of 3
  // gives "minAmount is 5, allowed are 1 to 3".
  loader.Within("minAmount", entry.minAmount, 1, entry.maxAmount);
  // The bounds take the type of the value. Without the cast a whole-number weight would turn
  // 0.0001 into 0, and a weight of 0 would pass.
  loader.Within("weight", static_cast<float>(entry.weight), 0.0001f, 1e6f);
}

void CheckLoot(ContentLoader& loader, const Catalogues& all) {
  loader.Each(all.chests, [&](const ChestDefinition& chest) {
    loader.Known(all.items, chest.requiredKeyItemId);
    loader.Require(!chest.rewards.empty(), "rewards is empty");
    for (const ChestRewardEntry& reward : chest.rewards) {
      CheckAmounts(loader, reward);
      CheckGoods(loader, all, EnumName(reward.rewardType), reward.itemId);
      // A skin is named by its number in skinId and not by itemId, so CheckGoods does not cover
      // it.
      if (reward.rewardType == ChestRewardType::ShipSkin) CheckSkin(loader, all, reward.skinId);
    }
  });
  loader.Each(all.glitter, [&](const GlitterDefinition& glitter) {
    loader.Require(!glitter.lootTable.empty(), "lootTable is empty");
    for (const GlitterLootEntry& row : glitter.lootTable) {
      CheckAmounts(loader, row);
      CheckGoods(loader, all, EnumName(row.rewardType), row.itemId);
    }
  });

  // Rows counted by map number and layer, for the test of completeness at the end.
  std::map<std::pair<int32_t, int32_t>, int> chestRows, glitterRows;
  for (const ChestMapEntry& place : all.lootPlaces->chests) {
    // These rows have no id, so the map and layer name them in faults.
    loader.In(all.lootPlaces.file, Format("chests of map {0}/{1}", place.mapNumber, place.mapLayer));
    loader.Known(all.chests, place.chestDefinition);
    ++chestRows[{place.mapNumber, place.mapLayer}];
  }
  for (const GlitterMapEntry& place : all.lootPlaces->glitter) {
    loader.In(all.lootPlaces.file, Format("glitter of map {0}/{1}", place.mapNumber, place.mapLayer));
    loader.Known(all.glitter, place.normalDefinition);
    loader.Known(all.glitter, place.rareDefinition);
    loader.Within("rareChancePercent", place.rareChancePercent, 0, 100);
    ++glitterRows[{place.mapNumber, place.mapLayer}];
  }
  for (int32_t map = 1; map <= MapRulesOnline::SeaMapLast; ++map) {
    for (int32_t layer = 1; layer <= MapRulesOnline::SeaMapLayers; ++layer) {
      loader.In(all.lootPlaces.file, Format("map {0}/{1}", map, layer));
      // Reading a missing key from the map gives 0, so a place without a row fails just like one
      // with two.
      loader.Require(chestRows[{map, layer}] == 1 && glitterRows[{map, layer}] == 1,
                     "must have one row of chests and one of glitter");
    }
  }
}

// Server texts name goods in Turkish; the client finds the names in them and translates them.
void CheckTurkishNames(ContentLoader& loader, const Catalogues& all) {
  // Shared by all six lists, so a name must be unique among all these goods and not just within
  // its own list. Maps the lower-case name to the id that had it first.
  std::map<std::string, std::string> owners;
  const auto check = [&](const auto& list) {
    loader.Each(list, [&](const auto& record) {
      loader.Require(Utf16Length(record.displayName) >= 4, "displayName needs at least 4 letters");
      // emplace leaves an existing entry alone, so owner is the first record with that name, and
      // the fault at the second can point to it. Names that differ only in case count as the same.
      const auto [owner, isNew] = owners.emplace(ToTurkishLower(record.displayName), list.IdOf(record));
      if (!isNew) loader.Fault(Format("displayName is that of \"{0}\"", owner->second));
    });
  };
  check(all.items);
  check(all.ammunition);
  check(all.cannons);
  check(all.harpoons);
  check(all.sails);
  check(all.pirates);
}

}  // namespace

void ReadEconomy(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.items);
  loader.Read(catalogues.market);
  loader.Read(catalogues.blackMarket);
  loader.Read(catalogues.vipMarket);
  loader.Read(catalogues.parkedOffers);
  loader.Read(catalogues.starterPacks);
  loader.Read(catalogues.premiums);
  loader.Read(catalogues.coinPackages);
  loader.Read(catalogues.redeemCodes);
  loader.Read(catalogues.auction);
  loader.Read(catalogues.mojo);
  loader.Read(catalogues.workshop);
  loader.Read(catalogues.chests);
  loader.Read(catalogues.glitter);
  loader.Read(catalogues.lootPlaces);

  // Must follow the reading of items, packs and premiums above, since the offers copy from them.
  for (auto* market :
       {&catalogues.market, &catalogues.blackMarket, &catalogues.vipMarket, &catalogues.parkedOffers}) {
    CompleteMarket(catalogues, *market);
  }
  // The result is not needed: a lot with unknown goods stays as it is, and CheckEconomy reports
  // those of the kinds that need an id.
  for (AuctionDefinition& lot : catalogues.auction) NameByAnyGoods(catalogues, lot);
  for (ChestDefinition& chest : catalogues.chests) {
    const std::string picture = "Chests/" + chest.chestId;
    if (chest.idleFrames.empty()) {
      // Seven closed frames and one gleam make a loop of eight in which the chest glints once.
      chest.idleFrames.assign(7, picture + "_closed");
      chest.idleFrames.push_back(picture + "_gleam");
    }
    if (chest.openFrames.empty()) chest.openFrames = {picture + "_ajar", picture + "_open"};
  }
  for (GlitterDefinition& glitter : catalogues.glitter) {
    // Frames given in the file are kept as they are; the list is never topped up.
    if (!glitter.animationFrames.empty()) continue;
    for (int frame = 0; frame < 8; ++frame) {
      // Gives "Glitter/<id>#0" to "Glitter/<id>#7".
      glitter.animationFrames.push_back("Glitter/" + glitter.glitterId + "#" + std::to_string(frame));
    }
  }
}

void CheckGoods(ContentLoader& loader, const Catalogues& catalogues, std::string_view kind,
                std::string_view id) {
  // At most one of these lines applies. A kind that none of them names passes without a look at
  // the id.
  if (kind == "Item") loader.Known(catalogues.items, id);
  if (kind == "Ammo") loader.Known(catalogues.ammunition, id);
  if (kind == "Cannon") loader.Known(catalogues.cannons, id);
  if (kind == "Harpoon") loader.Known(catalogues.harpoons, id);
  if (kind == "Sail") loader.Known(catalogues.sails, id);
}

void CheckSkin(ContentLoader& loader, const Catalogues& catalogues, int32_t specialSkinId) {
  loader.Known(catalogues.skins, specialSkinId);
  const ShipSkinDefinition* skin = catalogues.skins.Find(specialSkinId);
  // An unknown skin has been reported by Known already, so it passes here and gets one fault
  // instead of two.
  loader.Require(!skin || skin->skinCategory == ShipSkinCategory::Special,
                 Format("skin {0} is not a Special one, nobody could wear it", specialSkinId));
}

// Ids are checked against lists of other groups too, so all groups must have been read. The ranges
// for items hold for every item, whatever it is for.
void CheckEconomy(ContentLoader& loader, const Catalogues& all) {
  loader.Each(all.items, [&](const UsableItemDefinition& item) {
    loader.Within("speedMultiplier", item.speedMultiplier, 1, 3);
    loader.Within("durationSeconds", item.durationSeconds, 0, 86400);
    loader.Within("cooldownSeconds", item.cooldownSeconds, 0, 86400);
    loader.Within("healAmount", item.healAmount, 1, 1'000'000);
    loader.Within("slowMultiplier", item.slowMultiplier, 0.1f, 1);
    loader.Within("damage", item.damage, 0, 1'000'000);
  });
  // Clears the entry left by the loop, so that a missing id is reported for the file as a whole.
  loader.In(all.items.File(), {});
  // These ids must be in the items file, whatever else it holds.
  for (const std::string_view id :
       {"powder", "shield", "speed_stone", "strong_speed_stone", "tortuga_light"}) {
    loader.Known(all.items, id);
  }
  CheckTurkishNames(loader, all);

  CheckMarket(loader, all, all.market);
  CheckMarket(loader, all, all.blackMarket);
  CheckMarket(loader, all, all.vipMarket);
  CheckMarket(loader, all, all.parkedOffers);

  loader.Each(all.starterPacks, [&](const StarterPackDefinition& pack) {
    for (const StarterPackExtraReward& reward : pack.extraRewards) {
      CheckGoods(loader, all, EnumName(reward.kind), reward.itemId);
      loader.Within("amount", reward.amount, 1, 1'000'000);
    }
    // 0 or less means that the pack brings no skin.
    if (pack.specialSkinId > 0) CheckSkin(loader, all, pack.specialSkinId);
  });
  loader.Each(all.premiums,
              [&](const PremiumDefinition& premium) { loader.Within("days", premium.days, 1, 3660); });
  loader.Each(all.coinPackages, [&](const CoinPackageDefinition& coins) {
    loader.Within("coinAmount", coins.coinAmount, 1, 1'000'000);
  });
  loader.Each(all.redeemCodes, [&](const RedeemCodeDefinition& code) {
    if (!code.premiumRewardId.empty()) loader.Known(all.premiums, code.premiumRewardId);
    for (const RedeemItemReward& reward : code.itemRewards) {
      // Such a reward does not say its kind, so one of these five lists must have the id. Premiums
      // have a member of their own above.
      loader.Require(all.items.Has(reward.itemId) || all.ammunition.Has(reward.itemId) ||
                         all.cannons.Has(reward.itemId) || all.harpoons.Has(reward.itemId) ||
                         all.sails.Has(reward.itemId),
                     Format("no catalogue has \"{0}\"", reward.itemId));
    }
  });
  loader.Each(all.auction, [&](const AuctionDefinition& lot) {
    CheckGoods(loader, all, EnumName(lot.itemType), lot.itemId);
    loader.Within("amount", lot.amount, 1, 1'000'000);
    loader.Within("startingBid", lot.startingBid, 1, 1'000'000'000);
  });

  const auto& mojo = all.mojo->rewards;
  for (size_t i = 0; i < mojo.size(); ++i) {
    // Rewards have no id, so they are counted from 1.
    loader.In(all.mojo.file, "reward " + std::to_string(i + 1));
    CheckAmounts(loader, mojo[i]);
    loader.Within("minCount", mojo[i].minCount, 1, mojo[i].maxCount);
    // The type decides which member holds the id: ammoAsset, harpoonAsset, or itemAsset for the
    // others. For types that need no id, CheckGoods ignores what is passed.
    CheckGoods(loader, all, EnumName(mojo[i].rewardType),
               mojo[i].rewardType == MojoRewardType::Ammo      ? mojo[i].ammoAsset
               : mojo[i].rewardType == MojoRewardType::Harpoon ? mojo[i].harpoonAsset
                                                               : mojo[i].itemAsset);
  }
  // The loop leaves the last reward as the current entry. An empty list concerns the whole file.
  loader.In(all.mojo.file, {});
  loader.Require(!mojo.empty(), "rewards is empty");

  loader.Each(all.workshop, [&](const WorkshopRecipe& recipe) {
    loader.Require(!IsBlank(recipe.title) && !IsBlank(recipe.titleEnglish),
                   "title or titleEnglish is missing");
    loader.Known(all.cannons, recipe.inputCannon);
    loader.Known(all.cannons, recipe.outputCannon);
    loader.Require(recipe.inputCannon != recipe.outputCannon, "a cannon cannot be made from itself");
    loader.Within("inputCount", recipe.inputCount, 1, 1000);
    loader.Within("outputCount", recipe.outputCount, 1, 1000);
    loader.Within("minimumLevel", recipe.minimumLevel, 1, kMaxLevel);
    // Costs may be 0, unlike the cannon counts above, so a recipe can ask for cannons alone.
    loader.Within("gold", recipe.gold, 0, 1'000'000'000);
    loader.Within("scrap", recipe.scrap, 0, 1'000'000);
    loader.Within("wood", recipe.wood, 0, 1'000'000);
    loader.Within("cloth", recipe.cloth, 0, 1'000'000);
  });
  CheckLoot(loader, all);
}
