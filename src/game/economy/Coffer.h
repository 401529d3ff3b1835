// Money, whoever holds it: a captain at sea or ashore, a stake in escrow, a guild's bank, the world itself.
//
//   const Coffer stake = Coffer::InAccount(accountId, "DuelEscrow");
//   if (Coffer::Move(Goods::Gold, 500, Coffer::OfCaptain(accountId), stake) != Coffer::Result::Moved) …
//
// All of it moves and both sides reach the disk together, or nothing has changed, and the answer says why.
// What a captain gains or loses leaves its line in the trail. For what belongs together, such as the stakes
// of both duellists, put several moves into one PlayerSaveUtility::SaveTogether. The frame waits for the disk
// when a captain is ashore: co_await PlayerSaveUtility::ReadAhead first.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "base/Caller.h"
#include "common/content/Goods.h"

struct Coffer {
  // Nothing while it cannot be changed.
  std::function<std::optional<int64_t>(Goods::Kind money)> held;
  // Adds, or takes when `by` is below 0, and saves that. Move has seen to it that it can be done.
  std::function<void(Goods::Kind money, int64_t by, Caller caller)> change;

  static Coffer OfCaptain(int32_t accountId);
  // A value of the account's save, of one kind of money.
  static Coffer InAccount(int32_t accountId, std::string category);
  // New money comes from here, and what is gone for good goes here.
  static Coffer World() { return {}; }

  enum class Result { Moved, TooPoor, NoRoom, NotNow };
  // TooPoor also for an amount below 1.
  [[nodiscard]] static Result Move(Goods::Kind money, int64_t amount, const Coffer& from, const Coffer& to,
                                   Caller caller = Caller::Here());
};
