/*
 * Loads the ship catalogues, fills in the pictures that skins leave out, and checks the result.
 * ReadShips has to come before CheckShips, which dereferences playerShip at once. ReadWeapons has
 * to come before it too, because the starting ammunition is looked up in the catalogue that it
 * loads.
 */
#include <algorithm>

#include "common/content/ContentGroups.h"

void ReadShips(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.playerShip);
  loader.Read(catalogues.skins);
  loader.Read(catalogues.sails);
  loader.Read(catalogues.pirates);
  loader.Read(catalogues.decks);

  constexpr std::string_view kFromTheBow = "#14";
  for (ShipSkinDefinition& skin : catalogues.skins) {
    // Has to come before the pictures, which are built from it: skin 7 without any gets
    // "Ships/skin_7" and then "Ships/skin_7#14" for both icons.
    if (skin.model3D.empty()) skin.model3D = "Ships/skin_" + std::to_string(skin.skinId);
    for (std::string* picture : {&skin.buttonIcon, &skin.previewIcon}) {
      if (picture->empty()) *picture = skin.model3D + std::string(kFromTheBow);
    }
  }
}

void CheckShips(ContentLoader& loader, const Catalogues& catalogues) {
  const PlayerShipTemplate& ship = *catalogues.playerShip;
  loader.In(catalogues.playerShip.file, {});
  loader.Within("maxHp", ship.maxHp, 1, 1000000);
  loader.Within("critChance", ship.critChance, 0, 1);
  loader.Within("damageVarianceMinRatio", ship.damageVarianceMinRatio, 0, 1);
  loader.Require(!ship.startingAmmo.empty(), "startingAmmo is empty: a new captain could not shoot");
  for (const StartingAmmo& ammo : ship.startingAmmo) {
    loader.Known(catalogues.ammunition, ammo.ammoId);
    loader.Within("startingAmmo", ammo.amount, 1, 1000000);
  }

  loader.Each(catalogues.skins, [&](const ShipSkinDefinition& skin) {
    loader.Require(!IsBlank(skin.skinName), "skinName is missing");
    loader.Within("skinId", skin.skinId, 1, 100000);
    loader.Within("requiredEliteLevel", skin.requiredEliteLevel, 1, 100);
    loader.Within("bonusHp", skin.bonusHp, 0, 100000);
    for (const float percent :
         {skin.bonusNpcDamagePercent, skin.bonusPlayerDamagePercent, skin.bonusBpPercent,
          skin.bonusDamageReductionPercent, skin.bonusChestRewardPercent}) {
      // Counted in percent, so 50 is a half, whereas critChance above is a fraction from 0 to 1.
      loader.Within("a bonus in percent", percent, 0, 50);
    }
  });
  // Names the entry first, because the message below only says that it "is missing".
  loader.In(catalogues.skins.File(), "1");
  loader.Require(catalogues.skins.Has(1), "is missing: every ship falls back to it");
  loader.Require(
      std::ranges::any_of(catalogues.skins,
                          [](const auto& skin) { return skin.skinCategory == ShipSkinCategory::Elite; }),
      "there must be an Elite skin");

  loader.Each(catalogues.sails, [&](const SailDefinition& sail) {
    loader.Within("flatSpeedBonus", sail.flatSpeedBonus, 0, 100);
  });
  loader.Each(catalogues.pirates, [&](const PirateDefinition& pirate) {
    loader.Within("boardingPower", pirate.boardingPower, 1, 10000);
  });

  // The deckIndex expected next in each tier, with deckTier as the place; its values therefore
  // have to be 0 and 1.
  int32_t next[2] = {1, 1};
  loader.Each(catalogues.decks, [&](const DeckDefinition& deck) {
    // The count goes up even when the check fails, so indices 1, 5, 3 are reported once, for the
    // 5. The tiers may be mixed in the file, but each must be in order.
    loader.Require(deck.deckIndex == next[static_cast<int>(deck.deckTier)]++,
                   "deckIndex must count from 1 in its tier");
    loader.Within("bonusCannons", deck.bonusCannons, 0, 100);
    loader.Within("bonusHp", deck.bonusHp, 0, 100000);
  });
  loader.In(catalogues.decks.File(), {});
  // Counting starts at 1, so eight decks leave 9.
  loader.Require(next[0] == 9 && next[1] == 9, "there must be eight decks of each tier");
}
