/*
 * Hooks the economy into the game through four functions, which the Feature at the end hands over:
 * one for the program, one for each ship, one for the sea and one for the screen. What belongs to
 * a captain becomes a module of his ship, what all share stands in the sea as an object of its
 * own, and the windows join the scene of the screen.
 */
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/LiveMarket.h"
#include "game/economy/LootSpawnerOnline.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/economy/SeaLoot.h"
#include "game/economy/view/EquipmentLoadoutWindow.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/MojoWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/economy/view/WorkshopWindow.h"

namespace {

void AddToProgram(Program& program) {
  RegisterSeaLoot(program.scene);
  RegisterAuction(program.scene);
}

void AddToShip(Object& ship) {
  // Delivery finds the wallet, the deck and the inventories with Get on the ship. Were one of them
  // not added here, goods of its kind would be answered with NotNow each time.
  ship.Add<PlayerWalletOnline>();
  ship.Add<PlayerDeckOnline>();
  ship.Add<PlayerEquipmentLoadoutOnline>();
  ship.Add<PlayerCannonInventoryOnline>();
  ship.Add<PlayerShipInventoryOnline>();
  ship.Add<PlayerPirateInventoryOnline>();
  ship.Add<PlayerItemInventoryOnline>();
  ship.Add<PlayerStealthOnline>();
  ship.Add<PlayerStarterPackOnline>();
  ship.Add<PlayerMarketBuyerOnline>();
  ship.Add<MojoDataOnline>();
  ship.Add<PlayerWorkshopOnline>();
}

void AddToSea(Scene& sea) {
  sea.Instantiate(AuctionManager::Template);
  // The spawner and the market belong to no captain, so each gets an object of its own in the sea.
  sea.Add("LootSpawner").Add<LootSpawnerOnline>();
  sea.Add("LiveMarket").Add<LiveMarket>();
}

void AddToScreen(Scene& sea, UiRect&) {
  // Each window adds itself to the scene, so the UiRect that comes along is not needed.
  MarketWindowV2::AddTo(sea);
  ShipPanelUI::AddTo(sea);
  MojoWindowV2::AddTo(sea);
  EquipmentLoadoutWindow::AddTo(sea);
  WorkshopWindow::AddTo(sea);
}

}  // namespace

// The wallet loads before whatever may pay into it.
extern const Feature EconomyFeature = {.addToProgram = AddToProgram,
                                       .addToShip = AddToShip,
                                       .addToSea = AddToSea,
                                       .addToScreen = AddToScreen,
                                       .order = -1};
