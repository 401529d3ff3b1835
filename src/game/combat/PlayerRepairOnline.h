// How a captain's ship gets its hull back at sea. The crew repairs while the captain wants it to, a part
// every few seconds; firing or being hit ends it. And a captain can repair an ally's ship now and then, all
// at once.
#pragma once

#include "common/maps/HindersSailing.h"
#include "engine/Routine.h"
#include "net/NetworkIdentity.h"

class PlayerStatsOnline;

class PlayerRepairOnline : public NetworkComponent, public HindersSailing {
 public:
  Synced<bool> isRepairing{this};
  Synced<double> nextRepairTickTime{this};  // network time; 0 without a repair
  Synced<double> nextAllyRepairTime{this};

  float johnTickSeconds = 3;
  float damageLockoutSeconds = 3;
  float allyRepairRange = 6;
  float allyRepairPercent = 0.08f;
  float allyRepairCooldownSeconds = 20;

  // ---- Orders of the owner
  void CmdStartRepair();  // or ends it
  // The same on his client, where he steers at once when he ends it, before the server says so.
  void ClientToggle();
  void CmdRepairAlly(NetworkRef target);

  // ---- Server
  void ServerStartRepair();
  void ServerCancelRepair();

  // Why the captain cannot help that ship, which a click tells him, or nothing to say; no value when he can,
  // if he only waits.
  std::optional<std::string> WhyNotRepair(const NetworkIdentity& ally) const;

  // With a repairman, or for premium members. All others lie still while they repair.
  bool CanMoveWhileRepairing() const;
  bool IsDeafToOrders() const override;
  float GetCurrentTickSeconds() const;
  int32_t GetCurrentHealPerTick() const;
  // What is left of the current tick, from 1 to 0; 0 without a repair.
  float GetRepairCooldownFill01() const;

  void TargetRepairBlockedByDamage(float secondsLeft);

  void OnServerStart() override;

 private:
  void OnHit(const NetworkIdentity* attacker);
  Routine Repair();
  bool CanRepair() const;
  bool HasRepairman() const;
  bool IsPremium() const;

  Routine repair_;
  double hitByCaptainAt_ = -1000;  // network time
  double steersUntil_ = 0;         // real time; until then the server may not have heard that he ends it
};
