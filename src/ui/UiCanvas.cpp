#include "ui/UiCanvas.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "render/Camera.h"
#include "ui/Interface.h"

UiCanvas& UiCanvas::AddOverScreen(Scene& scene, std::string name, int order) {
  Object& object = scene.Add(std::move(name));
  object.Add<UiRect>();
  UiCanvas& canvas = object.Add<UiCanvas>();
  canvas.order = order;
  canvas.takesPointer = true;
  return canvas;
}

void UiCanvas::PutAbove(Object& element, int order) {
  UiCanvas& canvas = element.Add<UiCanvas>();
  canvas.hasOwnOrder = canvas.takesPointer = true;
  canvas.order = order;
}

void UiCanvas::OnCreate() {
  // From now on there is something to lay out, draw and touch.
  Interface::Current();
}

bool UiCanvas::IsRoot() const {
  const Object* above = object().parent();
  return !above || !above->GetUpwards<UiCanvas>();
}

UiCanvas& UiCanvas::Root() const {
  const auto* root = this;
  for (const Object* at = object().parent(); at; at = at->parent()) {
    if (const auto* canvas = at->Get<UiCanvas>()) root = canvas;
  }
  return const_cast<UiCanvas&>(*root);
}

float UiCanvas::OwnScale() const {
  if (scaling == Scaling::Constant) return factor;
  const Vec2 screen = Input::Current().screenSize;
  const float across = screen.x / reference.x, upwards = screen.y / reference.y;
  const float wholeFits = std::min(across, upwards);
  constexpr float kMostOver =
      1.2f;  // a very long screen still shows five sixths of the reference's short side
  const float scale =
      scaling == Scaling::Match ? std::min(std::sqrt(across * upwards), wholeFits * kMostOver) : wholeFits;
  return std::max(scale, 0.01f);
}

float UiCanvas::ScaleFactor() const {
  const UiCanvas& root = Root();
  if (root.kind == Kind::InWorld) return 1;
  const float own = root.OwnScale();
  if (!root.followsPlayer) return own;
  const Vec2 screen = Input::Current().screenSize;
  const float fits = std::min(screen.x / root.least.x, screen.y / root.least.y);
  return std::min(own * Interface::Current().scale, std::max(own, fits));
}

float UiCanvas::MissingScale() const {
  const UiCanvas& root = Root();
  return root.kind == Kind::InWorld ? 1 : root.OwnScale() * Interface::Current().scale / ScaleFactor();
}

void UiCanvas::FitToScreen() const {
  if (kind != Kind::OverScreen || !IsRoot()) return;
  const float scale = ScaleFactor();
  const Vec2 screen = Input::Current().screenSize;
  UiRect& place = rect();
  place.sizeDelta = screen / scale;
  place.anchoredPosition = screen * place.pivot;
  if (object().localScale() != Vec2{scale, scale}) object().SetLocalScale({scale, scale});
}

Placement UiCanvas::FromWorld() const {
  const Camera* camera = kind == Kind::InWorld ? Camera::Main() : nullptr;
  return camera ? camera->UprightPlacement(object().position().Flat()) : Placement{};
}

std::string UiCanvas::Describe() const {
  return hasOwnOrder || IsRoot() ? Format("order {0}", order) : std::string();
}

std::string UiFade::Describe() const {
  return Format("{0:0.##}", alpha) + (acceptsInput ? "" : ", no input") +
         (blocksPointer ? "" : ", no pointer");
}
