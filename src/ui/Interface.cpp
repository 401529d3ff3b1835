#include "ui/Interface.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "render/Picture.h"
#include "ui/KeepsSelection.h"
#include "ui/UiGraphic.h"
#include "ui/UiScroll.h"

namespace {

constexpr double kDoubleClickTime = 0.4, kHoldTime = 0.5;

ProgramLocal<Interface> current;

// How far a pointer may move and still click, in pixels: a fingertip rolls.
float Slip(int pointer) {
  constexpr float kLeast = 10, kOfFinger = 1.5f / 25.4f;  // inches
  return pointer == PointerEvent::kMouse ? kLeast
                                         : std::max(kLeast, kOfFinger * Input::Current().dotsPerInch);
}

// The innermost list that has run on below a finger until now.
Object* HaltedBy(Object* top) {
  if (top && top->GetUpwards<UiScrollbar>()) return nullptr;  // it is pressed as ever
  Object* halted = nullptr;
  for (Object* at = top; at; at = at->parent()) {
    auto* list = at->Get<UiScroll>();
    if (list && list->Halt() && !halted) halted = at;
  }
  return halted;
}

// What lies over the screen to close an open menu is not seen: who presses there means what is behind it.
bool IsSeen(const Object& element) {
  return std::ranges::any_of(element.GetAllBelow<UiGraphic>(),
                             [](const UiGraphic* graphic) { return graphic->color.a > 0; });
}

// What a finger drags: the list that its way leads along, else what it came down on.
Object* DraggedAlong(Object& element, Vec2 way) {
  for (Object* at = &element; at; at = at->parent()) {
    const auto* list = at->Get<UiScroll>();
    // Its scrollbar is none of the content.
    if (!list || !list->IsRunning() || !list->content || !element.IsBelow(list->content->object())) continue;
    const Vec2 range = list->Range();
    const bool isUpright = std::abs(way.y) > std::abs(way.x);
    if (isUpright ? list->isVertical && range.y > 0 : list->isHorizontal && range.x > 0) return at;
  }
  return &element;
}

}  // namespace

Interface& Interface::Current() {
  return *current;
}

Interface::Interface() {
  Program& program = Program::Current();
  program.input.SubscribeForever([this] { FollowInput(); });
  Picture::Current().drawInterface.SubscribeForever([this](DrawList& list) { Draw(list); });
  program.layout.SubscribeForever([] { ArrangeAll(Scene::Current().All<UiArranger>()); });
}

void Interface::LayOutNow(Object& below) {
  ArrangeAll(below.GetAllBelow<UiArranger>());
}

void Interface::Select(Object* object) {
  if (object == selected_.Get()) return;
  if (Object* before = std::exchange(selected_, nullptr).Get()) Send(*before, &HandlesSelection::OnDeselect);
  // Who heard of it may have chosen another one.
  if (selected_) return;
  selected_ = object;
  if (object) Send(*object, &HandlesSelection::OnSelect);
}

// ---- The walk over all that is seen

namespace {

class Walk {
 public:
  explicit Walk(const Interface::Visit& visit) : visit_(visit) {}

  void Enter(const Object& object, UiSurroundings at, const UiRect& rect) {
    const Placement place = rect.PlaceIn(at.size, at.pivot);
    at.toPixels = at.toPixels * place;
    at.size = rect.settledSize();
    at.pivot = rect.pivot;
    const UiMask* mask = nullptr;
    for (const auto& component : object.components()) {
      const bool isOn = component->IsEnabled();
      if (const auto* canvas = CastComponent<UiCanvas>(component.get())) {
        if (!isOn) return;
        at.isOnTouchableCanvas = canvas->takesPointer;
        if (canvas->hasOwnOrder) {
          at.order = canvas->order;
          at.clip.reset();
        }
      } else if (!isOn) {
        continue;
      } else if (const auto* fade = CastComponent<UiFade>(component.get())) {
        at.alpha *= fade->alpha;
        if (!fade->blocksPointer) at.letsPointerThrough = true;
      } else if (const auto* found = CastComponent<UiMask>(component.get())) {
        mask = found;
      }
    }
    for (const auto& component : object.components()) {
      if (!component->IsEnabled()) continue;
      const auto* graphic = CastComponent<UiGraphic>(component.get());
      if (!graphic || (mask && mask->hidesImage)) continue;
      at.number = ++number_;
      visit_(*graphic, at);
    }
    if (mask) {
      const Rect area = Rect::FromSize(-(at.pivot * at.size), at.size).Grown(mask->margin);
      const Rect pixels = at.toPixels.Around(area);
      at.clip = at.clip ? at.clip->Intersection(pixels) : pixels;
    }
    for (const auto& child : object.children()) {
      if (!child->IsActiveSelf()) continue;
      if (const UiRect* below = child->Get<UiRect>()) Enter(*child, at, *below);
    }
  }

 private:
  const Interface::Visit& visit_;
  uint64_t number_ = 0;
};

}  // namespace

void Interface::VisitGraphics(const Visit& visit) const {
  Walk walk(visit);
  for (const UiCanvas* canvas : Scene::Current().All<UiCanvas>()) {
    if (!canvas->IsEnabled() || !canvas->IsRoot()) continue;
    canvas->FitToScreen();
    UiSurroundings at;
    at.order = canvas->order;
    if (canvas->kind == UiCanvas::Kind::InWorld) {
      const Object* above = canvas->object().parent();
      if (above) {
        const Vec2 origin = above->ToWorld({}).Flat();
        at.toPixels = {origin, above->ToWorld({1, 0}).Flat() - origin,
                       above->ToWorld({0, 1}).Flat() - origin};
      }
      at.toPixels = canvas->FromWorld() * at.toPixels;
    }
    walk.Enter(canvas->object(), at, canvas->rect());
  }
}

void Interface::Draw(DrawList& list) const {
  const Rect screen = {{}, Input::Current().screenSize};
  std::vector<DrawVertex> corners;
  VisitGraphics([&](const UiGraphic& graphic, const UiSurroundings& at) {
    const Color tint = graphic.Tint() * Color{1, 1, 1, at.alpha};
    if (tint.a * graphic.color.a <= 0.001f) return;
    const Rect area = Rect::FromSize(-(at.pivot * at.size), at.size);
    const Rect seen = at.clip ? at.clip->Intersection(screen) : screen;
    if (!at.toPixels.Around(graphic.Extent(area)).Overlaps(seen)) return;
    corners.clear();
    graphic.Draw({list,
                  at,
                  {.pass = DrawPass::Interface, .layer = at.order, .number = at.number},
                  tint,
                  area,
                  corners});
  });
}

// ---- The pointer

std::vector<Object*> Interface::HitsAt(Vec2 pixel) const {
  struct Hit {
    int order;
    uint64_t number;
    Object* object;
  };
  std::vector<Hit> hits;
  VisitGraphics([&](const UiGraphic& graphic, const UiSurroundings& at) {
    if (graphic.TakesPointerAt(pixel, at)) hits.push_back({at.order, at.number, &graphic.object()});
  });
  std::sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) {
    return std::pair(a.order, a.number) > std::pair(b.order, b.number);
  });
  std::vector<Object*> objects;
  for (const Hit& hit : hits) objects.push_back(hit.object);
  return objects;
}

bool Interface::IsPointerOver(int pointer) const {
  const auto found = pointers_.find(pointer);
  return found != pointers_.end() && found->second.isOverElement;
}

bool Interface::IsPressing(const Object& below) const {
  const auto isBelow = [&below](const auto& press) {
    return press.second.clicked && press.second.clicked->IsBelow(below);
  };
  return std::ranges::any_of(
      pointers_, [&](const auto& pointer) { return std::ranges::any_of(pointer.second.presses, isBelow); });
}

void Interface::ForgetPresses(const Object& below) {
  for (auto& [id, pointer] : pointers_) {
    for (auto& [button, press] : pointer.presses) {
      if (press.clicked && press.clicked->IsBelow(below)) press.Forget();
    }
  }
}

void Interface::Press::Forget() {
  clicked = otherClicked = selected = nullptr;
  selects = false;
}

void Interface::FollowInput() {
  const Input& input = Input::Current();
  std::erase_if(pointers_, [&input](const auto& pointer) {
    const auto isSame = [&pointer](const Finger& finger) {
      return finger.id == pointer.first && !finger.wentDown;
    };
    return pointer.first != PointerEvent::kMouse && std::ranges::none_of(input.fingers, isSame);
  });
  const auto follow = [&](int id, Vec2 at, bool isThere, float wheel, const auto& wentDown,
                          const auto& wentUp, int buttons) {
    Pointer& pointer = pointers_.try_emplace(id, Pointer{.position = at}).first->second;
    PointerEvent event;
    event.pointer = id;
    event.position = at;
    event.movement = at - std::exchange(pointer.position, at);
    event.wheel = wheel;
    const std::vector<Object*> hits = isThere ? HitsAt(at) : std::vector<Object*>();
    const Ref<Object> top = hits.empty() ? nullptr : hits.front();
    // What a double click was meant for may be gone by its end, and the sea behind it should not have the
    // rest.
    pointer.isOverElement = !hits.empty() || (wentDown(0) && EndsDoubleClick(event));
    Hover(pointer, event, top.Get());
    for (int button = 0; button < buttons; ++button) {
      event.button = button;
      if (wentDown(button)) {
        event.pressPosition = at;
        Down(pointer, event, top.Get());
      }
      Press& press = pointer.presses[button];
      event.pressPosition = press.at;
      if (press.isDown) Drag(press, event);
      if (press.isDown && id != PointerEvent::kMouse) Hold(pointer, press, event);
      if (press.isDown && wentUp(button)) Up(pointer, event, top.Get());
    }
    event.button = 0;
    if (wheel == 0) return;
    if (Object* handler = FindHandler<HandlesWheel>(top.Get())) Send(*handler, &HandlesWheel::OnWheel, event);
  };
  follow(
      PointerEvent::kMouse, input.mouse, input.isMouseInside, input.wheel,
      [&](int button) { return input.ButtonWentDown(button); },
      [&](int button) { return input.ButtonWentUp(button); }, 3);
  for (const Finger& finger : std::vector<Finger>(input.fingers)) {
    follow(
        finger.id, finger.at, true, 0, [&](int) { return finger.wentDown; },
        [&](int) { return finger.wentUp; }, 1);
    if (!finger.wentUp) continue;
    PointerEvent event;
    event.pointer = finger.id;
    event.position = finger.at;
    Hover(pointers_[finger.id], event, nullptr);
  }
}

bool Interface::EndsDoubleClick(const PointerEvent& event) const {
  return Clock::Current().UnscaledTime() - lastClickTime_ < kDoubleClickTime &&
         Distance(lastClickPlace_, event.position) < Slip(event.pointer);
}

void Interface::Hover(Pointer& pointer, PointerEvent& event, Object* top) {
  std::vector<Ref<Object>> chain;
  for (Object* at = top; at; at = at->parent()) chain.emplace_back(at);
  const std::vector<Ref<Object>> before = std::exchange(pointer.entered, chain);
  const auto has = [](const std::vector<Ref<Object>>& objects, const Ref<Object>& object) {
    return std::find(objects.begin(), objects.end(), object) != objects.end();
  };
  for (const Ref<Object>& object : before) {
    if (object && !has(chain, object)) Send(*object, &HandlesHover::OnPointerExit, event);
  }
  for (const Ref<Object>& object : chain) {
    if (object && !has(before, object)) Send(*object, &HandlesHover::OnPointerEnter, event);
  }
}

void Interface::Down(Pointer& pointer, PointerEvent& event, Object* top) {
  Press& press = pointer.presses[event.button] = Press{};
  press.isDown = true;
  press.at = event.position;
  if (Object* list = event.pointer == PointerEvent::kMouse ? nullptr : HaltedBy(top)) {
    // What has come below the finger was not meant. It may go on scrolling.
    press.dragged = *list;
    return;
  }
  // The rest of a double click was meant for what has closed, and not for what lay behind that.
  const auto isTop = [top](const Ref<Object>& behind) { return top && behind.Get() == top; };
  if (event.button == 0 && EndsDoubleClick(event) && std::ranges::any_of(behindLastClick_, isTop)) return;
  press.pressed = FindHandler<HandlesPress>(top);
  press.clicked = event.button == 0 ? FindHandler<HandlesClick>(top) : nullptr;
  press.otherClicked = FindHandler<HandlesOtherClick>(top);
  press.dragged = event.button == 0 ? FindHandler<HandlesDrag>(top) : nullptr;
  press.since = Clock::Current().UnscaledTime();
  // A press anywhere else takes the keyboard from a text field.
  press.selected = FindHandler<HandlesSelection>(top);
  press.selects = !top || !top->GetUpwards<KeepsSelection>();
  if (press.selects && event.pointer == PointerEvent::kMouse) Select(press.selected.Get());
  if (press.pressed) Send(*press.pressed, &HandlesPress::OnPointerDown, event);
}

void Interface::Drag(Press& press, PointerEvent& event) {
  if (!press.dragged) return;
  const bool begins = !press.isDragging;
  if (begins) {
    const Vec2 way = event.position - press.at;
    if (way.Length() < Slip(event.pointer)) return;
    if (event.pointer != PointerEvent::kMouse) press.dragged = DraggedAlong(*press.dragged, way);
    press.isDragging = true;
    press.clicked = press.otherClicked = nullptr;
  }
  event.dragged = press.dragged;
  if (begins) {
    // What was pressed is let go when another object takes the drag.
    if (press.pressed && press.pressed != press.dragged) {
      Send(*press.pressed, &HandlesPress::OnPointerUp, event);
      press.pressed = nullptr;
    }
    Send(*press.dragged, &HandlesDrag::OnDragBegin, event);
  }
  if (press.dragged && event.movement != Vec2{}) Send(*press.dragged, &HandlesDrag::OnDrag, event);
}

void Interface::Hold(const Pointer& pointer, Press& press, const PointerEvent& event) {
  if (Clock::Current().UnscaledTime() < press.since + kHoldTime) return;
  if (press.otherClicked) {
    press.clicked = nullptr;  // it was no tap
    Send(*std::exchange(press.otherClicked, nullptr), &HandlesOtherClick::OnOtherClick);
  }
  const auto explains = [](const Ref<Object>& object) {
    return object && std::ranges::any_of(object->components(), [](const auto& component) {
             const auto* hint = CastComponent<ExplainsItself>(component.get());
             return hint && component->IsRunning() && hint->HasHint();
           });
  };
  if (!press.clicked || std::ranges::none_of(pointer.entered, explains)) return;
  // Who has read what it does sees that it will not be done.
  if (press.pressed == std::exchange(press.clicked, nullptr))
    Send(*std::exchange(press.pressed, nullptr), &HandlesPress::OnPointerUp, event);
}

void Interface::Up(Pointer& pointer, PointerEvent& event, Object* top) {
  // A handler may start another press, so this one is taken out first.
  const Press press = std::exchange(pointer.presses[event.button], Press{});
  if (press.pressed) Send(*press.pressed, &HandlesPress::OnPointerUp, event);
  if (press.isDragging) {
    event.dragged = press.dragged;
    if (Object* target = FindHandler<HandlesDrop>(top)) Send(*target, &HandlesDrop::OnDrop, event);
    if (press.dragged) Send(*press.dragged, &HandlesDrag::OnDragEnd, event);
    event.dragged = nullptr;
    return;
  }
  if (press.selects && event.pointer != PointerEvent::kMouse) Select(press.selected.Get());
  if (event.button == 1 && press.otherClicked &&
      press.otherClicked.Get() == FindHandler<HandlesOtherClick>(top))
    Send(*press.otherClicked, &HandlesOtherClick::OnOtherClick);
  if (!press.clicked || press.clicked.Get() != FindHandler<HandlesClick>(top)) return;
  const bool isRepeated = pointer.lastClicked == press.clicked && EndsDoubleClick(event);
  pointer.clicks = isRepeated ? pointer.clicks + 1 : 1;
  pointer.lastClicked = press.clicked;
  event.clicks = pointer.clicks;
  lastClickTime_ = Clock::Current().UnscaledTime();
  lastClickPlace_ = event.position;
  behindLastClick_.clear();
  if (IsSeen(*press.clicked)) {
    for (Object* hit : HitsAt(event.position)) {
      if (hit != press.clicked.Get() && !hit->IsBelow(*press.clicked)) behindLastClick_.emplace_back(*hit);
    }
  }
  Send(*press.clicked, &HandlesClick::OnPointerClick, event);
}
