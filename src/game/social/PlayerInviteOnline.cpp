#include "game/social/PlayerInviteOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/content/Catalogue.h"
#include "common/operators/ConnectionIp.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "game/economy/Delivery.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/InviteCodes.h"
#include "net/Network.h"

namespace {

const InviteDatabase& Rules() {
  return ContentOf<InviteDatabase>();
}

// ---- In the inviter's account: "12:1:Kaptan;40:0:Denizci"

struct Invited {
  int32_t account;
  bool counts;
  std::string name;
};
using Guests = std::vector<Invited>;

std::string CleanName(std::string_view name) {
  constexpr size_t kLongest = 24;
  std::string clean(name);
  std::ranges::replace_if(
      clean, [](char c) { return std::string_view(";:|\r\n").find(c) != std::string_view::npos; }, ' ');
  clean = Utf16Prefix(Trim(clean), kLongest);
  return clean.empty() ? "?" : clean;
}

Guests LoadGuests(int32_t accountId) {
  Guests guests;
  const std::string text = PlayerSaveUtility::LoadString(accountId, "Invite_Friends");
  for (const std::string_view entry : Split(text, ';')) {
    const auto parts = Split(entry, ':');
    const int32_t account = ParseInt(parts[0]).value_or(0);
    if (account > 0 && parts.size() > 1)
      guests.push_back({account, parts[1] == "1", parts.size() > 2 ? std::string(parts[2]) : "?"});
  }
  return guests;
}

int32_t CountOf(const Guests& guests) {
  return static_cast<int32_t>(std::ranges::count(guests, true, &Invited::counts));
}

void SaveGuest(int32_t inviter, const Invited& guest) {
  Guests guests = LoadGuests(inviter);
  const auto known = std::ranges::find(guests, guest.account, &Invited::account);
  if (known == guests.end())
    guests.push_back(guest);
  else
    known->counts |= guest.counts;
  std::string text;
  for (const Invited& each : guests)
    text += Format("{0}{1}:{2}:{3}", text.empty() ? "" : ";", each.account, each.counts ? 1 : 0, each.name);
  PlayerSaveUtility::SaveString(inviter, "Invite_Friends", text);
}

int32_t SavedLevel(int32_t accountId) {
  return PlayerSaveUtility::LoadInt(accountId, "Level", 1);
}

int32_t InviterOf(int32_t accountId) {
  return PlayerSaveUtility::LoadInt(accountId, "Invite_By");
}

bool HasPlayed(int32_t accountId) {
  return Captain::AtSea(accountId) || PlayerSaveUtility::HasSailedBefore(accountId) ||
         PlayerSaveUtility::HasKey(accountId, "Invite_NewAt");
}

// Also of who is ashore.
std::string NameOf(int32_t accountId) {
  if (const Captain captain = Captain::AtSea(accountId)) return CleanName(captain.name);
  const std::string kept = PlayerSaveUtility::LoadString(accountId, "Invite_MyName");
  return CleanName(kept.empty() ? PlayerSaveUtility::LoadString(accountId, "PlayerName") : kept);
}

bool IsFromSameAddress(int32_t accountA, int32_t accountB) {
  return ConnectionIp::SameIp(accountA, OnlineAccounts::GetOnlineConnection(accountA), accountB,
                              OnlineAccounts::GetOnlineConnection(accountB));
}

std::vector<Goods> GoodsOf(const InviteDatabase::Reward& reward) {
  std::vector<Goods> goods;
  if (reward.gold > 0) goods.push_back({Goods::Gold, reward.gold});
  if (reward.pearl > 0) goods.push_back({Goods::Pearl, reward.pearl});
  for (const auto& item : reward.items) {
    if (const auto named = Goods::Named(item.itemId, item.amount); named && item.amount > 0)
      goods.push_back(*named);
  }
  if (reward.specialSkinId > 0) goods.push_back({Goods::ShipSkin, 1, std::to_string(reward.specialSkinId)});
  return goods;
}

// The gift and what `note` writes down of it reach the disk together.
std::string_view Give(Object& ship, const InviteDatabase::Reward& reward, std::string_view reason,
                      const std::function<void()>& note) {
  const auto context = ActivityLog::Context("invite", std::string(reason));
  DeliveryResult result = DeliveryResult::NotNow;
  PlayerSaveUtility::SaveTogether([&] {
    result = Delivery::Give(ship, GoodsOf(reward));
    if (result == DeliveryResult::Given) note();
  });
  return result == DeliveryResult::Given    ? ""
         : result == DeliveryResult::NoRoom ? "INVITE_ERR_NO_SPACE"
                                            : "INVITE_ERR_NOT_READY";
}

}  // namespace

// ---- Questions

bool PlayerInviteOnline::CanEnterCode() const {
  return Clock::UnixNow() < codeDeadline;
}

bool PlayerInviteOnline::IsClaimed(int32_t tier) const {
  return tier >= 0 && tier < 31 && (claimedMask >> tier & 1) == 1;
}

bool PlayerInviteOnline::IsClaimable(int32_t tier) const {
  const auto* wanted = Rules().GetTier(tier);
  return wanted && qualifiedCount >= wanted->friends && !IsClaimed(tier);
}

// ---- The account

void PlayerInviteOnline::OnServerStart() {
  if (auto* level = Sibling<PlayerLevelOnline>())
    level->serverLevelRaised.Subscribe(*this, [this] { CountWhenDue(); });
}

void PlayerInviteOnline::Load(int32_t accountId) {
  const bool isNew = !PlayerSaveUtility::HasSailedBefore(accountId);
  if (isNew && !PlayerSaveUtility::HasKey(accountId, "Invite_NewAt"))
    PlayerSaveUtility::SaveLong(accountId, "Invite_NewAt", Clock::UnixNow());
  PlayerSaveUtility::SaveString(accountId, "Invite_MyName", NameOf(accountId));
  PlayerSaveUtility::Flush(accountId);
  CountWhenDue();  // his friend's account could not be written the last time
}

void PlayerInviteOnline::Show(int32_t accountId) {
  const int64_t newAt = PlayerSaveUtility::LoadLong(accountId, "Invite_NewAt");
  const bool isInvited = InviterOf(accountId) > 0;
  const bool mayEnter = newAt > 0 && !isInvited && SavedLevel(accountId) < Rules().requiredLevel;
  myCode = InviteCodes::Encode(accountId);
  codeDeadline = mayEnter ? newAt + int64_t{3600} * Rules().codeEntryHours : 0;
  invitedByName = isInvited ? PlayerSaveUtility::LoadString(accountId, "Invite_ByName", "?") : "";
  myInviteQualified = PlayerSaveUtility::LoadInt(accountId, "Invite_Qualified") == 1;
  claimedMask = PlayerSaveUtility::LoadInt(accountId, "Invite_Claimed");

  Guests guests = LoadGuests(accountId);
  std::ranges::stable_partition(guests, &Invited::counts);
  qualifiedCount = CountOf(guests);
  pendingCount = static_cast<int32_t>(guests.size()) - qualifiedCount;
  std::vector<Friend> shown;
  for (Invited& guest : guests) shown.push_back({std::move(guest.name), guest.counts});
  friends = std::move(shown);
}

// ---- A newcomer names his friend

void PlayerInviteOnline::CmdEnterCode(std::string code) {
  ServerEnterCode(std::move(code), [this](std::string_view key) { Tell(key); });
}

Routine PlayerInviteOnline::ServerEnterCode(std::string code, Answer answer) {
  const int32_t inviter = InviteCodes::TryDecode(code).value_or(0);
  if (inviter > 0 && WhyNoCode().empty()) co_await PlayerSaveUtility::ReadAhead(inviter);
  answer(Follow(inviter));
}

std::string_view PlayerInviteOnline::WhyNoCode() const {
  const int32_t account = Captain::AccountToSave(object());
  if (account < 1) return "INVITE_ERR_NOT_READY";
  if (InviterOf(account) > 0) return "INVITE_ERR_ALREADY";
  if (!PlayerSaveUtility::HasKey(account, "Invite_NewAt")) return "INVITE_ERR_NOT_NEW";
  return CanEnterCode() ? "" : "INVITE_ERR_TOO_LATE";
}

std::string_view PlayerInviteOnline::Follow(int32_t inviter) {
  if (const std::string_view refusal = WhyNoCode(); !refusal.empty()) return refusal;
  const int32_t account = Captain::AccountToSave(object());
  if (inviter == account) return "INVITE_ERR_OWN_CODE";
  if (inviter > 0 && PlayerSaveUtility::IsWriteLocked(inviter)) return "INVITE_ERR_NOT_READY";
  if (inviter < 1 || !HasPlayed(inviter)) return "INVITE_ERR_BAD_CODE";
  if (InviterOf(inviter) == account) return "INVITE_ERR_CIRCULAR";

  const std::string name = NameOf(inviter);
  const std::string_view refusal = Give(object(), Rules().welcomeReward, "invite.welcome", [&] {
    PlayerSaveUtility::SaveInt(account, "Invite_By", inviter);
    PlayerSaveUtility::SaveString(account, "Invite_ByName", name);
    PlayerSaveUtility::SaveLong(account, "Invite_At", Clock::UnixNow());
    PlayerSaveUtility::SaveInt(account, "Invite_Qualified", 0);
    SaveGuest(inviter, {account, false, NameOf(account)});
  });
  if (!refusal.empty()) return refusal;
  const bool isSameIp = IsFromSameAddress(account, inviter);
  ActivityLog::Event(
      this, "invite.entered",
      Format("Davet kodu girdi: davet eden #{0} ({1}){2}", inviter, name, isSameIp ? " — AYNI IP" : ""),
      isSameIp ? AuditSeverity::Notice : AuditSeverity::Info,
      TrailData({{"inviter", inviter}, {"sameIp", isSameIp}}));
  Show(account);
  TellInviter(inviter, "INVITE_NEW_FRIEND");
  return "INVITE_OK_ENTERED";
}

// ---- He grows up

Routine PlayerInviteOnline::CountWhenDue() {
  const int32_t account = Captain::AccountToSave(object());
  const int32_t inviter = InviterOf(account);
  const auto isDue = [=, this] {
    return Captain::AccountToSave(object()) == account && SavedLevel(account) >= Rules().requiredLevel &&
           PlayerSaveUtility::LoadInt(account, "Invite_Qualified") != 1;
  };
  Show(account);
  if (inviter < 1 || !isDue()) co_return;
  co_await PlayerSaveUtility::ReadAhead(inviter);
  if (!isDue() || PlayerSaveUtility::IsWriteLocked(inviter)) co_return;
  PlayerSaveUtility::SaveTogether([&] {
    PlayerSaveUtility::SaveInt(account, "Invite_Qualified", 1);
    SaveGuest(inviter, {account, true, NameOf(account)});
  });
  const int32_t level = SavedLevel(account);
  ActivityLog::Event(this, "invite.qualified",
                     Format("Davet sayıldı (seviye {0}): davet eden #{1}", level, inviter),
                     AuditSeverity::Info, TrailData({{"inviter", inviter}, {"level", level}}));
  Show(account);
  TellInviter(inviter, "INVITE_FRIEND_QUALIFIED");
}

void PlayerInviteOnline::TellInviter(int32_t inviter, std::string_view key) {
  const Captain captain = Captain::AtSea(inviter);
  auto* invites = captain ? captain.ship->object().Get<PlayerInviteOnline>() : nullptr;
  if (!invites) return;
  invites->Show(inviter);
  invites->Tell(key);
}

// ---- Gifts for friends won

void PlayerInviteOnline::CmdClaim(int32_t tier) {
  Tell(ServerClaim(tier), tier);
}

std::string_view PlayerInviteOnline::ServerClaim(int32_t tier) {
  const int32_t account = Captain::AccountToSave(object());
  const auto* gift = Rules().GetTier(tier);
  if (account < 1 || !gift) return "INVITE_ERR_NOT_READY";
  if (IsClaimed(tier)) return "INVITE_ERR_CLAIMED";
  if (!IsClaimable(tier)) return "INVITE_ERR_LOCKED";
  const std::string_view refusal = Give(object(), gift->reward, "invite.claim", [&] {
    PlayerSaveUtility::SaveInt(account, "Invite_Claimed", claimedMask | 1 << tier);
  });
  if (!refusal.empty()) return refusal;
  ActivityLog::Event(this, "invite.claim", Format("Davet ödülü alındı: {0} arkadaş", gift->friends),
                     AuditSeverity::Info, TrailData({{"tier", tier}, {"friends", gift->friends}}));
  Show(account);
  return "INVITE_OK_CLAIMED";
}

void PlayerInviteOnline::Tell(std::string_view key, int32_t tier) {
  if (connection()) ToOwner<&PlayerInviteOnline::TargetResult>(std::string(key), tier);
}
