#include "Career.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <vector>

#include "game/combat/CannonSalvoAccuracy.h"
#include "game/combat/VolleyReload.h"

namespace {

// How people play, measured against nobody yet: what the tables were balanced for.
constexpr double kFightingShare = 0.7;      // of the time goes to the map's main crew
constexpr double kSecondsToNextShip = 8.5;  // of sailing
constexpr double kShipsShooting = 1.7;      // a crew sails close together
constexpr double kHoursAtTheTop = 10;       // level 12 has no end; its figures are those of the first hours

constexpr float kGunnerSupport = 1.05f;
constexpr int32_t kFirstDeckLevel = 4;  // one gold deck in each level from here on

class Captain {
 public:
  explicit Captain(const Catalogues& catalogues) : all_(catalogues), ship_(*catalogues.playerShip) {
    guns_["cannon_30"] = 20;
  }

  LevelPlay PlayLevel(int32_t level, double startHours);

 private:
  struct Purchase {
    int64_t price = 0;
    double gain = 0;  // of volley damage
    std::function<void()> take;
  };
  struct Fight {
    int32_t volleys = 0;
    double seconds = 0, hpLost = 0, cycleSeconds = 0, shotCost = 0;
  };

  double DamageOf(const CannonDefinition& cannon) const {
    return cannon.DamageWith(*ammo_) * cannon.hitChancePercent / 100.0 * MeanLuck() *
           (gunnerSupport_ ? kGunnerSupport : 1);
  }
  // The roll of each volley and its critical hits, on average.
  double MeanLuck() const {
    return (1 + ship_.damageVarianceMinRatio) / 2 * (1 + ship_.critChance * (ship_.critMultiplier - 1));
  }
  double VolleyDamage() const {
    CannonSalvoAccuracy volley;
    for (const auto& [id, count] : guns_) {
      const CannonDefinition& cannon = *all_.cannons.Find(id);
      volley.Add(cannon.DamageWith(*ammo_), count, cannon.hitChancePercent);
    }
    return volley.RawDamage() * volley.HitPercent() / 100 * MeanLuck() *
           (gunnerSupport_ ? kGunnerSupport : 1);
  }
  int32_t Guns() const {
    int32_t sum = 0;
    for (const auto& [id, count] : guns_) sum += count;
    return sum;
  }
  int32_t Places() const {
    int32_t places = ship_.maxEquippedCannons;
    for (int32_t deck = 0; deck < decks_; ++deck) places += all_.decks[deck].bonusCannons;
    return places;
  }
  int32_t MaxHp() const {
    int32_t hp = ship_.maxHp;
    for (int32_t deck = 0; deck < decks_; ++deck) hp += all_.decks[deck].bonusHp;
    return hp;
  }

  Fight FightWith(const NpcTemplate& crew) const;
  Purchase BestPurchase(int32_t level);
  Purchase BestGun();

  const Catalogues& all_;
  const PlayerShipTemplate& ship_;
  std::map<std::string, int32_t> guns_;
  const AmmoDefinition* ammo_ = nullptr;
  int32_t decks_ = 0;
  bool gunnerSupport_ = false;
  double gold_ = 0, xp_ = 0;
};

const MarketItemDefinition* GoldOffer(const Catalogues& all, std::string_view id) {
  const MarketItemDefinition* offer = all.market.Find(id);
  return offer && offer->currencyType == MarketCurrencyType::Gold ? offer : nullptr;
}

Captain::Fight Captain::FightWith(const NpcTemplate& crew) const {
  std::vector<CannonGroup> groups;
  for (const auto& [id, count] : guns_) groups.emplace_back(all_.cannons.Find(id), count);

  Fight fight;
  fight.volleys = static_cast<int32_t>(std::ceil(crew.maxHp / VolleyDamage()));
  fight.seconds = (fight.volleys - 1) * VolleyReload(groups, ammo_, 0) + ship_.projectileFlyDuration;
  fight.hpLost = fight.seconds / crew.attackCooldown * kShipsShooting * (crew.minDamage + crew.maxDamage) / 2;
  const double repairing = fight.hpLost / ship_.healPerTick * ship_.tickSeconds;
  fight.cycleSeconds = fight.seconds + repairing + kSecondsToNextShip;
  const MarketItemDefinition* shot = GoldOffer(all_, ammo_->ammoId);
  fight.shotCost = static_cast<double>(fight.volleys) * Guns() * shot->price / shot->amountPerPurchase;
  return fight;
}

// The gun that adds the most damage for its gold. The road only: the others are a matter of taste.
Captain::Purchase Captain::BestGun() {
  const bool hasRoom = Guns() < Places();
  const auto weakest = std::ranges::min_element(
      guns_, {}, [&](const auto& gun) { return DamageOf(*all_.cannons.Find(gun.first)); });
  const double replaced = hasRoom ? 0 : DamageOf(*all_.cannons.Find(weakest->first));

  Purchase best;
  for (const CannonDefinition& cannon : all_.cannons) {
    const MarketItemDefinition* offer = GoldOffer(all_, cannon.cannonId);
    const double gain = DamageOf(cannon) - replaced;
    if (!offer || !cannon.cannonId.starts_with("cannon_") || gain <= 0) continue;
    if (best.price > 0 && gain / offer->price <= best.gain / best.price) continue;
    best = {offer->price, gain, [this, &cannon, hasRoom, weakestId = weakest->first] {
              if (!hasRoom && --guns_[weakestId] == 0) guns_.erase(weakestId);
              ++guns_[cannon.cannonId];
            }};
  }
  return best;
}

Captain::Purchase Captain::BestPurchase(int32_t level) {
  if (decks_ < 8 && decks_ < level - kFirstDeckLevel + 1) {
    const std::string deck = "gold_deck_" + std::to_string(decks_ + 1);
    return {GoldOffer(all_, deck)->price, 1, [this] { ++decks_; }};
  }
  Purchase best = BestGun();
  const double support = VolleyDamage() * (kGunnerSupport - 1);
  const int64_t price = GoldOffer(all_, "gunner_support")->price;
  if (!gunnerSupport_ && (best.price == 0 || support / price > best.gain / best.price)) {
    best = {price, support, [this] { gunnerSupport_ = true; }};
  }
  return best;
}

LevelPlay Captain::PlayLevel(int32_t level, double startHours) {
  LevelPlay play;
  play.reachedAfterHours = startHours;
  play.crew = &MainCrewOf(all_, level);
  const NpcTemplate& crew = *play.crew;

  double questGold = 0, questXp = 0, xpOnTheWay = 0;
  for (const QuestDefinition& quest : all_.quests) {
    if (quest.requiredLevel != level || quest.isEventQuest) continue;
    xpOnTheWay += XpOfAskedEnemies(all_, quest);
    for (const QuestReward& reward : quest.rewards) {
      if (reward.rewardType == QuestRewardType::Gold) questGold += static_cast<double>(reward.amount);
      if (reward.rewardType == QuestRewardType::QuestXp) questXp += static_cast<double>(reward.amount);
    }
  }
  const bool isTop = level == kMaxLevel;
  // Quests are done on the way: they pay in step with the experience that the ships bring.
  const double xpFromShips = std::max(xpOnTheWay, kRequiredXpPerLevel[level - 1] - xp_ - questXp);
  if (isTop) questGold = 0;

  double seconds = 0, shipGold = 0, shipPearls = 0, shipXp = 0, paidQuests = 0;
  Purchase wish;
  // Hollow shot earns beginners the most; later iron shot earns as much, and a fifth more experience.
  ammo_ = all_.ammunition.Find(level < 5 ? "hollow_shot" : "iron_shot");
  play.shipHp = MaxHp();
  const Purchase gun = BestGun();
  for (int end = 0; end < 2; ++end) {
    while (end == 1 && (isTop ? seconds < kHoursAtTheTop * 3600 : shipXp < xpFromShips)) {
      const Fight fight = FightWith(crew);
      play.hpLost = std::max(play.hpLost, fight.hpLost);
      seconds += fight.cycleSeconds / kFightingShare;
      const double net = static_cast<double>(crew.rewardGold) - fight.shotCost;
      shipGold += net;
      shipPearls += static_cast<double>(crew.rewardPearl);
      shipXp += crew.rewardXp +
                fight.volleys * std::nearbyint(ammo_->experienceMultiplier * static_cast<float>(Guns()));
      const double quests = questGold * std::min(1.0, shipXp / xpFromShips);
      gold_ += net + quests - paidQuests;
      paidQuests = quests;

      if (wish.price == 0) wish = BestPurchase(level);
      while (wish.price > 0 && gold_ >= static_cast<double>(wish.price)) {
        gold_ -= static_cast<double>(wish.price);
        wish.take();
        wish = BestPurchase(level);
      }
    }
    const Fight fight = FightWith(crew);
    play.guns[end] = Guns();
    play.volleyDamage[end] = VolleyDamage();
    play.volleys[end] = fight.volleys;
    play.fightSeconds[end] = fight.seconds;
  }

  play.hours = seconds / 3600;
  play.ammoId = ammo_->ammoId;
  play.goldFromShips = shipGold / play.hours;
  play.goldFromQuests = paidQuests / play.hours;
  play.pearls = shipPearls / play.hours;
  play.xp = shipXp / play.hours;
  play.nextGunMinutes = static_cast<double>(gun.price) / play.Gold() * 60;
  if (level >= kFirstDeckLevel && !isTop) {
    const std::string deck = "gold_deck_" + std::to_string(level - kFirstDeckLevel + 1);
    play.nextDeckHours = static_cast<double>(GoldOffer(all_, deck)->price) / play.Gold();
  }
  xp_ += shipXp + questXp;
  return play;
}

}  // namespace

const NpcTemplate& MainCrewOf(const Catalogues& catalogues, int32_t mapNumber) {
  const NpcSpawnEntry* largest = nullptr;
  for (const NpcSpawnEntry& row : *catalogues.rosters) {
    if (row.mapNumber == mapNumber && (!largest || row.count > largest->count)) largest = &row;
  }
  return *catalogues.npcs.Find(largest->npcPrefab);
}

double XpOfAskedEnemies(const Catalogues& catalogues, const QuestDefinition& quest) {
  double xp = 0;
  for (const QuestGoal& goal : quest.goals) {
    if (goal.goalType == QuestGoalType::KillMonster)
      xp += goal.requiredCount * catalogues.monsters.Find(goal.targetName)->rewardXp;
    if (goal.goalType != QuestGoalType::KillNPC) continue;
    const auto npc = std::ranges::find(catalogues.npcs, goal.targetName, &NpcTemplate::npcName);
    xp += goal.requiredCount * npc->rewardXp;
  }
  return xp;
}

Career PlayCareer(const Catalogues& catalogues) {
  Career career;
  Captain captain(catalogues);
  double hours = 0;
  for (int32_t level = 1; level <= kMaxLevel; ++level) {
    career.levels[level - 1] = captain.PlayLevel(level, hours);
    hours += career.levels[level - 1].hours;
  }
  return career;
}

double BonusMapMinutes(const Catalogues& catalogues, const Career& career,
                       const BonusMapDatabase::MapDef& map, int32_t level) {
  constexpr double kReload = 7, kNextTarget = 1;  // they come to the captain
  double seconds = catalogues.bonusMaps->firstWaveDelay;
  for (const auto& wave : map.waves) {
    for (const auto& npc : wave.npcs) {
      const double volleys =
          std::ceil(catalogues.npcs.Find(npc.npcPrefab)->maxHp / career.Level(level).volleyDamage[0]);
      seconds += npc.count * (volleys * kReload + kNextTarget);
    }
    seconds += catalogues.bonusMaps->betweenWavesDelay;
  }
  return seconds / 60;
}
