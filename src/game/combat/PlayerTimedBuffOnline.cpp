#include "game/combat/PlayerTimedBuffOnline.h"

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/Shelf.h"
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

Shelf PlayerTimedBuffOnline::ShelfFor(const Goods& goods) {
  if (goods.id == "gunner_support") {
    return {.room = !hasGunnerSupport,
            .add = [this](int64_t, Caller) { ServerUnlockGunnerSupport(); },
            .refusal = HudUi::Pack("Topçu desteği zaten kalıcı olarak aktif; ödeme alınmadı.",
                                   "Gunner support is already permanently active; nothing was charged."),
            .success = L("MARKET_GUNNER_SUPPORT_ACTIVATED", "Topçu desteği aktif edildi.")};
  }
  struct Crew {
    std::string_view id;
    void (PlayerTimedBuffOnline::*add)(int32_t days);
    std::string_view key, turkish;
  };
  constexpr Crew kCrews[] = {
      {"repairman_john", &PlayerTimedBuffOnline::ServerAddRepairmanJohnDays,
       "MARKET_REPAIRMAN_JOHN_ACTIVATED", "Tamirci John {0} gün aktif edildi."},
      {"fuse_boy", &PlayerTimedBuffOnline::ServerAddFuseBoyDays, "MARKET_FUSE_BOY_ACTIVATED",
       "Fuse Boy {0} gün aktif edildi."},
      {"gun_loader", &PlayerTimedBuffOnline::ServerAddGunLoaderDays, "MARKET_GUN_LOADER_ACTIVATED",
       "Gun Loader {0} gün aktif edildi."},
      {"crystal_blessing", &PlayerTimedBuffOnline::ServerAddCrystalBlessingDays,
       "MARKET_CRYSTAL_BLESSING_ACTIVATED", "Kristal Nimeti {0} günlük aktif edildi."}};
  const auto* crew = std::ranges::find(kCrews, goods.id, &Crew::id);
  if (crew == std::end(kCrews)) return {};
  Shelf shelf = {
      .room = INT32_MAX,
      .add = [this, add = crew->add](int64_t days, Caller) { (this->*add)(static_cast<int32_t>(days)); },
      .success = FormatOrRaw(L(crew->key, crew->turkish), goods.amount)};
  const int64_t wait = goods.id == "fuse_boy" ? GetGunLoaderRemainingSeconds() : 0;
  if (goods.id == "repairman_john" && PremiumEnd(object()) > 0) {
    shelf.success = L("MARKET_REPAIRMAN_JOHN_PREMIUM_SYNCED",
                      "Tamirci John aktif edildi! Premium'un süresi boyunca geçerli.");
  } else if (wait > 0) {
    shelf.success = FormatOrRaw(
        L("MARKET_FUSE_BOY_WAITS", "Fuse Boy {0} gün çalışacak. Gun Loader gidince başlar, kalan gün: {1}"),
        goods.amount, (wait + kDay - 1) / kDay);
  }
  return shelf;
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
