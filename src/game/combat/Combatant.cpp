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

void Combatant::ServerBeginNewLife() {
  ++life_;
  pendingDamage = 0;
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

void Combatant::ServerPlayImpactVisuals() {
  ToObservers<&Combatant::RpcPlayHit>();
}

void Combatant::ServerPlayExplosion() {
  ToObservers<&Combatant::RpcPlayExplosion>();
}

void Combatant::ServerBlowUp() {
  constexpr double kExplosion = 0.6;
  ServerPlayExplosion();
  After(kExplosion, [this] { object().Destroy(); });
}

void Combatant::ServerShowHeal(int32_t amount) {
  ToObservers<&Combatant::RpcHeal>(amount);
}

void Combatant::RpcShot(Shot shot) {
  ShotSeen().Raise(*this, shot);
}

void Combatant::RpcImpact(Impact impact) {
  ImpactSeen().Raise(*this, impact);
}

void Combatant::RpcPlayHit() {
  HitSeen().Raise(*this);
}

void Combatant::RpcPlayExplosion() {
  ExplosionSeen().Raise(*this);
}

void Combatant::RpcHeal(int32_t amount) {
  HealSeen().Raise(*this, amount);
}

void Combatant::OnHullSynced(int32_t, int32_t) {
  stateChanged.Raise();
}
