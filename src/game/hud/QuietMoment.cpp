#include "game/hud/QuietMoment.h"

#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/KitWindow.h"
#include "engine/Scene.h"
#include "game/accounts/view/LoadingScreenUI.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/hud/CombatInfoPanelUI.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/sea/PhotoMode.h"
#include "game/social/SocialNet.h"

namespace {

bool IsBusy() {
  Scene& sea = Scene::Current();
  const auto* ship = OfOwnShip<PlayerStatsOnline>();
  const auto* photos = sea.First<PhotoMode>();
  const auto* fight = sea.First<CombatInfoPanelUI>();
  const auto* wayOut = sea.First<TopPanelUI>();
  return !ship || ship->isDead || OfOwnShip<PlayerRepairOnline>()->isRepairing ||
         OfOwnShip<ShipMovement>()->IsMoving() || KitWindow::OpenCount() > 0 || sea.First<TakesEscape>() ||
         InputBlocker::IsTyping() || sea.First<LoadingScreenUI>() ||
         sea.First<TalismanChannelCountdownUI>() || (photos && photos->IsActive()) || !fight ||
         fight->IsFighting() || SocialNet::Now().Duel.active || (wayOut && wayOut->IsCountingDown());
}

}  // namespace

void QuietMoment::AddTo(Scene& sea) {
  sea.Add("QuietMoment").Add<QuietMoment>();
}

bool QuietMoment::HasLasted(double seconds) {
  constexpr double kBetweenWindows = 20;
  const auto* moment = Scene::Current().First<QuietMoment>();
  const double now = Clock::Current().UnscaledTime();
  return IsFreeSince(seconds) && now > moment->openAt_ + kBetweenWindows;
}

bool QuietMoment::IsFreeSince(double seconds) {
  const auto* moment = Scene::Current().First<QuietMoment>();
  return moment && Clock::Current().UnscaledTime() > moment->busyAt_ + seconds;
}

void QuietMoment::Open(KitWindow& window) {
  window.OpenByItself();
  if (auto* moment = Scene::Current().First<QuietMoment>()) moment->opened_ = window;
}

void QuietMoment::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  if (IsBusy()) busyAt_ = now;
  if (opened_ && opened_->IsOpen()) openAt_ = now;
}
