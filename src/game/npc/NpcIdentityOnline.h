// An NPC ship: pirates, admirals, the ships of events and bonus maps. Its designer record says what it is.
#pragma once

#include "common/content/NpcTemplate.h"
#include "game/npc/Enemy.h"

class NpcIdentityOnline : public Enemy {
 public:
  Synced<std::string> npcName{this, &NpcIdentityOnline::OnNameSynced, "NPC"};
  Synced<int32_t> npcType{this, &NpcIdentityOnline::OnTypeSynced, 1};  // the record's place, from 1

  Synced<bool> isEventNpc{this};  // an admiral that a hunt has brought

  NpcIdentityOnline();
  Kind kind() const override { return Kind::NpcShip; }
  const NpcTemplate& Template() const;
  const std::string& Picture() const override { return Template().picture; }
  bool IsAdmiral() const;
  bool IsMonster() const { return Template().hasKrakenAttack || Template().isDragon; }
  bool IsRenowned() const override;

  // ---- Server
  // Before the ship is spawned.
  void ServerBecome(const NpcTemplate& npc);
  // A ship whose sinking brings a hunt's admiral.
  bool isEventCounterNpc = false;
  // (ship, attacker or null, HP before the hit)
  static Event<NpcIdentityOnline&, NetworkIdentity*, int32_t>& ServerDamaged();
  // (ship, killer or null, whether it went for a restart), once the rewards are paid
  static Event<NpcIdentityOnline&, NetworkIdentity*, bool>& ServerDied();
  void ServerOnVolley(float reloadSeconds) override;
  std::optional<int64_t> RewardForBoarders() const override;

  void OnServerStart() override { RefreshSails(); }

 private:
  std::string KillKey() const override;
  std::string_view ExtraKillKey() const override;
  int64_t BoostGold(const Object& captain, int64_t gold) const override;
  float BrokenHpRatio() const override { return Template().sailBrokenHpRatio; }
  void OnHurt(NetworkIdentity* attacker, int32_t hpBefore) override;
  void OnDeath(NetworkIdentity* killer, bool forRestart) override;
  void OnNameSynced(const std::string&, const std::string&) { ShowChanged(); }
  void OnTypeSynced(int32_t, int32_t) { ShowChanged(); }
  void RefreshSails();

  // ---- NpcIdentityOnline.Skins.cpp
  void ServerGiveEventAdmiralRewardSkin(NetworkIdentity* finalHitter);
  void ServerGiveRewardSkinTo(NetworkIdentity* captain, int32_t skinId, std::string_view reason);
  void ServerGiveHuntTieredSkinReward(NetworkIdentity* finalHitter);
  void ServerGiveDropsToVictors(NetworkIdentity* killer);
  void ServerGiveDrops(NetworkIdentity& captain);
};
