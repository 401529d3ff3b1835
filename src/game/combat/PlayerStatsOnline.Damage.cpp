// What a hit does to a captain's ship.
#include <algorithm>

#include "base/Json.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PvpRules.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/TrophyBonusManager.h"
#include "game/social/DuelManager.h"
#include "net/Network.h"

namespace {

constexpr float kMostReductionPercent = 50;  // of each source, so that nobody becomes invulnerable
constexpr float kShield = 0.9f;
constexpr float kCrippledShare = 0.25f, kCrippledSpeed = 0.5f;

int32_t Reduce(int32_t amount, float percent) {
  if (percent <= 0) return amount;
  return std::max(0, ScaleHalfEven(amount, 1 - std::min(percent, kMostReductionPercent) / 100));
}

bool MayHurt(const Object& attacker, const Object& victim) {
  return &attacker == &victim || !attacker.Get<PlayerStatsOnline>() || PvpRules::MayFight(attacker, victim);
}

}  // namespace

PlayerStatsOnline::Reduced PlayerStatsOnline::ServerLockIncomingDamage(int32_t amount,
                                                                       const NetworkIdentity* attacker) {
  if (!ServerGuard() || amount <= 0) return {};
  Reduced reduced{amount};
  auto* items = Sibling<PlayerItemInventoryOnline>();
  reduced.shieldUsed = items && items->ServerConsumeShield();
  if (reduced.shieldUsed) reduced.amount = ScaleHalfEven(reduced.amount, kShield);
  if (const auto* skin = Sibling<ShipSkinBonusManager>())
    reduced.amount = std::max(0, ScaleHalfEven(reduced.amount, skin->GetDamageReductionMultiplier()));
  reduced.amount =
      TrophyBonusManager::Reduce(object(), TrophyStat::DamageTakenReductionPercent, reduced.amount);
  reduced.amount =
      Reduce(reduced.amount, PlayerCastleOnline::Get(object(), CastleStat::DamageTakenReductionPercent));
  if (attacker && attacker->object().Get<PlayerStatsOnline>()) {
    reduced.amount =
        TrophyBonusManager::Reduce(object(), TrophyStat::PlayerDamageTakenReductionPercent, reduced.amount);
  }
  return reduced;
}

int32_t PlayerStatsOnline::ServerTakeDamage(int32_t amount, NetworkIdentity* attacker, bool alreadyReduced) {
  if (!ServerGuard() || amount <= 0) return 0;
  if (adminGodMode) {
    isDead = false;
    currentHp = std::max(currentHp.Get(), maxHp.Get());
    return 0;
  }
  Object* from = attacker ? &attacker->object() : nullptr;
  if (isDead || (from && !MayHurt(*from, object()))) return 0;
  if (!alreadyReduced) amount = ServerLockIncomingDamage(amount, attacker).amount;
  amount = DuelManager::ServerClampLosslessDamage(object(), from, amount);

  const int32_t lost = std::min(amount, currentHp.Get());
  currentHp = currentHp - lost;
  lastDamageTime = Clock::Current().NetworkTime();
  serverDamaged.Raise(attacker);
  if (currentHp < 1) SinkBy(from);
  DuelManager::ServerAfterDamage(object(), from, lost);
  return lost;
}

void PlayerStatsOnline::ServerTakeShot(int32_t damage, NetworkIdentity& attacker, const std::string& ammoId) {
  const auto* items = Sibling<PlayerItemInventoryOnline>();
  const bool shield = items && items->shieldEnabled;
  if (!ammoId.empty()) ServerPlayImpactVisuals();
  const int32_t lost = ServerTakeDamage(damage, &attacker);
  ServerShowImpact({object().position().Flat(), lost, ammoId, false, shield});
}

void PlayerStatsOnline::SinkBy(Object* killer) {
  const auto* fighter = killer ? killer->Get<Combatant>() : nullptr;
  lastKillerName = fighter  ? fighter->FighterName()
                   : killer ? killer->name()
                            : LocalizationManager::L("PLAYER_UNKNOWN_KILLER", "Düşman");
  const Captain captain = killer ? Captain::Of(*killer) : Captain{};
  const std::string name = fighter ? fighter->TrailName() : lastKillerName.Get();
  const std::string data = TrailData({{"killer", name}, {"killerAcc", captain.account}});
  ActivityLog::Event(this, captain ? "pvp.sunk" : "combat.sunk",
                     (captain ? "Batırıldı — oyuncu: " : "Batırıldı — ") + name,
                     captain ? AuditSeverity::Notice : AuditSeverity::Info, data);
  if (captain) {
    const Captain victim = Captain::Of(object());
    ActivityLog::Event(captain.ship, "pvp.kill", "Oyuncu batırdı: " + victim.name, AuditSeverity::Info,
                       TrailData({{"victimAcc", victim.account}}));
  }
  Die();
}

void PlayerStatsOnline::ServerHeal(int32_t amount) {
  if (!ServerGuard() || amount <= 0 || isDead || currentHp >= maxHp) return;
  const int32_t before = currentHp;
  currentHp = std::min(maxHp.Get(), SaturatingAdd(before, amount));
  ServerShowHeal(currentHp - before);
}

void PlayerStatsOnline::ServerAddMaxHp(int32_t change) {
  if (!ServerGuard()) return;
  const int32_t before = maxHp, hp = currentHp;
  maxHp = std::max(1, SaturatingAdd(before, change));
  if (hp < 1) return;
  currentHp = hp >= before ? maxHp.Get() : std::min(hp, maxHp.Get());
}

void PlayerStatsOnline::ServerRefitHull(int32_t change) {
  if (!ServerGuard() || change == 0) return;
  if (const int32_t again = std::min(change, stowed_.hull); again > 0) {
    const int32_t hp = RoundHalfEven(1.0 * stowed_.hp * again / stowed_.hull);
    stowed_ = {stowed_.hull - again, stowed_.hp - hp};
    maxHp = SaturatingAdd(maxHp.Get(), again);
    if (currentHp > 0) currentHp = std::min(maxHp.Get(), SaturatingAdd(currentHp.Get(), hp));
    change -= again;
  }
  const int32_t before = currentHp;
  Rescale(change);
  if (change < 0) stowed_ = {stowed_.hull - change, stowed_.hp + before - currentHp};
}

void PlayerStatsOnline::Rescale(int32_t change) {
  const float left = Clamp01(static_cast<float>(currentHp) / static_cast<float>(std::max(maxHp.Get(), 1)));
  maxHp = std::max(1, SaturatingAdd(maxHp.Get(), change));
  if (currentHp > 0) currentHp = std::max(1, ScaleHalfEven(maxHp.Get(), left));
}

void PlayerStatsOnline::ServerSetHpForDuel(int32_t hp) {
  if (!ServerGuard() || isDead) return;
  currentHp = std::clamp(hp, 1, std::max(1, maxHp.Get()));
  // Some of it may belong to what was taken off meanwhile.
  stowed_.hp = std::min(stowed_.hull, SaturatingAdd(stowed_.hp, std::max(0, hp - maxHp)));
}

// Whoever changes the hull, the ship is as fast as what is left of it.
void PlayerStatsOnline::OnServerChange() {
  auto* movement = Sibling<ShipMovement>();
  if (!movement || isDead || maxHp < 1) return;
  const float share = static_cast<float>(currentHp) / static_cast<float>(maxHp);
  movement->hpPenaltyMultiplier = share > 0 && share <= kCrippledShare ? kCrippledSpeed : 1.0f;
}
