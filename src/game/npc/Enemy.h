// What NPC ships and sea monsters have in common: a name that the data uses, a reward, and a memory of who
// hurt them how much. They pay once, whatever ends them. NpcIdentityOnline and MonsterIdentityOnline add what
// is different.
#pragma once

#include "common/content/QuestDefinition.h"
#include "game/combat/Combatant.h"
#include "game/npc/DamageShareOwners.h"

class EnemySpawner;

class Enemy : public Combatant {
 public:
  // For the whole hull, before the server's live multipliers.
  int64_t rewardGold = 0, rewardPearl = 0;
  int32_t rewardXp = 0;
  // All who hurt it are paid, by their damage; else only who sinks it.
  bool useDamageShareReward = false;
  // Server: who put it on its map, and hears of its end.
  Ref<EnemySpawner> ownerSpawner;

  // For quests, trophies, rules and the trail. Players see FighterName().
  const std::string& InternalName() const { return name_; }
  std::string FighterName() const override;
  std::string TrailName() const override { return name_; }
  // Whether a quest's goal asks for this one by name.
  bool IsNamedBy(const QuestGoal& goal) const;

  // ---- What a client shows
  virtual const std::string& Picture() const = 0;
  // Torn sails, or wounds.
  bool LooksDamaged() const;
  // The whole sea hears when one of these comes: captains know it from afar and find it on their minimap.
  virtual bool IsRenowned() const { return false; }

  // ---- Server
  int32_t ServerTakeDamage(int32_t amount, NetworkIdentity* attacker) override;
  // Turns it into another one that nobody has hurt yet.
  void ServerSetData(std::string newName, int32_t hp, int64_t gold, int32_t xp, int64_t pearl);
  // All who hurt it, the strongest first. Those who are ashore by now have no ship.
  std::vector<DamageShareOwners::Share> ServerDamageRanking();
  const DamageShareOwners& ServerHitters() const { return shares_; }
  // Before a restart, if it has been hurt: it pays for the damage done and is gone. Says whether it is.
  bool ServerForceExplodeForRestart();
  // For who takes it out of the world without sinking it.
  void ServerPayPartialSharedRewardsBeforeDespawn();

  // What it is was set before it came here.
  void OnClientStart() override { ShowChanged(); }

 protected:
  // In which words quests and trophies count what is done to it.
  struct DeedKeys {
    std::string_view hit, damage, kill;
    QuestGoalType goal;
  };
  Enemy(Synced<std::string>& name, DeedKeys keys) : name_(name), keys_(keys) {}

  // ---- What the two kinds add
  virtual std::string KillKey() const = 0;  // of this one by name
  virtual std::string_view ExtraKillKey() const { return {}; }
  virtual int64_t BoostGold(const Object& /*captain*/, int64_t gold) const { return gold; }
  virtual float BrokenHpRatio() const { return 0.4f; }
  virtual void OnHurt(NetworkIdentity* /*attacker*/, int32_t /*hpBefore*/) {}
  // Gives what only the best attacker gets: who sank it, or with shared rewards who did the most.
  virtual void GiveSpoils(NetworkIdentity& /*captain*/) {}
  virtual void OnDeath(NetworkIdentity* /*killer*/, bool /*forRestart*/) {}

  void ShowChanged() { stateChanged.Raise(); }
  DamageShareOwners& shares() { return shares_; }

 private:
  void Sink(NetworkIdentity* killer);
  void Die(NetworkIdentity* killer, bool forRestart);
  enum class Counts { Kill, DamageOnly };
  // Each present attacker's part of the reward, `whole` being the damage that earns all of it.
  void PayShares(int64_t whole, Counts counts, std::string_view reason);
  void Pay(NetworkIdentity& captain, double share, Counts counts, std::string_view reason);

  Synced<std::string>& name_;
  const DeedKeys keys_;
  DamageShareOwners shares_;
  bool deathHandled_ = false;
};
