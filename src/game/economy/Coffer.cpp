/*
 * Treats every holder of money as two functions, one that tells what is held and one that changes
 * it. Move checks both sides, takes and then gives within one SaveTogether, and pays back when the
 * giving throws. A captain's side goes through the wallet of his ship while he is at sea, and
 * through the save when he is ashore.
 */
#include "game/economy/Coffer.h"

#include "base/Log.h"
#include "common/Captain.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Object.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/Shelf.h"
#include "net/NetworkIdentity.h"

namespace {

// Null for a captain ashore.
PlayerWalletOnline* WalletAtSea(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  auto* wallet = captain ? captain.ship->object().Get<PlayerWalletOnline>() : nullptr;
  // The account is loaded before anyone reads or changes the wallet. A ship without a wallet gives
  // null too, and the callers then turn to the save.
  if (wallet) wallet->ServerLoad(accountId);
  return wallet;
}

std::optional<int64_t> HeldInSave(int32_t accountId, std::string_view category) {
  if (accountId < 1 || PlayerSaveUtility::IsWriteLocked(accountId)) return std::nullopt;
  return PlayerSaveUtility::LoadLong(accountId, category);
}

// `Moved` when it can be.
Coffer::Result Check(Goods::Kind money, int64_t amount, const Coffer& from, const Coffer& to) {
  // A side without functions, the world, has INT64_MAX to give and holds 0. Asking 700 of a
  // captain who has 500 ends as TooPoor before the room is looked at.
  const std::optional<int64_t> there = from.held ? from.held(money) : INT64_MAX,
                               here = to.held ? to.held(money) : 0;
  if (!there || !here) return Coffer::Result::NotNow;
  if (*there < amount) return Coffer::Result::TooPoor;
  const int64_t room = Shelf::RoomBelow(PlayerWalletOnline::MostOf(money), *here);
  return amount > room ? Coffer::Result::NoRoom : Coffer::Result::Moved;
}

}  // namespace

Coffer Coffer::OfCaptain(int32_t accountId) {
  // Both functions look for the wallet at each call, because the captain may put to sea or land
  // after the Coffer was made.
  return {[accountId](Goods::Kind money) {
            const auto* wallet = WalletAtSea(accountId);
            return wallet ? wallet->Held(money) : HeldInSave(accountId, PlayerWalletOnline::SavedAs[money]);
          },
          [accountId](Goods::Kind money, int64_t by, Caller caller) {
            if (auto* wallet = WalletAtSea(accountId)) return wallet->ServerChange(money, by, caller);
            PlayerWalletOnline::ChangeAshore(accountId, money, by, caller);
          }};
}

Coffer Coffer::InAccount(int32_t accountId, std::string category) {
  return {[=](Goods::Kind) { return HeldInSave(accountId, category); },
          [=](Goods::Kind, int64_t by, Caller) {
            PlayerSaveUtility::SaveLong(accountId, category,
                                        PlayerSaveUtility::LoadLong(accountId, category) + by);
          }};
}

Coffer::Result Coffer::Move(Goods::Kind money, int64_t amount, const Coffer& from, const Coffer& to,
                            Caller caller) {
  if (amount < 1 || money > Goods::Mojo) return Result::TooPoor;
  Result result = Result::NotNow;
  PlayerSaveUtility::SaveTogether([&] {
    bool isTaken = false;
    try {
      result = Check(money, amount, from, to);
      if (result != Result::Moved) return;
      if (from.change) from.change(money, -amount, caller);
      // Set only once the taking went through: if that throws, there is nothing to pay back.
      isTaken = true;
      if (to.change) to.change(money, amount, caller);
    } catch (const std::exception& error) {
      LogError("[Coffer] {} {} stay where they were: {}", amount, ActivityLog::Currencies[money],
               error.what());
      result = Result::NotNow;
      if (isTaken && from.change) from.change(money, amount, caller);
    }
  });
  return result;
}
