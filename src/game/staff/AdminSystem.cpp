#include "game/staff/AdminSystem.h"

#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "net/NetworkIdentity.h"

AdminSystem* AdminSystem::OfAccount(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  return captain ? captain.ship->object().Get<AdminSystem>() : nullptr;
}

std::string AdminSystem::GetAdminDisplayName() const {
  const std::string name = Captain::Of(object()).name;
  return IsBlank(name) ? "Admin" : name;
}

void AdminSystem::Answer(std::string text) {
  ServerNotice::ToOwner(identity(), std::move(text));
}

Routine AdminSystem::ChangeAccount(int32_t accountId, std::function<void()> change) {
  if (accountId < 1) co_return;
  co_await PlayerSaveUtility::ReadAhead(accountId);
  if (!PlayerSaveUtility::IsWriteLocked(accountId)) {
    change();
    co_return;
  }
  Answer(HudUi::Pack("Hesabın kayıt dosyası okunamıyor, önce onarılmalı.",
                     "The account's file cannot be read and has to be repaired first."));
}

// ---- Roles

Routine AdminSystem::ServerCheckAdmin() {
  if (!StaffList::KnowsDefaultAdmins()) co_await Until{StaffList::KnowsDefaultAdmins};
  const Captain captain = Captain::Of(object());
  if (StaffList::IsDefaultAdmin(captain.account)) {
    role = StaffRole::Admin;
  } else {
    const int32_t saved = PlayerSaveUtility::LoadInt(captain.account, "StaffRole");
    role = static_cast<StaffRole>(std::clamp(saved, 0, 2));
  }
  StaffList::Enter(captain.account, captain.name, role);
}

void AdminSystem::ServerSetStaffRole(int32_t accountId, StaffRole newRole) {
  if (StaffList::IsDefaultAdmin(accountId)) return;
  PlayerSaveUtility::SaveInt(accountId, "StaffRole", static_cast<int32_t>(newRole));
  PlayerSaveUtility::Flush(accountId);
  if (auto* captain = OfAccount(accountId)) captain->role = newRole;
  StaffList::Enter(accountId, Captain::AtSea(accountId).name, newRole);
}
