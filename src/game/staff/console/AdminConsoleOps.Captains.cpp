/*
 * Carries out what staff order about captains and the server. The methods share one course: refuse
 * what cannot be done, act through the component or service concerned, write an audit line that
 * names the actor, and answer in Turkish and English. Bans, mutes and staff roles go by account
 * and also work offline. Orders to a ship need it online, and those that touch levels, quests or
 * buffs also need its captain loaded.
 */
#include <cmath>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/server/ServerRestartManager.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsGoods.h"
#include "game/staff/CaptainsShipParts.h"
#include "game/staff/Punishments.h"
#include "game/staff/console/AdminConsoleOps.h"

namespace {

using Result = AdminConsoleOps::Result;

// Counted in UTF-16 units. It shortens only the audit line; Punishments receives the reason as it
// was given.
constexpr size_t kLongestReason = 120;  // in the audit log
// A coarse limit for either coordinate, tested before the bounds of the map. It is the only one
// left when there is no map grid.
constexpr float kFarthest = 100'000;
// 24 hours.
constexpr double kInvisibleSeconds = 86'400;

// Cleans first and cuts afterwards, so the limit counts only what is kept.
std::string CleanReason(std::string_view reason) {
  return std::string(Utf16Prefix(Punishments::CleanReason(reason), kLongestReason));
}

std::string NameOf(const Object& ship) {
  return Captain::Of(ship).name;
}

// An empty result means that the order may go on. An account whose save is locked against writing
// is refused, before anything tries to change it.
std::optional<Result> RefuseAccount(int32_t accountId) {
  if (accountId < 1) return Result::InvalidAccount();
  if (PlayerSaveUtility::IsWriteLocked(accountId)) return Result::Unreadable();
  return std::nullopt;
}

// Adds to RefuseAccount that the account must exist and that the minutes lie in range. 0 is
// refused and does not mean without end.
std::optional<Result> RefusePunishment(int32_t accountId, int32_t minutes) {
  if (const auto refusal = RefuseAccount(accountId)) return refusal;
  if (!AdminSystem::IsTaken(accountId)) return Result::NoAccount();
  if (minutes < 1 || minutes > Punishments::LongestMinutes) {
    return Result::Fail(Format("Süre 1 ile {0} dakika arasında olmalı.", Punishments::LongestMinutes),
                        Format("Duration must be between 1 and {0} minutes.", Punishments::LongestMinutes));
  }
  return std::nullopt;
}

std::optional<Result> RefusePlace(Vec2 place, MapGridLayout::MapId map) {
  const auto* grid = MapGridLayout::Instance();
  // Without a grid there is nothing to compare with, so any map and place pass here.
  if (!grid) return std::nullopt;
  const auto [number, layer] = map;
  const auto [column, row] = MapGridLayout::MapToGrid(number, layer);
  // Goes from the map to its grid cell and back. A number that does not exist fails to return as
  // itself. Special maps are exempt from this test, but not from the bounds below.
  if (!MapRulesOnline::IsSpecialMap(number, layer) && grid->GridToMap(column, row) != map) {
    return Result::Fail(Format("{0}/{1} diye bir harita yok.", number, layer),
                        Format("There is no map {0}/{1}.", number, layer));
  }
  const Rect sea = grid->GetMapBounds(number, layer);
  // Clamp moves a place outside to the nearest edge, so an unchanged place lies inside. With X
  // from 0 to 100, 120 becomes 100 and is refused, while 100 itself passes.
  if (sea.Clamp(place) == place) return std::nullopt;
  const std::string range =
      Format("X {0:0.#}..{1:0.#}, Y {2:0.#}..{3:0.#}", sea.min.x, sea.max.x, sea.min.y, sea.max.y);
  return Result::Fail(
      Format("Koordinat {0}/{1} haritasının dışında. Geçerli aralık: {2}", number, layer, range),
      Format("Coordinate is outside map {0}/{1}. Valid range: {2}", number, layer, range));
}

Result NoRestartManager() {
  return Result::Fail("Sahnede ServerRestartManager yok.", "No ServerRestartManager in the scene.");
}

}  // namespace

// ---- Punishments

Result AdminConsoleOps::Kick(int32_t accountId, std::string_view reason, Actor actor) {
  if (accountId < 1) return Result::InvalidAccount();
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::Fail("Oyuncu çevrimiçi değil.", "Player is not online.");
  // The name is copied and the audit line written before the kick, since the ship should not be
  // relied on after it.
  const std::string name = NameOf(*ship);
  ServerAuditLog::Log("admin.kick", AuditSeverity::Notice, accountId, name,
                      "Bağlantı kesildi: " + CleanReason(reason), actor);
  Punishments::Kick(accountId, reason);
  return Result::Ok(name + " sunucudan atıldı.", name + " was kicked from the server.");
}

Result AdminConsoleOps::Ban(int32_t accountId, int32_t minutes, std::string_view reason, Actor actor) {
  if (const auto refusal = RefusePunishment(accountId, minutes)) return *refusal;
  // Asked after the general checks, so a wrong account or duration is reported first.
  if (StaffList::IsDefaultAdmin(accountId))
    return Result::Fail("Ana admin banlanamaz.", "A default administrator cannot be banned.");
  Punishments::Ban(accountId, minutes, reason, actor);
  // The name stays empty because the account may be offline; the number alone identifies it.
  ServerAuditLog::Log("admin.ban", AuditSeverity::Alert, accountId, "",
                      Format("{0} dk yasaklandı: {1}", minutes, CleanReason(reason)), actor);
  return Result::Ok(Format("Hesap {0}, {1} dakika yasaklandı.", accountId, minutes),
                    Format("Account {0} banned for {1} minutes.", accountId, minutes));
}

Result AdminConsoleOps::Unban(int32_t accountId, Actor actor) {
  // It is not asked whether the account exists or is banned, so lifting a ban that is not there
  // also answers with success and leaves an audit line.
  if (const auto refusal = RefuseAccount(accountId)) return *refusal;
  Punishments::Unban(accountId);
  ServerAuditLog::Log("admin.unban", AuditSeverity::Notice, accountId, "", "Yasak kaldırıldı.", actor);
  return Result::Ok(Format("Hesap {0} yasağı kaldırıldı.", accountId),
                    Format("Account {0} unbanned.", accountId));
}

Result AdminConsoleOps::Mute(int32_t accountId, int32_t minutes, std::string_view reason, Actor actor) {
  // The same checks as for a ban, except that default administrators can be muted.
  if (const auto refusal = RefusePunishment(accountId, minutes)) return *refusal;
  Punishments::Mute(accountId, minutes, reason, actor);
  ServerAuditLog::Log("admin.mute", AuditSeverity::Notice, accountId, "",
                      Format("{0} dk susturuldu: {1}", minutes, CleanReason(reason)), actor);
  return Result::Ok(Format("Hesap {0}, {1} dakika susturuldu.", accountId, minutes),
                    Format("Account {0} muted for {1} minutes.", accountId, minutes));
}

Result AdminConsoleOps::Unmute(int32_t accountId, Actor actor) {
  // As with Unban, an account that was not muted gets the same answer.
  if (const auto refusal = RefuseAccount(accountId)) return *refusal;
  Punishments::Unmute(accountId);
  ServerAuditLog::Log("admin.unmute", AuditSeverity::Notice, accountId, "", "Susturma kaldırıldı.", actor);
  return Result::Ok(Format("Hesap {0} susturması kaldırıldı.", accountId),
                    Format("Account {0} unmuted.", accountId));
}

// ---- A ship at sea

Result AdminConsoleOps::HealFull(int32_t accountId, Actor actor) {
  Object* ship = FindOnline(accountId);
  // Must come before PartOf, which needs a ship to look at.
  if (!ship) return Result::NotOnline();
  auto& stats = PartOf<PlayerStatsOnline>(*ship);
  stats.ServerAdminRestoreFull();
  const std::string name = NameOf(*ship);
  // maxHp is read after the restore, so the line shows the value that the ship was filled to.
  ServerAuditLog::Log("admin.heal", AuditSeverity::Notice, accountId, name,
                      Format("Can tam dolduruldu ({0}).", stats.maxHp.Get()), actor);
  return Result::Ok(name + " tam cana getirildi.", name + " healed to full.");
}

Result AdminConsoleOps::Respawn(int32_t accountId, Actor actor) {
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::NotOnline();
  PartOf<PlayerStatsOnline>(*ship).ServerAdminRestoreFull();
  // Ends the voyage under way, so that the ship does not sail on under its old order. This method
  // itself chooses no new place for it.
  PartOf<ShipMovement>(*ship).StopNow();
  const std::string name = NameOf(*ship);
  ServerAuditLog::Log("admin.respawn", AuditSeverity::Notice, accountId, name, "Yeniden doğduruldu.", actor);
  return Result::Ok(name + " yeniden doğduruldu.", name + " respawned.");
}

Result AdminConsoleOps::SetInvisible(int32_t accountId, bool state, Actor actor) {
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::NotOnline();
  auto& stealth = PartOf<PlayerStealthOnline>(*ship);
  if (state)
    stealth.ServerHide(kInvisibleSeconds, PlayerStealthOnline::By::Staff);
  else
    stealth.ServerBreakInvisible();
  const std::string name = NameOf(*ship);
  ServerAuditLog::Log("admin.invisible", AuditSeverity::Notice, accountId, name,
                      state ? "Görünmez yapıldı." : "Görünmezlik kapatıldı.", actor);
  return state ? Result::Ok(name + " görünmez yapıldı.", name + " is now invisible.")
               : Result::Ok(name + " görünmezliği kapatıldı.", name + " is no longer invisible.");
}

Result AdminConsoleOps::Teleport(int32_t accountId, float x, float y, int32_t mapNumber, int32_t mapLayer,
                                 Actor actor) {
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::NotOnline();
  // Must come before the limits: a comparison with NaN is false, so NaN would slip through the
  // test of kFarthest.
  if (!std::isfinite(x) || !std::isfinite(y))
    return Result::Fail("Geçersiz koordinat.", "Invalid coordinates.");
  if (std::fabs(x) > kFarthest || std::fabs(y) > kFarthest) {
    return Result::Fail(Format("Koordinat sınır dışı (+-{0:0}).", kFarthest),
                        Format("Coordinate out of range (+-{0:0}).", kFarthest));
  }
  const auto& location = PartOf<MapLocationOnline>(*ship);
  MapGridLayout::MapId map = {location.mapNumber, location.mapLayer};
  // A map number of 0 or less keeps the ship's present map and ignores mapLayer. Otherwise the
  // layer is at least 1, so 3 with layer 0 means 3/1.
  if (mapNumber > 0) map = {mapNumber, std::max(1, mapLayer)};
  // The last refusal; up to here nothing about the ship has changed.
  if (const auto refusal = RefusePlace({x, y}, map)) return *refusal;

  // Must come before the move, while the ship is still on the map it is to leave.
  if (MapRulesOnline::IsSpecialMap(map.mapNumber, map.mapLayer)) ServerRememberSeaMap(*ship);
  PartOf<ShipMovement>(*ship).ServerPlaceOnMap(map.mapNumber, map.mapLayer, {x, y});
  const std::string name = NameOf(*ship);
  // The text rounds the place to one decimal, while the trail data keeps it as given.
  ServerAuditLog::Log(
      "admin.teleport", AuditSeverity::Notice, accountId, name, Format("Işınlandı: {0:0.#}, {1:0.#}", x, y),
      actor,
      TrailData({{"x", double{x}}, {"y", double{y}}, {"map", map.mapNumber}, {"layer", map.mapLayer}}));
  return Result::Ok(Format("{0} şuraya ışınlandı: {1:0.#}, {2:0.#}", name, x, y),
                    Format("{0} teleported to {1:0.#}, {2:0.#}", name, x, y));
}

// ---- What a captain has reached

Result AdminConsoleOps::MaxLevel(int32_t accountId, Actor actor) {
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::NotOnline();
  // A ship can be online before its captain is loaded. Until then his level and quests must not be
  // touched.
  if (!IsCaptainLoaded(*ship)) return Result::NotLoaded();
  auto& level = PartOf<PlayerLevelOnline>(*ship);
  level.ServerAdminSetMaxLevel();
  // Returns how many quests this call completed, for the log and the answer. The level is read
  // only after both steps, so any effect of the second is included.
  const int32_t quests = PartOf<PlayerQuestOnline>(*ship).ServerAdminCompleteAllQuests();
  const std::string name = NameOf(*ship);
  ServerAuditLog::Log(
      "admin.max_level", AuditSeverity::Alert, accountId, name,
      Format("Max Level uygulandı: Seviye {0}, {1} görev tamamlandı.", level.currentLevel.Get(), quests),
      actor, TrailData({{"level", level.currentLevel.Get()}, {"questsCompleted", quests}}));
  return Result::Ok(Format("{0} Seviye {1} (maksimum) yapıldı, {2} görev ödülleriyle tamamlandı.", name,
                           level.currentLevel.Get(), quests),
                    Format("{0} set to Level {1} (max), {2} quests completed with rewards.", name,
                           level.currentLevel.Get(), quests));
}

Result AdminConsoleOps::ApplyBuff(int32_t accountId, std::string_view buffId, int32_t days, Actor actor) {
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::NotOnline();
  if (!IsCaptainLoaded(*ship)) return Result::NotLoaded();
  // A number out of range is corrected, not refused: 0 or −5 becomes 1, and too many become
  // MostBuffDays. Log and answer give the corrected number.
  days = std::clamp(days, 1, CaptainsGoods::MostBuffDays);
  const auto* added = CaptainsGoods::AddBuff(*ship, buffId, days);
  // Null means that the id is unknown. This is the only check of buffId, so nothing may be logged
  // before it.
  if (!added)
    return Result::Fail(Format("Bilinmeyen buff: {0}", buffId), Format("Unknown buff: {0}", buffId));

  // A buff without addDays is unlocked for good. The days asked for then have no meaning, and the
  // trail data holds 0 for them.
  const bool isForGood = !added->addDays;
  // Trimmed and put in lower case for the log and the answer only; AddBuff was given the id as it
  // came.
  const std::string id = ToLower(Trim(buffId)), name = NameOf(*ship);
  ServerAuditLog::Log("admin.buff", AuditSeverity::Notice, accountId, name,
                      isForGood ? id + " buff'ı açıldı." : Format("{0} buff'ı {1} gün eklendi.", id, days),
                      actor, TrailData({{"buff", id}, {"days", isForGood ? 0 : days}}));
  return isForGood ? Result::Ok(Format("{0} oyuncusuna {1} açıldı.", name, id),
                                Format("Unlocked {0} for {1}.", id, name))
                   : Result::Ok(Format("{0} oyuncusuna {1} {2} gün uygulandı.", name, id, days),
                                Format("Applied {0} to {1} for {2} days.", id, name, days));
}

Result AdminConsoleOps::ClearBuffs(int32_t accountId, Actor actor) {
  Object* ship = FindOnline(accountId);
  if (!ship) return Result::NotOnline();
  if (!IsCaptainLoaded(*ship)) return Result::NotLoaded();
  // Gives back no count, so a captain without buffs gets the same answer.
  PartOf<PlayerTimedBuffOnline>(*ship).ServerClearAllBuffs();
  const std::string name = NameOf(*ship);
  ServerAuditLog::Log("admin.buff_clear", AuditSeverity::Notice, accountId, name, "Tüm buff'lar temizlendi.",
                      actor);
  return Result::Ok(name + " oyuncusunun tüm buff'ları temizlendi.", "Cleared all buffs for " + name + ".");
}

Result AdminConsoleOps::SetStaffRole(int32_t accountId, int32_t role, Actor actor) {
  // Both tables are indexed by the role, as 0, 1 and 2, and must keep the same order.
  constexpr const char* kTurkish[] = {"oyuncu", "moderatör", "admin"};
  constexpr const char* kEnglish[] = {"player", "moderator", "admin"};
  if (accountId < 1) return Result::InvalidAccount();
  // Guards the tables as well as the cast to StaffRole further down.
  if (role < 0 || role > 2) {
    return Result::Fail("Rol 0 (oyuncu), 1 (moderatör) veya 2 (admin) olmalı.",
                        "Role must be 0 (player), 1 (moderator) or 2 (admin).");
  }
  // May be null, as a role can also be given offline. The ship serves only for the name in the log
  // and the wording of the answer.
  Object* ship = FindOnline(accountId);
  if (!AdminSystem::IsTaken(accountId)) return Result::NoAccount();
  if (PlayerSaveUtility::IsWriteLocked(accountId)) return Result::Unreadable();
  // The role of such an account is kept in the file that the answer names, so it is not changed
  // from here.
  if (StaffList::IsDefaultAdmin(accountId)) {
    return Result::Fail("Bu hesabın rolü default_admin_ids.txt dosyasında durur.",
                        "This account's role stands in default_admin_ids.txt.");
  }
  AdminSystem::ServerSetStaffRole(accountId, static_cast<StaffRole>(role));
  ServerAuditLog::Log(
      "admin.staff_role", AuditSeverity::Alert, accountId, ship ? NameOf(*ship) : std::string(),
      Format("Personel rolü değiştirildi: {0}", kTurkish[role]), actor, TrailData({{"role", role}}));
  return Result::Ok(Format("Hesap {0} rolü: {1}{2}", accountId, kTurkish[role],
                           ship ? "" : " (çevrimdışı, girişte uygulanacak)"),
                    Format("Account {0} role set to {1}{2}", accountId, kEnglish[role],
                           ship ? "" : " (offline, applies on next login)"));
}

// ---- The server

Result AdminConsoleOps::RestartServer(int32_t seconds, Actor actor) {
  auto* restart = ServerRestartManager::Instance();
  if (!restart) return NoRestartManager();
  // Corrected like the days of a buff: 0 becomes 5 seconds, and 7200 becomes 3600.
  seconds = std::clamp(seconds, 5, 3600);
  // Can still refuse, so the audit line is written only after it has agreed.
  if (!restart->ServerStartManualRestart(seconds, actor)) {
    return Result::Fail(
        "Başlatılamadı — zaten devam eden bir yeniden başlatma var ya da sunucu şu an kapanıyor.",
        "Not started: a restart countdown is already running or the server is shutting down.");
  }
  // Account 0 and an empty name, because the line concerns the server and no captain.
  ServerAuditLog::Log("admin.restart", AuditSeverity::Alert, 0, "",
                      Format("{0} saniye sonra sunucu yeniden başlatılacak.", seconds), actor,
                      TrailData({{"seconds", seconds}}));
  return Result::Ok(Format("Sunucu {0} saniye içinde yeniden başlatılacak.", seconds),
                    Format("Server will restart in {0} seconds.", seconds));
}

Result AdminConsoleOps::CancelRestart(Actor actor) {
  auto* restart = ServerRestartManager::Instance();
  if (!restart) return NoRestartManager();
  // A failed attempt changes nothing and leaves no audit line.
  if (!restart->ServerCancelManualRestart()) {
    return Result::Fail("İptal edilecek bir yeniden başlatma yok (ya da kapanış zaten başladı).",
                        "Nothing to cancel (or the shutdown has already begun).");
  }
  ServerAuditLog::Log("admin.restart_cancel", AuditSeverity::Alert, 0, "", "Yeniden başlatma iptal edildi.",
                      actor);
  return Result::Ok("Yeniden başlatma iptal edildi.", "Restart cancelled.");
}
