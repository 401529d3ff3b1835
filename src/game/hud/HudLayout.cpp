#include "game/hud/HudLayout.h"

#include <algorithm>

#include "common/windows/DraggablePanel.h"
#include "common/windows/MobileControls.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/hud/HudConfigManager.h"
#include "ui/Interface.h"

namespace {

constexpr std::string_view kMinimapKey = "HudLayout_Minimap", kBarsKey = "HudLayout_Bars";
// From the middle of the bars to the edge of the screen that they stand at.
constexpr float kFromLeft = 450, kFromRight = 320;
constexpr float kOverBars = 150;  // how far the zoom makes room for bars on its side
// Beside the minimap: on a telephone the buttons for the thumb lie right below it. A tablet is high enough
// for both, and too narrow for tasks beside it.
constexpr Vec2 kTasksOfFingers = {-276, -100};
constexpr float kHeightOfTablets = 1000;
constexpr float kPanelGap = 6;
// Each hand has its own places.
constexpr std::string_view kMouse = "", kFingers = "fingers_";
constexpr const char* kPlace[] = {"x", "y", "anchorX", "anchorY"};

Preferences& Saved() {
  return Program::Current().preferences;
}

std::string KeyOf(const HudLayout::Panel& panel, std::string_view value, std::string_view hand = kMouse) {
  return fmt::format("HudPanelPos_{}_{}{}", panel.id, hand, value);
}

std::string_view HandNow() {
  return MobileControls::Enabled() ? kFingers : kMouse;
}

// Some versions had one place for both hands, and then the mouse's under a name of its own.
void TakeOverOldPlaces(const HudLayout::Panel& panel) {
  constexpr std::string_view kOldMouse = "mouse_";
  const auto copy = [&panel](std::string_view from, std::string_view to) {
    for (const char* value : kPlace) {
      if (Saved().Has(KeyOf(panel, value, from)))
        Saved().SetFloat(KeyOf(panel, value, to), Saved().GetFloat(KeyOf(panel, value, from)));
    }
  };
  if (!Saved().Has(KeyOf(panel, "x", kFingers))) copy(kMouse, kFingers);
  copy(kOldMouse, kMouse);
}

void Choose(std::string_view key, int value) {
  Saved().SetInt(key, value);
  if (auto* layout = HudLayout::Instance()) layout->Apply();
}

// The corner, edge or middle of the parent that the panel is nearest to.
void AnchorWhereItStands(UiRect& rect) {
  const Vec2 place = rect.LocalPosition();
  const Rect parent = rect.Parent()->Area();
  const Vec2 middle = place + rect.Area().Center() - parent.min;
  const auto third = [](float share) { return share < 1 / 3.0f ? 0.0f : share < 2 / 3.0f ? 0.5f : 1.0f; };
  rect.anchorMin = rect.anchorMax = {third(middle.x / parent.Width()), third(middle.y / parent.Height())};
  rect.SetLocalPosition(place);
}

}  // namespace

void HudLayout::Place::Give(UiRect& rect) const {
  rect.anchorMin = rect.anchorMax = anchor;
  rect.pivot = pivot;
  rect.anchoredPosition = position;
}

HudLayout::Place HudLayout::Place::Mirrored() const {
  return {{1 - anchor.x, anchor.y}, {1 - pivot.x, pivot.y}, {-position.x, position.y}};
}

HudLayout& HudLayout::AddTo(UiRect& hud) {
  return hud.object().Add<HudLayout>();
}

HudLayout* HudLayout::Instance() {
  return Scene::Current().First<HudLayout>(Object::Which::All);
}

// ---- The player's choices

HudLayout::Side HudLayout::MinimapSide() {
  return Saved().GetInt(kMinimapKey) == 1 ? Side::Other : Side::AsBuilt;
}
void HudLayout::SetMinimapSide(Side side) {
  Choose(kMinimapKey, static_cast<int>(side));
}
HudLayout::Bars HudLayout::BarsSide() {
  const int side = Saved().GetInt(kBarsKey, 1);
  return side == 0 ? Bars::Left : side == 1 ? Bars::Middle : Bars::Right;
}
void HudLayout::SetBarsSide(Bars side) {
  Choose(kBarsKey, static_cast<int>(side));
}
void HudLayout::ResetToDefault() {
  SetMinimapSide(Side::AsBuilt);
  SetBarsSide(Bars::Middle);
}

// ---- Places

void HudLayout::OnStart() {
  constexpr std::string_view kHasHands = "HudPanelPos_hands";
  MobileControls::ModeChanged().Subscribe(*this, [this] { Apply(); });
  for (const MovablePanel* panel : scene().All<MovablePanel>(Object::Which::All)) {
    UiRect& rect = *panel->Sibling<UiRect>();
    panels_.push_back({panel->id, panel->turkish, panel->english, panel->emptySize, rect,
                       panel->seen ? panel->seen : rect, Place::Of(rect), Place::Of(rect)});
    if (panels_.back().group())
      SetVertical(panels_.back(), Saved().GetInt(KeyOf(panels_.back(), "vertical")) == 1);
  }
  if (Saved().GetInt(kHasHands) == 0) std::ranges::for_each(panels_, TakeOverOldPlaces);
  Saved().SetInt(kHasHands, 1);
}

HudLayout::Place HudLayout::PlaceWanted(const Panel& panel) {
  const auto saved = [&panel](std::string_view value, float otherwise) {
    return Saved().GetFloat(KeyOf(panel, value, HandNow()), otherwise);
  };
  if (!Saved().Has(KeyOf(panel, "x", HandNow())) || !Saved().Has(KeyOf(panel, "y", HandNow())))
    return panel.home;
  return {{saved("anchorX", panel.home.anchor.x), saved("anchorY", panel.home.anchor.y)},
          panel.home.pivot,
          {saved("x", 0), saved("y", 0)}};
}

void HudLayout::OnFrame() {
  const std::pair screen = {Input::Current().screenSize, Interface::Current().scale};
  if (std::exchange(screen_, screen) != screen) Apply();
}

void HudLayout::Apply() {
  if (!HudConfigManager::IsConfiguring()) Arrange(MinimapSide(), BarsSide());
}

void HudLayout::Arrange(Side minimap, Bars bars) {
  for (Panel& panel : panels_) {
    Place place = panel.own = PlaceWanted(panel);
    const bool isBar = panel.id == "hotbar" || panel.id == "bars" || panel.id == "actions";
    if (isBar && place.anchor.x == 0.5f && bars != Bars::Middle) {
      place.anchor.x = bars == Bars::Left ? 0 : 1;
      place.position.x += bars == Bars::Left ? kFromLeft : -kFromRight;
    }
    if (panel.id == "zoom_slider" && place == panel.home && bars == Bars::Right)
      place.position.y += kOverBars;
    if (MobileControls::Enabled()) MakeRoomForFingers(panel, bars, place);
    if (place.anchor.y == 1 && minimap == Side::Other) place = place.Mirrored();
    place.Give(*panel.rect);
    DraggablePanel::KeepOnScreen(*panel.rect);
  }
  if (bars == Bars::Left || MobileControls::Enabled()) RaiseChatOverBars();
  for (Panel& panel : panels_) panel.shown = Place::Of(*panel.rect);
}

std::optional<Rect> HudLayout::TouchControl(std::string_view name) const {
  const Object* control = touchControls ? touchControls->object().Find(name) : nullptr;
  if (!control) return std::nullopt;
  const Rect area = control->Get<UiRect>()->ScreenArea();
  const UiRect& hud = *Sibling<UiRect>();
  return Rect{hud.FromScreen(area.min) - hud.Area().min, hud.FromScreen(area.max) - hud.Area().min};
}

std::optional<Rect> HudLayout::Stick() {
  const HudLayout* layout = Instance();
  return layout && MobileControls::Enabled() ? layout->TouchControl("ViewStick") : std::nullopt;
}

// What the player has not moved stands beside the stick, and clear of the attack button.
void HudLayout::MakeRoomForFingers(const Panel& panel, Bars side, Place& place) const {
  const auto stick = Stick(), attack = TouchControl("AttackButton");
  const bool isTablet = Sibling<UiRect>()->Size().y > kHeightOfTablets;
  if (panel.id == "tasks" && place == panel.home && !isTablet) place.position = kTasksOfFingers;
  if (panel.id == "chat" && place == panel.home && stick) place.position.x = stick->max.x + kPanelGap;
  if (panel.id != "bars" || side != Bars::Right || panel.own != panel.home || !attack) return;
  const float width = Sibling<UiRect>()->Size().x, half = panel.rect->Size().x / 2;
  place.position.x = std::min(place.position.x, attack->min.x - kPanelGap - half - width);
}

// Where the player has left it to the game. Beside the stick it stands over them as well.
void HudLayout::RaiseChatOverBars() {
  const auto chat = std::ranges::find(panels_, "chat", &Panel::id);
  const auto bars = std::ranges::find(panels_, "bars", &Panel::id);
  if (chat == panels_.end() || bars == panels_.end() || chat->own != chat->home) return;
  const UiRect& parent = *chat->rect->Parent();
  const float top = parent.FromScreen(bars->rect->ScreenArea().max).y;
  const float low = parent.FromScreen(chat->rect->ScreenArea().min).y;
  chat->rect->anchoredPosition.y += std::max(top + kPanelGap - low, 0.0f);
}

std::vector<Rect> HudLayout::TakenAreas() {
  std::vector<Rect> areas;
  const HudLayout* layout = Instance();
  if (!layout) return areas;
  for (const Panel& panel : layout->panels_) {
    // That of the fight has room for many ships, and is mostly empty.
    if (panel.id != "combat" && panel.rect->object().IsActive()) areas.push_back(panel.seen->ScreenArea());
  }
  if (layout->touchControls && MobileControls::Enabled()) {
    for (const auto& control : layout->touchControls->object().children())
      areas.push_back(control->Get<UiRect>()->ScreenArea());
  }
  return areas;
}

void HudLayout::Keep() {
  for (const Panel& panel : panels_) {
    if (Place::Of(*panel.rect) == panel.shown) continue;
    if (Place::Of(*panel.rect) != panel.home) AnchorWhereItStands(*panel.rect);
    const Place place = Place::Of(*panel.rect);
    for (const auto& [value, number] : {std::pair{"x", place.position.x},
                                        {"y", place.position.y},
                                        {"anchorX", place.anchor.x},
                                        {"anchorY", place.anchor.y}})
      Saved().SetFloat(KeyOf(panel, value, HandNow()), number);
  }
  Apply();
}

void HudLayout::ResetAll() {
  for (Panel& panel : panels_) {
    for (const std::string_view hand : {kMouse, kFingers})
      for (const char* value : kPlace) Saved().Delete(KeyOf(panel, value, hand));
    Saved().Delete(KeyOf(panel, "vertical"));
    if (panel.group()) SetVertical(panel, false);
  }
  Apply();
}

// The space before the first and behind the last element goes with the direction.
void HudLayout::SetVertical(const Panel& panel, bool isVertical) {
  UiGroup& group = *panel.group();
  const auto direction = isVertical ? UiGroup::Direction::Column : UiGroup::Direction::Row;
  if (std::exchange(group.direction, direction) == direction) return;
  std::swap(group.padding.left, group.padding.top);
  std::swap(group.padding.right, group.padding.bottom);
}

void HudLayout::ToggleOrientation(const Panel& panel) const {
  const bool isVertical = panel.group()->direction == UiGroup::Direction::Row;
  SetVertical(panel, isVertical);
  Saved().SetInt(KeyOf(panel, "vertical"), isVertical);
}
