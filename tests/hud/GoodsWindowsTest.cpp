// The windows in which a captain buys, draws and fits out, from the click to the goods.
#include "common/content/Catalogues.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "engine/Preferences.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/view/CaptainPicture.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/LiveMarket.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/economy/ShipStock.h"
#include "game/economy/view/AuctionPanelUI.h"
#include "game/economy/view/EquipmentLoadoutWindow.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/MojoWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/economy/view/WorkshopWindow.h"
#include "game/hud/AmmoPanelUI.h"
#include "game/hud/CooldownLabel.h"
#include "game/hud/ItemPanelUI.h"
#include "game/hud/LogbookWindowV2.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/islands/view/CastlePanelUI.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/view/TrophyRoomPanelUI.h"
#include "game/store/CoinTopUpClient.h"
#include "localization/Translated.h"
#include "render/Picture.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiScroll.h"
#include "ui/UiTextField.h"

namespace {

using testing::HasSubstr;

class GoodsWindows : public Screen {
 protected:
  GoodsWindows() {
    ComeToSea("Ali");
    Wallet().ServerAddGold(1'000'000);
    Wallet().ServerAddPearl(1000);
  }
  static PlayerWalletOnline& Wallet() { return *OfOwnShip<PlayerWalletOnline>(); }
  int64_t Depot(const std::string& cannon) {
    return OfOwnShip<PlayerCannonInventoryOnline>()->OwnedOf(cannon);
  }
  template <class Window>
  Window& Open() {
    for (auto* other : scene.All<KitWindow>()) other->Close();
    auto& window = *scene.First<Window>();
    window.Open();
    Sail(0.2);
    return window;
  }
};

TEST_F(GoodsWindows, AListOpensAgainAfterEscape) {
  const Object& list = *scene.FindByName("AmmoPanel", Object::Which::All);
  for (const char* key : {"B", "Escape", "B"}) {
    const bool wasOpen = list.IsActive();
    Key(key);
    EXPECT_NE(list.IsActive(), wasOpen) << key;
  }
}

TEST_F(GoodsWindows, EscapeTakesBackAPriceAndLeavesTheTrophyRoomOpen) {
  const auto& room = Open<TrophyRoomPanelUI>();
  PressButton("Raise");
  const Object& offer = OnScreen<UiRect>("Offer").object();
  Key("Escape");
  EXPECT_FALSE(offer.IsActive());
  EXPECT_TRUE(room.IsOpen());
}

}  // namespace

TEST_F(GoodsWindows, DoWhatTheyAreFor) {
  Open<MarketWindowV2>();
  const int64_t gold = Wallet().gold, pearls = Wallet().pearl;
  PressButton("Card_iron_shot");
  PressButton("More10");
  PressButton("Buy");
  EXPECT_EQ(Wallet().gold, gold) << "not before the captain has said yes";
  PressButton("Yes");
  const MarketItemDefinition& iron = *Content().market.Find("iron_shot");
  EXPECT_EQ(Wallet().gold, gold - 11 * iron.price);
  const int64_t left = Wallet().gold;
  PressButton("Buy");
  LiveMarket::Apply(R"({"items": [{"market": "normal", "id": "iron_shot", "price": 5000}]})");
  PressButton("Yes");
  EXPECT_EQ(Wallet().gold, left) << "the captain has agreed to another price";
  LiveMarket::Apply("");

  auto& auction = *scene.First<AuctionManager>();
  PressButton("AuctionTab");
  PressButton("More");  // 1,000 more than nothing: too little for the first lot
  PressButton("PlaceBid");
  EXPECT_EQ(auction.slots[0].bidderAccountId, 0);
  OnScreen<UiTextField>("Bid").Set("50000");
  PressButton("PlaceBid");
  EXPECT_EQ(auction.BidToBeat(auction.slots[0].itemId), 50'000);
  EXPECT_TRUE(scene.FindByName("Leading")->IsActive());

  Open<MojoWindowV2>();
  PressButton("Use");
  EXPECT_EQ(Wallet().pearl, pearls) << "the first press without Mojo only asks";
  PressButton("Use");
  EXPECT_GE(Wallet().pearl, pearls - 100);
  EXPECT_TRUE(scene.FindByName("Reward"));

  OfOwnShip<PlayerLevelOnline>()->currentLevel = 4;
  OfOwnShip<PlayerWorkshopOnline>()->scrap = 5;
  OfOwnShip<PlayerCannonInventoryOnline>()->CmdUnequipAll();
  Open<WorkshopWindow>();
  const int64_t old = Depot("cannon_30");
  PressButton("Craft");
  EXPECT_EQ(Depot("cannon_36"), 1);
  EXPECT_EQ(Depot("cannon_30"), old - 3);

  Open<EquipmentLoadoutWindow>();
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  for (const bool isArmed : {false, true}) {  // the second setup takes the first one's place
    const auto arm = [&](bool isFull) {
      isFull ? cannons.CmdEquipStrongest() : cannons.CmdUnequipAll();
      Sail(1);
    };
    arm(isArmed);
    PressButton("Save");
    arm(!isArmed);
    PressButton("Apply");
    EXPECT_EQ(cannons.TotalEquipped() > 0, isArmed);
  }
}

TEST_F(GoodsWindows, TellWhatSpeaksAgainstBuying) {
  EXPECT_THAT(MarketItemTexts::Warning("square_sail"), HasSubstr("yalnızca depoda durur"));
  EXPECT_EQ(MarketItemTexts::Warning("storm_sail"), "") << "it is faster than those on the ship";
  Open<MarketWindowV2>();
  const auto& buy = *scene.FindByName("Buy");
  EXPECT_TRUE(buy.Get<UiButton>()->isInteractable);
  PressButton("Src_Black");  // decks for 40,000 pearls
  EXPECT_FALSE(buy.Get<UiButton>()->isInteractable);
  EXPECT_THAT(scene.Describe(), HasSubstr("Elit güverte için önce 8 altın"));

  auto& decks = *OfOwnShip<PlayerDeckOnline>();
  for (int32_t deck = 1; deck <= PlayerDeckOnline::MaxDeckCount; ++deck) decks.ServerTryBuyDeck(deck);
  decks.ServerTryBuyEliteDeck(1);
  Sail(0.5);
  EXPECT_FALSE(scene.FindByName("Card_elite_deck_1")) << "nobody can have it twice";
  PressButton("Card_elite_deck_2");
  EXPECT_EQ(buy.GetBelow<UiLabel>()->text, "Yetersiz İnci");
  Wallet().ServerAddPearl(100'000);
  PressButton("Card_elite_deck_4");
  EXPECT_FALSE(buy.Get<UiButton>()->isInteractable);
  EXPECT_THAT(scene.Describe(), HasSubstr("Önce satın al: Elit Güverte 2."));
}

TEST_F(GoodsWindows, RaiseWhatStandsInNoSlot) {
  Wallet().ServerAddPearl(1'000'000);
  OfOwnShip<PlayerTrophyOnline>()->trophyLevels.Set("t_spikeback_spine", 1);
  Open<TrophyRoomPanelUI>();
  Click(*scene.FindByName("Trophies")->FindBelow("Rows")->FindBelow("Raise")->Get<UiRect>());
  EXPECT_THAT(scene.FindByName("Offer")->FindBelow("Text")->Get<UiLabel>()->text,
              HasSubstr("Rafa koymak için Seviye 2 slot gerekir."));
  EXPECT_FALSE(scene.FindByName("TrophyInfo", Object::Which::All)->IsActive()) << "over the price";
  Open<CastlePanelUI>();
  PressButton("Slot0");
  PressButton("BuySkill");
  Sail(1);
  PressButton("BuySkill");
  EXPECT_EQ(OfOwnShip<PlayerCastleOnline>()->GetSkillLevel(0), 2);
}

TEST_F(GoodsWindows, ATrophyExplainsItselfToAFingerThatRestsAndToNoneThatScrolls) {
  Open<TrophyRoomPanelUI>();
  const Object& hint = *scene.FindByName("TrophyInfo", Object::Which::All);
  const auto& rows = scene.FindByName("Trophies")->FindBelow("Rows")->Get<UiScroll>()->content->object();
  const Rect low = rows.children()[6]->Get<UiRect>()->ScreenArea();
  input.fingers = {{.id = 1, .at = low.Center(), .wentDown = true}};
  Frames(20);
  EXPECT_TRUE(hint.IsActive());
  for (int frame = 0; frame < 30; ++frame) {
    input.fingers.front().at.y += 4;
    Frame();
  }
  EXPECT_FALSE(hint.IsActive());
  Frames(20);
  input.fingers.front().wentUp = true;
  Frames(2);
  EXPECT_FALSE(hint.IsActive());
}

TEST_F(GoodsWindows, PlaceACastlesSkillAndTakeItOutWithOnePress) {
  Wallet().ServerAddPearl(1'000'000);
  auto& castles = *OfOwnShip<PlayerCastleOnline>();
  castles.ServerBuySlotLevel(0);
  for (const int32_t skill : {0, 1}) castles.ServerBuySkillLevel(skill);
  castles.ServerActivate(1, 0);
  Open<CastlePanelUI>();
  PressButton("Slot0");
  PressButton("Activate");
  EXPECT_EQ(castles.GetSlotSkill(0), 0) << "in the other one's place";
  PressButton("Remove");
  EXPECT_EQ(castles.GetSlotSkill(0), PlayerCastleOnline::None);
}

TEST_F(GoodsWindows, OfferCoinsOnlyWhereTheyAreSold) {
  Open<MarketWindowV2>();
  PressButton("Src_Vip");
  EXPECT_THAT(scene.Describe(), HasSubstr("Yetersiz Coin"));
  EXPECT_FALSE(scene.FindByName("TopUp"));
  CoinTopUpClient::SetCatalog({{.id = 7, .title = "Başlangıç", .coins = 1200, .price = "9.99 EUR"}});
  Sail(0.5);
  PressButton("Buy");
  EXPECT_FALSE(scene.FindByName("Yes"));
  EXPECT_THAT(scene.Describe(), HasSubstr("1.200 Coin"));
}

TEST_F(GoodsWindows, OnePressEquipsTheStrongestOnAFullShip) {
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  cannons.ServerAddCannonToDepot("cannon_30", cannons.MostEquipped());
  cannons.CmdEquipStrongest();
  cannons.ServerAddCannonToDepot("cannon_60", 5);
  ASSERT_TRUE(cannons.KeepsBackStronger());
  Open<ShipPanelUI>().ShowPage(ShipPanelUI::Page::Depot);
  Sail(0.2);
  PressButton("EquipStrongest");
  EXPECT_EQ(ShipStock::CountOf(cannons.equippedCannons, "cannon_60"), 5);
  EXPECT_EQ(cannons.TotalEquipped(), cannons.MostEquipped());
}

TEST_F(GoodsWindows, WhoMansHisShipKeepsTheCannonsHeHasChosen) {
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  auto& pirates = *OfOwnShip<PlayerPirateInventoryOnline>();
  cannons.CmdUnequipAll();
  cannons.ServerAddCannonToDepot("long_gun", cannons.MostEquipped());
  cannons.CmdEquip("long_gun", cannons.MostEquipped());
  cannons.ServerAddCannonToDepot("cannon_60", 5);
  pirates.ServerAddPirateToDepot("deckhand", 5);
  Open<ShipPanelUI>().ShowPage(ShipPanelUI::Page::Depot);
  scene.FindByName("Orders")->GetAllBelow<UiButton>()[2]->Press();
  PressButton("EquipStrongest");
  EXPECT_EQ(pirates.TotalEquipped(), 5);
  EXPECT_EQ(ShipStock::CountOf(cannons.equippedCannons, "long_gun"), cannons.MostEquipped());
}

TEST_F(GoodsWindows, TwoFingersInTheDepotAskOneQuestion) {
  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  for (const char* cannon : {"cannon_36", "cannon_60"}) cannons.ServerAddCannonToDepot(cannon, 5);
  Open<ShipPanelUI>().ShowPage(ShipPanelUI::Page::Depot);
  Sail(0.2);
  const auto middle = [](const char* slot) { return OnScreen<UiRect>(slot).ScreenArea().Center(); };
  input.fingers = {{.id = 1, .at = middle("Slot_cannon_36"), .wentDown = true},
                   {.id = 2, .at = middle("Slot_cannon_60"), .wentDown = true}};
  Sail(0.8);
  for (Finger& finger : input.fingers) finger.wentUp = true;
  Sail(0.2);
  EXPECT_TRUE(scene.FindByName("Discard"));
  PressButton("CloseLayer");
  EXPECT_FALSE(scene.FindByName("Discard"));
}

TEST_F(GoodsWindows, TheLineMayEndWhileTheCaptainWritesHisName) {
  Open<ShipPanelUI>();
  auto& name = OnScreen<UiTextField>("CaptainName");
  name.Activate();
  Frame();
  Network::Current().localPlayer()->object().Destroy();
  input.Type("V");
  Frame();
  EXPECT_EQ(name.text(), "V");
}

TEST_F(GoodsWindows, AnEliteLevelIsCelebratedWithItsShip) {
  OfOwnShip<PlayerStatsOnline>()->ServerAddElitePoint(PlayerStatsOnline::GetRequiredPointForLevel(2));
  Sail(0.2);
  const std::string seen = scene.Describe();
  EXPECT_THAT(seen, HasSubstr("Elit 2: " + ShipSkinNames::Localized(BestEliteSkin(2)->skinName)));
  EXPECT_THAT(seen, HasSubstr("Gemi > Gemi Paneli > Tasarımlar"));
}

TEST_F(GoodsWindows, ListsMakeWayForWindowsAndWhenTheShipSinks) {
  for (auto* window : scene.All<KitWindow>()) window->Close();
  PressButton("ItemPanelButton");
  const Rect list = scene.First<ItemPanelUI>()->object().Get<UiRect>()->ScreenArea();
  EXPECT_FALSE(list.Contains(input.screenSize / 2)) << "there is the ship";
  scene.First<LogbookWindowV2>()->Open();
  EXPECT_FALSE(scene.First<ItemPanelUI>());
  scene.First<LogbookWindowV2>()->Close();

  PressButton("ItemPanelButton");
  OfOwnShip<PlayerStatsOnline>()->ServerTakeDamage(INT32_MAX, nullptr);
  Sail(2);
  EXPECT_FALSE(scene.First<ItemPanelUI>());
  EXPECT_THAT(scene.Describe(), HasSubstr("\"Denize Dön\""));
  LocalizationManager::Instance()->SetLanguage(GameLanguage::German);
  Sail(0.2);
  EXPECT_THAT(scene.Describe(), HasSubstr("\"Aufs Meer\""));
}

TEST_F(GoodsWindows, TheHotbarTakesWhatIsDraggedThereAndFollowsTheSetup) {
  for (auto* window : scene.All<KitWindow>()) window->Close();
  auto& ammo = *OfOwnShip<PlayerAmmoInventoryOnline>();
  for (const char* kind : {"iron_shot", "explosive"}) ammo.ServerAddAmmo(kind, 50);
  auto& slot = OnScreen<HotbarSlot>("HotbarSlot3");
  const auto drag = [&](Vec2 from, Vec2 to) {
    Screen::Press(from);
    MoveTo(to);
    Release();
  };
  const auto hasNews = [&] { return scene.First<AmmoPanelUI>(Object::Which::All)->HasNews(); };
  EXPECT_TRUE(hasNews());
  PressButton("CannonballPanelButton");
  EXPECT_FALSE(hasNews()) << "the captain sees them";
  const Vec2 place = slot.object().Get<UiRect>()->ScreenArea().Center();
  drag(OnScreen<UiRect>("Kind_explosive").ScreenArea().Center(), place);
  ASSERT_EQ(slot.id(), "explosive");
  Key("Escape");
  EXPECT_FALSE(scene.First<AmmoPanelUI>());

  ammo.CmdSelectAmmo("iron_shot");
  Key("3");
  Sail(0.2);
  EXPECT_EQ(ammo.selectedAmmoId.Get(), "explosive");
  EXPECT_FALSE(hasNews()) << "he knows what he has used before";

  auto& setups = *OfOwnShip<PlayerEquipmentLoadoutOnline>();
  setups.CmdSave(1);
  Sail(1.2);
  drag(place, {900, 700});
  EXPECT_EQ(slot.id(), "") << "off the bar it is gone";
  setups.CmdApply(1);
  Sail(0.2);
  EXPECT_EQ(slot.id(), "explosive");
}

// ---- What they know

TEST(Cauldron, AddsUpPrizesOfOneForm) {
  const Program program{{}};
  const std::pair<const char*, const char*> cases[] = {
      {"x3", "x6"}, {"1.500", "3.000"}, {"7 Gün", "14 Gün"}, {"x1.200", "x2.400"}};
  for (const auto& [once, twice] : cases) {
    std::vector<MojoWindowV2::Prize> earned;
    for (int i = 0; i < 2; ++i) MojoWindowV2::Collect(earned, std::string("Ganimet|") + once);
    ASSERT_EQ(earned.size(), 1) << once;
    EXPECT_EQ(earned[0].amount, twice);
  }
  std::vector<MojoWindowV2::Prize> earned;
  for (const char* line : {"Ganimet|x3", "Ganimet|2", "Ganimet", "", "Ganimet|x2"})
    MojoWindowV2::Collect(earned, line);
  ASSERT_EQ(earned.size(), 3);
  EXPECT_EQ(earned[0].amount, "x5");
}

TEST(Cauldron, NamesPrizesInThePlayersLanguage) {
  const Translated german(GameLanguage::German);
  std::vector<MojoWindowV2::Prize> earned;
  for (int i = 0; i < 2; ++i) MojoWindowV2::Collect(earned, "MojoDeck|7 Gün");
  ASSERT_EQ(earned.size(), 1);
  EXPECT_EQ(earned[0].name + ": " + earned[0].amount, "Mojo-Deck (7 Tage): 14 Tage");
}

TEST(Cauldron, TellsOddsThatMakeAHundred) {
  EXPECT_EQ(MojoWindowV2::PercentsOf({1, 1, 1, 0}), (std::vector<int32_t>{34, 33, 33, 0}));
  EXPECT_EQ(MojoWindowV2::PercentsOf({0, 0}), (std::vector<int32_t>{0, 0}));
}

TEST(MarketTexts, TellWhatADesignAddsToTheOwnHull) {
  const Program program{{}};
  const MarketItemTexts::EliteHp elite = {{1, 1000}, {2, 2000}, {3, 4000}, {5, 6000}, {8, 9000}};
  EXPECT_THAT(MarketItemTexts::SkinHp(5000, elite, 3), HasSubstr("+9.000"));
  EXPECT_THAT(MarketItemTexts::SkinHp(5000, elite, 4), HasSubstr("+9.000"));
  EXPECT_EQ(MarketItemTexts::SkinHp(5000, elite, 0).find("Elit "), std::string::npos);
  ShipSkinDefinition skin;
  EXPECT_THAT(MarketItemTexts::SkinText(skin, elite, 3), HasSubstr("Sadece görünüm"));
  skin.bonusNpcDamagePercent = 7;
  EXPECT_THAT(MarketItemTexts::SkinText(skin, elite, 3),
              AllOf(HasSubstr("%7 NPC'ye hasar"), Not(HasSubstr("Sadece görünüm"))));
}

TEST(MarketTexts, ShowsNewDesignsBeforeOldOnes) {
  const Program program{{}};
  const MarketItemDefinition old{.itemId = "ship_skin_101"}, item{.itemId = "powder"},
      fresh{.itemId = "ship_skin_102", .isNew = true}, country{.itemId = "ship_skin_300", .isNew = true};
  MarketWindowV2::Offers offers = {&old, &item, &country, &fresh};
  MarketWindowV2::PutNewDesignsFirst(offers);
  EXPECT_EQ(offers, (MarketWindowV2::Offers{&fresh, &item, &country, &old}));
}

TEST_F(GoodsWindows, ARaiseIsWrittenForTheBidThatLeads) {
  Wallet().ServerAddGold(2'000'000);
  Open<MarketWindowV2>();
  PressButton("AuctionTab");
  auto& auction = *scene.First<AuctionManager>();
  auto& bid = OnScreen<UiTextField>("Bid");
  const auto anotherHourBegins = [&] { Clock::Current().SetUtc(FromUnixSeconds(auction.auctionEndUnix)); };
  const auto somebodyBidsMore = [&] {
    AuctionManager::AuctionSlot slot = auction.slots[0];
    slot.bidderAccountId = 99;
    ++slot.bids;
    auction.slots.Set(0, slot);
  };
  for (const std::function<void()>& happens :
       {std::function<void()>(anotherHourBegins), {somebodyBidsMore}}) {
    bid.Set("500000");
    PressButton("PlaceBid");
    bid.Activate();
    bid.Set("510000");  // would cost 10,000 more
    Sail(2);
    EXPECT_EQ(bid.text(), "510000");
    const int64_t gold = Wallet().gold;
    happens();
    Sail(6);
    Key("Enter");
    Sail(1);
    EXPECT_EQ(Wallet().gold, gold) << "now it costs the whole";
  }
}

TEST(Auction, CountsDownToZero) {
  const std::pair<int64_t, const char*> cases[] = {
      {3599, "00:59:59"}, {3600, "01:00:00"}, {1, "00:00:01"}, {0, "00:00:00"}, {-5, "00:00:00"}};
  for (const auto& [left, text] : cases) EXPECT_EQ(CooldownLabel::WithHours(left), text);
}

TEST_F(GoodsWindows, ANameIsSavedWhenItIsAnotherOne) {
  const auto& profile = *OfOwnShip<PlayerShipProfileOnline>();
  Open<ShipPanelUI>();
  auto& name = OnScreen<UiTextField>("CaptainName");
  const auto& save = OnScreen<UiButton>("SaveName");
  EXPECT_FALSE(save.isInteractable);
  name.Set("Ali ");
  EXPECT_FALSE(save.isInteractable);
  name.Set("Al!");
  PressButton("SaveName");
  EXPECT_THAT(scene.Describe(), HasSubstr("Bu isim olmadı"));
  Sail(1.5);
  EXPECT_EQ(name.text(), "Ali");
  OfOwnShip<PlayerShipProfileOnline>()->CmdChangePlayerName("Ali");
  EXPECT_TRUE(profile.IsNameChangeCooldownOver());
  name.Set("Veli");
  PressButton("SaveName");
  Sail(1.5);
  EXPECT_EQ(profile.playerName.Get(), "Veli");
  EXPECT_EQ(name.text(), "Veli");
  EXPECT_FALSE(save.isInteractable);
}

TEST_F(GoodsWindows, ADesignThatIsRefusedLeavesThePageOpen) {
  OfOwnShip<PlayerStatsOnline>()->eliteLevel = 2;
  OfOwnShip<PlayerStatsOnline>()->ServerTakeDamage(1);
  Open<ShipPanelUI>().ShowPage(ShipPanelUI::Page::Designs);
  Sail(0.5);
  PressButton("Design_2");
  Sail(0.5);
  EXPECT_TRUE(scene.FindByName("Designs")->IsActive());
  Sail(30);
  PressButton("Design_2");
  Sail(0.5);
  EXPECT_TRUE(scene.FindByName("CaptainName")->IsActive());
}

TEST_F(GoodsWindows, ACaptainMayShowAPhotoOfHisOwn) {
  const TemporaryFolder photos;
  const auto paint = [&](const char* name, int side) {
    WriteFile(photos.path() / name, EncodePng(Texture(side, side)));
    return (photos.path() / name).string();
  };
  Preferences& kept = Program::Current().preferences;
  const std::string account = std::to_string(OfOwnShip<PlayerShipProfileOnline>()->accountId.Get()),
                    face = "ProfilePortrait_" + account, photo = "ProfileImage_" + account;
  const auto choose = [&](const char* button) {
    Open<ShipPanelUI>();
    PressButton("ChoosePortrait");
    PressButton(button);
  };
  choose("Portrait3");
  EXPECT_EQ(kept.GetInt(face), 3);
  for (const std::string& path : {paint("large.png", 513), (photos.path() / "none.png").string()}) {
    choose("OwnPhoto");
    OnScreen<UiTextField>("PathInput").Set(path);
    PressButton("ConfirmButton");
    EXPECT_EQ(kept.GetInt(face), 3) << path;
  }
  choose("OwnPhoto");
  OnScreen<UiTextField>("PathInput").Set(paint("me.png", 512));
  PressButton("ConfirmButton");
  EXPECT_FALSE(kept.Has(face));
  EXPECT_TRUE(kept.Has(photo));
  KitWindow::BuildAnew();  // as after a start
  Open<ShipPanelUI>();
  Sail(0.6);
  EXPECT_EQ(scene.First<CaptainPicture>()->Sibling<UiImage>()->sprite->texture->width(), 512);
  choose("Portrait4");
  EXPECT_FALSE(kept.Has(photo));
}
