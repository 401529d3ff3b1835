// Administrators try out their own ship: H does 100 damage to it, J gives 100 XP.
#pragma once

#include "net/NetworkComponent.h"

class PlayerStatsTestInput : public NetworkComponent {
 public:
  void CmdTestDamage();
  void CmdTestXp();

  bool IsOwnersHand() const override { return true; }
  void OnFrame() override;
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerStatsTestInput::CmdTestDamage> = {
    .right = CommandRule::Administrators};
template <>
inline constexpr CommandRule kCommandRule<&PlayerStatsTestInput::CmdTestXp> = {
    .right = CommandRule::Administrators};
