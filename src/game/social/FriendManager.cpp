#include "game/social/FriendManager.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Scene.h"
#include "game/social/GroupManager.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"

namespace {
constexpr std::string_view kFriends = "Friends";
constexpr double kFriendRequestPause = 0.4;
constexpr double kToldAgain = 86'400;  // whoever comes and goes fills nobody's screen
}  // namespace

// ---- With the account: "12:Kaptan;40:Denizci"

FriendManager::Friends FriendManager::Load(int32_t accountId) {
  Friends friends;
  const std::string text = PlayerSaveUtility::LoadString(accountId, kFriends);
  for (const std::string_view entry : Split(text, ';')) {
    const size_t colon = entry.find(':');
    const int32_t friendId = colon == entry.npos ? 0 : ParseInt(entry.substr(0, colon)).value_or(0);
    if (friendId > 0) friends.push_back({friendId, std::string(entry.substr(colon + 1))});
  }
  return friends;
}

void FriendManager::Save(int32_t accountId, const Friends& friends) {
  std::string text;
  for (const Friend& each : friends) {
    std::string name = each.name;
    std::erase_if(name, [](char c) { return c == ';' || c == ':'; });
    text += Format("{0}{1}:{2}", text.empty() ? "" : ";", each.accountId, name);
  }
  PlayerSaveUtility::SaveString(accountId, kFriends, text);
  PlayerSaveUtility::Flush(accountId);
}

// ---- Requests

void FriendManager::OnCreate() {
  Network& network = Network::Current();
  if (!network.IsServer()) return;
  network.OnMessageFromClient<FriendRequestMsg>(
      [](const Connection& sender, const FriendRequestMsg& request) {
        if (auto* friends = Scene::Current().First<FriendManager>()) friends->OnRequest(sender, request);
      });
  auto& events = OnlineAccounts::Events();
  events.loggedIn.Subscribe(*this, [this](const Object& ship) { OnLogin(Captain::Of(ship).account); });
  events.loggedOut.Subscribe(*this, [this](const Object& ship) { OnLogout(Captain::Of(ship).account); });
}

void FriendManager::OnRequest(const Connection& sender, const FriendRequestMsg& request) {
  const auto op = static_cast<FriendOp>(request.op);
  const int32_t account =
      GroupManager::Admit(sender, requests_, kFriendRequestPause, op == FriendOp::Refresh);
  if (account == 0) return;
  switch (op) {
    case FriendOp::Add:
      return DoAdd(account, GroupManager::Typed(request.arg));
    case FriendOp::Remove:
      return DoRemove(account, GroupManager::Typed(request.arg));
    case FriendOp::Refresh:
      return refreshes_.Answer(*this, account, [this, account] { SendState(account); });
  }
}

void FriendManager::DoAdd(int32_t accountId, std::string_view wanted) {
  const int32_t target = GroupManager::ResolveTarget(wanted);
  if (target == 0) return GroupManager::Notice(accountId, "FRIEND_NOT_FOUND", std::string(Trim(wanted)));
  if (target == accountId) return GroupManager::Notice(accountId, "FRIEND_SELF");
  Friends& friends = lists_[accountId];
  const std::string name = GroupManager::NameOf(target);
  if (IsFriend(accountId, target)) return GroupManager::Notice(accountId, "FRIEND_ALREADY", name);
  if (friends.size() >= MaxFriends)
    return GroupManager::Notice(accountId, "FRIEND_FULL", std::to_string(MaxFriends));

  friends.push_back({target, name});
  followers_[target].insert(accountId);
  Save(accountId, friends);
  SendState(accountId);
  GroupManager::Notice(accountId, "FRIEND_ADDED", name, {}, true);
  if (told_.IsOn({accountId, target})) return;
  told_.Begin({accountId, target}, kToldAgain);
  GroupManager::Notice(target, "FRIEND_ADDED_YOU", GroupManager::NameOf(accountId), {}, true);
}

void FriendManager::DoRemove(int32_t accountId, std::string_view which) {
  const int32_t friendId = ParseInt(which).value_or(0);
  Friends& friends = lists_[accountId];
  if (std::erase_if(friends, [=](const Friend& each) { return each.accountId == friendId; }) > 0) {
    Unfollow(accountId, friendId);
    Save(accountId, friends);
  }
  SendState(accountId);
}

// ---- Friends come and go

bool FriendManager::IsFriend(int32_t accountId, int32_t other) {
  const auto* manager = Scene::Current().First<FriendManager>();
  return manager && manager->FollowersOf(other).contains(accountId);
}

std::set<int32_t> FriendManager::FollowersOf(int32_t accountId) const {
  const auto found = followers_.find(accountId);
  return found == followers_.end() ? std::set<int32_t>() : found->second;
}

void FriendManager::OnLogin(int32_t accountId) {
  const auto [list, isNew] = lists_.try_emplace(accountId);
  if (!isNew) return SendState(accountId);  // the same captain on another device
  list->second = Load(accountId);
  for (const Friend& each : list->second) followers_[each.accountId].insert(accountId);
  SendState(accountId);
  for (const int32_t follower : FollowersOf(accountId)) {
    GroupManager::Notice(follower, "FRIEND_ONLINE", GroupManager::NameOf(accountId), {}, true);
    SendStateSoon(follower);
  }
}

void FriendManager::OnLogout(int32_t accountId) {
  for (const Friend& each : lists_[accountId]) Unfollow(accountId, each.accountId);
  lists_.erase(accountId);
  for (const int32_t follower : FollowersOf(accountId)) SendStateSoon(follower);
}

void FriendManager::Unfollow(int32_t accountId, int32_t friendId) {
  const auto followers = followers_.find(friendId);
  if (followers == followers_.end()) return;
  followers->second.erase(accountId);
  if (followers->second.empty()) followers_.erase(followers);
}

// After a restart all of somebody's friends come within seconds.
void FriendManager::SendStateSoon(int32_t accountId) {
  constexpr double kPatience = 3;
  if (!stale_.insert(accountId).second) return;
  After(kPatience, [this, accountId] {
    stale_.erase(accountId);
    SendState(accountId);
  });
}

void FriendManager::SendState(int32_t accountId) {
  Connection* captain = GroupManager::ConnOf(accountId);
  if (!captain) return;
  Friends& friends = lists_[accountId];
  bool hasNewName = false;
  FriendStateMsg state;
  for (Friend& each : friends) {
    const bool isOnline = GroupManager::ConnOf(each.accountId);
    const std::string name = isOnline ? GroupManager::NameOf(each.accountId) : each.name;
    hasNewName |= name != std::exchange(each.name, name);
    state.ids.push_back(each.accountId);
    state.names.push_back(name.empty() ? Format("#{0}", each.accountId) : name);
    state.online.push_back(isOnline);
    state.maps.push_back(GroupManager::MapOf(accountId, each.accountId));
  }
  if (hasNewName) Save(accountId, friends);
  Network::Current().SendTo(*captain, state);
}
