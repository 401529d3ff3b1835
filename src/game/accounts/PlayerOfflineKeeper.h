// Nobody escapes a fight by closing the game. When a client leaves, its ship stays in the world for a while,
// still to be attacked, and is saved and removed when that time is over; a new login of the account takes its
// place. Who wants to leave cleanly counts down on the client, and the ship goes at once if the server agrees
// that it was at rest.
#pragma once

#include "engine/Routine.h"
#include "net/NetworkComponent.h"

class PlayerOfflineKeeper : public NetworkComponent {
 public:
  Synced<bool> isOffline{this};

  // The countdowns on a client, less a second for the line. No fight is escaped in between: the ship must
  // have been at rest and unharmed all the time.
  static constexpr double MinServerLogoutSeconds = 29, MinPremiumLogoutSeconds = 9;
  // Whoever began once must not be able to vanish for ever after.
  static constexpr double MaxLogoutSeconds = 35;

  void CmdBeginLogout();
  void CmdRequestImmediateDestroy();

  void ServerBeginOfflineCountdown(double seconds);
  void ServerEndOfflineCountdown();  // the ship goes now
  void ServerCaptainIsBack();
  // Within the time that a clean logout takes it was harmed, or its guns were not loaded yet; or a shot is on
  // its way to it.
  bool ServerIsInFight() const;
  // Why not, in a word; nothing when the ship may go at once.
  std::optional<std::string> ServerWhyNoImmediateLogout() const;
  // Null for accounts without a kept ship.
  static PlayerOfflineKeeper* ServerFindOfflineShip(int32_t accountId);

 private:
  Routine StayInTheWorld(double seconds);
  void ServerLeaveForGood();

  Routine offlineRoutine_;
  double serverLogoutBeganAt_ = -1, serverLogoutSeconds_ = MinServerLogoutSeconds;
  Vec3 serverLogoutStartPos_;
  bool serverLogoutBeganDead_ = false;
};

// Each one is written to the trail. A client asks once a second, and some come a little late.
template <>
inline constexpr CommandRule kCommandRule<&PlayerOfflineKeeper::CmdRequestImmediateDestroy> = {
    .perSecond = 2,
};
