#include "Career.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <vector>

#include "game/combat/CannonSalvoAccuracy.h"
#include "game/combat/VolleyReload.h"

namespace {

// How people play: what bots take who do it all in the real game (tests/newcomer).
constexpr double kSecondsToNextShip = 8.5, kSecondsToNextMonster = 10,
                 kSecondsToNextGlitter = 5;  // of sailing
constexpr double kSecondsToAPlace = 60;      // on another map
constexpr double kBonusMapMinutes = 15;
constexpr double kPause = 1.1;  // they read, shop, and look around
// Wild crews fire at whoever comes near: each of them on the map shoots for this part of a fight with another
// ship. From a wild crew one sails away before each repair.
constexpr double kWildShipShoots = 0.14, kSecondsOfFlight = 8;
constexpr double kHoursAtTheTop = 10;  // level 12 has no end; its figures are those of the first hours

constexpr float kGunnerSupport = 1.05f;
constexpr int32_t kFirstDeckLevel = 4;  // one gold deck in each level from here on

// What a crew's guns do in a second.
double Fire(const NpcTemplate& crew) {
  return (crew.minDamage + crew.maxDamage) / 2.0 / crew.attackCooldown;
}

// What all wild crews of a map add to that of the one which a captain fights.
double WildFireOn(const Catalogues& all, int32_t mapNumber) {
  double fire = 0;
  for (const NpcSpawnEntry& row : *all.rosters) {
    const NpcTemplate& crew = *all.npcs.Find(row.npcPrefab);
    const bool isHere = row.mapNumber == mapNumber && row.mapLayer == 1;
    if (isHere && crew.detectionRange > 0) fire += kWildShipShoots * row.count * Fire(crew);
  }
  return fire;
}

class Captain {
 public:
  explicit Captain(const Catalogues& catalogues) : all_(catalogues), ship_(*catalogues.playerShip) {
    guns_["cannon_30"] = 20;
    for (const QuestReward& gift : catalogues.loginBonus->days.at(0).rewards)
      if (gift.rewardType == QuestRewardType::Gold) gold_ += static_cast<double>(gift.amount);
    for (const QuestDefinition& quest : catalogues.quests) {
      if (!quest.isEventQuest && !quest.isLevelTest) quests_.push_back(&quest);
    }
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
  void Sink(const NpcTemplate& crew);
  void Hunt(const MonsterTemplate& monster);
  void Do(const QuestGoal& goal);
  void Complete(const QuestDefinition& quest);
  void Shop();
  Purchase BestPurchase();
  Purchase BestGun();

  const Catalogues& all_;
  const PlayerShipTemplate& ship_;
  std::map<std::string, int32_t> guns_;
  std::set<std::string> questsDone_;
  const AmmoDefinition* ammo_ = nullptr;
  int32_t decks_ = 0;
  bool gunnerSupport_ = false;
  double gold_ = 0, xp_ = 0;

  std::vector<const QuestDefinition*> quests_;  // those to come
  int32_t level_ = 1;
  Purchase wish_;
  double seconds_ = 0;  // of this level, as all in `play_`
  LevelPlay play_;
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
  const bool isWild = crew.detectionRange > 0;
  fight.hpLost = fight.seconds * (Fire(crew) + WildFireOn(all_, level_));
  const double repairing = fight.hpLost / ship_.healPerTick * ship_.tickSeconds;
  fight.cycleSeconds = fight.seconds + repairing + kSecondsToNextShip + (isWild ? kSecondsOfFlight : 0);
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

Captain::Purchase Captain::BestPurchase() {
  if (decks_ < 8 && decks_ < level_ - kFirstDeckLevel + 1) {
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

void Captain::Shop() {
  if (wish_.price == 0) wish_ = BestPurchase();
  while (wish_.price > 0 && gold_ >= static_cast<double>(wish_.price)) {
    gold_ -= static_cast<double>(wish_.price);
    wish_.take();
    wish_ = BestPurchase();
  }
}

void Captain::Sink(const NpcTemplate& crew) {
  const Fight fight = FightWith(crew);
  const double gold = static_cast<double>(crew.rewardGold) - fight.shotCost;
  const double xp = crew.rewardXp +
                    fight.volleys * std::nearbyint(ammo_->experienceMultiplier * static_cast<float>(Guns()));
  seconds_ += fight.cycleSeconds;
  play_.hpLost = std::max(play_.hpLost, fight.hpLost);
  play_.hullLost += fight.hpLost;
  play_.goldFromShips += gold;
  play_.pearls += static_cast<double>(crew.rewardPearl);
  play_.xp += xp;
  gold_ += gold;
  xp_ += xp;
  Shop();
}

void Captain::Hunt(const MonsterTemplate& monster) {
  constexpr std::array kByLevel = {"hunting_harpoon", "corsairharpoon", "barbed_harpoon",
                                   "leviathan_harpoon"};
  const HarpoonDefinition& harpoon =
      *all_.harpoons.Find(kByLevel[static_cast<size_t>(std::min(level_ / 3, 3))]);
  const MarketItemDefinition& offer = *GoldOffer(all_, harpoon.harpoonId);
  const double throws = std::ceil(static_cast<double>(monster.maxHp) / harpoon.damage);
  const double gold = static_cast<double>(monster.rewardGold) -
                      throws * static_cast<double>(offer.price) / offer.amountPerPurchase;
  seconds_ += throws * harpoon.cooldownSeconds + kSecondsToNextMonster;
  play_.goldFromShips += gold;
  play_.pearls += static_cast<double>(monster.rewardPearl);
  play_.xp += monster.rewardXp;
  gold_ += gold;
  xp_ += monster.rewardXp;
  Shop();
}

void Captain::Do(const QuestGoal& goal) {
  const std::string_view target = goal.targetName;
  const NpcTemplate& crew = MainCrewOf(all_, level_);
  const MonsterTemplate& monster = MainMonsterOf(all_, level_);
  const auto repeat = [](double times, const auto& deed) {
    for (double done = 0; done < times; ++done) deed();
  };
  const double count = goal.requiredCount;
  const auto sink = [&] { Sink(crew); };
  const auto hunt = [&] { Hunt(monster); };
  if (goal.goalType == QuestGoalType::KillNPC)
    return repeat(count, [&] { Sink(*std::ranges::find(all_.npcs, target, &NpcTemplate::npcName)); });
  if (goal.goalType == QuestGoalType::KillMonster)
    return repeat(count, [&] { Hunt(*all_.monsters.Find(goal.targetName)); });
  if (target == "sink_npc") return repeat(count, sink);
  if (target == "damage_npc") return repeat(count / crew.maxHp, sink);
  if (target == "kill_monster") return repeat(count, hunt);
  if (target == "damage_monster") return repeat(count / monster.maxHp, hunt);
  if (goal.goalType == QuestGoalType::CollectGlitter)
    seconds_ += count * kSecondsToNextGlitter;
  else
    seconds_ += target.starts_with("bonusmap") ? kBonusMapMinutes * 60 : kSecondsToAPlace;
}

void Captain::Complete(const QuestDefinition& quest) {
  questsDone_.insert(quest.questId);
  for (const QuestGoal& goal : quest.goals) Do(goal);
  for (const QuestReward& reward : quest.rewards) {
    const auto amount = static_cast<double>(reward.amount);
    if (reward.rewardType == QuestRewardType::QuestXp) xp_ += amount;
    if (reward.rewardType != QuestRewardType::Gold) continue;
    play_.goldFromQuests += amount;
    gold_ += amount;
  }
  Shop();
}

LevelPlay Captain::PlayLevel(int32_t level, double startHours) {
  level_ = level;
  seconds_ = 0;
  play_ = {.start = {guns_, questsDone_, decks_, gold_, xp_},
           .reachedAfterHours = startHours,
           .crew = &MainCrewOf(all_, level)};
  // Hollow shot earns beginners the most; later iron shot earns as much, and a fifth more experience.
  ammo_ = all_.ammunition.Find(level < 5 ? "hollow_shot" : "iron_shot");
  play_.ammoId = ammo_->ammoId;
  play_.shipHp = MaxHp();
  const Purchase gun = BestGun();
  const auto look = [this](int end) {
    const Fight fight = FightWith(*play_.crew);
    play_.guns[end] = Guns();
    play_.volleyDamage[end] = VolleyDamage();
    play_.volleys[end] = fight.volleys;
    play_.fightSeconds[end] = fight.seconds;
  };

  look(0);
  const bool isTop = level == kMaxLevel;
  const auto isReady = [&] {
    return isTop ? seconds_ >= kHoursAtTheTop * 3600 : xp_ >= kRequiredXpPerLevel[level - 1];
  };
  while (!isReady()) {
    const auto next = std::ranges::find_if(quests_, [&](const QuestDefinition* quest) {
      return quest->requiredLevel <= level && !quest->goals[0].targetName.starts_with("sink:Admiral");
    });
    if (isTop || next == quests_.end()) {
      Sink(*play_.crew);
      continue;
    }
    const QuestDefinition& quest = **next;
    quests_.erase(next);
    Complete(quest);
  }
  const auto isTest = [level](const QuestDefinition& quest) {
    return quest.isLevelTest && quest.requiredLevel == level;
  };
  if (!isTop) Complete(*std::ranges::find_if(all_.quests, isTest));
  look(1);

  play_.hours = seconds_ * kPause / 3600;
  play_.repairs = play_.hullLost / ship_.healPerTick * ship_.tickSeconds / 3600 / play_.hours;
  for (double* sum : {&play_.goldFromShips, &play_.goldFromQuests, &play_.pearls, &play_.xp})
    *sum /= play_.hours;
  play_.nextGunMinutes = static_cast<double>(gun.price) / play_.Gold() * 60;
  if (level >= kFirstDeckLevel && !isTop) {
    const std::string deck = "gold_deck_" + std::to_string(level - kFirstDeckLevel + 1);
    play_.nextDeckHours = static_cast<double>(GoldOffer(all_, deck)->price) / play_.Gold();
  }
  return play_;
}

}  // namespace

const NpcTemplate& MainCrewOf(const Catalogues& catalogues, int32_t mapNumber) {
  const NpcSpawnEntry* largest = nullptr;
  for (const NpcSpawnEntry& row : *catalogues.rosters) {
    if (row.mapNumber == mapNumber && (!largest || row.count > largest->count)) largest = &row;
  }
  return *catalogues.npcs.Find(largest->npcPrefab);
}

const MonsterTemplate& MainMonsterOf(const Catalogues& catalogues, int32_t mapNumber) {
  const MonsterMapEntry* largest = nullptr;
  for (const MonsterMapEntry& row : *catalogues.monsterPlaces) {
    if (row.mapNumber == mapNumber && (!largest || row.count > largest->count)) largest = &row;
  }
  return *catalogues.monsters.Find(largest->monsterPrefab);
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
