#include "game/progression/PlayerLevelOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/LevelRequirements.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapCharts.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/TrailData.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "engine/ProgramLocal.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "net/Network.h"

int32_t PlayerLevelOnline::GetRequiredLevel(int32_t mapNumber) {
  const MapLevelEntry* entry = ContentOf<Catalogue<MapLevelEntry>>().Find(mapNumber);
  return entry ? entry->requiredLevel : 1;
}

int32_t PlayerLevelOnline::GetRequiredXpForCurrentLevel() const {
  return kRequiredXpPerLevel[static_cast<size_t>(std::clamp(currentLevel.Get(), 1, kMaxLevel) - 1)];
}

void PlayerLevelOnline::Load(int32_t accountId) {
  currentLevel = PlayerSaveUtility::LoadInt(accountId, "Level", 1);
  questXp = PlayerSaveUtility::LoadInt(accountId, "QuestXp");
  levelDataLoaded = true;
}

void PlayerLevelOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveInt(accountId, "Level", currentLevel);
  PlayerSaveUtility::SaveInt(accountId, "QuestXp", questXp);
}

// What a captain learns in fights counts towards the level as well.
void PlayerLevelOnline::OnServerStart() {
  if (auto* stats = Sibling<PlayerStatsOnline>())
    stats->serverExperienceChanged.Subscribe(*this, [this](int32_t added) { ServerAddQuestXp(added); });
}

void PlayerLevelOnline::ServerAddQuestXp(int32_t amount) {
  if (!ServerGuard() || amount < 1) return;
  ServerLoadFirst();
  questXp = amount > INT32_MAX - questXp ? INT32_MAX : questXp + amount;
  ServerSave();
}

bool PlayerLevelOnline::ServerTryLevelUp() {
  if (!ServerGuard() || currentLevel >= kMaxLevel || questXp < GetRequiredXpForCurrentLevel()) return false;
  currentLevel = currentLevel + 1;
  ServerSave();
  ActivityLog::Event(this, "player.level", Format("Seviye atladı: {0}", currentLevel.Get()),
                     AuditSeverity::Info, TrailData({{"level", currentLevel.Get()}}));
  TellOfLevel();
  if (auto* session = Sibling<PlayerSessionSaveOnline>()) session->ServerTryAbyssLordPackage();
  return true;
}

void PlayerLevelOnline::ServerSetQuestXp(int32_t value) {
  if (!ServerGuard() || !IsLoaded()) return;
  questXp = std::max(0, value);
  ServerSave();
}

void PlayerLevelOnline::ServerAdminSetMaxLevel() {
  if (!ServerGuard() || !IsLoaded()) return;
  currentLevel = kMaxLevel;
  ServerSave();
  TellOfLevel();
}

void PlayerLevelOnline::TellOfLevel() {
  PlayerTrophyOnline::ServerAtLeast(object(), TrophyProgressKeys::Level, currentLevel);
  GuildManagerOnline::ServerUpdateMember(object());
  serverLevelRaised.Raise();
  if (connection()) ToOwner<&PlayerLevelOnline::TargetOnLevelUp>(currentLevel.Get());
}

Event<int32_t>& PlayerLevelOnline::LevelReached() {
  static const ProgramLocal<Event<int32_t>> reached;
  return *reached;
}

Event<>& PlayerLevelOnline::OwnLevelChanged() {
  static const ProgramLocal<Event<>> changed;
  return *changed;
}

void PlayerLevelOnline::TargetOnLevelUp(int32_t newLevel) {
  LevelReached().Raise(newLevel);
  UIAudioManager::Play("SFX/level_up");
  RewardMessageUI::Notify(
      Format(HudUi::L("Tebrikler! Seviye {0} oldun!", "Congratulations! You reached level {0}!"), newLevel));
}

void PlayerLevelOnline::OnLevelChanged(int32_t, int32_t) {
  if (IsOwner()) OwnLevelChanged().Raise();
}

// A full bar alone raises nothing: what else it takes is said at the moment when it matters.
void PlayerLevelOnline::OnXpChanged(int32_t before, int32_t now) {
  const int32_t required = GetRequiredXpForCurrentLevel();
  const bool isLoaded = before > 0;
  if (!IsOwner() || !isLoaded || before >= required || now < required) return;
  RewardMessageUI::Celebrate(HudUi::L("Seviye sınavın hazır!", "Your level trial is ready!"),
                             Format(HudUi::L("Görevler → Görevler: sınavı başlat ve {0}. seviyeye çık.",
                                             "Quests → Quests: start the trial and rise to level {0}."),
                                    currentLevel + 1));
}
