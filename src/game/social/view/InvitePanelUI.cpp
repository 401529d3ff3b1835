#include "game/social/view/InvitePanelUI.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KeepWriting.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Process.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/accounts/AccountApi.h"
#include "game/hud/QuietMoment.h"
#include "game/hud/TopBarDrawers.h"
#include "game/social/PlayerInviteOnline.h"

namespace {

constexpr float kCodeHeight = 110, kColumns = 194, kColumnWidth = 411, kEntryHeight = 58;

const InviteDatabase& Rules() {
  return ContentOf<InviteDatabase>();
}

// Where friends get the game.
std::string DownloadPage() {
  return Program::Current().settings.Text("downloadUrl",
                                          Rules().shareUrl.empty() ? WebsiteAddress() : Rules().shareUrl);
}

std::string OwnCode() {
  const auto* invites = OfOwnShip<PlayerInviteOnline>();
  return invites ? invites->myCode.Get() : std::string();
}

std::string Invitation() {
  return FormatOrRaw(L("INVITE_SHARE_MSG",
                       "Corvane'de bana katıl! Oyunu indir: {1} — hesabını açınca davet kodumu gir: {0} (hoş "
                       "geldin hediyesi kazanırsın)"),
                     OwnCode(), DownloadPage());
}

// As a part of a web address.
std::string Escaped(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    const bool isPlain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    escaped += isPlain ? std::string(1, c) : fmt::format("%{:02X}", static_cast<unsigned char>(c));
  }
  return escaped;
}

UiRect& List(const char* name, UiRect& column) {
  UiRect& well = KitWindow::Panel(name, column).rect();
  KitWindow::Box(well, 0, 24, 0, 0);
  UiScroll& scroll = UiKit::Scroll("List", well);
  scroll.rect().Stretch(4, 4, 4, 4);
  KitWindow::Vertical(*scroll.content, 4, 0);
  return *scroll.content;
}

}  // namespace

InvitePanelUI& InvitePanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("InvitePanelUI").Add<InvitePanelUI>();
  TopBarDrawers::Offer("InviteButton", {window, [&window] { window.Toggle(); }}, [] {
    const auto* invites = OfOwnShip<PlayerInviteOnline>();
    for (int32_t tier = 0; invites && tier < Rules().TierCount(); ++tier) {
      if (invites->IsClaimable(tier)) return true;
    }
    return false;
  });
  return window;
}

// ---- Built once

void InvitePanelUI::BuildContent(UiRect& body) {
  BuildCode(body);
  UiLabel& progress = Label("Progress", body, "", 15, UiKit::Text, kCentred);
  Box(progress.rect(), 8, kCodeHeight + 10, -8, 24);
  progress_ = progress;
  ProgressBar& bar = ProgressBar::AddTo(body);
  Box(bar.rect(), 0, kCodeHeight + 38, 0, 14);
  bar_ = bar;

  columns_ = UiRect::Add(body, "Columns");
  BuildTiers(Box(UiRect::Add(*columns_, "Tiers"), 0, 0, kColumnWidth, 0));
  BuildFriends(Box(UiRect::Add(*columns_, "Friends"), kColumnWidth + 8, 0, 0, 0));
  BuildEntry(body);
  UiLabel& status = Label("Status", body, "", 14, UiKit::Text, kCentred);
  status.style.minSize = 10;
  status.rect().anchorMin = {0, 0};
  status.rect().anchorMax = {1, 0};
  status.rect().SetOffsets({8, 0}, {-8, 22});
  status_ = status;
}

void InvitePanelUI::BuildCode(UiRect& body) {
  UiRect& well = Panel("Code", body).rect();
  Box(well, 0, 0, 0, kCodeHeight);
  UiLabel& heading = Label("Heading", well, L("INVITE_YOUR_CODE", "DAVET KODUN"), 12, UiKit::Sub, kCentred);
  heading.style.characterSpacing = 3;
  Box(heading.rect(), 12, 10, 340, 18);
  UiLabel& code = Label("Code", well, "", 38, UiKit::Title, kCentred);
  code.style.font = Fonts::Load(Fonts::kTitles);
  code.style.characterSpacing = 8;
  Box(code.rect(), 12, 28, 340, 48);
  code_ = code;
  float x = 368;
  const auto share = [&](const char* name, const std::string& text, std::function<void()> onClick) {
    Box(UiKit::Btn(name, well, text, UiKit::Variant::Normal, {*this, std::move(onClick)}).rect(), x, 30, 142,
        38);
    x += 150;
  };
  share("Copy", L("INVITE_COPY", "Kopyala"),
        [this] { Copy(L("INVITE_COPIED", "Davet mesajın kopyalandı — istediğin yere yapıştır.")); });
  share("WhatsApp", "WhatsApp", [] { OpenInBrowser("https://wa.me/?text=" + Escaped(Invitation())); });
  // That page takes an address alone.
  share("Facebook", "Facebook", [this] {
    Copy(L("INVITE_FB_HINT", "Mesajın kopyalandı — Facebook gönderine yapıştır."));
    const std::string page = DownloadPage();
    OpenInBrowser("https://www.facebook.com/sharer/sharer.php?u=" +
                  Escaped(page + (page.find('?') == page.npos ? "?ref=" : "&ref=") + OwnCode()));
  });
  UiLabel& hint =
      Label("Hint", well,
            FormatOrRaw(L("INVITE_HINT",
                          "Arkadaşın hesabını açınca bu kodu girsin. Seviye {0}'e ulaşınca davetin "
                          "sayılır."),
                        Rules().requiredLevel),
            13, UiKit::Sub, kCentred);
  hint.style.minSize = 10;
  Box(hint.rect(), 12, 80, -12, 22);
}

void InvitePanelUI::BuildTiers(UiRect& column) {
  Box(Label("Heading", column, HudUi::Capitals(L("INVITE_REWARDS", "Ödüller")), 12, UiKit::Sub).rect(), 6, 0,
      0, 20);
  UiRect& list = List("Rewards", column);
  tiers_.clear();
  for (int32_t i = 0; i < Rules().TierCount(); ++i) {
    const InviteDatabase::Tier& tier = *Rules().GetTier(i);
    UiRect& row = Row(list, 48);
    const std::string friends = tier.friends == 1 ? L("INVITE_TIER_FRIEND_ONE", "{0} arkadaş")
                                                  : L("INVITE_TIER_FRIENDS", "{0} arkadaş");
    Box(Label("Friends", row, FormatOrRaw(friends, tier.friends), 15, UiKit::Title).rect(), 12, 4, -130, 20);
    UiLabel& reward = Label("Reward", row, PlayerInviteOnline::RewardText(tier.reward), 13, UiKit::Text);
    reward.style.minSize = 9;
    Box(reward.rect(), 12, 24, -130, 20);
    UiButton& claim = UiKit::Btn("Claim", row, L("INVITE_CLAIM", "Al"), UiKit::Variant::Success,
                                 {*this, [i] {
                                    if (auto* invites = OfOwnShip<PlayerInviteOnline>())
                                      invites->ToServer<&PlayerInviteOnline::CmdClaim>(i);
                                  }});
    claim.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {108, 36});
    tiers_.push_back({row.object().Get<UiImage>(), RestsUntilAnswered::On(claim)});
  }
}

void InvitePanelUI::BuildFriends(UiRect& column) {
  Box(Label("Heading", column, HudUi::Capitals(L("INVITE_FRIENDS", "Davet Ettiklerin")), 12, UiKit::Sub)
          .rect(),
      6, 0, 0, 20);
  friends_ = List("Names", column);
  names_.clear();
  UiLabel& nobody =
      Label("Nobody", column,
            L("INVITE_NO_FRIENDS", "Henüz kimse kodunu girmedi.\nKodunu WhatsApp veya Facebook ile paylaş!"),
            14, UiKit::Sub, kCentred);
  nobody.style.wraps = true;
  nobody.rect().Stretch(16, 8, 16, 24);
  nobody_ = nobody;
}

void InvitePanelUI::BuildEntry(UiRect& body) {
  const auto strip = [&](const char* name) -> UiRect& {
    UiRect& made = Panel(name, body, "card").rect();
    made.anchorMin = {0, 0};
    made.anchorMax = {1, 0};
    made.SetOffsets({0, 28}, {0, 28 + kEntryHeight});
    return made;
  };
  UiRect& entry = strip("Entry");
  Box(Label("Question", entry, L("INVITE_ENTER_LABEL", "Arkadaşının davet kodu var mı?"), 15, UiKit::Title)
          .rect(),
      14, 8, 440, 22);
  UiLabel& timeLeft = Label("TimeLeft", entry, "", 13, UiKit::Sub);
  timeLeft.style.minSize = 10;
  Box(timeLeft.rect(), 14, 31, 440, 18);
  timeLeft_ = timeLeft;
  UiTextField& code = UiTextField::Add(entry, "FriendsCode");
  UiKit::StyleInput(&code);
  code.rect().Put({1, 0.5f}, {1, 0.5f}, {-164, 0}, {190, 38});
  code.placeholder->text = L("INVITE_INPUT_PH", "Kodu yaz…");
  code.limit = 12;
  code.filter = [](char32_t character) {
    std::string letter;
    if (IsLetterOrDigit(character)) AppendCharacter(letter, character);
    size_t at = 0;
    return letter.empty() ? 0 : NextCharacter(ToUpper(letter), at);
  };
  friendsCode_ = code;
  UiButton& confirm = UiKit::Btn("Confirm", entry, L("INVITE_CONFIRM", "Onayla"), UiKit::Variant::Success,
                                 {*this, [this] { EnterCode(); }});
  confirm.rect().Put({1, 0.5f}, {1, 0.5f}, {-12, 0}, {144, 38});
  RestsUntilAnswered::On(confirm);
  code.onSubmit.Subscribe(*this,
                          [&confirm](const std::string&) { RestsUntilAnswered::PressIfAwake(confirm); });
  KeepWriting(code, confirm);
  confirm_ = confirm;
  entry_ = entry;

  UiRect& inviter = strip("Inviter");
  UiLabel& text = Label("Text", inviter, "", 15, UiKit::Text, kCentred);
  text.rect().Stretch(12, 0, 12, 0);
  invitedBy_ = text;
  inviter_ = inviter;
}

// ---- As things stand

void InvitePanelUI::ShowNow() {
  const auto* invites = OfOwnShip<PlayerInviteOnline>();
  if (!invites) return;
  const int32_t goal = std::max(1, Rules().GoalFriends()), count = invites->qualifiedCount;
  code_->text = invites->myCode->empty() ? "…" : invites->myCode.Get();
  progress_->text = FormatOrRaw(L("INVITE_PROGRESS", "Sayılan arkadaş: {0} / {1}"), count, goal);
  if (invites->pendingCount > 0)
    progress_->text += "   <size=85%><color=#99ADCC>(" +
                       FormatOrRaw(L("INVITE_PENDING", "{0} kişi seviye {1} bekleniyor"),
                                   invites->pendingCount.Get(), Rules().requiredLevel) +
                       ")</color></size>";
  bar_->Show(std::min(count, goal), goal);
  for (int32_t i = 0; i < static_cast<int32_t>(tiers_.size()); ++i) ShowTier(i, *invites);
  ShowFriends(*invites);
  ShowEntry(*invites);
}

void InvitePanelUI::ShowTier(int32_t index, const PlayerInviteOnline& invites) {
  const Tier& tier = tiers_[static_cast<size_t>(index)];
  const int32_t wanted = Rules().GetTier(index)->friends;
  const bool isClaimed = invites.IsClaimed(index), isClaimable = invites.IsClaimable(index);
  UiKit::Set(tier.row.Get(), isClaimable ? "tab_on" : "card");
  UiKit::StyleButton(tier.claim.Get(), isClaimable ? UiKit::Variant::Success : UiKit::Variant::Normal);
  tier.claim->isInteractable = isClaimable;
  tier.claim->object().GetBelow<UiLabel>()->text =
      isClaimed     ? L("INVITE_CLAIMED", "Alındı")
      : isClaimable ? L("INVITE_CLAIM", "Al")
                    : Format("{0}/{1}", std::min(invites.qualifiedCount.Get(), wanted), wanted);
}

void InvitePanelUI::ShowFriends(const PlayerInviteOnline& invites) {
  const auto& friends = invites.friends.Get();
  nobody_->object().SetActive(friends.empty());
  while (names_.size() < friends.size()) {
    UiLabel& name = Label("Friend", Row(*friends_, 30), "", 14, UiKit::Text);
    name.rect().Stretch(12, 0, 8, 0);
    names_.push_back(name);
  }
  const std::string counts = "  <color=#8FE07A>" + L("INVITE_COUNTED", "Sayıldı") + "</color>";
  const std::string waits = "  <color=#99ADCC>" +
                            FormatOrRaw(L("INVITE_WAITING", "Seviye {0} bekleniyor"), Rules().requiredLevel) +
                            "</color>";
  for (size_t i = 0; i < names_.size(); ++i) {
    names_[i]->object().parent()->SetActive(i < friends.size());
    if (i < friends.size())
      names_[i]->text = WithoutTags(friends[i].name) + (friends[i].counts ? counts : waits);
  }
}

void InvitePanelUI::ShowEntry(const PlayerInviteOnline& invites) {
  const bool mayEnter = invites.CanEnterCode(), isInvited = !mayEnter && !invites.invitedByName->empty();
  entry_->object().SetActive(mayEnter);
  inviter_->object().SetActive(isInvited);
  Box(*columns_, 0, kColumns - 26, 0, mayEnter || isInvited ? -kEntryHeight - 36 : -28);
  if (mayEnter) {
    const int64_t left = invites.codeDeadline - Clock::UnixNow();
    timeLeft_->text = FormatOrRaw(L("INVITE_TIME_LEFT", "Kalan süre: {0} saat (seviye {1}'e ulaşmadan önce)"),
                                  (left + 3599) / 3600, Rules().requiredLevel);
  }
  const std::string state =
      invites.myInviteQualified
          ? "<color=#8FE07A>" + L("INVITE_COUNTED", "Sayıldı") + "</color>"
          : FormatOrRaw(L("INVITE_REACH_LEVEL", "Seviye {0}'e ulaşınca davet sayılacak"),
                        Rules().requiredLevel);
  invitedBy_->text =
      FormatOrRaw(L("INVITE_INVITED_BY", "Seni davet eden: {0}"), WithoutTags(invites.invitedByName.Get())) +
      "  —  " + state;
}

void InvitePanelUI::Tick() {
  const double now = Clock::Current().UnscaledTime();
  if (now > statusUntil_) status_->text.clear();
  confirm_->isInteractable = now >= nextTry_;
}

void InvitePanelUI::ShowStatus(const std::string& text, bool isGood) {
  constexpr double kSeconds = 8;
  if (!IsOpen()) return;
  status_->text = text;
  status_->color = isGood ? Color::Hex(0x8FE07A) : Color::Hex(0xFF8A78);
  statusUntil_ = Clock::Current().UnscaledTime() + kSeconds;
}

// ---- What the captain does

void InvitePanelUI::Copy(const std::string& status) {
  Input::Current().SetClipboardText(Invitation());
  ShowStatus(status, true);
}

void InvitePanelUI::EnterCode() {
  constexpr double kSecondsBetweenTries = 1.5;
  auto* invites = OfOwnShip<PlayerInviteOnline>();
  const double now = Clock::Current().UnscaledTime();
  if (!invites || friendsCode_->text().empty() || now < nextTry_) return;
  nextTry_ = now + kSecondsBetweenTries;
  invites->ToServer<&PlayerInviteOnline::CmdEnterCode>(friendsCode_->text());
}

// ---- A newcomer is asked once whether a friend has brought him

void InvitePanelUI::OnFrame() {
  KitWindow::OnFrame();
  auto* invites = OfOwnShip<PlayerInviteOnline>();
  if (invites != captain_.Get()) {
    captain_ = invites;
    hasAsked_ = false;
    if (invites)
      invites->answered.Subscribe(
          *this, [this](bool isGood, const std::string& message) { ShowStatus(message, isGood); });
  }
  constexpr double kRests = 20;  // his first minutes belong to the sea
  if (invites && !hasAsked_ && invites->CanEnterCode() && QuietMoment::HasLasted(kRests)) AskNewcomer();
}

void InvitePanelUI::AskNewcomer() {
  Preferences& preferences = Program::Current().preferences;
  const std::string key = "InvitePrompted_" + OwnCode();
  hasAsked_ = true;
  if (preferences.GetInt(key) == 1) return;
  preferences.SetInt(key, 1);
  preferences.Save();
  QuietMoment::Open(*this);
}
