#include "game/events/PearlEventManager.h"

#include <algorithm>

#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/EventDefinitions.h"
#include "common/content/StarterPackDefinition.h"
#include "engine/Clock.h"

double PearlEventManager::SecondsRemaining() {
  const auto& event = ContentOf<PearlEventConfig>();
  const UtcTime start = *FromCalendar({.year = event.startYear,
                                       .month = event.startMonth,
                                       .day = event.startDay,
                                       .hour = event.startHourUtc,
                                       .minute = event.startMinuteUtc});
  const double since = std::chrono::duration<double>(Clock::Current().UtcNow() - start).count();
  return since < 0 ? 0 : std::max(0.0, double{event.durationHours} * 3600 - since);
}

int32_t PearlEventManager::GetPearlMultiplierFor(const StarterPackDefinition& pack) {
  constexpr std::string_view kPearlPack = "pearl_pack_";
  const bool isPearlPack =
      EqualIgnoreCase(std::string_view(pack.packId).substr(0, kPearlPack.size()), kPearlPack);
  return isPearlPack && SecondsRemaining() > 0 ? std::max(1, ContentOf<PearlEventConfig>().pearlMultiplier)
                                               : 1;
}
