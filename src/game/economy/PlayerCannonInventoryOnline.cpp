/*
 * Gives the shared EquipmentDepot what is particular to cannons: how many fit on the ship, which
 * ids have a name and how strong a cannon is. The base class receives both counts and kSaved
 * through the constructor and does the adding, removing and equipping. The limit is worked out
 * anew at each question, so a change in decks, blessings or castles counts at once.
 */
#include "game/economy/PlayerCannonInventoryOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/CannonDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/localization/HudUi.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/Shelf.h"
#include "game/islands/PlayerCastleOnline.h"

// The castle's share is rounded to a whole slot, a half going to the even neighbour, so 2.5 gives
// 2. Blessings or decks add nothing while their component is absent.
int32_t PlayerCannonInventoryOnline::CurrentMaxEquippedCannons() const {
  const auto* buffs = Sibling<PlayerTimedBuffOnline>();
  const auto* decks = Sibling<PlayerDeckOnline>();
  const int32_t castle = RoundHalfEven(PlayerCastleOnline::Get(object(), CastleStat::WeaponSlotsFlat));
  return ContentOf<PlayerShipTemplate>().maxEquippedCannons + castle +
         (buffs ? buffs->BonusCannonSlots() : 0) + (decks ? decks->GetTotalBonusCannons() : 0);
}

std::string PlayerCannonInventoryOnline::UnarmedAdvice() {
  return HudUi::L("Gemin silahsız! Depodaki topları Gemi Paneli'nden kuşan; deponda yoksa tüccardan al.",
                  "Your ship is unarmed! Equip depot cannons in the Ship Panel, or buy some from the "
                  "merchant.");
}

// Damage times hit chance over reload time, plus range. Bonuses of 10 and 5, 80% hits, 4 seconds
// and range 30 give 35 * 80 * 100 / 4 + 30 = 70030. The floor of 0.1 seconds prevents a division
// by zero, and an unknown id counts as 0.
int64_t PlayerCannonInventoryOnline::GetCannonPower(std::string_view cannonId) {
  const CannonDefinition* cannon = CannonDatabase::GetCannon(cannonId);
  if (!cannon) return 0;
  auto strength = static_cast<float>(cannon->nonHollowAmmoDamageBonus + 20 + cannon->hollowAmmoDamageBonus);
  strength = strength * static_cast<float>(std::clamp(cannon->hitChancePercent, 0, 100));
  strength = strength * 100;
  strength = strength / std::max(cannon->reloadSeconds, 0.1f);
  return int64_t{RoundHalfEven(strength)} + RoundHalfEven(cannon->range);
}

bool PlayerCannonInventoryOnline::ServerAddCannonToDepot(std::string_view cannonId, int32_t amount,
                                                         Caller caller) {
  // These checks only choose which warning is logged, one at most. The request goes on to
  // ServerAdd in each case, and its answer is what the caller gets.
  if (IsBlank(cannonId)) {
    LogWarning("[Cannon] ServerAddCannonToDepot: cannonId boş/null — top verilemedi.");
  } else if (amount < 1) {
    LogWarning("[Cannon] ServerAddCannonToDepot: '{}' için amount <= 0 ({}) — top verilemedi.", cannonId,
               amount);
  } else if (!NameOf(cannonId)) {
    LogWarning(
        "[Cannon] ServerAddCannonToDepot: '{}' CannonDatabase'de bulunamadı — top verilemedi. Eğer bu "
        "aslında bir TOP değil de mermi/eşya/zıpkın ise, kaynağındaki 'Kind' (Tür) alanının yanlışlıkla "
        "'Cannon' seçilmiş olabileceğini kontrol et.",
        cannonId);
  }
  return ServerAdd(cannonId, amount, caller);
}

void PlayerCannonInventoryOnline::ServerEnforceCannonLimit() {
  // Until the other modules are loaded, deck bonuses may still read as zero and cannons that do
  // fit would be taken off. An early call therefore does nothing, and another must follow after
  // loading.
  if (TotalEquipped() <= MostEquipped() || !AreAllLoaded(object())) return;
  const int64_t cannons = ServerTakeBackExcess();
  ServerNotice::ToOwner(
      identity(),
      HudUi::Pack("Gemide yer azaldı. Depoya inen en zayıf toplar: {0}",
                  "Less room on your ship. Weakest cannons now in the depot: {0}", {Grouped(cannons)}));
}

Shelf PlayerCannonInventoryOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return EquipmentDepot::ShelfAshore(accountId, goods, kSaved);
}

const std::string* PlayerCannonInventoryOnline::NameOf(std::string_view cannonId) const {
  const CannonDefinition* cannon = CannonDatabase::GetCannon(cannonId);
  return cannon ? &cannon->displayName : nullptr;
}
