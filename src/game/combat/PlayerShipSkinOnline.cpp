#include "game/combat/PlayerShipSkinOnline.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "base/Files.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "common/operators/LiveConfig.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/Shelf.h"
#include "game/staff/AdminSystem.h"
#include "net/Network.h"

const ShipSkinDefinition* PlayerShipSkinOnline::GetSkin(int32_t skinId) {
  return ContentOf<Catalogue<ShipSkinDefinition>>().Find(skinId);
}

bool PlayerShipSkinOnline::HasSpecialSkin(int32_t skinId) const {
  return std::ranges::find(unlockedSpecialSkins.Get(), skinId) != unlockedSpecialSkins.Get().end();
}

// ---- Choosing

bool PlayerShipSkinOnline::MayWear(const ShipSkinDefinition& skin) const {
  if (skin.skinCategory == ShipSkinCategory::Special) return HasSpecialSkin(skin.skinId);
  if (skin.skinCategory == ShipSkinCategory::Admin) {
    const auto* staff = Sibling<AdminSystem>();
    return staff && staff->IsAdmin();
  }
  const auto* stats = Sibling<PlayerStatsOnline>();
  return stats && stats->eliteLevel >= skin.requiredEliteLevel;
}

void PlayerShipSkinOnline::ServerSelectSkin(int32_t skinId) {
  if (!ServerGuard()) return;
  const ShipSkinDefinition* skin = GetSkin(skinId);
  if (!skin || !MayWear(*skin)) return;
  if (skinId != selectedSkinId && PlayerEquipmentLoadoutOnline::ServerBlockManualEquipChange(object()))
    return;
  Wear(skinId);
  ServerSave();
}

void PlayerShipSkinOnline::Wear(int32_t skinId) {
  selectedSkinId = skinId;
  if (auto* bonuses = Sibling<ShipSkinBonusManager>()) bonuses->ServerApplySkinBonus(GetSkin(skinId));
}

void PlayerShipSkinOnline::ServerLeaveStaffSkin() {
  const ShipSkinDefinition* worn = GetSelectedSkin();
  if (worn && worn->skinCategory == ShipSkinCategory::Admin && !MayWear(*worn)) Wear(FallbackSkinId);
}

void PlayerShipSkinOnline::ServerUnlockSpecialSkin(int32_t skinId) {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  if (HasSpecialSkin(skinId)) return;
  unlockedSpecialSkins.Add(skinId);
  ServerSave();
  if (connection()) ToOwner<&PlayerShipSkinOnline::TargetOnSpecialSkinUnlocked>(skinId);
}

Shelf PlayerShipSkinOnline::ShelfFor(const Goods& goods) {
  return {INT64_MAX, [this, id = goods.SkinId()](int64_t, Caller) { ServerUnlockSpecialSkin(id); }};
}

Shelf PlayerShipSkinOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return {INT64_MAX, [accountId, id = goods.id](int64_t, Caller) {
            TakeOverOldFiles(accountId);
            std::string skins = PlayerSaveUtility::LoadString(accountId, "SpecialSkins");
            if (std::ranges::count(Split(skins, ','), id) > 0) return;
            if (!skins.empty()) skins += ',';
            PlayerSaveUtility::SaveString(accountId, "SpecialSkins", skins + id);
          }};
}

bool PlayerShipSkinOnline::ServerRevokeSpecialSkin(int32_t skinId) {
  if (!ServerGuard() || !IsLoaded()) return false;
  const auto& owned = unlockedSpecialSkins.Get();
  const auto found = std::ranges::find(owned, skinId);
  if (found == owned.end()) return false;
  unlockedSpecialSkins.Remove(found - owned.begin());
  if (selectedSkinId == skinId) Wear(FallbackSkinId);
  ServerSave();
  return true;
}

void PlayerShipSkinOnline::TargetOnSpecialSkinUnlocked(int32_t skinId) {
  const ShipSkinDefinition* skin = GetSkin(skinId);
  if (!skin) return;
  RewardMessageUI::Celebrate(
      ShipSkinNames::Localized(skin->skinName),
      FormatOrRaw(LocalizationManager::L("MSG_NEW_SKIN_WON",
                                         "🚢 Yeni gemi tasarımı kazandın! Burada görebilirsin: {0}"),
                  WhereToChange()));
}

std::string PlayerShipSkinOnline::WhereToChange() {
  return HudUi::L("Gemi", "Ship") + " > " + HudUi::L("Gemi Paneli", "Ship Panel") + " > " +
         HudUi::L("Tasarımlar", "Designs");
}

// ---- With the account

void PlayerShipSkinOnline::Load(int32_t accountId) {
  TakeOverOldFiles(accountId);
  unlockedSpecialSkins.Clear();
  const std::string ids = PlayerSaveUtility::LoadString(accountId, "SpecialSkins");
  for (const std::string_view id : Split(ids, ',')) {
    const auto skinId = ParseInt(id);
    if (skinId > 0 && !HasSpecialSkin(*skinId)) unlockedSpecialSkins.Add(*skinId);
  }
  if (GetSkin(BetaSkinId) && LiveConfig::IsBetaPlayer(accountId))
    After(0, [this] { ServerUnlockSpecialSkin(BetaSkinId); });  // once loaded: the captain is told

  const int32_t saved = PlayerSaveUtility::LoadInt(accountId, "SelectedSkin", selectedSkinId);
  const ShipSkinDefinition* skin = GetSkin(saved);
  Wear(skin ? saved : FallbackSkinId);
  ServerLeaveStaffSkin();
  LeaveSkinsTooHigh();
}

void PlayerShipSkinOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveInt(accountId, "SelectedSkin", selectedSkinId);
  PlayerSaveUtility::SaveString(accountId, "SpecialSkins",
                                fmt::format("{}", fmt::join(unlockedSpecialSkins.Get(), ",")));
}

// Skins once had files of their own. They are put aside when the account's file has what they say.
void PlayerShipSkinOnline::TakeOverOldFiles(int32_t accountId) {
  if (!PlayerSaveUtility::LoadString(accountId, "SpecialSkins").empty()) return;
  for (const auto& [name, category] :
       {std::pair("specialskins", "SpecialSkins"), std::pair("selectedskin", "SelectedSkin")}) {
    const Path file = Program::Current().dataFolder / fmt::format("{}_{}.dat", name, accountId);
    const auto text = ReadFile(file);
    if (!text) continue;
    PlayerSaveUtility::SaveString(accountId, category, Trim(*text));
    PlayerSaveUtility::FlushNow(accountId);
    std::error_code refusal;  // then it is read again, until the account has a special skin
    std::filesystem::rename(file, Path(file.string() + ".migrated"), refusal);
  }
  // … and before that a place among the server's preferences.
  Preferences& preferences = Program::Current().preferences;
  const std::string key = fmt::format("SpecialSkins_Account_{}", accountId),
                    oldest = preferences.GetText(key);
  if (oldest.empty() || !PlayerSaveUtility::LoadString(accountId, "SpecialSkins").empty()) return;
  PlayerSaveUtility::SaveString(accountId, "SpecialSkins", oldest);
  PlayerSaveUtility::FlushNow(accountId);
  preferences.Delete(key);
}

// An elite level that staff have taken back, or a skin that asks for more than before.
Routine PlayerShipSkinOnline::LeaveSkinsTooHigh() {
  const auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats) co_return;
  co_await Until{[stats] { return stats->IsStatsLoaded(); }};
  const ShipSkinDefinition* worn = GetSelectedSkin();
  const ShipSkinDefinition* earned = BestEliteSkin(stats->eliteLevel);
  if (!worn || !earned || worn->skinCategory != ShipSkinCategory::Elite || MayWear(*worn)) co_return;
  LogWarning("[SkinSelect] accountId={}: Elite tasarım {} şartı sağlanmıyor (elite {} < {}); {} seçildi.",
             Captain::Of(object()).account, worn->skinId, stats->eliteLevel.Get(), worn->requiredEliteLevel,
             earned->skinId);
  Wear(earned->skinId);
  ServerSave();
}
