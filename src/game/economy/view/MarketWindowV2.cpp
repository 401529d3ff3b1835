#include "game/economy/view/MarketWindowV2.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/CountryShips.h"
#include "game/economy/LiveMarket.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/AuctionPanelUI.h"
#include "game/economy/view/DealBadgeFx.h"
#include "game/hud/TopBarDrawers.h"
#include "game/store/CoinTopUpClient.h"

namespace {

using Pair = std::array<std::string_view, 2>;
using Cat = MarketWindowV2::Cat;
struct CatName {
  Cat cat;
  std::string_view turkish, english;
};
constexpr CatName kCatNames[] = {{Cat::All, "Tümü", "All"},
                                 {Cat::Ammo, "Gülleler", "Cannonballs"},
                                 {Cat::Harpoon, "Zıpkınlar", "Harpoons"},
                                 {Cat::Cannon, "Toplar", "Cannons"},
                                 {Cat::Sail, "Yelkenler", "Sails"},
                                 {Cat::Deck, "Güverteler", "Decks"},
                                 {Cat::Crew, "Mürettebat", "Crew"},
                                 {Cat::Usable, "Eşyalar", "Items"},
                                 {Cat::Pack, "Paketler", "Packs"},
                                 {Cat::Skin, "Gemi Tasarımları", "Ship Designs"},
                                 {Cat::Country, "Ülke Tasarımları", "Country Designs"},
                                 {Cat::Premium, "Premium", "Premium"},
                                 {Cat::Other, "Diğer", "Other"}};
constexpr std::array<Pair, 3> kSources = {
    {{"Market", "Market"}, {"Karaborsa", "Black Market"}, {"VIP Market", "VIP Market"}}};
constexpr float kTop = 46, kFoot = 46;

const Catalogue<MarketItemDefinition>& MarketOf(MarketWindowV2::Source source) {
  const Catalogues& content = Content();
  return source == MarketWindowV2::Source::Normal  ? content.market
         : source == MarketWindowV2::Source::Black ? content.blackMarket
                                                   : content.vipMarket;
}

int32_t WeekNow() {
  return VipRotation::GroupOf(VipRotation::WeekIndex(Clock::Current().UtcNow()));
}

}  // namespace

MarketWindowV2& MarketWindowV2::AddTo(Scene& scene) {
  auto& window = scene.Add("MarketWindowV2").Add<MarketWindowV2>();
  TopBarDrawers::Offer("MarketButton", {window, [&window] { window.Toggle(); }});
  LiveMarket::Changed().Subscribe(window,
                                  [&window] { window.rebuildAt_ = Clock::Current().UnscaledTime() + 0.05; });
  return window;
}

// ---- What the window knows

MarketWindowV2::Cat MarketWindowV2::CategoryOf(std::string_view id) {
  const auto goods = Goods::ByForm(id);
  const auto isA = [&goods](Goods::Kind kind) { return goods && goods->kind == kind; };
  if (isA(Goods::Deck)) return Cat::Deck;
  if (isA(Goods::PremiumDays) || PremiumDatabase::Get(id)) return Cat::Premium;
  if (CountryShips::IsCountryItem(id)) return Cat::Country;
  if (isA(Goods::ShipSkin) || id.starts_with("skin_")) return Cat::Skin;
  if (id.find("_pack") != id.npos || StarterPackDatabase::GetPack(id)) return Cat::Pack;
  if (AmmoDatabase::GetAmmo(id)) return Cat::Ammo;
  if (HarpoonDatabase::Get(id)) return Cat::Harpoon;
  if (id.starts_with("cannon_") || CannonDatabase::GetCannon(id)) return Cat::Cannon;
  if (SailDatabase::GetSail(id)) return Cat::Sail;
  if (PirateDatabase::GetPirate(id)) return Cat::Crew;
  return ItemDatabase::GetItem(id) ? Cat::Usable : Cat::Other;
}

MarketWindowV2::Offers MarketWindowV2::Items(Source source) {
  Offers items;
  for (const MarketItemDefinition& offer : MarketOf(source)) {
    if (MarketItemTexts::IsOwnedOneTimeItem(offer)) continue;
    if (source != Source::Normal || IsNextDeck(offer.itemId)) items.push_back(&offer);
  }
  if (source == Source::Vip) {
    const UtcTime now = Clock::Current().UtcNow();
    std::ranges::stable_partition(items,
                                  [now](const auto* offer) { return VipRotation::IsAvailable(*offer, now); });
  }
  return items;
}

bool MarketWindowV2::IsNextDeck(std::string_view itemId) {
  const DeckDefinition* deck = ContentOf<Catalogue<DeckDefinition>>().Find(itemId);
  const auto* decks = OfOwnShip<PlayerDeckOnline>();
  return !deck || (decks && decks->CanBuy(*deck));
}

void MarketWindowV2::PutNewDesignsFirst(Offers& offers) {
  const UtcTime now = Clock::Current().UtcNow();
  const auto rank = [now](const MarketItemDefinition* offer) {
    if (!offer->isNew || !VipRotation::IsAvailable(*offer, now)) return 2;
    return CountryShips::IsCountryItem(offer->itemId) ? 1 : 0;
  };
  const auto isDesign = [](const MarketItemDefinition* offer) {
    const auto goods = Goods::ByForm(offer->itemId);
    return goods && goods->kind == Goods::ShipSkin;
  };
  Offers designs;
  std::ranges::copy_if(offers, std::back_inserter(designs), isDesign);
  std::ranges::stable_sort(designs, {}, rank);
  auto next = designs.begin();
  for (const MarketItemDefinition*& offer : offers) {
    if (isDesign(offer)) offer = *next++;
  }
}

// ---- Structure

void MarketWindowV2::BuildContent(UiRect& body) {
  tabs_.clear();
  const auto addTab = [&](const char* name, const Pair& text, std::function<void()> call) {
    UiButton& tab = UiKit::Tab(name, body, HudUi::L(text[0], text[1]), {*this, std::move(call)});
    Box(tab.rect(), static_cast<float>(tabs_.size()) * 136, 0, 132, 38);
    tabs_.push_back(tab);
  };
  constexpr const char* kNames[] = {"Src_Normal", "Src_Black", "Src_Vip"};
  for (int i = 0; i < 3; ++i)
    addTab(kNames[i], kSources[i], [this, i] { SetSource(static_cast<Source>(i)); });
  addTab("AuctionTab", {"Açık Artırma", "Auction"}, [this] { ShowAuction(true); });

  UiRect& browse = UiRect::Add(body, "Browse").Stretch();
  browse_ = browse;
  UiTextField& search = UiTextField::Add(browse, "Search");
  UiKit::StyleInput(&search);
  search.rect().Put({1, 1}, {1, 1}, {0, 0}, {280, 38});
  search.placeholder->text = HudUi::L("Ürün ara...", "Search items...");
  search.onChange.Subscribe(*this, [this](const std::string&) { SetCat(cat_); });
  KeepWriting(search);
  search_ = search;
  UiRect& column = Panel("Categories", browse).rect();
  Box(column, 0, kTop, 196, -kFoot);
  BuildCategories(column);
  UiRect& well = Panel("Grid", browse).rect();
  Box(well, 204, kTop, -262, -kFoot);
  BuildGrid(well);
  UiRect& pane = Panel("Detail", browse, "card").rect();
  pane.anchorMin = {1, 0};
  pane.anchorMax = {1, 1};
  pane.SetOffsets({-254, kFoot}, {0, -kTop});
  BuildDetail(pane);

  UiRect& auction = UiRect::Add(body, "AuctionHost").Stretch(0, kFoot, 0, kTop);
  AuctionPanelUI::AddTo(auction);
  auction_ = auction;
  auction.object().SetActive(false);

  UiRect& footer = Panel("Footer", body).rect();
  footer.anchorMin = {0, 0};
  footer.anchorMax = {1, 0};
  footer.SetOffsets({0, 0}, {0, 38});
  UiLabel& wallet = UiKit::Txt("Wallet", footer, "", 16, UiKit::Text);
  wallet.rect().Stretch(14, 0, 330, 0);
  wallet_ = wallet;
  UiLabel& discount =
      UiKit::Txt("Discount", footer, "", 14, {0.6f, 0.95f, 0.7f, 1}, {TextSide::Right, TextHeight::Middle});
  discount.rect().Stretch(700, 0, 14, 0);
  discount_ = discount;
  BuildCoinButtons(body, footer);
}

void MarketWindowV2::BuildCategories(UiRect& column) {
  Section(column, "Kategoriler", "Categories", 14, 8, -10);
  cats_.clear();
  for (const auto& [cat, turkish, english] : kCatNames) {
    UiButton& button = UiKit::Tab("Cat", column, HudUi::L(turkish, english),
                                  {*this, [this, cat = cat] { SetCat(cat); }}, 14);
    UiKit::Counter(button);
    cats_[cat] = button;
  }
}

void MarketWindowV2::BuildGrid(UiRect& well) {
  UiScroll& scroll = UiKit::Scroll("Cards", well);
  scroll.rect().Stretch(8, 8, 6, 8);
  Cells(*scroll.content, 3, {168, 238});
  grid_ = scroll.content;
  UiLabel& empty =
      UiKit::Txt("Empty", well, HudUi::L("Bu kategoride ürün yok.", "No items in this category."), 15,
                 UiKit::Sub, kCentred);
  empty.rect().Stretch();
  empty_ = empty;
}

// ---- What it shows

void MarketWindowV2::SetSource(Source source, Cat cat) {
  if (source == Source::Black && MarketOf(source).IsEmpty()) {
    return RewardMessageUI::Notify(
        HudUi::L("Karaborsa şu an kilitli.", "The Black Market is locked right now."));
  }
  source_ = source;
  selected_.clear();
  ShowAuction(false);
  SetCat(cat);
}

void MarketWindowV2::ShowAuction(bool isShown) {
  auction_->object().SetActive(isShown);
  browse_->object().SetActive(!isShown);
  discount_->object().SetActive(!isShown);
  for (size_t i = 0; i < tabs_.size(); ++i)
    UiKit::Choose(tabs_[i].Get(), i == (isShown ? kSources.size() : static_cast<size_t>(source_)));
}

void MarketWindowV2::SetCat(Cat cat) {
  cat_ = cat;
  StartAtTop(*grid_);
  Rebuild();
}

void MarketWindowV2::Rebuild() {
  rebuildAt_ = 0;
  shownWeek_ = WeekNow();
  Clear(*grid_);
  cards_.clear();
  const std::string wanted = ToLower(Trim(search_->text()));
  std::map<Cat, int> counts;
  Offers offers;
  onSale_ = Items(source_);
  for (const MarketItemDefinition* offer : onSale_) {
    if (ToLower(offer->displayName).find(wanted) == std::string::npos &&
        ToLower(MarketItemTexts::Name(*offer)).find(wanted) == std::string::npos)
      continue;
    const Cat cat = CategoryOf(offer->itemId);
    ++counts[Cat::All];
    ++counts[cat];
    if (cat_ == Cat::All || cat_ == cat) offers.push_back(offer);
  }
  if (source_ == Source::Vip) PutNewDesignsFirst(offers);
  for (const MarketItemDefinition* offer : offers) AddCard(*offer);
  ShowCategories(counts);
  empty_->object().SetActive(offers.empty());
  const bool isThere = cards_.contains(selected_);
  Select(isThere ? selected_ : offers.empty() ? std::string() : offers.front()->itemId);
}

void MarketWindowV2::ShowCategories(std::map<Cat, int> counts) {
  float down = 32;
  for (const auto& [cat, button] : cats_) {
    const bool isSeen = cat == Cat::All || counts[cat] > 0;
    button->object().SetActive(isSeen);
    if (!isSeen) continue;
    Box(button->rect(), 6, down, -6, 34);
    UiKit::Choose(button.Get(), cat == cat_);
    button->object().Find("Number")->Get<UiLabel>()->text = std::to_string(counts[cat]);
    down += 38;
  }
}

void MarketWindowV2::AddCard(const MarketItemDefinition& offer) {
  UiButton& card = HudUi::Btn("Card_" + offer.itemId, *grid_, "Kit/card", {},
                              {*this, [this, itemId = offer.itemId] { Select(itemId); }});
  auto& face = *card.object().Get<UiImage>();
  cards_[offer.itemId] = face;
  UiRect& well = UiKit::Img("Well", card.rect(), "well").rect();
  well.Put({0.5f, 1}, {0.5f, 1}, {0, -8}, {150, 148});
  UiImage& icon = UiKit::Img("Icon", well);
  icon.rect().Stretch(8, 8, 8, 8);
  icon.sprite = IconAutoFit::GetTrimmedSprite(Sprites::Load(offer.icon));
  icon.keepsAspect = true;
  if (VipRotation::Rotates(offer)) {
    if (VipRotation::IsBuyable(offer, Clock::Current().UtcNow())) {
      UiRect& tag = UiKit::Img("WeekTag", well, "btn_coin").rect();
      tag.Put({0, 0}, {0, 0}, {4, 4}, {98, 24});
      UiLabel& text = UiKit::Txt("Label", tag, HudUi::L("BU HAFTA", "THIS WEEK"), 12, UiKit::Ink, kCentred);
      text.style.bold = true;
      text.style.minSize = 8;
      text.rect().Stretch(4, 0, 4, 0);
    } else {
      icon.color = {0.55f, 0.58f, 0.66f, 0.8f};
    }
  }
  DealBadgeFx::Mark(face, well, offer);
  UiLabel& name =
      UiKit::Txt("Name", card.rect(), MarketItemTexts::NameWithAmount(offer), 14, UiKit::Text, kCentred);
  name.style.wraps = true;
  name.style.minSize = 10;
  name.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -160}, {156, 40});
  UiLabel& price = UiKit::Txt("Price", card.rect(), PriceText(offer, 1), 15, {1, 1, 1, 1}, kCentred);
  price.style.minSize = 10;
  price.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 8}, {156, 28});
}

const MarketItemDefinition* MarketWindowV2::Selected() const {
  return MarketOf(source_).Find(selected_);
}

void MarketWindowV2::OnOpened() {
  search_->SetSilently("");
  SetSource(Source::Normal);
  CoinTopUpClient::Request();
}

void MarketWindowV2::Tick() {
  const bool isDue = rebuildAt_ > 0 && Clock::Current().UnscaledTime() >= rebuildAt_;
  if (isDue || shownWeek_ != WeekNow()) Rebuild();
}

std::string MarketWindowV2::Discounts() const {
  const auto* buyer = OfOwnShip<PlayerMarketBuyerOnline>();
  const MarketItemDefinition* offer = Selected();
  if (!buyer || !offer) return {};
  const auto discounts = buyer->DiscountsOn(*offer, source_);
  std::string text =
      discounts.premium > 0 ? HudUi::L("Premium %10 indirim", "Premium 10% off") : std::string();
  const int32_t islands = RoundHalfEven(discounts.islands * 100);
  if (islands < 1) return text;
  if (!text.empty()) text += "   ·   ";
  return text + HudUi::L("Ada indirimi %", "Island discount ") + std::to_string(islands) +
         HudUi::PercentSign();
}

void MarketWindowV2::ShowNow() {
  if (onSale_ != Items(source_)) Rebuild();  // the captain has it now, or may have the next
  discount_->text = Discounts();
  ShowBuyButton();
  for (UiRect* button : {topUp_.Get(), coinPlus_.Get()})
    button->object().SetActive(CoinTopUpClient::IsEnabled());
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  if (!wallet) return;
  wallet_->text = Format(
      "<color=#FFD27A>{0}</color> {1}     <color=#CFE6FF>{2}</color> {3}     <color=#FFE08A>{4}</color> Coin",
      Grouped(wallet->gold), HudUi::L("Altın", "Gold"), Grouped(wallet->pearl), HudUi::L("İnci", "Pearl"),
      Grouped(wallet->coin));
  coinPlus_->anchoredPosition.x = wallet_->PreferredSize().x + 22;
}
