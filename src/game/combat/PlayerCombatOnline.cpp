#include "game/combat/PlayerCombatOnline.h"

#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/localization/HudUi.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"

void PlayerCombatOnline::OnCreate() {
  const PlayerShipTemplate& ship = ContentOf<PlayerShipTemplate>();
  projectileFlyDuration = ship.projectileFlyDuration;
  critChance = ship.critChance;
  critMultiplier = ship.critMultiplier;
  damageVarianceMinRatio = ship.damageVarianceMinRatio;
}

Event<const PlayerCombatOnline::Kill&>& PlayerCombatOnline::CaptainSunk() {
  static const ProgramLocal<Event<const Kill&>> sunk;
  return *sunk;
}

Event<PlayerCombatOnline&>& PlayerCombatOnline::VictorySeen() {
  static const ProgramLocal<Event<PlayerCombatOnline&>> seen;
  return *seen;
}

void PlayerCombatOnline::TargetShowKillReward(std::string victimName, int64_t battlePoints) {
  if (auto* notices = scene().First<RewardMessageUI>()) notices->ShowKillReward(victimName, battlePoints);
}

std::string PlayerCombatOnline::HarborNoFire() {
  return HudUi::Pack("Liman güvenli bölgedir; burada ateş açılamaz.",
                     "The harbor is a safe zone; you cannot open fire here.");
}

void PlayerCombatOnline::ServerTellHarborNoFire() {
  ServerNotice::ToOwner(identity(), HarborNoFire());
}
