// A captain's ship in a fight: its hull, its sinking and its return, and what the captain has learned from
// it. Every damage that a captain suffers ends in ServerTakeDamage.
//
// PlayerStatsOnline.Damage.cpp takes hits, .Respawn.cpp sinks the ship and brings it back, .Experience.cpp
// has experience and elite levels.
#pragma once

#include <array>

#include "common/maps/CaptainsShip.h"
#include "common/maps/HindersSailing.h"
#include "engine/Routine.h"
#include "game/combat/Combatant.h"

class PlayerStatsOnline : public Combatant, public CaptainsShip, public HindersSailing {
 public:
  Synced<bool> isDead{this, &PlayerStatsOnline::OnDeadSynced};
  Synced<std::string> lastKillerName{this, "Düşman"};
  Synced<bool> adminGodMode{this};
  Synced<double> lastDamageTime{this, -1000};  // network time

  Synced<int64_t> totalXp{this};
  Synced<int32_t> currentXp{this}, maxXp{this, 1000};  // of old accounts; nothing changes them
  Synced<int32_t> elitePoint{this, &PlayerStatsOnline::OnEliteSynced};
  Synced<int32_t> eliteLevel{this, &PlayerStatsOnline::OnEliteSynced, 1};
  Synced<int64_t> totalElitePoint{this};  // what the rankings show

  // ---- Questions, on either side
  Kind kind() const override { return Kind::CaptainsShip; }
  std::string FighterName() const override;
  bool IsAfloat() const { return !isDead && currentHp > 0; }
  // It has sunk, or will when the shots on their way land.
  bool IsDoomed() const;
  static constexpr double kAttackLasts = 10;  // seconds after a hit
  bool IsUnderAttack() const { return SecondsSinceLastDamage() < kAttackLasts; }
  double SecondsSinceLastDamage() const;
  bool IsDeafToOrders() const override { return isDead; }
  bool HoldsShip() const override { return isDead; }  // also what a dizzy crew still does

  // ---- Damage
  int32_t ServerTakeDamage(int32_t amount, NetworkIdentity* attacker = nullptr) override {
    return ServerTakeDamage(amount, attacker, false);
  }
  // `alreadyReduced`: by ServerLockIncomingDamage, when the shot was fired.
  int32_t ServerTakeDamage(int32_t amount, NetworkIdentity* attacker, bool alreadyReduced);
  // A shot of an NPC ship or a tower has arrived. One without a name leaves the picture of it to others.
  void ServerTakeShot(int32_t damage, NetworkIdentity& attacker, const std::string& ammoId);
  // What shield, skin, trophies and castle leave of a hit.
  struct Reduced {
    int32_t amount = 0;
    bool shieldUsed = false;
  };
  Reduced ServerLockIncomingDamage(int32_t amount, const NetworkIdentity* attacker);
  void ServerHeal(int32_t amount);
  // For what makes the hull stronger for good or for a while: decks, prizes. With 200 more, 1000 of 1000 HP
  // become 1200 of 1200, but 500 of 1000 only 500 of 1200. Without them again it loses no HP but those that no
  // longer fit.
  void ServerAddMaxHp(int32_t change);
  // For what captains put on and take off as they like: trophies, designs, skills of castles. Without 200 of
  // its hull a ship with 500 of 1000 HP has 400 of 800, and the other 100 come back with them: nobody repairs
  // the ship by it, or hurts it. What is new leaves its share: 500 of 1000 become 600 of 1200.
  void ServerRefitHull(int32_t change);
  // After each hit, with the attacker or null: what the captain was about to do may end.
  Event<NetworkIdentity*> serverDamaged;

  // ---- Duels and staff
  void ServerSetHpForDuel(int32_t hp);
  void ServerSinkByDuelSurrender(const std::string& opponentName);
  void ServerAdminRestoreFull();

  // ---- Sunk, and back at sea. The commands do nothing for a ship that floats
  void CmdRequestRespawn();  // somewhere on its map; after the hunt and bonus maps on the one before
  void CmdRequestRespawnAtHarbor();
  void ServerRespawnRandom();
  int32_t HpAfterSinking() const;
  // What ends with the ship subscribes.
  Event<> serverDied;

  // ---- Experience and elite levels. Grants wait until the account's own are loaded
  bool eliteLoaded = false, xpLoaded = false;
  bool IsStatsLoaded() const { return eliteLoaded && xpLoaded; }
  void ServerAddXp(int32_t amount);
  void ServerAddElitePoint(int32_t amount);
  void TargetEliteLevelReached(int32_t level);
  // By staff, also downwards; only once loaded.
  void ServerSetTotalXp(int64_t value);
  void ServerSetElitePoint(int32_t value);
  void ServerForceSaveNow();
  // With the experience that has just been added, or 0 when something else changed: levels and rankings
  // follow.
  Event<int32_t> serverExperienceChanged;

  // Points for each level; the first entry is no level.
  static constexpr std::array<int32_t, 16> EliteLevelRequirements = {
      0,         0,         100'000,    300'000,    700'000,    1'300'000,  2'200'000,  3'500'000,
      5'300'000, 7'400'000, 10'000'000, 13'000'000, 17'000'000, 22'000'000, 28'000'000, 35'000'000};
  static constexpr int32_t MaxEliteLevel = EliteLevelRequirements.size() - 1;
  static int32_t CalculateEliteLevel(int32_t points);
  static int32_t GetRequiredPointForLevel(int32_t level);
  int32_t GetNextEliteLevel() const;
  int32_t GetNextEliteRequirement() const { return GetRequiredPointForLevel(GetNextEliteLevel()); }

  void OnServerStart() override;
  void OnServerChange() override;

 private:
  void Rescale(int32_t change);
  void SinkBy(Object* killer);
  void Die();
  void RespawnOn(int32_t mapNumber, int32_t mapLayer, Vec2 place);
  Routine LoadOnceSignedIn();
  void LoadExperience(int32_t accountId);
  void TakeElitePoints(int32_t points);
  void OnDeadSynced(bool, bool) { stateChanged.Raise(); }
  void OnEliteSynced(int32_t, int32_t) { stateChanged.Raise(); }

  struct {
    int32_t hull = 0, hp = 0;
  } stowed_;                                    // taken off
  int32_t earlyXp_ = 0, earlyElitePoints_ = 0;  // granted before the account's own were loaded
};
