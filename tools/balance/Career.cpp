#include "Career.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <vector>

#include "game/combat/CannonSalvoAccuracy.h"
#include "game/combat/VolleyReload.h"
#include "game/loadtest/CaptainsChoice.h"

namespace {

// How people play: what bots take who do it all in the real game (tests/newcomer).
constexpr double kSecondsToNextShip = 7, kSecondsToNextMonster = 10,
                 kSecondsToNextGlitter = 5;  // of sailing
constexpr double kSecondsToAPlace = 60;      // on another map
constexpr double kPause = 1.06;              // they read, shop, and look around
// Wild crews fire at whoever comes near, each for such a part of the time; less those of the main crew, who
// are hunted themselves.
constexpr double kWildShipFires = 0.12, kHuntedShipFires = 0.055;
// A repair gives back half of the hull. Before it one sails away from wild crews.
constexpr double kPartOfARepair = 0.5, kSecondsOfFlight = 8;
constexpr double kHoursAtTheTop = 10;  // level 12 has no end; its figures are those of the first hours

constexpr float kGunnerSupport = 1.05f;

// What a crew's guns do in a second.
double Fire(const NpcTemplate& crew) {
  return (crew.minDamage + crew.maxDamage) / 2.0 / crew.attackCooldown;
}

// What the wild crews of a map do to a captain in a second, beside the ship that he fights.
double StrayFire(const Catalogues& all, int32_t mapNumber) {
  double fire = 0;
  for (const NpcSpawnEntry& row : *all.rosters) {
    const NpcTemplate& crew = *all.npcs.Find(row.npcPrefab);
    if (row.mapNumber != mapNumber || row.mapLayer != 1 || crew.detectionRange <= 0) continue;
    const bool isMain = &crew == &MainCrewOf(all, mapNumber);
    fire += row.count * Fire(crew) * (isMain ? kHuntedShipFires : kWildShipFires);
  }
  return fire;
}

bool Drops(const MonsterTemplate& monster, std::string_view itemId) {
  return std::ranges::any_of(monster.itemRewards, [itemId](const MonsterItemReward& reward) {
    return reward.itemId == itemId && reward.chance > 0;
  });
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
    double seconds = 0, hpLost = 0, shotCost = 0;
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
           (gunnerSupport_ ? kGunnerSupport : 1) * (1 + Castles(CastleStat::DamagePercent) / 100);
  }
  float Reload() const {
    std::vector<CannonGroup> groups;
    for (const auto& [id, count] : guns_) groups.emplace_back(all_.cannons.Find(id), count);
    return VolleyReload(groups, ammo_, Castles(CastleStat::CannonReloadSeconds));
  }
  const CastleDatabase::Skill& CastleSkill(int32_t which) const {
    const auto& skills = all_.castles->skills;
    const std::string_view id = CaptainsChoice::kCastleSkills[which];
    const auto skill = std::ranges::find(skills, id, &CastleDatabase::Skill::id);
    return Needed(skill == skills.end() ? nullptr : &*skill, all_.castles.file, id);
  }
  // What they add, each skill at its first level.
  float Castles(CastleStat stat) const {
    float sum = 0;
    for (int32_t i = 0; i < castleSkills_; ++i)
      if (CastleSkill(i).stat == stat) sum += CastleSkill(i).values[0];
    return sum;
  }
  int32_t Guns() const {
    int32_t sum = 0;
    for (const auto& [id, count] : guns_) sum += count;
    return sum;
  }
  int32_t Places() const {
    int32_t places = ship_.maxEquippedCannons + static_cast<int32_t>(Castles(CastleStat::WeaponSlotsFlat));
    for (int32_t deck = 0; deck < decks_; ++deck) places += all_.decks[deck].bonusCannons;
    return places;
  }
  int32_t MaxHp() const {
    int32_t hp = ship_.maxHp + static_cast<int32_t>(Castles(CastleStat::MaxHpFlat));
    for (int32_t deck = 0; deck < decks_; ++deck) hp += all_.decks[deck].bonusHp;
    return shipSkin_ > 0 ? hp + all_.skins.Find(shipSkin_)->bonusHp : hp;
  }

  double VolleyCost() const {
    const MarketItemDefinition& shot = Needed(all_.market, ammo_->ammoId);
    return static_cast<double>(Guns()) * static_cast<double>(shot.price) / shot.amountPerPurchase;
  }
  double VolleyXp() const { return std::nearbyint(ammo_->experienceMultiplier * static_cast<float>(Guns())); }
  Fight FightWith(const NpcTemplate& crew) const;
  void Earn(double gold, double pearls, double xp);
  void Mend(double hpLost);
  void Sink(const NpcTemplate& crew);
  void Hunt(const MonsterTemplate& monster);
  const BonusMapDatabase::MapDef& MapFor(std::string_view asked);
  void Play(const BonusMapDatabase::MapDef& map);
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
  int32_t decks_ = 0, shipSkin_ = 0, castleSkills_ = 0;
  bool gunnerSupport_ = false;
  double gold_ = 0, pearls_ = 0, castlePearls_ = 0, xp_ = 0;
  std::map<std::string, double> items_;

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
const MarketItemDefinition& NeededOffer(const Catalogues& all, std::string_view id) {
  return Needed(GoldOffer(all, id), all.market.File(),
                Format("{0} for gold; \"outOfStock\": true takes it off sale all the same", id));
}

Captain::Fight Captain::FightWith(const NpcTemplate& crew) const {
  Fight fight;
  fight.volleys = static_cast<int32_t>(std::ceil(crew.maxHp / VolleyDamage()));
  fight.seconds = (fight.volleys - 1) * Reload() + ship_.projectileFlyDuration;
  fight.hpLost = fight.seconds * Fire(crew) + (fight.seconds + kSecondsToNextShip) * StrayFire(all_, level_);
  fight.shotCost = fight.volleys * VolleyCost();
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
  if (decks_ < 8 && decks_ < level_ - CaptainsChoice::kFirstDeckLevel + 1) {
    const std::string deck = "gold_deck_" + std::to_string(decks_ + 1);
    return {NeededOffer(all_, deck).price, 1, [this] { ++decks_; }};
  }
  const int32_t skin = CaptainsChoice::ShipSkin(level_);
  const MarketItemDefinition* ship = GoldOffer(all_, "ship_skin_" + std::to_string(skin));
  if (ship && skin != shipSkin_) return {ship->price, 1, [this, skin] { shipSkin_ = skin; }};
  Purchase best = BestGun();
  const double support = VolleyDamage() * (kGunnerSupport - 1);
  const int64_t price = NeededOffer(all_, "gunner_support").price;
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
  while (castleSkills_ < std::ssize(CaptainsChoice::kCastleSkills)) {
    const double price = static_cast<double>(
        all_.castles->slotCosts[0] + CastleSkill(castleSkills_).costs[0] + all_.castles->activationCost);
    if (pearls_ < price) break;
    pearls_ -= price;
    castlePearls_ += price;
    ++castleSkills_;
  }
}

void Captain::Sink(const NpcTemplate& crew) {
  const Fight fight = FightWith(crew);
  const double gold = static_cast<double>(crew.rewardGold) - fight.shotCost;
  seconds_ += fight.seconds + kSecondsToNextShip;
  play_.hpLost = std::max(play_.hpLost, fight.hpLost);
  Mend(fight.hpLost);
  Earn(gold, static_cast<double>(crew.rewardPearl), crew.rewardXp + fight.volleys * VolleyXp());
}

void Captain::Mend(double hpLost) {
  play_.hullLost += hpLost;
  seconds_ +=
      hpLost / ship_.healPerTick * ship_.tickSeconds + hpLost / (MaxHp() * kPartOfARepair) * kSecondsOfFlight;
}

void Captain::Earn(double gold, double pearls, double xp) {
  play_.goldFromShips += gold;
  play_.pearls += pearls;
  play_.xp += xp;
  gold_ += gold;
  pearls_ += pearls;
  xp_ += xp;
  Shop();
}

void Captain::Hunt(const MonsterTemplate& monster) {
  const HarpoonDefinition& harpoon = Needed(all_.harpoons, CaptainsChoice::Harpoon(level_));
  const MarketItemDefinition& offer = NeededOffer(all_, harpoon.harpoonId);
  const double throws = std::ceil(static_cast<double>(monster.maxHp) / harpoon.damage);
  const double gold = static_cast<double>(monster.rewardGold) -
                      throws * static_cast<double>(offer.price) / offer.amountPerPurchase;
  const double seconds = throws * harpoon.cooldownSeconds + kSecondsToNextMonster;
  seconds_ += seconds;
  Mend(seconds * StrayFire(all_, level_));
  for (const MonsterItemReward& row : monster.itemRewards)
    if (row.kind == MonsterExtraRewardKind::Item) items_[row.itemId] += row.chance;
  Earn(gold, static_cast<double>(monster.rewardPearl), monster.rewardXp);
}

// The one that is asked for. If any will do, one that is there, else the one that monsters have pieces of.
const BonusMapDatabase::MapDef& Captain::MapFor(std::string_view asked) {
  const auto& maps = all_.bonusMaps->maps;
  const auto fits = [&](const BonusMapDatabase::MapDef& map) {
    return asked == "bonusmap_complete" ? items_[map.pieceItemId] >= map.piecesRequired
                                        : asked.ends_with(":" + map.id);
  };
  auto found = std::ranges::find_if(maps, fits);
  if (found == maps.end()) {
    found = std::ranges::find_if(
        maps, [&](const auto& map) { return Drops(MainMonsterOf(all_, level_), map.pieceItemId); });
  }
  return Needed(found == maps.end() ? nullptr : &*found, all_.bonusMaps.file,
                "a map of the monsters' pieces");
}

// Monsters have the pieces that are missing, of this sea or of one before.
void Captain::Play(const BonusMapDatabase::MapDef& map) {
  int32_t sea = level_;
  while (sea > 1 && !Drops(MainMonsterOf(all_, sea), map.pieceItemId)) --sea;
  const MonsterTemplate& monster = MainMonsterOf(all_, sea);
  double& pieces = items_[map.pieceItemId];
  while (pieces < map.piecesRequired && Drops(monster, map.pieceItemId)) Hunt(monster);
  pieces = std::max(0.0, pieces - map.piecesRequired);
  const BonusMapPlay play = PlayBonusMap(all_, map, VolleyDamage(), Reload());
  seconds_ += play.seconds;
  play_.hullLost += play.hpLost;
  Earn(play.gold - play.volleys * VolleyCost(), play.pearls, play.xp + play.volleys * VolleyXp());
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
  if (target.starts_with("bonusmap")) return Play(MapFor(target));
  seconds_ +=
      goal.goalType == QuestGoalType::CollectGlitter ? count * kSecondsToNextGlitter : kSecondsToAPlace;
}

void Captain::Complete(const QuestDefinition& quest) {
  questsDone_.insert(quest.questId);
  for (const QuestGoal& goal : quest.goals) Do(goal);
  for (const QuestReward& reward : quest.rewards) {
    const auto amount = static_cast<double>(reward.amount);
    if (reward.rewardType == QuestRewardType::QuestXp) xp_ += amount;
    if (reward.rewardType == QuestRewardType::Pearl) pearls_ += amount;
    if (reward.rewardType == QuestRewardType::Item) items_[reward.rewardId] += amount;
    if (reward.rewardType != QuestRewardType::Gold) continue;
    play_.goldFromQuests += amount;
    gold_ += amount;
  }
  Shop();
}

LevelPlay Captain::PlayLevel(int32_t level, double startHours) {
  level_ = level;
  seconds_ = 0;
  play_ = {.start = {guns_, questsDone_, items_, decks_, shipSkin_, gunnerSupport_, gold_,
                     pearls_ + castlePearls_, xp_},
           .reachedAfterHours = startHours,
           .crew = &MainCrewOf(all_, level)};
  ammo_ = &Needed(all_.ammunition, CaptainsChoice::Shot(level));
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
    return isTop ? seconds_ * kPause >= kHoursAtTheTop * 3600 : xp_ >= kRequiredXpPerLevel[level - 1];
  };
  while (!isReady()) {
    const auto next = std::ranges::find_if(quests_, [&](const QuestDefinition* quest) {
      return quest->requiredLevel <= level && std::ranges::none_of(quest->goals, [](const QuestGoal& goal) {
               return goal.targetName.starts_with("sink:Admiral");
             });
    });
    if (next == quests_.end()) {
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
  if (level >= CaptainsChoice::kFirstDeckLevel && !isTop) {
    const std::string deck = "gold_deck_" + std::to_string(level - CaptainsChoice::kFirstDeckLevel + 1);
    play_.nextDeckHours = static_cast<double>(NeededOffer(all_, deck).price) / play_.Gold();
  }
  return play_;
}

}  // namespace

const NpcTemplate& MainCrewOf(const Catalogues& catalogues, int32_t mapNumber) {
  const NpcSpawnEntry* largest = nullptr;
  for (const NpcSpawnEntry& row : *catalogues.rosters) {
    if (row.mapNumber == mapNumber && (!largest || row.count > largest->count)) largest = &row;
  }
  return *catalogues.npcs.Find(
      Needed(largest, catalogues.rosters.file, Format("a ship on map {0}", mapNumber)).npcPrefab);
}

const MonsterTemplate& MainMonsterOf(const Catalogues& catalogues, int32_t mapNumber) {
  const MonsterMapEntry* largest = nullptr;
  for (const MonsterMapEntry& row : *catalogues.monsterPlaces) {
    if (row.mapNumber == mapNumber && (!largest || row.count > largest->count)) largest = &row;
  }
  return *catalogues.monsters.Find(
      Needed(largest, catalogues.monsterPlaces.file, Format("a monster on map {0}", mapNumber))
          .monsterPrefab);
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

BonusMapPlay PlayBonusMap(const Catalogues& catalogues, const BonusMapDatabase::MapDef& map,
                          double volleyDamage, double reloadSeconds) {
  constexpr double kNextTarget = 1;  // they come to the captain
  BonusMapPlay play{.seconds = catalogues.bonusMaps->firstWaveDelay};
  for (const auto& wave : map.waves) {
    double fire = 0;
    for (const auto& row : wave.npcs) fire += row.count * Fire(*catalogues.npcs.Find(row.npcPrefab));
    for (const auto& row : wave.npcs) {
      const NpcTemplate& crew = *catalogues.npcs.Find(row.npcPrefab);
      const double volleys = std::ceil(crew.maxHp / volleyDamage);
      for (int32_t left = row.count; left > 0; --left) {
        const double seconds = volleys * reloadSeconds + kNextTarget;
        play.seconds += seconds;
        play.hpLost += seconds * fire;
        fire -= Fire(crew);
      }
      play.volleys += row.count * volleys;
      play.gold += static_cast<double>(row.count * crew.rewardGold);
      play.pearls += static_cast<double>(row.count * crew.rewardPearl);
      play.xp += row.count * crew.rewardXp;
    }
    play.seconds += catalogues.bonusMaps->betweenWavesDelay;
    play.gold += static_cast<double>(wave.reward.gold);
    play.pearls += static_cast<double>(wave.reward.pearls);
    play.xp += wave.reward.xp;
  }
  return play;
}
