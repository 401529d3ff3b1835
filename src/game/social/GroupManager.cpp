#include "game/social/GroupManager.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/maps/MapLocationOnline.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"

namespace {

constexpr double kInviteSeconds = 60, kOfflineSeconds = 900;
constexpr double kRequestPause = 0.4, kInvitePause = 1.5;
constexpr double kAskAgainPause = 30;  // the same captain: nobody's screen is filled with invitations

const ProgramLocal<std::map<int32_t, std::string>> lastSeenNames;

double Now() {
  return Clock::Current().UnscaledTime();
}

}  // namespace

// ---- What all social features share

Connection* GroupManager::ConnOf(int32_t accountId) {
  Connection* captain = OnlineAccounts::GetOnlineConnection(accountId);
  return captain && captain->player() ? captain : nullptr;
}

void GroupManager::Notice(int32_t accountId, std::string_view key, std::string a, std::string b, bool ok) {
  if (Connection* captain = ConnOf(accountId))
    Network::Current().SendTo(*captain, GroupNoticeMsg{std::string(key), std::move(a), std::move(b), ok, {}});
}

std::string GroupManager::NameOf(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  std::string& name = (*lastSeenNames)[accountId];
  if (!IsBlank(captain.name)) name = captain.name;
  return name.empty() ? Format("#{0}", accountId) : name;
}

int32_t GroupManager::ResolveTarget(std::string_view arg) {
  const std::string_view wanted = Trim(arg);
  if (wanted.empty()) return 0;
  const size_t digits = std::min(wanted.find_first_not_of('#'), wanted.size());
  const int32_t number = ParseInt(wanted.substr(digits)).value_or(0);
  for (const auto& connection : Network::Current().connections()) {
    const auto* profile =
        connection->player() ? connection->player()->object().Get<PlayerShipProfileOnline>() : nullptr;
    if (!profile || profile->accountId < 1 || ConnOf(profile->accountId) != connection.get()) continue;
    if (profile->accountId == number || EqualIgnoreCase(Trim(profile->playerName.Get()), wanted))
      return profile->accountId;
  }
  return 0;
}

PlayerStealthOnline::Sighting GroupManager::Whereabouts(int32_t asker, int32_t accountId) {
  using Asker = PlayerStealthOnline::Asker;
  const Object &own = ConnOf(asker)->player()->object(), &ship = ConnOf(accountId)->player()->object();
  const bool isConfidant =
      asker == accountId || SameGroup(asker, accountId) || PlayerGuildOnline::AreFleetMates(own, ship);
  return PlayerStealthOnline::ServerWhereabouts(ship, isConfidant ? Asker::Confidant : Asker::Stranger);
}

std::string GroupManager::MapOf(int32_t asker, int32_t accountId) {
  return ConnOf(accountId) ? Whereabouts(asker, accountId).MapCode() : std::string();
}

int32_t GroupManager::Admit(const Connection& sender, Pauses<int32_t>& requests, double pause,
                            bool isRefresh) {
  const auto* profile = sender.player() ? sender.player()->object().Get<PlayerShipProfileOnline>() : nullptr;
  const int32_t account = profile ? profile->accountId.Get() : 0;
  if (account < 1 || ConnOf(account) != &sender) return 0;
  if (isRefresh) return account;  // a window asks by itself, which holds up nothing that its captain does
  if (requests.IsOn(account)) {
    Notice(account, "GROUP_SLOW_DOWN");
    return 0;
  }
  requests.Begin(account, pause);
  return account;
}

std::string_view GroupManager::Typed(std::string_view arg) {
  constexpr size_t kLongest = 40;
  return Utf16Prefix(arg, kLongest);
}

// ---- Questions

GroupManager* GroupManager::Instance() {
  return Scene::Current().First<GroupManager>();
}

std::shared_ptr<GroupManager::Group> GroupManager::GroupOf(int32_t accountId) const {
  const auto found = byAccount_.find(accountId);
  return found == byAccount_.end() ? nullptr : found->second;
}

bool GroupManager::SameGroup(int32_t accountA, int32_t accountB) {
  const GroupManager* groups = Instance();
  const auto group = groups && accountA != accountB ? groups->GroupOf(accountA) : nullptr;
  return group && group == groups->GroupOf(accountB);
}

std::vector<Object*> GroupManager::ServerSameMapMates(int32_t accountId, const Object& ship) {
  std::vector<Object*> mates;
  const GroupManager* groups = Instance();
  const auto group = groups ? groups->GroupOf(accountId) : nullptr;
  if (!group) return mates;
  for (const int32_t member : group->members) {
    const Connection* captain = member == accountId ? nullptr : ConnOf(member);
    if (!captain) continue;
    Object& mate = captain->player()->object();
    const auto* stats = mate.Get<PlayerStatsOnline>();
    const auto* here = ship.Get<MapLocationOnline>();
    // Staff who watch somebody of their group share where they were before, or the points would tell of them.
    const auto there = PlayerStealthOnline::ServerWhereabouts(mate, PlayerStealthOnline::Asker::Confidant);
    if (stats && !stats->isDead && here && here->IsOn(there.mapNumber, there.mapLayer))
      mates.push_back(&mate);
  }
  return mates;
}

void GroupManager::ServerNotifyShare(Object& mate, const std::string& killer, int64_t points) {
  if (const auto* profile = mate.Get<PlayerShipProfileOnline>())
    Notice(profile->accountId, "GROUP_BP_SHARE", killer, std::to_string(points), true);
}

// ---- Requests

void GroupManager::OnCreate() {
  Network& network = Network::Current();
  if (!network.IsServer()) return;
  network.OnMessageFromClient<GroupRequestMsg>([](const Connection& sender, const GroupRequestMsg& request) {
    if (GroupManager* groups = Instance()) groups->OnRequest(sender, request);
  });
  auto& events = OnlineAccounts::Events();
  events.loggedIn.Subscribe(*this, [this](const Object& ship) { OnLogin(Captain::Of(ship).account); });
  events.loggedOut.Subscribe(*this, [this](const Object& ship) { OnLogout(Captain::Of(ship).account); });
}

void GroupManager::OnRequest(const Connection& sender, const GroupRequestMsg& request) {
  const auto op = static_cast<GroupOp>(request.op);
  const int32_t account = Admit(sender, requests_, kRequestPause, op == GroupOp::Refresh);
  if (account == 0) return;
  Sweep();
  switch (op) {
    case GroupOp::Invite:
      return DoInvite(account, Typed(request.arg));
    case GroupOp::Accept:
      return DoAccept(account, Typed(request.arg));
    case GroupOp::Decline:
      return DoDecline(account, Typed(request.arg));
    case GroupOp::Leave:
      if (!GroupOf(account)) return SendState(account);
      RemoveMember(account, "GROUP_LEFT");
      return Notice(account, "GROUP_YOU_LEFT", {}, {}, true);
    case GroupOp::Kick:
      return DoKick(account, Typed(request.arg));
    case GroupOp::Refresh:
      return refreshes_.Answer(*this, account, [this, account] { SendState(account); });
  }
}

void GroupManager::DoInvite(int32_t accountId, std::string_view wanted) {
  if (invitations_.IsOn(accountId)) return Notice(accountId, "GROUP_SLOW_DOWN");
  invitations_.Begin(accountId, kInvitePause);
  const auto own = GroupOf(accountId);
  if (own && own->members.size() >= MaxMembers)
    return Notice(accountId, "GROUP_FULL", std::to_string(MaxMembers));
  const int32_t target = ResolveTarget(wanted);
  if (target == 0) return Notice(accountId, "GROUP_NOT_FOUND", std::string(Trim(wanted)));
  if (target == accountId) return Notice(accountId, "GROUP_SELF");
  const std::string name = NameOf(target);
  if (const auto theirs = GroupOf(target))
    return Notice(accountId, theirs == own ? "GROUP_ALREADY_MEMBER" : "GROUP_TARGET_IN_GROUP", name);
  if (asked_.IsOn({accountId, target})) return Notice(accountId, "GROUP_SLOW_DOWN");

  asked_.Begin({accountId, target}, kAskAgainPause);
  invites_[target] = {accountId, Now() + kInviteSeconds};
  Network::Current().SendTo(*ConnOf(target), GroupInviteMsg{accountId, NameOf(accountId)});
  Notice(accountId, "GROUP_INVITE_SENT", name, {}, true);
}

// Who has invited him, or 0. `from` is whose name he has read when he answers: another's invitation may have
// taken its place on the way, and waits for an answer of its own.
int32_t GroupManager::TakeInvite(int32_t accountId, std::string_view from) {
  const auto latest = invites_.find(accountId);
  if (latest == invites_.end() || latest->second.from != ParseInt(from)) return 0;
  return invites_.extract(latest).mapped().from;
}

void GroupManager::DoAccept(int32_t accountId, std::string_view from) {
  const int32_t host = TakeInvite(accountId, from);
  if (host == 0) return Notice(accountId, "GROUP_INVITE_EXPIRED");
  asked_.End({host, accountId});  // who must leave another group first, or leaves by mistake, is soon back
  if (GroupOf(accountId)) return Notice(accountId, "GROUP_ALREADY_IN");
  auto group = GroupOf(host);
  if (!group) {
    if (!ConnOf(host)) return Notice(accountId, "GROUP_INVITE_EXPIRED");
    group = byAccount_[host] = std::make_shared<Group>(Group{host, {host}});
  }
  if (group->members.size() >= MaxMembers) return Notice(accountId, "GROUP_FULL", std::to_string(MaxMembers));

  group->members.push_back(accountId);
  byAccount_[accountId] = group;
  NoticeGroup(*group, "GROUP_JOINED", NameOf(accountId));
  Broadcast(*group);
  ServerAuditLog::Log(
      "group.join", AuditSeverity::Info, accountId, NameOf(accountId),
      Format("Gruba katıldı (lider {0}, {1} kişi).", NameOf(group->leader), group->members.size()), "group");
}

void GroupManager::DoDecline(int32_t accountId, std::string_view from) {
  const int32_t host = TakeInvite(accountId, from);
  if (host == 0) return;
  asked_.Begin({host, accountId}, kAskAgainPause);
  Notice(host, "GROUP_DECLINED", NameOf(accountId));
}

void GroupManager::DoKick(int32_t accountId, std::string_view arg) {
  const auto group = GroupOf(accountId);
  if (!group) return SendState(accountId);
  if (group->leader != accountId) return Notice(accountId, "GROUP_NOT_LEADER");
  const int32_t member = ParseInt(arg).value_or(0);
  if (member == accountId || GroupOf(member) != group) return;
  const std::string name = NameOf(member);
  RemoveMember(member, "GROUP_KICKED_OTHER");
  Notice(member, "GROUP_KICKED");
  // With nobody left, the others have not been told.
  if (group->members.empty()) Notice(accountId, "GROUP_KICKED_OTHER", name, {}, true);
}

// ---- Members come and go

void GroupManager::RemoveMember(int32_t accountId, std::string_view noticeForOthers) {
  const auto group = GroupOf(accountId);
  if (!group) return;
  std::erase(group->members, accountId);
  Forget(accountId);
  if (group->members.size() < 2) {
    for (const int32_t left : std::exchange(group->members, {})) {
      Forget(left);
      Notice(left, "GROUP_DISBANDED", {}, {}, true);
    }
    return;
  }
  if (group->leader == accountId) {
    const auto online = std::ranges::find_if(group->members, ConnOf);
    group->leader = online == group->members.end() ? group->members.front() : *online;
  }
  NoticeGroup(*group, noticeForOthers, NameOf(accountId));
  Broadcast(*group);
}

void GroupManager::Forget(int32_t accountId) {
  byAccount_.erase(accountId);
  offlineSince_.erase(accountId);
  SendState(accountId);
}

// Nobody has answered, so he can be asked again at once.
void GroupManager::ForgetInvite(int32_t accountId) {
  if (const auto invite = invites_.extract(accountId)) asked_.End({invite.mapped().from, accountId});
}

void GroupManager::OnLogin(int32_t accountId) {
  Sweep();
  ForgetInvite(accountId);  // he may be back before his lost line was noticed, and no longer sees it
  offlineSince_.erase(accountId);
  if (const auto group = GroupOf(accountId))
    Broadcast(*group);
  else
    SendState(accountId);
}

void GroupManager::OnLogout(int32_t accountId) {
  ForgetInvite(accountId);
  const auto group = GroupOf(accountId);
  if (!group) return;
  offlineSince_[accountId] = Now();
  const auto online = std::ranges::find_if(group->members, ConnOf);
  if (group->leader == accountId && online != group->members.end()) group->leader = *online;
  Broadcast(*group);
}

void GroupManager::Sweep() {
  const double now = Now();
  std::erase_if(invites_, [now](const auto& each) { return each.second.until < now; });
  std::vector<int32_t> lost;
  for (const auto& [member, since] : offlineSince_) {
    if (now - since > kOfflineSeconds) lost.push_back(member);
  }
  for (const int32_t member : lost) RemoveMember(member, "GROUP_LEFT");
}

// ---- What members are told

GroupStateMsg GroupManager::StateFor(int32_t accountId, const Group& group) {
  GroupStateMsg state{.leader = group.leader};
  for (const int32_t member : group.members) {
    state.ids.push_back(member);
    state.names.push_back(NameOf(member));
    state.online.push_back(ConnOf(member));
    state.maps.push_back(MapOf(accountId, member));
  }
  return state;
}

void GroupManager::SendState(int32_t accountId) const {
  Connection* captain = ConnOf(accountId);
  if (!captain) return;
  const auto group = GroupOf(accountId);
  Network::Current().SendTo(*captain, group ? StateFor(accountId, *group) : GroupStateMsg{});
}

void GroupManager::Broadcast(const Group& group) const {
  for (const int32_t member : group.members) SendState(member);
}

void GroupManager::NoticeGroup(const Group& group, std::string_view key, const std::string& name) {
  for (const int32_t member : group.members) Notice(member, key, name, {}, true);
}
