// What a captain carries and uses: powder, plates, stones, patches, talismans.
//
// PlayerItemInventoryOnline.cpp has the stock, .Use.cpp what is used on the own ship, .Throw.cpp what is
// thrown at others, .Travel.cpp the ways to the hunt map and the bonus maps and back.
#pragma once

#include <optional>

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "game/combat/Combatant.h"

struct UsableItemDefinition;
struct Goods;
struct Shelf;

class PlayerItemInventoryOnline : public PlayerModule {
 public:
  SyncedMap<std::string, int32_t> itemAmounts{this};      // by id; what reaches 0 is gone
  SyncedMap<std::string, double> nextUseTimes{this};      // network time, by id
  Synced<bool> powderEnabled{this}, shieldEnabled{this};  // switched on by the captain
  Synced<bool> speedBoostActive{this};
  Synced<double> scoutEndTime{this};  // network time; until then the ship sees ranges and hulls

  // The most that a captain can hold. Powder and shield have no limit.
  static int32_t CapOf(std::string_view itemId);

  // ---- The stock
  int32_t GetItemAmount(std::string_view itemId) const;
  double GetNextUseTime(std::string_view itemId) const;
  // How much of it fits; 0 for an unknown item.
  int32_t RoomFor(std::string_view itemId) const;
  // False, and nothing changes, for an unknown item and an amount below 1. What is more than fits is lost:
  // who must not lose any asks first, or uses Delivery.
  bool ServerAddItem(std::string_view itemId, int32_t amount, Caller caller = Caller::Here());
  // As many as there are; false for none.
  bool ServerConsumeItem(std::string_view itemId, int32_t amount, Caller caller = Caller::Here());

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);
  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  // ---- Orders of the owner. What cannot be used now is refused without a word
  void CmdUseItem(std::string itemId);
  // Server: a captain wants to use something.
  static Event<PlayerItemInventoryOnline&>& UseOrdered();
  void CmdToggleBuffItem(std::string itemId);
  void CmdUseProjectileItem(std::string itemId, NetworkRef target);
  void CmdRequestLeaveHuntMap();

  // ---- In a fight. True when it was switched on and one was left, which is spent now
  bool ServerConsumePowder();
  bool ServerConsumeShield();

  // ---- Special maps
  // At once, also in the middle of a channel.
  void ServerReturnFromSpecialMapNow();
  // To such a map, or back, while it is still counted down.
  void ServerCancelJourney() { CancelChannel({}, {}); }

  // ---- What the own client shows
  enum class TalismanMode { Plain, EnterBonusMap, LeaveBonusMap };
  // Every second, with how many are left; with nothing at the end. The first time brings the text that has
  // them at "{0}"; an empty one speaks of the hunt map.
  static Event<std::optional<int32_t>, const std::string&>& ChannelSeen();
  void TargetTalismanChannelShow(int32_t seconds, TalismanMode mode, int32_t bonusMapIndex);
  void TargetTalismanChannelUpdate(int32_t seconds) { ChannelSeen().Raise(seconds, {}); }
  void TargetTalismanChannelHide() { ChannelSeen().Raise({}, {}); }
  void TargetTalismanChannelCancelled(std::string reason);

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override;
  void OnServerStop() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  bool CombinePieces(const std::string& pieceId);

  // ---- Use
  using Item = UsableItemDefinition;
  bool MayUse(const Item& item) const;
  void Spend(const Item& item, double cooldownSeconds);
  void UseBonusMapItem(const Item& item);
  void UseHealItem(const Item& item);
  void UseScoutItem(const Item& item);
  void UseStealthLight(const Item& item);
  void UseSpeedItem(const Item& item);
  Routine BoostSpeed(float multiplier, double seconds);
  bool SpendBuff(Synced<bool>& enabled, const std::string& itemId);

  // ---- Throwing
  static void Slow(Combatant& target, const Item& item);
  Routine Throw(Ref<Combatant> target, const Item* item);

  // ---- Travel
  Routine Channel(TalismanMode mode, int32_t bonusMapIndex, std::function<void()> arrive);
  void CancelChannel(std::string_view key, std::string_view turkish);
  void OnDamaged(const NetworkIdentity* attacker);
  void OnHit(const Combatant& target);
  void UseTalisman(const Item& item);
  void EnterHuntMap(const Item& item);
  void EnterBonusMap(int32_t map);
  void LeaveSpecialMap();
  bool IsOnSpecialMap() const;
  bool IsLeavingBonusMap() const;

  Routine boost_, channel_;
  TalismanMode channelMode_ = TalismanMode::Plain;
};
