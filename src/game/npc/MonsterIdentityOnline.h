// A sea monster. It lies in wait, and nothing but harpoons hurts it.
#pragma once

#include "common/content/MonsterTemplate.h"
#include "game/npc/Enemy.h"

class MonsterIdentityOnline : public Enemy {
 public:
  Synced<std::string> monsterName{this, &MonsterIdentityOnline::OnNameSynced, "Monster"};
  Synced<int32_t> monsterType{this, &MonsterIdentityOnline::OnTypeSynced, 1};  // the record's place, from 1

  MonsterIdentityOnline();
  Kind kind() const override { return Kind::SeaMonster; }
  const MonsterTemplate& Template() const;
  const std::string& Picture() const override { return Template().picture; }

  // Server, before the monster is spawned.
  void ServerBecome(const MonsterTemplate& monster);

 private:
  std::string KillKey() const override;
  void GiveSpoils(NetworkIdentity& captain) override;
  bool GiveOneReward(NetworkIdentity& captain, const MonsterItemReward& row);
  void OnNameSynced(const std::string&, const std::string&) { ShowChanged(); }
  void OnTypeSynced(int32_t, int32_t) { ShowChanged(); }
};
