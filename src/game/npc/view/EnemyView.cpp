#include "game/npc/view/EnemyView.h"

#include <utility>

#include "engine/Clock.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/effects/ProjectileVisuals.h"
#include "game/sea/plates/FighterPlate.h"
#include "game/sea/ships/DragonModelView.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/Camera.h"
#include "render/WorldText.h"

namespace {

constexpr float kRenownedSize = 1.25f;  // beside others of the same build
constexpr Color kShipName = {1, 0.9f, 0.72f, 1}, kMonsterName = {1, 0.72f, 0.55f, 1},
                kRenownedName = {1, 0.55f, 0.2f, 1};

}  // namespace

void EnemyView::AddTo(Object& enemy) {
  const bool isMonster = enemy.Get<Enemy>()->kind() == Combatant::Kind::SeaMonster;
  FighterPlate::AddTo(enemy, -1.17f, isMonster ? kMonsterName : kShipName);
  enemy.Add<EnemyView>();
}

void EnemyView::OnCreate() {
  enemy_ = Sibling<Enemy>();
  plate_ = object().GetBelow<FighterPlate>();
  enemy_->stateChanged.Subscribe(*this, [this] { Refresh(); });
  Refresh();
}

void EnemyView::Refresh() {
  plate_->name().text = enemy_->FighterName();
  const auto* ship = CastComponent<NpcIdentityOnline>(enemy_);
  if (ship && ship->Template().isDragon) object().GetOrAdd<DragonModelView>();
  auto& looks = *Sibling<ShipSpriteController>();
  if (enemy_->IsRenowned()) {
    looks.size = kRenownedSize;
    plate_->name().paint.color = kRenownedName;
  }
  const bool isTorn = enemy_->LooksDamaged();
  if (picture_ == enemy_->Picture() && isTorn_ == isTorn) return;
  picture_ = enemy_->Picture();
  isTorn_ = isTorn;
  looks.Show(picture_, isTorn);
}

void EnemyView::OnAfterFrame() {
  if (enemy_->currentHp < 1) Sink();
  if (!isAnnounced_) Announce();
}

void EnemyView::Announce() {
  const Vec2 place = object().position().Flat();
  if (ProjectileVisuals::IsOutOfSight(place) || !Camera::Main() ||
      !Camera::Main()->SeenGround().Contains(place))
    return;
  isAnnounced_ = true;
  constexpr int32_t kGreatMonster = 5000;  // hit points
  const auto* ship = CastComponent<NpcIdentityOnline>(enemy_);
  if (ship ? ship->IsMonster() : enemy_->maxHp >= kGreatMonster)
    BattleFx::Play("SFX/monster_call", place);
  else if (enemy_->IsRenowned())
    BattleFx::Play("SFX/war_horn", place);
}

// The hull heels over and goes down before the server takes it away.
void EnemyView::Sink() {
  constexpr float kPerSecond = 1.8f, kHeel = 35, kDepth = 0.5f;
  const float before =
      std::exchange(sunk_, std::min(1.0f, sunk_ + kPerSecond * Clock::Current().FrameStep()));
  if (before == 0) plate_->object().SetActive(false);
  object().SetLocalRotation(-kHeel * sunk_);
  object().SetPosition(object().position() - Vec3{0, (sunk_ - before) * kDepth});
  Sibling<ShipDistanceFade>()->sunk = sunk_ * sunk_;
}
