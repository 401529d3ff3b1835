/*
 * Builds the progress keys that carry a name and translates between present and stable names
 * through kRenamed. Hit and Sink go through StableName, so "Kingu" is reported as "sink:Marduk",
 * while Kill only trims.
 */
#include "common/content/TrophyProgressKeys.h"

namespace {
constexpr std::pair<std::string_view, std::string_view> kRenamed[] = {{"Sirrush", "Zezuro"},
                                                                      {"Kingu", "Marduk"}};
}  // namespace

// The result views either the caller's text or a constant, so the caller's text must outlive it.
std::string_view TrophyProgressKeys::StableName(std::string_view name) {
  name = Trim(name);
  for (const auto& [now, stable] : kRenamed) {
    if (name == now) return stable;
  }
  return name;
}

std::string_view TrophyProgressKeys::NameOfStable(std::string_view stableName) {
  for (const auto& [now, stable] : kRenamed) {
    if (stableName == stable) return now;
  }
  return stableName;
}

std::string TrophyProgressKeys::Hit(std::string_view targetName) {
  return "hit:" + std::string(StableName(targetName));
}

std::string TrophyProgressKeys::Sink(std::string_view npcName) {
  return "sink:" + std::string(StableName(npcName));
}

std::string TrophyProgressKeys::Kill(std::string_view monsterName) {
  return "kill:" + std::string(Trim(monsterName));
}

bool TrophyProgressKeys::IsAdmiral(std::string_view npcName) {
  constexpr std::string_view kAdmiral = "Admiral";
  // substr stops at the end of a shorter name, so "Adm" simply does not match.
  return EqualIgnoreCase(npcName.substr(0, kAdmiral.size()), kAdmiral) || npcName == "Kingu";
}
