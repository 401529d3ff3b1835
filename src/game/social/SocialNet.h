// What groups, friends, duels, bounties and the war board say to each other's captains: their messages, and
// what this client knows by them. The windows read it here, and ask through it.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "engine/Event.h"

enum class GroupOp : uint8_t { Invite = 1, Accept, Decline, Leave, Kick, Refresh };
enum class FriendOp : uint8_t { Add = 1, Remove, Refresh };
enum class DuelOp : uint8_t { Challenge = 1, Accept, Decline, Surrender, SetInvites };

// ---- From a client. `arg` is a number or a name as the player typed it, or the number of a member or of who
// has invited him
struct GroupRequestMsg {
  uint8_t op = 0;
  std::string arg;
};
struct FriendRequestMsg {
  uint8_t op = 0;
  std::string arg;
};
struct DuelRequestMsg {
  uint8_t op = 0;
  std::string arg;
  bool lossy = false;
  int64_t stake = 0;
};

// ---- From the server. Lists have an entry for each member or friend, in their order
struct GroupStateMsg {
  int32_t leader = 0;  // 0 without a group
  std::vector<int32_t> ids;
  std::vector<std::string> names;
  std::vector<bool> online;
  std::vector<std::string> maps;  // "3/1"; empty for who is ashore
};
struct FriendStateMsg {
  std::vector<int32_t> ids;
  std::vector<std::string> names;
  std::vector<bool> online;
  std::vector<std::string> maps;
};
struct GroupInviteMsg {
  int32_t fromId = 0;
  std::string fromName;
};
// The one way in which groups, friends, duels and bounties tell a captain how something went.
struct GroupNoticeMsg {
  std::string key;
  std::string a, b;
  bool ok = false;
  std::string c;
};
struct DuelInviteMsg {
  int32_t fromId = 0;  // 0 takes the challenge back
  std::string fromName;
  bool lossy = false;
  int64_t stake = 0;
};
struct DuelStateMsg {
  bool active = false;
  bool lossy = false;
  std::string opponentName;
  int64_t stake = 0;
  float secondsLeft = 0;
};
struct WarBoardKillMsg {
  std::string killer, victim;
};

struct KillLine {
  std::string killer, victim;
  double time = 0;  // unscaled
};

struct SocialNet {
  static constexpr double KillLineSeconds = 5;

  // ---- What this client knows
  struct Knowledge {             // begins anew with each connection
    std::deque<KillLine> Kills;  // the last 30, the oldest first
    GroupStateMsg Group;
    FriendStateMsg Friends;
    DuelStateMsg Duel;
    double DuelReceivedAt = 0;
    DuelInviteMsg DuelInvite;
    double DuelInviteUntil = 0;
    bool DuelInvitesOff = false;
    int32_t PendingInviteFrom = 0;
    std::string PendingInviteName;
    double PendingInviteUntil = 0;
  };
  struct State : Knowledge {
    int32_t StateVersion = 0;  // higher with each state of group, friends or duel
    Event<> Changed;
    Event<const GroupNoticeMsg&> Notice;  // before it is shown
    // What everybody hears of a bounty: a packed line for the chat.
    Event<const std::string&> Announced;
    // The player wants to whisper to that captain: the chat begins a line for it.
    Event<const std::string&> WhisperWanted;
  };
  static State& Now();

  static int32_t GroupCount();
  static int32_t FriendCount();
  static double DuelSecondsLeft();
  static bool IAmLeader();
  static std::string BountyText(int64_t gold);
  // In this player's language; empty for a notice that says nothing.
  static std::string NoticeText(const GroupNoticeMsg& notice);

  // ---- Asking. Nothing happens without a connection
  static void Send(GroupOp op, std::string arg = {});
  static void SendFriend(FriendOp op, std::string arg = {});
  static void SendDuel(DuelOp op, std::string arg = {}, bool lossy = false, int64_t stake = 0);
  // With what the captain has read: who asks, and on which terms.
  static void AnswerInvite(GroupOp answer);
  static void AcceptDuel();

  // Client: hears what the server says from now on.
  static void RegisterClient();
};
