// What a captain is given once.
#include "game/server/PlayerSessionSaveOnline.h"

#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Object.h"
#include "engine/Routine.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"

Routine PlayerSessionSaveOnline::ServerGiveWhatIsDue() {
  constexpr int kTries = 60;
  const auto isReady = [this] {
    const auto* level = Sibling<PlayerLevelOnline>();
    return PlayerModule::AreAllLoaded(object()) && (!level || level->levelDataLoaded);
  };
  for (int tries = 0; tries < kTries; ++tries) {
    co_await GameSeconds{tries == 0 ? 1 : 0.5};
    if (!isReady()) continue;
    if (auto* quests = Sibling<PlayerQuestOnline>())
      quests->ServerRepairProgress(Captain::Of(object()).account);
    ServerNewCaptainKit();
    ServerTryAbyssLordPackage();
    co_return;
  }
}

void PlayerSessionSaveOnline::ServerNewCaptainKit() {
  constexpr int32_t kCannons = 20, kSails = 3;
  constexpr std::string_view kMark = "NewCaptainKit_v1";
  const int32_t account = Captain::AccountToSave(object());
  auto* cannons = Sibling<PlayerCannonInventoryOnline>();
  auto* sails = Sibling<PlayerShipInventoryOnline>();
  if (account < 1 || !cannons || !sails) return;
  if (PlayerSaveUtility::LoadInt(account, kMark) == 1) return;
  PlayerSaveUtility::SaveInt(account, kMark, 1);
  const auto* level = Sibling<PlayerLevelOnline>();
  // A pack that was bought before the first voyage makes no old captain.
  if (!isFirstVoyage_ && (cannons->OwnsAny() || (level && level->currentLevel > 1))) return;

  const auto context = ActivityLog::Context("new_captain_kit");
  cannons->ServerAddCannonToDepot("cannon_30", kCannons);
  cannons->ServerAutoEquipStrongestCannons();
  if (!sails->OwnsAny()) {
    sails->ServerAddSail("rig_sail", kSails);
    sails->ServerAutoEquipStrongestSails();
  }
  ServerSaveNow();
  auto* quests = Sibling<PlayerQuestOnline>();
  const bool hasQuest = quests && quests->ServerTryAcceptQuest("lv1_quest1");
  ActivityLog::Event(this, "player.new_captain_kit",
                     hasQuest ? "Yeni kaptan teçhizatı: 20 top, 3 yelken, İlk Av görevi"
                              : "Yeni kaptan teçhizatı: 20 top, 3 yelken");
}

void PlayerSessionSaveOnline::ServerTryAbyssLordPackage() {
  constexpr int32_t kLevel = 12, kSkin = 961;
  constexpr int64_t kPearl = 500'000, kGold = 20'000'000;
  constexpr std::string_view kMark = "AbyssLordPackage_v1";
  const int32_t account = Captain::AccountToSave(object());
  const auto* level = Sibling<PlayerLevelOnline>();
  auto* wallet = Sibling<PlayerWalletOnline>();
  if (account < 1 || !wallet || !level || !level->levelDataLoaded || level->currentLevel < kLevel) return;
  if (PlayerSaveUtility::LoadInt(account, kMark) == 1) return;
  // First of all, so that it is never given twice.
  PlayerSaveUtility::SaveInt(account, kMark, 1);
  const auto context = ActivityLog::Context("abyss_lord_package");
  wallet->ServerAddPearl(kPearl);
  wallet->ServerAddGold(kGold);
  if (auto* skins = Sibling<PlayerShipSkinOnline>()) skins->ServerUnlockSpecialSkin(kSkin);
  ServerSaveNow();
  ActivityLog::Event(
      this, "player.abyss_lord_package",
      Format("Uçurum Lordu paketi: {0:N0} inci, {1:N0} altın, tasarım {2}", kPearl, kGold, kSkin));
  if (connection()) ToOwner<&PlayerSessionSaveOnline::TargetAbyssLordPackage>(kPearl, kGold);
}

void PlayerSessionSaveOnline::TargetAbyssLordPackage(int64_t pearl, int64_t gold) {
  RewardMessageUI::Notify(FormatOrRaw(
      LocalizationManager::L(
          "MSG_ABYSS_LORD_PACKAGE",
          "12. seviye ödülü — Uçurum Lordu paketi: {0:N0} inci, {1:N0} altın ve Uçurum Dretnotu tasarımı!"),
      Grouped(pearl), Grouped(gold)));
}
