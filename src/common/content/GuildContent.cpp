#include <set>

#include "common/content/ContentGroups.h"

namespace {

void CheckCastles(ContentLoader& loader, const Catalogues& all) {
  const CastleDatabase& castles = *all.castles;
  loader.In(all.castles.file, {});
  loader.Within("the number of castles", castles.castles.size(), CastleDatabase::CastleCount,
                CastleDatabase::CastleCount);
  loader.Within("the number of slotCosts", castles.slotCosts.size(), CastleDatabase::MaxLevel,
                CastleDatabase::MaxLevel);

  std::set<std::string> ids;
  int skillsOf[CastleDatabase::CastleCount] = {};
  for (const CastleDatabase::Skill& skill : castles.skills) {
    loader.In(all.castles.file, skill.id);
    loader.Require(ids.insert(skill.id).second, "this id is there twice");
    loader.Within("castle", skill.castle, 0, CastleDatabase::CastleCount - 1);
    loader.Within("the number of values", skill.values.size(), CastleDatabase::MaxLevel,
                  CastleDatabase::MaxLevel);
    loader.Within("the number of costs", skill.costs.size(), CastleDatabase::MaxLevel,
                  CastleDatabase::MaxLevel);
    loader.Require(skill.description.find("{0}") != std::string::npos &&
                       skill.descriptionEnglish.find("{0}") != std::string::npos,
                   "both descriptions need {0}, the place of the value");
    // The window has six rows for a castle.
    if (skill.castle >= 0 && skill.castle < CastleDatabase::CastleCount) {
      loader.Require(++skillsOf[skill.castle] <= 6, "this castle has more than six skills");
    }
  }
}

void CheckInvites(ContentLoader& loader, const Catalogues& all) {
  const auto check = [&](const InviteDatabase::Reward& reward) {
    for (const auto& item : reward.items) {
      loader.Require(all.items.Has(item.itemId) || all.ammunition.Has(item.itemId) ||
                         all.cannons.Has(item.itemId) || all.harpoons.Has(item.itemId) ||
                         all.sails.Has(item.itemId),
                     Format("no catalogue has \"{0}\"", item.itemId));
    }
    if (reward.specialSkinId > 0) CheckSkin(loader, all, reward.specialSkinId);
  };
  loader.In(all.invites.file, "welcomeReward");
  check(all.invites->welcomeReward);
  int32_t friends = 0;
  for (const InviteDatabase::Tier& tier : all.invites->tiers) {
    loader.In(all.invites.file, Format("tier of {0} friends", tier.friends));
    loader.Require(tier.friends > friends, "friends must rise from tier to tier");
    friends = tier.friends;
    check(tier.reward);
  }
}

}  // namespace

void ReadGuild(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.towers);
  loader.Read(catalogues.castles);
  loader.Read(catalogues.invites);
  loader.Read(catalogues.chatWords);
  loader.Read(catalogues.harbourPeople);

  for (IslandTowerDefinition& tower : catalogues.towers) {
    if (tower.towerIcon.empty()) tower.towerIcon = Format("Towers/tower_{0}#whole", tower.towerTier);
  }
  for (CastleDatabase::Skill& skill : catalogues.castles->skills) {
    if (skill.icon.empty()) skill.icon = "Icons/" + skill.id;
  }
}

void CheckGuild(ContentLoader& loader, const Catalogues& all) {
  loader.Each(all.towers, [&](const IslandTowerDefinition& tower) {
    loader.Require(!IsBlank(tower.towerName), "towerName is missing");
    loader.Within("maxHp", tower.maxHp, 1, 1'000'000'000);
    loader.Within("damage", tower.damage, 1, 1'000'000);
    loader.Within("reloadTime", tower.reloadTime, 0.5f, 60);
    loader.Within("buildMinutes", tower.buildMinutes, 0, 10080);
    loader.Within("attackRange", tower.attackRange, 1, 15);
    loader.Known(all.ammunition, tower.ammoDefinition);
  });
  loader.In(all.harbourPeople.file, {});
  loader.Within("the number of names", all.harbourPeople->size(), 3, 3);
  loader.In(all.towers.File(), {});
  loader.Require(all.towers.Has(0), "tier 0, the tower of a fresh island, is missing");
  CheckCastles(loader, all);
  CheckInvites(loader, all);
}
