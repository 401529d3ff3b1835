// When a captain's cannons fire, and at whom.
#include <algorithm>
#include <cmath>

#include "common/content/Databases.h"
#include "common/localization/HudUi.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/PvpRules.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "net/Network.h"

Event<PlayerCombatOnline&>& PlayerCombatOnline::AttackOrdered() {
  static const ProgramLocal<Event<PlayerCombatOnline&>> ordered;
  return *ordered;
}

void PlayerCombatOnline::CmdStartAutoAttack(NetworkRef aim) {
  const auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats || stats->isDead) return;
  if (HarborZone::Contains(object())) return ServerTellHarborNoFire();
  if (!IsHeldBack()) AttackOrdered().Raise(*this);
  const NetworkIdentity* seen = aim.SeenBy(connection());
  auto* target = seen ? seen->object().Get<Combatant>() : nullptr;
  // Hiding doesn't help against guns that fire already.
  if (!target || IsHeldBack() || PlayerStealthOnline::IsHidden(target->object()) || !MayShootAt(*target))
    return;

  if (auto* harpoons = Sibling<PlayerHarpoonOnline>()) harpoons->StopHarpoonServer();
  target_ = target;
  autoTarget = aim;
  autoAttacking = true;
  attack_.Stop();
  attack_ = Attack();
}

void PlayerCombatOnline::ServerForceStopAttack() {
  if (!ServerGuard()) return;
  target_ = nullptr;
  autoTarget = NetworkRef{};
  autoAttacking = false;
}

void PlayerCombatOnline::OnServerStop() {
  attack_.Stop();
  shotsInFlight.DropAll();
}

// Fires whenever the guns have reloaded, and looks at the target now and then between two volleys. Each
// captain keeps his rhythm, however late a frame comes: if he counted from it, he would look and fire
// together with all whom it kept waiting, from then on.
Routine PlayerCombatOnline::Attack() {
  constexpr double kBetweenLooks = 0.15;
  const Clock& clock = Clock::Current();
  const double begun = clock.NetworkTime();
  double lookedAt = begun;
  for (Combatant* target = target_.Get(); target && MayShootAt(*target); target = target_.Get()) {
    FireWhenReady(*target, lookedAt);
    lookedAt = clock.NetworkTime();
    const double look = kBetweenLooks - std::fmod(lookedAt - begun, kBetweenLooks),
                 reload = nextFireTime - lookedAt;
    co_await RealSeconds{reload > 0 ? std::min(reload, look) : look};
  }
  ServerForceStopAttack();
}

bool PlayerCombatOnline::IsHeldBack() const {
  const auto* dizzy = Sibling<PlayerDizzyEffectOnline>();
  return (dizzy && dizzy->isDizzy) || HarborZone::Contains(object());
}

bool PlayerCombatOnline::MayShootAt(const Combatant& target) const {
  const Object& other = target.object();
  // Cannons do nothing to sea monsters, and what will have sunk needs no more shots.
  if (&other == &object() || target.kind() == Combatant::Kind::SeaMonster ||
      target.EffectiveRemainingHp() < 1 || target.IsFriendOf(object()))
    return false;
  const auto* location = Sibling<MapLocationOnline>();
  if (!location || !location->IsSameMap(other.Get<MapLocationOnline>())) return false;
  return target.kind() != Combatant::Kind::CaptainsShip || PvpRules::MayFight(object(), other);
}

std::vector<CannonGroup> PlayerCombatOnline::CannonsInReach(const Combatant& target) const {
  std::vector<CannonGroup> reaching;
  const auto* cannons = Sibling<PlayerCannonInventoryOnline>();
  if (!cannons) return reaching;
  const float distance = CombatRange::Distance(object().position().Flat(), target.object().position().Flat());
  for (const auto& [cannonId, count] : cannons->equippedCannons) {
    const CannonDefinition* cannon = CannonDatabase::GetCannon(cannonId);
    if (cannon && count > 0 && distance <= cannon->range) reaching.emplace_back(cannon, count);
  }
  return reaching;
}

float PlayerCombatOnline::ReloadOf(const std::vector<CannonGroup>& cannons,
                                   const AmmoDefinition* ammo) const {
  const auto* buffs = Sibling<PlayerTimedBuffOnline>();
  return VolleyReload(cannons, ammo, PlayerCastleOnline::Get(object(), CastleStat::CannonReloadSeconds)) *
         (buffs ? buffs->GetReloadMultiplier() : 1);
}

// The guns are quiet, and the captain may wonder why.
void PlayerCombatOnline::TellOfLowAmmo(double now) {
  constexpr double kPause = 10;
  if (now - lowAmmoToldAt_ < kPause) return;
  lowAmmoToldAt_ = now;
  ServerNotice::ToOwner(
      identity(),
      HudUi::Pack("Bir salvoya yetecek güllen yok. Başka gülle seç ya da marketten al.",
                  "Not enough shot for a volley. Choose another kind, or buy more in the market."));
}

void PlayerCombatOnline::FireWhenReady(Combatant& target, double lookedAt) {
  if (Sibling<PlayerStatsOnline>()->IsDoomed()) return;
  auto* magazine = Sibling<PlayerAmmoInventoryOnline>();
  const AmmoDefinition* ammo = magazine ? magazine->GetSelectedAmmo() : nullptr;
  std::vector<CannonGroup> cannons = CannonsInReach(target);
  const double now = Clock::Current().NetworkTime();
  if (!ammo) TellOfLowAmmo(now);
  if (HarborZone::Contains(object())) ServerTellHarborNoFire();
  if (!ammo || cannons.empty() || IsHeldBack()) return ServerForceStopAttack();
  if (now < nextFireTime) return;

  const int32_t most = Sibling<PlayerCannonInventoryOnline>()->CurrentMaxEquippedCannons();
  int32_t shots = 0;
  for (auto& [cannon, count] : cannons) shots += count = std::min(count, most);
  if (!magazine->ServerConsumeAmmo(ammo->ammoId, shots)) return TellOfLowAmmo(now);  // all fire or none
  if (auto* repair = Sibling<PlayerRepairOnline>()) repair->ServerCancelRepair();
  lastVolleyReload = ReloadOf(cannons, ammo);
  // Guns that were not ready at the last look have waited for nobody but the server.
  const double readySince =
      lookedAt < nextFireTime ? std::max(nextFireTime.Get(), now - lastVolleyReload / 2) : now;
  nextFireTime = readySince + lastVolleyReload;
  Fire(target, std::move(cannons), *ammo);
}
