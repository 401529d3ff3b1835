/*
 * Fades a ship and what hangs below it by its distance from the local player's ship. The opacity
 * glides towards the wanted one in opacity_, which IsInSight reads, while shownOpacity_ keeps the
 * rounded value that the drawables last got.
 */
#include "game/sea/ShipDistanceFade.h"

#include <cmath>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerStealthOnline.h"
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

void ShipDistanceFade::OnAfterFrame() {
  const NetworkIdentity* player = Network::Current().localPlayer();
  if (!player) return;
  // The dead keep the opacity they had.
  if (const auto* stats = Sibling<PlayerStatsOnline>(); stats && stats->isDead) return;
  const float distance = Distance(player->object().position().Flat(), object().position().Flat());
  const bool isHidden = player != Sibling<NetworkIdentity>() && PlayerStealthOnline::IsHidden(object());
  // With the default distances a ship 14.25 units away is half visible: 0.75 / 1.5. Stealth hides
  // others, but not the player's own ship from its captain.
  const float wanted =
      isHidden
          ? 0
          : Clamp01((fadeInvisibleDistance - distance) / (fadeInvisibleDistance - fadeFullVisibleDistance));
  opacity_ = MoveTowards(opacity_, wanted, fadeSpeed * Clock::Current().FrameStep());

  const float opacity = std::round(opacity_ * kSteps) / kSteps;
  const double now = Clock::Current().GameTime();
  // Going through the drawables costs time, so an unchanged value is written again only below full
  // opacity, and then at most once in 0.3 seconds.
  if (opacity == shownOpacity_ && (opacity == 1 || now < nextRefresh_)) return;
  shownOpacity_ = opacity;
  nextRefresh_ = now + kSecondsBetweenRefreshes;
  for (Drawable* part : object().GetAllBelow<Drawable>(Object::Which::All)) part->opacity = opacity;
}
