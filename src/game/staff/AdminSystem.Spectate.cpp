#include "game/staff/AdminSystem.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/staff/CaptainsShipParts.h"

void AdminSystem::CmdAdminSpectate(int32_t targetAccountId) {
  if (targetAccountId == Captain::Of(object()).account) return Answer("Kendini izleyemezsin.");
  DoTo(targetAccountId, [=, this](Object&, const std::string& name) {
    auto& stats = PartOf<PlayerStatsOnline>(object());
    auto& stealth = PartOf<PlayerStealthOnline>(object());
    if (!watch_) {
      watch_ = Watch{.timer = Every(0.5, 0.5, [this] { ServerSpectateFollow(); }),
                     .hiddenUntil = stealth.invisibleActive ? stealth.invisibleEndTime.Get() : 0,
                     .hiddenBy = stealth.HiddenBy(),
                     .wasGod = stats.adminGodMode};
    }
    watch_->target = targetAccountId;
    stealth.ServerHide(kHiddenSeconds, PlayerStealthOnline::By::Staff);
    stats.adminGodMode = true;
    if (stats.isDead) stats.ServerAdminRestoreFull();
    PartOf<MapLocationOnline>(object()).seesHiddenShips = true;
    ServerSpectateFollow();
    ToOwner<&AdminSystem::TargetAdminSpectate>(targetAccountId, name);
    return std::string();
  });
}

void AdminSystem::CmdAdminStopSpectate() {
  ServerEndSpectate();
}

void AdminSystem::ServerSpectateFollow() {
  constexpr float kSpectateFollowDistance = 12;
  if (!connection()) return;  // the ship waits for him, and nobody may see beside whom
  const Captain captain = Captain::AtSea(watch_->target);
  if (!captain || !captain.ship->owner()) {
    Answer("İzlenen oyuncu oyundan çıktı.");
    return ServerEndSpectate();
  }
  Object& ship = captain.ship->object();
  const Vec2 place = ship.position().Flat();
  const auto& there = PartOf<MapLocationOnline>(ship);
  const bool isSameMap = PartOf<MapLocationOnline>(object()).IsSameMap(&there);
  if (isSameMap && Distance(object().position().Flat(), place) < kSpectateFollowDistance) return;
  ServerPlaceShip(object(), there.mapNumber, there.mapLayer, place);
}

void AdminSystem::ServerEndSpectate() {
  if (!watch_) return;
  const Watch before = *std::exchange(watch_, std::nullopt);
  CancelTimer(before.timer);
  auto& stealth = PartOf<PlayerStealthOnline>(object());
  const double stillHidden = before.hiddenUntil - Clock::Current().NetworkTime();
  if (stillHidden > 0)
    stealth.ServerHide(stillHidden, before.hiddenBy);
  else
    stealth.ServerBreakInvisible();
  PartOf<PlayerStatsOnline>(object()).adminGodMode = before.wasGod;
  PartOf<MapLocationOnline>(object()).seesHiddenShips = false;
  ToOwner<&AdminSystem::TargetAdminSpectate>(0, "");
}
