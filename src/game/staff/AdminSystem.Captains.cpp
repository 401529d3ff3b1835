#include <algorithm>

#include "common/Captain.h"
#include "common/maps/ShipMovement.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsGoods.h"
#include "game/staff/CaptainsShipParts.h"

void AdminSystem::CmdAdminHealFull(int32_t targetAccountId) {
  DoTo(targetAccountId, [](Object& ship, const std::string& name) {
    PartOf<PlayerStatsOnline>(ship).ServerAdminRestoreFull();
    return Format("{0} full HP yapıldı.", name);
  });
}

void AdminSystem::CmdAdminRespawn(int32_t targetAccountId) {
  DoTo(targetAccountId, [](Object& ship, const std::string& name) {
    PartOf<PlayerStatsOnline>(ship).ServerAdminRestoreFull();
    PartOf<ShipMovement>(ship).StopNow();
    return Format("{0} respawn/full HP yapıldı.", name);
  });
}

void AdminSystem::CmdAdminRenamePlayer(int32_t targetAccountId, std::string newName) {
  DoTo(targetAccountId, [&](Object& ship, const std::string& before) -> std::string {
    auto& profile = PartOf<PlayerShipProfileOnline>(ship);
    const auto now = profile.ServerRenameByStaff(newName, Captain::Of(object()).name);
    if (!now) return "Geçersiz isim: 3-16 karakter; sadece harf, rakam, boşluk, _ ve -.";
    return Format("{0} oyuncusunun adı \"{1}\" olarak değiştirildi.", before, *now);
  });
}

void AdminSystem::CmdAdminApplyBuff(int32_t targetAccountId, std::string buffId, int32_t days) {
  days = std::clamp(days, 1, CaptainsGoods::MostBuffDays);
  DoTo(targetAccountId, [&](Object& ship, const std::string& name) {
    if (!CaptainsGoods::AddBuff(ship, buffId, days)) return "Bilinmeyen buff: " + buffId;
    return Format("{0} oyuncusuna {1} {2} gün uygulandı.", name, buffId, days);
  });
}

void AdminSystem::CmdAdminClearBuffs(int32_t targetAccountId) {
  DoTo(targetAccountId, [](Object& ship, const std::string& name) {
    PartOf<PlayerTimedBuffOnline>(ship).ServerClearAllBuffs();
    return Format("{0} buffları temizlendi.", name);
  });
}

void AdminSystem::CmdAdminMaxLevel(int32_t targetAccountId) {
  DoTo(targetAccountId, [](Object& ship, const std::string& name) {
    auto& level = PartOf<PlayerLevelOnline>(ship);
    level.ServerAdminSetMaxLevel();
    const int32_t quests = PartOf<PlayerQuestOnline>(ship).ServerAdminCompleteAllQuests();
    return Format("{0} oyuncusu Seviye {1} (maksimum) yapıldı, {2} görev ödülleriyle tamamlandı.", name,
                  level.currentLevel.Get(), quests);
  });
}

void AdminSystem::CmdAdminCompleteAllQuests(int32_t targetAccountId) {
  DoTo(targetAccountId, [](Object& ship, const std::string& name) {
    return Format("{0} oyuncusunun {1} görevi ödülleriyle tamamlandı.", name,
                  PartOf<PlayerQuestOnline>(ship).ServerAdminCompleteAllQuests());
  });
}

void AdminSystem::CmdAdminCompleteAllTrophies(int32_t targetAccountId) {
  DoTo(targetAccountId, [](Object& ship, const std::string& name) {
    return Format("{0} oyuncusunun {1} kupası (Trophy) açıldı.", name,
                  PartOf<PlayerTrophyOnline>(ship).ServerAdminCompleteAllTrophies());
  });
}

void AdminSystem::CmdAdminSetBonusMapDailyLimit(int32_t limit) {
  limit = std::clamp(limit, 0, 999);
  PlayerBonusMapOnline::ServerSetDailyLimit(limit);
  Answer(limit > 0 ? Format("Bonus harita günlük sınırı: günde toplam {0}.", limit)
                   : "Bonus harita günlük sınırı kaldırıldı (sınırsız).");
}
