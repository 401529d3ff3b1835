#include "Laws.h"

#include <algorithm>
#include <functional>
#include <set>

#include "base/Format.h"
#include "common/content/Goods.h"
#include "common/maps/MapRulesOnline.h"
#include "game/combat/CombatRange.h"
#include "game/economy/MojoDataOnline.h"

namespace {

constexpr double kGoldPerPearl = 180;

class Court {
 public:
  Court(const Catalogues& catalogues, const Career& career) : all_(catalogues), career_(career) {}

  std::vector<std::string> Judge() {
    RewardPerHitPointNeverFalls();
    GlitterIsSmallChange();
    EverybodyCanRiseAloneOnAnyDay();
    QuestsLeadALoneCaptain();
    AnEveningBeginsWithAReward();
    TheFirstMapOfAKindComesAfterItsPieces();
    NobodyOpensFireInSafeWaters();
    WhoOpensFireCanBeFiredAt();
    DailyMissionsAreForEverybody();
    NoMoneyPump();
    NpcShipsReachAsFarAsTheGunsOfTheirMap();
    ControlShellsDoNotChain();
    NobodyGetsStuck();
    CoinsBuyTimeNeverStrengthAlone();
    MonsterItemsBeginWithACheapRow();
    ThereIsAlwaysAGoal();
    AnEveningIsNotSpentOnRepairs();
    WhoPaysARepairmanSeesIt();
    NobodyMustTakePartInEvents();
    ScriptedCaptainsCanPlay();
    return std::move(breaches_);
  }

 private:
  void Require(bool holds, std::string_view law, const std::string& breach) {
    if (!holds) breaches_.push_back(std::string(law) + ": " + breach);
  }

  // Else strong captains earn more on the first map than on their own, and beginners find it empty.
  void RewardPerHitPointNeverFalls() {
    const NpcTemplate* before = nullptr;
    for (int32_t map = 1; map <= MapRulesOnline::SeaMapLast; ++map) {
      const NpcTemplate& crew = MainCrewOf(all_, map);
      const auto falls = [&](auto reward) {
        return before && static_cast<double>(crew.*reward) / crew.maxHp <
                             static_cast<double>(before->*reward) / before->maxHp;
      };
      Require(!falls(&NpcTemplate::rewardGold) && !falls(&NpcTemplate::rewardPearl) &&
                  !falls(&NpcTemplate::rewardXp),
              "Reward per hit point never falls", Format("{0} pays less than the crew before", crew.npcName));
      before = &crew;
    }
  }

  // In gold. What only the cauldron gives is left out: its chance has a limit of its own.
  double WorthOf(const GlitterDefinition& glitter) const {
    double worth = 0, weights = 0;
    for (const GlitterLootEntry& row : glitter.lootTable) {
      const double amount = (row.minAmount + row.maxAmount) / 2.0;
      weights += row.weight;
      worth += row.weight * amount *
               (row.rewardType == GlitterRewardType::Gold    ? 1
                : row.rewardType == GlitterRewardType::Pearl ? kGoldPerPearl
                : row.itemId.empty()                         ? 0
                                                             : GoldPriceOf(row.itemId));
    }
    return worth / weights;
  }

  void GlitterIsSmallChange() {
    constexpr std::string_view kLaw = "Glitter is small change";
    for (const GlitterMapEntry& place : all_.lootPlaces->glitter) {
      const GlitterDefinition &normal = *all_.glitter.Find(place.normalDefinition),
                              &rare = *all_.glitter.Find(place.rareDefinition);
      const double worth = std::lerp(WorthOf(normal), WorthOf(rare), place.rareChancePercent / 100.0);
      const double most = career_.Level(place.mapNumber).Gold() / 2000;
      Require(worth <= most, kLaw,
              Format("a piece on map {0} is worth {1:F0} gold, allowed are {2:F0}", place.mapNumber, worth,
                     most));

      for (const GlitterDefinition* glitter : {&normal, &rare}) {
        double weights = 0, mojo = 0;
        for (const GlitterLootEntry& row : glitter->lootTable) {
          weights += row.weight;
          if (row.rewardType == GlitterRewardType::Mojo) mojo += row.weight;
        }
        Require(mojo <= (glitter == &rare ? weights / 100 : 0), kLaw,
                Format("{0} has more Mojo than 1 % of the rare kind", glitter->glitterId));
      }
    }
  }

  static bool NeedsPlayers(const QuestGoal& goal) {
    const std::set<std::string_view> keys = {"pvp_kill", "boarding_win", "tower_destroy"};
    return goal.goalType == QuestGoalType::KillPlayer ||
           (goal.goalType == QuestGoalType::ProgressEvent && keys.contains(goal.targetName));
  }

  // So no trial asks for a bonus map: each day has only a few.
  void EverybodyCanRiseAloneOnAnyDay() {
    const std::set<std::string_view> everywhere = {"hit_npc",       "sink_npc",     "damage_npc",
                                                   "hit_monster",   "kill_monster", "damage_monster",
                                                   "glitter_pickup"};
    for (const QuestDefinition& quest : all_.quests) {
      for (const QuestGoal& goal : quest.goals) {
        const bool peaceful = !quest.isLevelTest || everywhere.contains(goal.targetName);
        Require(peaceful && !NeedsPlayers(goal), "Everybody can rise alone, on any day",
                Format("{0} asks for {1}", quest.questId, goal.targetName));
      }
    }
  }

  // An admiral takes friends, and a casting takes luck with the parts.
  static bool IsForLoneCaptains(const QuestDefinition& quest) {
    return std::ranges::none_of(quest.goals, [](const QuestGoal& goal) {
      return goal.targetName.starts_with("sink:Admiral") || goal.targetName == "workshop_craft";
    });
  }

  // In the first hours there is always a quest, or the level's test.
  void QuestsLeadALoneCaptain() {
    constexpr std::string_view kLaw = "Quests lead a lone captain to level 5";
    double xp = 0;
    for (int32_t level = 1; level < 5; ++level) {
      for (const QuestDefinition& quest : all_.quests) {
        if (quest.requiredLevel != level || quest.isEventQuest || !IsForLoneCaptains(quest)) continue;
        xp += XpOfAskedEnemies(all_, quest);
        for (const QuestReward& reward : quest.rewards)
          if (reward.rewardType == QuestRewardType::QuestXp) xp += static_cast<double>(reward.amount);
        for (const std::string& before : quest.prerequisiteQuestIds)
          Require(IsForLoneCaptains(*all_.quests.Find(before)), kLaw,
                  Format("{0} waits for {1}", quest.questId, before));
      }
      Require(xp >= kRequiredXpPerLevel[level - 1], kLaw,
              Format("after those of level {0} they have {1:N0} XP of {2:N0}", level, xp,
                     kRequiredXpPerLevel[level - 1]));
    }
  }

  static bool AsksForShips(const QuestDefinition& quest) {
    return std::ranges::any_of(quest.goals, [](const QuestGoal& goal) {
      return goal.goalType == QuestGoalType::KillNPC || goal.targetName.starts_with("sink");
    });
  }

  // From level 4 on a hunt takes up to an hour. Captains do something else beside it.
  void AnEveningBeginsWithAReward() {
    for (int32_t level = 4; level <= kMaxLevel; ++level) {
      Require(std::ranges::any_of(all_.quests,
                                  [&](const QuestDefinition& quest) {
                                    return quest.requiredLevel == level && !quest.isEventQuest &&
                                           !quest.isLevelTest && quest.prerequisiteQuestIds.empty() &&
                                           !AsksForShips(quest);
                                  }),
              "An evening begins with a reward",
              Format("level {0} begins with nothing but a hunt for ships", level));
    }
  }

  double PaidBefore(const QuestDefinition& quest, std::string_view item) const {
    double amount = 0;
    for (const std::string& id : quest.prerequisiteQuestIds) {
      const QuestDefinition& before = *all_.quests.Find(id);
      amount += PaidBefore(before, item);
      for (const QuestReward& reward : before.rewards)
        if (reward.rewardId == item) amount += static_cast<double>(reward.amount);
    }
    return amount;
  }

  // Later ones are made of what is left, and of what monsters drop.
  void TheFirstMapOfAKindComesAfterItsPieces() {
    std::set<std::string> asked;
    for (const QuestDefinition& quest : all_.quests) {
      for (const QuestGoal& goal : quest.goals) {
        if (quest.isEventQuest || quest.isLevelTest || !goal.targetName.starts_with("bonusmap") ||
            !asked.insert(goal.targetName).second)
          continue;
        const auto isPaid = [&](const BonusMapDatabase::MapDef& map) {
          return (goal.targetName == "bonusmap_complete" || goal.targetName.ends_with(":" + map.id)) &&
                 PaidBefore(quest, map.pieceItemId) >= map.piecesRequired;
        };
        Require(std::ranges::any_of(all_.bonusMaps->maps, isPaid),
                "The first map of a kind comes after its pieces",
                Format("{0} asks for one that is not paid before", quest.questId));
      }
    }
  }

  // There beginners stop to read and to chat.
  void NobodyOpensFireInSafeWaters() {
    const auto check = [&](std::string_view ship, int32_t firstMap) {
      Require(MapRulesOnline::IsPvpMap(firstMap, 1) || all_.npcs.Find(ship)->detectionRange <= 0,
              "Nobody opens fire in safe waters", Format("{0} does on map {1}", ship, firstMap));
    };
    for (const NpcSpawnEntry& row : *all_.rosters) check(row.npcPrefab, row.mapNumber);
    for (const AdmiralSpawnRule& rule : *all_.admirals) {
      check(rule.admiralPrefab, rule.minMap);
      check(rule.admiralPrefab, rule.timedMap);
    }
    for (const RoamingShipEvent& event : all_.roamingShips) check(event.shipPrefab, event.mapNumberFrom);
    const HalloweenEventDefinition& autumn = *all_.halloween;
    check(autumn.pumpkinPrefab, autumn.pumpkinMapNumberFrom);
    for (const auto& band : autumn.bands) {
      check(band.shipPrefab, band.mapNumberFrom);
      check(band.admiralPrefab, band.mapNumberFrom);
    }
  }

  // With the first cannon already.
  void WhoOpensFireCanBeFiredAt() {
    for (const NpcTemplate& npc : all_.npcs) {
      Require(std::min(npc.attackRange, npc.detectionRange) <= all_.cannons[0].range,
              "Who opens fire can be fired at", Format("{0} does from too far away", npc.npcName));
    }
  }

  // One that names a crew sends strong captains back to the first maps, or beginners where they cannot win.
  void DailyMissionsAreForEverybody() {
    const std::set<std::string_view> everybody = {"hit_npc",      "sink_npc",       "hit_monster",
                                                  "kill_monster", "glitter_pickup", "quest_complete"};
    std::set<std::string_view> keys;
    for (const auto& mission : all_.dailyMissions->pool) {
      const std::string_view key = mission.requirementKey;
      keys.insert(key);
      Require(everybody.contains(key), "Daily missions are the same for everybody",
              Format("{0} cannot be done on every map", mission.id));
    }
    Require(std::ssize(keys) >= all_.dailyMissions->missionsPerDay,
            "Daily missions are the same for everybody", "there are fewer kinds than missions in a day");
    for (const std::string& id : all_.eventQuests->eventQuestPool) {
      for (const QuestGoal& goal : all_.quests.Find(id)->goals)
        Require(goal.goalType == QuestGoalType::CollectGlitter || everybody.contains(goal.targetName) ||
                    goal.targetName == "bonusmap_complete",
                "Quests of the day are the same for everybody",
                Format("{0} cannot be done on every map", id));
    }
  }

  // What a piece of a bonus map brings in pearls once the map is played.
  double PearlsOfPiece(std::string_view itemId) const {
    const int32_t index = all_.bonusMaps->IndexOfPieceItem(itemId);
    if (index < 0) return 0;
    const BonusMapDatabase::MapDef& map = *all_.bonusMaps->Get(index);
    double pearls = 0;
    for (const auto& wave : map.waves) pearls += static_cast<double>(wave.reward.pearls);
    return pearls / map.piecesRequired;
  }

  double PearlsOfChest(const ChestDefinition& chest) const {
    double pearls = 0, weights = 0;
    for (const ChestRewardEntry& row : chest.rewards) {
      const double amount = (row.minAmount + row.maxAmount) / 2.0;
      weights += row.weight;
      if (row.rewardType == ChestRewardType::Pearl) pearls += row.weight * amount;
      if (row.rewardType == ChestRewardType::Item) pearls += row.weight * amount * PearlsOfPiece(row.itemId);
    }
    return pearls / weights;
  }

  // Loot × 2, a trophy × 1.25, a ship × 1.1 and discounts × 0.765 all multiply: above 27 % of the price,
  // buying earns.
  void NoMoneyPump() {
    constexpr double kMost = 0.27;
    constexpr std::string_view kLaw = "No money pump";
    const auto price = [&](std::string_view id) {
      return static_cast<double>(Needed(all_.market, id).price);
    };

    double bestChest = 0;
    for (const ChestDefinition& chest : all_.chests) {
      const double pearls = PearlsOfChest(chest);
      bestChest = std::max(bestChest, pearls);
      Require(pearls <= kMost * price(chest.requiredKeyItemId), kLaw,
              Format("{0} gives back {1:F0} pearls of its key's {2:F0}", chest.chestId, pearls,
                     price(chest.requiredKeyItemId)));
    }

    constexpr int32_t kCost = MojoDataOnline::PearlCostPerUse;
    double pearls = 0, weights = 0;
    for (const MojoRewardEntry& row : all_.mojo->rewards) {
      const double count = (row.minCount + row.maxCount) / 2.0;
      weights += row.weight;
      if (row.rewardType == MojoRewardType::Pearl)
        pearls += row.weight * static_cast<double>(row.minAmount + row.maxAmount) / 2;
      if (row.rewardType != MojoRewardType::Item) continue;
      pearls +=
          row.weight * count * (row.itemAsset == "chest_key" ? bestChest : PearlsOfPiece(row.itemAsset));
    }
    pearls *= all_.mojo->rewardsPerUse / weights;
    Require(pearls <= kMost * kCost, kLaw,
            Format("the cauldron gives back {0:F1} of {1} pearls", pearls, kCost));
  }

  // They never chase, so a longer gun sinks them unharmed, but for the great ones, who answer the longest.
  // It must pay for that with its damage.
  void NpcShipsReachAsFarAsTheGunsOfTheirMap() {
    constexpr std::string_view kLaw = "NPC ships reach as far as the guns of their map";
    for (int32_t map = 1; map <= MapRulesOnline::SeaMapLast; ++map) {
      const float reach = map <= 6 ? 12 : map <= 9 ? 13 : 14;
      const NpcTemplate& crew = MainCrewOf(all_, map);
      Require(crew.attackRange >= reach, kLaw,
              Format("{0} of map {1} must reach {2}", crew.npcName, map, reach));
    }
    const auto perSecond = [&](const CannonDefinition& cannon) {
      return cannon.DamageWith(Needed(all_.ammunition, "iron_shot")) * cannon.hitChancePercent /
             cannon.reloadSeconds;
    };
    for (const CannonDefinition& cannon : all_.cannons) {
      Require(cannon.range <= CombatRange::LongestGuns, kLaw,
              Format("{0} reaches farther than great ships and towers answer", cannon.cannonId));
      const MarketItemDefinition* offer = all_.market.Find(cannon.cannonId);
      if (!offer || cannon.range <= 14) continue;
      for (const CannonDefinition& other : all_.cannons) {
        const MarketItemDefinition* otherOffer = all_.market.Find(other.cannonId);
        // Guns of the same price, give or take a tenth.
        if (!otherOffer || other.range > 14 || other.range < 12 ||
            otherOffer->currencyType != offer->currencyType ||
            std::abs(otherOffer->price - offer->price) * 10 > offer->price ||
            !other.cannonId.starts_with("cannon_")) {
          continue;
        }
        Require(perSecond(cannon) <= 0.65f * perSecond(other), kLaw,
                Format("{0} must have at most 65 % of the damage of {1}", cannon.cannonId, other.cannonId));
      }
    }
  }

  void ControlShellsDoNotChain() {
    const PlayerShipTemplate& ship = *all_.playerShip;
    const float reload = all_.cannons[0].reloadSeconds;
    constexpr float kMostOfTheTime = 0.1f;
    Require(ship.heartbreakerDizzyChance / 100 * ship.heartbreakerDizzyDuration <= kMostOfTheTime * reload &&
                ship.iceFreezeChance / 100 * ship.iceFreezeDuration <= kMostOfTheTime * reload,
            "Control shells do not chain", "a victim would be held for more than a tenth of the fight");
  }

  void NobodyGetsStuck() {
    constexpr std::string_view kLaw = "Nobody gets stuck";
    const MarketItemDefinition* shot = all_.market.Find("hollow_shot");
    Require(shot && shot->currencyType == MarketCurrencyType::Gold && shot->price <= shot->amountPerPurchase,
            kLaw, "hollow_shot must cost no more than 1 gold");
    for (const GlitterMapEntry& place : all_.lootPlaces->glitter) {
      Require(std::ranges::any_of(all_.glitter.Find(place.normalDefinition)->lootTable,
                                  [](const GlitterLootEntry& row) { return row.itemId == "hollow_shot"; }),
              kLaw, Format("{0} must give hollow_shot", place.normalDefinition));
    }
  }

  // 0 when gold or pearls buy none.
  double GoldPriceOf(std::string_view id) const {
    for (const auto* market : {&all_.market, &all_.blackMarket}) {
      const MarketItemDefinition* offer = market->Find(id);
      if (!offer || offer->currencyType == MarketCurrencyType::Coin) continue;
      return static_cast<double>(offer->price) / offer->amountPerPurchase *
             (offer->currencyType == MarketCurrencyType::Pearl ? kGoldPerPearl : 1);
    }
    for (const WorkshopRecipe& recipe : all_.workshop) {
      if (recipe.outputCannon != id) continue;
      return (static_cast<double>(recipe.gold) + recipe.inputCount * GoldPriceOf(recipe.inputCannon)) /
             recipe.outputCount;
    }
    return 0;
  }

  // Whether gold or pearls buy a ship that is at least as good.
  bool HasEqualShip(const ShipSkinDefinition& skin) const {
    return std::ranges::any_of(all_.skins, [&](const ShipSkinDefinition& other) {
      return GoldPriceOf("ship_skin_" + std::to_string(other.skinId)) > 0 && other.bonusHp >= skin.bonusHp &&
             other.bonusNpcDamagePercent >= skin.bonusNpcDamagePercent &&
             other.bonusPlayerDamagePercent >= skin.bonusPlayerDamagePercent &&
             other.bonusDamageReductionPercent >= skin.bonusDamageReductionPercent &&
             other.bonusChestRewardPercent >= skin.bonusChestRewardPercent &&
             other.bonusBpPercent >= skin.bonusBpPercent;
    });
  }

  void CoinsBuyTimeNeverStrengthAlone() {
    constexpr std::string_view kLaw = "Coins buy time, never strength alone";
    constexpr double kMostHours = 10;
    const double hourly = career_.Level(12).Gold() + career_.Level(12).pearls * kGoldPerPearl;
    for (const MarketItemDefinition& offer : all_.vipMarket) {
      if (offer.currencyType != MarketCurrencyType::Coin || all_.premiums.Has(offer.itemId)) continue;
      if (const StarterPackDefinition* pack = all_.starterPacks.Find(offer.itemId)) {
        for (const StarterPackExtraReward& reward : pack->extraRewards) {
          Require(GoldPriceOf(reward.itemId) > 0, kLaw,
                  Format("{0} has {1}, which neither gold nor pearls buy", pack->packId, reward.itemId));
        }
        continue;
      }
      const double price = GoldPriceOf(offer.itemId);
      const auto goods = Goods::ByForm(offer.itemId);
      const ShipSkinDefinition* skin = goods ? all_.skins.Find(goods->SkinId()) : nullptr;
      Require(price > 0 || (skin && HasEqualShip(*skin)), kLaw,
              offer.itemId + " has no price in gold or pearls");
      Require(price <= kMostHours * hourly, kLaw,
              Format("{0} takes {1:F1} hours of play, allowed are {2:F0}", offer.itemId, price / hourly,
                     kMostHours));
    }
  }

  // When no row's chance comes up, one is drawn by weight all the same.
  void MonsterItemsBeginWithACheapRow() {
    constexpr double kCheap = 100;
    for (const MonsterTemplate& monster : all_.monsters) {
      if (monster.itemRewards.empty()) continue;
      const MonsterItemReward& first = monster.itemRewards[0];
      Require(first.chance >= 1 && first.maxAmount * GoldPriceOf(first.itemId) <= kCheap,
              "A monster's items begin with a cheap row of chance 1", monster.monsterName);
    }
  }

  // A gun soon, and a deck in the same evening. On the last level, too, gold must buy something.
  void ThereIsAlwaysAGoal() {
    for (int32_t level = 1; level <= kMaxLevel; ++level) {
      const LevelPlay& play = career_.Level(level);
      Require(play.nextGunMinutes > 0 && play.nextGunMinutes <= 15 && play.nextDeckHours <= 3,
              "There is always a goal",
              Format("at level {0} the next gun takes {1:F0} minutes and the next deck {2:F1} hours", level,
                     play.nextGunMinutes, play.nextDeckHours));
    }
  }

  void AnEveningIsNotSpentOnRepairs() {
    constexpr double kMost = 0.15;
    for (int32_t level = 1; level <= kMaxLevel; ++level) {
      const double repairs = career_.Level(level).repairs;
      Require(repairs < kMost, "An evening is not spent on repairs",
              Format("at level {0} they take {1:F0} % of the time", level, repairs * 100));
    }
  }

  void WhoPaysARepairmanSeesIt() {
    const PlayerShipTemplate& ship = *all_.playerShip;
    Require(ship.johnHealPerTick >= 2 * ship.healPerTick, "Who pays a repairman sees it",
            Format("johnHealPerTick in ships/player.json is {0}, and must be at least twice the crew's {1}",
                   ship.johnHealPerTick, ship.healPerTick));
  }

  void NobodyMustTakePartInEvents() {
    constexpr double kMost = 1.3;
    const NpcTemplate& best = MainCrewOf(all_, 12);
    for (const NpcTemplate& npc : all_.npcs) {
      const auto tooMuch = [&](auto reward) {
        return static_cast<double>(npc.*reward) / npc.maxHp >
               kMost * static_cast<double>(best.*reward) / best.maxHp;
      };
      // The Kraken comes on a few days of the year, and hundreds share it.
      const bool pays = tooMuch(&NpcTemplate::rewardGold) || tooMuch(&NpcTemplate::rewardPearl) ||
                        tooMuch(&NpcTemplate::rewardXp);
      Require(!pays || npc.hasKrakenAttack, "Nobody must take part in events",
              Format("{0} pays more than 1.3 times what ordinary ships pay", npc.npcName));
    }
  }

  // The scripted scenarios have a purse of this size, and wait for a day with these missions.
  void ScriptedCaptainsCanPlay() {
    constexpr std::string_view kLaw = "Scripted captains can play";
    constexpr TrophySlotCost kPurse = {2'000'000, 520'000, 2'000};
    TrophySlotCost bill;
    const auto pay = [&](const TrophySlotCost* cost) {
      if (!cost) return;
      bill.goldCost += cost->goldCost;
      bill.pearlCost += cost->pearlCost;
      bill.coinCost += cost->coinCost;
    };
    const TrophyShelfDefinition &hunter = Needed(all_.trophyShelves, "shelf_1"),
                                &captain = Needed(all_.trophyShelves, "shelf_2");
    pay(hunter.GetNextLevelCost(0, 0));
    pay(captain.GetNextLevelCost(0, 0));
    pay(captain.GetNextLevelCost(1, 0));
    pay(captain.GetNextLevelCost(0, 1));
    const auto& levels = Needed(all_.trophies, "t_renegade_colours").levels;
    bill.pearlCost += Needed(levels.size() > 1 ? &levels[1] : nullptr, all_.trophies.File(),
                             "a second level of t_renegade_colours")
                          .pearlCost;
    Require(bill.goldCost <= kPurse.goldCost && bill.pearlCost <= kPurse.pearlCost &&
                bill.coinCost <= kPurse.coinCost,
            kLaw, "their trophies cost more than they have");

    bool found = false;
    for (int day = 1; day <= 31 && !found; ++day) {
      std::set<std::string_view> keys;
      for (const auto* mission : all_.dailyMissions->PickForDay(Format("2027-01-{0:D2}", day)))
        keys.insert(mission->requirementKey);
      found = keys.contains("hit_npc") && keys.contains("sink_npc") && keys.contains("kill_monster");
    }
    Require(found, kLaw, "no day of a month asks to hit and sink NPC ships and to kill monsters");
  }

  const Catalogues& all_;
  const Career& career_;
  std::vector<std::string> breaches_;
};

}  // namespace

std::vector<std::string> BrokenLaws(const Catalogues& catalogues, const Career& career) {
  return Court(catalogues, career).Judge();
}
