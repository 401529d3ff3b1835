// A captain's cannons at work. The captain names a target; from then on the server fires a volley at it
// whenever the ship has reloaded, until the target is gone or out of reach, or something stops the attack.
//
// PlayerCombatOnline.Attack.cpp decides when and at whom, .Damage.cpp what a volley does, .Kills.cpp what
// sinking another captain brings.
#pragma once

#include <vector>

#include "engine/Routine.h"
#include "game/combat/ShotsInFlight.h"
#include "game/combat/VolleyReload.h"

class PlayerStatsOnline;

class PlayerCombatOnline : public NetworkComponent {
 public:
  Synced<double> nextFireTime{this};     // network time; stopping an attack doesn't change it
  Synced<float> lastVolleyReload{this};  // seconds
  Synced<bool> autoAttacking{this};
  Synced<NetworkRef> autoTarget{this};

  // ---- The designers' settings, from the ship's template
  float projectileFlyDuration = 1.5f;
  float critChance = 0.08f, critMultiplier = 1.25f;
  float damageVarianceMinRatio = 0.94f;

  // ---- Orders of the owner. A refusal is silent, but for shots from the harbour
  void CmdStartAutoAttack(NetworkRef target);
  void CmdStopAutoAttack() { ServerForceStopAttack(); }
  // Server: a captain has ordered an attack, whether it comes to one or not.
  static Event<PlayerCombatOnline&>& AttackOrdered();

  // ---- Questions, on either side
  // Whether the rules allow it, from the order to the last volley. Only the reach is another question.
  bool MayShootAt(const Combatant& target) const;
  // What keeps all guns of the ship silent.
  bool IsHeldBack() const;
  std::vector<CannonGroup> CannonsInReach(const Combatant& target) const;
  // What trophies and the ship's design add to the damage of a volley.
  int32_t WithTargetBonuses(int32_t damage, const Combatant& target) const;

  // ---- Server
  void ServerForceStopAttack();
  // A shot or thrown item of this captain has hit.
  Event<Combatant&, int32_t> serverHitLanded;

  // Of its guns, and what the captain throws.
  ShotsInFlight shotsInFlight;

  // This captain's shot or thrown item has sunk that ship.
  void ServerOnPlayerKilledByMe(PlayerStatsOnline& victim);
  struct Kill {
    Object& killer;
    Object& victim;
    bool isCounted;  // else it came too often, or from a friend: it earns nothing
  };
  // Server: captains who sink captains, duels left out.
  static Event<const Kill&>& CaptainSunk();

  // ---- What this captain's client is told; the views subscribe
  // This ship has won; all who see it are told.
  static Event<PlayerCombatOnline&>& VictorySeen();

  // To a captain who wants to fire in the harbour.
  static std::string HarborNoFire();  // packed
  void ServerTellHarborNoFire();

  void TargetShowKillReward(std::string victimName, int64_t battlePoints);
  void RpcPlayVictoryEffect() { VictorySeen().Raise(*this); }

  void OnCreate() override;
  void OnServerStop() override;

 private:
  struct Volley {
    Ref<Combatant> target;
    int32_t damage = 0;
    std::vector<CannonGroup> cannons;
    const AmmoDefinition& ammo;
    bool powder = false, shield = false, critical = false;
    uint32_t shot = 0;  // in the air
  };

  float ReloadOf(const std::vector<CannonGroup>& cannons, const AmmoDefinition* ammo) const;
  Routine Attack();
  void FireWhenReady(Combatant& target, double lookedAt);
  void TellOfLowAmmo(double now);
  void Fire(Combatant& target, std::vector<CannonGroup> cannons, const AmmoDefinition& ammo);
  // What a volley does to any target; chance has its say.
  int32_t CalculateGroupDamage(const std::vector<CannonGroup>& cannons, const AmmoDefinition& ammo) const;
  Routine ApplyHitAfterProjectile(Volley volley);
  void Land(const Volley& volley, Combatant& target);
  void UpsetCrew(PlayerStatsOnline& victim, const AmmoDefinition& ammo) const;
  void GiveShotRewards(const Volley& volley, const Combatant& target);
  int64_t PayBattlePoints(const Object& victim);

  Ref<Combatant> target_;
  Routine attack_;
  double lowAmmoToldAt_ = -1000;
};
