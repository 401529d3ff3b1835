// What the session keeps of the ship itself, and what a captain is given once.
#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogues.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Program.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

using Stock = SyncedMap<std::string, int32_t>;

std::string CategoryOf(std::string_view prefix, std::string_view id) {
  return std::string(prefix) + PlayerSaveUtility::CleanKey(id);
}

// A stock that was never saved stays as the ship was built with it. What a new captain bought ashore comes on
// top of that.
template <class Catalogue>
void LoadStock(int32_t accountId, bool isNew, std::string_view prefix, const Catalogue& catalogue,
               Stock& stock) {
  const auto isSaved = [&](const auto& each) {
    return PlayerSaveUtility::HasKey(accountId, CategoryOf(prefix, Catalogue::IdOf(each)));
  };
  if (std::ranges::none_of(catalogue, isSaved)) return;
  if (!isNew) stock.Clear();
  for (const auto& each : catalogue) {
    const std::string& id = Catalogue::IdOf(each);
    const int32_t count = PlayerSaveUtility::LoadInt(accountId, CategoryOf(prefix, id));
    const int32_t* aboard = stock.Find(id);
    if (count > 0) stock.Set(id, SaturatingAdd(aboard ? *aboard : 0, count));
  }
}

template <class Catalogue>
void SaveStock(int32_t accountId, std::string_view prefix, const Catalogue& catalogue, const Stock& stock) {
  for (const auto& each : catalogue) {
    const int32_t* count = stock.Find(Catalogue::IdOf(each));
    PlayerSaveUtility::SaveInt(accountId, CategoryOf(prefix, Catalogue::IdOf(each)), count ? *count : 0);
  }
  // What the designers have taken from the catalogue may come back.
  for (const auto& [id, count] : stock) PlayerSaveUtility::SaveInt(accountId, CategoryOf(prefix, id), count);
}

void LoadChoice(int32_t accountId, std::string_view category, Synced<std::string>& choice) {
  if (std::string saved = PlayerSaveUtility::LoadString(accountId, category); !saved.empty())
    choice = std::move(saved);
}

void SaveChoice(int32_t accountId, std::string_view category, const std::string& choice) {
  if (!choice.empty()) PlayerSaveUtility::SaveString(accountId, category, choice);
}

}  // namespace

// ---- The ship

void PlayerSessionSaveOnline::LoadShip(int32_t accountId, bool isNew) {
  if (auto* stats = object().Get<PlayerStatsOnline>()) {
    stats->currentHp = std::max(1, PlayerSaveUtility::LoadInt(accountId, "Hp", stats->currentHp));
    stats->isDead = false;
  }
  if (auto* ammo = object().Get<PlayerAmmoInventoryOnline>()) {
    LoadStock(accountId, isNew, "Ammo_", Content().ammunition, ammo->ammoAmounts);
    LoadChoice(accountId, "SelectedAmmo", ammo->selectedAmmoId);
  }
  if (auto* items = object().Get<PlayerItemInventoryOnline>()) {
    LoadStock(accountId, isNew, "Item_", Content().items, items->itemAmounts);
  }
  if (auto* harpoons = object().Get<PlayerHarpoonOnline>()) {
    LoadStock(accountId, isNew, "Harpoon_", Content().harpoons, harpoons->inventory);
    if (!Content().harpoons.IsEmpty()) harpoons->selectedHarpoonId = Content().harpoons[0].harpoonId;
    LoadChoice(accountId, "SelectedHarpoon", harpoons->selectedHarpoonId);
  }
  if (auto* premium = object().Get<PlayerPremiumOnline>()) {
    premium->premiumExpireUnix = PlayerSaveUtility::LoadLong(accountId, "PremiumExpire");
  }
}

void PlayerSessionSaveOnline::SaveShip(int32_t accountId) const {
  if (const auto* stats = object().Get<PlayerStatsOnline>()) {
    PlayerSaveUtility::SaveInt(accountId, "Hp", std::max(1, stats->currentHp.Get()));
  }
  if (const auto* ammo = object().Get<PlayerAmmoInventoryOnline>()) {
    SaveStock(accountId, "Ammo_", Content().ammunition, ammo->ammoAmounts);
    SaveChoice(accountId, "SelectedAmmo", ammo->selectedAmmoId);
  }
  if (const auto* items = object().Get<PlayerItemInventoryOnline>()) {
    SaveStock(accountId, "Item_", Content().items, items->itemAmounts);
  }
  if (const auto* harpoons = object().Get<PlayerHarpoonOnline>()) {
    SaveStock(accountId, "Harpoon_", Content().harpoons, harpoons->inventory);
    SaveChoice(accountId, "SelectedHarpoon", harpoons->selectedHarpoonId);
  }
  if (const auto* premium = object().Get<PlayerPremiumOnline>()) {
    PlayerSaveUtility::SaveLong(accountId, "PremiumExpire", premium->premiumExpireUnix);
  }
}

// ---- What is given once

Routine PlayerSessionSaveOnline::ServerGiveWhatIsDue() {
  constexpr int kTries = 60;
  const auto isReady = [this] {
    const auto modules = object().GetAllBelow<PlayerModule>();
    const auto* level = object().Get<PlayerLevelOnline>();
    return std::ranges::all_of(modules, &PlayerModule::IsLoaded) && (!level || level->levelDataLoaded);
  };
  for (int tries = 0; tries < kTries; ++tries) {
    co_await GameSeconds{tries == 0 ? 1 : 0.5};
    if (!isReady()) continue;
    ServerNewCaptainKit();
    ServerTryAbyssLordPackage();
    co_return;
  }
}

void PlayerSessionSaveOnline::ServerNewCaptainKit() {
  constexpr int32_t kCannons = 20, kSails = 3;
  constexpr std::string_view kMark = "NewCaptainKit_v1";
  const auto* player = object().Get<PlayerIdentityOnline>();
  auto* cannons = object().Get<PlayerCannonInventoryOnline>();
  auto* sails = object().Get<PlayerShipInventoryOnline>();
  if (!player->MaySave() || !cannons || !sails) return;
  if (PlayerSaveUtility::LoadInt(player->playerId, kMark) == 1) return;
  PlayerSaveUtility::SaveInt(player->playerId, kMark, 1);
  const auto* level = object().Get<PlayerLevelOnline>();
  if (cannons->OwnsAny() || (level && level->currentLevel > 1)) return;  // no new captain

  cannons->ServerAddCannonToDepot("cannon_30", kCannons);
  cannons->ServerAutoEquipStrongestCannons();
  if (!sails->OwnsAny()) {
    sails->ServerAddSail("rig_sail", kSails);
    sails->ServerAutoEquipStrongestSails();
  }
  ServerSaveNow();
  auto* quests = object().Get<PlayerQuestOnline>();
  const bool hasQuest = quests && quests->ServerTryAcceptQuest("lv1_quest1");
  ActivityLog::Event(this, "player.new_captain_kit",
                     hasQuest ? "Yeni kaptan teçhizatı: 20 top, 3 yelken, İlk Av görevi"
                              : "Yeni kaptan teçhizatı: 20 top, 3 yelken");
}

void PlayerSessionSaveOnline::ServerTryAbyssLordPackage() {
  constexpr int32_t kLevel = 12, kSkin = 961;
  constexpr int64_t kPearl = 500'000, kGold = 20'000'000;
  constexpr std::string_view kMark = "AbyssLordPackage_v1";
  const auto* player = object().Get<PlayerIdentityOnline>();
  const auto* level = object().Get<PlayerLevelOnline>();
  auto* wallet = object().Get<PlayerWalletOnline>();
  if (!player->MaySave() || !wallet || !level || !level->levelDataLoaded || level->currentLevel < kLevel)
    return;
  if (PlayerSaveUtility::LoadInt(player->playerId, kMark) == 1) return;
  // First of all, so that it is never given twice.
  PlayerSaveUtility::SaveInt(player->playerId, kMark, 1);
  wallet->ServerAddPearl(kPearl);
  wallet->ServerAddGold(kGold);
  if (auto* skins = object().Get<PlayerShipSkinOnline>()) skins->ServerUnlockSpecialSkin(kSkin);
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
      pearl, gold));
}
