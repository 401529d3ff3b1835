#include "render/Camera.h"

#include "engine/Input.h"
#include "engine/Scene.h"
#include "render/Picture.h"

Camera* Camera::Main() {
  for (Camera* camera : Scene::Current().All<Camera>()) {
    if (camera->IsRunning()) return camera;
  }
  return nullptr;
}

void Camera::OnCreate() {
  Picture::Current();
}

Rect Camera::PixelView() const {
  const Vec2 screen = Input::Current().screenSize;
  return {view.min * screen, view.max * screen};
}

Placement Camera::GroundPlacement() const {
  const float scale = PixelsPerUnit();
  const Vec2 perUnit = {scale, scale * groundHeight};
  return {PixelView().Center() - object().position().Flat() * perUnit, {perUnit.x, 0}, {0, perUnit.y}};
}

Placement Camera::UprightPlacement(Vec2 foot) const {
  const float scale = PixelsPerUnit();
  return {ToScreen(foot) - foot * scale, {scale, 0}, {0, scale}};
}
