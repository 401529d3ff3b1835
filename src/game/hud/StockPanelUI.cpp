#include "game/hud/StockPanelUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/UiKit.h"
#include "game/hud/SlotIcon.h"

namespace {

constexpr auto& L = LocalizationManager::L;
constexpr float kWidth = 300, kRowHeight = 52, kPadding = 12, kSpacing = 4;
constexpr Color kNormal = {0.75f, 0.8f, 0.95f, 1}, kSelected = {1, 0.85f, 0.45f, 1},
                kNone = {0.4f, 0.42f, 0.5f, 1};

}  // namespace

UiRect& StockPanelUI::AddFrame(UiRect& hud, std::string name, float x) {
  UiRect& root = UiKit::Img(std::move(name), hud, "win_bg", true).rect();
  UiRect::Add(root, "Rows").Stretch(kPadding, kPadding, kPadding, kPadding);
  return root.Put({0.5f, 0}, {0.5f, 0}, {x, 300}, {kWidth, 2 * kPadding});
}

void StockPanelUI::Toggle() {
  if (object().IsActive()) return Hide();
  Refresh();
  object().SetActive(true);
  object().MoveToEnd();
}

void StockPanelUI::OnFrame() {
  if (!HotbarDragSource::IsDragging() && StateOf(Kinds()) != shown_) Refresh();
}

std::string StockPanelUI::StateOf(const std::vector<Kind>& kinds) {
  std::string state = std::to_string(static_cast<int>(HudUi::Lang()));
  for (const Kind& kind : kinds)
    state += Format(" {0} {1} {2}", kind.id, kind.amount, static_cast<int>(kind.isSelected));
  return state;
}

void StockPanelUI::Refresh() {
  const std::vector<Kind> kinds = Kinds();
  shown_ = StateOf(kinds);
  object().Find("Rows")->DestroyChildren();
  float height = 0;
  for (const Kind& kind : kinds) {
    AddRow(kind, height);
    height += kRowHeight + kSpacing;
  }
  Sibling<UiRect>()->SetSize({kWidth, 2 * kPadding + std::max(0.0f, height - kSpacing)});
}

void StockPanelUI::AddRow(const Kind& kind, float down) {
  const Color color = kind.amount < 1 ? kNone : kind.isSelected ? kSelected : kNormal;
  UiButton& row = HudUi::Btn("Kind", *object().Find("Rows")->Get<UiRect>(), "Kit/card", color,
                             {*this, [this, id = kind.id] {
                                Choose(id);
                                Hide();
                              }});
  row.isInteractable = kind.amount > 0;
  row.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -down}, {kWidth - 2 * kPadding, kRowHeight});
  const SpritePtr picture = Sprites::Load(kind.icon);
  UiImage& icon = HudUi::Img("Icon", row.rect(), "", {});
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {8, 0}, {38, 38});
  IconAutoFit::ApplyNormalized(&icon, picture);
  HudUi::Txt("Name", row.rect(), kind.name, 15, HudUi::TextColor).rect().Stretch(54, 24, 8, 4);
  const bool isShot = kind.damage > 0;
  if (isShot) {
    HudUi::Txt("Damage", row.rect(), FormatOrRaw(L("UI_DAMAGE_LABEL", "Hasar: {0}"), kind.damage), 12.5f,
               HudUi::SubText)
        .rect()
        .Stretch(54, 5, 120, 26);
  }
  const std::string count = isShot ? L("UI_SHOT_COUNT", "Atış: {0}") : HudUi::L("Adet: {0}", "Qty: {0}");
  HudUi::Txt("Amount", row.rect(), FormatOrRaw(count, SlotIcon::Grouped(kind.amount)), 12.5f, HudUi::Gold,
             {TextSide::Right, TextHeight::Middle})
      .rect()
      .Stretch(130, 5, 10, 26);
  row.object().Add<HotbarDragSource>().Configure(action_, kind.id, picture);
}
