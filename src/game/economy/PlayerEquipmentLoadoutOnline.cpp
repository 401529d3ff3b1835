#include "game/economy/PlayerEquipmentLoadoutOnline.h"

#include "common/localization/HudUi.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Object.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"

namespace {

bool IsFighting(const Object& ship) {
  const auto* stats = ship.Get<PlayerStatsOnline>();
  const auto* guns = ship.Get<PlayerCombatOnline>();
  const auto* repair = ship.Get<PlayerRepairOnline>();
  const auto* harpoons = ship.Get<PlayerHarpoonOnline>();
  return (guns && guns->autoAttacking) || (harpoons && harpoons->autoFiring) ||
         (stats && stats->IsUnderAttack() && !(repair && repair->isRepairing));
}

}  // namespace

bool PlayerEquipmentLoadoutOnline::ServerBlockManualEquipChange(const Object& ship) {
  if (!IsFighting(ship)) return false;
  auto* own = ship.Get<PlayerEquipmentLoadoutOnline>();
  if (own && own->connection()) {
    own->ToOwner<&PlayerEquipmentLoadoutOnline::TargetMessage>(
        std::string("Savaş sırasında ekipman değiştirilemez."),
        std::string("Equipment cannot be changed during combat."));
  }
  return true;
}

void PlayerEquipmentLoadoutOnline::TargetMessage(std::string turkish, std::string english) {
  RewardMessageUI::Notify(HudUi::L(turkish, english));
}
