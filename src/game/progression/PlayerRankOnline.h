// A captain's rank by the place in the last daily ranking. The rank points go on counting; the rank changes
// with the server's daily restart.
#pragma once

#include <optional>
#include <string>

#include "engine/Event.h"
#include "net/NetworkComponent.h"

struct RankDefinition;

class PlayerRankOnline : public NetworkComponent {
 public:
  Synced<int32_t> rankId{this, &PlayerRankOnline::OnRankChanged};  // one of RankThresholds; 0 for none
  Synced<int64_t> rankPoint{this};

  // Null without one.
  const RankDefinition* GetCurrentRank() const;

  // Server: takes what the rankings say now.
  void ServerRefreshRank();

  // ---- The own client asks how many points the next rank needs: −1 when there is none
  void CmdRequestRankProgress();
  void TargetRankProgress(int64_t neededPoint) { nextRankNeededPoint = neededPoint; }
  std::optional<int64_t> nextRankNeededPoint;  // of the last answer

  // Its picture; empty without one.
  std::string RankIcon() const;
  // Clients: also when the ship comes into sight.
  Event<> rankChanged;

  void OnClientStart() override { rankChanged.Raise(); }

 private:
  void OnRankChanged(int32_t, int32_t) { rankChanged.Raise(); }
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerRankOnline::CmdRequestRankProgress> = {.perSecond = 1};
