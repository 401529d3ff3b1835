#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Process.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/social/InviteCodes.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/social/view/InvitePanelUI.h"
#include "game/travel/view/HarborWindow.h"
#include "ui/UiTextField.h"

namespace {

const PlayerInviteOnline& OwnInvites() {
  return *OfOwnShip<PlayerInviteOnline>();
}

// A newcomer is asked for his friend's code by itself, but never while he looks at the calendar or at what
// the harbour has for him.
Routine WatchItOpen(LoadTestMode::Bot& bot, InvitePanelUI& window, LoginBonusPanelUI& calendar) {
  const double start = Clock::Current().RealTime();
  bool calendarCame = false, bothOpen = false;
  while (!window.IsOpen() && Clock::Current().RealTime() < start + 40) {
    if (calendar.IsOpen()) {
      if (!std::exchange(calendarCame, true)) co_await bot.Shot("invite_1a_login_bonus_first.png");
      co_await RealSeconds{1.5};
      calendar.Close();
    }
    Scene::Current().First<HarborWindow>()->Close();
    co_await RealSeconds{0.25};
  }
  for (int i = 0; i < 12; ++i) {
    bothOpen |= window.IsOpen() && calendar.IsOpen();
    co_await RealSeconds{0.25};
  }
  bot.Row("invite_ui_auto_open",
          "{} after {:.1f}s; login bonus shown first={} both open at once={} canEnter={} code={}",
          window.IsOpen(), Clock::Current().RealTime() - start, calendarCame, bothOpen,
          OwnInvites().CanEnterCode(), OwnInvites().myCode);
}

}  // namespace

int32_t OldFriend(const CommandLine& words) {
  return ParseInt(words.Value("-inviteold").value_or("")).value_or(1066);
}

Routine ProbeInvitations(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return !OwnInvites().myCode->empty(); }, 120);
  auto& window = *Scene::Current().First<InvitePanelUI>();
  auto& calendar = *Scene::Current().First<LoginBonusPanelUI>();
  bot.Row("invite_ui_button", "{}",
          Scene::Current().FindByName("InviteButton", Object::Which::All) ? "found" : "missing");
  co_await WatchItOpen(bot, window, calendar);
  calendar.Close();
  if (!window.IsOpen()) window.Open();
  co_await RealSeconds{0.8};
  co_await bot.Shot("invite_1_new_account.png");

  const std::string code =
      InviteCodes::Encode(LoadTestMode::BotAccountBase + OldFriend(Program::Current().commandLine));
  if (Object* field = Seen::Find("InvitePanelUI/FriendsCode")) field->Get<UiTextField>()->Set(ToLower(code));
  co_await bot.Click("InvitePanelUI/Confirm", 0.25);
  co_await bot.WaitUntil([] { return !OwnInvites().invitedByName->empty(); }, 10);
  co_await RealSeconds{1};
  bot.Row("invite_ui_entered", "invitedBy={} canEnter={}", OwnInvites().invitedByName,
          OwnInvites().CanEnterCode());
  co_await bot.Shot("invite_2_code_entered.png");

  co_await bot.WaitUntil([] { return OwnInvites().qualifiedCount > 4; }, 20);
  co_await RealSeconds{0.8};
  bot.Row("invite_ui_friends", "qualified={} pending={} rows={}", OwnInvites().qualifiedCount,
          OwnInvites().pendingCount, OwnInvites().friends->size());
  co_await bot.Shot("invite_3_friends_tiers.png");
  const auto pearls = [] { return OfOwnShip<PlayerWalletOnline>()->pearl.Get(); };
  const int64_t before = pearls();
  for (const size_t tier : {0, 1}) {
    if (!Seen::CanPress("InvitePanelUI/Claim", tier)) bot.Row("invite_ui_not_claimable", "{}", tier);
    co_await bot.Click("InvitePanelUI/Claim", 1.2, tier);
  }
  bot.Row("invite_ui_claimed", "mask={} pearl +{}", OwnInvites().claimedMask, pearls() - before);
  co_await bot.Shot("invite_4_claimed.png");
  std::string page;
  BrowserInstead() = [&page](const std::string& address) { page = address; };
  for (const std::string button : {"Copy", "WhatsApp", "Facebook"}) {
    co_await bot.Click("InvitePanelUI/" + button, 0.3);
    bot.Row("invite_ui_share_" + ToLower(button), "{}",
            button == "Copy" ? Input::Current().ClipboardText() : page);
  }
  BrowserInstead() = {};

  window.Close();
  LocalizationManager::Instance()->SetLanguage(GameLanguage::English);
  window.Open();
  co_await RealSeconds{0.5};
  co_await bot.Shot("invite_5_english.png");
  LocalizationManager::Instance()->SetLanguage(GameLanguage::Turkish);
  window.Close();
  co_await RealSeconds{0.5};
  co_await bot.Shot("invite_0_topbar.png");
  bot.Row("invite_ui_done", "{}", true);
}
