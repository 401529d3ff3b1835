// Counters of trophies, taken along when the designers change what a trophy asks for. Accounts note beside
// the counters what they were for: "hit:Amatsu|hit:Sunflare".
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TrophyDefinition;

struct TrophyProgressMove {
  static std::string RequirementKeys(const TrophyDefinition& trophy);
  // For accounts that are older than such notes; empty for a trophy that is younger.
  static std::string_view FirstKeys(std::string_view trophyId);
  // The counters in the order of today's requirements, or nothing when that is still the order of `oldKeys`.
  static std::optional<std::vector<int32_t>> Moved(const TrophyDefinition& trophy, std::string_view oldKeys,
                                                   std::string_view progress);
};
