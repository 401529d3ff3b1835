// The Mojo cauldron: each use costs a Mojo, or pearls when there are too few, and gives some prizes by
// chance.
#pragma once

#include <string>
#include <vector>

#include "engine/Event.h"
#include "net/NetworkComponent.h"

struct MojoRewardEntry;

class MojoDataOnline : public NetworkComponent {
 public:
  static constexpr int32_t PearlCostPerUse = 100, MaxQtyPerUse = 100;

  // So many uses at once. Nothing is charged when the prizes would not fit, and no pearls unless the captain
  // has agreed: with the Mojo that the window still shows, another draw may be paid by now.
  void CmdUseMojoKazan(int32_t uses, bool mayTakePearls);
  // A text for each prize: its Turkish name, "|", and how much of it. The window lists them.
  void TargetShowRewards(std::vector<std::string> rewards) { RewardsWon().Raise(rewards); }
  static Event<const std::vector<std::string>&>& RewardsWon();
  // In that text.
  static std::string NameOf(const MojoRewardEntry& row);

  bool IsForOwnerOnly() const override { return true; }
};

// No hand is quicker, and up to 700 prizes are drawn each time.
template <>
inline constexpr CommandRule kCommandRule<&MojoDataOnline::CmdUseMojoKazan> = {.perSecond = 10};
