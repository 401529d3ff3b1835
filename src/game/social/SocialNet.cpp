#include "game/social/SocialNet.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "net/Network.h"

namespace {

constexpr size_t kMostKills = 30;
constexpr double kDuelInviteSeconds = 30, kGroupInviteSeconds = 60;

// ---- What notices say, by their keys. Those of groups are keyed texts
struct KeyedWords {
  std::string_view key, turkish;
};
constexpr KeyedWords kGroupNotices[] = {
    {"GROUP_INVITE_SENT", "{0} oyuncusuna grup daveti gönderildi."},
    {"GROUP_SLOW_DOWN", "Biraz bekle."},
    {"GROUP_DISBANDED", "Grup dağıldı."},
    {"GROUP_ALREADY_MEMBER", "{0} zaten grubunda."},
    {"GROUP_BP_SHARE", "Grup: {0} bir düşman batırdı — +{1} BP"},
    {"GROUP_INVITE_EXPIRED", "Davetin süresi doldu."},
    {"GROUP_DECLINED", "{0} grup davetini reddetti."},
    {"GROUP_NOT_FOUND", "Oyuncu bulunamadı ya da çevrimiçi değil: {0}"},
    {"GROUP_NOT_LEADER", "Bunu sadece grup lideri yapabilir."},
    {"GROUP_SELF", "Kendini davet edemezsin."},
    {"GROUP_TARGET_IN_GROUP", "{0} zaten bir grupta."},
    {"GROUP_KICKED", "Gruptan çıkarıldın."},
    {"GROUP_JOINED", "{0} gruba katıldı."},
    {"GROUP_FULL", "Grup dolu (en fazla {0} kişi)."},
    {"GROUP_YOU_LEFT", "Gruptan ayrıldın."},
    {"GROUP_LEFT", "{0} gruptan ayrıldı."},
    {"GROUP_KICKED_OTHER", "{0} gruptan çıkarıldı."},
    {"GROUP_ALREADY_IN", "Zaten bir gruptasın. Önce gruptan ayrıl."},
};

struct Words {
  std::string_view turkish, english, key;
};
// No notices of the server: what the client makes of a win that earned nothing, and of a lost stake.
constexpr std::string_view kWonWithoutGold = "DUEL_WON_WITHOUT_GOLD", kLostStake = "DUEL_LOST_STAKE";

constexpr Words kNotices[] = {
    {"{0} arkadaş listene eklendi.", "{0} was added to your friend list.", "FRIEND_ADDED"},
    {"{0} seni arkadaş listesine ekledi.", "{0} added you as a friend.", "FRIEND_ADDED_YOU"},
    {"Kendini arkadaş olarak ekleyemezsin.", "You cannot add yourself.", "FRIEND_SELF"},
    {"Arkadaş listen dolu (en fazla {0}).", "Your friend list is full (max {0}).", "FRIEND_FULL"},
    {"Arkadaşın {0} çevrimiçi oldu.", "Your friend {0} is now online.", "FRIEND_ONLINE"},
    {"Oyuncu bulunamadı ya da çevrimiçi değil: {0}", "Player not found or offline: {0}", "FRIEND_NOT_FOUND"},
    {"{0} zaten arkadaş listende.", "{0} is already on your friend list.", "FRIEND_ALREADY"},

    {"{0} oyuncusuna düello daveti gönderildi.", "Duel challenge sent to {0}.", "DUEL_SENT"},
    {"Düello başladı: {0}! Rakibine saldır.", "Duel started: {0}! Attack your opponent.", "DUEL_STARTED"},
    {"Düelloyu kazandın ({0}) — +{1} altın", "You won the duel ({0}) — +{1} gold", "DUEL_WON"},
    {"Düelloyu kazandın ({0})", "You won the duel ({0})", kWonWithoutGold},
    {"Düelloyu {0} kazandı.", "{0} won the duel.", "DUEL_LOST"},
    {"Düelloyu {0} kazandı — bahsin gitti: {1} altın", "{0} won the duel — you lost your stake: {1} gold",
     kLostStake},
    {"Düello berabere bitti — süre doldu, bahisler iade edildi.",
     "The duel ended in a draw — time ran out, stakes refunded.", "DUEL_DRAW"},
    {"{0} pes etti.", "{0} surrendered.", "DUEL_SURRENDERED"},
    {"{0} düellodan ayrıldı — hükmen bitti.", "{0} left the duel — decided by forfeit.", "DUEL_FORFEIT"},
    {"Düellodaki bir gemiyi başkası batırdı — berabere, bahisler iade edildi.",
     "A duelling ship was sunk by someone else — a draw, stakes refunded.", "DUEL_THIRD_PARTY"},
    {"Yarım kalan düellonun bahsi iade edildi: +{1} altın",
     "Stake from an unfinished duel refunded: +{1} gold", "DUEL_ESCROW_BACK"},
    {"Düello davetleri açıldı.", "Duel challenges turned on.", "DUEL_INVITES_ON"},
    {"Düello davetleri kapatıldı — kimse sana meydan okuyamaz.",
     "Duel challenges turned off — nobody can challenge you.", "DUEL_INVITES_OFF"},
    {"{0} düelloyu reddetti.", "{0} declined the duel.", "DUEL_DECLINED"},
    {"Düello davetinin süresi doldu.", "The duel challenge has expired.", "DUEL_EXPIRED"},
    {"Düello şartları değişti — davet iptal edildi.", "The duel terms changed — the challenge was cancelled.",
     "DUEL_TERMS"},
    {"Kendinle düello yapamazsın.", "You cannot duel yourself.", "DUEL_SELF"},
    {"Bahis 0 ile {1} altın arasında olmalı.", "The stake must be between 0 and {1} gold.", "DUEL_BAD_STAKE"},
    {"Zaten bir düellodasın.", "You are already in a duel.", "DUEL_BUSY"},
    {"Gemin batıkken düello yapamazsın.", "You cannot duel while sunk.", "DUEL_DEAD"},
    {"Limanda düello yapılamaz — önce denize açıl.", "No duels in the harbor — sail out first.",
     "DUEL_HARBOR"},
    {"{0} düello davetlerini kapatmış.", "{0} has turned off duel challenges.", "DUEL_TARGET_INVITES_OFF"},
    {"{0} şu an düello yapamaz (limanda, batık ya da başka bir düelloda).",
     "{0} cannot duel right now (in harbor, sunk or in another duel).", "DUEL_TARGET_BUSY"},
    {"{0} ile aynı haritada olmalısınız.", "You must be on the same map as {0}.", "DUEL_OTHER_MAP"},
    {"{0} çok uzakta — en fazla {1} birim yakındaki oyuncuya meydan okunabilir.",
     "{0} is too far away — you can only challenge players within {1} units.", "DUEL_TOO_FAR"},
    {"Bahis için yeterli altın yok.", "Not enough gold for the stake.", "DUEL_NO_GOLD"},
    {"Aynı bağlantıdan oynayan oyuncular bahisli düello yapamaz.",
     "Players on the same connection cannot duel for a stake.", "DUEL_SAME_IP"},
    {"Bahisli düello için iki tarafın da en az {1}. seviye olması gerekir.",
     "Both players must be at least level {1} for a staked duel.", "DUEL_STAKE_LEVEL"},
    {"{0} ile bugünkü bahisli düello hakkınız doldu.", "You have used today's staked duels with {0}.",
     "DUEL_STAKE_LIMIT"},
    {"Günlük bahis sınırı aşılıyor (kişi başı günde en fazla {1} altın).",
     "This exceeds the daily stake limit (at most {1} gold per player per day).", "DUEL_STAKE_DAILY"},
    {"{0} şu an başka bir düello davetini yanıtlıyor — biraz sonra dene.",
     "{0} is answering another duel challenge — try again shortly.", "DUEL_PENDING"},
    {"{0} davetini az önce reddetti — tekrar davet için biraz bekle.",
     "{0} just declined your challenge — wait a little before asking again.", "DUEL_WAIT"},
    {"Düello sırasında görünmezlik kullanılamaz.", "Invisibility cannot be used during a duel.",
     "DUEL_NO_INVISIBLE"},

    {"ARANIYOR: {0} durdurulamıyor! Başındaki ödül {2} altın.",
     "WANTED: {0} is on a rampage! Bounty: {2} gold.", "BOUNTY_SET"},
    {"{0}, aranan {1} oyuncusunu batırdı ve {2} altın ödülü aldı!",
     "{0} sank the wanted {1} and claimed {2} gold!", "BOUNTY_CLAIMED"},
    {"Ödül avı: {0} batırıldı — +{1} altın", "Bounty: {0} sunk — +{1} gold", "BOUNTY_YOU_CLAIMED"},
};

// Amounts travel as plain digits.
std::string Readable(const std::string& text) {
  const auto number = ParseInt64(text);
  return number ? Grouped(*number) : text;
}

std::string_view KeyOfWords(const GroupNoticeMsg& notice) {
  const bool isAboutGold = notice.b != "0";
  if (notice.key == "DUEL_WON" && !isAboutGold) return kWonWithoutGold;
  if (notice.key == "DUEL_LOST" && isAboutGold) return kLostStake;
  return notice.key;
}

// Empty for a notice that says nothing.
std::string PackedText(const GroupNoticeMsg& notice) {
  const std::string b = Readable(notice.b), c = Readable(notice.c);
  if (const auto* words = std::ranges::find(kNotices, KeyOfWords(notice), &Words::key);
      words != std::end(kNotices))
    return HudUi::Pack(words->turkish, words->english, {notice.a, b, c});
  if (const auto* words = std::ranges::find(kGroupNotices, notice.key, &KeyedWords::key);
      words != std::end(kGroupNotices))
    return HudUi::Finished(FormatOrRaw(LocalizationManager::L(words->key, words->turkish), notice.a, b, c));
  return {};
}

std::string OrUnknown(std::string name) {
  return name.empty() ? "?" : std::move(name);
}

double SecondsNow() {
  return Clock::Current().UnscaledTime();
}

template <class Message>
void SendWhenConnected(const Message& message) {
  Network& network = Network::Current();
  if (network.IsConnected()) network.SendToServer(message);
}

// ---- What the server says

template <class Message>
void Listen(void (*handle)(SocialNet::State&, Message)) {
  Network::Current().OnMessageFromServer<Message>([handle](Message message) {
    SocialNet::State& state = SocialNet::Now();
    handle(state, std::move(message));
    state.Changed.Raise();
  });
}

// One entry of each list for everybody.
template <class State>
State Complete(State state) {
  state.names.resize(state.ids.size());
  state.online.resize(state.ids.size());
  state.maps.resize(state.ids.size());
  return state;
}

void OnDuelInvite(SocialNet::State& state, DuelInviteMsg invite) {
  state.DuelInviteUntil = invite.fromId == 0 ? 0 : SecondsNow() + kDuelInviteSeconds;
  state.DuelInvite = std::move(invite);
}

void OnKill(SocialNet::State& state, WarBoardKillMsg kill) {
  state.Kills.push_back({OrUnknown(std::move(kill.killer)), OrUnknown(std::move(kill.victim)), SecondsNow()});
  if (state.Kills.size() > kMostKills) state.Kills.pop_front();
}

void OnGroupInvite(SocialNet::State& state, GroupInviteMsg invite) {
  state.PendingInviteFrom = invite.fromId;
  state.PendingInviteName = OrUnknown(std::move(invite.fromName));
  state.PendingInviteUntil = SecondsNow() + kGroupInviteSeconds;
}

void OnNotice(const GroupNoticeMsg& notice) {
  SocialNet::State& state = SocialNet::Now();
  if (notice.key == "DUEL_INVITES_SYNC") state.DuelInvitesOff = notice.a == "off";
  state.Notice.Raise(notice);
  const std::string text = PackedText(notice);
  if (text.empty()) return;
  if (notice.key == "BOUNTY_SET" || notice.key == "BOUNTY_CLAIMED")
    state.Announced.Raise(text);
  else
    RewardMessageUI::Notify(text);
}

}  // namespace

SocialNet::State& SocialNet::Now() {
  static const ProgramLocal<State> state;
  return *state;
}

void SocialNet::RegisterClient() {
  static_cast<Knowledge&>(Now()) = {};
  Listen<FriendStateMsg>([](State& state, FriendStateMsg friends) {
    state.Friends = Complete(std::move(friends));
    ++state.StateVersion;
  });
  Listen<GroupStateMsg>([](State& state, GroupStateMsg group) {
    state.Group = Complete(std::move(group));
    ++state.StateVersion;
  });
  Listen<DuelStateMsg>([](State& state, DuelStateMsg duel) {
    state.Duel = std::move(duel);
    state.DuelReceivedAt = SecondsNow();
    ++state.StateVersion;
  });
  Listen<DuelInviteMsg>(OnDuelInvite);
  Listen<WarBoardKillMsg>(OnKill);
  Listen<GroupInviteMsg>(OnGroupInvite);
  Network::Current().OnMessageFromServer<GroupNoticeMsg>(OnNotice);
}

// ---- Questions

int32_t SocialNet::GroupCount() {
  return static_cast<int32_t>(Now().Group.ids.size());
}

int32_t SocialNet::FriendCount() {
  return static_cast<int32_t>(Now().Friends.ids.size());
}

double SocialNet::DuelSecondsLeft() {
  const State& state = Now();
  return state.Duel.active ? std::max(0.0, state.Duel.secondsLeft - (SecondsNow() - state.DuelReceivedAt))
                           : 0;
}

bool SocialNet::IAmLeader() {
  const auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  return profile && GroupCount() > 0 && profile->accountId == Now().Group.leader;
}

std::string SocialNet::BountyText(int64_t gold) {
  return FormatOrRaw(HudUi::L("ARANIYOR · {0} altın", "WANTED · {0} gold"), Grouped(gold));
}

std::string SocialNet::NoticeText(const GroupNoticeMsg& notice) {
  return HudUi::Unpack(PackedText(notice));
}

// ---- Asking

void SocialNet::Send(GroupOp op, std::string arg) {
  SendWhenConnected(GroupRequestMsg{static_cast<uint8_t>(op), std::move(arg)});
}

void SocialNet::SendFriend(FriendOp op, std::string arg) {
  SendWhenConnected(FriendRequestMsg{static_cast<uint8_t>(op), std::move(arg)});
}

void SocialNet::SendDuel(DuelOp op, std::string arg, bool lossy, int64_t stake) {
  SendWhenConnected(DuelRequestMsg{static_cast<uint8_t>(op), std::move(arg), lossy, stake});
}

void SocialNet::AnswerInvite(GroupOp answer) {
  Send(answer, std::to_string(Now().PendingInviteFrom));
}

void SocialNet::AcceptDuel() {
  const DuelInviteMsg& invite = Now().DuelInvite;
  SendDuel(DuelOp::Accept, std::to_string(invite.fromId), invite.lossy, invite.stake);
}
