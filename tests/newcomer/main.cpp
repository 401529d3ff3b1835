// A new captain who does what the quests say, with a player's own means and at a player's pace, on a host
// whose clock runs ahead. Prints when what happened, so that one sees where captains wait or do not know what
// to do:
//   newcomer [minutes]
#include <algorithm>
#include <cstdio>
#include <map>
#include <set>

#include "app/StartUp.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/content/QuestCoordinates.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/SimpleLoginUI.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTargeting.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/OwnShip.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/travel/MapTransitionOnline.h"

namespace {

constexpr float kSeen = 60;  // what the minimap shows of other ships
constexpr double kReadsAQuest = 8, kShops = 15, kThinks = 0.5;

template <class Part>
Part& Own() {
  return *OfOwnShip<Part>();
}

class Newcomer {
 public:
  void Act() {
    const double now = Clock::Current().GameTime();
    if (now < busyUntil_) return;
    busyUntil_ = now + kThinks;
    Watch();
    if (Own<PlayerStatsOnline>().isDead) return Return();
    if (Repairs()) return;
    if (TakesAQuest() || Shops()) return;
    const auto& quests = Own<PlayerQuestOnline>();
    for (const auto& [questId, progress] : quests.activeQuests) {
      const QuestDefinition& quest = *Content().quests.Find(questId);
      const std::vector<int32_t> counts = quests.GetProgress(quest);
      for (size_t i = 0; i < counts.size(); ++i) {
        const bool takesFriends = quest.goals[i].targetName.starts_with("sink:Admiral");
        if (counts[i] < quest.goals[i].requiredCount && !takesFriends) return Pursue(quest.goals[i]);
      }
    }
    Say("has nothing to do");
    busyUntil_ = now + 60;
  }

  void Say(const std::string& what) const {
    const auto seconds = static_cast<int>(Clock::Current().GameTime());
    std::printf("%3d:%02d  level %d  %9s XP  %9s gold  %3d cannons  %s\n", seconds / 60, seconds % 60,
                Own<PlayerLevelOnline>().currentLevel.Get(),
                Format("{0:N0}", Own<PlayerLevelOnline>().questXp.Get()).c_str(),
                Format("{0:N0}", Own<PlayerWalletOnline>().gold.Get()).c_str(),
                static_cast<int>(Own<PlayerCannonInventoryOnline>().TotalEquipped()), what.c_str());
  }

 private:
  static Vec2 Here() { return Own<ShipMovement>().object().position().Flat(); }
  static void SailTo(Vec2 place) { Own<ShipMovement>().ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(place)); }
  void WaitFor(double seconds) { busyUntil_ = Clock::Current().GameTime() + seconds; }

  void Watch() {
    for (const auto& [questId, isDone] : Own<PlayerQuestOnline>().completedQuests) {
      if (done_.insert(questId).second) Say("has done " + NameOf(questId));
    }
  }
  static std::string NameOf(const std::string& questId) {
    return Content().quests.Find(questId)->displayNameEnglish;
  }

  void Return() {
    Say("was sunk by " + Own<PlayerStatsOnline>().lastKillerName.Get());
    Own<PlayerStatsOnline>().ToServer<&PlayerStatsOnline::CmdRequestRespawnAtHarbor>();
    WaitFor(10);
  }
  bool Repairs() {
    const auto& stats = Own<PlayerStatsOnline>();
    auto& repair = Own<PlayerRepairOnline>();
    if (repair.isRepairing && stats.currentHp < stats.maxHp) return true;
    if (stats.currentHp > stats.maxHp * 0.35f) return false;
    if (!isRepairing_) Say("stops for repairs");
    isRepairing_ = true;
    Own<PlayerTargeting>().CeaseFire();
    if (stats.IsUnderAttack()) {  // away from whoever shoots
      if (!Own<ShipMovement>().IsMoving()) LookAround();
    } else {
      repair.ToServer<&PlayerRepairOnline::CmdStartRepair>();
    }
    return true;
  }

  bool TakesAQuest() {
    isRepairing_ = false;
    auto& quests = Own<PlayerQuestOnline>();
    const QuestDefinition* next = nullptr;
    for (const QuestDefinition* quest : quests.GetVisibleQuests()) {
      const bool isOpen =
          !quest->isEventQuest && !quests.IsQuestActive(quest->questId) && quests.HasFreeSlotFor(*quest);
      if (isOpen && (!next || quest->isLevelTest)) next = quest;
    }
    if (!next) return false;
    quests.ToServer<&PlayerQuestOnline::CmdAcceptQuest>(next->questId);
    Say("takes " + next->displayNameEnglish);
    WaitFor(kReadsAQuest);
    return true;
  }

  void Buy(const MarketItemDefinition& offer, int64_t count) {
    Own<PlayerMarketBuyerOnline>().ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(
        offer.itemId, static_cast<int32_t>(count), PlayerMarketBuyerOnline::Market::Normal, offer.price,
        offer.currencyType);
    Say(Format("buys {0} × {1}", count, offer.itemId));
    WaitFor(kShops);
  }

  // Shot first; and cannons whenever the purse is good for three more.
  bool Shops() {
    constexpr int64_t kVolleys = 10, kPurse = 2'000;
    auto& cannons = Own<PlayerCannonInventoryOnline>();
    cannons.ToServer<&EquipmentDepot::CmdEquipStrongest>();
    if (Own<PlayerAmmoInventoryOnline>().GetAmmoAmount("hollow_shot") < kVolleys * cannons.TotalEquipped()) {
      Buy(*Content().market.Find("hollow_shot"), std::min<int64_t>(Own<PlayerWalletOnline>().gold / 100, 30));
      return true;
    }
    if (Own<PlayerTargeting>().IsAttacking()) return false;
    for (const std::string id : {"cannon_48", "cannon_42", "cannon_36", "cannon_30"}) {
      const MarketItemDefinition& offer = *Content().market.Find(id);
      const int32_t* has = cannons.equippedCannons.Find(id);
      const int64_t room = (id == "cannon_30" ? 0 : cannons.TotalEquipped() - (has ? *has : 0)) +
                           cannons.MostEquipped() - cannons.TotalEquipped();
      const int64_t count = std::min((Own<PlayerWalletOnline>().gold - kPurse) / offer.price, room);
      if (count < 1 || (count < 3 && count < room)) continue;
      Buy(offer, count);
      return true;
    }
    return false;
  }

  template <class Thing, class Matches>
  Thing* Nearest(Matches matches) const {
    Thing* nearest = nullptr;
    float least = kSeen;
    for (Thing* thing : Scene::Current().All<Thing>()) {
      const auto* map = thing->object().template Get<MapLocationOnline>();
      const float distance = Distance(Here(), thing->object().position().Flat());
      if (distance >= least || !Own<MapLocationOnline>().IsSameMap(map) || !matches(*thing)) continue;
      nearest = thing;
      least = distance;
    }
    return nearest;
  }

  void Pursue(const QuestGoal& goal) {
    const std::string_view target = goal.targetName;
    const auto isCalled = [&](const Enemy& enemy) {
      return enemy.currentHp > 0 &&
             (goal.goalType == QuestGoalType::ProgressEvent || enemy.InternalName() == target);
    };
    switch (goal.goalType) {
      case QuestGoalType::KillNPC:
        return Hunt(Nearest<NpcIdentityOnline>(isCalled), MapOfNpc(target));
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
        if (target == "chest_open")
          return PickUp(Nearest<ChestOnline>([](const auto& chest) { return !chest.isTaken; }));
        if (target.ends_with("_monster")) return Hunt(Nearest<MonsterIdentityOnline>(isCalled), 0);
        return Hunt(Nearest<NpcIdentityOnline>(isCalled), 0);
      case QuestGoalType::KillPlayer:
        break;
    }
  }

  static int32_t MapOfNpc(std::string_view name) {
    for (const NpcSpawnEntry& row : *Content().rosters) {
      if (Content().npcs.Find(row.npcPrefab)->npcName == name) return row.mapNumber;
    }
    return 0;
  }
  static int32_t MapOfMonster(std::string_view name) {
    for (const MonsterMapEntry& row : *Content().monsterPlaces) {
      if (row.monsterPrefab == name) return row.mapNumber;
    }
    return 0;
  }

  void Hunt(Enemy* enemy, int32_t mapNumber) {
    auto& aim = Own<PlayerTargeting>();
    if (Combatant* current = aim.CurrentTarget(); current && aim.IsAttacking() && current->currentHp > 0)
      enemy = dynamic_cast<Enemy*>(current);
    if (!enemy) {
      if (mapNumber > 0 && Own<MapLocationOnline>().mapNumber != mapNumber) return Travel({mapNumber, 1});
      return LookAround();
    }
    if (enemy->kind() == Combatant::Kind::SeaMonster && !HasHarpoon()) return;
    if (aim.CurrentTarget() != enemy) aim.SelectTarget(enemy);
    const Vec2 there = enemy->object().position().Flat();
    if (!aim.IsTargetInReach()) return SailTo(there + (Here() - there).Normalized() * 3);
    if (aim.IsAttacking()) return;
    if (std::exchange(isFirstShot_, false)) Say("fires the first shot");
    aim.Attack();
  }
  bool HasHarpoon() {
    auto& harpoons = Own<PlayerHarpoonOnline>();
    const bool hasBetter =
        harpoons.selectedHarpoonId.Get() == "hunting_harpoon" && harpoons.GetCount("corsairharpoon") > 0;
    if (harpoons.GetCount(harpoons.selectedHarpoonId.Get()) > 0 && !hasBetter) return true;
    const HarpoonDefinition* best = nullptr;
    for (const HarpoonDefinition& harpoon : Content().harpoons) {
      if (harpoons.GetCount(harpoon.harpoonId) > 0) best = &harpoon;
    }
    if (best) {
      harpoons.ToServer<&PlayerHarpoonOnline::CmdSelectHarpoon>(best->harpoonId);
      Say("chooses " + best->harpoonId);
    } else {
      Buy(*Content().market.Find("hunting_harpoon"),
          std::min<int64_t>(Own<PlayerWalletOnline>().gold / 250, 10));
    }
    WaitFor(kReadsAQuest);
    return false;
  }

  void PickUp(const Component* loot) {
    if (loot) return SailTo(loot->object().position().Flat());
    LookAround();
  }

  // Nothing is in sight: to some other place of the map.
  void LookAround() {
    if (Own<ShipMovement>().IsMoving()) return;
    const auto& map = Own<MapLocationOnline>();
    SailTo(MapGridLayout::Instance()->RandomPlace(map.mapNumber, map.mapLayer));
  }

  // By the sea maps' grid, one edge after the other.
  void Travel(MapGridLayout::MapId to) {
    const auto& map = Own<MapLocationOnline>();
    if (Own<MapTransitionOnline>().CurrentOffer().isShown && Distance(Here(), edge_) < 3) {
      Say("leaves map " + map.MapCode());
      Own<MapTransitionOnline>().ClientClickChangeMap();
      return WaitFor(3);
    }
    const auto from = MapGridLayout::MapToGrid(map.mapNumber, map.mapLayer),
               goal = MapGridLayout::MapToGrid(to.mapNumber, to.mapLayer);
    const Rect sea = MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer);
    edge_ = Here();
    if (goal.col != from.col)
      edge_.x = goal.col > from.col ? sea.max.x - 0.5f : sea.min.x + 0.5f;
    else
      edge_.y = goal.row > from.row ? sea.max.y - 0.5f : sea.min.y + 0.5f;
    SailTo(edge_);
  }

  double busyUntil_ = 5;  // looks at the sea first
  std::set<std::string> done_;
  bool isRepairing_ = false, isFirstShot_ = true;
  Vec2 edge_;
};

}  // namespace

int main(int count, char** words) {
  const double minutes = count > 1 ? ParseInt(words[1]).value_or(30) : 30;
  const Path source = CORVANE_SOURCE_DIR;
  const TemporaryFolder folder;
  Program program(
      {.dataFolder = folder.path(), .resourceFolders = {source / "content", source / "build/art"}});
  const Program::Use use(program);
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  program.random = std::make_unique<Random>(7);
  PrepareGame(program);
  const auto run = [&](double seconds) {
    for (double time = 0; time < seconds; time += 0.05) {
      program.clock.Advance(0.05);
      program.RunFrame();
    }
  };
  program.scene.Load("Login");
  run(1);
  program.scene.First<SimpleLoginUI>()->StartHostLocalTest();
  run(3);
  Newcomer captain;
  const double start = program.clock.GameTime();
  while (program.clock.GameTime() < start + minutes * 60) {
    Own<PlayerAfkLogoutWatcher>().SetEnabled(false);
    captain.Act();
    run(0.25);
  }
  captain.Say("goes ashore");
}
