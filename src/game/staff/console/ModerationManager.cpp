#include "game/staff/console/ModerationManager.h"

#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"

namespace {

struct Categories {
  std::string_view until, reason, by;
};
constexpr Categories kCategories[] = {{"StaffMuteUntil", "StaffMuteReason", "StaffMutedBy"},
                                      {"StaffBanUntil", "StaffBanReason", "StaffBannedBy"}};

int64_t Now() {
  return ToUnixSeconds(Clock::Current().UtcNow());
}

}  // namespace

ModerationManager::Punishment ModerationManager::Of(int32_t accountId, Kind kind) {
  const auto& [until, reason, by] = kCategories[kind];
  const int64_t end = PlayerSaveUtility::LoadLong(accountId, until);
  if (end >= 0 && end <= Now()) return {};
  return {end, PlayerSaveUtility::LoadString(accountId, reason),
          PlayerSaveUtility::LoadString(accountId, by)};
}

void ModerationManager::Punish(int32_t accountId, Kind kind, std::chrono::minutes duration,
                               std::string_view reason, std::string_view admin) {
  Save(accountId, kind,
       {Now() + std::chrono::seconds(duration).count(), std::string(reason), std::string(admin)});
}

void ModerationManager::Save(int32_t accountId, Kind kind, const Punishment& punishment) {
  const auto& [until, reason, by] = kCategories[kind];
  PlayerSaveUtility::SaveLong(accountId, until, punishment.until);
  PlayerSaveUtility::SaveString(accountId, reason, punishment.reason);
  PlayerSaveUtility::SaveString(accountId, by, punishment.by);
  PlayerSaveUtility::Flush(accountId);
}
