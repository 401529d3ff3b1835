// How a captain comes to coins, which are paid with real money. Nothing of it shows while nobody sells them.
#include "game/economy/view/MarketWindowV2.h"
#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitLayer.h"
#include "game/economy/view/CoinShine.h"
#include "game/store/CoinTopUpClient.h"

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
  well.Stretch(0, 44, 0, 0);
  UiRect& list = *UiKit::Scroll("Packages", well).content;
  Vertical(list, 6);
  UiLabel& status = Label("Status", *layer.body, "", 15, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  status.style.minSize = 10;
  status.rect().Put({0.5f, 0}, {0.5f, 0}, {}, {480, 36});
  for (const CoinTopUpClient::Entry& entry : CoinTopUpClient::Entries()) {
    UiRect& row = Row(list, 60);
    UiImage& coin = HudUi::Img("Coin", row, "coin", {});
    coin.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {34, 34});
    std::string text = Format("<color=#FFE08A><b>{0} Coin</b></color>", Grouped(entry.coins));
    if (!entry.title.empty()) text += "\n<size=85%>" + WithoutTags(entry.title) + "</size>";
    Label("Name", row, text, 16, UiKit::Text, {TextSide::Left, TextHeight::Middle})
        .rect()
        .Stretch(58, 0, 170, 0);
    UiButton& buy = UiKit::Btn("BuyCoins", row, entry.price, UiKit::Variant::Success,
                               {layer,
                                [&status] {
                                  status.text = HudUi::L("Coin yükleme şu an kapalı.",
                                                         "Coin top-up is currently unavailable.");
                                  status.color = UiKit::Title;
                                }},
                               16);
    buy.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {150, 40});
  }
}
