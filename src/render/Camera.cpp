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
  const Placement turned = {{}, Rotate({1, 0}, groundTurn) * perUnit, Rotate({0, 1}, groundTurn) * perUnit};
  return {PixelView().Center() - turned(object().position().Flat()), turned.right, turned.up};
}

Placement Camera::UprightPlacement(Vec2 foot) const {
  const float scale = PixelsPerUnit();
  return {ToScreen(foot) - foot * scale, {scale, 0}, {0, scale}};
}
