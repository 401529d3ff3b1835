// A run of a bonus map, from the way in to the way back.
#include <algorithm>
#include <set>

#include "base/Format.h"
#include "base/Random.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/NpcTemplate.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/npc/BonusMapNpcBrain.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "net/Network.h"

namespace {

using Slots = std::map<int32_t, std::set<int32_t>>;
// Shared by every captain's component in the program: AllocateSlot puts a copy's number in,
// ServerReleaseSlot takes it out. A number that is never taken out stays lost to everybody.
const ProgramLocal<Slots> usedSlots;  // by map number

// The lowest copy of the map that nobody has and nobody is on; 0 when there is none.
int32_t AllocateSlot(int32_t mapNumber) {
  // A map number asked for the first time gets an empty set here, so no map has to be registered
  // beforehand.
  std::set<int32_t>& used = (*usedSlots)[mapNumber];
  for (int32_t slot = 1; slot <= MapRulesOnline::BonusMapMaxSlots; ++slot) {
    // A copy with players on it is passed over before the insert, so it isn't marked as used by
    // mistake. The insert below then both tests and reserves: its second is false when another
    // captain holds that number.
    if (!MapContents::GetPlayersOnMap(mapNumber, slot).empty()) continue;
    if (used.insert(slot).second) return slot;
  }
  return 0;
}

// Lists a wave's goods for both the check of room and the payment, so the two can't disagree.
// Experience is not among them, since it takes no room; ServerGrantWaveReward adds it by itself.
std::vector<Goods> GoodsOf(const BonusMapDatabase::WaveReward& reward) {
  std::vector<Goods> goods = {{Goods::Pearl, reward.pearls},
                              {Goods::Gold, reward.gold},
                              {Goods::Item, reward.powder, "powder"},
                              {Goods::Item, reward.shield, "shield"},
                              {Goods::Harpoon, reward.corsairHarpoon, "corsairharpoon"}};
  std::erase_if(goods, [](const Goods& each) { return each.amount < 1; });
  return goods;
}

// What all waves from that one on will bring.
bool HasRoomForRewards(Object& ship, const BonusMapDatabase::MapDef& map, int32_t wave) {
  std::vector<Goods> all;
  // Waves count from 1 and the vector from 0: pausedWave 3 of 5 takes indexes 2, 3 and 4. A new
  // run still has pausedWave 0 here, and without the max its −1 would become a huge size_t and
  // skip every wave.
  for (auto i = static_cast<size_t>(std::max(wave, 1) - 1); i < map.waves.size(); ++i)
    std::ranges::move(GoodsOf(map.waves[i].reward), std::back_inserter(all));
  return all.empty() || Delivery::Check(ship, all) == DeliveryResult::Given;
}

}  // namespace

void PlayerBonusMapOnline::OnServerStart() {
  constexpr double kWatch = 0.5, kCount = 30;
  // This look every half second is what notices that a ship has left its copy or that its captain
  // has lost the line.
  Every(kWatch, kWatch, [this] { WatchSlot(); });
  Every(kCount, kCount, [this] {
    if (!IsLoaded()) return;
    ServerRecalculateHp();
    ServerRollDay();
  });
  // Sinking only pauses the run. The copy stays held until WatchSlot sees the ship elsewhere.
  if (auto* stats = Sibling<PlayerStatsOnline>())
    stats->serverDied.Subscribe(*this, [this] { PauseRun(true); });
}

// No pause is needed here: RunLoop has already saved the wave before its ships came.
void PlayerBonusMapOnline::OnServerStop() {
  ServerDespawnAll();
  ServerReleaseSlot();
}

// ---- In

std::string PlayerBonusMapOnline::ServerCanEnter(int32_t map) {
  if (!ServerGuard()) return "BONUSMAP_DISABLED";
  const MapDef* definition = map < MaxMaps ? ContentOf<BonusMapDatabase>().Get(map) : nullptr;
  if (!definition || definition->waves.empty()) return "BONUSMAP_DISABLED";
  if (!IsLoaded()) return "BONUSMAP_NOT_LOADED";
  const auto* stats = Sibling<PlayerStatsOnline>();
  if (stats && !stats->IsAfloat()) return "BONUSMAP_DEAD";
  const auto* location = Sibling<MapLocationOnline>();
  if (IsInRun() || MapRulesOnline::IsSpecialMap(location->mapNumber, location->mapLayer))
    return "BONUSMAP_ALREADY_INSIDE";
  const MapGridLayout* grid = MapGridLayout::Instance();
  // Copy 1 stands for them all here; the copy that the captain will get is chosen later, in
  // ServerEnter.
  if (!grid || !grid->GetMap(definition->mapNumber, 1)) return "BONUSMAP_NOT_READY";
  ServerRollDay();
  dailyLimit = ServerDailyLimit();
  // This comes before the question of a paused run, so a full day also keeps captains from going
  // on with one. With a limit of 3, the third completed run closes the day; 0 never does.
  if (dailyLimit > 0 && TotalRunsToday() >= dailyLimit) return "BONUSMAP_DAILY_LIMIT";
  // A paused run whose item is already taken needs no other. Otherwise one must be in the
  // inventory, but it is only looked at here: ServerCompleteRun takes it.
  if (StateOf(map).pausedWave > 0 && paid_[map] != 0) return {};
  const auto* items = Sibling<PlayerItemInventoryOnline>();
  return items && items->GetItemAmount(definition->mapItemId) > 0 ? "" : "BONUSMAP_NO_MAP";
}

void PlayerBonusMapOnline::ServerEnter(int32_t map) {
  // Until this look, a run left a moment ago would still count as running and its copy as held,
  // and the captain would be refused.
  WatchSlot();  // the last run may have been left just now
  if (const std::string refusal = ServerCanEnter(map); !refusal.empty())
    return Tell<&PlayerBonusMapOnline::TargetMessage>(refusal);
  const MapDef& definition = *ContentOf<BonusMapDatabase>().Get(map);
  if (!HasRoomForRewards(object(), definition, StateOf(map).pausedWave))
    return Tell<&PlayerBonusMapOnline::TargetMessage>("BONUSMAP_REWARDS_DONT_FIT");
  // The last thing that can refuse. From here on the copy is reserved, so every way out must lead
  // through ServerReleaseSlot.
  const int32_t slot = AllocateSlot(definition.mapNumber);
  if (slot == 0) return Tell<&PlayerBonusMapOnline::TargetMessage>("BONUSMAP_FULL");

  const bool resumed = StateOf(map).pausedWave > 0;
  // Wave 1 is noted at once, so even a captain who leaves before the first ships come has a run to
  // go on with.
  if (!resumed) {
    ChangeState(map, [](MapState& state) { state.pausedWave = 1; });
    paid_[map] = 0;
  }
  // The sea map has to be remembered while the ship is still on it, before ServerPlaceOnMap moves
  // it.
  ServerRememberSeaMap(object());
  ServerSave();
  heldMapNumber_ = definition.mapNumber;
  heldSlot_ = slot;

  const Rect bounds = MapGridLayout::Instance()->GetMapBounds(heldMapNumber_, heldSlot_);
  // At most a quarter of the shorter side from the centre: on a map of 400 by 200 that is 50.
  const Vec2 aside = Random::Current().InUnitDisc() * (std::min(bounds.Width(), bounds.Height()) / 4);
  Sibling<ShipMovement>()->ServerPlaceOnMap(heldMapNumber_, heldSlot_, bounds.Center() + aside);
  BeginRun(map, resumed);
}

void PlayerBonusMapOnline::BeginRun(int32_t map, bool resumed) {
  const MapDef& definition = *ContentOf<BonusMapDatabase>().Get(map);
  const auto waves = static_cast<int32_t>(definition.waves.size());
  runMap_ = map;
  // The catalogue may have fewer waves than when the run was saved: pausedWave 7 of 5 becomes 5.
  // The clamp needs at least one wave, which ServerCanEnter has made sure of.
  runWave_ = std::clamp(StateOf(map).pausedWave, 1, waves);
  ActivityLog::Event(
      this, "bonusmap.enter",
      Format("{0} — dalga {1}/{2}", definition.displayName, runWave_, waves) + (resumed ? " (devam)" : ""));
  Tell<&PlayerBonusMapOnline::TargetEntered>(map, runWave_, resumed);
  runRoutine_ = RunLoop(map);
}

// ---- The waves

int32_t PlayerBonusMapOnline::AliveCount() {
  // Counting also cleans the list: ships that are gone or have no health left are dropped, so
  // later loops over alive_ need not ask again.
  std::erase_if(alive_, [](const auto& npc) { return !npc || npc->currentHp < 1; });
  return static_cast<int32_t>(alive_.size());
}

// Lives in runRoutine_ and runs until the last wave is cleared or PauseRun stops it. Each wave is
// saved, spawned, waited for and paid; the delays are never under half a second, whatever the
// catalogue says.
Routine PlayerBonusMapOnline::RunLoop(int32_t map) {
  constexpr double kWatch = 0.5, kPatience = 20;
  const BonusMapDatabase& all = ContentOf<BonusMapDatabase>();
  const MapDef& definition = *all.Get(map);
  const auto waves = static_cast<int32_t>(definition.waves.size());
  co_await GameSeconds{std::max(all.firstWaveDelay, 0.5f)};
  for (;; ++runWave_) {
    const BonusMapDatabase::Wave& wave = definition.waves[runWave_ - 1];
    // Saved before the ships come, so a server that stops in the middle of a wave lets the captain
    // begin that same wave again.
    ChangeState(map, [this](MapState& state) { state.pausedWave = runWave_; });
    ServerSave();
    ServerSpawnWave(definition, wave);
    int32_t shown = -1;
    for (double quiet = 0; AliveCount() > 0; quiet += kWatch) {
      if (std::exchange(shown, AliveCount()) != shown) {
        quiet = 0;
        Tell<&PlayerBonusMapOnline::TargetWaveState>(map, runWave_, shown);
      }
      // The count grows by 0.5 a turn and must pass 20, so the stragglers are looked for at 20.5
      // seconds after it was last zero.
      if (quiet > kPatience) {
        quiet = 0;
        ServerRegatherStragglers();
      }
      co_await GameSeconds{kWatch};
    }
    const bool isLast = runWave_ >= waves;
    // The reward and the way on reach the disk together: nobody is paid twice for a wave.
    PlayerSaveUtility::SaveTogether([&] {
      ServerGrantWaveReward(wave.reward);
      ActivityLog::Event(this, "bonusmap.wave",
                         Format("{0} — dalga {1}/{2} bitti", definition.displayName, runWave_, waves));
      Tell<&PlayerBonusMapOnline::TargetWaveCleared>(map, runWave_);
      if (isLast) return ServerCompleteRun(map);
      // The next wave is noted before the pause between waves. Whoever leaves in that pause after
      // wave 3 goes on at wave 4 and isn't paid for wave 3 again.
      ChangeState(map, [this](MapState& state) { state.pausedWave = runWave_ + 1; });
      ServerSave();
    });
    if (isLast) co_return;
    co_await GameSeconds{std::max(all.betweenWavesDelay, 0.5f)};
  }
}

void PlayerBonusMapOnline::ServerSpawnWave(const MapDef& map, const BonusMapDatabase::Wave& wave) {
  std::vector<const NpcTemplate*> ships;
  // Named rows come first, and a row with a count of 0 still brings one ship. Only a wave without
  // rows draws from the map's default ships, again at least one, so no wave is empty.
  for (const BonusMapDatabase::WaveNpc& row : wave.npcs)
    ships.insert(ships.end(), std::max(row.count, 1),
                 ContentOf<Catalogue<NpcTemplate>>().Find(row.npcPrefab));
  if (ships.empty()) {
    const auto kinds = static_cast<int32_t>(map.defaultNpcs.size());
    for (int32_t left = std::max(wave.randomNpcCount, 1); left > 0; --left)
      ships.push_back(
          ContentOf<Catalogue<NpcTemplate>>().Find(map.defaultNpcs[Random::Current().Whole(0, kinds)]));
  }
  // Places noted in the last wave say nothing about the new ships.
  stragglers_.clear();
  for (size_t i = 0; i < ships.size(); ++i) {
    NpcIdentityOnline& npc = MakeNpcShip(scene(), *ships[i], PlaceNearOwner());
    npc.isEventCounterNpc = false;
    auto& location = *npc.object().Get<MapLocationOnline>();
    // The ship gets its map, its copy and its brain before Network spawns it, so it is never
    // announced outside the captain's copy.
    location.mapNumber = heldMapNumber_;
    location.mapLayer = heldSlot_;
    npc.object().Add<BonusMapNpcBrain>(identity(), static_cast<int32_t>(i),
                                       static_cast<int32_t>(ships.size()));
    Network::Current().Spawn(npc.object());
    alive_.emplace_back(npc);
  }
}

Vec2 PlayerBonusMapOnline::PlaceNearOwner() const {
  constexpr float kRim = 2;
  const BonusMapDatabase& all = ContentOf<BonusMapDatabase>();
  Random& random = Random::Current();
  // The bounds are drawn in by 2 on each side. Clamping to them can bring a place nearer to the
  // captain than spawnRadiusMin.
  const Rect open = MapGridLayout::Instance()->GetMapBounds(heldMapNumber_, heldSlot_).Grown(-kRim);
  Vec2 place;
  for (int i = 0; i < 20; ++i) {
    const Vec2 way = random.Direction() * random.Range(all.spawnRadiusMin, all.spawnRadiusMax);
    place = open.Clamp(object().position().Flat() + way);
    if (!WorldBlocker::IsBlockedRadius(place, WorldBlocker::ShipClearance)) return place;
  }
  // After 20 blocked tries the last place is used as the start of a search for clear water.
  return WorldBlocker::GetNearestClearWater(place, WorldBlocker::ShipClearance);
}

// Ships that lie far from their captain and don't come are brought back.
void PlayerBonusMapOnline::ServerRegatherStragglers() {
  // A ship is moved only at the second look: the first notes its place, the next must find it
  // within 2 of there. With a spawnRadiusMax of 10 it must also be at least 14 from the captain.
  constexpr float kFar = 4, kComesOn = 2;
  const Vec2 owner = object().position().Flat();
  for (const Ref<NpcIdentityOnline>& npc : alive_) {
    const Vec2 place = npc->object().position().Flat();
    const auto before = stragglers_.find(npc);
    const bool lies = before != stragglers_.end() && Distance(before->second, place) <= kComesOn;
    stragglers_[npc] = place;
    if (!lies || Distance(place, owner) < ContentOf<BonusMapDatabase>().spawnRadiusMax + kFar) continue;
    stragglers_[npc] = PlaceNearOwner();
    npc->object().Get<ShipMovement>()->ForceSetPosition(stragglers_[npc]);
  }
}

void PlayerBonusMapOnline::ServerGrantWaveReward(const BonusMapDatabase::WaveReward& reward) {
  const Caller caller = {TypeName(), "ServerGrantWaveReward"};
  // There was room for all of it when the run began.
  for (const Goods& goods : GoodsOf(reward)) {
    // A delivery that fails counts as 0 given. Of 500 powder with room for 300, the other 200 are
    // logged and not kept for later.
    const int64_t left = goods.amount - Delivery::GiveWhatFits(object(), goods, caller).value_or(0);
    if (left > 0)
      LogWarning("[BonusMap] {} {} of a wave of {} are not paid.", left, goods.id, MapName(runMap_));
  }
  if (auto* stats = Sibling<PlayerStatsOnline>(); stats && reward.xp > 0) stats->ServerAddXp(reward.xp);
}

// ---- Out

void PlayerBonusMapOnline::ServerCompleteRun(int32_t map) {
  const MapDef& definition = *ContentOf<BonusMapDatabase>().Get(map);
  const double seconds = std::max(ContentOf<BonusMapDatabase>().returnAfterCompleteSeconds, 1.0f);
  // From here on IsInRun is false, so sinking or leaving before the way back can't pause a run
  // that is already won.
  runMap_ = -1;
  ChangeState(map, [](MapState& state) { state.pausedWave = 0; });
  auto* items = Sibling<PlayerItemInventoryOnline>();
  // A run that is paid for takes no second item, since the right side is then not evaluated.
  // Without payment there is no prize and the run isn't counted, but the ship still goes back.
  const bool isPaid =
      std::exchange(paid_[map], 0) != 0 || (items && items->ServerConsumeItem(definition.mapItemId, 1));
  if (!isPaid) {
    ServerSave();
    ActivityLog::Event(this, "bonusmap.complete",
                       definition.displayName + " tamamlandı ama harita eşyası yok — ödül verilmedi",
                       AuditSeverity::Alert);
    Tell<&PlayerBonusMapOnline::TargetMessage>("BONUSMAP_NO_MAP");
  } else {
    ServerRollDay();
    PlayerWeeklyContractsOnline::ServerForward(object(), "bonusmap_complete", 1);
    if (auto* quests = Sibling<PlayerQuestOnline>()) {
      quests->ServerNotifyProgress("bonusmap_complete", 1);
      quests->ServerNotifyProgress("bonusmap:" + definition.id, 1);
    }
    ChangeState(map, [](MapState& state) { ++state.runsToday; });
    // The prize is applied before the save, so it and the day's count are stored together.
    const std::string prize = ServerApplyPrize(map, RollPrize(definition));
    ServerSave();
    ActivityLog::Event(this, "bonusmap.complete", definition.displayName + " tamamlandı — ödül: " + prize);
    Tell<&PlayerBonusMapOnline::TargetCompleted>(map, prize, static_cast<int32_t>(seconds));
  }
  ReturnAfter(seconds);
}

bool PlayerBonusMapOnline::IsOnHeldSlot() const {
  return Sibling<MapLocationOnline>()->IsOn(heldMapNumber_, heldSlot_);
}

Routine PlayerBonusMapOnline::ReturnAfter(double seconds) {
  co_await GameSeconds{seconds};
  const auto* stats = Sibling<PlayerStatsOnline>();
  // Much can happen during the wait: the captain may have left, sunk or begun another run, and
  // must not be pulled away then. The copy itself is released by WatchSlot once the ship is gone.
  if (IsInRun() || heldSlot_ == 0 || !IsOnHeldSlot() || (stats && stats->isDead)) co_return;
  if (auto* items = Sibling<PlayerItemInventoryOnline>()) items->ServerReturnFromSpecialMapNow();
}

void PlayerBonusMapOnline::WatchSlot() {
  if (heldSlot_ == 0) return;
  if (!IsOnHeldSlot()) {  // by whatever way
    // PauseRun does nothing without a run, so the ships are despawned here as well. The release
    // comes last because it forgets which copy was held.
    PauseRun(false);
    ServerDespawnAll();
    return ServerReleaseSlot();
  }
  // Nobody sinks here because a line broke: the wave waits, and begins anew when the captain is back.
  const auto* keeper = Sibling<PlayerOfflineKeeper>();
  const bool isAway = keeper && keeper->isOffline;
  if (isAway && IsInRun()) {
    // Noted before PauseRun, which sets runMap_ to −1. The copy stays reserved, so BeginRun can
    // later start the wave in the same place.
    leftMap_ = runMap_;
    PauseRun(false);
  } else if (!isAway && leftMap_ >= 0) {
    BeginRun(std::exchange(leftMap_, -1), true);
  }
}

void PlayerBonusMapOnline::PauseRun(bool sunk) {
  if (!IsInRun()) return;
  // The wave is read from the saved state, not from runWave_: between waves 3 and 4 the first says
  // 4 and the second still 3.
  const int32_t map = std::exchange(runMap_, -1), wave = StateOf(map).pausedWave;
  runRoutine_.Stop();
  ServerSave();
  ServerDespawnAll();
  if (sunk) {
    ActivityLog::Event(this, "bonusmap.sunk",
                       Format("{0} — batıldı, dalga {1} kaydedildi",
                              ContentOf<BonusMapDatabase>().Get(map)->displayName, wave));
  }
  Tell<&PlayerBonusMapOnline::TargetRunPaused>(map, wave, sunk);
}

void PlayerBonusMapOnline::ServerDespawnAll() {
  // The list is emptied before the first ship is destroyed, so nothing that happens meanwhile
  // finds half-removed ships in it.
  for (const Ref<NpcIdentityOnline>& npc : std::exchange(alive_, {})) {
    if (npc) npc->object().Destroy();
  }
}

// May be called with nothing held: it then erases a 0, which is never reserved because copies
// start at 1. Forgetting leftMap_ keeps a captain who comes back elsewhere from restarting the
// run.
void PlayerBonusMapOnline::ServerReleaseSlot() {
  (*usedSlots)[heldMapNumber_].erase(heldSlot_);
  heldMapNumber_ = heldSlot_ = 0;
  leftMap_ = -1;
}
