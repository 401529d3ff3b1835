#include <algorithm>

#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/maps/MapLocationOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsShipParts.h"
#include "net/Network.h"

void AdminSystem::CmdAdminSearchPlayer(int32_t targetAccountId) {
  FoundCaptain answer{.accountId = targetAccountId};
  if (const Captain captain = Captain::AtSea(targetAccountId); captain && captain.ship->owner()) {
    Object& ship = captain.ship->object();
    const auto* guild = ship.Get<PlayerGuildOnline>();
    answer = {true,
              captain.account,
              captain.name,
              guild && guild->guildId > 0 ? guild->guildTag.Get() : "",
              PartOf<PlayerLevelOnline>(ship).currentLevel,
              PartOf<PlayerStatsOnline>(ship).eliteLevel,
              PartOf<MapLocationOnline>(ship).MapCode()};
  }
  ToOwner<&AdminSystem::TargetAdminSearchResult>(std::move(answer));
}

void AdminSystem::CmdAdminListOnline() {
  constexpr size_t kMaxOnlineListRows = 300;
  std::vector<OnlineCaptain> captains;
  for (const auto& connection : Network::Current().connections()) {
    if (captains.size() == kMaxOnlineListRows) break;
    if (!connection->player()) continue;
    Object& ship = connection->player()->object();
    const Captain captain = Captain::Of(ship);
    if (!captain) continue;
    captains.push_back({captain.account, captain.name, PartOf<MapLocationOnline>(ship).MapCode(),
                        PartOf<PlayerLevelOnline>(ship).currentLevel, PartOf<AdminSystem>(ship).role});
  }
  ToOwner<&AdminSystem::TargetAdminOnlineList>(std::move(captains));
}

void AdminSystem::TargetAdminOnlineList(std::vector<OnlineCaptain> captains) {
  std::ranges::sort(captains, {}, [](const OnlineCaptain& captain) { return ToLower(captain.name); });
  Heard().online.Raise(captains);
}

void AdminSystem::CmdRequestOnlineCount() {
  ToOwner<&AdminSystem::TargetOnlineCount>(OnlineAccounts::OnlineAccountCount());
}

void AdminSystem::CmdAdminListStaff() {
  ToOwner<&AdminSystem::TargetAdminStaffList>(StaffList::Members());
}

void AdminSystem::CmdAdminSetStaffRole(int32_t targetAccountId, int32_t newRole) {
  if (StaffList::IsDefaultAdmin(targetAccountId)) return Answer("Ana admin hesabının yetkisi düşürülemez.");
  ChangeCaptain(targetAccountId, [=] {
    const auto given = static_cast<StaffRole>(std::clamp(newRole, 0, 2));
    ServerSetStaffRole(targetAccountId, given);
    return Format("Account ID {0} yetkisi {1} yapıldı.", targetAccountId, EnumName(given));
  });
}
