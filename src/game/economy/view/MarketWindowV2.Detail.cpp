// The chosen offer: what it costs the captain, how much of it, and the purchase.
#include <algorithm>
#include <limits>

#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/KitLayer.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Clock.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/hud/ShipPreview.h"
#include "game/store/CoinTopUpClient.h"

namespace {

constexpr double kSecondsToAnswer = 0.35;  // after a purchase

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

std::string NotEnough(MarketCurrencyType type) {
  switch (type) {
    case MarketCurrencyType::Gold:
      return HudUi::L("Yetersiz Altın", "Not enough Gold");
    case MarketCurrencyType::Pearl:
      return HudUi::L("Yetersiz İnci", "Not enough Pearls");
    case MarketCurrencyType::Coin:
      break;
  }
  return HudUi::L("Yetersiz Coin", "Not enough Coin");
}

std::string_view ColourOf(MarketCurrencyType type) {
  return type == MarketCurrencyType::Gold    ? "#FFD27A"
         : type == MarketCurrencyType::Pearl ? "#CFE6FF"
                                             : "#FFE08A";
}

int64_t Purse(MarketCurrencyType type) {
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  if (!wallet) return std::numeric_limits<int64_t>::max();
  return type == MarketCurrencyType::Gold    ? wallet->gold
         : type == MarketCurrencyType::Pearl ? wallet->pearl
                                             : wallet->coin;
}

}  // namespace

// ---- Prices

std::optional<int64_t> MarketWindowV2::TotalPrice(const MarketItemDefinition& offer, int32_t amount) const {
  const auto* buyer = OfOwnShip<PlayerMarketBuyerOnline>();
  return buyer ? buyer->PriceOf(offer, amount, source_) : MarketPriceMath::TryTotal(offer.price, amount);
}

std::string MarketWindowV2::PriceText(const MarketItemDefinition& offer, int32_t amount, bool hasRoom) const {
  if (offer.outOfStock) return "<color=#FF7A6B>" + HudUi::L("Tükendi", "Out of Stock") + "</color>";
  if (!VipRotation::IsAvailable(offer, Clock::Current().UtcNow()))
    return "<color=#9FB4D6>" + HudUi::L("Yakında", "Coming Soon") + "</color>";
  const auto price = TotalPrice(offer, amount), full = MarketPriceMath::TryTotal(offer.price, amount);
  if (!price) return HudUi::L("Geçersiz fiyat", "Invalid price");
  const std::string before =
      hasRoom && *price < *full ? "<size=70%><s>" + Grouped(*full) + "</s></size>  " : "";
  const bool isTooDear = hasRoom && *price > Purse(offer.currencyType);
  return before + Format("<color={0}>{1}</color> {2}", isTooDear ? "#FF7A6B" : ColourOf(offer.currencyType),
                         Grouped(*price), Currency(offer.currencyType));
}

std::string MarketWindowV2::RotationNote(const MarketItemDefinition& offer) {
  if (!VipRotation::Rotates(offer) || offer.outOfStock) return {};
  const UtcTime now = Clock::Current().UtcNow();
  return VipRotation::IsAvailable(offer, now)
             ? "<color=#FFE08A>" + HudUi::L("Bu hafta satışta · ", "On sale this week · ") +
                   VipRotation::Format(VipRotation::TimeLeftThisWeek(now)) + HudUi::L(" kaldı", " left") +
                   "</color>"
             : "<color=#9FB4D6>" + HudUi::L("Satışa çıkmasına: ", "Back on sale in: ") +
                   VipRotation::Format(VipRotation::TimeUntilAvailable(offer, now)) + "</color>";
}

// ---- Structure. Places count from the pane's lower edge

void MarketWindowV2::BuildDetail(UiRect& pane) {
  UiRect& well = UiKit::Img("IconWell", pane, "well").rect();
  well.Put({0.5f, 1}, {0.5f, 1}, {0, -12}, {150, 150});
  UiImage& icon = UiKit::Img("Icon", well);
  icon.rect().Stretch(8, 8, 8, 8);
  icon.keepsAspect = true;
  icon_ = icon;
  const auto text = [&](const char* name, float size, Color color, TextAlign align) {
    UiLabel& label = UiKit::Txt(name, pane, "", size, color, align);
    label.style.wraps = true;
    label.style.minSize = 9.5f;
    return Ref<UiLabel>(label);
  };
  name_ = text("Name", 17, UiKit::Title, {TextSide::Center, TextHeight::Middle});
  name_->style.bold = true;
  Box(name_->rect(), 10, 166, -10, 44);
  description_ = text("Description", 14, UiKit::Sub, {TextSide::Left, TextHeight::Top});
  description_->rect().Stretch(14, 196, 14, 216);
  price_ = text("Price", 18, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  price_->rect().Put({0.5f, 0}, {0.5f, 0}, {0, 114}, {234, 30});
  UiButton& inspect = UiKit::Btn("Inspect", pane, HudUi::L("3D İncele", "Inspect in 3D"),
                                 UiKit::Variant::Primary, {*this, [this] { Inspect(); }});
  inspect.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 150}, {226, 36});
  inspect_ = inspect;
  BuildAmount(pane);
  UiButton& buy = UiKit::Btn("Buy", pane, HudUi::L("Satın Al", "Buy"), UiKit::Variant::Success,
                             {*this, [this] { AskBuy(); }}, 18);
  buy.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 14}, {226, 48});
  buy_ = buy;
  RestsUntilAnswered::AddTo(buy.rect());
}

void MarketWindowV2::BuildAmount(UiRect& pane) {
  constexpr float kUp = 72, kHeight = 36;
  const auto place = [](UiRect& rect, float x, float width) {
    rect.Put({0, 0}, {0, 0}, {x, kUp}, {width, kHeight});
  };
  const auto step = [&](const char* name, const char* sign, float x, float width, int by) {
    UiButton& button = UiKit::Btn(name, pane, sign, UiKit::Variant::Normal,
                                  {*this, [this, by] { SetAmount(amount_ + by); }}, 15);
    place(button.rect(), x, width);
    (by < 0 ? fewer_ : more_).push_back(button);
  };
  fewer_.clear();
  more_.clear();
  step("Fewer", "−", 14, 36, -1);
  UiRect& box = UiKit::Img("Amount", pane, "input").rect();
  place(box, 54, 52);
  UiLabel& amount = UiKit::Txt("Value", box, "1", 17, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  amount.rect().Stretch();
  amountText_ = amount;
  step("More", "+", 110, 36, 1);
  step("More10", "+10", 150, 42, 10);
  step("More100", "+100", 196, 46, 100);
}

// ---- What it shows

void MarketWindowV2::Select(const std::string& itemId) {
  selected_ = itemId;
  for (const auto& [id, card] : cards_) UiKit::Set(card.Get(), id == itemId ? "tab_on" : "card");
  SetAmount(1);
}

void MarketWindowV2::SetAmount(int32_t amount) {
  const MarketItemDefinition* offer = Selected();
  const int32_t most = offer ? MarketPurchaseRules::MaximumQuantity(*offer, Content().starterPacks) : 1;
  amount_ = std::clamp(amount, 1, std::max(1, most));
  for (const auto& button : fewer_) button->isInteractable = amount_ > 1;
  for (const auto& button : more_) button->isInteractable = amount_ < most;
  ShowDetail();
}

void MarketWindowV2::ShowDetail() {
  const MarketItemDefinition* offer = Selected();
  icon_->SetEnabled(offer != nullptr);
  if (offer) icon_->sprite = IconAutoFit::GetTrimmedSprite(Sprites::Load(offer->icon));
  name_->text = offer ? MarketItemTexts::NameWithAmount(*offer) : HudUi::L("Ürün seç", "Select an item");
  description_->text = offer ? MarketItemTexts::Description(*offer) : std::string();
  if (const std::string facts = offer ? MarketItemTexts::Facts(offer->itemId) : std::string(); !facts.empty())
    description_->text += "\n\n<color=#E8EEF8>" + facts + "</color>";
  if (const std::string warning = offer ? MarketItemTexts::Warning(offer->itemId) : std::string();
      !warning.empty())
    description_->text += "\n\n" + warning;
  if (const std::string note = offer ? RotationNote(*offer) : std::string(); !note.empty())
    description_->text += "\n\n" + note;
  amountText_->text = std::to_string(amount_);
  const bool isShip = offer && MarketItemTexts::SkinOf(*offer);
  inspect_->object().SetActive(isShip);
  description_->rect().SetOffsets({14, isShip ? 194.0f : 150.0f}, {-14, -216});
  ShowBuyButton();
}

int64_t MarketWindowV2::MissingMoney(const MarketItemDefinition& offer) const {
  return std::max<int64_t>(0, TotalPrice(offer, amount_).value_or(0) - Purse(offer.currencyType));
}

void MarketWindowV2::ShowBuyButton() {
  const MarketItemDefinition* offer = Selected();
  price_->text =
      offer ? PriceText(*offer, amount_, true) : std::string();  // red while the purse is too small
  const bool isOnSale =
      offer && VipRotation::IsBuyable(*offer, Clock::Current().UtcNow()) && IsNextDeck(offer->itemId);
  const int64_t missing = isOnSale ? MissingMoney(*offer) : 0;
  const bool isSold =
      missing == 0 || (offer->currencyType == MarketCurrencyType::Coin && CoinTopUpClient::IsEnabled());
  buy_->isInteractable = isOnSale && isSold;
  UiKit::Set(buy_->object().Get<UiImage>(), UiKit::SpriteFor(missing == 0 ? UiKit::Variant::Success
                                                             : isSold     ? UiKit::Variant::Coin
                                                                          : UiKit::Variant::Normal));
  auto& label = *buy_->object().GetBelow<UiLabel>(Object::Which::All);
  label.color = missing == 0 ? UiKit::Text : isSold ? UiKit::Ink : UiKit::Sub;
  label.text = missing == 0 ? HudUi::L("Satın Al", "Buy")
               : isSold ? Format(HudUi::L("Coin Al ({0} eksik)", "Get Coin ({0} short)"), Grouped(missing))
                        : NotEnough(offer->currencyType);
}

void MarketWindowV2::Inspect() {
  const MarketItemDefinition* offer = Selected();
  const ShipSkinDefinition* skin = offer ? MarketItemTexts::SkinOf(*offer) : nullptr;
  if (!skin) return;
  KitLayer& layer = KitLayer::Over(*window(), MarketItemTexts::Name(*offer), {860, 560});
  UiRect& stage = Panel("Stage", *layer.body).rect();
  std::string bonuses;
  for (const std::string& bonus : MarketItemTexts::SkinBonuses(*skin))
    bonuses += "<color=#FFD27A>" + bonus + "</color>\n";
  if (skin->skinCategory == ShipSkinCategory::Special && skin->bonusHp > 0)
    bonuses += (bonuses.empty() ? "" : "\n") +
               MarketItemTexts::SkinHpTable(skin->bonusHp, MarketItemTexts::HpOfEliteDesigns(),
                                            MarketItemTexts::EliteLevel());
  stage.Stretch(0, 66, bonuses.empty() ? 0 : 250, 0);
  if (!bonuses.empty()) {
    UiLabel& table =
        Label("Table", *layer.body, std::move(bonuses), 15, UiKit::Text, {TextSide::Left, TextHeight::Top});
    table.style.minSize = 11;
    Box(table.rect(), 592, 4, 0, -66);
  }
  ShipPreview& ship = ShipPreview::AddTo(stage, skin->model3D);
  ship.staysAsTurned = true;
  if (skin->glowIntensity > 1) ship.SetGlow({skin->glowColor, skin->glowIntensity, skin->glowAccent});
  Label("Hint", stage, ShipPreview::Hint(), 14, UiKit::Sub, {TextSide::Center, TextHeight::Middle})
      .rect()
      .Put({0.5f, 0}, {0.5f, 0}, {0, 8}, {560, 24});
  Label("Price", *layer.body, PriceText(*offer, 1, true), 19, UiKit::Text)
      .rect()
      .Put({0, 0}, {0, 0}, {6, 4}, {420, 48});
  UiButton& buy = UiKit::Btn("InspectBuy", *layer.body, HudUi::L("Satın Al", "Buy"), UiKit::Variant::Success,
                             {*this,
                              [this, &layer] {
                                layer.Close();
                                AskBuy();
                              }},
                             18);
  buy.rect().Put({1, 0}, {1, 0}, {0, 4}, {220, 48});
  buy.isInteractable = buy_->isInteractable;
  if (!buy_->AcceptsInput()) RestsUntilAnswered::AddTo(buy.rect()).Begin();  // as long as that one
}

// ---- The purchase

void MarketWindowV2::AskBuy() {
  const MarketItemDefinition* offer = Selected();
  auto* buyer = OfOwnShip<PlayerMarketBuyerOnline>();
  if (!offer || !buyer || !buy_->AcceptsInput()) return;
  if (MissingMoney(*offer) > 0) return ShowCoinPackages();
  std::string question = Format(HudUi::L("<b>{0}</b> ürününden <b>{1}</b> adet satın almak istiyor musun?",
                                         "Buy <b>{1}</b> × <b>{0}</b>?"),
                                MarketItemTexts::NameWithAmount(*offer), amount_) +
                         "\n" + HudUi::L("Toplam: ", "Total: ") + PriceText(*offer, amount_, true);
  if (const std::string warning = MarketItemTexts::Warning(offer->itemId); !warning.empty())
    question += "\n<size=85%>" + warning + "</size>";
  KitLayer::Ask(*window(), HudUi::L("Satın alma onayı", "Confirm purchase"), std::move(question),
                HudUi::L("Satın Al", "Buy"), UiKit::Variant::Success,
                {*this, [this, itemId = offer->itemId, amount = amount_,
                         seen = buyer->TermsOf(*offer, amount_, source_)] {
                   auto* asked = OfOwnShip<PlayerMarketBuyerOnline>();
                   if (!asked) return;
                   asked->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(itemId, amount, source_, seen);
                   buy_->object().Get<RestsUntilAnswered>()->Begin();
                   rebuildAt_ = Clock::Current().UnscaledTime() + kSecondsToAnswer;
                 }});
}
