#include "game/hud/HudConfigManager.h"

#include <limits>

#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/DraggablePanel.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/WindowDrag.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "ui/Interface.h"

namespace {

constexpr size_t kUndoSteps = 64;
constexpr Color kGold = {1, 0.82f, 0.4f, 0.95f};
constexpr float kMargin = 5;

class ConfigGrab : public DraggablePanel {
 public:
  void OnDragBegin(const PointerEvent& event) override {
    HudConfigManager::Instance()->RecordUndo(*dragTarget);
    DraggablePanel::OnDragBegin(event);
  }
};

// All that is seen of a panel, in its own coordinates; its size when it is empty, where there is nothing.
Rect ContentBounds(const HudLayout::Panel& panel) {
  const Object& root = panel.rect->object();
  if (panel.group() && panel.rect->Size().x > 1) return panel.rect->Area();
  constexpr float kFar = std::numeric_limits<float>::max();
  Rect seen = {{kFar, kFar}, {-kFar, -kFar}};
  Interface::Current().VisitGraphics([&](const UiGraphic& graphic, const UiSurroundings& at) {
    const bool isPart = &graphic.object() == &root || graphic.object().IsBelow(root);
    if (!isPart || graphic.color.a * at.alpha < 0.02f) return;
    Rect area = at.toPixels.Around(Rect::FromSize(-(at.pivot * at.size), at.size));
    if (at.clip) area = at.clip->Intersection(area);
    seen = {{std::min(seen.min.x, area.min.x), std::min(seen.min.y, area.min.y)},
            {std::max(seen.max.x, area.max.x), std::max(seen.max.y, area.max.y)}};
  });
  if (seen.min.x < seen.max.x) return {panel.rect->FromScreen(seen.min), panel.rect->FromScreen(seen.max)};
  return Rect::FromSize(-(panel.rect->pivot * panel.emptySize), panel.emptySize);
}

}  // namespace

HudConfigManager& HudConfigManager::AddTo(UiRect& hud) {
  return hud.object().Add<HudConfigManager>();
}

HudConfigManager* HudConfigManager::Instance() {
  return Scene::Current().First<HudConfigManager>();
}

bool HudConfigManager::IsConfiguring() {
  const HudConfigManager* editor = Instance();
  return editor && editor->blocker_;
}

// ---- Beginning and ending

void HudConfigManager::StartConfiguring() {
  if (blocker_) return;
  HudLayout::Instance()->Arrange(HudLayout::Side::AsBuilt, HudLayout::Bars::Middle);
  UiImage& blocker =
      HudUi::Img("ConfigBlocker", *Sibling<UiRect>(), "", {0.01f, 0.02f, 0.05f, 0.45f}, false, true);
  blocker.rect().Stretch();
  UiCanvas::PutAbove(blocker.object(), ScreenOrder::HudEditor);
  blocker.object().Add<TakesEscape>().onEscape.Subscribe(*this, [this] { CancelConfiguring(); });
  blocker_ = blocker.object();
  BuildToolbar();
  for (const HudLayout::Panel& panel : HudLayout::Instance()->panels())
    UiCanvas::PutAbove(panel.rect->object(), ScreenOrder::HudEditor + 1);
  BuildFrames();
}

void HudConfigManager::StopConfiguring() {
  blocker_->Destroy();
  ClearFrames();
  undo_.clear();
  for (const HudLayout::Panel& panel : HudLayout::Instance()->panels())
    panel.rect->object().Remove(*panel.rect->object().Get<UiCanvas>());
}

void HudConfigManager::SaveAndExitConfiguring() {
  if (!blocker_) return;
  StopConfiguring();
  HudLayout::Instance()->Keep();
  HudLayout::ResetToDefault();
}

void HudConfigManager::CancelConfiguring() {
  if (!blocker_) return;
  StopConfiguring();
  HudLayout::Instance()->Apply();
}

// Until then whoever else hears of the keys can ask whether the editor is open.
void HudConfigManager::OnAfterFrame() {
  if (!blocker_) return;
  const Input& input = Input::Current();
  if (input.WentDown("Enter") || input.WentDown("KeypadEnter"))
    SaveAndExitConfiguring();
  else if (input.WentDown("Z") && input.IsControlHeld())
    Undo();
}

// ---- Undoing

void HudConfigManager::RecordUndo(UiRect& panel) {
  undo_.emplace_back(panel, HudLayout::Place::Of(panel));
  if (undo_.size() > kUndoSteps) undo_.erase(undo_.begin());
}

void HudConfigManager::Undo() {
  if (undo_.empty()) return;
  const auto [panel, place] = undo_.back();
  undo_.pop_back();
  place.Give(*panel);
}

void HudConfigManager::ResetAllWhileConfiguring() {
  for (const HudLayout::Panel& panel : HudLayout::Instance()->panels()) {
    RecordUndo(*panel.rect);
    panel.home.Give(*panel.rect);
  }
}

// ---- What is seen of it

void HudConfigManager::BuildToolbar() {
  UiRect& bar = UiKit::Img("ConfigToolbar", *blocker_->Get<UiRect>(), "win_bg", true).rect();
  UiCanvas::PutAbove(bar.object(), ScreenOrder::HudEditor + 2);
  bar.Put({0.5f, 1}, {0.5f, 1}, {0, -176}, {640, 84});
  bar.object().Add<NoticesBelow>();
  UiLabel& hint = HudUi::Txt("Hint", bar,
                             MobileControls::Enabled()
                                 ? L("HUD_CONFIG_SAVE_HINT_MOBILE", "Kaydetmek için KAYDET'e dokunun")
                                 : L("HUD_CONFIG_TOOLBAR_HINT",
                                     "Altın çerçeveli panelleri sürükle  ·  Ctrl+Z geri al  ·  Esc iptal  ·  "
                                     "Enter kaydet"),
                             13, {0.92f, 0.86f, 0.62f, 1}, {TextSide::Center, TextHeight::Middle});
  hint.style.minSize = 9;
  hint.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -9}, {612, 22});
  struct Command {
    const char *key, *turkish;
    UiKit::Variant variant;
    void (HudConfigManager::*call)();
  };
  float x = 17;
  for (const Command& command :
       {Command{"HUD_CONFIG_UNDO", "Geri Al", UiKit::Variant::Normal, &HudConfigManager::Undo},
        {"HUD_CONFIG_DEFAULTS", "Varsayılan", UiKit::Variant::Primary,
         &HudConfigManager::ResetAllWhileConfiguring},
        {"HUD_CONFIG_CANCEL", "İptal", UiKit::Variant::Danger, &HudConfigManager::CancelConfiguring},
        {"HUD_CONFIG_SAVE_BUTTON", "Kaydet", UiKit::Variant::Success,
         &HudConfigManager::SaveAndExitConfiguring}}) {
    UiButton& button = UiKit::Btn(command.key, bar, L(command.key, command.turkish), command.variant,
                                  {*this, [this, call = command.call] { (this->*call)(); }});
    button.rect().Put({0, 0}, {0, 0}, {x, 12}, {146, 36});
    x += 153;
  }
}

void HudConfigManager::BuildFrames() {
  ClearFrames();
  for (const HudLayout::Panel& panel : HudLayout::Instance()->panels()) BuildFrame(panel);
}

void HudConfigManager::ClearFrames() {
  for (const Ref<Object>& frame : frames_)
    if (frame) frame->Destroy();
  frames_.clear();
}

void HudConfigManager::BuildFrame(const HudLayout::Panel& panel) {
  const Rect bounds = ContentBounds(panel).Grown(kMargin);
  UiImage& grab = HudUi::Img("ConfigGrab", *panel.rect, "", {1, 0.82f, 0.4f, 0.07f}, false, true);
  grab.object().Add<UiLayoutItem>().isIgnored = true;
  grab.rect().sizeDelta = bounds.Size();
  grab.rect().SetLocalPosition(bounds.Center());
  grab.object().Add<ConfigGrab>().dragTarget = panel.rect;
  frames_.emplace_back(grab.object());
  for (const auto& [from, to] :
       {std::pair{Vec2{0, 0}, Vec2{1, 0}}, {{0, 1}, {1, 1}}, {{0, 0}, {0, 1}}, {{1, 0}, {1, 1}}}) {
    UiRect& edge = HudUi::Img("Edge", grab.rect(), "", kGold).rect();
    edge.anchorMin = from;
    edge.anchorMax = to;
    edge.sizeDelta = {from.x == to.x ? 2.0f : 0.0f, from.y == to.y ? 2.0f : 0.0f};
  }
  UiImage& plate = HudUi::Img("LabelPlate", grab.rect(), "chip", {}, true);
  UiLabel& name = HudUi::Txt("Label", plate.rect(), HudUi::L(panel.turkish, panel.english), 13,
                             {1, 0.88f, 0.55f, 1}, {TextSide::Center, TextHeight::Glyphs});
  name.style.overflow = TextOverflow::Shown;
  name.rect().Stretch();
  plate.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {}, {name.PreferredSize().x + 28, 26});
  plate.object().Add<KeepFullyOnScreen>();
  if (!panel.group()) return;
  UiButton& turn = UiKit::Btn("OrientationToggle", grab.rect(), "↻", UiKit::Variant::Primary,
                              {*this, [this, &panel] {
                                 HudLayout::Instance()->ToggleOrientation(panel);
                                 Interface::Current().LayOutNow(panel.rect->object());
                                 DraggablePanel::KeepOnScreen(*panel.rect);
                                 BuildFrames();
                               }});
  turn.rect().Put({0, 1}, {0.5f, 0.5f}, {0, 0}, {30, 30});
  UiCanvas::PutAbove(turn.object(), ScreenOrder::HudEditor + 2);  // the next panel's frame may reach over it
}
