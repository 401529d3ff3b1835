#include "game/hud/CombatInfoPanelUI.h"

#include <algorithm>

#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/hud/CombatInfoSlotUI.h"
#include "game/hud/HudLayout.h"
#include "game/sea/ships/SelectionRingFX.h"

namespace {

constexpr double kRefreshSeconds = 0.1, kTargetIdleSeconds = 7, kTargetOutOfReachSeconds = 2,
                 kAttackerSeconds = 3;
constexpr float kShipPitch = CombatInfoSlotUI::kSize.y + 10;
constexpr float kRoom = kShipPitch * 7;  // more would reach the chat
constexpr size_t kLarge = 3;             // attackers; the next ones are seen smaller
constexpr float kSmall = 0.7f, kBeside = 10;

double Now() {
  return Clock::Current().UnscaledTime();
}

// Whom the own guns fire at, or will once they are loaded.
Combatant* AimOfGuns() {
  const auto* guns = OfOwnShip<PlayerCombatOnline>();
  const NetworkIdentity* aim = guns && guns->autoAttacking ? guns->autoTarget.Get().Get() : nullptr;
  return aim ? aim->object().Get<Combatant>() : nullptr;
}

}  // namespace

CombatInfoPanelUI& CombatInfoPanelUI::AddTo(UiRect& hud) {
  UiRect& root = UiRect::Add(hud, "CombatInfoPanelUI");
  root.Put({0, 1}, {0, 1}, {48, -92}, {CombatInfoSlotUI::kSize.x, kRoom});
  root.object().Add<MovablePanel>("combat", "Hedef ve saldıranlar", "Target and attackers", Vec2{300, 158});
  auto& panel = root.object().Add<CombatInfoPanelUI>();
  panel.targetSlot_ = CombatInfoSlotUI::AddTo(root, CombatInfoSlotUI::Role::Target);
  panel.targetSlot_->Sibling<UiRect>()->Put({0, 1}, {0, 1}, {}, CombatInfoSlotUI::kSize);
  panel.targetSlot_->object().SetActive(false);
  Combatant::ShotSeen().Subscribe(
      panel, [&panel](Combatant& shooter, const Combatant::Shot& shot) { panel.HearShot(shooter, shot); });
  // Whoever was in that fight stays behind.
  MapLocationOnline::LocalMapChanged().Subscribe(panel,
                                                 [&panel](const MapLocationOnline&) { panel.Clear(); });
  return panel;
}

void CombatInfoPanelUI::Clear() {
  for (const Attacker& attacker : std::exchange(attackers_, {})) Remove(attacker);
  target_ = nullptr;
  nextRefresh_ = 0;
}

void CombatInfoPanelUI::HearShot(Combatant& shooter, const Combatant::Shot& shot) {
  const auto* own = OfOwnShip<Combatant>();
  const NetworkIdentity* hit = shot.target.Get();
  if (!own || !hit) return;
  if (&shooter == own)
    SetTarget(hit->object().Get<Combatant>());
  else if (&hit->object() == &own->object())
    AddOrUpdateAttacker(shooter, Now() + shot.flightSeconds);
}

void CombatInfoPanelUI::SetTarget(Combatant* target) {
  if (target_.Get() != target) lastInReach_ = Now();
  target_ = target;
  lastActivity_ = Now();
  nextRefresh_ = 0;
}

void CombatInfoPanelUI::AddOrUpdateAttacker(Combatant& ship, double hitTime) {
  nextRefresh_ = 0;
  const auto known = std::ranges::find(attackers_, &ship, [](const Attacker& a) { return a.ship.Get(); });
  if (known != attackers_.end()) {
    known->lastHit = hitTime;
    return;
  }
  Object& ring = ship.object().Build("EnemyAttackRing", [](Object& object) {
    auto& look = object.Add<SelectionRingFX>();
    look.color = {1, 0.28f, 0.22f, 0.9f};
    look.sizeFactor = 1.45f;
  });
  auto& slot = CombatInfoSlotUI::AddTo(*Sibling<UiRect>(), CombatInfoSlotUI::Role::Attacker);
  slot.object().SetActive(false);  // until it shows something
  attackers_.push_back({ship, slot, ring, hitTime});
}

void CombatInfoPanelUI::Remove(const Attacker& attacker) {
  if (attacker.slot) attacker.slot->object().Destroy();
  if (attacker.ring) attacker.ring->Destroy();
}

bool CombatInfoPanelUI::IsAttacker(const Combatant& fighter) const {
  return std::ranges::any_of(
      attackers_, [&fighter](const Attacker& attacker) { return attacker.ship.Get() == &fighter; });
}

void CombatInfoPanelUI::OnFrame() {
  if (Now() < nextRefresh_) return;
  nextRefresh_ = Now() + kRefreshSeconds;
  Combatant* aim = AimOfGuns();
  if (aim && aim != aim_.Get()) SetTarget(aim);
  aim_ = aim;
  if (!KeepsTarget()) target_ = nullptr;
  targetSlot_->object().SetActive(target_.Get() != nullptr);
  RefreshAttackers();
  if (target_) targetSlot_->Show(*target_, IsAttacker(*target_));
}

bool CombatInfoPanelUI::KeepsTarget() {
  const auto* targeting = OfOwnShip<PlayerTargeting>();
  if (!target_ || !targeting || !targeting->CurrentTarget() || target_->currentHp < 1) return false;
  if (targeting->CurrentTarget() != target_.Get() || targeting->IsTargetInReach()) lastInReach_ = Now();
  if (targeting->IsAttacking()) lastActivity_ = Now();  // long guns take longer to load than one may idle
  return Now() - lastActivity_ <= kTargetIdleSeconds && Now() - lastInReach_ <= kTargetOutOfReachSeconds;
}

// As long as the player leaves the panel there.
float CombatInfoPanelUI::RoomOverStick() const {
  const UiRect& panel = *Sibling<UiRect>();
  const auto stick = HudLayout::Stick();
  if (!stick) return kRoom;
  const Vec2 upperLeft = panel.LocalPosition() - panel.Parent()->Area().min;
  const bool isOver = upperLeft.y > stick->max.y && upperLeft.x < stick->max.x &&
                      upperLeft.x + CombatInfoSlotUI::kSize.x > stick->min.x;
  return isOver ? std::min(upperLeft.y - stick->max.y, kRoom) : kRoom;
}

void CombatInfoPanelUI::RefreshAttackers() {
  std::erase_if(attackers_, [](const Attacker& attacker) {
    const bool isOver = !attacker.ship || Now() - attacker.lastHit > kAttackerSeconds;
    if (isOver) Remove(attacker);
    return isOver;
  });
  const auto* targeting = OfOwnShip<PlayerTargeting>();
  float across = 0, down = target_ ? kShipPitch : 0, room = RoomOverStick();
  size_t seen = 0;
  for (const Attacker& attacker : attackers_) {
    // A target that fires back would look like two ships.
    float scale = seen < kLarge && across == 0 ? 1 : kSmall;
    const bool isOther = attacker.ship != target_;
    // Beside the first ones, below the boosts.
    if (isOther && down + kShipPitch * scale > room && room < kRoom) {
      across = CombatInfoSlotUI::kSize.x + kBeside;
      down = kShipPitch;
      room = kRoom;
      scale = kSmall;
    }
    const bool isSeen = isOther && down + kShipPitch * scale <= room;
    attacker.slot->object().SetActive(isSeen);
    if (isSeen) {
      attacker.slot->Show(*attacker.ship, true);
      attacker.slot->object().SetLocalScale({scale, scale});
      attacker.slot->Sibling<UiRect>()->Put({0, 1}, {0, 1}, {across, -down}, CombatInfoSlotUI::kSize);
      down += kShipPitch * scale;
      ++seen;
    }
    if (attacker.ring)
      attacker.ring->SetActive(!targeting || targeting->CurrentTarget() != attacker.ship.Get());
  }
}
