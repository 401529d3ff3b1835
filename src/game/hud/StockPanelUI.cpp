#include "game/hud/StockPanelUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/KitWindow.h"
#include "common/windows/WindowDrag.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/hud/CooldownLabel.h"
#include "game/hud/SlotIcon.h"

namespace {

constexpr auto& L = LocalizationManager::L;
constexpr float kWidth = 340, kRowHeight = 52, kPadding = 12, kSpacing = 4, kHeader = 28;

}  // namespace

void StockPanelUI::Build(std::string title) {
  UiRect& root = *Sibling<UiRect>();
  UiCanvas::PutAbove(root.object(), 695);  // a window that is open would hide it
  UiRect& bar = UiKit::Img("TitleBar", root, "win_title").rect();
  bar.anchorMin = {0, 1};
  bar.anchorMax = {1, 1};
  bar.SetOffsets({0, -kHeader}, {0, 0});
  UiKit::Txt("Title", bar, std::move(title), 14, UiKit::Title, {TextSide::Left, TextHeight::Glyphs})
      .rect()
      .Stretch(14, 0, 34, 0);
  UiButton& close = UiKit::Btn("Close", bar, "", UiKit::Variant::Normal, {*this, [this] { Hide(); }});
  close.rect().Put({1, 0.5f}, {1, 0.5f}, {-5, 0}, {20, 20});
  UiKit::Set(close.object().Get<UiImage>(), "close", false);
  UiRect::Add(root, "Rows").Stretch(kPadding, kPadding, kPadding, kPadding + kHeader);
  root.object().Add<KeepFullyOnScreen>();
  root.object().Add<TakesEscape>().onEscape.Subscribe(*this, [this] { Hide(); });
  // Where a map or a talisman takes the ship, a fight may wait behind it.
  MapLocationOnline::LocalMapChanged().Subscribe(*this, [this](const MapLocationOnline&) { Hide(); });
}

void StockPanelUI::Toggle() {
  if (object().IsActive()) return Hide();
  for (StockPanelUI* other : scene().All<StockPanelUI>()) other->Hide();
  Refresh();
  PlaceAtOpener();
  object().SetActive(true);
  object().MoveToEnd();
}

// Clear of the hotbar, which takes what is dragged from here.
void StockPanelUI::PlaceAtOpener() {
  constexpr float kOverBars = 150, kBelow = 20;
  UiRect& rect = *Sibling<UiRect>();
  const Rect opener = opener_->ScreenArea();
  const bool opensUp = opener.Center().y < Input::Current().screenSize.y / 2;
  rect.pivot = {0.5f, opensUp ? 0.0f : 1.0f};
  const Vec2 edge = {opener.Center().x, opensUp ? opener.max.y : opener.min.y};
  rect.SetLocalPosition(rect.Parent()->FromScreen(edge) + Vec2{0, opensUp ? kOverBars : -kBelow});
}

void StockPanelUI::OnFrame() {
  if (!HotbarDragSource::IsDragging() && StateOf(Kinds()) != shown_) Refresh();
  for (const Waiting& each : cooldowns_) HotbarPanelUI::ShowCooldown(*each.label, each.action, each.id);
}

std::string StockPanelUI::StateOf(const std::vector<Kind>& kinds) {
  std::string state = std::to_string(static_cast<int>(HudUi::Lang()));
  for (const Kind& kind : kinds)
    state += Format(" {0} {1} {2} {3}", kind.id, kind.amount, static_cast<int>(kind.isSelected), kind.note);
  return state;
}

void StockPanelUI::Refresh() {
  const std::vector<Kind> kinds = Kinds();
  shown_ = StateOf(kinds);
  object().Find("Rows")->DestroyChildren();
  cooldowns_.clear();
  float height = 0;
  for (const Kind& kind : kinds) {
    AddRow(kind, height);
    height += kRowHeight + kSpacing;
  }
  if (kinds.empty()) {
    HudUi::Txt("Empty", *object().Find("Rows")->Get<UiRect>(),
               HudUi::L("Gemide henüz hiç yok.", "None aboard yet."), 14, HudUi::SubText,
               {TextSide::Center, TextHeight::Middle})
        .rect()
        .Stretch();
    height = kRowHeight;
  }
  Sibling<UiRect>()->SetSize({kWidth, kHeader + 2 * kPadding + std::max(0.0f, height - kSpacing)});
}

void StockPanelUI::AddRow(const Kind& kind, float down) {
  UiButton& row = HudUi::Btn("Kind", *object().Find("Rows")->Get<UiRect>(), "Kit/card", {1, 1, 1, 1},
                             {*this, [this, id = kind.id] {
                                Choose(id);
                                if (!StaysOpen()) Hide();
                              }});
  row.isInteractable = kind.amount > 0 || kind.needsNone;
  row.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -down}, {kWidth - 2 * kPadding, kRowHeight});
  const SpritePtr picture = Sprites::Load(kind.icon);
  UiImage& icon = HudUi::Img("Icon", row.rect(), "", {});
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {8, 0}, {38, 38});
  IconAutoFit::ApplyNormalized(&icon, picture);
  cooldowns_.push_back({kind.action, kind.id, CooldownLabel::AddTo(icon.rect())});
  HudUi::Txt("Name", row.rect(), kind.name, 15, HudUi::TextColor).rect().Stretch(54, 24, 8, 4);
  if (kind.isSelected) UiKit::Choose(&row, true);
  const bool isShot = kind.damage > 0;
  UiLabel& note = HudUi::Txt(
      "Note", row.rect(), isShot ? FormatOrRaw(L("UI_DAMAGE_LABEL", "Hasar: {0}"), kind.damage) : kind.note,
      12.5f, HudUi::SubText);
  note.style.minSize = 9;
  note.rect().Stretch(54, 5, isShot ? 120 : 76, 26);
  const std::string count = isShot ? L("UI_SHOT_COUNT", "Atış: {0}") : HudUi::L("Adet: {0}", "Qty: {0}");
  HudUi::Txt("Amount", row.rect(),
             FormatOrRaw(count, isShot ? Grouped(kind.amount) : SlotIcon::Stock(kind.amount)), 12.5f,
             HudUi::Gold, {TextSide::Right, TextHeight::Middle})
      .rect()
      .Stretch(130, 5, 10, 26);
  row.object().Add<HotbarDragSource>().Configure(kind.action, kind.id, picture);
}
