#include "game/economy/PlayerEquipmentLoadoutOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/ProgramLocal.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/EquipmentSetup.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "net/Network.h"

namespace {

struct Events {
  Event<int32_t> saved, applied;
};
const ProgramLocal<Events> events;

std::string CategoryOf(int32_t slot) {
  return "EquipmentLoadout_v1_" + std::to_string(slot);
}

}  // namespace

Event<int32_t>& PlayerEquipmentLoadoutOnline::LoadoutSaved() {
  return events->saved;
}
Event<int32_t>& PlayerEquipmentLoadoutOnline::LoadoutApplied() {
  return events->applied;
}

void PlayerEquipmentLoadoutOnline::Notify(std::string_view turkish, std::string_view english) {
  ServerNotice::ToOwner(identity(), HudUi::Pack(turkish, english));
}

// ---- When?

bool PlayerEquipmentLoadoutOnline::IsFighting(const Object& ship) {
  const auto* stats = ship.Get<PlayerStatsOnline>();
  const auto* guns = ship.Get<PlayerCombatOnline>();
  const auto* repair = ship.Get<PlayerRepairOnline>();
  const auto* harpoons = ship.Get<PlayerHarpoonOnline>();
  return (guns && guns->autoAttacking) || (harpoons && harpoons->autoFiring) ||
         (stats && stats->IsUnderAttack() && !(repair && repair->isRepairing));
}

bool PlayerEquipmentLoadoutOnline::ServerBlockManualEquipChange(const Object& ship) {
  if (!IsFighting(ship)) return false;
  if (auto* own = ship.Get<PlayerEquipmentLoadoutOnline>())
    own->Notify("Savaş sırasında ekipman değiştirilemez.", "Equipment cannot be changed during combat.");
  return true;
}

bool PlayerEquipmentLoadoutOnline::MayChange(int32_t slot) {
  const auto* stats = Sibling<PlayerStatsOnline>();
  if (slot < 0 || slot >= SlotCount || !stats) return false;
  if (stats->IsAfloat() && !IsFighting(object())) return true;
  Notify("Savaş veya ölüm sırasında düzen değiştirilemez.",
         "Setups cannot be changed during combat or while sunk.");
  return false;
}

// ---- Orders

void PlayerEquipmentLoadoutOnline::CmdSave(int32_t slot) {
  if (!MayChange(slot)) return;
  EquipmentSetup setup;
  if (const auto before = TryRead(profiles[slot])) {
    setup.displayName = before->displayName;
    setup.role = before->role;
  }
  setup.cannons = Sibling<PlayerCannonInventoryOnline>()->Equipped();
  setup.sails = Sibling<PlayerShipInventoryOnline>()->Equipped();
  setup.pirates = Sibling<PlayerPirateInventoryOnline>()->Equipped();
  const auto* ammo = Sibling<PlayerAmmoInventoryOnline>();
  const auto* harpoons = Sibling<PlayerHarpoonOnline>();
  if (ammo->CanSelectAmmo(ammo->selectedAmmoId)) setup.ammoId = ammo->selectedAmmoId;
  if (harpoons->CanSelectHarpoon(harpoons->selectedHarpoonId)) setup.harpoonId = harpoons->selectedHarpoonId;
  setup.hasTrophyLayout = true;
  setup.trophies = Sibling<PlayerTrophyOnline>()->ServerCaptureAssignments();
  Store(slot, setup);
  Notify("Ekipman düzeni kaydedildi.", "Equipment setup saved.");
  if (connection()) ToOwner<&PlayerEquipmentLoadoutOnline::TargetLoadoutSaved>(slot);
}

void PlayerEquipmentLoadoutOnline::CmdCustomize(int32_t slot, std::string name, int32_t role) {
  name = Trim(name);
  if (!IsValidName(name) || role < 0 || role > 3 || !MayChange(slot)) return;
  auto setup = TryRead(profiles[slot]);
  if (!setup) return;
  setup->displayName = std::move(name);
  setup->role = role;
  Store(slot, *setup);
  Notify("Düzen adı ve rolü kaydedildi.", "Setup name and role saved.");
}

void PlayerEquipmentLoadoutOnline::CmdApply(int32_t slot) {
  if (!MayChange(slot)) return;
  const auto setup = TryRead(profiles[slot]);
  if (!setup) return;
  auto& ammo = *Sibling<PlayerAmmoInventoryOnline>();
  auto& harpoons = *Sibling<PlayerHarpoonOnline>();
  if ((!setup->ammoId.empty() && !ammo.CanSelectAmmo(setup->ammoId)) ||
      (!setup->harpoonId.empty() && !harpoons.CanSelectHarpoon(setup->harpoonId))) {
    return Notify("Düzendeki gülle veya zıpkın tükenmiş. Envanter değiştirilmedi.",
                  "Saved ammunition or harpoon is unavailable. Inventory was not changed.");
  }
  auto& cannons = *Sibling<PlayerCannonInventoryOnline>();
  auto& sails = *Sibling<PlayerShipInventoryOnline>();
  auto& pirates = *Sibling<PlayerPirateInventoryOnline>();
  if (!cannons.CanEquipExactly(setup->cannons) || !sails.CanEquipExactly(setup->sails) ||
      !pirates.CanEquipExactly(setup->pirates)) {
    return Notify("Düzendeki ekipman eksik veya yuva sınırı yetersiz. Envanter değiştirilmedi.",
                  "Equipment is missing or capacity is insufficient. Inventory was not changed.");
  }
  auto& trophies = *Sibling<PlayerTrophyOnline>();
  if (setup->hasTrophyLayout && !trophies.ServerCanApplyAssignments(setup->trophies)) {
    return Notify(
        "Düzendeki kupa yerleşimi artık geçerli değil (slot/kupa seviyesi). Hiçbir şey değiştirilmedi.",
        "The saved trophy layout is no longer valid (slot/trophy level). Nothing was changed.");
  }
  if (auto* movement = Sibling<ShipMovement>()) movement->StopNow();
  if (auto* repair = Sibling<PlayerRepairOnline>()) repair->ServerCancelRepair();
  PlayerSaveUtility::SaveTogether([&] {
    cannons.ServerEquipExactly(setup->cannons);
    sails.ServerEquipExactly(setup->sails);
    pirates.ServerEquipExactly(setup->pirates);
    if (setup->hasTrophyLayout) trophies.ServerApplyAssignments(setup->trophies);
    if (!setup->ammoId.empty()) ammo.ServerSelectAmmo(setup->ammoId);
    if (!setup->harpoonId.empty()) harpoons.ServerSelectHarpoon(setup->harpoonId);
    ammo.ServerSave();
    harpoons.ServerSave();
  });
  ActivityLog::Event(this, "equipment.loadout", Format("Ekipman düzeni uygulandı: {0}", slot + 1));
  Notify("Ekipman düzeni uygulandı.", "Equipment setup applied.");
  if (connection()) ToOwner<&PlayerEquipmentLoadoutOnline::TargetLoadoutApplied>(slot);
}

// ---- The texts

bool PlayerEquipmentLoadoutOnline::IsValidName(std::string_view name) {
  constexpr size_t kLongest = 24;
  constexpr unsigned char kDelete = 0x7F, kRarePlanes = 0xF0;  // emoji begin there: the font has none
  const auto isBad = [](unsigned char each) {
    return each < ' ' || each == '<' || each == '>' || each == kDelete || each >= kRarePlanes;
  };
  return Utf16Length(name) <= kLongest && IsValidUtf8(name) && std::ranges::none_of(name, isBad);
}

std::optional<EquipmentSetup> PlayerEquipmentLoadoutOnline::TryRead(const std::string& json) {
  constexpr size_t kLongest = 50'000, kMostEntries = 200;
  if (json.empty() || json.size() > kLongest) return std::nullopt;
  try {
    auto setup = FromJson<EquipmentSetup>(json);
    const size_t most =
        std::max({setup.cannons.size(), setup.sails.size(), setup.pirates.size(), setup.trophies.size()});
    const bool isGood = setup.version >= 1 && setup.version <= 2 && most <= kMostEntries && setup.role >= 0 &&
                        setup.role <= 3 && IsValidName(setup.displayName);
    return isGood ? std::optional(std::move(setup)) : std::nullopt;
  } catch (const JsonError&) {
    return std::nullopt;
  }
}

void PlayerEquipmentLoadoutOnline::Store(int32_t slot, const EquipmentSetup& setup) {
  profiles.Set(slot, ToJson(setup));
  ServerSave();
}

void PlayerEquipmentLoadoutOnline::Load(int32_t accountId) {
  profiles.Clear();
  for (int32_t slot = 0; slot < SlotCount; ++slot) {
    std::string json = PlayerSaveUtility::LoadString(accountId, CategoryOf(slot));
    profiles.Add(TryRead(json) ? std::move(json) : std::string());
  }
}

void PlayerEquipmentLoadoutOnline::Save(int32_t accountId) {
  for (int32_t slot = 0; slot < SlotCount; ++slot) {
    // One that cannot be read is kept as it is.
    if (!profiles[slot].empty()) PlayerSaveUtility::SaveString(accountId, CategoryOf(slot), profiles[slot]);
  }
}
