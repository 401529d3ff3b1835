#include "game/loadtest/BotCaptain.h"

#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/content/QuestCoordinates.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/loadtest/CaptainsChoice.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/travel/MapTransitionOnline.h"

namespace {

constexpr float kSeen = 60;        // what the minimap shows of other ships
constexpr float kTheirReach = 13;  // enemies leave alone who is further away
constexpr double kLooksAtTheSea = 5, kReadsAQuest = 8, kCrafts = 15, kThinks = 0.5;
constexpr float kFlees = 0.35f, kMends = 0.65f, kIsWhole = 0.95f;  // of the hull
constexpr int32_t kAnywhere = -1;                                  // on the map where the captain is

template <class Part>
Part& Own() {
  return *OfOwnShip<Part>();
}

Vec2 Here() {
  return Own<ShipMovement>().object().position().Flat();
}
void SailTo(Vec2 place) {
  Own<ShipMovement>().ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(place));
}

// Of those in sight, the one with the least trouble.
template <class Thing, class Matches, class Trouble>
Thing* Best(Matches matches, Trouble trouble) {
  Thing* best = nullptr;
  float least = INFINITY;
  for (Thing* thing : Scene::Current().All<Thing>()) {
    const Vec2 place = thing->object().position().Flat();
    if (Distance(Here(), place) >= kSeen || !matches(*thing) ||
        !Own<MapLocationOnline>().IsSameMap(thing->object().template Get<MapLocationOnline>()))
      continue;
    const float itsTrouble = trouble(*thing, place);
    if (itsTrouble >= least) continue;
    best = thing;
    least = itsTrouble;
  }
  return best;
}
template <class Thing, class Matches>
Thing* Nearest(Matches matches, Vec2 from = Here()) {
  return Best<Thing>(matches, [from](const Thing&, Vec2 place) { return Distance(from, place); });
}

bool IsAfloat(const Enemy& enemy) {
  return enemy.currentHp > 0;
}
// Who fires at everybody, not only back.
bool IsWild(const NpcIdentityOnline& ship) {
  return IsAfloat(ship) && ship.Template().detectionRange > 0;
}

int WildShipsInReach(Vec2 place) {
  int count = 0;
  for (const auto* ship : Scene::Current().All<NpcIdentityOnline>())
    count += IsWild(*ship) && CombatRange::Distance(place, ship->object().position().Flat()) < kTheirReach;
  return count;
}

// An admiral, for instance: too strong for a lone captain.
bool IsNearAGiant(Vec2 place) {
  constexpr int32_t kTooStrong = 5'000;
  const int32_t level = Own<PlayerLevelOnline>().currentLevel;
  return std::ranges::any_of(Scene::Current().All<NpcIdentityOnline>(), [&](const auto* ship) {
    return ship->maxHp > kTooStrong * (level + 1) && IsWild(*ship) &&
           CombatRange::Distance(place, ship->object().position().Flat()) < ship->Template().attackRange;
  });
}
bool IsUnderTowers(Vec2 place) {
  return std::ranges::any_of(Scene::Current().All<IslandTowerIdentity>(), [&](const auto* tower) {
    return tower->currentHp > 0 &&
           CombatRange::Distance(place, tower->object().position().Flat()) <
               tower->Definition().attackRange &&
           !tower->IsFriendOf(Own<ShipMovement>().object());
  });
}
bool IsSafe(Vec2 place) {
  return !IsNearAGiant(place) && !IsUnderTowers(place);
}

// Near, with few wild ships around, and where it is safe if there is such a one.
template <class Thing, class Matches>
Thing* Easiest(Matches matches) {
  constexpr float kWayToAvoidOne = 6;
  return Best<Thing>(matches, [](const Thing& thing, Vec2 place) {
    int others = WildShipsInReach(place);
    if constexpr (std::is_same_v<Thing, NpcIdentityOnline>) others -= IsWild(thing) ? 1 : 0;
    return Distance(Here(), place) + kWayToAvoidOne * static_cast<float>(others) +
           (IsSafe(place) ? 0 : kSeen);
  });
}

// As far from wild ships as a short flight goes.
Vec2 QuietPlace() {
  constexpr int kWays = 12;
  constexpr float kFlight = 18;
  const Rect sea = MapGridLayout::BoundsAround(&Own<MapLocationOnline>().object()).Grown(-2);
  Vec2 quietest = Here();
  float best = -INFINITY;
  for (int i = 0; i < kWays; ++i) {
    const Vec2 place = sea.Clamp(Here() + Random::Current().Direction() * kFlight);
    const auto* enemy = Nearest<NpcIdentityOnline>(IsWild, place);
    const float distance = enemy ? Distance(place, enemy->object().position().Flat()) : kSeen;
    const float quiet = distance - (IsSafe(place) ? 0 : kSeen);
    if (quiet <= best) continue;
    quietest = place;
    best = quiet;
  }
  return quietest;
}

bool IsOnBonusMap() {
  return MapRulesOnline::IsBonusMap(Own<MapLocationOnline>().mapNumber);
}

// Alone, and with what the sea offers today.
bool CanBeDone(const QuestDefinition& quest) {
  const auto& runs = Own<PlayerBonusMapOnline>();
  const bool isPlayedOut = runs.dailyLimit > 0 && runs.TotalRunsToday() >= runs.dailyLimit;
  return std::ranges::none_of(quest.goals, [&](const QuestGoal& goal) {
    return goal.goalType == QuestGoalType::KillPlayer || goal.targetName.starts_with("sink:Admiral") ||
           (isPlayedOut && goal.targetName.starts_with("bonusmap"));
  });
}

// What a captain guesses.
double SecondsFor(const QuestGoal& goal, int32_t left) {
  constexpr double kShip = 40, kMonster = 50, kGlitter = 6, kDamageInASecond = 300, kBonusMap = 1500,
                   kOther = 60;
  const std::string_view target = goal.targetName;
  if (goal.goalType == QuestGoalType::KillNPC || target == "sink_npc") return left * kShip;
  if (goal.goalType == QuestGoalType::KillMonster || target == "kill_monster") return left * kMonster;
  if (goal.goalType == QuestGoalType::CollectGlitter) return left * kGlitter;
  if (target.starts_with("damage_")) return left / kDamageInASecond;
  return left * (target.starts_with("bonusmap") ? kBonusMap : kOther);
}

int32_t MapOfNpc(std::string_view name) {
  for (const NpcSpawnEntry& row : *Content().rosters) {
    if (Content().npcs.Find(row.npcPrefab)->npcName == name) return row.mapNumber;
  }
  return kAnywhere;
}
int32_t MapOfMonster(std::string_view name) {
  for (const MonsterMapEntry& row : *Content().monsterPlaces) {
    if (row.monsterPrefab == name) return row.mapNumber;
  }
  return kAnywhere;
}

bool Drops(std::string_view monster, std::string_view itemId) {
  const auto& rows = Content().monsters.Find(monster)->itemRewards;
  return std::ranges::find(rows, itemId, &MonsterItemReward::itemId) != rows.end();
}
// The last of the captain's seas where monsters have it.
int32_t MapWithMonstersThatDrop(std::string_view itemId) {
  int32_t last = kAnywhere;
  for (const MonsterMapEntry& row : *Content().monsterPlaces) {
    if (row.mapNumber <= Own<PlayerLevelOnline>().currentLevel && Drops(row.monsterPrefab, itemId))
      last = std::max(last, row.mapNumber);
  }
  return last;
}

}  // namespace

void BotCaptain::WaitFor(double seconds) {
  busyUntil_ = Clock::Current().GameTime() + seconds;
}

void BotCaptain::Act() {
  if (!std::exchange(hasStarted_, true)) WaitFor(kLooksAtTheSea);
  if (Clock::Current().GameTime() < busyUntil_) return;
  WaitFor(kThinks);
  TellOfQuests();
  if (Own<PlayerStatsOnline>().isDead) return Return();
  if (Repairs() || Evades() || TakesAQuest() || Shops()) return;
  if (IsOnBonusMap()) {  // whose ships come by themselves
    if (auto* enemy = Nearest<NpcIdentityOnline>(IsAfloat)) Hunt(enemy, kAnywhere);
    return;
  }
  const QuestGoal* next = NextGoal();
  const QuestGoal forExperience = {.goalType = QuestGoalType::ProgressEvent, .targetName = "sink_npc"};
  Pursue(next ? *next : forExperience);
}

// Of the quest that is done the soonest.
const QuestGoal* BotCaptain::NextGoal() {
  const auto& quests = Own<PlayerQuestOnline>();
  const QuestGoal* next = nullptr;
  double soonest = INFINITY;
  for (const auto& [questId, progress] : quests.activeQuests) {
    const QuestDefinition& quest = *Content().quests.Find(questId);
    if (quest.isEventQuest || !CanBeDone(quest)) continue;
    const std::vector<int32_t> counts = quests.GetProgress(quest);
    const QuestGoal* first = nullptr;
    double seconds = 0;
    for (size_t i = counts.size(); i-- > 0;) {
      const int32_t left = quest.goals[i].requiredCount - counts[i];
      if (left < 1) continue;
      first = &quest.goals[i];
      seconds += SecondsFor(*first, left);
    }
    if (!first || seconds >= soonest) continue;
    next = first;
    soonest = seconds;
  }
  return next;
}

void BotCaptain::TellOfQuests() {
  for (const auto& [questId, isDone] : Own<PlayerQuestOnline>().completedQuests) {
    if (done_.insert(questId).second) tell("has done " + Content().quests.Find(questId)->displayNameEnglish);
  }
}

void BotCaptain::Return() {
  tell("was sunk by " + Own<PlayerStatsOnline>().lastKillerName.Get());
  Own<PlayerStatsOnline>().ToServer<&PlayerStatsOnline::CmdRequestRespawnAtHarbor>();
  WaitFor(10);
}

bool BotCaptain::Repairs() {
  const auto& stats = Own<PlayerStatsOnline>();
  auto& repair = Own<PlayerRepairOnline>();
  const float hull = static_cast<float>(stats.currentHp) / static_cast<float>(std::max(stats.maxHp.Get(), 1));
  if (hull >= kIsWhole) needsRepair_ = false;
  if (!needsRepair_ && hull >= (Own<PlayerTargeting>().IsAttacking() ? kFlees : kMends)) return false;
  if (IsOnBonusMap() && Nearest<NpcIdentityOnline>(IsAfloat)) {  // there is nowhere to flee
    if (hull < kFlees)
      Own<PlayerItemInventoryOnline>().ToServer<&PlayerItemInventoryOnline::CmdUseItem>("hull_patch");
    return false;
  }
  if (!std::exchange(needsRepair_, true)) tell("stops for repairs");
  if (!repair.isRepairing && FindsPeace()) repair.ToServer<&PlayerRepairOnline::CmdStartRepair>();
  return true;
}

bool BotCaptain::Evades() {
  if (IsOnBonusMap() || !IsNearAGiant(Here())) return false;
  auto& aim = Own<PlayerTargeting>();
  if (aim.IsAttacking()) aim.CeaseFire();
  if (!Own<ShipMovement>().IsMoving()) SailTo(QuietPlace());
  return true;
}

// Where nobody fires at the ship.
bool BotCaptain::FindsPeace() {
  constexpr double kIsForgotten = 6;
  auto& aim = Own<PlayerTargeting>();
  if (aim.IsAttacking()) aim.CeaseFire();
  const double peace = Own<PlayerStatsOnline>().SecondsSinceLastDamage();
  if (peace > kIsForgotten ||
      (peace > Own<PlayerRepairOnline>().damageLockoutSeconds && WildShipsInReach(Here()) == 0))
    return true;
  if (!Own<ShipMovement>().IsMoving()) SailTo(QuietPlace());
  return false;
}

bool BotCaptain::TakesAQuest() {
  auto& quests = Own<PlayerQuestOnline>();
  const QuestDefinition* next = nullptr;
  for (const QuestDefinition* quest : quests.GetVisibleQuests()) {
    const bool isOpen = !quest->isEventQuest && CanBeDone(*quest) && !quests.IsQuestActive(quest->questId) &&
                        quests.HasFreeSlotFor(*quest);
    if (isOpen && (!next || quest->isLevelTest)) next = quest;
  }
  if (!next) return false;
  quests.ToServer<&PlayerQuestOnline::CmdAcceptQuest>(next->questId);
  tell("takes " + next->displayNameEnglish);
  WaitFor(kReadsAQuest);
  return true;
}

// ---- What a quest asks for

void BotCaptain::Pursue(const QuestGoal& goal) {
  const std::string_view target = goal.targetName;
  const int32_t level = Own<PlayerLevelOnline>().currentLevel;
  const auto isCalled = [&](const Enemy& enemy) { return IsAfloat(enemy) && enemy.InternalName() == target; };
  // For whom any will do, those are good that it can sink alone.
  const auto isBeatable = [&](const Enemy& enemy) {
    return IsAfloat(enemy) && enemy.maxHp <= 2'000 * (level + 1);
  };
  switch (goal.goalType) {
    case QuestGoalType::KillNPC:
      return Hunt(Easiest<NpcIdentityOnline>(isCalled), MapOfNpc(target));
    case QuestGoalType::KillMonster:
      return Hunt(Easiest<MonsterIdentityOnline>(isCalled), MapOfMonster(target));
    case QuestGoalType::CollectGlitter:
      return PickUp(Easiest<GlitterPickupOnline>([](const auto& glitter) { return !glitter.isTaken; }));
    case QuestGoalType::ReachCoord: {
      const auto place = QuestCoordinates::TryParse(target);
      if (Own<MapLocationOnline>().IsOn(place->MapNumber, place->MapLayer))
        SailTo(*Own<PlayerQuestOnline>().PlaceOf(target));
      else
        Travel({place->MapNumber, place->MapLayer});
      return;
    }
    case QuestGoalType::ProgressEvent:
      if (target == "workshop_craft") return Craft();
      if (target == "chest_open") return OpenChest();
      if (target == "bonusmap_complete") return PlayBonusMap({});
      if (target.starts_with("bonusmap:")) return PlayBonusMap(target.substr(target.find(':') + 1));
      if (target.ends_with("_monster")) return Hunt(Easiest<MonsterIdentityOnline>(isBeatable), level);
      return Hunt(Easiest<NpcIdentityOnline>(isBeatable), level);
    case QuestGoalType::KillPlayer:
      break;
  }
}

void BotCaptain::Hunt(Enemy* enemy, int32_t mapNumber) {
  auto& aim = Own<PlayerTargeting>();
  if (Combatant* current = aim.CurrentTarget(); current && aim.IsAttacking() && current->currentHp > 0) {
    enemy = dynamic_cast<Enemy*>(current);
  } else if (mapNumber != kAnywhere && Own<MapLocationOnline>().mapNumber != mapNumber) {
    return Travel({mapNumber, mapNumber > 0 ? 1 : 0});
  }
  if (!enemy) return LookAround();
  if (enemy->kind() == Combatant::Kind::SeaMonster && !HasHarpoon()) return;
  if (aim.CurrentTarget() != enemy) aim.SelectTarget(enemy);
  const Vec2 there = enemy->object().position().Flat();
  constexpr float kFightsFrom = 9;  // not among its friends
  if (!aim.IsTargetInReach()) {
    // The better place may lie on an island, where no ship sails to.
    const bool isUnderWay = Own<ShipMovement>().IsMoving();
    const Vec2 way = Here() - there;
    return SailTo(isUnderWay ? there + way * (kFightsFrom / CombatRange::Distance({}, way)) : there);
  }
  if (!aim.IsAttacking()) aim.Attack();
}

bool BotCaptain::HasHarpoon() {
  auto& harpoons = Own<PlayerHarpoonOnline>();
  const HarpoonDefinition* best = nullptr;
  for (const HarpoonDefinition& harpoon : Content().harpoons) {
    if (harpoons.GetCount(harpoon.harpoonId) > 0 && (!best || harpoon.damage > best->damage)) best = &harpoon;
  }
  const std::string_view fitting = CaptainsChoice::Harpoon(Own<PlayerLevelOnline>().currentLevel);
  const MarketItemDefinition& offer = *Content().market.Find(fitting);
  const int64_t packs = std::min<int64_t>(Own<PlayerWalletOnline>().gold / offer.price, 10);
  const bool isTooWeak = !best || best->damage < Content().harpoons.Find(fitting)->damage;
  if (isTooWeak && (packs > 0 || !best)) {
    Buy(offer, std::max<int64_t>(packs, 1));
    return false;
  }
  if (harpoons.selectedHarpoonId.Get() == best->harpoonId) return true;
  harpoons.ToServer<&PlayerHarpoonOnline::CmdSelectHarpoon>(best->harpoonId);
  tell("chooses " + best->harpoonId);
  WaitFor(kThinks * 2);
  return false;
}

void BotCaptain::OpenChest() {
  constexpr std::string_view kKey = "chest_key";
  if (Own<PlayerItemInventoryOnline>().GetItemAmount(kKey) > 0)
    return PickUp(Easiest<ChestOnline>([](const auto& chest) { return !chest.isTaken; }));
  const MarketItemDefinition& offer = *Content().market.Find(kKey);
  if (Own<PlayerWalletOnline>().pearl >= offer.price) return Buy(offer, 1);
  Pursue({.goalType = QuestGoalType::ProgressEvent, .targetName = "kill_monster"});  // which pays pearls
}

void BotCaptain::PickUp(const Component* loot) {
  if (loot) return SailTo(loot->object().position().Flat());
  LookAround();
}

// Nothing is in sight: to some other place of the map.
void BotCaptain::LookAround() {
  if (Own<ShipMovement>().IsMoving()) return;
  const auto& map = Own<MapLocationOnline>();
  const Vec2 place = MapGridLayout::Instance()->RandomPlace(map.mapNumber, map.mapLayer);
  if (IsSafe(place)) SailTo(place);
}

// In safe waters, from old cannons that may still be on the ship.
void BotCaptain::Craft() {
  auto& workshop = Own<PlayerWorkshopOnline>();
  const WorkshopRecipe& recipe = Content().workshop[0];
  if (workshop.scrap < recipe.scrap || Own<PlayerWalletOnline>().gold < recipe.gold)
    return Pursue(
        {.goalType = QuestGoalType::ProgressEvent, .targetName = "sink_npc"});  // which leaves scrap
  const std::string_view reason = workshop.BlockReason(&recipe);
  if (reason == "safe_map") return Travel({2, 1});
  if (reason == "depot") {
    auto& cannons = Own<PlayerCannonInventoryOnline>();
    if (cannons.OwnedOf(recipe.inputCannon) < recipe.inputCount)
      return Buy(*Content().market.Find(recipe.inputCannon), recipe.inputCount);
    cannons.ToServer<&EquipmentDepot::CmdUnequip>(recipe.inputCannon, recipe.inputCount);
  } else if (reason != "ok") {
    return;
  }
  workshop.ToServer<&PlayerWorkshopOnline::CmdCraft>(recipe.id);
  tell("crafts " + recipe.id);
  WaitFor(kCrafts);
}

// With its map item; until there is one, for the pieces that monsters drop. An empty id is any map's.
void BotCaptain::PlayBonusMap(std::string_view id) {
  std::string_view piece;
  for (const auto& map : Content().bonusMaps->maps) {
    if (!id.empty() && map.id != id) continue;
    if (Own<PlayerItemInventoryOnline>().GetItemAmount(map.mapItemId) > 0)
      return SetOut<&PlayerItemInventoryOnline::CmdUseItem>(map.mapItemId);
    if (MapWithMonstersThatDrop(map.pieceItemId) != kAnywhere) piece = map.pieceItemId;
  }
  const auto hasPieces = [piece](const MonsterIdentityOnline& monster) {
    return IsAfloat(monster) && Drops(monster.InternalName(), piece);
  };
  Hunt(Easiest<MonsterIdentityOnline>(hasPieces), MapWithMonstersThatDrop(piece));
}

template <auto Order, class... Arguments>
void BotCaptain::SetOut(Arguments... arguments) {
  constexpr double kWay = 17;
  if (!FindsPeace()) return;
  tell("sets out from map " + Own<MapLocationOnline>().MapCode());
  Own<PlayerItemInventoryOnline>().ToServer<Order>(arguments...);
  WaitFor(kWay);
}

// By the sea maps' grid, one edge after the other: up to the easier rows first, and last down to harder ones.
void BotCaptain::Travel(MapGridLayout::MapId to) {
  constexpr std::string_view kTalisman = "hunt_talisman";
  const auto& map = Own<MapLocationOnline>();
  if (MapRulesOnline::IsSpecialMap(map.mapNumber, map.mapLayer))
    return SetOut<&PlayerItemInventoryOnline::CmdRequestLeaveHuntMap>();
  if (MapRulesOnline::IsHuntMap(to.mapNumber, to.mapLayer)) {
    if (Own<PlayerItemInventoryOnline>().GetItemAmount(kTalisman) > 0)
      return SetOut<&PlayerItemInventoryOnline::CmdUseItem>(std::string(kTalisman));
    return Buy(*Content().market.Find(kTalisman), 1);
  }
  if (edge_ && Own<MapTransitionOnline>().CurrentOffer().isShown && Distance(Here(), *edge_) < 3) {
    tell("leaves map " + map.MapCode());
    Own<MapTransitionOnline>().ClientClickChangeMap();
    edge_.reset();
    return WaitFor(3);
  }
  const auto from = MapGridLayout::MapToGrid(map.mapNumber, map.mapLayer),
             goal = MapGridLayout::MapToGrid(to.mapNumber, to.mapLayer);
  const Rect sea = MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer);
  edge_ = Here();
  if (goal.col != from.col && goal.row >= from.row)
    edge_->x = goal.col > from.col ? sea.max.x - 0.5f : sea.min.x + 0.5f;
  else
    edge_->y = goal.row > from.row ? sea.max.y - 0.5f : sea.min.y + 0.5f;
  SailTo(*edge_);
}
