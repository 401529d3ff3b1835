#include "game/combat/PvpFarmGuard.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/GameCalendar.h"
#include "common/saving/SavedText.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Scene.h"

namespace {

// The file counts days since 1 January of the year 1.
constexpr UtcTime kFirstDay = std::chrono::sys_days(std::chrono::year(1) / 1 / 1);
constexpr int32_t kLastDay = 1'000'000;

bool IsPair(int32_t a, int32_t b) {
  return a > 0 && b > 0 && a != b;
}

}  // namespace

PvpFarmGuard& PvpFarmGuard::Current() {
  Scene& sea = Scene::Current();
  auto* guard = sea.First<PvpFarmGuard>();
  return guard ? *guard : sea.Add("PvpFarmGuard").Add<PvpFarmGuard>();
}

bool PvpFarmGuard::CountHit(int32_t attacker, int32_t victim) {
  if (!IsPair(attacker, victim)) return true;
  const double now = Clock::Current().NetworkTime();
  const auto isOver = [now](const Window& window) { return now - window.start > WindowSeconds; };
  if (windows_.size() > roomFor_) {
    std::erase_if(windows_, [&](const auto& each) { return isOver(each.second); });
    roomFor_ = std::max(roomFor_, 2 * windows_.size());  // else each hit would look through all that go on
  }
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
  if (!today_.IsLoaded()) return 1;
  int32_t count = 0;
  today_.Change([&](Today& today) {
    if (GameCalendar::IsOver(kFirstDay + std::chrono::days(today.day)))
      today = {.day = static_cast<int32_t>((GameCalendar::Today() - kFirstDay) / std::chrono::days(1))};
    int32_t& counted = today.CountOf(key);
    count = counted = SaturatingAdd(counted, 1);
  });
  return count;
}

int32_t& PvpFarmGuard::Today::CountOf(int64_t key) {
  const auto place = std::ranges::lower_bound(counts, key, {}, &std::pair<int64_t, int32_t>::first);
  const bool isThere = place != counts.end() && place->first == key;
  return (isThere ? place : counts.insert(place, {key, 0}))->second;
}

// ---- The file has a line for each: key, day, count

PvpFarmGuard::Today PvpFarmGuard::Today::Read(const std::string& text) {
  Today today;
  for (const auto& fields : SavedText::Table(text, ' ', 3)) {
    today.day = std::clamp(SavedText::Int(fields[1]), 0, kLastDay);
    today.CountOf(SavedText::Whole(fields[0])) = SavedText::Int(fields[2]);
  }
  return today;
}

std::string PvpFarmGuard::Today::Write(const Today& today) {
  std::string text;
  for (const auto& [key, count] : today.counts) text += Format("{0} {1} {2}\n", key, today.day, count);
  return text;
}
