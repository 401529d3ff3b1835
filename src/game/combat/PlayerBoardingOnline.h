// A captain whose pirates are stronger boards a badly damaged ship beside the own one: another captain's, for
// a part of the gold, or an NPC's, which sinks for it. Either way pirates die on both sides.
#pragma once

#include <functional>

#include "net/NetworkIdentity.h"

class Combatant;

class PlayerBoardingOnline : public NetworkComponent {
 public:
  Synced<double> lastBoardedTime{this, -99'999};  // network time; for an hour nobody boards the ship again
  Synced<double> nextNpcBoardTime{this};
  // After a failure: every attempt costs the defenders pirates, however weak it is.
  Synced<double> nextCaptainBoardTime{this};

  // ---- The own client
  // The nearest ship that can be boarded now, or null. The board button asks a few times a second.
  Combatant* FindBoardTarget() const;
  // Boards it, else says what is missing: of the ship that the captain aims at, if there is one.
  void TryBoard(const Combatant* aim);

  void CmdAttemptBoard(NetworkRef target);

  // What either captain is told.
  enum class Outcome { Boarded, Failed, WasBoarded, Defended, NpcBoarded, NpcFailed, NpcNotBoardable };
  struct Report {
    Outcome outcome = Outcome::Failed;
    std::string other;
    int64_t gold = 0;         // that has changed hands
    int32_t piratesLost = 0;  // the receiver's own
  };
  void TargetShowReport(Report report);

  // Server: a captain's ship has been boarded, or has held.
  struct Boarding {
    Object& boarder;
    Object& victim;
    int64_t gold;
    bool hasSucceeded;
  };
  static Event<const Boarding&>& CaptainBoarded();
  // Server: a captain has taken an NPC's ship.
  static Event<Object&>& NpcBoarded();

 private:
  // What keeps the captain from boarding, in the order in which he has to deal with it. Hidden ships are not
  // there.
  enum class Obstacle {
    None,
    NothingThere,
    NoPirates,
    Harbour,
    Map,
    Company,
    BoardedLately,
    Rest,
    Hull,
    Distance
  };
  Obstacle ObstacleTo(const Combatant& target) const;
  Combatant* Nearest(const std::function<bool(Obstacle)>& counts) const;
  std::string WhatIsMissing(const Combatant* target) const;
  void BoardCaptain(Combatant& target);
  void BoardNpc(Combatant& target);
  int64_t StealGold(Object& victim, const std::string& victimsName);
  void Tell(Report report);
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerBoardingOnline::CmdAttemptBoard> = {.perSecond = 3};
