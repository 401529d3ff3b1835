#include "game/sea/IsoView.h"

#include "engine/Physics.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"

namespace {

const ProgramLocal<bool> isActive;

int GroundLayer() {
  static const int layer = Scene::LayerByName("IsoGround");
  return layer;
}

}  // namespace

bool IsoView::Active() {
  return *isActive;
}
void IsoView::SetActive(bool active) {
  *isActive = active;
}

Vec2 IsoView::WorldToScreenVec(Vec2 ground) {
  return Active() ? Vec2{ground.x, ground.y * K} : ground;
}
Vec2 IsoView::ScreenToWorldVec(Vec2 screen) {
  return Active() ? Vec2{screen.x, screen.y / K} : screen;
}

Vec2 IsoView::CameraGroundDir(Vec2 logicDir) {
  return Active() ? logicDir.Normalized() : Vec2{logicDir.x, logicDir.y / K}.Normalized();
}

float IsoView::LogicAngleToScreenAngle(float degrees) {
  if (!Active()) return degrees;
  const float angle = degrees * 0.017453292f;
  const Vec2 shown = WorldToScreenVec({std::cos(angle), std::sin(angle)});
  const float screen = std::atan2(shown.y, shown.x) * 57.29578f;
  return screen < 0 ? screen + 360 : screen;
}

void IsoView::MarkGround(Object* object, bool includeChildren) {
  if (!object) return;
  if (includeChildren) {
    object->VisitTree([](Object& each) {
      if (each.layer() == 0 && !each.Get<Collider>()) each.SetLayer(GroundLayer());
    });
  }
  if (!object->Get<Collider>()) object->SetLayer(GroundLayer());
}
