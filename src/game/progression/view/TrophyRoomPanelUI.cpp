#include "game/progression/view/TrophyRoomPanelUI.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/DailyMissionDefinition.h"
#include "common/content/Databases.h"
#include "common/content/TrophyDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/saving/SavedText.h"
#include "common/windows/HudElements.h"
#include "common/windows/MobileControls.h"
#include "common/windows/NewsDot.h"
#include "common/windows/ProgressBar.h"
#include "common/windows/RestsUntilAnswered.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/DailyMissionText.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyText.h"
#include "game/progression/view/NextGoal.h"
#include "game/progression/view/RewardCard.h"
#include "game/server/ServerRestartManager.h"

namespace {

// A button whose text follows the language.
UiButton& KeyButton(std::string name, UiRect& parent, std::string_view key, std::string_view turkish,
                    UiKit::Variant variant, OwnedCall onClick) {
  UiButton& button = UiKit::Btn(std::move(name), parent, L(key, turkish), variant, std::move(onClick));
  LocalizedText::Track(*button.object().GetBelow<UiLabel>(Object::Which::All), std::string(key),
                       std::string(turkish));
  return button;
}

bool HasMissionRewards() {
  const auto* missions = OfOwnShip<PlayerDailyMissionsOnline>();
  return missions && missions->ClaimableCount() > 0;
}

// What each level does.
std::string LevelsOf(const TrophyDefinition& trophy, int32_t owned) {
  std::string text;
  for (int32_t each = 1; each <= trophy.MaxLevel(); ++each) {
    const std::string line = Format("{0} {1}: {2}", L("TROPHY_LEVEL_BREAKDOWN_LEVEL_WORD", "Seviye"), each,
                                    TrophyText::Effect(trophy, each - 1));
    text += (text.empty() ? "" : "\n") + (each <= owned ? "<color=#9BE08C>" + line + "</color>" : line);
  }
  return text;
}

// What the captain lacks is red.
std::string PriceOf(const TrophySlotCost& cost, std::string_view separator) {
  const auto* wallet = OfOwnShip<PlayerWalletOnline>();
  std::string price;
  const auto add = [&](int64_t amount, const std::string& currency, int64_t held) {
    if (amount < 1) return;
    const std::string text = Grouped(amount) + " " + currency;
    price += std::string(price.empty() ? "" : separator) +
             (held < amount ? "<color=#FF7A6B>" + text + "</color>" : text);
  };
  if (!wallet) return price;
  add(cost.goldCost, HudUi::L("Altın", "Gold"), wallet->gold);
  add(cost.pearlCost, HudUi::L("İnci", "Pearl"), wallet->pearl);
  add(cost.coinCost, "Coin", wallet->coin);
  return price;
}

// "Crimson Cutlass  1/5 · Warlord"
std::string NameWithShelf(const TrophyDefinition& trophy, int32_t level) {
  const TrophyShelfDefinition* shelf = TrophyDatabase::GetShelf(trophy.shelfId);
  return Format("{0}  {1}/{2}", TrophyText::Name(trophy), level, trophy.MaxLevel()) +
         (shelf ? "  <color=#9FB4D6>· " + TrophyText::ShelfName(*shelf) + "</color>" : "");
}

// On a trophy that is won.
class TrophyDragSource : public Component, public HandlesDrag {
 public:
  std::string trophyId;
  SpritePtr icon;

  void OnDragBegin(const PointerEvent& event) override {
    UiCanvas* canvas = object().GetUpwards<UiCanvas>();
    if (!canvas) return;
    UiImage& ghost = HudUi::Img("TrophyDragGhost", canvas->rect(), "", {1, 1, 1, 0.85f});
    ghost.sprite = icon;
    ghost.keepsAspect = true;
    ghost.rect().sizeDelta = {64, 64};
    ghost.rect().SetWorldPosition(event.position);
    ghost_ = ghost;
  }
  void OnDrag(const PointerEvent& event) override {
    if (ghost_) ghost_->rect().SetWorldPosition(event.position);
  }
  void OnDragEnd(const PointerEvent&) override { OnDisable(); }
  void OnDisable() override {
    if (ghost_) ghost_->object().Destroy();
  }

 private:
  Ref<UiImage> ghost_;
};

class TrophyShelfSlotUI : public Component,
                          public HandlesClick,
                          public HandlesOtherClick,
                          public HandlesDrop {
 public:
  std::string shelfId;
  int32_t slotIndex = 0;
  std::function<void()> onClick;  // for a slot that holds a trophy

  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == 0 && onClick) onClick();
  }
  void OnOtherClick() override {
    auto* own = OfOwnShip<PlayerTrophyOnline>();
    if (own && onClick) own->ToServer<&PlayerTrophyOnline::CmdRemoveTrophyFromSlot>(shelfId, slotIndex);
  }
  void OnDrop(const PointerEvent& event) override {
    auto* own = OfOwnShip<PlayerTrophyOnline>();
    const auto* source = event.dragged ? event.dragged->Get<TrophyDragSource>() : nullptr;
    if (own && source)
      own->ToServer<&PlayerTrophyOnline::CmdAssignTrophyToSlot>(shelfId, slotIndex, source->trophyId);
  }
};

}  // namespace

TrophyRoomPanelUI& TrophyRoomPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("TrophyRoom").Add<TrophyRoomPanelUI>();
  TopBarDrawers::Offer("TrophyButton", {window, [&window] { window.Toggle(); }}, HasMissionRewards);
  return window;
}

void TrophyRoomPanelUI::BuildContent(UiRect& body) {
  const auto tab = [&](std::string_view key, std::string_view turkish, float x,
                       bool isMissions) -> UiButton& {
    UiButton& button = KeyButton("Tab", body, key, turkish, UiKit::Variant::Normal,
                                 {*this, [this, isMissions] { ShowPage(isMissions); }});
    Box(button.rect(), x, 0, 240, 38);
    return button;
  };
  trophyTab_ = tab("DAILY_MISSIONS_TROPHIES_TAB", "Kupalar", 0, false);
  missionTab_ = tab("DAILY_MISSIONS_TAB", "Günlük Görevler", 248, true);
  missionTab_->object().SetActive(ContentOf<DailyMissionDefinition>().enabled);
  NewsDot::AddTo(missionTab_->rect(),
                 [this] { return !missions_->object().IsActive() && HasMissionRewards(); });
  const auto page = [&](std::string name) -> UiRect& {
    return UiRect::Add(body, std::move(name)).Stretch(0, 0, 0, 46);
  };
  const auto list = [&](UiRect& parent, float x) -> UiRect& {
    UiImage& well = Panel("Well", parent);
    Box(well.rect(), x, 0, 0, 0);
    UiScroll& scroll = UiKit::Scroll("Rows", well.rect());
    scroll.rect().Stretch(6, 6, 6, 6);
    Vertical(*scroll.content, 6);
    return *scroll.content;
  };
  UiRect &trophies = page("Trophies"), &missions = page("Missions");
  trophies_ = trophies;
  missions_ = missions;
  UiRect& shelves = UiRect::Add(trophies, "Shelves");
  Box(shelves, 0, 0, 570, 0);
  shelves_ = shelves;
  UiLabel& hint =
      Label("Hint", trophies,
            MobileControls::Enabled() ? HudUi::L("Kupaları rafa sürükle · Basılı tutunca raftan alınır",
                                                 "Drag trophies onto a shelf · Hold to take them off")
                                      : HudUi::L("Kupaları rafa sürükle · Sağ tıklayınca raftan alınır",
                                                 "Drag trophies onto a shelf · Right-click takes them off"),
            14, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  hint.style.minSize = 10;
  hint.rect().Put({0, 0}, {0, 0}, {}, {570, 34});
  list_ = list(trophies, 578);
  missionList_ = list(missions, 0);
  UiLabel& outlook = Label("Outlook", body, "", 14, UiKit::Sub, {TextSide::Right, TextHeight::Middle});
  outlook.style.minSize = 10;
  Box(outlook.rect(), 500, 0, -8, 38);
  outlook_ = outlook;

  UiImage& offer = UiKit::Img("Offer", body, "win_bg", true);
  offer.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {}, {520, 330});
  offer_ = offer.rect();
  offer.object().Add<TakesEscape>().onEscape.Subscribe(*this, [this] { offer_->object().SetActive(false); });
  const auto text = [&](const char* name, float size, Color color, float y, float height) -> UiLabel& {
    UiLabel& label = Label(name, offer.rect(), "", size, color, {TextSide::Center, TextHeight::Middle});
    label.style.wraps = true;
    Box(label.rect(), 24, y, -24, height);
    return label;
  };
  offerTitle_ = text("Title", 17, UiKit::Title, 20, 30);
  offerText_ = text("Text", 14, UiKit::Text, 56, 136);
  UiImage& icon = UiKit::Img("Icon", offer.rect());
  icon.keepsAspect = true;
  Box(icon.rect(), 28, 80, 88, 88);
  offerIcon_ = icon;
  offerPrice_ = text("Price", 17, HudUi::Gold, 200, 30);
  const auto answer = [&](std::string_view key, std::string_view turkish, UiKit::Variant variant, float x,
                          bool buys) {
    UiButton& button =
        KeyButton("Answer", offer.rect(), key, turkish, variant, {*this, [this, buys] {
                                                                    offer_->object().SetActive(false);
                                                                    if (buys && buy_) buy_();
                                                                  }});
    button.rect().Put({x, 0}, {x, 0}, {x > 0 ? -24.0f : 24.0f, 24}, {200, 44});
    return Ref<UiButton>(button);
  };
  answer("TROPHY_BTN_CANCEL", "İptal", UiKit::Variant::Normal, 0, false);
  offerBuy_ = answer("TROPHY_BTN_BUY", "Satın Al", UiKit::Variant::Success, 1, true);
  const auto step = [&](std::string sign, float side, int32_t by) {
    UiButton& button = UiKit::Btn("Step", offer.rect(), std::move(sign), UiKit::Variant::Normal,
                                  {*this, [this, by] { OfferLevel(*offered_, offeredLevel_ + by); }}, 18);
    button.rect().Put({side, 1}, {side, 1}, {side > 0 ? -24.0f : 24.0f, -16}, {38, 38});
    return Ref<UiButton>(button);
  };
  fewerLevels_ = step("−", 0, -1);
  moreLevels_ = step("+", 1, 1);
  offer.object().SetActive(false);
  info_ = TrophyInfoPanelUI::AddTo(body.object().GetUpwards<UiCanvas>()->rect());
  ShowPage(false);
}

void TrophyRoomPanelUI::ShowPage(bool isMissions) {
  trophies_->object().SetActive(!isMissions);
  missions_->object().SetActive(isMissions);
  offer_->object().SetActive(false);
  UiKit::Choose(trophyTab_.Get(), !isMissions);
  UiKit::Choose(missionTab_.Get(), isMissions);
}

void TrophyRoomPanelUI::OnOpened() {
  shownRows_.clear();
  offer_->object().SetActive(false);
  if (HasMissionRewards()) ShowPage(true);  // a red dot has led here
}

void TrophyRoomPanelUI::Tick() {
  const auto* own = OfOwnShip<PlayerTrophyOnline>();
  const auto* missions = OfOwnShip<PlayerDailyMissionsOnline>();
  if (!own || !missions) return;
  ShowOutlook();
  if (offer_->object().IsActive()) ShowPrice(*own);
  // An offer was written in the language before.
  if (std::exchange(language_, HudUi::Lang()) != HudUi::Lang()) offer_->object().SetActive(false);
  std::string rows = std::to_string(static_cast<int>(language_)) + SavedText::OfPairs(own->slotLevels) +
                     SavedText::OfPairs(own->slotAssignments) + SavedText::OfPairs(own->trophyLevels) +
                     missions->dayKey.Get() + (missions->bonusClaimed ? "+" : "");
  for (const std::string& id : missions->missionIds) rows += id + ';';
  for (const std::string& id : missions->claimedIds) rows += id;
  std::string counts = SavedText::OfPairs(own->trophyProgress) + SavedText::OfPairs(missions->progress);
  if (const auto* wallet = OfOwnShip<PlayerWalletOnline>())
    counts += Format("{0};{1};{2}", wallet->gold.Get(), wallet->pearl.Get(), wallet->coin.Get());
  const bool hasNewRows = rows != shownRows_;
  if (!hasNewRows && counts == shownCounts_) return;
  if (hasNewRows) ShowRows(*own, *missions);
  for (const auto& show : showCounts_) show(*own, *missions);
  info_->Refresh();
  shownRows_ = std::move(rows);
  shownCounts_ = std::move(counts);
}

void TrophyRoomPanelUI::ShowRows(const PlayerTrophyOnline& own, const PlayerDailyMissionsOnline& missions) {
  showCounts_.clear();
  Clear(*shelves_);
  float y = 0;
  for (const TrophyShelfDefinition& shelf : ContentOf<Catalogue<TrophyShelfDefinition>>()) {
    AddShelf(own, shelf, y);
    y += 202;
  }
  Clear(*list_);
  for (const TrophyDefinition& trophy : ContentOf<Catalogue<TrophyDefinition>>()) AddTrophy(own, trophy);
  ShowMissions(missions);
}

// ---- Trophies

void TrophyRoomPanelUI::AddShelf(const PlayerTrophyOnline& own, const TrophyShelfDefinition& shelf, float y) {
  UiRect& board = Panel("Shelf", *shelves_).rect();
  Box(board, 0, y, 0, 196);
  Box(Label("Name", board, TrophyText::ShelfName(shelf), 15, UiKit::Title).rect(), 14, 6, -14, 24);
  for (int32_t slot = 0; slot < shelf.SlotCount(); ++slot) AddSlot(own, shelf, slot, board);
}

void TrophyRoomPanelUI::AddSlot(const PlayerTrophyOnline& own, const TrophyShelfDefinition& shelf,
                                int32_t slot, UiRect& board) {
  const int32_t level = own.GetSlotLevel(shelf.shelfId, slot);
  const TrophyDefinition* trophy = TrophyDatabase::GetTrophy(own.GetTrophyInSlot(shelf.shelfId, slot));
  UiImage& card = UiKit::Img("Slot", board, trophy ? "tab_on" : "card", true);
  Box(card.rect(), 12 + static_cast<float>(slot) * 184, 34, 176, 152);
  auto& place = card.object().Add<TrophyShelfSlotUI>();
  place.shelfId = shelf.shelfId;
  place.slotIndex = slot;
  UiLabel& number =
      Label("Level", card.rect(), Format("{0}/{1}", level, shelf.MaxSlotLevel()), 14, UiKit::Sub);
  Box(number.rect(), 10, 6, 50, 20);
  if (trophy) {
    UiImage& icon = UiKit::Img("Icon", card.rect());
    icon.sprite = Sprites::Load(trophy->icon);
    icon.keepsAspect = true;
    icon.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -10}, {88, 88});
    place.onClick = [this, trophy] { OfferLevel(*trophy); };
    card.object().Add<TrophyHoverInfoUI>().SetTrophy(*trophy, *info_);
  }
  const TrophySlotCost* cost = shelf.GetNextLevelCost(slot, level);
  UiLabel* price = nullptr;
  if (!trophy) {
    const auto line = [&](const char* name, std::string text, Color color, float y) -> UiLabel& {
      UiLabel& label =
          Label(name, card.rect(), std::move(text), 13, color, {TextSide::Center, TextHeight::Middle});
      label.style.wraps = true;
      label.style.minSize = 9;
      Box(label.rect(), 8, y, -8, 38);
      return label;
    };
    line("Use",
         level < 1 ? HudUi::L("Henüz satın alınmadı", "Not bought yet")
                   : HudUi::L("Bir kupayı buraya sürükle", "Drag a trophy here"),
         level < 1 ? UiKit::Sub : UiKit::Text, 24);
    if (level < 1) {
      card.color = {0.55f, 0.6f, 0.7f, 1};
      UiImage& lock = HudUi::Img("Lock", card.rect(), "Icons/icon_lock", {});
      lock.keepsAspect = true;
      lock.rect().Put({1, 1}, {1, 1}, {-8, -6}, {20, 20});
    }
    if (cost) price = &line("Price", "", HudUi::Gold, 64);
  }
  if (level >= shelf.MaxSlotLevel()) return;
  UiButton& raise = UiKit::Btn(
      "Raise", card.rect(), level < 1 ? L("TROPHY_BTN_BUY", "Satın Al") : L("TROPHY_BTN_UPGRADE", "Yükselt"),
      UiKit::Variant::Normal, {*this, [this, &shelf, slot] { OfferSlot(shelf, slot); }}, 14);
  raise.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 8}, {156, 36});
  // Under a trophy the price shows only when the captain asks for it.
  if (!price) return;
  showCounts_.push_back(
      [price, cost, &raise](const PlayerTrophyOnline& now, const PlayerDailyMissionsOnline&) {
        price->text = PriceOf(*cost, "\n");
        raise.isInteractable = now.CanPay(*cost);
      });
}

void TrophyRoomPanelUI::AddTrophy(const PlayerTrophyOnline& own, const TrophyDefinition& trophy) {
  const int32_t level = own.GetTrophyLevel(trophy.trophyId);
  const bool isWon = level > 0, canRise = isWon && level < trophy.MaxLevel();
  UiRect& row = Row(*list_, 70);
  if (auto* image = row.object().Get<UiImage>()) image->isPointerTarget = true;
  row.object().Add<TrophyHoverInfoUI>().SetTrophy(trophy, *info_);
  UiImage& icon = UiKit::Img("Icon", row);
  icon.sprite = Sprites::Load(trophy.icon);
  icon.keepsAspect = true;
  icon.color.a = isWon ? 1 : 0.35f;
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {10, 0}, {54, 54});
  if (isWon) {
    UiImage& check = UiKit::Img("Check", icon.rect(), "toggle_check");
    check.rect().Put({1, 0}, {1, 0}, {4, -4}, {22, 22});
    auto& source = row.object().Add<TrophyDragSource>();
    source.trophyId = trophy.trophyId;
    source.icon = icon.sprite;
  }
  const float right = canRise ? -136 : -12;
  UiLabel& name = Label("Name", row, NameWithShelf(trophy, level), 15, UiKit::Title);
  name.style.minSize = 10;
  Box(name.rect(), 74, 10, right, 24);
  UiLabel& effect = Label("Effect", row, isWon ? TrophyText::Effect(trophy, level - 1) : "", 13,
                          isWon ? ProgressBar::Done : UiKit::Sub);
  effect.style.minSize = 9;
  Box(effect.rect(), 74, 37, right, 22);
  if (!isWon) {
    showCounts_.push_back(
        [&trophy, &effect](const PlayerTrophyOnline& now, const PlayerDailyMissionsOnline&) {
          const auto percent = ToWhole(now.GetProgress(trophy) * 100);
          effect.text = FormatOrRaw(L("TROPHY_LOCKED_PROGRESS", "Kilitli · %{0}"), percent) + " · " +
                        TrophyText::Effect(trophy, 0);
        });
  }
  if (!canRise) return;
  UiButton& raise = UiKit::Btn("Raise", row, L("TROPHY_BTN_UPGRADE", "Yükselt"), UiKit::Variant::Normal,
                               {*this, [this, &trophy] { OfferLevel(trophy); }}, 14);
  raise.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {116, 38});
}

// ---- Prices

void TrophyRoomPanelUI::OfferSlot(const TrophyShelfDefinition& shelf, int32_t slot) {
  const auto* own = OfOwnShip<PlayerTrophyOnline>();
  const int32_t level = own ? own->GetSlotLevel(shelf.shelfId, slot) : 0;
  const TrophySlotCost* cost = shelf.GetNextLevelCost(slot, level);
  if (!own || !cost) return;
  Offer(TrophyText::ShelfName(shelf),
        FormatOrRaw(L("TROPHY_SLOT_NUMBER", "Yuva {0}"), slot + 1) + "\n" +
            (level < 1
                 ? L("TROPHY_SLOT_UNLOCK", "Raf yuvasını etkinleştir")
                 : FormatOrRaw(L("TROPHY_SLOT_UPGRADE", "Raf yuvası seviyesi {0} → {1}"), level, level + 1)),
        nullptr, *cost, [shelfId = shelf.shelfId, slot, level] {
          if (auto* trophies = OfOwnShip<PlayerTrophyOnline>())
            trophies->ToServer<&PlayerTrophyOnline::CmdUpgradeSlot>(shelfId, slot, level);
        });
}

void TrophyRoomPanelUI::OfferLevel(const TrophyDefinition& trophy, int32_t wanted) {
  const auto* own = OfOwnShip<PlayerTrophyOnline>();
  const int32_t level = own ? own->GetTrophyLevel(trophy.trophyId) : 0;
  if (level < 1 || level >= trophy.MaxLevel()) return;
  const int32_t most = own->MostLevelOf(trophy);
  if (level >= most)
    return RewardMessageUI::Notify(FormatOrRaw(
        L("TROPHY_UPGRADE_SLOT_FIRST", "Bu kupanın durduğu slot Seviye {0}. Önce slotu yükselt."), most));
  const int32_t target = std::clamp(wanted, level + 1, most);
  std::string details = LevelsOf(trophy, level);
  if (own->GetSlotLevelHoldingTrophy(trophy.trophyId) == 0)
    details += "\n<color=#F2DB99>" +
               Format(HudUi::L("Rafa koymak için Seviye {0} slot gerekir.",
                               "To place it you need a slot of level {0}."),
                      target) +
               "</color>";
  Offer(Format("{0}  {1} → {2}", TrophyText::Name(trophy), level, target), std::move(details),
        Sprites::Load(trophy.icon), {.pearlCost = trophy.PearlsFor(level, target)},
        [id = trophy.trophyId, target] {
          if (auto* trophies = OfOwnShip<PlayerTrophyOnline>())
            trophies->ToServer<&PlayerTrophyOnline::CmdUpgradeTrophy>(id, target);
        });
  offered_ = &trophy;
  offeredLevel_ = target;
  fewerLevels_->object().SetActive(target > level + 1);
  moreLevels_->object().SetActive(target < most);
}

void TrophyRoomPanelUI::Offer(std::string title, std::string text, SpritePtr icon, const TrophySlotCost& cost,
                              std::function<void()> buy) {
  offerTitle_->text = std::move(title);
  offerText_->text = std::move(text);
  Box(offerText_->rect(), icon ? 124 : 24, 56, -24, 136);
  offerIcon_->object().SetActive(icon != nullptr);
  offerIcon_->sprite = std::move(icon);
  offerCost_ = cost;
  if (const auto* own = OfOwnShip<PlayerTrophyOnline>()) ShowPrice(*own);
  buy_ = std::move(buy);
  fewerLevels_->object().SetActive(false);
  moreLevels_->object().SetActive(false);
  offer_->object().SetActive(true);
  info_->Hide();  // of what was clicked
}

void TrophyRoomPanelUI::ShowPrice(const PlayerTrophyOnline& own) {
  offerPrice_->text = PriceOf(offerCost_, "  ·  ");
  offerBuy_->isInteractable = own.CanPay(offerCost_);
}

// ---- Missions

void TrophyRoomPanelUI::ShowMissions(const PlayerDailyMissionsOnline& own) {
  Clear(*missionList_);
  const auto missions = own.Missions();
  UiLabel& heading = Heading(*missionList_, L("DAILY_MISSIONS_TODAY", "Bugünün Görevleri"));
  UiLabel& hint =
      Label("Hint", heading.rect(),
            L("DAILY_MISSIONS_HINT",
              "Görevleri tamamla, ödülünü al. Görevler her gün sunucu yeniden başladığında yenilenir."),
            14, UiKit::Sub, {TextSide::Right, TextHeight::Bottom});
  hint.style.minSize = 10;
  hint.rect().Stretch(240, 0, 0, 0);
  if (missions.empty())
    Label("Nothing", Block(*missionList_, 300), L("DAILY_MISSIONS_NONE", "Bugün görev yok."), 16, UiKit::Sub,
          kCentred)
        .rect()
        .Stretch();
  for (const auto* mission : missions) {
    AddMission({DailyMissionText::Title(*mission), mission->icon, mission->count, own.IsClaimed(mission->id),
                [id = mission->id](const PlayerDailyMissionsOnline& now) { return now.GetProgress(id); }},
               mission->rewards, [id = mission->id] {
                 if (auto* ship = OfOwnShip<PlayerDailyMissionsOnline>())
                   ship->ToServer<&PlayerDailyMissionsOnline::CmdClaim>(id);
               });
  }
  const auto& bonus = ContentOf<DailyMissionDefinition>().allCompleteBonus;
  if (missions.empty() || bonus.empty()) return;
  AddMission({L("DAILY_MISSIONS_BONUS", "Tüm günlük görevleri tamamla"), "Icons/quest_test",
              static_cast<int32_t>(missions.size()), own.bonusClaimed,
              [](const PlayerDailyMissionsOnline& now) {
                return static_cast<int32_t>(std::ranges::count_if(
                    now.Missions(), [&now](const auto* mission) { return now.IsComplete(*mission); }));
              }},
             bonus, [] {
               if (auto* ship = OfOwnShip<PlayerDailyMissionsOnline>())
                 ship->ToServer<&PlayerDailyMissionsOnline::CmdClaimBonus>();
             });
}

void TrophyRoomPanelUI::AddMission(const MissionRow& mission, const std::vector<QuestReward>& rewards,
                                   std::function<void()> claim) {
  UiRect& row = Row(*missionList_, 90);
  UiImage& icon = UiKit::Img("Icon", row);
  icon.sprite = Sprites::Load(mission.icon);
  icon.keepsAspect = true;
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {14, 0}, {56, 56});
  UiLabel& title = Label("Title", row, mission.title, 16, UiKit::Title);
  title.style.minSize = 10;
  Box(title.rect(), 86, 14, 440, 26);
  ProgressBar& bar = ProgressBar::AddTo(row);
  Box(bar.rect(), 86, 54, 300, 14);
  UiLabel& number = Label("Count", row, "", 14, UiKit::Text);
  Box(number.rect(), 398, 49, 130, 24);
  UiButton* button = nullptr;
  for (size_t i = 0; i < rewards.size() && i < 3; ++i)
    RewardCard::AddTo(row, rewards[i])
        .Put({0, 0.5f}, {0, 0.5f}, {570 + 84 * static_cast<float>(i), 0}, {76, 78});
  if (mission.isClaimed) {
    Label("Claimed", row, L("DAILY_MISSIONS_CLAIMED", "Alındı"), 15, ProgressBar::Done,
          {TextSide::Center, TextHeight::Middle})
        .rect()
        .Put({1, 0.5f}, {1, 0.5f}, {-14, 0}, {150, 30});
  } else {
    button = &UiKit::Btn("Claim", row, L("LOGIN_BONUS_CLAIM", "Talep Et"), UiKit::Variant::Success,
                         {*this, std::move(claim)});
    button->rect().Put({1, 0.5f}, {1, 0.5f}, {-14, 0}, {150, 42});
    RestsUntilAnswered::On(*button);
  }
  showCounts_.push_back([&row, &bar, &number, button, most = mission.most, countOf = mission.count](
                            const PlayerTrophyOnline&, const PlayerDailyMissionsOnline& now) {
    const int32_t count = countOf(now);
    const bool isDone = count >= most;
    bar.Show(count, most);
    number.text = Format("{0} / {1}", Grouped(count), Grouped(most));
    if (!button) return;
    button->isInteractable = isDone;
    UiKit::Set(row.object().Get<UiImage>(), isDone ? "tab_on" : "card");
  });
}

void TrophyRoomPanelUI::ShowOutlook() {
  if (trophies_->object().IsActive()) {
    const auto next = NextGoal::Trophy();
    outlook_->text = next ? next->Text() : "";
    return;
  }
  const auto* restarts = ServerRestartManager::Instance();
  if (!restarts) return;
  const int64_t minutes = std::chrono::duration_cast<std::chrono::minutes>(restarts->GetNextRestartTime() -
                                                                           Clock::Current().UtcNow())
                              .count();
  outlook_->text =
      FormatOrRaw(L("DAILY_MISSIONS_RESET", "Yenilenmesine: {0}"),
                  FormatOrRaw(L("DAILY_MISSIONS_TIME_HM", "{0} sa {1} dk"), minutes / 60, minutes % 60));
}
