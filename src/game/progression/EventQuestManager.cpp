#include "game/progression/EventQuestManager.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/GameCalendar.h"
#include "common/content/Catalogue.h"
#include "common/content/EventDefinitions.h"
#include "common/saving/SavedText.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/progression/PlayerQuestOnline.h"
#include "net/NetworkIdentity.h"

namespace {

const std::vector<std::string>& Pool() {
  return ContentOf<EventQuestRotation>().eventQuestPool;
}

std::string FirstOfPool() {
  return Pool().empty() ? "" : Pool().front();
}

}  // namespace

void RegisterEventQuests(Scene& scene) {
  scene.RegisterTemplate(std::string(EventQuestManager::Template), [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<EventQuestManager>();
  });
}

EventQuestManager* EventQuestManager::Instance() {
  return Scene::Current().First<EventQuestManager>();
}

bool EventQuestManager::IsTodaysEventQuest(std::string_view questId) const {
  return !questId.empty() && std::ranges::count(Split(todaysEventQuestIds.Get(), ';'), questId) > 0;
}

void EventQuestManager::ServerEnsureCurrentDay() {
  if (auto* manager = Instance()) manager->ServerRefreshDay();
}

// The pool may have changed since. A season's quests stand in front of it: when they come or go, it begins
// anew. When a quest of the day is gone, the day gets the next ones. The first files don't say how it began.
Routine EventQuestManager::Open() {
  co_await state_.Load(*this);
  const auto isOffered = [](std::string_view id) { return std::ranges::count(Pool(), id) > 0; };
  if (!state_->poolBegins.empty() && state_->poolBegins != FirstOfPool()) {
    ServerRepickForPoolChange();
  } else if (!state_->questIds.empty() && std::ranges::all_of(Split(state_->questIds, ';'), isOffered)) {
    eventDayKey = state_->day;
    todaysEventQuestIds = state_->questIds;
  }
  ServerRefreshDay();
  ServerExpireOldQuests();  // of those who have signed in meanwhile
  Every(1, 1, [this] { ServerRefreshDay(); });
}

void EventQuestManager::ServerRefreshDay() {
  const std::string today = GameCalendar::TodayKey();
  // Behind the day stands when staff have begun the next one early.
  const std::string_view day = std::string_view(eventDayKey.Get()).substr(0, today.size());
  if (!state_.IsLoaded() || !GameCalendar::HasTurned(day, today)) return;
  eventDayKey = today;
  ServerPick(state_->lastIndex);
}

void EventQuestManager::ServerRepickForPoolChange() {
  if (!state_.IsLoaded()) return;
  eventDayKey = GameCalendar::TodayKey();
  ServerPick(-1);
}

void EventQuestManager::ServerForceAdvanceDay() {
  if (!state_.IsLoaded()) return;
  eventDayKey = Format("{0}+{1}", GameCalendar::TodayKey(), Clock::UnixNow());
  ServerPick(state_->lastIndex);
}

// The next ones of the pool. What is no longer offered is gone for those who were at it.
void EventQuestManager::ServerPick(int32_t lastIndex) {
  const auto count = static_cast<int32_t>(Pool().size());
  std::string ids;
  for (int32_t left = std::min(ContentOf<EventQuestRotation>().questsPerDay, count); left > 0; --left) {
    lastIndex = (lastIndex + 1) % count;
    ids += (ids.empty() ? "" : ";") + Pool()[static_cast<size_t>(lastIndex)];
  }
  todaysEventQuestIds = ids;
  state_.Change([&](State& state) { state = {GameCalendar::TodayKey(), ids, lastIndex, FirstOfPool()}; });
  LogInfo("[EventQuestManager] Yeni etkinlik günü ({}) — bugünün görevleri: '{}' (havuz sırası {}).",
          eventDayKey.Get(), ids, lastIndex);
  ServerExpireOldQuests();
}

void EventQuestManager::ServerExpireOldQuests() {
  for (auto* captain : scene().All<PlayerQuestOnline>()) captain->ServerExpireEventQuests();
}

// ---- The file

EventQuestManager::State EventQuestManager::State::Read(const std::string& text) {
  const auto lines = SavedText::Table(text, '=', 2);
  return {std::string(SavedText::ValueOf(lines, "Day")), std::string(SavedText::ValueOf(lines, "QuestId")),
          SavedText::Int(SavedText::ValueOf(lines, "Index")),
          lines.size() > 3 ? std::string(SavedText::ValueOf(lines, "PoolBegins")) : ""};
}

std::string EventQuestManager::State::Write(const State& state) {
  return Format("Day={0}\nIndex={1}\nQuestId={2}\nPoolBegins={3}\n", state.day, state.lastIndex,
                state.questIds, state.poolBegins);
}
