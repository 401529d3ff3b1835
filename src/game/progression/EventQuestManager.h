// The quests that are offered for one game day: the next ones of the designers' pool, the same for everybody.
// A restart on the same day offers the same, and the next day goes on where this one stopped.
#pragma once

#include <string>
#include <string_view>

#include "net/NetworkComponent.h"

class Scene;

class EventQuestManager : public NetworkComponent {
 public:
  static constexpr std::string_view Template = "EventQuests";

  Synced<std::string> eventDayKey{this};          // 2026-12-22
  Synced<std::string> todaysEventQuestIds{this};  // with ";" between them

  // Null where no quests of events are offered.
  static const EventQuestManager* Instance();
  bool IsTodaysEventQuest(std::string_view questId) const;
  // On the server a new day may have begun this moment; whoever counts by the day asks for it first.
  static void ServerEnsureCurrentDay();

  void OnServerStart() override;

 private:
  void ServerRefreshDay();
  void ServerPickNextDay();
  void LoadState();
  void SaveState() const;

  int32_t lastIndex_ = -1;  // of the pool's last quest that had its day
};

void RegisterEventQuests(Scene& scene);
