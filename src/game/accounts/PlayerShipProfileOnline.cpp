#include "game/accounts/PlayerShipProfileOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerModule.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Routine.h"
#include "game/accounts/FlagDatabase.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerNames.h"
#include "game/accounts/PlayerTitles.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "net/Network.h"

namespace {

std::string RenameData(std::string_view before, std::string_view now) {
  return "{\"old\":" + JsonString(before) + ",\"new\":" + JsonString(now);
}

}  // namespace

// ---- Login

void PlayerShipProfileOnline::ServerApplyLoginInfo(std::string_view loginName, int32_t loginAccountId) {
  if (!ServerGuard()) return;
  const int32_t account = std::max(loginAccountId, 1);
  accountId = account;
  const std::string saved = PlayerSaveUtility::LoadString(account, "PlayerName");
  const std::string fresh = SanitizeLoginName(loginName, account);
  const bool isRespelled = fresh != saved && EqualIgnoreCase(fresh, saved);
  if (isRespelled) PlayerSaveUtility::SaveString(account, "PlayerName", fresh);
  ServerSetName(IsBlank(saved) || isRespelled ? fresh : saved);
  ServerRestoreTitle();
  const std::string flag = PlayerSaveUtility::LoadString(account, "ShipFlag");
  flagCode = FlagDatabase::IsValid(flag) ? flag : std::string();
  registerDateText = PlayerSaveUtility::LoadString(account, "RegisterDate");
  if (IsBlank(registerDateText.Get())) {
    const Clock& clock = Clock::Current();
    registerDateText = FormatTime(clock.UtcNow(), "dd.MM.yyyy", clock.localZone);
    PlayerSaveUtility::SaveString(account, "RegisterDate", registerDateText.Get());
    PlayerSaveUtility::Flush(account);
  }
  nameChangeCooldownUntil = PlayerSaveUtility::LoadLong(account, "NameCooldown");
  // Begun under a clock that was ahead.
  if (const int64_t latest = Clock::UnixNow() + CooldownHours * 3600; nameChangeCooldownUntil > latest) {
    nameChangeCooldownUntil = latest;
    PlayerSaveUtility::SaveLong(account, "NameCooldown", latest);
    PlayerSaveUtility::Flush(account);
  }
}

// ---- Names

void PlayerShipProfileOnline::ServerSetName(std::string_view name) {
  playerName = std::string(name);
  if (auto* identity = Sibling<PlayerIdentityOnline>()) identity->playerName = std::string(name);
}

void PlayerShipProfileOnline::CmdChangePlayerName(std::string newName) {
  if (!IsNameChangeCooldownOver()) return;  // the button says how long
  const auto name = NormalizePlayerName(newName);
  if (!name) {
    return ServerNotice::ToOwner(
        identity(), HudUi::Pack("Bu isim olmadı: 3 ila 16 harf, rakam, boşluk, - ya da _ yaz.",
                                "This name won't do: write 3 to 16 letters, digits, spaces, - or _."));
  }
  if (*name == playerName.Get()) return;
  ActivityLog::Event(this, "player.rename", "İsim değiştirdi: " + playerName.Get() + " → " + *name,
                     AuditSeverity::Notice, RenameData(playerName.Get(), *name) + "}");
  ServerApplyNewName(*name);
}

std::optional<std::string> PlayerShipProfileOnline::ServerRenameByStaff(std::string_view newName,
                                                                        std::string_view staffName) {
  if (!ServerGuard()) return std::nullopt;
  const auto name = NormalizePlayerName(newName);
  if (!name) return std::nullopt;
  ActivityLog::Event(
      this, "player.rename_by_staff",
      "Yetkili (" + std::string(staffName) + ") ismi değiştirdi: " + playerName.Get() + " → " + *name,
      AuditSeverity::Notice,
      RenameData(playerName.Get(), *name) + ",\"staff\":" + JsonString(staffName) + "}");
  ServerApplyNewName(*name);
  ToOwner<&PlayerShipProfileOnline::TargetNameChangedByStaff>(*name);
  return name;
}

void PlayerShipProfileOnline::ServerApplyNewName(std::string_view newName) {
  ServerSetName(newName);
  nameChangeCooldownUntil = Clock::UnixNow() + CooldownHours * 3600;
  PlayerSaveUtility::SaveString(accountId, "PlayerName", newName);
  PlayerSaveUtility::SaveLong(accountId, "NameCooldown", nameChangeCooldownUntil);
  PlayerSaveUtility::Flush(accountId);
  if (auto* ranking = Sibling<PlayerRankingStatsOnline>()) ranking->ServerSave();  // the leaderboards follow
  GuildManagerOnline::ServerUpdateMember(object());
}

bool PlayerShipProfileOnline::IsNameChangeCooldownOver() const {
  return Clock::UnixNow() >= nameChangeCooldownUntil;
}

int PlayerShipProfileOnline::GetRemainingCooldownMinutes() const {
  return static_cast<int>(std::max<int64_t>(0, nameChangeCooldownUntil - Clock::UnixNow()) / 60);
}

void PlayerShipProfileOnline::TargetNameChangedByStaff(std::string newName) {
  faceChanged.Raise();
  RewardMessageUI::Notify(
      FormatOrRaw(LocalizationManager::L("NAME_CHANGED_BY_STAFF",
                                         "İsmin bir yetkili tarafından \"{0}\" olarak değiştirildi."),
                  newName));
}

// ---- Flag and title

void PlayerShipProfileOnline::CmdSelectFlag(std::string code) {
  if (!code.empty() && !FlagDatabase::IsValid(code)) return;
  flagCode = code;
  PlayerSaveUtility::SaveString(accountId, "ShipFlag", code);
  PlayerSaveUtility::Flush(accountId);
}

void PlayerShipProfileOnline::CmdRequestTitles() {
  ToOwner<&PlayerShipProfileOnline::TargetTitles>(ServerEarnedTitles());
}

void PlayerShipProfileOnline::CmdSelectTitle(std::string id) {
  if (id.empty() || PlayerTitles::ServerIsEarned(&object(), id)) ServerSetTitle(id);
  ToOwner<&PlayerShipProfileOnline::TargetTitles>(ServerEarnedTitles());
}

void PlayerShipProfileOnline::TargetTitles(std::vector<std::string> ids) {
  titlesReceived.Raise(ids);
}

std::vector<std::string> PlayerShipProfileOnline::ServerEarnedTitles() {
  std::vector<std::string> earned = PlayerTitles::ServerEarned(&object());
  if (!titleId->empty() && std::find(earned.begin(), earned.end(), titleId.Get()) == earned.end())
    ServerSetTitle("");
  return earned;
}

void PlayerShipProfileOnline::ServerSetTitle(std::string_view id) {
  titleId = std::string(id);
  PlayerSaveUtility::SaveString(accountId, "PlayerTitle", id);
  PlayerSaveUtility::Flush(accountId);
}

// A title is judged by deeds that load after the login, and by seasons that a server reads after its start.
Routine PlayerShipProfileOnline::ServerRestoreTitle() {
  const auto isLoading = [this] {
    return !PlayerModule::AreAllLoaded(object()) || !RankingManagerOnline::Instance();
  };
  while (isLoading()) co_await RealSeconds{1};
  co_await RealSeconds{5};
  const std::string saved = PlayerSaveUtility::LoadString(accountId, "PlayerTitle");
  if (!PlayerTitles::Find(saved)) co_return;
  if (PlayerTitles::ServerIsEarned(&object(), saved))
    titleId = saved;
  else
    ServerSetTitle("");
}

int32_t PlayerShipProfileOnline::CaptainsAccount() const {
  if (accountId > 0) return accountId;
  const auto* identity = Sibling<PlayerIdentityOnline>();
  return identity ? identity->playerId.Get() : 0;
}

void PlayerShipProfileOnline::OnServerStart() {
  Every(5, 5, [this] { ServerRecheckTitle(); });
}

void PlayerShipProfileOnline::ServerRecheckTitle() {
  if (titleId->empty() || accountId < 1) return;
  if (!PlayerTitles::ServerIsEarned(&object(), titleId.Get())) ServerSetTitle("");
}
