// What an event of the trail carries for those who search it:
//   ActivityLog::Event(this, "quest.accept", message, AuditSeverity::Info, TrailData({{"quest", questId}}));
#pragma once

#include <string>
#include <utility>

#include "base/Json.h"

inline std::string TrailData(JsonValue::Object members) {
  return JsonValue(std::move(members)).ToText();
}
