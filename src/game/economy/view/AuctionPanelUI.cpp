#include "game/economy/view/AuctionPanelUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/Captain.h"
#include "common/content/AuctionDefinition.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/HudElements.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/PaysOnEnter.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/AuctionManager.h"
#include "game/hud/CooldownLabel.h"
#include "ui/UiLayout.h"
#include "ui/UiScroll.h"

namespace {

constexpr Color kHurry = {1, 0.45f, 0.38f, 1}, kLeading = {0.75f, 1.15f, 0.8f, 1};

// A player's name in a text with tags.
std::string Named(std::string_view key, std::string_view turkish, std::string_view colour,
                  std::string_view name) {
  return FormatOrRaw(LocalizationManager::L(key, turkish),
                     Format("<color={0}>{1}</color>", colour, name.empty() ? "-" : WithoutTags(name)));
}

}  // namespace

AuctionPanelUI& AuctionPanelUI::AddTo(UiRect& parent) {
  UiRect& page = UiRect::Add(parent, "Auction").Stretch();
  auto& panel = page.object().Add<AuctionPanelUI>();
  panel.Build(page);
  return panel;
}

// ---- Structure

void AuctionPanelUI::Build(UiRect& page) {
  constexpr float kHeader = 66;
  UiRect& header = UiKit::Img("Header", page, "win_title").rect();
  header.anchorMin = {0, 1};
  header.anchorMax = {1, 1};
  header.SetOffsets({0, -kHeader}, {0, 0});
  UiImage& icon = HudUi::Img("Icon", header, "Icons/icon_market", {});
  icon.keepsAspect = true;
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {14, 0}, {38, 38});
  UiLabel& title =
      UiKit::Txt("Title", header, HudUi::L("Canlı Açık Artırma", "Live Auction"), 19, UiKit::Title);
  title.style.bold = true;
  title.rect().Stretch(64, 32, 230, 6);
  UiLabel& hint =
      UiKit::Txt("Hint", header,
                 HudUi::L("Teklifler gizlidir, en yüksek olan kazanır. Geçilen teklifin altını geri gelmez.",
                          "Bids are sealed, and the highest wins. Gold that was outbid does not come back."),
                 14, UiKit::Sub);
  hint.style.minSize = 10;
  hint.rect().Stretch(64, 8, 230, 36);
  UiRect& box = UiKit::Img("TimerBox", header, "well").rect();
  box.Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {200, 52});
  UiLabel& caption =
      UiKit::Txt("Caption", box, HudUi::L("KALAN SÜRE", "TIME LEFT"), 12, UiKit::Sub, kCentred);
  caption.style.characterSpacing = 3;
  caption.rect().Stretch(4, 32, 4, 3);
  UiLabel& time = UiKit::Txt("Time", box, "--:--:--", 23, UiKit::Title, kCentred);
  time.style.bold = time.style.evenDigits = true;
  time.rect().Stretch(4, 3, 4, 20);
  time_ = time;

  UiRect& well = UiKit::Img("Well", page, "well").rect();
  well.Stretch(0, 0, 0, kHeader + 6);
  UiScroll& scroll = UiKit::Scroll("Lots", well);
  scroll.rect().Stretch(6, 6, 6, 6);
  UiGroup& group = scroll.content->object().Add<UiGroup>();
  group.spacing = 8;
  group.padding = {4, 4, 4, 4};
  group.stretchesHeight = false;
  scroll.content->object().Add<UiFitContent>().height = true;
  list_ = scroll.content;
}

AuctionPanelUI::Row AuctionPanelUI::BuildRow(const std::string& itemId) {
  const AuctionDefinition* lot = ContentOf<Catalogue<AuctionDefinition>>().Find(itemId);
  UiImage& card = UiKit::Img("Lot_" + itemId, *list_, "card");
  card.object().Add<UiLayoutItem>().preferred.y = 108;
  UiRect& well = UiKit::Img("Well", card.rect(), "well").rect();
  well.Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {84, 84});
  if (lot) {
    UiImage& icon = UiKit::Img("Icon", well);
    icon.keepsAspect = true;
    icon.sprite = Sprites::Load(lot->icon);
    icon.rect().Stretch(6, 6, 6, 6);
  }
  const auto line = [&](const char* name, std::string text, float size, Color color, float down) {
    UiLabel& label = UiKit::Txt(name, card.rect(), std::move(text), size, color);
    label.style.minSize = 10;
    label.rect().anchorMin = {0, 1};
    label.rect().anchorMax = {1, 1};
    label.rect().SetOffsets({110, -down - 26}, {-470, -down});
    return Ref<UiLabel>(label);
  };
  Row row{
      .itemId = itemId, .startingBid = {}, .card = card, .badge = {}, .bidder = {}, .winner = {}, .bid = {}};
  line("Name",
       lot ? Format("{0} x{1}", ItemNameLocalizer::LocalizeName(lot->displayName), Grouped(lot->amount))
           : itemId,
       18, UiKit::Title, 12)
      ->style.bold = true;
  row.bidder = line("Bidder", "", 15, UiKit::Text, 42);
  row.winner = line("Winner", "", 14, UiKit::Sub, 68);

  UiImage& badge = UiKit::Img("Leading", card.rect(), "btn_green");
  badge.rect().Put({1, 0.5f}, {1, 0.5f}, {-356, 0}, {108, 30});
  UiLabel& leading =
      UiKit::Txt("Label", badge.rect(), HudUi::L("ÖNDESİN", "LEADING"), 13, UiKit::Text, kCentred);
  leading.style.bold = true;
  leading.style.minSize = 8;
  leading.rect().Stretch(4, 0, 4, 0);
  row.badge = badge;

  UiTextField& field = UiTextField::Add(card.rect(), "Bid");
  UiKit::StyleInput(&field);
  field.isWholeNumber = true;
  field.limit = 15;
  field.label->style.size = field.placeholder->style.size = 17;
  field.label->style.align = field.placeholder->style.align = kCentred;
  if (lot) row.startingBid = "> " + Grouped(lot->startingBid);
  field.rect().Put({1, 0.5f}, {1, 0.5f}, {-166, 20}, {180, 38});
  row.bid = field;
  constexpr std::pair<const char*, int64_t> kSteps[] = {{"+1K", 1000}, {"+10K", 10'000}, {"+100K", 100'000}};
  for (int i = 0; i < 3; ++i) {
    UiButton& step =
        UiKit::Btn("More", card.rect(), kSteps[i].first, UiKit::Variant::Normal,
                   {*this, [this, &field, more = kSteps[i].second] { AddToBid(field, more); }}, 14);
    step.rect().Put({1, 0.5f}, {1, 0.5f}, {-166 - 61 * static_cast<float>(2 - i), -24}, {58, 34});
  }
  UiButton& place =
      UiKit::Btn("PlaceBid", card.rect(), HudUi::L("Teklif Ver", "Place Bid"), UiKit::Variant::Success,
                 {*this, [this, itemId, &field] { PlaceBid(itemId, field); }}, 17);
  place.rect().Put({1, 0.5f}, {1, 0.5f}, {-12, 0}, {144, 78});
  RestsUntilAnswered::On(place);
  field.object().Add<PaysOnEnter>();
  field.onSubmit.Subscribe(*this, [&place](const std::string&) { RestsUntilAnswered::PressIfAwake(place); });
  KeepWriting(field, place);
  return row;
}

// ---- Bids

void AuctionPanelUI::AddToBid(UiTextField& field, int64_t more) {
  field.Set(std::to_string(SaturatingAdd(ParseInt64(field.text()).value_or(0), more)));
}

void AuctionPanelUI::PlaceBid(const std::string& itemId, UiTextField& field) {
  auto* auction = scene().First<AuctionManager>();
  const int64_t amount = ParseInt64(field.text()).value_or(0);
  if (amount < 1) {
    return RewardMessageUI::Notify(
        LocalizationManager::L("AUCTION_INVALID_BID_AMOUNT", "Geçerli bir teklif miktarı girin!"));
  }
  if (auction) auction->ToServer<&AuctionManager::CmdPlaceBid>(itemId, amount, shownEnd_);
}

// ---- What it shows

void AuctionPanelUI::OnFrame() {
  const auto* auction = scene().First<AuctionManager>();
  if (!auction) return;
  const int64_t left = auction->auctionEndUnix - Clock::UnixNow();
  ShowTime(left);
  ShowSlots(*auction);
  const bool isAnother = std::exchange(shownEnd_, auction->auctionEndUnix) != auction->auctionEndUnix;
  if (isAnother || left <= 0) ForgetBids();
}

// What was written to raise a bid would cost its whole sum in the next hour.
void AuctionPanelUI::ForgetBids() {
  for (const Row& row : rows_) row.bid->Set("");
}

void AuctionPanelUI::ShowTime(int64_t secondsLeft) {
  constexpr int64_t kLastMinutes = 300;
  time_->text = CooldownLabel::WithHours(secondsLeft);
  const auto pulse = static_cast<float>(0.5 + 0.5 * std::sin(6 * Clock::Current().UnscaledTime()));
  time_->color = secondsLeft < kLastMinutes ? Mix(UiKit::Title, kHurry, pulse) : UiKit::Title;
}

void AuctionPanelUI::ShowSlots(const AuctionManager& auction) {
  const bool isSame =
      std::ranges::equal(auction.slots, rows_, {}, &AuctionManager::AuctionSlot::itemId, &Row::itemId);
  if (!isSame) {
    list_->object().DestroyChildren();
    rows_.clear();
    for (const AuctionManager::AuctionSlot& slot : auction.slots) rows_.push_back(BuildRow(slot.itemId));
  }
  const int32_t own = Captain::Own().account;
  for (size_t i = 0; i < rows_.size(); ++i) {
    const AuctionManager::AuctionSlot& slot = auction.slots[i];
    Row& row = rows_[i];
    row.bidder->text =
        Named("AUCTION_TOP_BIDDER_LABEL", "En yüksek teklifi veren: {0}", "#FFD27A", slot.bidderName);
    row.winner->text =
        Named("AUCTION_LAST_WINNER_LABEL", "Önceki kazanan: {0}", "#DCE6F5", slot.lastWinnerName);
    const bool isLeading = own > 0 && slot.bidderAccountId == own;
    const bool wasLeading = std::exchange(row.wasLeading, isLeading);
    row.badge->object().SetActive(isLeading);
    row.card->color = isLeading ? kLeading : Color{};
    row.bid->placeholder->text =
        slot.bidderAccountId > 0 ? HudUi::L("Teklifin", "Your bid") : row.startingBid;
    if (std::exchange(row.shownBids, slot.bids) == slot.bids) continue;
    // A bid has been taken: what was written for the last one is old. A player who is writing goes on, unless
    // he led: his raise would cost its whole sum now.
    const bool isSelected = !row.bid->text().empty() && row.bid->SelectedText() == row.bid->text();
    if (isLeading && isSelected) row.bid->Deactivate();  // it was his own, and he writes no other yet
    if (!row.bid->HasKeyboard() || (wasLeading && !isLeading)) row.bid->Set("");
  }
}
