#include "game/progression/view/TrophyInfoPanelUI.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/TrophyDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KitWindow.h"
#include "common/windows/ProgressBar.h"
#include "common/windows/TooltipUI.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyText.h"

namespace {

constexpr float kInfoWidth = 344, kPad = 16, kNumbers = 92;  // at the right end of each bar's line

// From `down`, as high as the text needs; returns where it ends.
float Write(UiRect& panel, std::string text, float size, Color color, float down, float right = 0) {
  UiLabel& label = UiKit::Txt("Text", panel, std::move(text), size, color, {TextSide::Left, TextHeight::Top});
  label.style.wraps = true;
  label.style.overflow = TextOverflow::Shown;
  label.style.lineSpacing = 14;
  const float height = label.PreferredHeight(kInfoWidth - 2 * kPad - right);
  KitWindow::Box(label.rect(), kPad, down, -kPad - right, height);
  return down + height;
}

void WriteNumber(UiRect& panel, std::string text, float down) {
  UiLabel& label =
      UiKit::Txt("Number", panel, std::move(text), 13, UiKit::Text, {TextSide::Right, TextHeight::Middle});
  label.style.minSize = 9;
  KitWindow::Box(label.rect(), kInfoWidth - kPad - kNumbers, down, kNumbers, 18);
}

}  // namespace

TrophyInfoPanelUI& TrophyInfoPanelUI::AddTo(UiRect& canvas) {
  UiImage& box = UiKit::Img("TrophyInfo", canvas, "win_bg");
  box.rect().pivot = {0, 0};
  UiCanvas& own = box.object().Add<UiCanvas>();
  own.hasOwnOrder = true;
  own.order = ScreenOrder::Tooltip;
  auto& panel = box.object().Add<TrophyInfoPanelUI>();
  panel.Hide();
  return panel;
}

void TrophyInfoPanelUI::Show(const TrophyDefinition& trophy, const PointerEvent& pointer) {
  trophy_ = &trophy;
  pointer_ = pointer;
  object().SetActive(true);
  Refresh();
}

void TrophyInfoPanelUI::Hide() {
  trophy_ = nullptr;
  object().SetActive(false);
}

void TrophyInfoPanelUI::Refresh() {
  const auto* own = OfOwnShip<PlayerTrophyOnline>();
  if (!own || !trophy_) return;
  UiRect& box = *Sibling<UiRect>();
  KitWindow::Clear(box);
  const int32_t level = own->GetTrophyLevel(trophy_->trophyId);
  const float share = level > 0 ? 1 : own->GetProgress(*trophy_);
  const std::string name = TrophyText::Name(*trophy_);
  float down = Write(box, level > 0 ? Format("{0}  {1} / {2}", name, level, trophy_->MaxLevel()) : name, 17,
                     UiKit::Title, kPad) +
               8;
  ProgressBar& bar = ProgressBar::AddTo(box);
  KitWindow::Box(bar.rect(), kPad, down + 3, kInfoWidth - 2 * kPad - kNumbers - 6, 12);
  bar.Show(share);
  WriteNumber(box,
              level > 0 ? L("TROPHY_INFO_COMPLETED", "Tamamlandı")
                        : FormatOrRaw(L("TROPHY_PERCENT", "%{0}"), ToWhole(share * 100)),
              down);
  down = Write(box, TrophyText::Levels(*trophy_, level), 14, UiKit::Text, down + 26) + 4;
  const std::vector<int32_t> counts = own->GetRequirementProgress(*trophy_);
  for (size_t i = 0; i < counts.size(); ++i) AddDeed(trophy_->unlockRequirements[i], counts[i], down);
  box.sizeDelta = {kInfoWidth, down + kPad};
  FollowPointer();
}

void TrophyInfoPanelUI::AddDeed(const TrophyRequirement& deed, int32_t count, float& down) {
  UiRect& box = *Sibling<UiRect>();
  const int32_t most = std::max(deed.requiredCount, 1), shown = std::min(count, most);
  down += 8;
  WriteNumber(box, Format("{0}/{1}", Grouped(shown), Grouped(most)), down);
  down = Write(box, TrophyText::Requirement(deed), 13, count >= most ? Color::Hex(0x9BE08C) : UiKit::Text,
               down, kNumbers + 6) +
         4;
  ProgressBar& bar = ProgressBar::AddTo(box);
  KitWindow::Box(bar.rect(), kPad, down, -kPad, 7);
  bar.Show(shown, most);
  down += 7;
}

void TrophyInfoPanelUI::OnAfterFrame() {
  FollowPointer();
}

// To the upper right of it, or to the other side where there is no room. A hand covers what lies below a
// finger.
void TrophyInfoPanelUI::FollowPointer() {
  constexpr float kDistance = 18;
  UiRect& box = *Sibling<UiRect>();
  const UiRect& canvas = *box.Parent();
  const Rect screen = canvas.Area();
  const Vec2 size = box.Size(), pointer = canvas.FromScreen(TooltipUI::PlaceOf(pointer_.pointer));
  const bool isFinger = pointer_.pointer != PointerEvent::kMouse;
  // It scrolls the list now, or takes the trophy along.
  if (isFinger && Distance(pointer, canvas.FromScreen(pointer_.position)) > kDistance) return Hide();
  Vec2 corner = pointer + Vec2{kDistance, kDistance};
  if (corner.x + size.x > screen.max.x) corner.x = pointer.x - kDistance - size.x;
  if (corner.y + size.y > screen.max.y && !isFinger) corner.y = pointer.y - kDistance - size.y;
  box.SetLocalPosition(Rect{screen.min, screen.max - size}.Clamp(corner));
}

// ---- What it explains

void TrophyHoverInfoUI::SetTrophy(const TrophyDefinition& trophy, TrophyInfoPanelUI& panel) {
  trophy_ = &trophy;
  panel_ = panel;
}

void TrophyHoverInfoUI::OnPointerEnter(const PointerEvent& event) {
  isPointedAt_ = true;
  showing_ = Show(event);
}

Routine TrophyHoverInfoUI::Show(PointerEvent pointer) {
  constexpr double kTap = 0.12;  // whose finger is gone by then has asked nothing
  if (pointer.pointer != PointerEvent::kMouse) co_await RealSeconds{kTap};
  if (panel_) panel_->Show(*trophy_, pointer);
}

void TrophyHoverInfoUI::OnDisable() {
  showing_.Stop();
  if (std::exchange(isPointedAt_, false) && panel_) panel_->Hide();
}
