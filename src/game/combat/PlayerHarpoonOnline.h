// A captain's harpoons, and their use against sea monsters, which nothing else hurts. The captain names a
// monster; from then on the server throws one harpoon after the other until the monster is dead or out of
// reach, or something stops it.
#pragma once

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"
#include "engine/Routine.h"
#include "game/combat/ShotsInFlight.h"

struct HarpoonDefinition;
struct Goods;
struct Shelf;

class PlayerHarpoonOnline : public PlayerModule {
 public:
  SyncedMap<std::string, int32_t> inventory{this};  // counts by id
  Synced<std::string> selectedHarpoonId{this};
  Synced<double> nextFireTime{this};  // network time; stopping doesn't change it
  Synced<bool> autoFiring{this};
  Synced<NetworkRef> autoTarget{this};

  // ---- Questions, on either side
  int32_t GetCount(const std::string& harpoonId) const;
  bool CanSelectHarpoon(const std::string& harpoonId) const;
  // Null without a selection.
  const HarpoonDefinition* Selected() const;
  // With what the captain's castles add.
  float HarpoonRange(const HarpoonDefinition& harpoon) const;
  float HarpoonCooldown(const HarpoonDefinition& harpoon) const;
  float GetCooldownRemaining() const;  // seconds
  float GetCooldownFill01() const;     // 1 just after a throw

  // ---- Orders of the owner. Refusals are silent
  void CmdSelectHarpoon(std::string harpoonId) { ServerSelectHarpoon(harpoonId); }
  void CmdFireHarpoon(NetworkRef target);
  void CmdStopHarpoon() { StopHarpoonServer(); }

  // ---- Server
  void ServerFireAt(Combatant& monster);
  bool ServerSelectHarpoon(const std::string& harpoonId);
  // What is in the air still lands.
  void StopHarpoonServer();
  // False, and nothing changes, for an unknown harpoon.
  bool ServerAddHarpoon(const std::string& harpoonId, int32_t amount, Caller caller = Caller::Here());
  bool ServerRemoveHarpoon(const std::string& harpoonId, int32_t amount, Caller caller = Caller::Here());

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);
  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override;
  void OnServerStop() override { inFlight_.DropAll(); }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  Routine FireLoop(Ref<Combatant> monster);
  Routine Throw(Ref<Combatant> monster, const HarpoonDefinition& harpoon);
  bool MayThrow() const;
  void TellOfNoHarpoon();
  const HarpoonDefinition* HarpoonFor(const Combatant* monster) const;

  ShotsInFlight inFlight_;
  Routine fireLoop_;
};
