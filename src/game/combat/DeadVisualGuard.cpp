#include "game/combat/DeadVisualGuard.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"
#include "render/Drawable.h"

void DeadVisualGuard::OnAfterFrame() {
  constexpr float kSeconds = 0.8f;
  const float before = sunk_;
  sunk_ = Sibling<PlayerStatsOnline>()->isDead
              ? std::min(1.0f, sunk_ + Clock::Current().FrameStep() / kSeconds)
              : 0;
  if (sunk_ == 0 && before == 0) return;
  for (Drawable* part : object().GetAllBelow<Drawable>()) part->opacity = 1 - sunk_;
}
