// A captain's rank in battles against other captains. It follows the battle points; each rank's reward is
// paid once, when it is first reached, and waits while the depot has no room for it.
#pragma once

#include <optional>
#include <string>

#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "game/events/KrakenBoard.h"

struct BattleRankDefinition;

class PlayerBattleRankOnline : public PlayerModule {
 public:
  Synced<int32_t> battleRankId{this, &PlayerBattleRankOnline::OnRankChanged};  // 0: none yet

  // Null without one.
  const BattleRankDefinition* GetCurrentRank() const;
  // Its picture; empty without one.
  std::string RankIcon() const;
  // Clients: also when the ship comes into sight.
  Event<> rankChanged;

  // ---- The hunt for the Kraken
  void CmdRequestKrakenBoard();
  void TargetKrakenBoard(std::string json);
  std::optional<KrakenBoard> krakenBoard;  // the server's last answer

  // ---- Server
  void ServerRefreshBattleRank();

  void TargetRankReached(int32_t rankId);
  void TargetRankRewardHeld(int32_t rankId);

  void OnServerStart() override {
    Every(1, 3, [this] { ServerRefreshBattleRank(); });
  }
  void OnClientStart() override { rankChanged.Raise(); }

 private:
  void OnRankChanged(int32_t, int32_t) { rankChanged.Raise(); }
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  bool ServerGrantRankReward(const BattleRankDefinition& rank);
  void ServerNotifyRankRewardHeld(const BattleRankDefinition& rank);

  int32_t rewardedRank_ = -1;  // the highest one that is settled
  int32_t heldRankNotified_ = 0;
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerBattleRankOnline::CmdRequestKrakenBoard> = {.perSecond = 1};
