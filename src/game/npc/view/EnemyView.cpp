#include "game/npc/view/EnemyView.h"

#include <utility>

#include "engine/Clock.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/sea/BattleFx.h"
#include "game/sea/DragonModelView.h"
#include "game/sea/NameplateLayout.h"
#include "game/sea/ShipDistanceFade.h"
#include "game/sea/ShipSpriteController.h"
#include "game/sea/WorldHpBarFX.h"
#include "render/Camera.h"
#include "render/WorldText.h"

namespace {

constexpr int kOrder = 100;  // over all ships, as captains' names
constexpr float kNameSize = 0.5f, kNameLine = -0.28f, kHpLine = -0.72f;
constexpr float kAdmiralSize = 1.2f;  // beside other ships of the same build
constexpr Color kShipName = {1, 0.9f, 0.72f, 1}, kMonsterName = {1, 0.72f, 0.55f, 1};

}  // namespace

void EnemyView::AddTo(Object& enemy) {
  enemy.Build("Nameplate", [](Object& plate) {
    plate.SetLocalPosition({0, -1.17f});
    auto& name = plate.AddChild("NameText").Add<WorldText>();
    name.object().SetLocalPosition({0, kNameLine});
    name.sortingOrder = kOrder;
    name.style.size = kNameSize;
    name.style.bold = true;
    name.style.readsTags = false;
    name.paint.outline = {0.03f, 0.03f, 0.05f, 0.95f};
    name.paint.outlineWidth = kNameSize * 0.1f;
    auto& hull = plate.AddChild("ShipHpBar").Add<WorldHpBarFX>();
    hull.object().SetLocalPosition({0, kHpLine});
    hull.sortingOrder = kOrder;
  });
  enemy.Add<EnemyView>();
}

void EnemyView::OnCreate() {
  enemy_ = Sibling<Enemy>();
  plate_ = object().Find("Nameplate");
  name_ = plate_->Find("NameText")->Get<WorldText>();
  name_->paint.color = enemy_->kind() == Combatant::Kind::SeaMonster ? kMonsterName : kShipName;
  enemy_->stateChanged.Subscribe(*this, [this] { Refresh(); });
  Refresh();
}

void EnemyView::Refresh() {
  name_->text = enemy_->FighterName();
  const auto* ship = CastComponent<NpcIdentityOnline>(enemy_);
  if (ship && ship->Template().isDragon) object().GetOrAdd<DragonModelView>();
  auto& looks = *Sibling<ShipSpriteController>();
  looks.size = ship && ship->IsAdmiral() ? kAdmiralSize : 1;
  const bool isTorn = enemy_->LooksDamaged();
  if (picture_ == enemy_->Picture() && isTorn_ == isTorn) return;
  picture_ = enemy_->Picture();
  isTorn_ = isTorn;
  looks.Show(picture_, isTorn);
}

void EnemyView::OnAfterFrame() {
  const float scale = NameplateLayout::ScaleForView();
  if (plate_->localScale().x != scale) plate_->SetLocalScale({scale, scale});
  if (enemy_->currentHp < 1) Sink();
  if (!isAnnounced_) Announce();
}

void EnemyView::Announce() {
  const Vec2 place = object().position().Flat();
  if (!ShipDistanceFade::IsInSight(object()) || !Camera::Main() ||
      !Camera::Main()->SeenGround().Contains(place))
    return;
  isAnnounced_ = true;
  constexpr int32_t kGreatMonster = 5000;  // hit points
  const auto* ship = CastComponent<NpcIdentityOnline>(enemy_);
  const bool isGreat =
      ship ? ship->Template().hasKrakenAttack || ship->Template().isDragon : enemy_->maxHp >= kGreatMonster;
  if (isGreat)
    BattleFx::Play("SFX/monster_call", place);
  else if (ship && ship->IsAdmiral())
    BattleFx::Play("SFX/war_horn", place);
}

// The hull heels over and goes down before the server takes it away.
void EnemyView::Sink() {
  constexpr float kPerSecond = 1.8f, kHeel = 35, kDepth = 0.5f;
  const float before =
      std::exchange(sunk_, std::min(1.0f, sunk_ + kPerSecond * Clock::Current().FrameStep()));
  if (before == 0) plate_->SetActive(false);
  object().SetLocalRotation(-kHeel * sunk_);
  object().SetPosition(object().position() - Vec3{0, (sunk_ - before) * kDepth});
  Sibling<ShipDistanceFade>()->sunk = sunk_ * sunk_;
}
