// Restarts the server once a day, and when staff ask for it after a countdown that every player sees. The
// program only quits; whoever supervises it starts it again. The game's day begins at the same time.
//
// One networked object that server and clients have from their scene.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Time.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "net/NetworkComponent.h"

class ServerRestartManager : public NetworkComponent {
 public:
  int restartHourUtc = 9;
  int restartMinuteUtc = 0;
  std::vector<int> warningMinutes = {30, 15, 5};
  float gracePeriodSeconds = 5;
  int manualRestartMinSeconds = 5;
  int manualRestartMaxSeconds = 3600;
  int npcExplodeSecondsBeforeRestart = 30;

  // Once before a restart: what is under fire rewards its attackers and sinks, so that nobody fought in vain.
  Event<> explodeDamagedNpcs;

  static ServerRestartManager* Instance();

  // ---- Server
  // False while a countdown runs or the server is going down.
  bool ServerStartManualRestart(int seconds, std::string_view triggeredByName);
  bool ServerCancelManualRestart();
  // A restart is due, and comes once there is room. Staff's can be cancelled until then, and is counted down
  // anew; the daily one stays.
  bool IsWaitingForTheDisk() const { return secondsWaited_ > 0; }
  // Within seconds: nobody would see any more what he is shown now.
  static bool IsGoingDown();
  // Every ship in the world, into the save store.
  static void SaveAllPlayers();
  Routine DoShutdown();
  UtcTime GetNextRestartTime() const;
  // What comes to the sea then would soon be gone.
  bool IsCloseToDailyRestart(UtcTime moment, int minutes) const;

  // ---- Clients; the views subscribe
  // Every second, with how many are left; with nothing when it is called off.
  static Event<std::optional<int32_t>>& CountdownSeen();
  static Event<const std::string&>& WarningSeen();
  void RpcShowRestartCountdown(int32_t seconds) { CountdownSeen().Raise(seconds); }
  void RpcUpdateRestartCountdown(int32_t seconds) { CountdownSeen().Raise(seconds); }
  void RpcHideRestartCountdown() { CountdownSeen().Raise({}); }
  void RpcShowRestartWarning(std::string message);
  void RpcServerShuttingDown() { LeaveTheServer(); }

  void OnCreate() override;
  void OnServerStart() override {
    RestartScheduleLoop();
    MakeUpForMissedRestart();
  }
  void OnQuit() override;

 private:
  static constexpr double StuckShutdownSeconds = 60;

  UtcTime FirstRestartAfter(UtcTime moment) const;
  Routine RestartScheduleLoop();
  void Warn(std::chrono::minutes left);
  // Who has stopped the server over the hour of its restart would find the ranks of the day before.
  Routine MakeUpForMissedRestart();
  static void GiveRanks();
  Routine ManualRestartCountdown(int seconds);
  // While the disk takes nothing, this process alone knows what everybody has earned since. Asked each
  // second.
  bool MustWaitForTheDisk();
  Routine LeaveTheServer();
  void RunShutdownStep(std::string_view name, const std::function<void()>& step);

  bool shutdownStarted_ = false;
  double shutdownStartedAt_ = 0;
  int secondsWaited_ = 0;  // for the disk
  Routine countdown_;
};
