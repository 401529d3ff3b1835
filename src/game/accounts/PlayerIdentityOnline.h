// The gate between a fresh ship and a playing account. The owning client sends its name and website session
// once; the server asks the website whose it is, and only then binds the ship to the account and loads what
// belongs to it. The captain's other commands wait until all of it is there. A ship that is not signed in
// within 45 seconds is thrown out.
#pragma once

#include "common/saving/ShipAccount.h"
#include "engine/Routine.h"
#include "game/accounts/AccountApi.h"
#include "net/NetworkComponent.h"

class PlayerIdentityOnline : public NetworkComponent, public GuardsSaves {
 public:
  Synced<std::string> playerName{this, "Player"};
  Synced<int32_t> playerId{this};  // the account; 0 until the sign-in is finished

  static constexpr int ServerLoginTimeoutSeconds = 45;

  // The only command that runs before the account is loaded.
  void CmdSetLoginInfo(std::string requestedName, std::string token);

  void ServerFinishLogin(std::string_view requestedName, int32_t verifiedAccountId);
  void ServerRejectLogin(std::string_view reason);

  // ---- Whose word counts
  // Whether this ship may write the account's data: signed in, and the account has not moved on to another
  // ship or been put away.
  bool MaySave() const { return playerId > 0 && !savesClosed_; }
  // For good. Whatever still happens to the ship changes nothing that is saved.
  int32_t WritableAccount() const override { return MaySave() ? playerId.Get() : 0; }
  void CloseSaves() { savesClosed_ = true; }

  // Tell the captain why the game ends here: the account plays on another device now, or was not let in.
  void TargetSignedInElsewhere();
  void TargetLoginRejected();

  void OnServerStart() override;
  void OnOwnerStart() override;

 private:
  Routine ServerLoginTimeout();
  Routine ServerFinishBotLogin(std::string requestedName, int32_t accountId);
  Routine ServerVerifyTokenAndLogin(std::string requestedName, std::string token);
  void ServerWelcome();
  // Everything of the account is on the ship: from here on the captain's commands run.
  void ServerOpenGate();
  Routine ServerLoadLoginDataStaggered(int32_t accountId);
  static std::optional<UserDto> ServerParseVerifiedUser(const std::string& json);

  bool serverLoginHandled_ = false;
  bool savesClosed_ = false;
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerIdentityOnline::CmdSetLoginInfo> = {
    .from = CommandRule::BeforeLogin};
