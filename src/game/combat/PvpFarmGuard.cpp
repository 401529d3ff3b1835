#include "game/combat/PvpFarmGuard.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "game/progression/PlayerLoginBonusOnline.h"

namespace {

constexpr size_t kMostWindows = 4'000, kMostDaily = 20'000;

Path CountersFile() {
  return Program::Current().dataFolder / "pvp_bp_pairs.dat";
}

// Days since 1 January of the year 1.
int32_t GameDay() {
  constexpr int32_t kUnixEpoch = 719'162;
  const UtcTime date = PlayerLoginBonusOnline::GameDate(Clock::Current().UtcNow());
  return kUnixEpoch + static_cast<int32_t>(ToUnixSeconds(date) / 86'400);
}

bool IsPair(int32_t a, int32_t b) {
  return a > 0 && b > 0 && a != b;
}

}  // namespace

PvpFarmGuard& PvpFarmGuard::Current() {
  static const ProgramLocal<PvpFarmGuard> guard;
  return *guard;
}

bool PvpFarmGuard::CountHit(int32_t attacker, int32_t victim) {
  if (!IsPair(attacker, victim)) return true;
  const double now = Clock::Current().NetworkTime();
  const auto isOver = [now](const Window& window) { return now - window.start > WindowSeconds; };
  if (windows_.size() > kMostWindows)
    std::erase_if(windows_, [&](const auto& each) { return isOver(each.second); });
  Window& window = windows_.try_emplace(std::minmax(attacker, victim), Window{now, 0}).first->second;
  if (isOver(window)) window = {now, 0};
  if (++window.hits == HitsPerWindow + 1) {
    ServerAuditLog::Signal(
        "pvp.farmguard.blocked", attacker, "",
        Format("Hesap {0} ile {1} arasında 15 dakikada aşırı karşılıklı ödül tespit edildi (istismar "
               "şüphesi) — bu çiftten gelen ödüller pencere sonuna kadar kesildi.",
               attacker, victim),
        AuditSeverity::Alert, TrailData({{"victimAccountId", victim}, {"isKill", false}}));
  }
  return window.hits <= HitsPerWindow;
}

bool PvpFarmGuard::CountKill(int32_t killer, int32_t victim) {
  if (!IsPair(killer, victim)) return true;
  const int32_t kills = CountToday(int64_t{killer} << 32 | victim);
  if (kills == KillsPerPairPerDay + 1) {
    ServerAuditLog::Signal(
        "pvp.farmguard.blocked", killer, "",
        Format("Hesap {0}, {1} hesabını bugün {2} kereden fazla batırdı — bu yöndeki bugünkü sonraki "
               "öldürmeler BP vermiyor.",
               killer, victim, KillsPerPairPerDay),
        AuditSeverity::Alert, TrailData({{"victimAccountId", victim}, {"isKill", true}, {"daily", true}}));
  }
  return kills <= KillsPerPairPerDay;
}

bool PvpFarmGuard::CountSinking(int32_t victim, int32_t killer) {
  if (!IsPair(killer, victim)) return true;
  const int32_t sinkings = CountToday(-int64_t{victim});
  if (sinkings == SinkingsPerVictimPerDay + 1) {
    ServerAuditLog::Signal(
        "pvp.farmguard.victim_cap", victim, "",
        Format("Hesap {0} bugün {1} kez BP kazandırdı — sonraki batırılmaları BP vermiyor (BP bağışı "
               "şüphesi). Son batıran: {2}.",
               victim, SinkingsPerVictimPerDay, killer),
        AuditSeverity::Alert, TrailData({{"killerAccountId", killer}}));
  }
  return sinkings <= SinkingsPerVictimPerDay;
}

int32_t PvpFarmGuard::CountToday(int64_t key) {
  const int32_t today = GameDay();
  LoadOnce(today);
  if (daily_.size() > kMostDaily)
    std::erase_if(daily_, [today](const auto& each) { return each.second.day != today; });
  Daily& entry = daily_[key];
  entry = {today, entry.day == today ? SaturatingAdd(entry.count, 1) : 1};
  Save(today);
  return entry.count;
}

// A line for each: key, day, count.
void PvpFarmGuard::LoadOnce(int32_t today) {
  if (std::exchange(isLoaded_, true)) return;
  const auto text = Program::Current().files.ReadAllTextOrBackup(CountersFile());
  if (!text) return;
  for (const std::string_view line : Split(*text, '\n')) {
    const auto fields = Split(line, ' ');
    if (fields.size() != 3) continue;
    const auto key = ParseInt64(fields[0]);
    const auto day = ParseInt(fields[1]), count = ParseInt(fields[2]);
    if (key && count && day == today) daily_[*key] = {today, *count};
  }
}

void PvpFarmGuard::Save(int32_t today) const {
  std::string text;
  for (const auto& [key, entry] : daily_) {
    if (entry.day == today) text += Format("{0} {1} {2}\n", key, entry.day, entry.count);
  }
  Program::Current().files.WriteAtomicAsync(CountersFile(), std::move(text));
}
