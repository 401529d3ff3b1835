// The hunt for the Kraken. On the event's days it surfaces on one map after another, and what captains do to
// each one that is sunk adds up. When the days are over the best are rewarded, each once, whenever he comes.
//
// KrakenEvent.cpp has when it comes and what is said of it, .Ranking.cpp the totals and the rewards,
// .Orders.cpp what staff can change.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "common/saving/WorldRecord.h"
#include "game/events/KrakenSchedule.h"
#include "game/events/KrakenTotals.h"
#include "game/npc/NpcIdentityOnline.h"

struct KrakenBoard;

class KrakenEvent : public Component {
 public:
  // Null where there is no sea. Clients' own ones know nothing.
  static KrakenEvent* Instance();
  // Null when the designers have none.
  static const NpcTemplate* FindKraken();
  // For one captain. Nothing is going on where there is no event.
  static KrakenBoard BuildBoard(const Object& captain);

  // ---- Server, for staff, once its files are read
  bool IsOpen() const { return schedule_.IsLoaded() && totals_.IsLoaded(); }
  const KrakenSchedule& Schedule() const { return *schedule_; }
  // While new days overlap those of the hunt, it goes on with all that captains have done. Others begin a new
  // one on their first day, and until then nothing is lost.
  void Change(const std::function<void(KrakenSchedule&)>& edit);
  // Says in Turkish what came of it. `force` brings another one while one lives.
  std::string SpawnNow(KrakenSchedule::Map map, bool force);
  // Whoever else has brought one tells.
  void OnKrakenSpawned(NpcIdentityOnline& kraken, KrakenSchedule::Map map);
  std::string StatusText();
  // What stands behind "/kraken": the word, the rest, and on which map it is said. Answers in Turkish, with
  // nothing for a word that it does not know.
  std::string Obey(std::string_view order, std::string_view rest, KrakenSchedule::Map here);

  void OnStart() override;

 private:
  Routine Open();
  void Tick();
  void KeepAtSea();
  void FollowTheClock(UtcTime now);
  void BringTheNextOne(UtcTime now);
  // Once for that moment, that long before it.
  bool IsFirst(UtcTime moment, int minutesBefore) { return fired_.emplace(moment, minutesBefore).second; }
  bool LiveKrakenExists() const { return liveKraken_ && liveKraken_->currentHp > 0; }
  void ScheduleRespawn(KrakenSchedule::Map map, bool announce);
  // Over the sea and in the chat, which reads tags.
  static void AnnounceAll(const std::string& packed);
  static void ToChat(std::string packed);
  void AnnounceSoon(int minutes, KrakenSchedule::Map map);

  // ---- KrakenEvent.Ranking.cpp
  // All captains by damage, with what they have done to the one that lives.
  struct Standings {
    std::vector<KrakenTotals::TotalRow> rows;
    std::unordered_map<int32_t, int32_t> places;  // by account, from 1
  };
  const Standings& CurrentStandings();
  void OnNpcDied(NpcIdentityOnline& npc, bool diedForRestart);
  void Count(NpcIdentityOnline& kraken);
  void ChangeTotals(const std::function<void(KrakenTotals&)>& edit);
  void TickEventEnd();
  void FollowTheDays();
  void TakeOutStaff();
  void End(UtcTime now);
  // Null while the captain is ashore, and for his first moments at sea.
  NetworkIdentity* SettledShipOf(int32_t account);
  void TakeBackShips();
  void DeliverEndRewards();
  bool DeliverEndReward(const KrakenTotals::Prize& prize, NetworkIdentity& ship);

  WorldRecord<KrakenSchedule> schedule_{"kraken_event.txt", {KrakenSchedule::Read, KrakenSchedule::Write}};
  WorldRecord<KrakenTotals> totals_{"kraken_totals.txt", {KrakenTotals::Read, KrakenTotals::Write}};
  Ref<NpcIdentityOnline> liveKraken_;
  double nextAlwaysOnTry_ = 0;  // real time
  std::set<std::pair<UtcTime, int>> fired_;
  int64_t lastResultUnix_ = 0;
  std::string lastResultMap_;
  Standings standings_;
  double standingsUntil_ = 0;            // real time
  std::map<int32_t, double> firstSeen_;  // by account, in real time
  std::set<int32_t> toldOfNoRoom_, revokeShipFrom_;
};
