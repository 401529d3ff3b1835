// What operators set while the server runs, in files of <data>/live: "boosts.cfg" (xp = 2, loot = 2, quest =
// 3), "beta_players.txt" (an account id a line) and "redeem_codes.json". A change counts at the next look, at
// most 3 s later; a missing file is neutral; one that cannot be read leaves everything as it was.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "base/Files.h"

class Component;
struct RedeemCodeDefinition;

class LiveConfig {
 public:
  static Path Dir();
  // When the server starts.
  static void Open(Component& server);

  static int XpMultiplier();  // 1 … 100, like the others
  static int LootMultiplier();
  static int QuestStep();
  static bool IsBetaPlayer(int accountId);
  // By their trimmed texts in upper case. Another object each time the file was read anew.
  using Codes = std::unordered_map<std::string, RedeemCodeDefinition>;
  static std::shared_ptr<const Codes> RedeemCodes();
};
