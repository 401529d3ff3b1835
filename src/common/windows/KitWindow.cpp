#include "common/windows/KitWindow.h"

#include <algorithm>
#include <cmath>

#include "common/localization/HudUi.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/KitLayer.h"
#include "common/windows/MobileControls.h"
#include "common/windows/SleepsAtFirst.h"
#include "common/windows/UIAudioManager.h"
#include "common/windows/WindowDrag.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"

namespace {

struct LastEscape {
  int64_t frame = -1;
};
const ProgramLocal<LastEscape> lastEscape;
const ProgramLocal<Event<>> opened;

// Brings a window above the others where it is pressed, whatever takes the press.
class ComesToFront : public Component, public HandlesHover {
 public:
  void OnPointerEnter(const PointerEvent& event) override {
    isHovered_ = true;
    // A finger comes when it presses.
    if (event.pointer != PointerEvent::kMouse) object().MoveToEnd();
  }
  void OnPointerExit(const PointerEvent&) override { isHovered_ = false; }
  void OnDisable() override { isHovered_ = false; }
  void OnFrame() override {
    if (isHovered_ && Input::Current().ButtonWentDown(0)) object().MoveToEnd();
  }

 private:
  bool isHovered_ = false;
};

}  // namespace

void TakesEscape::OnEnable() {
  since_ = Clock::Current().FrameNumber();
  hears_ = false;  // the key that closed it the last time
}

// Text fields and lists act on the key, and free it, after the frame.
void TakesEscape::OnFrame() {
  hears_ = Input::Current().WentDown("Escape") && !InputBlocker::IsTyping();
}

void TakesEscape::OnAfterFrame() {
  const int64_t frame = Clock::Current().FrameNumber();
  if (!hears_ || lastEscape->frame == frame) return;
  for (const TakesEscape* other : scene().All<TakesEscape>()) {
    if (other->since_ > since_) return;
  }
  lastEscape->frame = frame;
  onEscape.Raise();
}

int64_t KitWindow::LastEscFrame() {
  return lastEscape->frame;
}

Event<>& KitWindow::Opened() {
  return *opened;
}

void KitWindow::BuildAnew() {
  for (KitWindow* window : Scene::Current().All<KitWindow>(Object::Which::All)) window->isOutdated_ = true;
}

int KitWindow::OpenCount() {
  int count = 0;
  for (const KitWindow* window : Scene::Current().All<KitWindow>(Object::Which::All))
    count += window->IsOpen();
  return count;
}

bool KitWindow::CloseAt(Vec2 pixel) {
  bool isAny = false;
  for (KitWindow* window : Scene::Current().All<KitWindow>(Object::Which::All)) {
    if (!window->IsOpen() || !window->window_->ScreenArea().Contains(pixel)) continue;
    window->Close();
    isAny = true;
  }
  return isAny;
}

float KitWindow::UpperEdge(float from, float to) {
  float edge = 0;
  for (const KitWindow* window : Scene::Current().All<KitWindow>(Object::Which::All)) {
    if (!window->IsOpen()) continue;
    const Rect bar = window->titleBar_->Sibling<UiRect>()->ScreenArea();
    if (bar.min.x < to && bar.max.x > from) edge = std::max(edge, bar.max.y);
  }
  return edge;
}

// ---- Opening and closing

void KitWindow::Open() {
  // Not every text in it follows the language by itself.
  if (root_ && !IsOpen() && (isOutdated_ || language_ != HudUi::Lang())) root_->object().Destroy();
  if (!root_) Build();
  if (!root_) return;
  root_->object().SetActive(true);
  root_->object().MoveToEnd();
  FitToScreen();
  titleBar_->BringBack();
  UIAudioManager::PlayOpen();
  OnOpened();
  nextShow_ = 0;
  ShowIfDue();
  Opened().Raise();
}

void KitWindow::OpenByItself() {
  Open();
  if (IsOpen()) SleepsAtFirst::Begin(window_->object());
}

void KitWindow::Close() {
  if (!IsOpen()) return;
  if (auto* layer = root_->object().GetBelow<KitLayer>()) layer->Close();
  root_->object().SetActive(false);
  UIAudioManager::PlayClose();
}

void KitWindow::Toggle() {
  if (IsOpen())
    Close();
  else
    Open();
}

void KitWindow::OnDestroy() {
  if (root_) root_->object().Destroy();
}

void KitWindow::OnFrame() {
  if (!IsOpen()) return;
  // All of them close, and the captain is back at sea.
  if (Input::Current().WentDown("Escape") && !InputBlocker::IsTyping() && !scene().First<TakesEscape>()) {
    lastEscape->frame = Clock::Current().FrameNumber();
    return Close();
  }
  FitToScreen();
  ShowIfDue();
  Tick();
}

void KitWindow::FitToScreen() {
  constexpr Vec2 kAround = {12, 66};  // the title bar, and a rim
  const UiCanvas& canvas = root_->object().Get<UiCanvas>()->Root();
  canvas.FitToScreen();
  const Vec2 room = canvas.rect().sizeDelta, needed = window_->sizeDelta + kAround;
  const float scale = std::min({canvas.MissingScale(), room.x / needed.x, room.y / needed.y});
  if (window_->object().localScale() != Vec2{scale, scale}) window_->object().SetLocalScale({scale, scale});
  // Where the player has not moved it from its place.
  if (window_->anchoredPosition == home_) window_->anchoredPosition = HomeIn(room, scale);
  home_ = HomeIn(room, scale);
}

// At its place, but as much higher as leaves the hull's bar and the buttons of the fight free. A window that
// has no room between them and the top bar still stands on the screen.
Vec2 KitWindow::HomeIn(Vec2 room, float scale) const {
  constexpr float kBars = 238, kTopBar = 58, kTitle = 33, kRim = 6;
  const Vec2 usual = Place(), half = window_->sizeDelta * (scale / 2);
  const float overBars = kBars + half.y - room.y / 2,
              belowTopBar = room.y / 2 - kTopBar - kTitle * scale - half.y;
  const float aside = std::max(0.0f, room.x / 2 - half.x - kRim * scale);
  return {std::clamp(usual.x, -aside, aside),
          std::max(std::min(std::max(usual.y, overBars), belowTopBar), std::ceil(half.y - room.y / 2))};
}

void KitWindow::ShowIfDue() {
  constexpr double kInterval = 0.25;
  const double now = Clock::Current().UnscaledTime();
  if (now < nextShow_) return;
  nextShow_ = now + kInterval;
  ShowNow();
}

// ---- Building

// The play screen's canvas is the lowest one that takes the pointer; notices and covers lie above it.
UiCanvas* KitWindow::FindCanvas() const {
  UiCanvas* lowest = nullptr;
  for (UiCanvas* canvas : scene().All<UiCanvas>()) {
    if (!canvas->IsRoot() || !canvas->takesPointer || canvas->kind != UiCanvas::Kind::OverScreen) continue;
    if (!lowest || canvas->order < lowest->order) lowest = canvas;
  }
  return lowest;
}

void KitWindow::Build() {
  const UiCanvas* canvas = FindCanvas();
  if (!canvas) return LogWarning("[{}] stays shut: the scene has no canvas for windows", TypeName());
  if (!UiKit::Ready()) return LogWarning("[{}] stays shut: the pictures of windows are missing", TypeName());
  language_ = HudUi::Lang();
  isOutdated_ = false;
  canvas->object().Build(std::string(TypeName()), [this](Object& object) {
    UiRect& root = object.Add<UiRect>().Stretch();
    root_ = root;
    UiCanvas::PutAbove(object, SortOrder());
    object.Add<ComesToFront>();

    UiImage& frame = UiKit::Img("Window", root, "win_bg", true);
    window_ = frame.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, home_ = {}, Size());

    UiImage& bar = UiKit::Img("TitleBar", *window_, "win_title", true);
    bar.rect().anchorMin = {0, 1};
    bar.rect().anchorMax = {1, 1};
    bar.rect().pivot = {0.5f, 0};
    bar.rect().SetOffsets({0, -1}, {0, 33});
    titleBar_ = bar.object().Add<WindowDrag>();
    titleBar_->target = window_;

    const TitlePair title = Title();
    UiLabel& name = UiKit::Txt("Title", bar.rect(), HudUi::L(title.turkish, title.english), 17, UiKit::Title,
                               {TextSide::Left, TextHeight::Glyphs});
    name.rect().Stretch(14, 0, 48, 0);
    name.style.characterSpacing = 1.5f;
    name.style.font = Fonts::Load(Fonts::kTitles);
    name.shadowOffset = {0, -1};
    name.shadow = Color::Hex(0x050A16);

    UiButton& close =
        UiKit::Btn("Close", bar.rect(), "", UiKit::Variant::Normal, {*this, [this] { Close(); }});
    const float closeSize = MobileControls::Enabled() ? 32 : 26;
    close.rect().Put({1, 0.5f}, {1, 0.5f}, {-4, 0}, {closeSize, closeSize});
    if (MobileControls::Enabled()) close.target->pointerMargins = {-8, -4, -4, -8};
    UiKit::Set(close.object().Get<UiImage>(), "close", false);

    body_ = UiRect::Add(*window_, "Body").Stretch(10, 10, 10, 10);
    BuildContent(*body_);
  });
  root_->object().SetActive(false);
}

// ---- For the content

UiRect& KitWindow::Box(UiRect& rect, float x, float y, float width, float height) {
  rect.anchorMin = {0, height > 0 ? 1.0f : 0.0f};
  rect.anchorMax = {width > 0 ? 0.0f : 1.0f, 1};
  rect.pivot = {0, 1};
  rect.SetOffsets({x, height > 0 ? -y - height : -height}, {width > 0 ? x + width : width, -y});
  return rect;
}

UiImage& KitWindow::Panel(std::string name, UiRect& parent, std::string_view sprite) {
  return UiKit::Img(std::move(name), parent, sprite);
}

UiLabel& KitWindow::Label(std::string name, UiRect& parent, std::string text, float size, Color color,
                          TextAlign align) {
  return UiKit::Txt(std::move(name), parent, std::move(text), size, color, align);
}

UiLabel& KitWindow::Note(UiRect& parent, std::string text, float y, float height) {
  UiLabel& note = Label("Info", parent, std::move(text), 14, UiKit::Sub, {TextSide::Left, TextHeight::Top});
  note.style.wraps = true;
  note.style.minSize = 11;
  Box(note.rect(), 12, y, -12, height);
  return note;
}

UiLabel& KitWindow::Section(UiRect& parent, std::string_view turkish, std::string_view english, float x,
                            float y, float width) {
  UiLabel& label = Label("Section", parent, HudUi::Capitals(HudUi::L(turkish, english)), 12, UiKit::Sub);
  Box(label.rect(), x, y, width, 20);
  label.style.characterSpacing = 3;
  return label;
}

void KitWindow::Clear(UiRect& parent) {
  parent.object().DestroyChildren();
}

void KitWindow::StartAtTop(const UiRect& inside) {
  if (auto* scroll = inside.object().GetUpwards<UiScroll>()) scroll->SetPosition({0, 1});
}

UiGroup& KitWindow::Vertical(UiRect& content, float spacing, float pad) {
  UiGroup& group = content.object().Add<UiGroup>();
  group.spacing = spacing;
  group.padding = {pad, pad, pad, pad};
  group.stretchesHeight = false;
  content.object().Add<UiFitContent>().height = true;
  return group;
}

void KitWindow::Cells(UiRect& content, int columns, Vec2 size, float spacing) {
  auto& grid = content.object().Add<UiGrid>();
  grid.columns = columns;
  grid.cell = size;
  grid.spacing = {spacing, spacing};
  grid.padding = {4, 4, 4, 4};
  content.object().Add<UiFitContent>().height = true;
}

UiRect& KitWindow::Row(UiRect& content, float height, std::string_view sprite) {
  UiImage& row = UiKit::Img("Row", content, sprite);
  row.object().Add<UiLayoutItem>().preferred.y = height;
  return row.rect();
}

UiRect& KitWindow::Block(UiRect& content, float height) {
  UiRect& row = UiRect::Add(content, "Block");
  row.object().Add<UiLayoutItem>().preferred.y = height;
  return row;
}

UiLabel& KitWindow::Heading(UiRect& content, std::string_view text) {
  UiLabel& label = Label("Heading", Block(content, 26), HudUi::Capitals(text), 12, UiKit::Title,
                         {TextSide::Left, TextHeight::Bottom});
  label.style.characterSpacing = 2;
  label.rect().Stretch(6, 4, 6, 0);
  return label;
}
