#include "game/combat/PlayerRepairOnline.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/social/DuelManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "net/Network.h"

// ---- What the crew can do

bool PlayerRepairOnline::HasRepairman() const {
  const auto* buffs = Sibling<PlayerTimedBuffOnline>();
  return buffs && buffs->HasRepairmanJohn();
}

bool PlayerRepairOnline::IsPremium() const {
  const auto* premium = Sibling<PlayerPremiumOnline>();
  return premium && premium->IsPremium();
}

bool PlayerRepairOnline::CanMoveWhileRepairing() const {
  return HasRepairman() || IsPremium();
}

float PlayerRepairOnline::GetCurrentTickSeconds() const {
  const float seconds = HasRepairman() ? johnTickSeconds : ContentOf<PlayerShipTemplate>().tickSeconds;
  return IsPremium() ? seconds / 2 : seconds;
}

int32_t PlayerRepairOnline::GetCurrentHealPerTick() const {
  // Pirates do not hold up the crew.
  const bool isUnderFire = Clock::Current().NetworkTime() < hitByCaptainAt_ + PlayerStatsOnline::kAttackLasts;
  const int32_t heal = ContentOf<PlayerShipTemplate>().HealPerTick(HasRepairman(), isUnderFire);
  const float percent = PlayerCastleOnline::Get(object(), CastleStat::RepairSpeedPercent);
  return percent > 0 ? ScaleHalfEven(heal, percent / 100 + 1) : heal;
}

float PlayerRepairOnline::GetRepairCooldownFill01() const {
  if (!isRepairing) return 0;
  const double left = nextRepairTickTime - Clock::Current().NetworkTime();
  return Clamp01(static_cast<float>(left) / std::max(0.1f, GetCurrentTickSeconds()));
}

// ---- The own ship

void PlayerRepairOnline::OnServerStart() {
  if (auto* stats = Sibling<PlayerStatsOnline>())
    stats->serverDamaged.Subscribe(*this, [this](NetworkIdentity* attacker) { OnHit(attacker); });
}

// The captain would wait under fire for a crew that has stopped.
void PlayerRepairOnline::OnHit(const NetworkIdentity* attacker) {
  if (attacker && attacker->object().Get<PlayerStatsOnline>())
    hitByCaptainAt_ = Clock::Current().NetworkTime();
  if (!isRepairing) return;
  ServerCancelRepair();
  if (connection() && Sibling<PlayerStatsOnline>()->IsAfloat())
    ToOwner<&PlayerRepairOnline::TargetRepairBlockedByDamage>(damageLockoutSeconds);
}

void PlayerRepairOnline::CmdStartRepair() {
  isRepairing ? ServerCancelRepair() : ServerStartRepair();
}

void PlayerRepairOnline::ClientToggle() {
  const double now = Clock::Current().RealTime();
  const bool ends = isRepairing && now >= steersUntil_;
  steersUntil_ = ends ? now + Network::Current().roundTripTime() + 0.3 : 0;
  ToServer<&PlayerRepairOnline::CmdStartRepair>();
}

bool PlayerRepairOnline::IsDeafToOrders() const {
  return isRepairing && !CanMoveWhileRepairing() && Clock::Current().RealTime() >= steersUntil_;
}

bool PlayerRepairOnline::CanRepair() const {
  const auto* stats = Sibling<PlayerStatsOnline>();
  const auto* combat = Sibling<PlayerCombatOnline>();
  return stats && stats->IsAfloat() && stats->currentHp < stats->maxHp && !(combat && combat->autoAttacking);
}

void PlayerRepairOnline::ServerStartRepair() {
  const auto* stats = Sibling<PlayerStatsOnline>();
  if (!ServerGuard() || !stats || stats->IsDoomed() || stats->currentHp >= stats->maxHp) return;
  const double wait = damageLockoutSeconds - stats->SecondsSinceLastDamage();
  if (wait > 0) {
    if (connection()) ToOwner<&PlayerRepairOnline::TargetRepairBlockedByDamage>(static_cast<float>(wait));
    return;
  }
  if (auto* combat = Sibling<PlayerCombatOnline>()) combat->ServerForceStopAttack();
  if (auto* harpoons = Sibling<PlayerHarpoonOnline>()) harpoons->StopHarpoonServer();
  if (auto* movement = Sibling<ShipMovement>(); movement && !CanMoveWhileRepairing()) movement->StopNow();
  repair_.Stop();
  isRepairing = true;
  repair_ = Repair();
}

Routine PlayerRepairOnline::Repair() {
  while (CanRepair()) {
    const double tick = GetCurrentTickSeconds();
    nextRepairTickTime = Clock::Current().NetworkTime() + tick;
    co_await GameSeconds{tick};
    if (CanRepair()) Sibling<PlayerStatsOnline>()->ServerHeal(GetCurrentHealPerTick());
  }
  ServerCancelRepair();
}

void PlayerRepairOnline::ServerCancelRepair() {
  if (!ServerGuard() || !isRepairing) return;
  isRepairing = false;
  nextRepairTickTime = 0;
  repair_.Stop();
}

void PlayerRepairOnline::TargetRepairBlockedByDamage(float secondsLeft) {
  RewardMessageUI::Notify(
      FormatOrRaw(LocalizationManager::L("REPAIR_TOO_SOON_POPUP",
                                         "Hasar aldın — {0} saniye sonra tamire başlayabilirsin."),
                  Decimal(secondsLeft, "0.0")));
}

// ---- An ally's

std::optional<std::string> PlayerRepairOnline::WhyNotRepair(const NetworkIdentity& target) const {
  const auto* own = Sibling<PlayerStatsOnline>();
  const auto* ally = target.object().Get<PlayerStatsOnline>();
  if (&target == &identity() || !own || own->isDead || !ally ||
      DuelManager::AreDueling(object(), target.object()))
    return "";
  if (ally->isDead) return HudUi::Pack("Batık gemi tamir edilemez.", "A sunk ship cannot be repaired.");
  if (ally->currentHp >= ally->maxHp)
    return HudUi::Pack("Hedefin canı zaten dolu.", "The target is already at full health.");
  if (!PlayerGuildOnline::AreAllied(object(), target.object())) {
    return HudUi::Pack("Yalnız filo arkadaşını ya da dost filodan birini tamir edebilirsin.",
                       "You can only repair a fleet mate or a member of an allied fleet.");
  }
  const auto* location = Sibling<MapLocationOnline>();
  const float distance = CombatRange::Distance(object().position().Flat(), target.object().position().Flat());
  if (!location || !location->IsSameMap(target.object().Get<MapLocationOnline>()) ||
      distance > allyRepairRange)
    return HudUi::Pack("Hedef menzil dışında.", "The target is out of range.");
  return std::nullopt;
}

void PlayerRepairOnline::CmdRepairAlly(NetworkRef target) {
  NetworkIdentity* seen = target.SeenBy(connection());
  if (!seen) return;
  const auto tell = [this](std::string text) { ServerNotice::ToOwner(identity(), std::move(text)); };
  if (const auto refusal = WhyNotRepair(*seen)) return tell(*refusal);
  if (DuelManager::IsDueling(seen->object())) {
    return tell(HudUi::Pack("Düellodaki gemiyi kimse tamir edemez. Düellonun bitmesini bekle.",
                            "Nobody can repair a ship in a duel. Wait until the duel is over."));
  }
  if (Sibling<PlayerStatsOnline>()->SecondsSinceLastDamage() < damageLockoutSeconds) {
    return tell(HudUi::Pack("Hasar alırken müttefik tamiri yapılamaz.",
                            "You cannot repair an ally while taking damage."));
  }
  const double now = Clock::Current().NetworkTime();
  if (now < nextAllyRepairTime) {
    return tell(HudUi::Pack("Müttefik tamiri {0} sn sonra hazır.", "Ally repair is ready in {0} s.",
                            {std::to_string(static_cast<int>(std::ceil(nextAllyRepairTime - now)))}));
  }

  auto& ally = *seen->object().Get<PlayerStatsOnline>();
  const int32_t heal =
      std::min(ally.maxHp - ally.currentHp, std::max(1, ScaleHalfEven(ally.maxHp.Get(), allyRepairPercent)));
  ally.ServerHeal(heal);
  nextAllyRepairTime = now + allyRepairCooldownSeconds;
  ServerNotice::ToOwner(*seen,
                        HudUi::Pack("{0} gemini {1} can tamir etti.", "{0} repaired your ship for {1} HP.",
                                    {Captain::Of(object()).name, Grouped(heal)}));
  tell(HudUi::Pack("{0} gemisi {1} can tamir edildi.", "Repaired {0} for {1} HP.",
                   {Captain::Of(seen->object()).name, Grouped(heal)}));
}
