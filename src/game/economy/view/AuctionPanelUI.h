// The auction's page in the market: what is offered this hour, who leads and who won last time, and a field
// to bid in. How much was bid is nobody's business.
#pragma once

#include <string>
#include <vector>

#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"
#include "ui/UiTextField.h"

class AuctionManager;

class AuctionPanelUI : public Component {
 public:
  // Fills its parent.
  static AuctionPanelUI& AddTo(UiRect& parent);

  void OnFrame() override;

 private:
  struct Row {
    std::string itemId;
    std::string startingBid;  // "> 4.500"
    int32_t shownBids = 0;
    bool wasLeading = false;
    Ref<UiImage> card, badge;
    Ref<UiLabel> bidder, winner;
    Ref<UiTextField> bid;
  };
  void Build(UiRect& page);
  Row BuildRow(const std::string& itemId);
  void AddToBid(UiTextField& field, int64_t more);
  void PlaceBid(const std::string& itemId, UiTextField& field);
  void ShowTime(int64_t secondsLeft);
  void ShowSlots(const AuctionManager& auction);
  void ForgetBids();

  Ref<UiLabel> time_;
  Ref<UiRect> list_;
  std::vector<Row> rows_;
  int64_t shownEnd_ = 0;  // of the auction that the bids are written for
};
