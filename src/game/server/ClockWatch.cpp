#include "game/server/ClockWatch.h"

#include "base/Format.h"
#include "base/Log.h"
#include "common/GameCalendar.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "net/Network.h"

void ClockWatch::OnStart() {
  if (Network::Current().IsServer()) Every(1, 1, [this] { Look(); });
}

void ClockWatch::Look() {
  GameCalendar::Follow();
  const Clock& clock = Clock::Current();
  const UtcTime::duration ahead = clock.MachineAhead();
  if (std::exchange(isWrong_, ahead != 0s) == isWrong_) return;
  const std::string game = FormatTime(clock.UtcNow(), "yyyy-MM-dd HH:mm:ss"),
                    machine = FormatTime(clock.UtcNow() + ahead, "yyyy-MM-dd HH:mm:ss");
  if (!isWrong_) {
    LogInfo("[Clock] The game and the machine have the same time again: {} UTC.", game);
    ServerAuditLog::Signal("server.clock", 0, "",
                           Format("Oyunun ve makinenin saati yine aynı: {0} UTC.", game),
                           AuditSeverity::Notice);
    return;
  }
  LogWarning(
      "[Clock] The machine's clock has jumped to {} UTC. The game goes on at {}, and follows if they "
      "still differ in 15 minutes: put it right unless it is.",
      machine, game);
  ServerAuditLog::Signal(
      "server.clock", 0, "",
      Format("Makinenin saati {0} UTC'ye atladı. Oyun {1} ile sürüyor; saat 15 dakika sonra "
             "hâlâ farklıysa ona uyar. Yanlışsa düzelt.",
             machine, game),
      AuditSeverity::Alert);
}
