// Coins that move on the word of somebody outside: for a paid basket, a sale of the website, a refund.
// Whoever says it may say it again, also after a crash, and then nothing more must move. So the account
// remembers the deed in the same save as its coins.
//
//   const auto deed = std::make_shared<CoinDeed>(CoinDeed{accountId, id, [=] { return GiveCoins(…); }});
//   co_await CarryOut(*this, deed);
//   if (deed->isDone) …                 // it is on the disk: now others may forget about it
//
// Many deeds wait for the disk side by side, or once for all together: MoveOnce and a WaitForDisk of one's
// own.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Files.h"
#include "engine/Routine.h"

struct CoinDeed {
  int32_t accountId = 0;
  std::string id;  // no other deed of the account ever has it
  // Says how many coins moved; nothing when none can move now, but later.
  std::function<std::optional<int64_t>()> move;

  // ---- What came of it. While it is not done, it is to be carried out again
  bool isDone = false;
  int64_t coins = 0;
};
Routine CarryOut(Component& owner, std::shared_ptr<CoinDeed> deed);
// The same without the waits, for an account that is read ahead. How many coins the deed has moved, now or at
// an earlier time.
std::optional<int64_t> MoveOnce(const CoinDeed& deed);
// So many deeds of one account may be under way together. It remembers more.
constexpr int kMostDeedsAtOnce = 50;

// ---- What a deed may do. `reason` is for the trail
std::optional<int64_t> GiveCoins(int32_t accountId, int64_t coins, std::string reason);
// As many of them as there are.
std::optional<int64_t> TakeCoins(int32_t accountId, int64_t coins, std::string reason);

// ---- What follows
// Whether what was queued for a file is on the disk. A disk that takes nothing ends the wait after some
// seconds.
Routine WaitForDisk(Component& owner, Path file, std::shared_ptr<bool> isThere);
// The proof of a deed that is done: whole on the disk, or an error.
Later<NoResult> WriteMarker(Path file, std::string text);
