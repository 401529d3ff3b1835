#include "game/progression/CaptainsDay.h"

#include <map>

#include "common/Captain.h"
#include "common/GameCalendar.h"
#include "engine/ProgramLocal.h"

namespace {

const ProgramLocal<std::map<int32_t, UtcTime>> playedDates;  // by account

}  // namespace

CaptainsDay::CaptainsDay(const Object& ship) : date_(GameCalendar::Today()) {
  if (playedDates->empty()) return;
  const auto played = playedDates->find(Captain::Of(ship).account);
  isPlayed_ = played != playedDates->end();
  if (isPlayed_) date_ = played->second;
}

bool CaptainsDay::HasTurned(std::string_view saved, std::string_view present) const {
  return isPlayed_ ? saved != present : GameCalendar::HasTurned(saved, present);
}

void CaptainsDay::PlayIn(UtcTime date, int32_t account) {
  (*playedDates)[account] = date;
}
