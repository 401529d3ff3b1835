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

  struct AuctionSlot {
    std::string itemId;
    int64_t currentBid = 0;
    std::string bidderName;  // empty without one
    int32_t bidderAccountId = 0;
    std::string lastWinnerName;  // of the hour before
    bool operator==(const AuctionSlot&) const = default;
  };
  SyncedList<AuctionSlot> slots{this};
  Synced<int64_t> auctionEndUnix{this};
  Synced<double> endsAt{this};  // the same in network time, for captains whose own clock is wrong

  void CmdPlaceBid(std::string itemId, int64_t bidAmount, Sender sender);

  // Waits until its winner's account has taken it.
  struct Prize {
    int32_t accountId = 0;
    std::string goods;  // "4:cannon_60:1"
  };
  // What outlives a restart. Lots that the designers have taken out may come back.
  struct Bids {
    int64_t endUnix = 0;
    std::vector<AuctionSlot> slots;
    std::vector<Prize> waiting;

    AuctionSlot& Of(const std::string& itemId);
  };

  void OnServerStart() override { Open(); }

 private:
  Routine Open();
  void TakeOverOldBids();
  void StartAuction(bool goesOn);
  void FinishWhenDue();
  void TellTheEnd();
  void Award(size_t place);
  static void Tell(int32_t accountId, std::string text);
  void DeliverPending(int32_t accountId);

  WorldRecord<Bids> bids_{"auction.json"};
};
JSON_RECORD(AuctionManager::AuctionSlot, itemId, currentBid, bidderName, bidderAccountId, lastWinnerName)
JSON_RECORD(AuctionManager::Prize, accountId, goods)
JSON_RECORD(AuctionManager::Bids, endUnix, slots, waiting)

template <>
inline constexpr CommandRule kCommandRule<&AuctionManager::CmdPlaceBid> = {.from = CommandRule::Anyone,
                                                                           .perSecond = 2};

void RegisterAuction(Scene& scene);
