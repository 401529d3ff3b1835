// Whatever fights and can be shot at: captains' ships, NPC ships, sea monsters, island towers. Cannons,
// harpoons, thrown items and NPCs know each other only as this, so a new kind of enemy is one more class
// derived from it.
#pragma once

#include <optional>
#include <string>

#include "engine/Event.h"
#include "net/NetworkIdentity.h"

class Combatant : public NetworkComponent {
 public:
  enum class Kind { CaptainsShip, NpcShip, SeaMonster, Tower };

  Synced<int32_t> currentHp{this, &Combatant::OnHullSynced, 1000};
  Synced<int32_t> maxHp{this, &Combatant::OnHullSynced, 1000};
  // Damage of the shots that are on their way here; ShotsInFlight keeps it.
  Synced<int32_t> pendingDamage{this, &Combatant::OnHullSynced};

  virtual Kind kind() const = 0;
  // What is left once all shots on their way have landed; may be below 0.
  int32_t EffectiveRemainingHp() const { return currentHp - pendingDamage; }
  // What players read, and what the trail calls it.
  virtual std::string FighterName() const { return object().name(); }
  virtual std::string TrailName() const { return FighterName(); }
  // An island's tower and the ships of the guild that owns it leave each other alone.
  virtual bool IsFriendOf(const Object&) const { return false; }

  // ---- Server
  // For one that was sunk and comes back: what is still on its way was fired at the wreck, and misses.
  void ServerBeginNewLife();
  // The only way to lose HP in a fight. Returns how much was lost. The attacker may be null.
  virtual int32_t ServerTakeDamage(int32_t amount, NetworkIdentity* attacker) = 0;
  // A captain's volley has left for here, or landed; the next one follows after so many seconds.
  virtual void ServerOnVolley(float /*reloadSeconds*/) {}
  // The gold that sinking it earns. Nothing for what no pirate can take.
  virtual std::optional<int64_t> RewardForBoarders() const { return std::nullopt; }

  // ---- What players see of a fight. The server tells it through whoever shoots, to all who see the shooter;
  // the views on the clients subscribe
  enum class Weapon : uint8_t { Cannon, Broadside, Thrown, Tentacle };
  struct Shot {
    NetworkRef target;
    Vec2 targetPlace;    // for those who don't see the target
    std::string ammoId;  // or that of a harpoon
    float flightSeconds = 1;
    Weapon weapon = Weapon::Cannon;
  };
  struct Impact {
    Vec2 place;
    int32_t damage = 0;
    std::string ammoId;  // empty for what makes no sound
    bool powder = false, shield = false, critical = false;
    bool sankTarget = false;  // a ship or a tower
  };
  void ServerShowShot(const NetworkIdentity& target, std::string ammoId, float flightSeconds,
                      Weapon weapon = Weapon::Cannon);
  // A captain who was hit is told of it even without seeing the attacker.
  void ServerShowImpact(const Impact& impact, Combatant* victim = nullptr);
  // On the one who was hit, or blows up.
  void ServerPlayImpactVisuals();
  void ServerPlayExplosion();
  // And is gone a moment later.
  void ServerBlowUp();
  void ServerShowHeal(int32_t amount);

  static Event<Combatant&, const Shot&>& ShotSeen();
  static Event<Combatant&, const Impact&>& ImpactSeen();
  static Event<Combatant&>& HitSeen();
  static Event<Combatant&>& ExplosionSeen();
  static Event<Combatant&, int32_t>& HealSeen();
  // Client: HP, or another field that bars and panels show, has changed.
  Event<> stateChanged;

  void RpcShot(Shot shot);
  void RpcImpact(Impact impact);
  void RpcPlayHit();
  void RpcPlayExplosion();
  void RpcHeal(int32_t amount);

 private:
  friend class ShotTarget;
  void OnHullSynced(int32_t, int32_t);

  uint32_t life_ = 0;
};

// Whom a shot was fired at.
class ShotTarget {
 public:
  ShotTarget(Combatant& target) : target_(target), life_(target.life_) {}
  // Null when it has left the world, or has been sunk and come back since.
  Combatant* Get() const { return target_ && target_->life_ == life_ ? target_.Get() : nullptr; }

 private:
  Ref<Combatant> target_;
  uint32_t life_;
};
