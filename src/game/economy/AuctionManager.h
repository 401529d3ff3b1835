// The auction of every hour: captains bid gold for some goods, and at the full hour the highest bid has them.
// Gold that was outbid does not come back. The bids outlive a restart, and each is written together with the
// gold that it cost.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/saving/WorldRecord.h"
#include "net/NetworkComponent.h"

struct AuctionDefinition;
class Scene;

class AuctionManager : public NetworkComponent {
 public:
  static constexpr std::string_view Template = "Auction";

  // What everybody may know. Bids are sealed: how much they are stays on the server.
  struct AuctionSlot {
    std::string itemId;
    std::string bidderName;  // empty without one
    int32_t bidderAccountId = 0;
    std::string lastWinnerName;  // of the hour before
    int32_t bids = 0;            // in this hour, as far as this server has seen it
    bool operator==(const AuctionSlot&) const = default;
  };
  SyncedList<AuctionSlot> slots{this};
  Synced<int64_t> auctionEndUnix{this};

  // `expectedEnd` is that of the auction that the captain saw: nobody bids in one that has just begun.
  void CmdPlaceBid(std::string itemId, int64_t bidAmount, int64_t expectedEnd, Sender sender);

  // Waits until its winner's account has taken it.
  struct Prize {
    int32_t accountId = 0;
    std::string goods;  // "4:cannon_60:1"
  };
  struct Lot {
    std::string itemId;
    int64_t currentBid = 0;  // the one to beat
    std::string bidderName;
    int32_t bidderAccountId = 0;
    std::string lastWinnerName;
  };
  // What outlives a restart. Lots that the designers have taken out may come back.
  struct Bids {
    int64_t endUnix = 0;
    std::vector<Lot> slots;
    std::vector<Prize> waiting;

    Lot& Of(const std::string& itemId);
  };
  // Server.
  int64_t BidToBeat(std::string_view itemId) const;

  void OnServerStart() override { Open(); }

 private:
  Routine Open();
  void TakeOverOldBids();
  void StartAuction(bool goesOn);
  void FinishWhenDue();
  void Award(size_t place);
  void Show(const Lot& lot, size_t place, int32_t bids);
  void DeliverPending(int32_t accountId);

  WorldRecord<Bids> bids_{"auction.json"};
};
JSON_RECORD(AuctionManager::Lot, itemId, currentBid, bidderName, bidderAccountId, lastWinnerName)
JSON_RECORD(AuctionManager::Prize, accountId, goods)
JSON_RECORD(AuctionManager::Bids, endUnix, slots, waiting)

// One for each of the goods may come in the last moment, but nobody finds out by many what others have bid.
template <>
inline constexpr CommandRule kCommandRule<&AuctionManager::CmdPlaceBid> = {.from = CommandRule::Anyone,
                                                                           .perSecond = 10};

void RegisterAuction(Scene& scene);
