// The one way to give something to an account, whether its captain is at sea, still loading or ashore: bought
// packs, grants of the website, prizes of the auction, codes, rewards.
//
//   co_await PlayerSaveUtility::ReadAhead(accountId);  // he may be ashore: no frame waits for the disk
//   switch (Delivery::Give(accountId, {{Goods::Coin, 500}, {Goods::Item, 3, "powder"}})) …
//
// All of it arrives, is saved together and leaves its lines in the trail; or nothing has changed, and the
// answer says whether another try makes sense.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/Caller.h"
#include "common/content/Goods.h"

class Object;
struct Shelf;

enum class DeliveryResult {
  Given,
  NoRoom,      // later, when the captain has used some of it
  NotNow,      // the account cannot be written at the moment: keep the request and try again
  Impossible,  // no catalogue knows it, or an amount below 1
};

struct Delivery {
  static DeliveryResult Give(int32_t accountId, const std::vector<Goods>& goods,
                             Caller caller = Caller::Here());
  static DeliveryResult Give(Object& ship, const std::vector<Goods>& goods, Caller caller = Caller::Here());
  // Of one kind as much as there is room for. Says how much that was; nothing when none can be given now.
  static std::optional<int64_t> GiveWhatFits(Object& ship, const Goods& goods,
                                             Caller caller = Caller::Here());
  // Before a price is taken: what Give would answer now.
  static DeliveryResult Check(Object& ship, const std::vector<Goods>& goods);
  // Where goods of one kind would go, with the words for a buyer. No room when nothing can be given now.
  static Shelf ShelfFor(Object& ship, const Goods& goods);
};
