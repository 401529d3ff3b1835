#include "game/combat/Combatant.h"

#include "engine/ProgramLocal.h"

Event<Combatant&, const Combatant::Shot&>& Combatant::ShotSeen() {
  static const ProgramLocal<Event<Combatant&, const Shot&>> seen;
  return *seen;
}

Event<Combatant&, const Combatant::Impact&>& Combatant::ImpactSeen() {
  static const ProgramLocal<Event<Combatant&, const Impact&>> seen;
  return *seen;
}

Event<Combatant&>& Combatant::HitSeen() {
  static const ProgramLocal<Event<Combatant&>> seen;
  return *seen;
}

Event<Combatant&>& Combatant::ExplosionSeen() {
  static const ProgramLocal<Event<Combatant&>> seen;
  return *seen;
}

Event<Combatant&, int32_t>& Combatant::HealSeen() {
  static const ProgramLocal<Event<Combatant&, int32_t>> seen;
  return *seen;
}

void Combatant::ServerShowImpact(const Impact& impact, Combatant* victim) {
  ToObservers<&Combatant::RpcImpact>(impact);
  const Connection* captain = victim ? victim->connection() : nullptr;
  if (captain && !identity().IsObservedBy(*captain)) victim->ToOwner<&Combatant::RpcImpact>(impact);
}

void Combatant::ServerShowShot(const NetworkIdentity& target, std::string ammoId, float flightSeconds,
                               Weapon weapon) {
  ToObservers<&Combatant::RpcShot>(Shot{NetworkRef::To(&target), target.object().position().Flat(),
                                        std::move(ammoId), flightSeconds, weapon});
}
