// What a captain has learned from fighting.
#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/localization/ShipSkinNames.h"
#include "common/saving/PlayerModule.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "net/Network.h"

Routine PlayerStatsOnline::LoadOnceSignedIn() {
  co_await Until{[this] { return Captain::AccountToSave(object()) > 0; }};
  const int32_t accountId = Captain::AccountToSave(object());
  LoadExperience(accountId);
  const int32_t savedHp = PlayerSaveUtility::LoadInt(accountId, "Hp", INT32_MAX);
  // The hull is as strong as decks, trophies, castles and the skin make it. Before they are there, the saved
  // HP would not fit.
  co_await Until{[this] { return PlayerModule::AreAllLoaded(object()); }};
  if (!isDead) currentHp = std::clamp(savedHp, 1, maxHp.Get());
}

void PlayerStatsOnline::LoadExperience(int32_t accountId) {
  elitePoint = PlayerSaveUtility::LoadInt(accountId, "ElitePoint");
  eliteLevel = CalculateEliteLevel(elitePoint);
  totalElitePoint = PlayerSaveUtility::LoadLong(accountId, "TotalElitePoint");
  maxXp = std::max(1, PlayerSaveUtility::LoadInt(accountId, "MaxXp", maxXp));
  currentXp = std::clamp(PlayerSaveUtility::LoadInt(accountId, "CurrentXp"), 0, maxXp.Get());
  totalXp = PlayerSaveUtility::LoadLong(accountId, "TotalXp");
  // Accounts from before there were totals.
  if (totalElitePoint < 1) totalElitePoint = elitePoint.Get();
  if (totalXp < 1) totalXp = currentXp.Get();
  eliteLoaded = xpLoaded = true;
  ServerForceSaveNow();
  ServerAddElitePoint(std::exchange(earlyElitePoints_, 0));
  ServerAddXp(std::exchange(earlyXp_, 0));
  serverExperienceChanged.Raise(0);
}

void PlayerStatsOnline::ServerForceSaveNow() {
  const int32_t accountId = Captain::AccountToSave(object());
  if (!IsStatsLoaded() || accountId < 1) return;
  PlayerSaveUtility::SaveIntGuarded(accountId, "ElitePoint", elitePoint);
  PlayerSaveUtility::SaveLongGuarded(accountId, "TotalElitePoint", totalElitePoint);
  PlayerSaveUtility::SaveInt(accountId, "CurrentXp", currentXp);
  PlayerSaveUtility::SaveInt(accountId, "MaxXp", maxXp);
  PlayerSaveUtility::SaveLongGuarded(accountId, "TotalXp", totalXp);
  PlayerSaveUtility::Flush(accountId);
}

void PlayerStatsOnline::ServerAddXp(int32_t amount) {
  if (!ServerGuard() || amount <= 0) return;
  if (!xpLoaded) {
    earlyXp_ = SaturatingAdd(earlyXp_, amount);
    return;
  }
  totalXp = SaturatingAdd<int64_t>(totalXp, amount);
  ServerForceSaveNow();
  serverExperienceChanged.Raise(amount);
}

void PlayerStatsOnline::ServerAddElitePoint(int32_t amount) {
  if (!ServerGuard() || amount <= 0) return;
  if (!eliteLoaded) {
    earlyElitePoints_ = SaturatingAdd(earlyElitePoints_, amount);
    return;
  }
  const int32_t before = eliteLevel;
  TakeElitePoints(SaturatingAdd(elitePoint.Get(), amount));
  ServerForceSaveNow();
  serverExperienceChanged.Raise(0);
  for (int32_t level = before + 1; connection() && level <= eliteLevel; ++level)
    ToOwner<&PlayerStatsOnline::TargetEliteLevelReached>(level);
}

void PlayerStatsOnline::TargetEliteLevelReached(int32_t level) {
  const ShipSkinDefinition* ship = BestEliteSkin(level);
  if (!ship) return;
  RewardMessageUI::Celebrate(
      Format(HudUi::L("Elit {0}: {1}", "Elite {0}: {1}"), level, ShipSkinNames::Localized(ship->skinName)),
      Format(HudUi::L("Yeni gemin hazır. Seçmek için: {0}", "Your new ship is ready. Choose it under {0}"),
             PlayerShipSkinOnline::WhereToChange()));
}

void PlayerStatsOnline::TakeElitePoints(int32_t points) {
  elitePoint = points;
  totalElitePoint = std::max<int64_t>(totalElitePoint, points);
  eliteLevel = CalculateEliteLevel(points);
}

void PlayerStatsOnline::ServerSetElitePoint(int32_t value) {
  const int32_t accountId = Captain::AccountToSave(object()), before = elitePoint;
  if (!ServerGuard() || !eliteLoaded || accountId < 1) return;
  totalElitePoint = 0;
  TakeElitePoints(std::max(0, value));
  PlayerSaveUtility::SaveInt(accountId, "ElitePoint", elitePoint);
  PlayerSaveUtility::SaveLong(accountId, "TotalElitePoint", totalElitePoint);
  PlayerSaveUtility::Flush(accountId);
  LogWarning("[PlayerStatsOnline] Elit puan ELLE ayarlandı: accountId={} {} -> {} (admin işlemi).", accountId,
             before, elitePoint.Get());
  serverExperienceChanged.Raise(0);
}

void PlayerStatsOnline::ServerSetTotalXp(int64_t value) {
  const int32_t accountId = Captain::AccountToSave(object());
  const int64_t before = totalXp;
  if (!ServerGuard() || !xpLoaded || accountId < 1) return;
  totalXp = std::max<int64_t>(0, value);
  PlayerSaveUtility::SaveLong(accountId, "TotalXp", totalXp);
  PlayerSaveUtility::Flush(accountId);
  LogWarning("[PlayerStatsOnline] Toplam XP ELLE ayarlandı: accountId={} {} -> {} (admin işlemi).", accountId,
             before, totalXp.Get());
  serverExperienceChanged.Raise(0);
}
