// Duels between two captains, with or without losses, for nothing or for a stake. Fights ask here who is in
// one; AreDueling and IsDueling are answered on clients too.
//
// DuelManager.cpp has the course of a duel, .Rules.cpp who may begin one, .Stakes.cpp the money. What both
// stake lies in escrow, in their accounts: a server that dies during the duel gives it back to each when he
// comes again.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "engine/Component.h"
#include "game/social/DuelCounters.h"
#include "game/social/Pauses.h"

class Connection;
struct DuelRequestMsg;

class DuelManager : public Component {
 public:
  static constexpr double InviteSeconds = 30, DurationSeconds = 180, MinRewardSeconds = 30;
  static constexpr float MaxChallengeDistance = 40;
  static constexpr int64_t MaxStake = 1'000'000, MaxStakePerDay = 3'000'000;
  static constexpr int64_t LosslessReward = 10'000, LossyReward = 30'000;
  static constexpr int PairRewardsPerDay = 3, WinRewardsPerDay = 10, PairStakesPerDay = 3;
  static constexpr int32_t MinStakeLevel = 3, MinRewardLevel = 2;

  // They may fight on any map, and nobody else profits from it.
  static bool AreDueling(const Object& shipA, const Object& shipB);
  static bool IsDueling(const Object& ship);
  static bool InDuel(int32_t accountId);
  // In a duel without losses the last hit leaves its victim afloat.
  static int32_t ServerClampLosslessDamage(const Object& victim, const Object* attacker, int32_t amount);
  static void ServerAfterDamage(Object& victim, Object* attacker, int32_t hpLost);
  // Whether the kill was the end of their duel.
  static bool ServerOnDuelKill(Object& killer, Object& victim);
  // When he logs out or sinks: he would lose the duel, and his stake. The other one still sees what he can no
  // longer accept: a changed client that calls off and asks anew does not fill his screen.
  static void ServerCallOffChallengesOf(int32_t challenger);

  void OnCreate() override;

 private:
  struct Side {
    int32_t account;
    uint32_t ship;       // the network number it had at the start
    int32_t hpLost = 0;  // to the other one
    int32_t hpOwed = 0;  // of that, what the crew has not repaired since
  };
  struct Duel {
    std::array<Side, 2> sides;  // the challenger first
    bool isLossy;
    int64_t stake;  // of each
    double startedAt;
    int32_t mapNumber, mapLayer;

    Side& Of(int32_t account) { return sides[sides[0].account != account]; }
    const Side& Other(int32_t account) const { return sides[sides[0].account == account]; }
  };
  struct Terms {
    bool isLossy;
    int64_t stake;
    bool operator==(const Terms&) const = default;
  };
  struct Challenge {
    int32_t from;
    Terms terms;
    double until;
    bool isOff = false;  // until he asks for the same again
  };
  // Why not, as the key of a notice; empty when nothing is in the way.
  struct Refusal {
    std::string_view key;
    std::string limit = {};
    explicit operator bool() const { return !key.empty(); }
  };

  static DuelManager* Instance();
  static double Now();
  std::shared_ptr<Duel> DuelOf(int32_t accountId) const;
  static std::shared_ptr<Duel> DuelBetween(const Object& shipA, const Object& shipB);
  static Object* ShipOf(const Side& side);
  static bool HasLeft(const Duel& duel, const Side& side);

  // ---- Requests
  void OnRequest(const Connection& sender, const DuelRequestMsg& request);
  void DoChallenge(int32_t accountId, std::string_view wanted, Terms terms);
  void DoAccept(int32_t accountId, std::string_view from, Terms terms);
  void DoDecline(int32_t accountId);
  void DoSurrender(int32_t accountId);
  void SetInvites(int32_t accountId, bool areOff);
  static void TellOfInvites(int32_t accountId);
  void Withdraw(int32_t challenged);
  Refusal WhyNoDuel(int32_t accountId) const;
  static Refusal WhyTooFar(int32_t accountA, int32_t accountB);
  static Refusal WhyHidden(int32_t challenger, int32_t target);
  static Refusal TooFar();
  Refusal WhyNoStake(int32_t accountA, int32_t accountB, int64_t stake) const;

  // ---- The course of a duel
  void Begin(int32_t challenger, int32_t accountId, Terms terms);
  void Tick();
  void Watch(const std::shared_ptr<Duel>& duel);
  // Nobody has won when `winner` is 0.
  void Finish(const std::shared_ptr<Duel>& duel, int32_t winner, std::string_view reason = {});
  void TellOfEnd(const Duel& duel, int32_t winner, std::string_view reason, int64_t reward);
  void SendState(const Duel& duel) const;

  // ---- Money
  static bool CanPay(int32_t accountId, int64_t stake);
  [[nodiscard]] bool TakeStakes(int32_t accountA, int32_t accountB, int64_t stake);
  // Says what the winner got beside the stakes.
  int64_t Settle(Duel& duel, int32_t winner, bool wasFought);
  int64_t Reward(Duel& duel, int32_t winner);
  // To a captain who comes again, from a duel that a server did not see to its end.
  static void GiveBack(int32_t accountId);

  std::map<int32_t, std::shared_ptr<Duel>> byAccount_;
  std::map<int32_t, Challenge> challenges_;  // by the one who is challenged
  Pauses<int32_t> requests_;
  Pauses<std::pair<int32_t, int32_t>> declined_;  // who was turned down by whom
  DuelCounters counters_;
};
