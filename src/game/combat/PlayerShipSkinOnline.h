// What a captain's ship looks like: the skin that it wears, which players call its design, and the special
// ones that the captain owns. Elite skins come with the elite level.
#pragma once

#include "common/content/ShipSkinDefinition.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"

struct Goods;
struct Shelf;

class PlayerShipSkinOnline : public PlayerModule {
 public:
  Synced<int32_t> selectedSkinId{this, &PlayerShipSkinOnline::OnSkinSynced, 1};
  SyncedList<int32_t> unlockedSpecialSkins{this};

  static const ShipSkinDefinition* GetSkin(int32_t skinId);
  const ShipSkinDefinition* GetSelectedSkin() const { return GetSkin(selectedSkinId); }
  bool HasSpecialSkin(int32_t skinId) const;
  bool MayWear(const ShipSkinDefinition& skin) const;

  // Not in a fight. Refused without a word: unknown, not owned, not reached yet, or for administrators.
  void CmdSelectSkin(int32_t skinId) { ServerSelectSkin(skinId); }
  void ServerSelectSkin(int32_t skinId);
  // When the captain is no administrator any more.
  void ServerLeaveStaffSkin();
  // Once; the captain is told.
  void ServerUnlockSpecialSkin(int32_t skinId);
  // False for one that the captain doesn't own. A ship that wears it falls back to skin 1.
  bool ServerRevokeSpecialSkin(int32_t skinId);
  void TargetOnSpecialSkinUnlocked(int32_t skinId);
  // The way through the menus to all that a captain has, in the player's language.
  static std::string WhereToChange();
  // What earlier versions kept elsewhere; before an account is given a skin ashore, too.
  static void TakeOverOldFiles(int32_t accountId);

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);
  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  // Clients: also when the ship comes into sight.
  Event<> skinChanged;

  void OnClientStart() override { skinChanged.Raise(); }

 private:
  static constexpr int32_t FallbackSkinId = 1, BetaSkinId = 950;

  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  Routine LeaveSkinsTooHigh();
  void Wear(int32_t skinId);
  void OnSkinSynced(int32_t, int32_t) { skinChanged.Raise(); }
};

// All who see the ship paint it anew.
template <>
inline constexpr CommandRule kCommandRule<&PlayerShipSkinOnline::CmdSelectSkin> = {.perSecond = 3};
