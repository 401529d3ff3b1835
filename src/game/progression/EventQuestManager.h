// The quests that are offered for one game day: the next ones of the designers' pool, the same for everybody.
// A restart on the same day offers the same, and the next day goes on where this one stopped.
#pragma once

#include <string>
#include <string_view>

#include "common/saving/WorldRecord.h"
#include "net/NetworkComponent.h"

class Scene;

class EventQuestManager : public NetworkComponent {
 public:
  static constexpr std::string_view Template = "EventQuests";

  Synced<std::string> eventDayKey{this};          // 2026-12-22
  Synced<std::string> todaysEventQuestIds{this};  // with ";" between them

  // Null where no quests of events are offered.
  static EventQuestManager* Instance();
  bool IsTodaysEventQuest(std::string_view questId) const;
  // On the server a new day may have begun this moment; whoever counts by the day asks for it first.
  static void ServerEnsureCurrentDay();
  // Operators have changed the pool: the day gets the first ones of it.
  void ServerRepickForPoolChange();
  // The next ones, now. Whoever has done today's may do these today as well.
  void ServerForceAdvanceDay();

  void OnServerStart() override { Open(); }

 private:
  struct State {
    std::string day, questIds;
    int32_t lastIndex = -1;  // of the pool's last quest that had its day
    std::string poolBegins;  // with that quest

    static State Read(const std::string& text);
    static std::string Write(const State& state);
  };

  Routine Open();
  void ServerRefreshDay();
  void ServerPick(int32_t lastIndex);
  void ServerExpireOldQuests();

  WorldRecord<State> state_{"eventquest/state.dat", {State::Read, State::Write}};
};

void RegisterEventQuests(Scene& scene);
