#include "game/hud/BottomPanelSlideToggleUI.h"

#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/TooltipUI.h"
#include "ui/UiImage.h"
#include "ui/UiLayout.h"

void BottomPanelSlideToggleUI::AddTo(UiRect& dock) {
  UiButton& tab = HudUi::Btn("SliderButton", dock, "tab", {1, 1, 1, 1});
  tab.rect().Put({1, 0.5f}, {0, 0.5f}, {3, 0}, {16, 58});
  tab.object().Add<UiLayoutItem>().isIgnored = true;
  tab.target->pointerMargins = {-4, -10, -14, -10};
  for (const float y : {-7.0f, 0.0f, 7.0f})
    HudUi::Img("Grip", tab.rect(), "", {0.75f, 0.85f, 1, 0.8f})
        .rect()
        .Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, y}, {6, 2});
  tab.object().Add<ItemTooltipTrigger>().SetContent(HudUi::L("Gizle ya da göster", "Hide or show"), "");
  auto& toggle = tab.object().Add<BottomPanelSlideToggleUI>();
  toggle.dock_ = dock;
  tab.onClick.Subscribe(toggle, [&toggle] { toggle.Toggle(); });
}

void BottomPanelSlideToggleUI::Toggle() {
  auto& board = *dock_->object().Get<UiImage>();
  const bool isSeen = !board.IsEnabled();
  board.SetEnabled(isSeen);
  for (const auto& part : dock_->object().components())  // else it would shrink to nothing
    if (auto* arranger = CastComponent<UiArranger>(part.get())) arranger->SetEnabled(isSeen);
  for (const auto& child : dock_->object().children()) {
    if (child.get() != &object()) child->SetActive(isSeen);
  }
}
