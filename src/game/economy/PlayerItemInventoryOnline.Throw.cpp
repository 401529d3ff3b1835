// What a captain throws at other ships: it slows them at once, and hurts them when it arrives.
#include <algorithm>

#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/social/DuelManager.h"
#include "net/Network.h"

namespace {

// On a ship without a captain, once it was slowed. The newest slow counts, as it does for captains.
class SlowedShip : public Component {
 public:
  void Slow(float multiplier, float duration) {
    auto* movement = Sibling<ShipMovement>();
    movement->slowEffectMultiplier = std::clamp(multiplier, 0.1f, 1.0f);
    CancelTimer(end_);
    end_ = After(duration, [movement] { movement->slowEffectMultiplier = 1; });
  }

 private:
  uint64_t end_ = 0;
};

}  // namespace

void PlayerItemInventoryOnline::CmdUseProjectileItem(std::string itemId, NetworkRef aim) {
  const Item* item = ItemDatabase::GetItem(PlayerSaveUtility::CleanKey(itemId));
  const NetworkIdentity* seen = aim.SeenBy(connection());
  auto* target = seen ? seen->object().Get<Combatant>() : nullptr;
  const auto* guns = Sibling<PlayerCombatOnline>();
  auto* stats = Sibling<PlayerStatsOnline>();
  if (!item || UseOf(*item) != ItemUse::Throw || !target || !guns || !stats || stats->IsDoomed() ||
      !MayUse(*item) || HarborZone::Contains(object()) || PlayerStealthOnline::IsHidden(target->object()))
    return;
  if (!guns->MayShootAt(*target)) {
    const auto* location = Sibling<MapLocationOnline>();
    if (target->kind() != Combatant::Kind::CaptainsShip || target == stats || !location ||
        MapRulesOnline::IsPvpMap(location->mapNumber, location->mapLayer))
      return;
    return ServerNotice::ToOwner(
        identity(), LocalizationManager::L(
                        "ITEM_NO_PVP_ON_PVE_MAP",
                        "Bu haritada oyunculara saldırı yok — bu eşya burada oyunculara kullanılamaz."));
  }
  const float distance =
      CombatRange::Distance(object().position().Flat(), target->object().position().Flat());
  if (item->maxRange > 0 && distance > item->maxRange) return;
  Spend(*item, item->cooldownSeconds);
  Slow(*target, *item);
  stats->ServerShowShot(target->identity(), item->itemId, item->projectileFlyDuration,
                        Combatant::Weapon::Thrown);
  if (item->damage > 0) Throw(target, item);
}

void PlayerItemInventoryOnline::Slow(Combatant& target, const Item& item) {
  if (item.slowDuration <= 0) return;
  if (auto* captain = target.object().Get<PlayerSlowEffectOnline>())
    return captain->ServerApplySlow(item.slowMultiplier, item.slowDuration);
  Object& ship = target.object();
  if (!ship.Get<ShipMovement>()) return;  // a tower
  auto* slowed = ship.Get<SlowedShip>();
  (slowed ? *slowed : ship.Add<SlowedShip>()).Slow(item.slowMultiplier, item.slowDuration);
}

Routine PlayerItemInventoryOnline::Throw(Ref<Combatant> target, const Item* item) {
  auto* guns = Sibling<PlayerCombatOnline>();
  const uint32_t shot = guns->shotsInFlight.Fire(*target, item->damage);
  co_await GameSeconds{item->projectileFlyDuration};
  if (!guns->shotsInFlight.Land(shot) || !target || target->currentHp < 1 || target->IsFriendOf(object()))
    co_return;
  const Vec2 place = target->object().position().Flat();
  const auto* items = target->object().Get<PlayerItemInventoryOnline>();
  const bool shield = items && items->shieldEnabled;
  target->ServerPlayImpactVisuals();
  const int32_t lost = target->ServerTakeDamage(item->damage, &identity());
  guns->serverHitLanded.Raise(*target, item->damage);
  Sibling<PlayerStatsOnline>()->ServerShowImpact({.place = place,
                                                  .damage = lost,
                                                  .ammoId = item->itemId,
                                                  .shield = shield,
                                                  .sankTarget = target->currentHp < 1},
                                                 target.Get());
  auto* captain = CastComponent<PlayerStatsOnline>(target.Get());
  if (captain && captain->isDead) guns->ServerOnPlayerKilledByMe(*captain);
}
