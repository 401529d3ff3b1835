// The server's friend lists. They go one way: whoever is added hears of it, and his own list stays as it is.
// Those who have a captain on their list are his followers, and hear when he comes to sea.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "game/social/Pauses.h"
#include "game/social/Refreshes.h"

class Connection;
struct FriendRequestMsg;

class FriendManager : public Component {
 public:
  static constexpr size_t MaxFriends = 30;

  // Whether the second is on the list of the first, who is online.
  static bool IsFriend(int32_t accountId, int32_t other);

  void OnCreate() override;

 private:
  struct Friend {
    int32_t accountId;
    std::string name;  // as last seen; may be empty
  };
  using Friends = std::vector<Friend>;

  static Friends Load(int32_t accountId);
  static void Save(int32_t accountId, const Friends& friends);
  void OnRequest(const Connection& sender, const FriendRequestMsg& request);
  void OnLogin(int32_t accountId);
  void OnLogout(int32_t accountId);
  void DoAdd(int32_t accountId, std::string_view wanted);
  void DoRemove(int32_t accountId, std::string_view which);
  void SendState(int32_t accountId);
  void SendStateSoon(int32_t accountId);
  std::set<int32_t> FollowersOf(int32_t accountId) const;
  void Unfollow(int32_t accountId, int32_t friendId);

  // Of captains who are online. To read the lists of all at each login would take too long.
  std::map<int32_t, Friends> lists_;
  std::map<int32_t, std::set<int32_t>> followers_;
  std::set<int32_t> stale_;  // who sees an old list for another moment
  Pauses<int32_t> requests_;
  Refreshes refreshes_;
  Pauses<std::pair<int32_t, int32_t>> told_;  // who has heard today that the first one added him
};
