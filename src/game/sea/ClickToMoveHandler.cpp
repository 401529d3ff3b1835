#include "game/sea/ClickToMoveHandler.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/islands/view/IslandInfoPanelUI.h"
#include "game/islands/view/IslandOwnerWorldUI.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/sea/ClickMarker.h"
#include "game/sea/SeaPointer.h"
#include "game/sea/ships/ShipLocalPrediction.h"
#include "game/social/DuelManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "render/Camera.h"

namespace {

constexpr double kHoldSendInterval = 0.2;  // five orders a second, which the server just admits
constexpr double kLongestClick = 0.3;      // a slow hand does not steer yet
constexpr float kHoldSteerLead = 6, kHoldSteerMinDistance = 0.6f;

Vec2 PointerOnSea() {
  return Camera::Main()->ToGround(SeaPointer::Current().at);
}

}  // namespace

void ClickToMoveHandler::OnOwnerStart() {
  movement_ = Sibling<ShipMovement>();
  prediction_ = Sibling<ShipLocalPrediction>();
}

void ClickToMoveHandler::OnFrame() {
  if (!IsOwner() || !movement_) return;
  ExplainStop();
  const SeaPointer& pointer = SeaPointer::Current();
  if (pointer.isClicked)
    HandleClick(pointer.isRightClick);
  else
    HandleHoldSteer();
}

bool ClickToMoveHandler::HearsPointer() const {
  return Camera::Main() && movement_->CanIssueLocalMove() && !InputBlocker::IsTyping() &&
         SeaPointer::Current().isOverSea;
}

// A click on a ship chooses it. Who wants to sail there clicks a guildmate with whom he has no duel, or any
// captain with the other button.
bool ClickToMoveHandler::IsForTargeting(bool isRightClick) const {
  const auto* targeting = Sibling<PlayerTargeting>();
  const Combatant* target = targeting ? targeting->TargetUnderPointer() : nullptr;
  if (!target) return false;
  if (target->kind() != Combatant::Kind::CaptainsShip) return true;
  const Object& ship = target->object();
  return !isRightClick &&
         (!PlayerGuildOnline::AreFleetMates(object(), ship) || DuelManager::AreDueling(object(), ship));
}

// A click that does nothing would look like a fault.
void ClickToMoveHandler::ExplainRepair() const {
  const auto* repair = Sibling<PlayerRepairOnline>();
  if (!repair || !repair->IsDeafToOrders()) return;
  if (MobileControls::Enabled())
    return RewardMessageUI::Notify(
        HudUi::L("Tamir sırasında gemin yerinde durur. Çekiç tamiri bitirir.",
                 "Your ship lies still while it is repaired. The hammer ends the repair."));
  RewardMessageUI::Notify(
      Format(HudUi::L("Tamir sırasında gemin yerinde durur. {0} tamiri bitirir.",
                      "Your ship lies still while it is repaired. {0} ends the repair."),
             SettingsControlsUI::KeyToDisplay(SettingsControlsUI::GetSavedKey("Repair"))));
}

// The server may have begun the repair before it heard of the click.
void ClickToMoveHandler::ExplainStop() {
  constexpr double kRecent = 1;
  const auto* repair = Sibling<PlayerRepairOnline>();
  const bool isDeaf = repair && repair->IsDeafToOrders();
  const bool wasDeaf = std::exchange(wasDeaf_, isDeaf);
  if (isDeaf && !wasDeaf && Clock::Current().RealTime() < sentAt_ + kRecent) ExplainRepair();
}

void ClickToMoveHandler::HandleClick(bool isRightClick) {
  if (!HearsPointer()) return ExplainRepair();
  if (IsForTargeting(isRightClick)) return;
  if (const int32_t island = IslandOwnerWorldUI::IslandAt(SeaPointer::Current().at); island && !isRightClick)
    return scene().First<IslandInfoPanelUI>()->ShowIsland(island);
  // A click past the map's edge leads to the edge.
  const Vec2 target = movement_->GetMyMapBounds().Clamp(PointerOnSea());
  if (movement_->IsClickBlockedByLand(target)) return;
  ClickMarker::Show(target, object());
  Send(target);
  nextHoldSend_ = Clock::Current().RealTime() + kLongestClick;
  isSteering_ = !isRightClick;
}

void ClickToMoveHandler::HandleHoldSteer() {
  if (!isSteering_) return;
  if (!SeaPointer::Current().isHeld) {
    isSteering_ = false;
    return;
  }
  if (Clock::Current().RealTime() < nextHoldSend_ || !HearsPointer()) return;
  const Vec2 pointer = PointerOnSea(), ship = object().position().Flat();
  const float distance = Distance(pointer, ship);
  if (distance < kHoldSteerMinDistance) return;
  const Rect bounds = movement_->GetMyMapBounds();
  // Far enough ahead that the ship does not stop and go; but a near place may be water where the far one is
  // land.
  Vec2 target = bounds.Clamp(ship + (pointer - ship) / distance * std::max(distance, kHoldSteerLead));
  if (movement_->IsClickBlockedByLand(target)) target = bounds.Clamp(pointer);
  if (movement_->IsClickBlockedByLand(target) || Distance(target, lastTarget_) < 0.2f) return;
  ClickMarker::Leave();
  Send(target);
}

void ClickToMoveHandler::Send(Vec2 target) {
  lastTarget_ = target;
  sentAt_ = Clock::Current().RealTime();
  nextHoldSend_ = sentAt_ + kHoldSendInterval;
  if (prediction_) prediction_->HandleLocalMoveRequested(target);
  movement_->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(target));
}
