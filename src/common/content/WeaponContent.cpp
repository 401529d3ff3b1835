/*
 * Loads ammunition, cannons and harpoons, then checks their numbers and that each list begins with
 * its default choice. ReadWeapons has to run before CheckWeapons, and also before CheckShips,
 * which looks up ammunition.
 */
#include "common/content/ContentGroups.h"

void ReadWeapons(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.ammunition);
  loader.Read(catalogues.cannons);
  loader.Read(catalogues.harpoons);
}

void CheckWeapons(ContentLoader& loader, const Catalogues& catalogues) {
  // Ships fade out at this distance; nobody shoots at what is out of sight.
  constexpr float kSight = 15;

  loader.Each(catalogues.ammunition, [&](const AmmoDefinition& ammo) {
    loader.Within("damagePerCannon", ammo.damagePerCannon, 1, 1000);
    // Starts above 0, so no ammunition is harmless to NPCs; the two multipliers below may be 0 and
    // then give nothing.
    loader.Within("npcDamageMultiplier", ammo.npcDamageMultiplier, 0.1f, 10);
    loader.Within("experienceMultiplier", ammo.experienceMultiplier, 0, 10);
    loader.Within("elitePointMultiplier", ammo.elitePointMultiplier, 0, 10);
  });
  loader.Each(catalogues.cannons, [&](const CannonDefinition& cannon) {
    loader.Within("hitChancePercent", cannon.hitChancePercent, 1, 100);
    loader.Within("range", cannon.range, 1, kSight);
    loader.Within("reloadSeconds", cannon.reloadSeconds, 1, 60);
    loader.Within("nonHollowAmmoDamageBonus", cannon.nonHollowAmmoDamageBonus, 0, 1000);
    loader.Within("hollowAmmoDamageBonus", cannon.hollowAmmoDamageBonus, 0, 1000);
    // The captain's guide shows the name on one line.
    loader.Require(Utf16Length(cannon.displayName) <= 22, "displayName is longer than 22 letters");
  });
  loader.Each(catalogues.harpoons, [&](const HarpoonDefinition& harpoon) {
    loader.Within("damage", harpoon.damage, 1, 100000);
    loader.Within("range", harpoon.range, 1, kSight);
    loader.Within("cooldownSeconds", harpoon.cooldownSeconds, 0.5f, 60);
  });

  // Who has not chosen yet shoots with the first of each.
  const auto first = [&](const auto& list, std::string_view id) {
    loader.In(list.File(), "entry 1");
    // The test for an empty list has to stand first, since list[0] needs an entry.
    loader.Require(!list.IsEmpty() && list.IdOf(list[0]) == id,
                   Format("must be \"{0}\", the default choice", id));
  };
  // These ids are fixed here, so renaming one of them or putting another entry before it in the
  // content fails the check until this line is changed as well.
  first(catalogues.ammunition, "hollow_shot");
  first(catalogues.cannons, "cannon_30");
  first(catalogues.harpoons, "hunting_harpoon");
}
