#include "game/staff/AdminSystem.h"

#include <algorithm>

#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/localization/HudUi.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/ProgramLocal.h"
#include "game/staff/CaptainsShipParts.h"

namespace {

const ProgramLocal<AdminSystem::Answers> answers;

}  // namespace

AdminSystem::Answers& AdminSystem::Heard() {
  return *answers;
}

AdminSystem* AdminSystem::OfAccount(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  return captain ? captain.ship->object().Get<AdminSystem>() : nullptr;
}

bool AdminSystem::IsTaken(int32_t accountId) {
  return Captain::AtSea(accountId) || PlayerSaveUtility::SaveFileExists(accountId);
}

std::string AdminSystem::GetAdminDisplayName() const {
  const std::string name = Captain::Of(object()).name;
  return IsBlank(name) ? "Admin" : name;
}

void AdminSystem::OnServerStart() {
  OnlineAccounts::Events().onlineCountChanged.Subscribe(*this, [this](int count) {
    if (IsModerator()) ToOwner<&AdminSystem::TargetOnlineCount>(count);
  });
}

// ---- What all commands need

void AdminSystem::Answer(std::string text) {
  if (!text.empty()) ServerNotice::ToOwner(identity(), std::move(text));
}

void AdminSystem::DoTo(int32_t accountId, const Act& act) {
  const Captain captain = Captain::AtSea(accountId);
  const bool isHere = captain && captain.ship->owner() && IsCaptainLoaded(captain.ship->object());
  Answer(isHere ? act(captain.ship->object(), captain.name) : "Oyuncu online değil veya bulunamadı.");
}

Routine AdminSystem::ChangeAccount(int32_t accountId, std::function<std::string()> change) {
  if (accountId < 1) co_return;
  co_await PlayerSaveUtility::ReadAhead(accountId);
  if (!IsModerator()) co_return;  // meanwhile he has lost his role
  Answer(PlayerSaveUtility::IsWriteLocked(accountId)
             ? HudUi::Pack("Hesabın kayıt dosyası okunamıyor, önce onarılmalı.",
                           "The account's file cannot be read and has to be repaired first.")
             : change());
}

Routine AdminSystem::ChangeCaptain(int32_t accountId, std::function<std::string()> change) {
  return ChangeAccount(accountId, [accountId, change = std::move(change)] {
    return IsTaken(accountId) ? change() : "Oyuncu bulunamadı.";
  });
}

// ---- Roles

Routine AdminSystem::ServerCheckAdmin() {
  ServerEndSpectate();  // he may be back from a crash, and his program knows nothing of it
  if (!StaffList::KnowsDefaultAdmins()) co_await Until{StaffList::KnowsDefaultAdmins};
  const Captain captain = Captain::Of(object());
  SetRole(RoleOf(captain.account));
  StaffList::Enter(captain.account, captain.name, role);
}

StaffRole AdminSystem::RoleOf(int32_t accountId) {
  if (StaffList::IsDefaultAdmin(accountId)) return StaffRole::Admin;
  return static_cast<StaffRole>(std::clamp(PlayerSaveUtility::LoadInt(accountId, "StaffRole"), 0, 2));
}

void AdminSystem::ServerSetStaffRole(int32_t accountId, StaffRole newRole) {
  if (StaffList::IsDefaultAdmin(accountId)) return;
  PlayerSaveUtility::SaveInt(accountId, "StaffRole", static_cast<int32_t>(newRole));
  PlayerSaveUtility::Flush(accountId);
  if (auto* captain = OfAccount(accountId)) captain->SetRole(newRole);
  StaffList::Enter(accountId, Captain::AtSea(accountId).name, newRole);
}

void AdminSystem::SetRole(StaffRole newRole) {
  const bool wasAdmin = IsAdmin();
  role = newRole;
  if (wasAdmin && !IsAdmin()) EndPrivileges();
}
