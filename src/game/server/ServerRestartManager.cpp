#include "game/server/ServerRestartManager.h"

#include <signal.h>
#include <unistd.h>

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "common/GameCalendar.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "game/accounts/ClientLoginData.h"
#include "game/islands/IslandManager.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "net/Network.h"

namespace {

const ProgramLocal<Ref<ServerRestartManager>> instance;

// The last of the game's days that has begun with new ranks.
constexpr std::string_view kLastDay = "DailyRestart_LastDay";

// Ends the process when its orderly end takes too long. A program that did end calls it off.
class HardExitWatchdog {
 public:
  void Start(std::chrono::seconds patience) {
    thread_ = std::jthread([patience](const std::stop_token& stop) {
      pthread_setname_np(pthread_self(), "RestartWatchdog");
      std::mutex gate;
      std::unique_lock lock(gate);
      std::condition_variable_any wake;
      if (!wake.wait_for(lock, stop, patience, [&stop] { return stop.stop_requested(); }))
        _exit(128 + SIGKILL);  // the first process of a container survives its own signals
    });
  }

 private:
  std::jthread thread_;
};
const ProgramLocal<HardExitWatchdog> watchdog;

}  // namespace

ServerRestartManager* ServerRestartManager::Instance() {
  return instance->Get();
}

bool ServerRestartManager::IsGoingDown() {
  const auto* restarts = Instance();
  return restarts && restarts->shutdownStarted_ && !restarts->IsWaitingForTheDisk();
}

void ServerRestartManager::OnCreate() {
  *instance = *this;
  if (restartHourUtc < 0 || restartHourUtc > 23 || restartMinuteUtc < 0 || restartMinuteUtc > 59) {
    LogError("[RestartManager] {}:{} is no time of day; the server restarts at 09:00 UTC.", restartHourUtc,
             restartMinuteUtc);
    restartHourUtc = 9;
    restartMinuteUtc = 0;
  }
  GameCalendar::BeginDaysAt(std::chrono::hours(restartHourUtc) + std::chrono::minutes(restartMinuteUtc));
}

void ServerRestartManager::OnQuit() {
  if (IsServer()) SaveAllPlayers();
}

void ServerRestartManager::SaveAllPlayers() {
  for (PlayerSessionSaveOnline* session : Scene::Current().All<PlayerSessionSaveOnline>())
    ServerSaveShip(session->object());
  if (auto* islands = IslandManager::Instance()) islands->ServerForceSaveNow();
}

// ---- Every day

UtcTime ServerRestartManager::FirstRestartAfter(UtcTime moment) const {
  const UtcTime that = std::chrono::floor<std::chrono::days>(moment) + std::chrono::hours(restartHourUtc) +
                       std::chrono::minutes(restartMinuteUtc);
  return moment < that ? that : that + std::chrono::days(1);
}

// Not twice on one day, when the clock was put back since.
UtcTime ServerRestartManager::GetNextRestartTime() const {
  const UtcTime next = FirstRestartAfter(Clock::Current().UtcNow());
  const auto day = ParseTime(Program::Current().preferences.GetText(kLastDay), "yyyy-MM-dd");
  const UtcTime last = day ? FirstRestartAfter(*day - 1s) : UtcTime();
  return next > last || GameCalendar::IsMistake(last) ? next : last + std::chrono::days(1);
}

bool ServerRestartManager::IsCloseToDailyRestart(UtcTime moment, int minutes) const {
  constexpr auto kGoesDown = 1min;  // it takes a while
  return minutes > 0 && FirstRestartAfter(moment - kGoesDown) - moment <= std::chrono::minutes(minutes);
}

// Follows the clock, which somebody may correct meanwhile. A jump never takes from players the time that they
// have been told, or should be.
Routine ServerRestartManager::RestartScheduleLoop() {
  constexpr auto kJump = 1min;
  const std::chrono::minutes firstWarning(warningMinutes.empty() ? 0 : std::ranges::max(warningMinutes));
  UtcTime seen = Clock::Current().UtcNow(), next = GetNextRestartTime();
  for (UtcTime::duration left = next - seen, before = left; left > 0s; before = left) {
    co_await RealSeconds{std::min(1.0, std::chrono::duration<double>(left).count())};
    const UtcTime now = Clock::Current().UtcNow();
    if (now < seen - kJump) next = GetNextRestartTime();
    if (now > seen + kJump) next = std::max(next, now + std::min<UtcTime::duration>(left, firstWarning));
    seen = now;
    left = next - now;
    if (shutdownStarted_) continue;
    const auto hasCome = [&](UtcTime::duration mark) { return left <= mark && before > mark; };
    if (std::ranges::any_of(warningMinutes, [&](int each) { return hasCome(std::chrono::minutes(each)); }))
      Warn(std::chrono::ceil<std::chrono::minutes>(left));
    if (hasCome(std::chrono::seconds(npcExplodeSecondsBeforeRestart))) explodeDamagedNpcs.Raise();
  }
  ServerCancelManualRestart();  // this one goes before
  if (!shutdownStarted_) DoShutdown();
}

void ServerRestartManager::Warn(std::chrono::minutes left) {
  const std::string text =
      LocalizationManager::L("RESTART_WARNING_MINUTES", "⚠️ Sunucu {0} dakika sonra yeniden başlıyor!");
  ToObservers<&ServerRestartManager::RpcShowRestartWarning>(FormatOrRaw(text, left.count()));
}

// ---- The ranks of the day

Routine ServerRestartManager::MakeUpForMissedRestart() {
  const Until areReady{[] { return RankingManagerOnline::Instance() != nullptr; }};
  co_await areReady;
  const std::string last = Program::Current().preferences.GetText(kLastDay);
  if (GameCalendar::HasTurned(last, GameCalendar::TodayKey())) GiveRanks();
}

void ServerRestartManager::GiveRanks() {
  auto* rankings = RankingManagerOnline::Instance();
  if (!rankings) return;  // not read yet: the next start makes up for it
  rankings->ServerDailyReset();
  Program::Current().preferences.SetText(kLastDay, GameCalendar::TodayKey());
}

// ---- On request

bool ServerRestartManager::ServerStartManualRestart(int seconds, std::string_view) {
  if (!ServerGuard()) return false;
  if (shutdownStarted_) {
    if (Clock::Current().RealTime() - shutdownStartedAt_ <= StuckShutdownSeconds) return false;
    LogWarning(
        "[RestartManager] Önceki kapanış 60 sn'den uzun sürdü (takılmış) — admin /restart ile yeniden "
        "deneniyor.");
    shutdownStarted_ = false;
    countdown_.Stop();
  }
  if (countdown_.IsRunning()) return false;
  countdown_ =
      ManualRestartCountdown(std::max(std::min(seconds, manualRestartMaxSeconds), manualRestartMinSeconds));
  return true;
}

Routine ServerRestartManager::ManualRestartCountdown(int seconds) {
  constexpr int kAnew = 30;
  while (true) {
    // Something to write, also with nobody at sea: so it is known in the end whether the disk takes it.
    if (const Path& folder = Program::Current().dataFolder; !folder.empty())
      Program::Current().files.WriteAtomicAsync(folder / "restart_request.txt",
                                                FormatTime(Clock::Current().UtcNow(), "yyyy-MM-dd HH:mm:ss"));
    ToObservers<&ServerRestartManager::RpcShowRestartCountdown>(seconds);
    const int explodeAt = std::min(seconds, npcExplodeSecondsBeforeRestart);
    for (int left = seconds; left > 0;) {
      if (left == explodeAt) explodeDamagedNpcs.Raise();
      co_await RealSeconds{1};
      ToObservers<&ServerRestartManager::RpcUpdateRestartCountdown>(--left);
    }
    if (!MustWaitForTheDisk()) break;
    ToObservers<&ServerRestartManager::RpcHideRestartCountdown>();
    while (MustWaitForTheDisk()) co_await RealSeconds{1};
    seconds = kAnew;
  }
  if (!shutdownStarted_) DoShutdown();
}

bool ServerRestartManager::ServerCancelManualRestart() {
  if (!ServerGuard() || shutdownStarted_ || !countdown_.IsRunning()) return false;
  countdown_.Stop();
  secondsWaited_ = 0;
  ToObservers<&ServerRestartManager::RpcHideRestartCountdown>();
  return true;
}

// ---- Going down

void ServerRestartManager::RunShutdownStep(std::string_view name, const std::function<void()>& step) {
  try {
    step();
  } catch (const std::exception& error) {
    LogError("[RestartManager] Kapanış adımı başarısız ({}), restart DEVAM EDİYOR: {}", name, error.what());
    ServerAuditLog::Log("system.restart_step_failed", AuditSeverity::Alert, 0, "",
                        "Restart adımı hata verdi: " + std::string(name) + " — " + error.what(), "system");
  }
}

bool ServerRestartManager::MustWaitForTheDisk() {
  const std::string trouble = Program::Current().files.Trouble();
  if (trouble.empty()) {
    secondsWaited_ = 0;
    return false;
  }
  if (secondsWaited_++ % 60 == 0) {
    LogError("[RestartManager] Yeniden başlatma BEKLİYOR, disk yazmıyor: {}", trouble);
    ServerAuditLog::Log("system.restart_waits", AuditSeverity::Alert, 0, "",
                        "Yeniden başlatma bekliyor, disk yazmıyor: " + trouble, "system");
  }
  shutdownStartedAt_ = Clock::Current().RealTime();  // who waits is not stuck
  return true;
}

Routine ServerRestartManager::DoShutdown() {
  shutdownStarted_ = true;
  shutdownStartedAt_ = Clock::Current().RealTime();
  while (MustWaitForTheDisk()) co_await RealSeconds{1};  // the game goes on meanwhile
  RunShutdownStep("günlük rütbe hesaplama", GiveRanks);
  RunShutdownStep("oyuncuları kaydetme", SaveAllPlayers);
  RunShutdownStep("oyunculara bildirim",
                  [this] { ToObservers<&ServerRestartManager::RpcServerShuttingDown>(); });
  co_await RealSeconds{gracePeriodSeconds};
  for (bool isSaved = false; !isSaved;) {
    isSaved = true;
    RunShutdownStep("kayıtları diske yazma",
                    [&isSaved] { isSaved = PlayerSaveUtility::FlushAllAndWait(15s); });
    while (!isSaved && MustWaitForTheDisk()) co_await RealSeconds{1};
  }
  RunShutdownStep("denetim kaydını diske yazma", [] { ServerAuditLog::Current().Flush(); });
  watchdog->Start(20s);
  Program::Current().Quit();
}

// ---- Clients

Event<std::optional<int32_t>>& ServerRestartManager::CountdownSeen() {
  static const ProgramLocal<Event<std::optional<int32_t>>> seen;
  return *seen;
}

Event<const std::string&>& ServerRestartManager::WarningSeen() {
  static const ProgramLocal<Event<const std::string&>> seen;
  return *seen;
}

void ServerRestartManager::RpcShowRestartWarning(std::string message) {
  RewardMessageUI::Notify(message);
  WarningSeen().Raise(message);
}

Routine ServerRestartManager::LeaveTheServer() {
  RpcHideRestartCountdown();
  const std::string notice =
      LocalizationManager::L("RESTART_SHUTTING_DOWN_SIMPLE", "Sunucu yeniden başlatılıyor...");
  RewardMessageUI::Notify(notice);
  WarningSeen().Raise(LocalizationManager::L("RESTART_SHUTTING_DOWN_MODAL",
                                             "🔄 Sunucu yeniden başlatılıyor...\nLütfen bekleyin."));
  ClientLoginData::Instance->farewell = notice;
  co_await RealSeconds{3};
  if (!Network::Current().IsServer()) Network::Current().Stop();
}
