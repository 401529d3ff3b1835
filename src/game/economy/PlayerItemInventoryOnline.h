// What a captain carries and uses: powder, plates, stones, talismans.
//
// A talisman takes the ship to the hunt map or a bonus map, or out of it, after some seconds of channelling.
// None works yet, so nobody comes to those maps.
#pragma once

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"

class PlayerItemInventoryOnline : public PlayerModule {
 public:
  SyncedMap<std::string, int32_t> itemAmounts{this};  // by id
  // Nothing switches these on yet.
  Synced<bool> invisibleActive{this}, shieldEnabled{this};

  int32_t GetItemAmount(const std::string& itemId) const;
  // ---- Server. False, and nothing changes, for an unknown item, or one that the captain doesn't have
  bool ServerAddItem(const std::string& itemId, int32_t amount, Caller caller = Caller::Here());
  bool ServerConsumeItem(const std::string& itemId, int32_t amount, Caller caller = Caller::Here());

  void CmdRequestLeaveHuntMap() {}

  // ---- What the own client shows while a talisman channels
  enum class TalismanMode { Plain, EnterBonusMap, LeaveBonusMap };
  void TargetTalismanChannelShow(int32_t seconds, TalismanMode mode, int32_t bonusMapIndex);
  void TargetTalismanChannelUpdate(int32_t seconds);
  void TargetTalismanChannelHide();
  void TargetTalismanChannelCancelled(std::string reason);

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
