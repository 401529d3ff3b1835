/*
 * Makes the shelf for stock saved under a prefix, and writes the trail's line for goods added
 * ashore.
 */
#include "game/economy/Shelf.h"

#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedStock.h"

Shelf Shelf::OfSavedStock(int32_t accountId, const Goods& goods, std::string_view prefix, int64_t most) {
  const std::string category = SavedStock::CategoryOf(prefix, goods.id);
  const int64_t held = PlayerSaveUtility::LoadInt(accountId, category);
  // The sum starts from the count read above, so a shelf serves for one addition: with 5 held,
  // adding 3 saves 8.
  return {RoomBelow(most, held), [=](int64_t amount, Caller caller) {
            PlayerSaveUtility::SaveLong(accountId, category, held + amount);
            RecordAshore(accountId, goods, amount, held + amount, caller);
          }};
}

void Shelf::RecordAshore(int32_t accountId, const Goods& goods, int64_t amount, int64_t after,
                         Caller caller) {
  const auto description = goods.Describe();
  // Goods without a description leave no line.
  if (description)
    ActivityLog::Item(nullptr, accountId, description->type, goods.id, description->name, amount, after,
                      caller);
}
