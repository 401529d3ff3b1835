#include "game/hud/StockPanelUI.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/KitWindow.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/TooltipUI.h"
#include "common/windows/WindowDrag.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/hud/CooldownLabel.h"
#include "game/hud/HudLayout.h"
#include "game/hud/SlotIcon.h"
#include "game/progression/RewardUtil.h"
#include "ui/UiScroll.h"

namespace {

constexpr Vec2 kCard = {316, 52};
constexpr float kPadding = 12, kSpacing = 4, kHeader = 28, kBar = 10;

// In the preferences.
std::string SeenEntry(const std::string& id) {
  return Format("[{0}]", id);
}

}  // namespace

void StockPanelUI::Build(std::string title) {
  UiRect& root = *Sibling<UiRect>();
  UiCanvas::PutAbove(root.object(), ScreenOrder::StockLists);
  UiRect& bar = UiKit::Img("TitleBar", root, "win_title").rect();
  bar.anchorMin = {0, 1};
  bar.anchorMax = {1, 1};
  bar.SetOffsets({0, -kHeader}, {0, 0});
  UiLabel& label =
      UiKit::Txt("Title", bar, std::move(title), 14, UiKit::Title, {TextSide::Left, TextHeight::Glyphs});
  label.rect().Stretch(14, 0, 34, 0);
  LiveText::Track(label);
  UiButton& close = UiKit::Btn("Close", bar, "", UiKit::Variant::Normal, {*this, [this] { Hide(); }});
  close.rect().Put({1, 0.5f}, {1, 0.5f}, {-5, 0}, {20, 20});
  close.target->pointerMargins = {-14, -10, -8, -8};  // for fingers
  UiKit::Set(close.object().Get<UiImage>(), "close", false);
  UiScroll& list = UiKit::Scroll("Cards", root);
  list.rect().Stretch(kPadding, kPadding, kPadding - kBar, kPadding + kHeader);
  list.viewport->Stretch(0, 0, kBar, 0);
  cardArea_ = list.content;
  nothing_ = HudUi::Txt("Empty", list.rect(), "", 14, HudUi::SubText, {TextSide::Center, TextHeight::Middle});
  nothing_->rect().Stretch();
  root.object().Add<KeepFullyOnScreen>();
  root.object().Add<TakesEscape>().onEscape.Subscribe(*this, [this] { Hide(); });
  KitWindow::Opened().Subscribe(*this, [this] { Hide(); });
  // Where a map or a talisman takes the ship, a fight may wait behind it.
  MapLocationOnline::LocalMapChanged().Subscribe(*this, [this](const MapLocationOnline&) { Hide(); });
}

void StockPanelUI::HideAll() {
  for (StockPanelUI* panel : Scene::Current().All<StockPanelUI>()) panel->Hide();
}

void StockPanelUI::Toggle() {
  if (object().IsActive()) return Hide();
  HideAll();
  PlaceBesideShip();
  for (const Card& card : cards_) card.button->object().Destroy();
  cards_.clear();
  Refresh();
  object().SetActive(true);
  object().MoveToEnd();
}

std::string StockPanelUI::SeenKeyOfCaptain() const {
  return Format("{0}.{1}", SeenKey(), Captain::Own().account);
}

bool StockPanelUI::HasNews() const {
  const std::string seen = Program::Current().preferences.GetText(SeenKeyOfCaptain());
  return std::ranges::any_of(Kinds(), [&seen](const Kind& kind) {
    return kind.amount > 0 && !kind.isSelected && seen.find(SeenEntry(kind.id)) == seen.npos;
  });
}

// Clear of the fight in the middle, of the hotbar, which takes what is dragged from here, and of the stick
// for fingers. It is no higher than leaves these and the menus free.
void StockPanelUI::PlaceBesideShip() {
  constexpr float kFromShip = 110, kOverBars = 150, kBelow = 20, kGap = 8;
  UiRect& rect = *Sibling<UiRect>();
  const Rect opener = opener_->ScreenArea();
  const bool opensUp = opener.Center().y < Input::Current().screenSize.y / 2;
  rect.pivot = {1, opensUp ? 0.0f : 1.0f};
  const UiRect& hud = *rect.Parent();
  Vec2 place = hud.FromScreen({Input::Current().screenSize.x / 2, opensUp ? opener.max.y : opener.min.y});
  place += Vec2{-kFromShip, opensUp ? kOverBars : -kBelow};
  if (const auto stick = HudLayout::Stick(); stick && opensUp)
    place.y = hud.Area().min.y + stick->max.y + kGap;
  room_ =
      (opensUp ? hud.Area().max.y - KeepFullyOnScreen::kTopBar - place.y : place.y - hud.Area().min.y) - kGap;
  rect.SetLocalPosition(place);
}

void StockPanelUI::OnFrame() {
  Refresh();
  // The selected one as well: when another is chosen, it is no news.
  Preferences& saved = Program::Current().preferences;
  const std::string key = SeenKeyOfCaptain(), before = saved.GetText(key);
  std::string seen = before;
  for (const Kind& kind : Kinds()) {
    const std::string entry = SeenEntry(kind.id);
    if (kind.amount > 0 && seen.find(entry) == seen.npos) seen += entry;
  }
  if (seen != before) saved.SetText(key, seen);
}

// A card stays for as long as the list is open. In a fight the numbers change all the time, and a new card
// would not know that the one before was pressed or dragged. What is used up leaves its place empty: the next
// would come below a hand that presses again.
void StockPanelUI::Refresh() {
  const std::vector<Kind> kinds = Kinds();
  for (const Card& card : cards_)
    card.button->object().SetActive(std::ranges::count(kinds, card.id, &Kind::id) > 0);
  for (const Kind& kind : kinds) {
    const auto known = std::ranges::find(cards_, kind.id, &Card::id);
    Show(known != cards_.end() ? *known : cards_.emplace_back(BuildCard(kind)), kind);
  }
  const int count = std::max(static_cast<int>(cards_.size()), 1), columns = std::min(count, 2);
  const Vec2 step = kCard + Vec2{kSpacing, kSpacing};
  for (int i = 0; i < static_cast<int>(cards_.size()); ++i) {
    const Vec2 place = {static_cast<float>(i % columns), static_cast<float>(-(i / columns))};
    cards_[static_cast<size_t>(i)].button->rect().anchoredPosition = place * step;
  }
  nothing_->text = kinds.empty() ? HudUi::L("Gemide henüz hiç yok.", "None aboard yet.") : "";
  const Vec2 cards = {static_cast<float>(columns), static_cast<float>((count + columns - 1) / columns)};
  const Vec2 size = cards * step - Vec2{kSpacing, kSpacing}, frame = {2 * kPadding, kHeader + 2 * kPadding};
  cardArea_->sizeDelta.y = size.y;
  Sibling<UiRect>()->SetSize({size.x + frame.x, std::min(size.y + frame.y, room_)});
}

StockPanelUI::Card StockPanelUI::BuildCard(const Kind& kind) {
  UiButton& button =
      HudUi::Btn("Kind_" + kind.id, *cardArea_, "Kit/card", {1, 1, 1, 1}, {*this, [this, id = kind.id] {
                                                                             Choose(id);
                                                                             if (!StaysOpen()) Hide();
                                                                           }});
  button.rect().Put({0, 1}, {0, 1}, {}, kCard);
  const SpritePtr picture = Sprites::Load(kind.icon);
  UiImage& icon = HudUi::Img("Icon", button.rect(), "", {});
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {8, 0}, {38, 38});
  IconAutoFit::ApplyNormalized(&icon, picture);
  CooldownLabel& cooldown = CooldownLabel::AddTo(icon.rect());
  UiLabel& name = HudUi::Txt("Name", button.rect(), "", 15, HudUi::TextColor);
  name.rect().Stretch(54, 24, 8, 4);
  UiLabel& note = HudUi::Txt("Note", button.rect(), "", 12.5f, HudUi::SubText);
  note.style.minSize = 9;
  note.rect().Stretch(54, 5, IsShot(kind) ? 120 : 76, 26);
  UiLabel& amount =
      HudUi::Txt("Amount", button.rect(), "", 12.5f, HudUi::Gold, {TextSide::Right, TextHeight::Middle});
  amount.rect().Stretch(130, 5, 10, 26);
  button.object().Add<HotbarDragSource>().Configure(kind.action, kind.id, picture);
  button.object().Add<ItemTooltipTrigger>();
  return {kind.id, button, name, note, amount, cooldown, std::nullopt};
}

void StockPanelUI::Show(Card& card, const Kind& kind) {
  card.button->isInteractable = kind.amount > 0 || kind.needsNone;
  UiKit::Set(card.button->object().Get<UiImage>(), kind.isSelected ? "tab_on" : "card");
  if (std::exchange(card.hintIn, HudUi::Lang()) != HudUi::Lang()) {
    const std::string use = RewardUtil::Use(kind.id);
    card.button->object().Get<ItemTooltipTrigger>()->SetContent(use.empty() ? "" : kind.name, use);
  }
  card.name->text = kind.name;
  card.name->color = kind.isSelected ? UiKit::Title : HudUi::TextColor;
  card.name->style.bold = kind.isSelected;
  card.note->text = IsShot(kind) ? FormatOrRaw(L("UI_DAMAGE_LABEL", "Hasar: {0}"), kind.damage) : kind.note;
  const std::string count =
      IsShot(kind) ? L("UI_SHOT_COUNT", "Atış: {0}") : HudUi::L("Adet: {0}", "Qty: {0}");
  card.amount->text = FormatOrRaw(count, IsShot(kind) ? Grouped(kind.amount) : SlotIcon::Stock(kind.amount));
  HotbarPanelUI::ShowCooldown(*card.cooldown, kind.action, kind.id);
}
