// Friends whom a captain brings into the game. Every account has a code (InviteCodes.h). A newcomer enters
// that of his friend while he is new, and gets a welcome; when he has reached a level, he counts for the
// friend, who is given something for every so many.
//
// All of it stands in the two accounts, and any of them may be ashore. The ship shows its captain what his
// own account says.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "common/content/InviteDatabase.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"

class PlayerInviteOnline : public PlayerModule {
 public:
  struct Friend {
    std::string name;
    bool counts = false;
    bool operator==(const Friend&) const = default;
  };

  Synced<std::string> myCode{this};  // empty until the account is loaded
  Synced<int32_t> qualifiedCount{this}, pendingCount{this};
  Synced<int32_t> claimedMask{this};   // a bit for each tier
  Synced<int64_t> codeDeadline{this};  // Unix seconds; 0 for who may enter no code
  Synced<std::string> invitedByName{this};
  Synced<bool> myInviteQualified{this};
  Synced<std::vector<Friend>> friends{this};  // those who count first

  // ---- Questions, on either side
  bool CanEnterCode() const;
  bool IsClaimed(int32_t tier) const;
  bool IsClaimable(int32_t tier) const;

  // ---- Server. Answers are keys of texts, such as "INVITE_OK_ENTERED"
  using Answer = std::function<void(std::string_view key)>;
  void CmdEnterCode(std::string code);
  void CmdClaim(int32_t tier);
  // The friend's file may have to be read first.
  Routine ServerEnterCode(std::string code, Answer answer);
  std::string_view ServerClaim(int32_t tier);

  // ---- The own client
  void TargetResult(std::string key, int32_t tier);
  Event<bool, const std::string&> answered;  // whether it is good news, in the player's language
  static std::string Message(std::string_view key, int32_t tier = -1);
  static bool IsGoodNews(std::string_view key);
  static std::string RewardText(const InviteDatabase::Reward& reward);

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t) override {}  // every change is in the account at once
  void Show(int32_t accountId);
  std::string_view WhyNoCode() const;
  std::string_view Follow(int32_t inviter);
  Routine CountWhenDue();
  static void TellInviter(int32_t inviter, std::string_view key);
  void Tell(std::string_view key, int32_t tier = -1);
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerInviteOnline::CmdEnterCode> = {.perSecond = 1};
template <>
inline constexpr CommandRule kCommandRule<&PlayerInviteOnline::CmdClaim> = {.perSecond = 2};
