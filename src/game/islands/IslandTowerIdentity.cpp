#include "game/islands/IslandTowerIdentity.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Random.h"
#include "base/Text.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/islands/IslandManager.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/Network.h"

namespace {

constexpr double kCheckInterval = 0.5;
constexpr float kFlightSeconds = 1;

}  // namespace

void IslandTowerIdentity::ServerInitializeTower(const IslandPlacement& island, const IslandOwner& owner,
                                                const IslandSlotData& slot, int32_t number) {
  islandId = island.islandId;
  towerSlotIndex = slot.slotIndex;
  towerTier = slot.towerTier;
  ServerSetNumber(number);
  ownerGuildId = owner.guildId;
  ownerGuildTag = owner.guildTag;
  maxHp = Definition().maxHp;
  currentHp = HpFrom(slot);
  auto& location = *Sibling<MapLocationOnline>();
  location.mapNumber = island.mapNumber;
  location.mapLayer = island.mapLayer;
}

void IslandTowerIdentity::ServerSetNumber(int32_t number) {
  towerName = Format("{0} ({1})", Definition().towerName, number);
}

// One that was destroyed stands again.
int32_t IslandTowerIdentity::HpFrom(const IslandSlotData& slot) const {
  return slot.currentHp < 1 ? maxHp.Get() : std::min(slot.currentHp, maxHp.Get());
}

bool IslandTowerIdentity::IsAsIn(const IslandSlotData& slot) const {
  return towerTier == slot.towerTier && currentHp == HpFrom(slot);
}

const IslandTowerDefinition& IslandTowerIdentity::Definition() const {
  static const IslandTowerDefinition unknown;
  const auto* definition = IslandManager::GetTowerDataDefinition(towerTier);
  return definition ? *definition : unknown;
}

std::string IslandTowerIdentity::FighterName() const {
  return IsBlank(ownerGuildTag.Get()) ? towerName.Get() : "[" + ownerGuildTag.Get() + "] " + towerName.Get();
}

bool IslandTowerIdentity::LooksDamaged() const {
  constexpr float kWreck = 0.4f;
  return static_cast<float>(currentHp) <= kWreck * static_cast<float>(maxHp);
}

// ---- Friends

bool IslandTowerIdentity::IsFriendOf(const Object& ship) const {
  const auto* guild = ship.Get<PlayerGuildOnline>();
  return ownerGuildId > 0 && guild && guild->guildId == ownerGuildId;
}

// Whom the owners call a friend: their towers let him pass, but he may still attack them.
bool IslandTowerIdentity::IsOwnerFriend(const Object& ship) const {
  const auto* guilds = GuildManagerOnline::Instance();
  const GuildData* owner = guilds ? guilds->ServerGetGuildById(ownerGuildId) : nullptr;
  const auto* guild = ship.Get<PlayerGuildOnline>();
  const std::string tag(Trim(guild ? guild->guildTag.Get() : ""));
  return owner && !tag.empty() && std::ranges::any_of(owner->friendTags, [&tag](const std::string& friendly) {
           return EqualIgnoreCase(friendly, tag);
         });
}

// ---- Whom it fires at

void IslandTowerIdentity::OnServerStart() {
  Random& random = Random::Current();
  nextAttackTime_ = Clock::Current().NetworkTime() + random.Range(1.2f, 3);
  Every(random.Range(1, 3), kCheckInterval, [this] { Tick(); });
}

Lookout IslandTowerIdentity::Eyes() const {
  return {*this, Definition().attackRange, Definition().detectionRange, &hitters_};
}

bool IslandTowerIdentity::IsTargetValid(const PlayerStatsOnline* captain) const {
  if (!captain || !Eyes().Sees(*captain)) return false;
  const auto* guild = captain->object().Get<PlayerGuildOnline>();
  return ownerGuildId < 1 || !guild || (guild->guildDataLoaded && !ServerSpares(captain->object()));
}

void IslandTowerIdentity::Tick() {
  if (currentHp < 1) return;
  const Lookout eyes = Eyes();
  if (!IsTargetValid(target_.Get()) || !eyes.Reaches(*target_))
    target_ = eyes.Choose([this](const PlayerStatsOnline& captain) { return IsTargetValid(&captain); });
  const double now = Clock::Current().NetworkTime();
  if (!target_ || now < nextAttackTime_ || !eyes.Reaches(*target_)) return;
  constexpr double kHair = 0.01;  // by which the sum of some intervals may miss the reload
  nextAttackTime_ = now + Definition().reloadTime - kHair;
  ServerAttackRoutine(target_);
}

Routine IslandTowerIdentity::ServerAttackRoutine(Ref<PlayerStatsOnline> captain) {
  ServerShowShot(captain->identity(), Definition().ammoDefinition, kFlightSeconds);
  co_await GameSeconds{kFlightSeconds};
  if (captain && captain->IsAfloat())
    captain->ServerTakeShot(Definition().damage, identity(), Definition().ammoDefinition);
}

// ---- What hits it

int32_t IslandTowerIdentity::ServerTakeDamage(int32_t amount, NetworkIdentity* attacker) {
  if (!ServerGuard() || amount < 1 || currentHp < 1) return 0;
  const auto* guild = attacker ? attacker->object().Get<PlayerGuildOnline>() : nullptr;
  if (guild && ownerGuildId > 0 && (!guild->guildDataLoaded || IsFriendOf(attacker->object()))) return 0;
  const int32_t lost = std::min(amount, currentHp.Get());
  currentHp = currentHp - lost;
  if (attacker) {
    hitters_.Record(*attacker, lost);
    PlayerTrophyOnline::ServerAdd(attacker->object(), TrophyProgressKeys::HitTower, 1);
  }
  IslandManager::Instance()->ServerOnTowerHit(*this, guild ? guild->guildId : 0, lost);
  ServerPlayImpactVisuals();
  if (currentHp < 1) ServerDie();
  return lost;
}

void IslandTowerIdentity::ServerDie() {
  StopAllRoutines();  // its last shots never arrive
  for (const auto& hitter : hitters_.Present())
    PlayerTrophyOnline::ServerAdd(hitter.ship->object(), TrophyProgressKeys::TowerDestroyed, 1);
  IslandManager::Instance()->ServerOnTowerDestroyed(*this);
  ServerBlowUp();
}
