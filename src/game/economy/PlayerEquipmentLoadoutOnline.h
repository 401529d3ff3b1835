// A captain's three saved setups: cannons, sails and pirates, ammunition and harpoon, and the trophies on the
// shelves. One is taken over whole or not at all. And the rule that every change of equipment follows.
#pragma once

#include <string>

#include "common/saving/PlayerModule.h"
#include "engine/Event.h"

struct EquipmentSetup;

class PlayerEquipmentLoadoutOnline : public PlayerModule {
 public:
  static constexpr int32_t SlotCount = 3;
  SyncedList<std::string> profiles{this};  // each an EquipmentSetup as JSON; empty for none

  // Then equipment stays as it is.
  static bool IsFighting(const Object& ship);
  // True, and the captain is told why, while the ship fights.
  static bool ServerBlockManualEquipChange(const Object& ship);

  // ---- Orders of the owner, not in a fight
  void CmdSave(int32_t slot);
  void CmdApply(int32_t slot);
  void CmdCustomize(int32_t slot, std::string name, int32_t role);

  // ---- On either side. Nothing for an empty slot, and for what is no setup
  static std::optional<EquipmentSetup> TryRead(const std::string& json);
  static bool IsValidName(std::string_view name);

  // Client: the own setup of that slot has been saved, or taken over.
  static Event<int32_t>& LoadoutSaved();
  static Event<int32_t>& LoadoutApplied();
  void TargetLoadoutSaved(int32_t slot) { LoadoutSaved().Raise(slot); }
  void TargetLoadoutApplied(int32_t slot) { LoadoutApplied().Raise(slot); }

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  bool MayChange(int32_t slot);
  void Store(int32_t slot, const EquipmentSetup& setup);
  void Notify(std::string_view turkish, std::string_view english);
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerEquipmentLoadoutOnline::CmdSave> = {.perSecond = 1};
template <>
inline constexpr CommandRule kCommandRule<&PlayerEquipmentLoadoutOnline::CmdApply> = {.perSecond = 1};
template <>
inline constexpr CommandRule kCommandRule<&PlayerEquipmentLoadoutOnline::CmdCustomize> = {.perSecond = 1};
