// The public face of a player's ship: the account that most other components read, name, flag, title, and
// what the social features say of the captain. Kept with the account.
#pragma once

#include <vector>

#include "common/saving/ShipAccount.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "net/NetworkComponent.h"

class PlayerShipProfileOnline : public NetworkComponent, public NamesCaptain {
 public:
  static constexpr int64_t CooldownHours = 48;

  Synced<std::string> playerName{this, &PlayerShipProfileOnline::OnFaceChanged, "Player"};
  Synced<int32_t> accountId{
      this, &PlayerShipProfileOnline::OnAccountIdChanged};  // below 1 until the player has signed in
  Synced<std::string> titleId{this, &PlayerShipProfileOnline::OnFaceChanged};
  Synced<std::string> flagCode{this, &PlayerShipProfileOnline::OnFaceChanged};
  Synced<int64_t> bounty{this, &PlayerShipProfileOnline::OnBountyChanged};
  Synced<uint32_t> duelOpponent{this};              // the other ship's network number, 0 for none
  Synced<std::string> registerDateText{this, "-"};  // dd.MM.yyyy
  Synced<int64_t> nameChangeCooldownUntil{this};    // Unix seconds

  // Client: something that stands over the ship has changed.
  Event<> faceChanged;
  // Client: the answer to CmdRequestTitles.
  Event<const std::vector<std::string>&> titlesReceived;

  // ---- Commands. A refusal is silent: the player sees the unchanged field. Only of a name he reads why
  void CmdChangePlayerName(std::string newName);
  void CmdSelectFlag(std::string code);
  void CmdRequestTitles();
  void CmdSelectTitle(std::string id);

  void TargetNameChangedByStaff(std::string newName);
  void TargetTitles(std::vector<std::string> ids);

  // ---- Server
  void ServerApplyLoginInfo(std::string_view loginName, int32_t loginAccountId);
  // The name as applied; nothing when it may not be used.
  std::optional<std::string> ServerRenameByStaff(std::string_view newName, std::string_view staffName);
  // In the order of the list. A shown title that is no longer earned is taken off.
  std::vector<std::string> ServerEarnedTitles();

  bool IsNameChangeCooldownOver() const;
  int GetRemainingCooldownMinutes() const;

  int32_t CaptainsAccount() const override;
  std::string CaptainsName() const override { return playerName; }

  void OnServerStart() override;

 private:
  void OnFaceChanged(const std::string&, const std::string&) { faceChanged.Raise(); }
  void OnAccountIdChanged(int32_t, int32_t) { faceChanged.Raise(); }
  void OnBountyChanged(int64_t, int64_t) { faceChanged.Raise(); }
  void ServerSetName(std::string_view name);
  void ServerApplyNewName(std::string_view newName);
  void ServerSetTitle(std::string_view id);
  void ServerRecheckTitle();
  Routine ServerRestoreTitle();
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerShipProfileOnline::CmdSelectFlag> = {.perSecond = 1};
template <>
inline constexpr CommandRule kCommandRule<&PlayerShipProfileOnline::CmdSelectTitle> = {.perSecond = 1};
// A window asks for them by itself. That costs the captain no choice.
template <>
inline constexpr CommandRule kCommandRule<&PlayerShipProfileOnline::CmdRequestTitles> = {.perSecond = 1};
