/*
 * Shows three markets as a grid of cards with categories, a search field and a detail pane, and
 * sends purchases to the server. The state is source_, cat_, the search text, selected_ and
 * amount_. A change of market, category or search leads to Rebuild, which makes the cards anew,
 * settles the selection and ends in SetAmount and ShowDetail; choosing a card or an amount goes
 * straight to SetAmount. Changes from outside only set rebuildAt_, and Tick rebuilds when that
 * time has come. The selection is kept as an item id and looked up again at each use, so it
 * outlives the cards.
 */
#include "game/economy/MarketWindowV2.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/localization/HudUi.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/windows/IconAutoFit.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/CountryShips.h"
#include "game/economy/LiveMarket.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/OwnShip.h"
#include "game/hud/SlotIcon.h"
#include "game/hud/TopBarDrawers.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

using Pair = std::array<std::string_view, 2>;
// Indexed by Cat, as are cats_ and the counts in Rebuild, so the order must follow the enum. All
// has to stay at 0, where Rebuild counts every match. Names are Turkish first, then English.
constexpr std::array<Pair, MarketWindowV2::kCats> kCatNames = {{{"Tümü", "All"},
                                                                {"Gülleler", "Cannonballs"},
                                                                {"Zıpkınlar", "Harpoons"},
                                                                {"Toplar", "Cannons"},
                                                                {"Yelkenler", "Sails"},
                                                                {"Güverteler", "Decks"},
                                                                {"Mürettebat", "Crew"},
                                                                {"Eşyalar", "Items"},
                                                                {"Paketler", "Packs"},
                                                                {"Gemi Tasarımları", "Ship Designs"},
                                                                {"Ülke Tasarımları", "Country Designs"},
                                                                {"Premium", "Premium"},
                                                                {"Diğer", "Other"}}};
// The index is cast to Source when a tab is pressed, so this order must follow that enum too.
constexpr std::array<Pair, 3> kSources = {
    {{"Market", "Market"}, {"Karaborsa", "Black Market"}, {"VIP Market", "VIP Market"}}};
constexpr TextAlign kCentred = {TextSide::Center, TextHeight::Middle};
constexpr double kSecondsToAnswer = 0.35;  // after a purchase

const Catalogue<MarketItemDefinition>& MarketOf(MarketWindowV2::Source source) {
  const Catalogues& content = Content();
  return source == MarketWindowV2::Source::Normal  ? content.market
         : source == MarketWindowV2::Source::Black ? content.blackMarket
                                                   : content.vipMarket;
}

// Decks are offered one after the other.
bool IsNextDeck(std::string_view itemId) {
  // The number is what follows the prefix: "gold_deck_2" asks whether deck 2 can be bought now.
  // Without a ship only the first gold deck is offered and no elite deck. Ids that give no number
  // pass as ordinary goods.
  const auto* decks = OfOwnShip<PlayerDeckOnline>();
  const auto numberAfter = [itemId](std::string_view prefix) {
    return itemId.starts_with(prefix) ? ParseInt(itemId.substr(prefix.size())) : std::nullopt;
  };
  if (const auto gold = numberAfter("gold_deck_")) return decks ? decks->CanBuyGoldDeck(*gold) : *gold == 1;
  if (const auto elite = numberAfter("elite_deck_")) return decks && decks->CanBuyEliteDeck(*elite);
  return true;
}

std::string Currency(MarketCurrencyType type) {
  switch (type) {
    case MarketCurrencyType::Gold:
      return HudUi::L("Altın", "Gold");
    case MarketCurrencyType::Pearl:
      return HudUi::L("İnci", "Pearl");
    case MarketCurrencyType::Coin:
      break;
  }
  return "Coin";
}

// Tick writes the same three colours into the wallet line; change them together there.
std::string_view ColourOf(MarketCurrencyType type) {
  return type == MarketCurrencyType::Gold    ? "#FFD27A"
         : type == MarketCurrencyType::Pearl ? "#CFE6FF"
                                             : "#FFE08A";
}

std::string NameOf(const MarketItemDefinition& offer) {
  return ItemNameLocalizer::LocalizeName(offer.displayName);
}

}  // namespace

MarketWindowV2& MarketWindowV2::AddTo(Scene& scene) {
  auto& window = scene.Add("MarketWindowV2").Add<MarketWindowV2>();
  TopBarDrawers::Offer("MarketButton", {window, [&window] { window.Toggle(); }});
  // Only sets a time 0.05 seconds ahead. Changes that come in quick succession push it back and
  // end in a single Rebuild.
  LiveMarket::Changed().Subscribe(window,
                                  [&window] { window.rebuildAt_ = Clock::Current().UnscaledTime() + 0.05; });
  return window;
}

// ---- What the window knows

MarketWindowV2::Cat MarketWindowV2::CategoryOf(std::string_view id) {
  // The order of the tests matters, since an id can fit several. "premium_pack" is Premium because
  // its prefix is tested before "_pack"; a country design is caught before the general skin
  // prefixes; and a pack named after a cannon is a pack because the cannon tests come later.
  if (id.starts_with("gold_deck_") || id.starts_with("elite_deck_")) return Cat::Deck;
  if (id.starts_with("premium_") || PremiumDatabase::Get(id)) return Cat::Premium;
  if (CountryShips::IsCountryItem(id)) return Cat::Country;
  if (id.starts_with("skin_") || id.starts_with("ship_skin_")) return Cat::Skin;
  if (id.find("_pack") != id.npos || StarterPackDatabase::GetPack(id)) return Cat::Pack;
  if (AmmoDatabase::GetAmmo(id)) return Cat::Ammo;
  if (HarpoonDatabase::Get(id)) return Cat::Harpoon;
  if (id.starts_with("cannon_") || CannonDatabase::GetCannon(id)) return Cat::Cannon;
  if (SailDatabase::GetSail(id)) return Cat::Sail;
  if (PirateDatabase::GetPirate(id)) return Cat::Crew;
  return ItemDatabase::GetItem(id) ? Cat::Usable : Cat::Other;
}

// Gives pointers into the catalogue, not copies. The deck filter applies to the normal market
// alone. The VIP market keeps offers that aren't there this week but moves them behind the
// available ones; the stable partition keeps the catalogue's order within both groups.
std::vector<const MarketItemDefinition*> MarketWindowV2::Items(Source source) {
  std::vector<const MarketItemDefinition*> items;
  for (const MarketItemDefinition& offer : MarketOf(source)) {
    if (source != Source::Normal || IsNextDeck(offer.itemId)) items.push_back(&offer);
  }
  if (source == Source::Vip) {
    const UtcTime now = Clock::Current().UtcNow();
    std::ranges::stable_partition(items,
                                  [now](const auto* offer) { return VipRotation::IsAvailable(*offer, now); });
  }
  return items;
}

// Five at 100 make 500, and 450 for a premium captain. Decks and prices in coins get no discount.
// The discount is taken from the total, not from the unit price, so rounding happens once. Nothing
// comes back if the price is below 1 or the total does not fit.
std::optional<int64_t> MarketWindowV2::TotalPrice(const MarketItemDefinition& offer, int32_t amount) {
  const auto total = MarketPriceMath::TryTotal(offer.price, amount);
  const auto* premium = OfOwnShip<PlayerPremiumOnline>();
  const bool hasDiscount = premium && premium->IsPremium() &&
                           offer.currencyType != MarketCurrencyType::Coin &&
                           CategoryOf(offer.itemId) != Cat::Deck;
  return total && hasDiscount ? MarketPriceMath::TryDiscount(*total, 0.1f) : total;
}

// Sold out comes before the rotation, and both come before the price, so such an offer shows no
// figure even if its price is invalid.
std::string MarketWindowV2::PriceText(const MarketItemDefinition& offer, int32_t amount) {
  if (offer.outOfStock) return "<color=#FF7A6B>" + HudUi::L("Tükendi", "Out of Stock") + "</color>";
  if (!VipRotation::IsAvailable(offer, Clock::Current().UtcNow()))
    return "<color=#9FB4D6>" + HudUi::L("Yakında", "Coming Soon") + "</color>";
  const auto price = TotalPrice(offer, amount);
  if (!price) return HudUi::L("Geçersiz fiyat", "Invalid price");
  return Format("<color={0}>{1}</color> {2}", ColourOf(offer.currencyType), SlotIcon::Grouped(*price),
                Currency(offer.currencyType));
}

// ---- Structure

void MarketWindowV2::BuildContent(UiRect& body) {
  for (int i = 0; i < 3; ++i) {
    UiButton& tab =
        UiKit::Btn("Source", body, HudUi::L(kSources[i][0], kSources[i][1]), UiKit::Variant::Normal,
                   {*this, [this, i] { SetSource(static_cast<Source>(i)); }});
    // A step of 138 leaves a gap of 6 between tabs 132 wide.
    Box(tab.rect(), static_cast<float>(i) * 138, 0, 132, 36);
    tabs_.push_back(tab);
  }
  UiTextField& search = UiTextField::Add(body, "Search");
  UiKit::StyleInput(&search);
  search.rect().Put({1, 1}, {1, 1}, {0, 0}, {280, 36});
  search.placeholder->text = HudUi::L("Ürün ara...", "Search items...");
  // Filters while one types; an edit rebuilds the grid at once.
  search.onChange.Subscribe(*this, [this](const std::string&) { Rebuild(); });
  search_ = search;

  UiRect& column = Panel("Categories", body).rect();
  Box(column, 0, 44, 196, -44);
  for (int i = 0; i < kCats; ++i) {
    UiButton& button =
        UiKit::Btn("Cat", column, HudUi::L(kCatNames[i][0], kCatNames[i][1]), UiKit::Variant::Normal,
                   {*this, [this, i] { SetCat(static_cast<Cat>(i)); }}, 14);
    cats_.push_back(button);
  }
  UiImage& well = Panel("Grid", body);
  // Starts 8 to the right of the categories (196 + 8) and ends 8 before the detail pane, which is
  // 254 wide (254 + 8 = 262).
  Box(well.rect(), 204, 44, -262, -44);
  UiScroll& scroll = UiKit::Scroll("Cards", well.rect());
  scroll.rect().Stretch(8, 8, 6, 8);
  auto& cells = scroll.content->object().Add<UiGrid>();
  cells.cell = {168, 208};
  cells.spacing = {8, 8};
  cells.columns = 3;
  // The content grows with its rows, which gives the scroll view its length.
  scroll.content->object().Add<UiFitContent>().height = true;
  grid_ = scroll.content;
  UiLabel& empty =
      UiKit::Txt("Empty", well.rect(), HudUi::L("Bu kategoride ürün yok.", "No items in this category."), 15,
                 UiKit::Sub, kCentred);
  empty.rect().Stretch();
  empty_ = empty;
  UiRect& pane = Panel("Detail", body).rect();
  pane.anchorMin = {1, 0};
  pane.anchorMax = {1, 1};
  pane.SetOffsets({-254, 44}, {0, -44});
  // Sets the icon, labels and button that ShowDetail writes to without a check, so it has to run
  // before the first Rebuild.
  BuildDetail(pane);
  UiLabel& wallet = UiKit::Txt("Wallet", body, "", 15, UiKit::Text);
  wallet.rect().Put({0, 0}, {0, 0}, {8, 4}, {760, 30});
  wallet_ = wallet;
}

void MarketWindowV2::BuildDetail(UiRect& pane) {
  UiImage& icon = UiKit::Img("Icon", pane);
  icon.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -14}, {120, 120});
  icon_ = icon;
  const auto text = [&](const char* name, float size, Color color, float down, float height) {
    UiLabel& label = UiKit::Txt(name, pane, "", size, color, {TextSide::Center, TextHeight::Top});
    label.style.wraps = true;
    label.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -down}, {230, height});
    return Ref<UiLabel>(label);
  };
  name_ = text("Name", 17, UiKit::Title, 144, 46);
  description_ = text("Description", 13.5f, UiKit::Text, 194, 120);
  price_ = text("Price", 17, UiKit::Text, 322, 26);
  amountText_ = text("Amount", 18, UiKit::Text, 360, 26);
  const auto step = [&](const char* name, const char* sign, float x, int by) {
    // Reads amount_ when pressed, not when built. SetAmount does the clamping: -10 at an amount of
    // 5 asks for -5 and gives 1.
    UiKit::Btn(name, pane, sign, UiKit::Variant::Normal, {*this, [this, by] { SetAmount(amount_ + by); }}, 18)
        .rect()
        .Put({0.5f, 1}, {0.5f, 1}, {x, -354}, {44, 34});
  };
  step("Fewer10", "-10", -98, -10);
  step("Fewer", "-", -50, -1);
  step("More", "+", 50, 1);
  step("More10", "+10", 98, 10);
  UiButton& buy = UiKit::Btn("Buy", pane, HudUi::L("Satın Al", "Buy"), UiKit::Variant::Success,
                             {*this, [this] { Buy(); }}, 18);
  buy.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 14}, {220, 48});
  buy_ = buy;
}

// ---- What it shows

void MarketWindowV2::SetSource(Source source) {
  source_ = source;
  // The id belongs to the market just left. Cleared, it lets Rebuild choose the first card of the
  // new one.
  selected_.clear();
  for (size_t i = 0; i < tabs_.size(); ++i)
    UiKit::StyleButton(tabs_[i].Get(),
                       i == static_cast<size_t>(source) ? UiKit::Variant::Primary : UiKit::Variant::Normal);
  // Comes last because it rebuilds from the source_ and selected_ set above.
  SetCat(Cat::All);
}

void MarketWindowV2::SetCat(Cat cat) {
  cat_ = cat;
  Rebuild();
}

void MarketWindowV2::Rebuild() {
  // Drops a pending rebuild, since this one already shows the newest state.
  rebuildAt_ = 0;
  Clear(*grid_);
  const std::string wanted = ToLower(Trim(search_->text()));
  std::array<int, kCats> counts{};
  const MarketItemDefinition* first = nullptr;
  bool isSelectedThere = false;
  for (const MarketItemDefinition* offer : Items(source_)) {
    // Both the name in the content and the localized one are searched. An empty search is found in
    // any name, so it filters nothing.
    if (ToLower(offer->displayName).find(wanted) == std::string::npos &&
        ToLower(NameOf(*offer)).find(wanted) == std::string::npos)
      continue;
    const Cat cat = CategoryOf(offer->itemId);
    // Counted before the category filter, so that the other categories keep their buttons. If a
    // search finds two cannons and a sail while Sails is chosen, All has 3, Cannons 2 and Sails 1,
    // and one card is made.
    ++counts[0];
    ++counts[static_cast<size_t>(cat)];
    if (cat_ != Cat::All && cat_ != cat) continue;
    AddCard(*offer);
    if (!first) first = offer;
    isSelectedThere |= offer->itemId == selected_;
  }
  float down = 8;
  for (size_t i = 0; i < cats_.size(); ++i) {
    // A category without matches loses its button, even the chosen one; the grid then shows the
    // empty label. All always stays, as the way back.
    const bool isSeen = i == 0 || counts[i] > 0;
    cats_[i]->object().SetActive(isSeen);
    if (!isSeen) continue;
    Box(cats_[i]->rect(), 6, down, -6, 34);
    UiKit::StyleButton(cats_[i].Get(),
                       i == static_cast<size_t>(cat_) ? UiKit::Variant::Primary : UiKit::Variant::Normal);
    // Moves on by 34 plus a gap of 4, and only for buttons that are seen, so hidden ones leave no
    // hole.
    down += 38;
  }
  empty_->object().SetActive(!first);
  // Keeps the selection if its card is still there, else takes the first card, or none.
  if (!isSelectedThere) selected_ = first ? first->itemId : std::string();
  // Also fills the detail pane and marks the chosen card, so it must follow the making of the
  // cards. The amount goes back to 1 with every rebuild.
  SetAmount(1);
}

void MarketWindowV2::AddCard(const MarketItemDefinition& offer) {
  // ShowDetail finds the chosen card by this name, so both must build it alike. The callback
  // refers to the catalogue's entry itself, which has to live as long as the card.
  UiButton& card =
      HudUi::Btn("Card_" + offer.itemId, *grid_, "Kit/card", {}, {*this, [this, &offer] { Select(offer); }});
  UiImage& icon = UiKit::Img("Icon", card.rect());
  icon.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -12}, {104, 104});
  icon.keepsAspect = true;
  icon.sprite = Sprites::Load(offer.icon);
  UiLabel& name = UiKit::Txt("Name", card.rect(), NameOf(offer), 14, UiKit::Text, kCentred);
  if (offer.amountPerPurchase > 1) name.text += Format(" ×{0}", offer.amountPerPurchase);
  name.style.wraps = true;
  name.style.minSize = 10;
  name.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -120}, {156, 42});
  UiLabel& price = UiKit::Txt("Price", card.rect(), PriceText(offer, 1), 14, {1, 1, 1, 1}, kCentred);
  price.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 10}, {156, 26});
}

const MarketItemDefinition* MarketWindowV2::Selected() const {
  // Null when nothing is selected or this market no longer has the id; callers must expect that.
  return MarketOf(source_).Find(selected_);
}

void MarketWindowV2::Select(const MarketItemDefinition& offer) {
  selected_ = offer.itemId;
  SetAmount(1);
}

// The one place where amount_ is set after a press, so the limit holds for the price shown and for
// the purchase. Without an offer the most is 1. The inner max keeps the upper bound from falling
// below the lower one, which clamp does not allow.
void MarketWindowV2::SetAmount(int32_t amount) {
  const MarketItemDefinition* offer = Selected();
  const int32_t most = offer ? MarketPurchaseRules::MaximumQuantity(*offer, Content().starterPacks) : 1;
  amount_ = std::clamp(amount, 1, std::max(1, most));
  ShowDetail();
}

// Without an offer it empties the texts, hides the icon and locks the buy button. Sold-out and
// rotated-out offers can still be looked at, but the button stays locked.
void MarketWindowV2::ShowDetail() {
  const MarketItemDefinition* offer = Selected();
  icon_->SetEnabled(offer != nullptr);
  buy_->isInteractable = offer && VipRotation::IsBuyable(*offer, Clock::Current().UtcNow());
  name_->text = offer ? NameOf(*offer) : std::string();
  description_->text = offer ? HudUi::L(offer->description, offer->descriptionEnglish) : std::string();
  price_->text = offer ? PriceText(*offer, amount_) : std::string();
  amountText_->text = std::to_string(amount_);
  if (offer) IconAutoFit::ApplyNormalized(icon_.Get(), Sprites::Load(offer->icon));
  // Goes through all cards, so that the one chosen before gets its plain colour back.
  for (const auto& child : grid_->object().children()) {
    if (auto* card = child->Get<UiImage>())
      card->color =
          offer && child->name() == "Card_" + offer->itemId ? Color{1.25f, 1.15f, 0.85f, 1} : Color{};
  }
}

void MarketWindowV2::Buy() {
  const MarketItemDefinition* offer = Selected();
  auto* buyer = OfOwnShip<PlayerMarketBuyerOnline>();
  if (!offer || !buyer) return;
  // Sends the unit price and currency that the window knows along with the id and amount, so the
  // server learns on what terms the captain agreed.
  buyer->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(offer->itemId, amount_, source_, offer->price,
                                                              offer->currencyType);
  // Repaints a little later instead of at once, to give the answer time to arrive; by then the
  // next deck may have taken the place of the one bought.
  rebuildAt_ = Clock::Current().UnscaledTime() + kSecondsToAnswer;
}

void MarketWindowV2::Tick() {
  // 0 means that nothing is pending. The clock is the unscaled one, as where the time is set; the
  // two must match.
  if (rebuildAt_ > 0 && Clock::Current().UnscaledTime() >= rebuildAt_) Rebuild();
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  if (!wallet) return;
  std::string text = Format(
      "<color=#FFD27A>{0}</color> {1}     <color=#CFE6FF>{2}</color> {3}     <color=#FFE08A>{4}</color> Coin",
      SlotIcon::Grouped(wallet->gold), Currency(MarketCurrencyType::Gold), SlotIcon::Grouped(wallet->pearl),
      Currency(MarketCurrencyType::Pearl), SlotIcon::Grouped(wallet->coin));
  // Assigned only when the figures differ, so the label isn't touched each frame. Without a wallet
  // the last text stays.
  if (wallet_->text != text) wallet_->text = std::move(text);
}
