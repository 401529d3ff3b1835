// How a captain comes to coins, which are paid with real money. Nothing of it shows while nobody sells them.
#include "game/economy/view/MarketWindowV2.h"
#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitLayer.h"
#include "common/windows/RestsUntilAnswered.h"
#include "game/economy/view/CoinShine.h"
#include "game/store/CoinTopUpClient.h"

namespace {

// Follows what is on sale and how the purchase goes.
class CoinPackageList : public Component {
 public:
  CoinPackageList(KitLayer& layer, UiRect& list, UiLabel& status)
      : layer_(layer), list_(list), status_(status) {}

  void OnFrame() override {
    if (!CoinTopUpClient::IsEnabled()) return layer_->Close();
    const std::string& status = CoinTopUpClient::Status();
    status_->text = !status.empty()
                        ? status
                        : HudUi::L(
                              "Ödeme tarayıcıda, Tebex'in güvenli sayfasında yapılır. Coin, ödeme "
                              "onaylanınca hesabına eklenir ve VIP Market'te harcanır.",
                              "Payment is made in your browser on Tebex's secure page. Coin is added once "
                              "the payment is confirmed and is spent in the VIP Market.");
    status_->color = status.empty() ? UiKit::Sub : UiKit::Title;
    if (shownVersion_ == CoinTopUpClient::Version()) return;
    shownVersion_ = CoinTopUpClient::Version();
    KitWindow::Clear(*list_);
    for (const CoinTopUpClient::Entry& entry : CoinTopUpClient::Entries()) AddRow(entry);
  }

 private:
  void AddRow(const CoinTopUpClient::Entry& entry) {
    UiRect& row = KitWindow::Row(*list_, 60);
    UiImage& coin = HudUi::Img("Coin", row, "coin", {});
    coin.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {34, 34});
    std::string text = Format("<color=#FFE08A><b>{0} Coin</b></color>", Grouped(entry.coins));
    if (!entry.title.empty()) text += "\n<size=85%>" + WithoutTags(entry.title) + "</size>";
    KitWindow::Label("Name", row, text, 16, UiKit::Text, {TextSide::Left, TextHeight::Middle})
        .rect()
        .Stretch(58, 0, 170, 0);
    UiButton& buy = UiKit::Btn("BuyCoins", row, entry.price, UiKit::Variant::Success,
                               {*this, [id = entry.id] { CoinTopUpClient::Buy(id); }}, 16);
    buy.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {150, 40});
    RestsUntilAnswered::On(buy);
  }

  const Ref<KitLayer> layer_;
  const Ref<UiRect> list_;
  const Ref<UiLabel> status_;
  int shownVersion_ = -1;
};

}  // namespace

void MarketWindowV2::BuildCoinButtons(UiRect& body, UiRect& footer) {
  UiButton& topUp = UiKit::Btn("TopUp", body, HudUi::L("Coin Al", "Get Coin"), UiKit::Variant::Coin,
                               {*this, [this] { ShowCoinPackages(); }}, 16);
  Box(topUp.rect(), 548, 0, 180, 38);
  topUp.object().GetBelow<UiLabel>(Object::Which::All)->rect().Stretch(38, 0, 8, 0);
  UiImage& coin = HudUi::Img("CoinIcon", topUp.rect(), "coin", {});
  coin.rect().Put({0, 0.5f}, {0, 0.5f}, {10, 0}, {26, 26});
  topUp.object().Add<CoinShine>();
  topUp_ = topUp.rect();

  UiButton& plus =
      UiKit::Btn("CoinPlus", footer, "+", UiKit::Variant::Coin, {*this, [this] { ShowCoinPackages(); }}, 18);
  plus.rect().Put({0, 0.5f}, {0, 0.5f}, {}, {28, 28});
  coinPlus_ = plus.rect();
}

void MarketWindowV2::ShowCoinPackages() {
  KitLayer& layer = KitLayer::Over(*window(), HudUi::L("Coin Yükle", "Get Coin"), {520, 460});
  UiRect& well = Panel("List", *layer.body).rect();
  well.Stretch(0, 60, 0, 0);
  UiRect& list = *UiKit::Scroll("Packages", well).content;
  Vertical(list, 6);
  UiLabel& status = Label("Status", *layer.body, "", 14, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  status.style.wraps = true;
  status.style.minSize = 10;
  status.rect().Put({0.5f, 0}, {0.5f, 0}, {}, {480, 56});
  CoinTopUpClient::SetStatus("");
  CoinTopUpClient::Request();
  layer.object().Add<CoinPackageList>(layer, list, status);
}
