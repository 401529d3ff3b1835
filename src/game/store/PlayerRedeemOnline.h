// Codes that give something away: those of the operators' file, then those that are built in. An account can
// use each of them once.
#pragma once

#include <string>
#include <vector>

#include "engine/Event.h"
#include "net/NetworkComponent.h"

struct RedeemCodeDefinition;

class PlayerRedeemOnline : public NetworkComponent {
 public:
  // Upper and lower case are one, and so are blanks around it.
  void CmdRedeemCode(std::string code);
  void TargetRedeemResult(bool isGiven, std::string message);

  // Of the built-in codes those that still give something, in capitals.
  static std::vector<std::string> ActiveCodes();

  // Client: the answer, in the player's language.
  Event<bool, const std::string&> answered;

  bool IsForOwnerOnly() const override { return true; }

 private:
  bool MayTry(int32_t accountId);
  void NoteInvalid(int32_t accountId, const std::string& code);
  void Redeem(int32_t accountId, const RedeemCodeDefinition& definition, const std::string& code);
  void Answer(bool isGiven, std::string message);
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerRedeemOnline::CmdRedeemCode> = {.perSecond = 3};
