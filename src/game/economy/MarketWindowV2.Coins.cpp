// How a captain comes to coins, which are paid with real money.
#include "common/content/Catalogues.h"
#include "common/localization/HudUi.h"
#include "common/windows/KitLayer.h"
#include "game/economy/CoinShine.h"
#include "game/economy/MarketWindowV2.h"

// Both buttons open the same package list. The callbacks are bound to the window, whose method
// they call.
void MarketWindowV2::BuildCoinButtons(UiRect& body, UiRect& footer) {
  UiButton& topUp = UiKit::Btn("TopUp", body, HudUi::L("Coin Al", "Get Coin"), UiKit::Variant::Coin,
                               {*this, [this] { ShowCoinPackages(); }}, 16);
  Box(topUp.rect(), 548, 0, 180, 38);
  // Moves the caption clear of the coin, which covers 10 to 36.
  topUp.object().GetBelow<UiLabel>(Object::Which::All)->rect().Stretch(38, 0, 8, 0);
  UiImage& coin = HudUi::Img("CoinIcon", topUp.rect(), "coin", {});
  coin.rect().Put({0, 0.5f}, {0, 0.5f}, {10, 0}, {26, 26});
  topUp.object().Add<CoinShine>();

  UiButton& plus =
      UiKit::Btn("CoinPlus", footer, "+", UiKit::Variant::Coin, {*this, [this] { ShowCoinPackages(); }}, 18);
  plus.rect().Put({0, 0.5f}, {0, 0.5f}, {}, {28, 28});
  coinPlus_ = plus.rect();
}

// Opens a layer over the market with one row per coin package. Its list leaves 44 free for the
// status line, which is 36 high and stays empty until a buy button is pressed.
void MarketWindowV2::ShowCoinPackages() {
  KitLayer& layer = KitLayer::Over(*window(), HudUi::L("Coin Yükle", "Get Coin"), {520, 460});
  UiRect& well = Panel("List", *layer.body).rect();
  well.Stretch(0, 44, 0, 0);
  UiRect& list = *UiKit::Scroll("Packages", well).content;
  Vertical(list, 6);
  UiLabel& status = Label("Status", *layer.body, "", 15, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  status.style.minSize = 10;
  status.rect().Put({0.5f, 0}, {0.5f, 0}, {}, {480, 36});
  for (const CoinPackageDefinition& package : Content().coinPackages) {
    UiRect& row = Row(list, 54);
    UiImage& coin = HudUi::Img("Coin", row, "coin", {});
    coin.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {34, 34});
    UiLabel& name = Label("Name", row, HudUi::L(package.displayName, package.displayNameEnglish), 18,
                          UiKit::Title);
    // The coin ends at 12 + 34 = 46, so the name starts at 58; the 180 kept free on the right hold
    // the button, 150 wide and 10 from the edge.
    name.rect().Stretch(58, 0, 180, 0);
    // Nobody sells them yet: no payment service stands behind this server.
    UiButton& buy = UiKit::Btn("BuyCoins", row, package.displayPriceHint, UiKit::Variant::Success,
                               {layer, [&status] {
                                  // A press changes nothing but this line. The label is captured
                                  // by reference, which works because it lies in the layer that
                                  // the callback is bound to.
                                  status.text = HudUi::L("Coin yükleme şu an kapalı.",
                                                         "Coin top-up is currently unavailable.");
                                  status.color = UiKit::Title;
                                }},
                               16);
    buy.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {150, 38});
  }
}
