#include "game/combat/PlayerTimedBuffOnline.h"

#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "net/Network.h"

namespace {

constexpr int64_t kDay = 86'400;
constexpr std::string_view kRepairman = "Buff_RepairmanJohn";

// From the end of what there is, or from now.
int64_t ExtendFrom(int64_t end, int64_t now, int32_t days) {
  return std::max(end, now) + kDay * days;
}

// 0 without a membership.
int64_t PremiumEnd(const Object& ship) {
  const auto* premium = ship.Get<PlayerPremiumOnline>();
  return premium && premium->IsPremium() ? premium->premiumExpireUnix.Get() : 0;
}

}  // namespace

float PlayerTimedBuffOnline::GetReloadMultiplier() const {
  const int64_t now = Clock::UnixNow();
  return now < gunLoaderEndUnix ? 0.6f : now < fuseBoyEndUnix ? 0.8f : 1.0f;
}

// ---- Adding. What comes before the account is loaded loads it first

void PlayerTimedBuffOnline::ServerAddCrystalBlessingDays(int32_t days) {
  if (!ServerGuard() || days < 1) return;
  ServerLoadFirst();
  crystalBlessingEndUnix = ExtendFrom(crystalBlessingEndUnix, Clock::UnixNow(), days);
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerAddMojoDeckDays(int32_t days) {
  if (!ServerGuard() || days < 1) return;
  ServerLoadFirst();
  mojoDeckEndUnix = ExtendFrom(mojoDeckEndUnix, Clock::UnixNow(), days);
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerAddRepairmanJohnDays(int32_t days) {
  if (!ServerGuard() || days < 1) return;
  ServerLoadFirst();
  repairmanJohnEndUnix =
      std::max(PremiumEnd(object()), ExtendFrom(repairmanJohnEndUnix, Clock::UnixNow(), days));
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerSyncRepairmanJohnToPremium() {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  const int64_t end = PremiumEnd(object());
  if (!HasRepairmanJohn() || end <= repairmanJohnEndUnix) return;
  repairmanJohnEndUnix = end;
  ServerChanged();
}

void PlayerTimedBuffOnline::SyncRepairmanJohnAshore(int32_t accountId, int64_t premiumEnd) {
  const int64_t end = PlayerSaveUtility::LoadLong(accountId, kRepairman);
  if (end > Clock::UnixNow() && end < premiumEnd)
    PlayerSaveUtility::SaveLong(accountId, kRepairman, premiumEnd);
}

void PlayerTimedBuffOnline::ServerAddFuseBoyDays(int32_t days) {
  if (!ServerGuard() || days < 1) return;
  ServerLoadFirst();
  fuseBoyEndUnix = ExtendFrom(std::max(fuseBoyEndUnix, gunLoaderEndUnix), Clock::UnixNow(), days);
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerAddGunLoaderDays(int32_t days) {
  if (!ServerGuard() || days < 1) return;
  ServerLoadFirst();
  const int64_t from = std::max(gunLoaderEndUnix.Get(), Clock::UnixNow());
  const int64_t fuseBoyWaits = fuseBoyEndUnix - from;
  gunLoaderEndUnix = from + kDay * days;
  if (fuseBoyWaits > 0) fuseBoyEndUnix = gunLoaderEndUnix + fuseBoyWaits;
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerUnlockGunnerSupport() {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  hasGunnerSupport = true;
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerClearCrystalBlessing() {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  crystalBlessingEndUnix = 0;
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerClearAllBuffs() {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  for (auto* end :
       {&crystalBlessingEndUnix, &repairmanJohnEndUnix, &mojoDeckEndUnix, &fuseBoyEndUnix, &gunLoaderEndUnix})
    *end = 0;
  hasGunnerSupport = false;
  ServerChanged();
}

void PlayerTimedBuffOnline::ServerChanged() {
  ServerSave();
  ServerRefreshAllBonuses();
}

// ---- At work

void PlayerTimedBuffOnline::OnServerStart() {
  constexpr double kInterval = 0.5;  // how late an end is noticed
  Every(kInterval, kInterval, [this] { ServerRefreshAllBonuses(); });
}

void PlayerTimedBuffOnline::ServerRefreshAllBonuses() {
  if (auto* movement = Sibling<ShipMovement>())
    movement->timedBuffSpeedMultiplier = IsCrystalBlessingActive() ? crystalSpeedMultiplier : 1.0f;
  if (auto* cannons = Sibling<PlayerCannonInventoryOnline>()) cannons->ServerEnforceCannonLimit();
}

// ---- With the account

void PlayerTimedBuffOnline::Load(int32_t accountId) {
  crystalBlessingEndUnix = PlayerSaveUtility::LoadLong(accountId, "Buff_Crystal");
  repairmanJohnEndUnix = PlayerSaveUtility::LoadLong(accountId, kRepairman);
  fuseBoyEndUnix = PlayerSaveUtility::LoadLong(accountId, "Buff_FuseBoy");
  gunLoaderEndUnix = PlayerSaveUtility::LoadLong(accountId, "Buff_GunLoader");
  mojoDeckEndUnix = PlayerSaveUtility::LoadLong(accountId, "Buff_MojoDeck");
  hasGunnerSupport = PlayerSaveUtility::LoadInt(accountId, "Support_Gunner") == 1;
  ServerRefreshAllBonuses();
}

void PlayerTimedBuffOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, "Buff_Crystal", crystalBlessingEndUnix);
  PlayerSaveUtility::SaveLong(accountId, kRepairman, repairmanJohnEndUnix);
  PlayerSaveUtility::SaveLong(accountId, "Buff_FuseBoy", fuseBoyEndUnix);
  PlayerSaveUtility::SaveLong(accountId, "Buff_GunLoader", gunLoaderEndUnix);
  PlayerSaveUtility::SaveLong(accountId, "Buff_MojoDeck", mojoDeckEndUnix);
  PlayerSaveUtility::SaveInt(accountId, "Support_Gunner", hasGunnerSupport ? 1 : 0);
}
