#include "game/progression/EventQuestManager.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/EventDefinitions.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "net/NetworkIdentity.h"

namespace {

Path StateFile() {
  return Program::Current().dataFolder / "eventquest" / "state.dat";
}

const std::vector<std::string>& Pool() {
  return ContentOf<EventQuestRotation>().eventQuestPool;
}

}  // namespace

void RegisterEventQuests(Scene& scene) {
  scene.RegisterTemplate(std::string(EventQuestManager::Template), [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<EventQuestManager>();
  });
}

const EventQuestManager* EventQuestManager::Instance() {
  return Scene::Current().First<EventQuestManager>();
}

bool EventQuestManager::IsTodaysEventQuest(std::string_view questId) const {
  return !questId.empty() && std::ranges::count(Split(todaysEventQuestIds.Get(), ';'), questId) > 0;
}

void EventQuestManager::ServerEnsureCurrentDay() {
  if (auto* manager = Scene::Current().First<EventQuestManager>()) manager->ServerRefreshDay();
}

void EventQuestManager::OnServerStart() {
  LoadState();
  ServerRefreshDay();
  Every(1, 1, [this] { ServerRefreshDay(); });
}

void EventQuestManager::ServerRefreshDay() {
  const std::string today =
      PlayerLoginBonusOnline::DayKey(PlayerLoginBonusOnline::GameDate(Clock::Current().UtcNow()));
  if (eventDayKey.Get() == today) return;
  eventDayKey = today;
  ServerPickNextDay();
  for (auto* captain : scene().All<PlayerQuestOnline>()) captain->ServerExpireEventQuests();
}

void EventQuestManager::ServerPickNextDay() {
  const auto count = static_cast<int32_t>(Pool().size());
  std::string ids;
  for (int32_t left = std::min(ContentOf<EventQuestRotation>().questsPerDay, count); left > 0; --left) {
    lastIndex_ = (lastIndex_ + 1) % count;
    ids += (ids.empty() ? "" : ";") + Pool()[static_cast<size_t>(lastIndex_)];
  }
  todaysEventQuestIds = ids;
  SaveState();
  LogInfo("[EventQuestManager] Yeni etkinlik günü ({}) — bugünün görevleri: '{}' (havuz sırası {}).",
          eventDayKey.Get(), ids, lastIndex_);
}

// The designers may have taken a quest out of the pool since: then the day gets others.
void EventQuestManager::LoadState() {
  const std::string text = Program::Current().files.ReadAllTextOrBackup(StateFile()).value_or("");
  std::string day, ids;
  for (const std::string_view line : Split(text, '\n')) {
    const auto parts = Split(line, '=');
    if (parts.size() != 2) continue;
    if (parts[0] == "Day") day = parts[1];
    if (parts[0] == "Index") lastIndex_ = std::max(-1, ParseInt(parts[1]).value_or(-1));
    if (parts[0] == "QuestId") ids = parts[1];
  }
  const bool isWhole = !ids.empty() && std::ranges::all_of(Split(ids, ';'), [](std::string_view id) {
    return std::ranges::count(Pool(), id) > 0;
  });
  if (!isWhole) return;
  eventDayKey = day;
  todaysEventQuestIds = ids;
}

void EventQuestManager::SaveState() const {
  if (Program::Current().dataFolder.empty()) return;
  Program::Current().files.WriteAtomicAsync(
      StateFile(),
      Format("Day={0}\nIndex={1}\nQuestId={2}\n", eventDayKey.Get(), lastIndex_, todaysEventQuestIds.Get()));
}
