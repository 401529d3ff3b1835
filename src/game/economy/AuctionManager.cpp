#include "game/economy/AuctionManager.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/content/AuctionDefinition.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerWalletOnline.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kPending = "PendingAuctionRewards";
constexpr int64_t kHour = 3600;

int64_t NextFullHour() {
  return (Clock::UnixNow() / kHour + 1) * kHour;
}

std::optional<Goods> PrizeOf(AuctionItemType type, std::string id, int32_t amount) {
  constexpr Goods::Kind kKinds[] = {Goods::Ammo, Goods::Harpoon, Goods::Sail, Goods::Item, Goods::Cannon};
  const auto place = static_cast<size_t>(type);
  return place < std::size(kKinds) ? std::optional<Goods>({kKinds[place], amount, std::move(id)})
                                   : std::nullopt;
}

std::optional<Goods> ReadPrize(std::string_view text) {
  const auto parts = Split(text, ':');
  const auto type = parts.size() < 3 ? std::nullopt : ParseInt(parts[0]);
  const auto amount = type ? ParseInt(parts[2]) : std::nullopt;
  return amount ? PrizeOf(static_cast<AuctionItemType>(*type), std::string(parts[1]), *amount) : std::nullopt;
}

}  // namespace

void RegisterAuction(Scene& scene) {
  scene.RegisterTemplate(std::string(AuctionManager::Template), [](Object& auction) {
    auction.Add<NetworkIdentity>();
    auction.Add<AuctionManager>();
  });
}

// ---- The hour

Routine AuctionManager::Open() {
  constexpr double kInterval = 5;
  co_await bids_.Load(*this);
  if (bids_.IsNew()) TakeOverOldBids();
  StartAuction(true);
  Every(kInterval, kInterval, [this] { FinishWhenDue(); });
  OnlineAccounts::Events().accountLoaded.Subscribe(
      *this, [this](const Object& ship) { DeliverPending(Captain::Of(ship).account); });
}

AuctionManager::Lot& AuctionManager::Bids::Of(const std::string& itemId) {
  const auto lot = std::ranges::find(slots, itemId, &Lot::itemId);
  return lot != slots.end() ? *lot : slots.emplace_back(Lot{.itemId = itemId});
}

int64_t AuctionManager::BidToBeat(std::string_view itemId) const {
  const auto lot = std::ranges::find(bids_->slots, itemId, &Lot::itemId);
  return lot != bids_->slots.end() ? lot->currentBid : 0;
}

void AuctionManager::Show(const Lot& lot, size_t place, int32_t bids) {
  const AuctionSlot slot = {.itemId = lot.itemId,
                            .bidderName = lot.bidderName,
                            .bidderAccountId = lot.bidderAccountId,
                            .lastWinnerName = lot.lastWinnerName,
                            .bids = bids};
  if (place < slots.Size())
    slots.Set(place, slot);
  else
    slots.Add(slot);
}

// Servers once kept them in their preferences. Moved, not copied: bids that were settled long ago must not
// come back one day.
void AuctionManager::TakeOverOldBids() {
  const std::string prefix = "Corvane_Auction_";
  Preferences& preferences = Program::Current().preferences;
  const auto take = [&](const std::string& key) {
    std::string text = preferences.GetText(prefix + key);
    preferences.Delete(prefix + key);
    return text;
  };
  PlayerSaveUtility::SaveTogether([&] {
    bids_.Change([&](Bids& bids) {
      bids.endUnix = ParseInt64(take("EndTime")).value_or(0);
      for (const AuctionDefinition& lot : ContentOf<Catalogue<AuctionDefinition>>()) {
        if (!preferences.Has(prefix + lot.itemId + "_bid")) continue;
        bids.slots.push_back({.itemId = lot.itemId,
                              .currentBid = ParseInt64(take(lot.itemId + "_bid")).value_or(lot.startingBid),
                              .bidderName = take(lot.itemId + "_name"),
                              .bidderAccountId = ParseInt(take(lot.itemId + "_acc")).value_or(0),
                              .lastWinnerName = take(lot.itemId + "_lastwin")});
      }
    });
  });
}

// `goesOn`: with the bids that it had.
void AuctionManager::StartAuction(bool goesOn) {
  slots.Clear();
  bids_.Change([&](Bids& bids) {
    // Also when its end has passed while the server was down, or lies beyond this hour since the clock was
    // put back.
    bids.endUnix = NextFullHour();
    for (const AuctionDefinition& lot : ContentOf<Catalogue<AuctionDefinition>>()) {
      if (!lot.activeInAuction) continue;
      Lot& kept = bids.Of(lot.itemId);
      if (!goesOn || kept.bidderAccountId < 1) {
        kept = {.itemId = lot.itemId, .currentBid = lot.startingBid, .lastWinnerName = kept.lastWinnerName};
      }
      Show(kept, slots.Size(), 0);
    }
  });
  auctionEndUnix = bids_->endUnix;
}

void AuctionManager::FinishWhenDue() {
  // Clocks are put right by seconds at any time. Just after the hour that must not end the new auction.
  constexpr int64_t kCorrection = 60;
  const int64_t left = auctionEndUnix - Clock::UnixNow();
  if (left > kHour + kCorrection) return StartAuction(true);
  if (left > 0) return;
  for (size_t place = 0; place < slots.Size(); ++place)
    call_detail::Guard(TypeName(), slots[place].itemId, [&] { Award(place); });
  StartAuction(false);
}

// The prize and the end of the bid reach the disk together: nobody wins twice, whenever the server dies. Who
// is ashore takes it at the next sign-in, and hears of it then.
void AuctionManager::Award(size_t place) {
  const AuctionSlot slot = slots[place];
  const AuctionDefinition& lot = *ContentOf<Catalogue<AuctionDefinition>>().Find(slot.itemId);
  const int32_t winner = slot.bidderAccountId;
  const Lot next = {.itemId = slot.itemId,
                    .currentBid = lot.startingBid,
                    .lastWinnerName = winner > 0 ? slot.bidderName : ""};
  const bool isAtSea = OnlineAccounts::GetOnlineConnection(winner);
  bool isGiven = false;
  PlayerSaveUtility::SaveTogether([&] {
    isGiven = isAtSea && Delivery::Give(winner, {*PrizeOf(lot.itemType, lot.itemId, lot.amount)},
                                        {TypeName(), "TryDeliver"}) == DeliveryResult::Given;
    bids_.Change([&](Bids& bids) {
      bids.Of(slot.itemId) = next;
      if (winner > 0 && !isGiven) {
        bids.waiting.push_back(
            {winner, Format("{0}:{1}:{2}", static_cast<int32_t>(lot.itemType), lot.itemId, lot.amount)});
      }
    });
  });
  Show(next, place, 0);
  if (!isAtSea) return;
  ServerNotice::ToCaptain(
      winner,
      isGiven ? FormatOrRaw(LocalizationManager::L("AUCTION_WON",
                                                   "Açık artırma kazandın! {0} x{1} envanterine eklendi."),
                            lot.displayName, Grouped(lot.amount))
              : HudUi::Pack("Açık artırma kazandın! {0} x{1} deponuza sığmadı; yer açıp yeniden girdiğinde "
                            "teslim edilecek.",
                            "You won the auction! {0} x{1} did not fit; free space and log in again to "
                            "receive it.",
                            {lot.displayName, Grouped(lot.amount)}));
}

void AuctionManager::DeliverPending(int32_t accountId) {
  std::string pending = PlayerSaveUtility::LoadString(accountId, kPending);
  for (const Prize& prize : bids_->waiting) {
    if (prize.accountId == accountId) pending += (pending.empty() ? "" : ";") + prize.goods;
  }
  if (pending.empty()) return;
  std::string kept;
  bool any = false;
  PlayerSaveUtility::SaveTogether([&] {
    for (const std::string_view text : Split(pending, ';')) {
      const auto prize = ReadPrize(text);
      if (!prize) continue;
      if (Delivery::Give(accountId, {*prize}, {"AuctionManager", "TryDeliver"}) == DeliveryResult::Given) {
        any = true;
        continue;
      }
      if (!kept.empty()) kept += ';';
      kept += text;
    }
    PlayerSaveUtility::SaveString(accountId, kPending, kept);
    bids_.Change([&](Bids& bids) {
      std::erase_if(bids.waiting, [&](const Prize& prize) { return prize.accountId == accountId; });
    });
  });
  if (any) {
    ServerNotice::ToCaptain(
        accountId,
        LocalizationManager::L("AUCTION_OFFLINE_REWARDS_ADDED",
                               "Çevrimdışıyken kazandığın açık artırma ödülleri hesabına eklendi!"));
  }
  if (!kept.empty()) {
    ServerNotice::ToCaptain(
        accountId,
        HudUi::Pack(
            "Bazı açık artırma ödülleri deponuza sığmadı; yer açıp yeniden girdiğinde teslim edilecek.",
            "Some auction prizes did not fit; free space and log in again to receive them."));
  }
}

// ---- Bids

void AuctionManager::CmdPlaceBid(std::string itemId, int64_t bidAmount, int64_t expectedEnd, Sender sender) {
  const auto slot = std::ranges::find(slots, itemId, &AuctionSlot::itemId);
  NetworkIdentity* ship = sender.connection ? sender.connection->player() : nullptr;
  const int32_t account = ship ? Captain::AccountToSave(ship->object()) : 0;
  auto* wallet = ship ? ship->object().Get<PlayerWalletOnline>() : nullptr;
  const bool isTooLate = expectedEnd != auctionEndUnix || Clock::UnixNow() >= auctionEndUnix;
  if (slot == slots.end() || isTooLate || account < 1 || !wallet) return;
  const int64_t toBeat = BidToBeat(itemId);
  const int32_t outbid = slot->bidderAccountId;
  const bool isRaise = outbid == account;
  const int64_t cost = isRaise && bidAmount > 0 ? bidAmount - toBeat : bidAmount;
  const auto refuseAsTooDear = [ship] {
    ServerNotice::ToOwner(*ship, LocalizationManager::L("AUCTION_INSUFFICIENT_GOLD", "Yetersiz altın!"));
  };
  // First, or who cannot pay would find the highest bid by trying.
  if (cost > wallet->gold) return refuseAsTooDear();
  if (bidAmount < 1 || bidAmount <= toBeat) {
    return ServerNotice::ToOwner(
        *ship, slot->bidderAccountId > 0
                   ? HudUi::Pack("Teklifin yetersiz; en yüksek tekliften fazlasını vermelisin.",
                                 "Your bid is too low; it must beat the highest bid.")
                   : HudUi::Pack("Teklifin yetersiz; {0} altınlık açılış teklifini geçmelisin.",
                                 "Your bid is too low; it must beat the starting bid of {0} gold.",
                                 {Grouped(toBeat)}));
  }
  const Lot next = {.itemId = itemId,
                    .currentBid = bidAmount,
                    .bidderName = Captain::Of(ship->object()).name,
                    .bidderAccountId = account,
                    .lastWinnerName = slot->lastWinnerName};
  bool isPaid = false;
  PlayerSaveUtility::SaveTogether([&] {
    isPaid = wallet->ServerSpendGold(cost);
    if (isPaid) bids_.Change([&](Bids& bids) { bids.Of(itemId) = next; });
  });
  if (!isPaid) return refuseAsTooDear();
  Show(next, static_cast<size_t>(slot - slots.begin()), slot->bids + 1);
  if (outbid > 0 && !isRaise) {
    ServerNotice::ToCaptain(
        outbid, HudUi::Pack("Açık artırmada {0} için teklifin geçildi. Geçilen teklifler iade edilmez.",
                            "You were outbid for {0} at the auction. Outbid gold is not refunded.",
                            {ContentOf<Catalogue<AuctionDefinition>>().Find(itemId)->displayName}));
  }
  ServerNotice::ToOwner(
      *ship, FormatOrRaw(LocalizationManager::L("AUCTION_BID_PLACED", "{0} altın ile teklif verildi!"),
                         Grouped(bidAmount)));
}
