#pragma once

#include <string>

#include "common/content/DailyMissionDefinition.h"

struct DailyMissionText {
  // The mission with its count, in the player's language: "Sink 20 Crimson Corsairs".
  static std::string Title(const DailyMissionDefinition::Mission& mission);
};
