#include "game/sea/ships/ShipDistanceFade.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/sea/SeaCameraController.h"
#include "net/Network.h"
#include "net/NetworkIdentity.h"
#include "render/Drawable.h"

namespace {

constexpr float kSteps = 250;  // finer ones nobody sees
// What has been added to a ship meanwhile fades with it from then on.
constexpr double kSecondsBetweenRefreshes = 0.3;

}  // namespace

bool ShipDistanceFade::IsInSight(const Object& ship) {
  const auto* fade = ship.Get<ShipDistanceFade>();
  return !fade || fade->opacity_ > 0;
}

float ShipDistanceFade::OpacityOf(const Object& ship) {
  const auto* fade = ship.Get<ShipDistanceFade>();
  return fade ? fade->shownOpacity_ : 1;
}

float ShipDistanceFade::OpacityWanted() const {
  const NetworkIdentity* player = Network::Current().localPlayer();
  if (!player || player == Sibling<NetworkIdentity>()) return 1;
  if (SeaCameraController::SpectateTarget() == &object()) return 1;  // staff see whom they watch
  if (PlayerStealthOnline::IsHidden(object())) return 0;
  const float distance = Distance(player->object().position().Flat(), object().position().Flat());
  return Clamp01((fadeInvisibleDistance - distance) / (fadeInvisibleDistance - fadeFullVisibleDistance));
}

void ShipDistanceFade::OnAfterFrame() {
  constexpr float kSecondsToSink = 0.8f;
  const float step = Clock::Current().FrameStep();
  if (const auto* captain = Sibling<PlayerStatsOnline>())
    sunk = captain->isDead ? std::min(1.0f, sunk + step / kSecondsToSink) : 0;
  if (sunk == 0) opacity_ = MoveTowards(opacity_, OpacityWanted(), fadeSpeed * step);

  const float opacity = std::round(opacity_ * (1 - sunk) * kSteps) / kSteps;
  const double now = Clock::Current().GameTime();
  if (opacity == shownOpacity_ && (opacity == 1 || now < nextRefresh_)) return;
  shownOpacity_ = opacity;
  nextRefresh_ = now + kSecondsBetweenRefreshes;
  for (Drawable* part : object().GetAllBelow<Drawable>(Object::Which::All)) part->opacity = opacity;
}
