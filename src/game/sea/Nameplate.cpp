#include "game/sea/Nameplate.h"

#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/sea/ShipDistanceFade.h"
#include "render/Camera.h"
#include "render/Drawable.h"

float Nameplate::ScaleForView() {
  constexpr float kLeastPixelsPerUnit = 20;
  const Camera* camera = Camera::Main();
  return camera ? std::fmax(1, kLeastPixelsPerUnit / camera->PixelsPerUnit()) : 1;
}

void Nameplate::OnAfterFrame() {
  constexpr float kPerSecond = 4;
  const float scale = ScaleForView();
  if (object().localScale().x != scale) object().SetLocalScale({scale, scale});

  const float before =
      std::exchange(strength_, MoveTowards(strength_, brightness, kPerSecond * Clock::Current().FrameStep()));
  if (before == 1 && strength_ == 1) return;
  const float ship = ShipDistanceFade::OpacityOf(*object().parent());
  for (Drawable* part : object().GetAllBelow<Drawable>(Object::Which::All)) part->opacity = ship * strength_;
}
