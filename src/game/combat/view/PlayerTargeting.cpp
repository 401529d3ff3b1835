#include "game/combat/view/PlayerTargeting.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/HarborZone.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/MobileControls.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PvpRules.h"
#include "game/combat/ShipAttackPower.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/hud/CombatInfoPanelUI.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/islands/view/IslandOwnerWorldUI.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/QuestGuide.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/SeaPointer.h"
#include "game/sea/ships/SelectionRingFX.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/social/DuelManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"
#include "render/Camera.h"
#include "render/Picture.h"

namespace {

constexpr Color kRingColor = {1, 0.8f, 0.25f, 1}, kHoverColor = {1, 0.9f, 0.7f, 0.5f};

Vec2 PlaceOf(const Component& part) {
  return part.object().position().Flat();
}

bool IsRival(const Object& own, const Combatant& target) {
  return target.kind() == Combatant::Kind::CaptainsShip && PvpRules::MayFight(own, target.object());
}

// A tower of his guild, or a captain of his group, his guild or an allied one who has no duel with him.
bool IsFriend(const Object& own, const Combatant& target) {
  const Object& ship = target.object();
  return target.IsFriendOf(own) ||
         (!DuelManager::AreDueling(own, ship) &&
          (PlayerGuildOnline::AreAllied(own, ship) ||
           std::ranges::count(SocialNet::Now().Group.ids, Captain::Of(ship).account) > 0));
}

// The game, or the map by a talisman.
bool IsLeaving(Scene& sea) {
  const auto* wayOut = sea.First<TopPanelUI>();
  return sea.First<TalismanChannelCountdownUI>() || (wayOut && wayOut->IsCountingDown());
}

bool FiresAtCaptain(const PlayerCombatOnline& guns) {
  const NetworkIdentity* target = guns.autoAttacking ? guns.autoTarget->Get() : nullptr;
  return target && target->object().Get<PlayerStatsOnline>();
}

Object& AddRing(Combatant& target, Color color) {
  return target.object().Build("TargetRing", [color](Object& object) {
    auto& ring = object.Add<SelectionRingFX>();
    ring.color = color;
    ring.sizeFactor = 1.7f;
    ring.isTarget = true;
  });
}

constexpr float kHandSeconds = 0.2f;  // a hand points where a ship was

float DistanceToLine(Vec2 point, Vec2 from, Vec2 to) {
  const Vec2 line = to - from;
  const float share = Dot(point - from, line) / std::max(line.SquaredLength(), 1e-6f);
  return Distance(point, from + line * std::clamp(share, 0.0f, 1.0f));
}

// What one sees of a ship or a monster: a hull along its heading that narrows towards the mastheads, or a
// back. In units of half its length, and of a tower in units.
struct Figure {
  float keel, body, height;
};
constexpr Figure kShip = {.keel = 0.75f, .body = 0.33f, .height = 1.1f},
                 kMonster = {.keel = 0.35f, .body = 0.7f, .height = 0.2f},
                 kTower = {.keel = 0, .body = 0.85f, .height = 1.6f};

// From the picture, in pixels; below 0 on it. Where it was in the last `seconds` counts too.
float AwayFromPicture(const Combatant& target, const Camera& camera, Vec2 pixel, float seconds) {
  const Figure figure = target.kind() == Combatant::Kind::SeaMonster ? kMonster
                        : target.kind() == Combatant::Kind::Tower    ? kTower
                                                                     : kShip;
  const auto* picture = target.object().Get<ShipSpriteController>();
  const auto* looks = target.object().Get<ShipNetworkSync>();
  const auto* movement = target.object().Get<ShipMovement>();
  const float half = std::max(0.8f, picture ? picture->HullLength() / 2 : 1.0f);
  const float sailed = looks && movement && looks->Shown().isMoving ? movement->GetMoveSpeed() * seconds : 0;

  const Vec2 place = PlaceOf(target), ahead = picture ? Rotate({1, 0}, picture->Heading()) : Vec2{};
  const Vec2 foot = camera.ToScreen(place),
             bow = camera.ToScreen(place + ahead * (half * figure.keel)) - foot,
             wake = camera.ToScreen(place - ahead * sailed) - foot;
  const float unit = half * camera.PixelsPerUnit();
  float nearest = INFINITY;
  for (const float share : {0.0f, 0.5f, 1.0f}) {
    const Vec2 middle = foot + Vec2{0, unit * figure.height * share}, end = bow * (1 - share);
    nearest = std::min(nearest, DistanceToLine(pixel, middle + end, middle - end + wake));
  }
  return nearest - unit * figure.body;
}

}  // namespace

bool PlayerTargeting::IsValid(const Combatant& target) const {
  return &target.object() != &object() && target.currentHp > 0 &&
         !PlayerStealthOnline::IsHidden(target.object()) && ShipDistanceFade::IsInSight(target.object()) &&
         Distance(PlaceOf(target), PlaceOf(*this)) <= maxTargetDistance;
}

void PlayerTargeting::SelectTarget(Combatant* target) {
  if (target == target_.Get()) return;
  if (ring_) ring_->Destroy();
  target_ = target;
  if (target) ring_ = AddRing(*target, kRingColor);
}

void PlayerTargeting::PointAt(Combatant* target) {
  if (target == target_.Get()) target = nullptr;
  if (target == pointedAt_.Get()) return;
  if (pointerRing_) pointerRing_->Destroy();
  pointedAt_ = target;
  if (target) pointerRing_ = AddRing(*target, kHoverColor);
}

// ---- Choosing

Combatant* PlayerTargeting::TargetUnderPointer() const {
  const Camera* camera = Camera::Main();
  const SeaPointer& pointer = SeaPointer::Current();
  if (!camera || !pointer.isOverSea) return nullptr;
  // A share of the screen's height, however far away the ships are; none where an island's name lies.
  const float room = IslandOwnerWorldUI::IslandAt(pointer.at) != 0
                         ? 0
                         : camera->PixelView().Height() * (MobileControls::Enabled() ? 0.032f : 0.016f);
  // A second click in haste still belongs to the first.
  constexpr double kDoubleClick = 0.5;
  const bool isJustChosen = Clock::Current().RealTime() - clickedAt_ < kDoubleClick;
  Combatant* nearest = nullptr;
  float best = room;
  for (Combatant* candidate : scene().All<Combatant>()) {
    const bool isAimedAt = candidate == target_.Get() && !isJustChosen;
    const float away = AwayFromPicture(*candidate, *camera, pointer.at, isAimedAt ? 0 : kHandSeconds);
    if (away >= (isAimedAt ? std::min(best, 0.0f) : best) || !IsValid(*candidate)) continue;
    best = away;
    nearest = candidate;
  }
  return nearest;
}

// Lower comes first: who matters now, then other ships, then monsters, which wait to be hunted, then captains
// in peace and friends.
int PlayerTargeting::TurnOf(const Combatant& target) const {
  const auto* panel = scene().First<CombatInfoPanelUI>();
  const auto* quests = Sibling<PlayerQuestOnline>();
  // What has a colour on the minimap; any monster that will do is not meant.
  const auto isMeant = [&target](const QuestGuide::Mark& mark) {
    return QuestGuide::Wants(*mark.goal, target);
  };
  const bool isFriend = IsFriend(object(), target);
  if ((IsRival(object(), target) && !isFriend) || (panel && panel->IsAttacker(target)) ||
      (quests && std::ranges::any_of(QuestGuide::MarksOf(quests->OpenGoals()), isMeant)))
    return 0;
  if (target.kind() == Combatant::Kind::CaptainsShip || isFriend) return 3;
  return target.kind() == Combatant::Kind::SeaMonster ? 2 : 1;
}

// Monsters only while there is something to throw at them: a beginner has no harpoons.
bool PlayerTargeting::CycleTarget(int step) {
  if (!Camera::Main()) return false;
  const Rect seen = Camera::Main()->SeenGround();
  const bool hasHarpoons = Sibling<PlayerHarpoonOnline>()->inventory.Size() > 0;
  struct Choice {
    Combatant* target;
    std::pair<int, float> turn;
  };
  std::vector<Choice> choices;
  for (Combatant* candidate : scene().All<Combatant>()) {
    const bool canBeHurt = hasHarpoons || candidate->kind() != Combatant::Kind::SeaMonster;
    const Vec2 place = PlaceOf(*candidate);
    if (canBeHurt && IsValid(*candidate) && seen.Contains(place))
      choices.push_back({candidate, {TurnOf(*candidate), Distance(place, PlaceOf(*this))}});
  }
  if (choices.empty()) return false;
  std::ranges::sort(choices, {}, &Choice::turn);
  const auto count = static_cast<ptrdiff_t>(choices.size());
  const ptrdiff_t now = std::ranges::find(choices, CurrentTarget(), &Choice::target) - choices.begin();
  const ptrdiff_t next = now < count ? (now + step + count) % count : step > 0 ? 0 : count - 1;
  SelectTarget(choices[static_cast<size_t>(next)].target);
  return true;
}

// ---- Attacking

Combatant* PlayerTargeting::NearestAttacker() const {
  const auto* panel = scene().First<CombatInfoPanelUI>();
  Combatant* nearest = nullptr;
  float best = maxTargetDistance;
  for (Combatant* candidate : scene().All<Combatant>()) {
    const float away = Distance(PlaceOf(*candidate), PlaceOf(*this));
    if (away > best || !panel || !panel->IsAttacker(*candidate) || !IsValid(*candidate)) continue;
    best = away;
    nearest = candidate;
  }
  return nearest;
}

// The last target may have sailed out of sight.
Combatant* PlayerTargeting::TargetOfAttack() const {
  return target_ && IsValid(*target_) ? target_.Get() : NearestAttacker();
}

bool PlayerTargeting::HasNewTarget() const {
  const Combatant* target = TargetOfAttack();
  if (!target || Sibling<Combatant>()->currentHp < 1 || target == ordered_.Get() || target == attacked_.Get())
    return false;
  return target->kind() == Combatant::Kind::SeaMonster || Sibling<PlayerCombatOnline>()->MayShootAt(*target);
}

void PlayerTargeting::Attack() {
  if (!MayFireHere()) return;
  SelectTarget(TargetOfAttack());
  Combatant* target = CurrentTarget();
  if (!target && MobileControls::Enabled())
    return RewardMessageUI::Notify(
        HudUi::L("Önce bir hedef seç: bir gemiye dokun.", "Choose a target first: tap a ship."));
  if (!target) {
    return RewardMessageUI::Notify(
        Format(HudUi::L("Önce bir hedef seç: gemiye tıkla ya da {0} tuşuna bas.",
                        "Choose a target first: click a ship or press {0}."),
               SettingsControlsUI::KeyToDisplay(SettingsControlsUI::GetSavedKey("NextTarget"))));
  }
  auto& cannons = *Sibling<PlayerCombatOnline>();
  auto& harpoons = *Sibling<PlayerHarpoonOnline>();
  const bool isMonster = target->kind() == Combatant::Kind::SeaMonster;
  if (!MayFireAt(*target)) return;
  if (isMonster && harpoons.autoFiring && harpoons.autoTarget.Get() == NetworkRef::To(*target)) return;
  if (isMonster && cannons.autoAttacking) cannons.ToServer<&PlayerCombatOnline::CmdStopAutoAttack>();
  if (harpoons.autoFiring) harpoons.ToServer<&PlayerHarpoonOnline::CmdStopHarpoon>();
  if (!isMonster && Sibling<PlayerCannonInventoryOnline>()->TotalEquipped() < 1)
    return RewardMessageUI::Notify(PlayerCannonInventoryOnline::UnarmedAdvice());
  // Without a harpoon the server says what is missing.
  if (isMonster && harpoons.GetCount(harpoons.selectedHarpoonId) < 1) return OpenFire(*target);
  ordered_ = target;
  if (!IsTargetInReach()) TellOfReach();
  CarryOutOrder();
}

bool PlayerTargeting::MayFireHere() const {
  if (!HarborZone::Contains(object())) return true;
  RewardMessageUI::Notify(PlayerCombatOnline::HarborNoFire());
  return false;
}

bool PlayerTargeting::MayFireAt(const Combatant& target) const {
  if (target.kind() == Combatant::Kind::CaptainsShip && !IsRival(object(), target)) {
    RewardMessageUI::Notify(HudUi::L("Bu haritada kaptanlar birbirine saldıramaz.",
                                     "Captains cannot attack each other on this map."));
    return false;
  }
  if (target.IsFriendOf(object())) {
    RewardMessageUI::Notify(HudUi::L("Bu kule senin filonun.", "This tower belongs to your own guild."));
    return false;
  }
  return true;
}

void PlayerTargeting::Throw(const UsableItemDefinition& item) {
  auto& items = *Sibling<PlayerItemInventoryOnline>();
  if (items.GetItemAmount(item.itemId) < 1 || !MayFireHere()) return;
  const Combatant* target = CurrentTarget();
  if (!target) {
    return RewardMessageUI::Notify(
        LocalizationManager::L("ITEM_SELECT_TARGET_FIRST", "Önce bir hedef seçin!"));
  }
  if (!MayFireAt(*target)) return;
  if (target->kind() == Combatant::Kind::SeaMonster) {
    return RewardMessageUI::Notify(
        HudUi::L("Canavarlara yalnızca zıpkın işler.", "Only harpoons hurt monsters."));
  }
  if (item.maxRange > 0 && CombatRange::Distance(PlaceOf(*this), PlaceOf(*target)) > item.maxRange)
    return TellOfReach();
  items.ToServer<&PlayerItemInventoryOnline::CmdUseProjectileItem>(item.itemId, NetworkRef::To(*target));
}

void PlayerTargeting::TellOfReach() {
  RewardMessageUI::Notify(
      HudUi::L("Hedef menzil dışında. Yaklaş.", "The target is out of range. Sail closer."));
}

void PlayerTargeting::OnOwnerStart() {
  Combatant::ShotSeen().Subscribe(*this, [this](const Combatant& shooter, const Combatant::Shot& shot) {
    if (&shooter.object() != &object() || shot.weapon != Combatant::Weapon::Broadside) return;
    const NetworkIdentity* target = shot.target.Get();
    if (const auto* aimed = target ? target->object().Get<Combatant>() : nullptr) ExplainWeakVolley(*aimed);
  });
}

// Guns that don't reach the target skip the volley, which then looks like a weak ship's. Told once in a
// fight, and that is over when the guns have been quiet for a while.
void PlayerTargeting::ExplainWeakVolley(const Combatant& target) {
  constexpr double kQuiet = 30;
  int64_t reaching = 0;
  for (const auto& [cannon, count] : Sibling<PlayerCombatOnline>()->CannonsInReach(target)) reaching += count;
  const int64_t all = Sibling<PlayerCannonInventoryOnline>()->TotalEquipped();
  const double now = Clock::Current().RealTime();
  const bool isExplained = now < explainedAt_ + kQuiet;
  const bool isWeak = reaching > 0 && reaching * 5 < all * 2;
  if (isExplained || isWeak) explainedAt_ = now;
  if (isExplained || !isWeak) return;
  RewardMessageUI::Notify(Format(HudUi::L("Hedefe yetişen topların: {0} / {1}. Yaklaş.",
                                          "Cannons that reach the target: {0} of {1}. Sail closer."),
                                 reaching, all));
}

// The server refuses what is out of reach, and a harpoon while the last one is being replaced.
void PlayerTargeting::CarryOutOrder() {
  constexpr double kMemory = 5;  // seconds: who is chased may slip out of sight for a moment
  if (!ordered_) return;
  const double now = Clock::Current().RealTime();
  if (IsValid(*ordered_)) attackedAt_ = now;
  // Else the guns would begin the fight anew, by themselves, when that ship passes by later.
  const bool isWanted = ordered_ == target_ && now < attackedAt_ + kMemory;
  const auto& harpoons = *Sibling<PlayerHarpoonOnline>();
  const bool isLoading = ordered_->kind() == Combatant::Kind::SeaMonster &&
                         (harpoons.autoFiring || harpoons.GetCooldownRemaining() > 0);
  if (isWanted && (isLoading || !IsTargetInReach())) return;
  if (isWanted) {
    OpenFire(*ordered_);
    attacked_ = ordered_;
    attackedAt_ = now;
  }
  ordered_ = nullptr;
}

void PlayerTargeting::OpenFire(const Combatant& target) {
  if (target.kind() == Combatant::Kind::SeaMonster)
    Sibling<PlayerHarpoonOnline>()->ToServer<&PlayerHarpoonOnline::CmdFireHarpoon>(NetworkRef::To(target));
  else
    Sibling<PlayerCombatOnline>()->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(NetworkRef::To(target));
}

// The server ends an attack when its target gets out of reach, but its captain still wants it.
void PlayerTargeting::FollowAttack() {
  constexpr double kPause = 10;  // between two words about it
  // What the server says, and where ships are, is known a little late.
  const double patience = Network::Current().roundTripTime() + 0.3;
  const double now = Clock::Current().RealTime();
  ForgetWhatIsOver();
  if (!attacked_ || ordered_) return;
  const auto& cannons = *Sibling<PlayerCombatOnline>();
  if (IsAttacking()) {
    attackedAt_ = now;
  } else if (attacked_ != target_ || attacked_->currentHp < 1) {
    attacked_ = nullptr;
  } else if (attacked_->EffectiveRemainingHp() < 1) {
    attackedAt_ = now;  // who repairs may outlive the shots that are on their way
  } else if (!IsTargetInReach()) {
    ordered_ = std::exchange(attacked_, nullptr);
    if (now > toldAt_ + kPause) TellOfReach();
    toldAt_ = now;
  } else if (now > attackedAt_ + patience) {
    const bool mayFire = cannons.MayShootAt(*attacked_) && !cannons.IsHeldBack();
    const bool hasShot = Sibling<PlayerAmmoInventoryOnline>()->GetSelectedAmmo();
    constexpr double kChoice = 10;  // for whoever has run out of shot and wants to fire on with another kind
    if (mayFire && !hasShot && now < attackedAt_ + kChoice) return;
    // A ship that one chases is a little farther away than it looks.
    if (mayFire && hasShot) ordered_ = attacked_;
    attacked_ = nullptr;
  }
}

// Once the captain repairs, hides or leaves, his guns would still begin the fight anew, by themselves, when
// its target is near again. What he orders after that counts.
void PlayerTargeting::ForgetWhatIsOver() {
  const auto begins = [](bool& before, bool now) { return !std::exchange(before, now) && now; };
  const bool rests =
      begins(wasResting_, Sibling<PlayerRepairOnline>()->isRepairing || Sibling<Combatant>()->currentHp < 1);
  const bool hides = begins(wasHidden_, PlayerStealthOnline::IsHidden(object()));
  const bool leaves = begins(wasLeaving_, IsLeaving(scene()));
  if (rests || hides || leaves) ordered_ = attacked_ = nullptr;

  // The next hit on a captain would end the way to another map. Who is fired at does not get there anyway.
  const bool stopsHimself = leaves && FiresAtCaptain(*Sibling<PlayerCombatOnline>()) &&
                            !Sibling<PlayerStatsOnline>()->IsUnderAttack();
  // In waters of war a friendly duel would go on in earnest, also by an order that is on its way.
  const Combatant* aim = ordered_ ? ordered_.Get() : attacked_.Get();
  const bool isDuel = aim && DuelManager::AreDueling(object(), aim->object());
  const bool hasDueled = std::exchange(wasDuel_, isDuel) && !DuelManager::IsDueling(object());
  if (stopsHimself || hasDueled) CeaseFire();
}

void PlayerTargeting::CeaseFire() {
  ordered_ = attacked_ = nullptr;
  Sibling<PlayerHarpoonOnline>()->ToServer<&PlayerHarpoonOnline::CmdStopHarpoon>();
  Sibling<PlayerCombatOnline>()->ToServer<&PlayerCombatOnline::CmdStopAutoAttack>();
}

void PlayerTargeting::Board() {
  Sibling<PlayerBoardingOnline>()->TryBoard(CurrentTarget());
}

bool PlayerTargeting::IsAttacking() const {
  return Sibling<PlayerCombatOnline>()->autoAttacking || Sibling<PlayerHarpoonOnline>()->autoFiring;
}

bool PlayerTargeting::IsTargetInReach() const {
  const Combatant* target = CurrentTarget();
  if (!target) return false;
  const float distance = CombatRange::Distance(PlaceOf(*this), PlaceOf(*target));
  if (target->kind() != Combatant::Kind::SeaMonster)
    return distance <= ShipAttackPower::Compute(object()).bestRange;
  const auto& harpoons = *Sibling<PlayerHarpoonOnline>();
  const HarpoonDefinition* harpoon = harpoons.Selected();
  return harpoon && distance <= harpoons.HarpoonRange(*harpoon);
}

const Combatant* PlayerTargeting::AwaitedTarget() const {
  const Combatant* target = ordered_.Get();
  return target && target == CurrentTarget() && IsValid(*target) && !IsTargetInReach() ? target : nullptr;
}

// ---- Each frame

void PlayerTargeting::OnFrame() {
  if (!IsOwner() || !Camera::Main()) return;
  if (target_ && target_->currentHp < 1) SelectTarget(nullptr);
  CarryOutOrder();
  FollowAttack();
  const Input& input = Input::Current();
  Combatant* pointedAt = TargetUnderPointer();
  const SeaPointer& pointer = SeaPointer::Current();
  if (pointedAt && pointer.isClicked && !pointer.isRightClick) {
    if (pointedAt != target_.Get()) clickedAt_ = Clock::Current().RealTime();
    SelectTarget(pointedAt);
  }
  PointAt(pointedAt);
  Picture::Current().isAiming = pointedAt != nullptr;
  if (input.wheel != 0 && SeaCameraController::ZoomModifierHeld() && !UiPointer::IsOverUI())
    CycleTarget(input.wheel > 0 ? 1 : -1);
  HearKeys();
}

void PlayerTargeting::HearKeys() {
  if (Sibling<Combatant>()->currentHp < 1) return;  // nobody is left aboard
  constexpr auto& WentDown = SettingsControlsUI::WentDown;
  if (WentDown("NextTarget") && !CycleTarget(Input::Current().IsShiftHeld() ? -1 : 1)) {
    RewardMessageUI::Notify(HudUi::L("Görünürde hedef yok. Açıl ve çevrene bak.",
                                     "No target in sight. Sail on and look around."));
  }
  if (WentDown("Attack")) Attack();
  if (WentDown("CancelAttack")) CeaseFire();
  if (WentDown("Repair")) Sibling<PlayerRepairOnline>()->ClientToggle();
  if (WentDown("Boarding")) Board();
}
