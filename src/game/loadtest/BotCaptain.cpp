#include "game/loadtest/BotCaptain.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/content/QuestCoordinates.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/travel/MapTransitionOnline.h"

namespace {

constexpr float kSeen = 60;        // what the minimap shows of other ships
constexpr float kTheirReach = 13;  // enemies leave alone who is further away
constexpr double kLooksAtTheSea = 5, kReadsAQuest = 8, kShops = 15, kThinks = 0.5;
constexpr float kFlees = 0.35f, kMends = 0.65f, kIsWhole = 0.95f;  // of the hull
constexpr int32_t kFirstDeckLevel = 4;                             // cannons come first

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

template <class Thing, class Matches>
Thing* Nearest(Matches matches, Vec2 place = Here(), float least = kSeen) {
  Thing* nearest = nullptr;
  for (Thing* thing : Scene::Current().All<Thing>()) {
    const auto* map = thing->object().template Get<MapLocationOnline>();
    const float distance = Distance(place, thing->object().position().Flat());
    if (distance >= least || !Own<MapLocationOnline>().IsSameMap(map) || !matches(*thing)) continue;
    nearest = thing;
    least = distance;
  }
  return nearest;
}

bool IsAfloat(const Enemy& enemy) {
  return enemy.currentHp > 0;
}

int ShipsInReach(Vec2 place) {
  int count = 0;
  for (const auto* ship : Scene::Current().All<NpcIdentityOnline>())
    count += IsAfloat(*ship) && Distance(place, ship->object().position().Flat()) < kTheirReach;
  return count;
}

// Near, and with few friends around.
template <class Matches>
NpcIdentityOnline* EasiestPrey(Matches matches) {
  constexpr float kWayToAvoidOne = 6;
  NpcIdentityOnline* easiest = nullptr;
  float least = kSeen;
  for (auto* ship : Scene::Current().All<NpcIdentityOnline>()) {
    const Vec2 place = ship->object().position().Flat();
    const float distance = Distance(Here(), place);
    if (distance >= least || !IsAfloat(*ship) || !matches(*ship)) continue;
    const float trouble = distance + kWayToAvoidOne * static_cast<float>(ShipsInReach(place) - 1);
    if (trouble >= least) continue;
    easiest = ship;
    least = trouble;
  }
  return easiest;
}

// As far from all enemies as a short flight goes.
Vec2 QuietPlace() {
  constexpr int kWays = 12;
  constexpr float kFlight = 18;
  const Rect sea = MapGridLayout::BoundsAround(&Own<MapLocationOnline>().object()).Grown(-2);
  Vec2 quietest = Here();
  float best = -1;
  for (int i = 0; i < kWays; ++i) {
    const Vec2 place = sea.Clamp(Here() + Random::Current().Direction() * kFlight);
    const auto* enemy = Nearest<NpcIdentityOnline>(IsAfloat, place);
    const float distance = enemy ? Distance(place, enemy->object().position().Flat()) : kSeen;
    if (distance <= best) continue;
    quietest = place;
    best = distance;
  }
  return quietest;
}

// Alone, and with what the sea offers at any time.
bool CanBeDone(const QuestDefinition& quest) {
  return std::ranges::none_of(quest.goals, [](const QuestGoal& goal) {
    return goal.goalType == QuestGoalType::KillPlayer || goal.targetName.starts_with("sink:Admiral") ||
           goal.targetName == "bonusmap_complete";
  });
}

int32_t MapOfNpc(std::string_view name) {
  for (const NpcSpawnEntry& row : *Content().rosters) {
    if (row.mapNumber > 0 && Content().npcs.Find(row.npcPrefab)->npcName == name) return row.mapNumber;
  }
  return 0;
}
int32_t MapOfMonster(std::string_view name) {
  for (const MonsterMapEntry& row : *Content().monsterPlaces) {
    if (row.monsterPrefab == name) return row.mapNumber;
  }
  return 0;
}

void MountsTheStrongest(PlayerCannonInventoryOnline& cannons) {
  const bool isFull = cannons.TotalEquipped() >= cannons.MostEquipped();
  if (cannons.depotCannons.Size() == 0 || (isFull && !cannons.KeepsBackStronger())) return;
  if (isFull) cannons.ToServer<&EquipmentDepot::CmdUnequipAll>();
  cannons.ToServer<&EquipmentDepot::CmdEquipStrongest>();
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
  if (Repairs() || TakesAQuest() || Shops()) return;
  const auto& quests = Own<PlayerQuestOnline>();
  for (const auto& [questId, progress] : quests.activeQuests) {
    const QuestDefinition& quest = *Content().quests.Find(questId);
    if (quest.isEventQuest || !CanBeDone(quest)) continue;
    const std::vector<int32_t> counts = quests.GetProgress(quest);
    for (size_t i = 0; i < counts.size(); ++i) {
      if (counts[i] < quest.goals[i].requiredCount) return Pursue(quest.goals[i]);
    }
  }
  Pursue({.goalType = QuestGoalType::ProgressEvent, .targetName = "sink_npc"});  // for the experience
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
  auto& aim = Own<PlayerTargeting>();
  const float hull = static_cast<float>(stats.currentHp) / static_cast<float>(std::max(stats.maxHp.Get(), 1));
  if (hull >= kIsWhole) needsRepair_ = false;
  if (!needsRepair_ && hull >= (aim.IsAttacking() ? kFlees : kMends)) return false;
  if (!std::exchange(needsRepair_, true)) tell("stops for repairs");
  if (repair.isRepairing) return true;
  if (aim.IsAttacking()) aim.CeaseFire();
  const bool isLeftAlone = stats.SecondsSinceLastDamage() > repair.damageLockoutSeconds;
  if (isLeftAlone && (ShipsInReach(Here()) == 0 || stats.SecondsSinceLastDamage() > 6))
    repair.ToServer<&PlayerRepairOnline::CmdStartRepair>();
  else if (!Own<ShipMovement>().IsMoving())
    SailTo(QuietPlace());
  return true;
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

// ---- Shopping

void BotCaptain::Buy(const MarketItemDefinition& offer, int64_t count) {
  Own<PlayerMarketBuyerOnline>().ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(
      offer.itemId, static_cast<int32_t>(count), PlayerMarketBuyerOnline::Market::Normal, offer.price,
      offer.currencyType);
  tell(Format("buys {0} × {1}", count, offer.itemId));
  WaitFor(kShops);
}

// The best that the purse is good for several of.
const MarketItemDefinition* BotCaptain::NextCannon(int64_t purse, int64_t& count) const {
  const auto& cannons = Own<PlayerCannonInventoryOnline>();
  const int64_t free = cannons.MostEquipped() - cannons.TotalEquipped();
  int64_t better = 0;  // on board already
  for (const std::string id : {"cannon_48", "cannon_42", "cannon_36", "cannon_30"}) {
    const MarketItemDefinition& offer = *Content().market.Find(id);
    better += cannons.OwnedOf(id);
    const int64_t room = free + (id == "cannon_30" ? 0 : cannons.TotalEquipped() - better);
    count = std::min(purse / offer.price, room);
    if (count >= std::min<int64_t>(3, std::max<int64_t>(room, 1))) return &offer;
  }
  return nullptr;
}

// Shot first, then what makes the ship stronger.
bool BotCaptain::Shops() {
  constexpr int64_t kVolleys = 10, kPurse = 2'000;
  auto& cannons = Own<PlayerCannonInventoryOnline>();
  const int64_t gold = Own<PlayerWalletOnline>().gold;
  if (Own<PlayerAmmoInventoryOnline>().GetAmmoAmount("hollow_shot") < kVolleys * cannons.TotalEquipped() &&
      gold >= 100) {
    Buy(*Content().market.Find("hollow_shot"), std::min<int64_t>(gold / 100, 30));
    return true;
  }
  if (Own<PlayerTargeting>().IsAttacking()) return false;
  MountsTheStrongest(cannons);
  const int32_t deck = Own<PlayerDeckOnline>().GetNextDeckIndex();
  const bool wantsDeck = Own<PlayerLevelOnline>().currentLevel - kFirstDeckLevel + 1 >= deck &&
                         deck <= PlayerDeckOnline::MaxDeckCount;
  if (wantsDeck) {
    const MarketItemDefinition& offer = *Content().market.Find("gold_deck_" + std::to_string(deck));
    if (gold < offer.price + kPurse) return false;  // saves for it
    Buy(offer, 1);
    return true;
  }
  int64_t count = 0;
  const MarketItemDefinition* offer = NextCannon(gold - kPurse, count);
  if (!offer) return false;
  Buy(*offer, count);
  return true;
}

// ---- What a quest asks for

void BotCaptain::Pursue(const QuestGoal& goal) {
  const std::string_view target = goal.targetName;
  const int32_t level = Own<PlayerLevelOnline>().currentLevel;
  const auto isCalled = [&](const Enemy& enemy) {
    return enemy.currentHp > 0 && enemy.InternalName() == target;
  };
  // For whom any will do, those are good that it can sink alone.
  const auto isBeatable = [&](const Enemy& enemy) {
    return enemy.currentHp > 0 && enemy.maxHp <= 1'500 * (level + 1);
  };
  switch (goal.goalType) {
    case QuestGoalType::KillNPC:
      return Hunt(EasiestPrey(isCalled), MapOfNpc(target));
    case QuestGoalType::KillMonster:
      return Hunt(Nearest<MonsterIdentityOnline>(isCalled), MapOfMonster(target));
    case QuestGoalType::CollectGlitter:
      return PickUp(Nearest<GlitterPickupOnline>([](const auto& glitter) { return !glitter.isTaken; }));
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
      if (target.ends_with("_monster")) return Hunt(Nearest<MonsterIdentityOnline>(isBeatable), level);
      return Hunt(EasiestPrey(isBeatable), level);
    case QuestGoalType::KillPlayer:
      break;
  }
}

void BotCaptain::Hunt(Enemy* enemy, int32_t mapNumber) {
  auto& aim = Own<PlayerTargeting>();
  if (Combatant* current = aim.CurrentTarget(); current && aim.IsAttacking() && current->currentHp > 0) {
    enemy = dynamic_cast<Enemy*>(current);
  } else if (mapNumber > 0 && Own<MapLocationOnline>().mapNumber != mapNumber) {
    return Travel({mapNumber, 1});
  }
  if (!enemy) return LookAround();
  if (enemy->kind() == Combatant::Kind::SeaMonster && !HasHarpoon()) return;
  if (aim.CurrentTarget() != enemy) aim.SelectTarget(enemy);
  const Vec2 there = enemy->object().position().Flat();
  constexpr float kFightsFrom = 9;  // not among its friends
  if (!aim.IsTargetInReach()) {
    // The better place may lie on an island, where no ship sails to.
    const bool isUnderWay = Own<ShipMovement>().IsMoving();
    return SailTo(isUnderWay ? there + (Here() - there).Normalized() * kFightsFrom : there);
  }
  if (!aim.IsAttacking()) aim.Attack();
}

bool BotCaptain::HasHarpoon() {
  constexpr std::array kByLevel = {"hunting_harpoon", "corsairharpoon", "barbed_harpoon",
                                   "leviathan_harpoon"};
  auto& harpoons = Own<PlayerHarpoonOnline>();
  const HarpoonDefinition* best = nullptr;
  for (const HarpoonDefinition& harpoon : Content().harpoons) {
    if (harpoons.GetCount(harpoon.harpoonId) > 0 && (!best || harpoon.damage > best->damage)) best = &harpoon;
  }
  const std::string fitting =
      kByLevel[static_cast<size_t>(std::min(Own<PlayerLevelOnline>().currentLevel / 3, 3))];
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
    return PickUp(Nearest<ChestOnline>([](const auto& chest) { return !chest.isTaken; }));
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
  SailTo(MapGridLayout::Instance()->RandomPlace(map.mapNumber, map.mapLayer));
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
  if (reason == "depot")
    Own<PlayerCannonInventoryOnline>().ToServer<&EquipmentDepot::CmdUnequip>(recipe.inputCannon,
                                                                             recipe.inputCount);
  else if (reason != "ok")
    return;
  workshop.ToServer<&PlayerWorkshopOnline::CmdCraft>(recipe.id);
  tell("crafts " + recipe.id);
  WaitFor(kShops);
}

// By the sea maps' grid, one edge after the other: up to the easier rows first, and last down to harder ones.
void BotCaptain::Travel(MapGridLayout::MapId to) {
  const auto& map = Own<MapLocationOnline>();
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
