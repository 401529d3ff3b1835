// What the staff's windows share.
#pragma once

#include "common/maps/OwnShip.h"
#include "engine/ProgramLocal.h"
#include "game/staff/AdminSystem.h"

inline bool IsOwnAdmin() {
  const auto* staff = OfOwnShip<AdminSystem>();
  return staff && staff->IsAdmin();
}

// Gives one of the staff's commands:
//
//   OrderStaff<&AdminSystem::CmdAdminHealFull>(account);
template <auto Command, class... Arguments>
void OrderStaff(Arguments&&... arguments) {
  if (auto* staff = OfOwnShip<AdminSystem>()) staff->ToServer<Command>(std::forward<Arguments>(arguments)...);
}

// The captain on whom they work now; account 0 for nobody. It outlives the windows and the scene.
struct AdminSelectedPlayer : AdminSystem::FoundCaptain {
  inline static const ProgramLocal<AdminSelectedPlayer> Instance;
  bool HasPlayer() const { return accountId > 0; }
};
