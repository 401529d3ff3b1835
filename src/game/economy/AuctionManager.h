// The auction of every hour: captains bid gold for some goods, and at the full hour the highest bid has them.
// Gold that was outbid does not come back. The bids outlive a restart: they stand in the preferences, and
// each is written together with the gold that it cost.
#pragma once

#include <string>
#include <string_view>

#include "engine/Routine.h"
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

  void CmdPlaceBid(std::string itemId, int64_t bidAmount, Sender sender);

  void OnServerStart() override;

 private:
  void StartAuction(bool goesOn);
  void FinishWhenDue();
  Routine Finish();
  void Award(size_t place);
  static void Tell(int32_t accountId, std::string text);
  static void DeliverPending(int32_t accountId);

  Routine finish_;
};

template <>
inline constexpr CommandRule kCommandRule<&AuctionManager::CmdPlaceBid> = {.from = CommandRule::Anyone,
                                                                           .perSecond = 2};

void RegisterAuction(Scene& scene);
