// The windows in which a captain buys, draws and fits out. He is at sea on a host and owns a lot.
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/EquipmentLoadoutWindow.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/MojoWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/economy/view/WorkshopWindow.h"
#include "game/store/CoinTopUpClient.h"
#include "support/OnScreen.h"
#include "support/RichCaptain.h"
#include "ui/UiTextField.h"

namespace {

// The window must already be in the scene, as it is not checked. The half second at sea gives it
// time to show its buttons before a caller presses them.
template <class Window>
void Open(Scene& scene) {
  scene.First<Window>()->Open();
  Sail(0.5);
}

}  // namespace

void ShowMarket(Scene& scene) {
  ComeRich();
  Open<MarketWindowV2>(scene);
}

void ShowPurchase(Scene& scene) {
  ComeRich();
  Open<MarketWindowV2>(scene);
  // The order counts: the card chooses the cannon, then the number is raised, and only then is it
  // bought.
  PressButton("Card_cannon_42");
  PressButton("More10");
  PressButton("Buy");
}

void ShowDesign(Scene& scene) {
  ComeRich();
  Open<MarketWindowV2>(scene);
  PressButton("Card_ship_skin_109");
  PressButton("Inspect");
}

void ShowVipMarket(Scene& scene) {
  ComeRich();
  Open<MarketWindowV2>(scene);
  PressButton("Src_Vip");
}

void ShowCoins(Scene& scene) {
  ComeRich();
  std::vector<CoinTopUpClient::Entry> entries;
  for (const CoinPackageDefinition& coins : Content().coinPackages)
    entries.push_back({1, coins.displayName, coins.coinAmount, coins.displayPriceHint});
  CoinTopUpClient::Request();  // this host sells none, and is asked again only after a while
  CoinTopUpClient::SetCatalog(entries);
  Open<MarketWindowV2>(scene);
  PressButton("TopUp");
  PressButton("BuyCoins");
}

void ShowItems(Scene&) {
  ComeRich();
  // Used before the panel is opened, so the panel is seen with a stone at work.
  OfOwnShip<PlayerItemInventoryOnline>()->CmdUseItem("speed_stone");
  PressButton("ItemPanelButton");
}

void ShowWorkshop(Scene& scene) {
  ComeRich();
  Open<WorkshopWindow>(scene);
}

// The shared way to the six pages below. The page is a button of the ship panel, either a tab or
// the one that opens a choice, so the panel must be open first.
void ShowShipPanel(Scene& scene, std::string_view page) {
  ComeRich();
  Open<ShipPanelUI>(scene);
  PressButton(page);
}
void ShowCaptainPage(Scene& scene) {
  ShowShipPanel(scene, "Tab_General");
}
void ShowDepot(Scene& scene) {
  ShowShipPanel(scene, "Tab_Depot");
}
void ShowSupports(Scene& scene) {
  ShowShipPanel(scene, "Tab_Support");
}
void ShowDesigns(Scene& scene) {
  ShowShipPanel(scene, "Tab_Designs");
}
void ShowPortraits(Scene& scene) {
  ShowShipPanel(scene, "ChoosePortrait");
  Sail(5);
}
void ShowFlags(Scene& scene) {
  ShowShipPanel(scene, "ChooseFlag");
}

void ShowSetups(Scene& scene) {
  ComeRich();
  auto& setups = *OfOwnShip<PlayerEquipmentLoadoutOnline>();
  // Both places are saved before the second is renamed, so there is a setup to carry the name. The
  // first keeps the name it was saved with, to be seen beside the long one.
  setups.CmdSave(0);
  setups.CmdSave(1);
  setups.CmdCustomize(1, "Dünyanın en uzun düzeni!", 2);
  Open<EquipmentLoadoutWindow>(scene);
}

void ShowCauldron(Scene& scene) {
  ComeRich();
  // The window is open before the cauldron is used, and a second passes so that the outcome can
  // appear in it.
  Open<MojoWindowV2>(scene);
  OfOwnShip<MojoDataOnline>()->CmdUseMojoKazan(50, true);
  Sail(1);
}

void ShowAuction(Scene& scene) {
  ComeRich();
  auto& auction = *scene.First<AuctionManager>();
  // The item is read from the slot and written back; the rest is replaced with a very wide name
  // and a text whose <b> is never closed, to see how the window copes.
  auction.slots.Set(1, {auction.slots[1].itemId, "WWWWWWWWWWWWWWWW", 77, "Şimşek <b>Ömer"});
  // Item and end of the auction are taken from the auction itself, so the bid names what is on
  // offer now. This is his own bid, on the first slot.
  auction.ToServer<&AuctionManager::CmdPlaceBid>(auction.slots[0].itemId, 50'000, auction.auctionEndUnix);
  Open<MarketWindowV2>(scene);
  PressButton("AuctionTab");
  // Typed but not sent: the page shows a bid about to be made.
  OnScreen<UiTextField>("Bid").Set("61000");
  Sail(0.5);
}
