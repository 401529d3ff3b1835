#include "game/sea/plates/Nameplate.h"

#include <algorithm>
#include <utility>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "render/Camera.h"
#include "render/Drawable.h"

float Nameplate::ScaleForView() {
  constexpr float kLeastPixelsPerUnit = 20, kLargestFrom = 9;  // half the visible height, in units
  const Camera* camera = Camera::Main();
  if (!camera) return 1;
  return std::max(std::min(camera->size / kLargestFrom, 1.0f), kLeastPixelsPerUnit / camera->PixelsPerUnit());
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
