// A deck adds guns and hit points to a ship. Eight gold ones are bought in turn, then eight elite ones, each
// in place of a gold one.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

enum class DeckTier : int32_t { Gold, Elite };
ENUM_NAMES(DeckTier, Gold, Elite)

struct DeckDefinition {
  std::string deckId;
  std::string displayName;
  std::string displayNameEnglish;
  int32_t deckIndex = 0;  // from 1 within its tier
  DeckTier deckTier = DeckTier::Gold;
  std::string icon;
  int32_t bonusCannons = 6;
  int32_t bonusHp = 5000;
  std::string marketItemId;
};
JSON_RECORD(DeckDefinition, deckId, displayName, displayNameEnglish, deckIndex, deckTier, icon, bonusCannons,
            bonusHp, marketItemId)
