// The server's groups: up to five captains who sail together, see where each other is, and share the battle
// points of their kills. Held in memory alone: a restart ends them.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Component.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/social/Pauses.h"
#include "game/social/Refreshes.h"

class Connection;
struct GroupRequestMsg;
struct GroupStateMsg;

class GroupManager : public Component {
 public:
  static constexpr size_t MaxMembers = 5;

  static bool SameGroup(int32_t accountA, int32_t accountB);
  // The others of the captain's group who are on the same map, connected and afloat.
  static std::vector<Object*> ServerSameMapMates(int32_t accountId, const Object& ship);
  // Tells a mate of the battle points from a kill of the group.
  static void ServerNotifyShare(Object& mate, const std::string& killer, int64_t points);

  // ---- What all social features share
  // The connection on which the captain plays now, or null.
  static Connection* ConnOf(int32_t accountId);
  // Nothing for a captain who is ashore.
  static void Notice(int32_t accountId, std::string_view key, std::string a = {}, std::string b = {},
                     bool ok = false);
  // As last seen; "#12" for somebody who was not here since the start.
  static std::string NameOf(int32_t accountId);
  // Whom a player means by a number, with or without "#", or by a name: somebody online, else 0.
  static int32_t ResolveTarget(std::string_view arg);
  // Where the first may know the second to be, who is at sea. His group and his guild find him though he
  // hides.
  static PlayerStealthOnline::Sighting Whereabouts(int32_t asker, int32_t accountId);
  // "3/1", as far as the asker may know; empty for who is ashore.
  static std::string MapOf(int32_t asker, int32_t accountId);
  // Who sent a request. 0 when he does not play on that connection, or asks too often and was told so.
  static int32_t Admit(const Connection& sender, Pauses<int32_t>& requests, double pause,
                       bool isRefresh = false);
  // What a player typed, as far as anybody reads it.
  static std::string_view Typed(std::string_view arg);

  void OnCreate() override;

 private:
  struct Group {
    int32_t leader;
    std::vector<int32_t> members;  // in the order of joining
  };
  struct Invite {
    int32_t from;
    double until;
  };

  static GroupManager* Instance();
  std::shared_ptr<Group> GroupOf(int32_t accountId) const;
  void OnRequest(const Connection& sender, const GroupRequestMsg& request);
  void ForgetInvite(int32_t accountId);
  int32_t TakeInvite(int32_t accountId, std::string_view from);
  void OnLogin(int32_t accountId);
  void OnLogout(int32_t accountId);
  void DoInvite(int32_t accountId, std::string_view wanted);
  void DoAccept(int32_t accountId, std::string_view from);
  void DoDecline(int32_t accountId, std::string_view from);
  void DoKick(int32_t accountId, std::string_view member);
  void RemoveMember(int32_t accountId, std::string_view noticeForOthers);
  void Forget(int32_t accountId);
  void Sweep();
  void SendState(int32_t accountId) const;
  void Broadcast(const Group& group) const;
  static GroupStateMsg StateFor(int32_t accountId, const Group& group);
  static void NoticeGroup(const Group& group, std::string_view key, const std::string& name);

  std::map<int32_t, std::shared_ptr<Group>> byAccount_;
  std::map<int32_t, Invite> invites_;       // by the one who is asked
  std::map<int32_t, double> offlineSince_;  // members who are ashore
  Pauses<int32_t> requests_, invitations_;
  Pauses<std::pair<int32_t, int32_t>> asked_;  // who asked whom
  Refreshes refreshes_;
};
