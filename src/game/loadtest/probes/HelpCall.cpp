#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/social/PlayerGuildOnline.h"
#include "ui/UiRect.h"

namespace {

constexpr const char* kButton = "GuildHelpButton";

// The answer stands over the sea for some seconds.
std::string Notices() {
  return Seen::Read(Seen::Find("RewardMessages"));
}

}  // namespace

Routine ProbeHelpCall(LoadTestMode::Bot& bot) {
  const std::string role = Program::Current().commandLine.Choice("-helpcall", "watch");
  co_await bot.WaitUntil([] { return Seen::Find(kButton); }, 60);
  if (!Seen::Find(kButton)) throw std::runtime_error("button not created");
  const UiRect& button = *Seen::Find(kButton)->Get<UiRect>();
  bot.Row("help_button", "parent={} pos={} size={} active={}", button.Parent()->object().name(),
          button.anchoredPosition, button.Size(), true);
  const auto received = std::make_shared<std::string>();
  PlayerGuildOnline::HelpCalled().Subscribe(bot, [&bot, received](const std::string& text) {
    bot.Row("help_incoming", "{} | guildId={}", text, OfOwnShip<PlayerGuildOnline>()->guildId);
    *received = text;
  });
  const auto isInGuild = [] { return OfOwnShip<PlayerGuildOnline>()->guildId > 0; };
  if (role == "caller") {
    co_await bot.WaitUntil(isInGuild, 120);
    co_await RealSeconds{6};
    co_await bot.Click(kButton, 2);
    bot.Row("help_1_pressed", "result={} | button_interactable_after={}", Notices(), Seen::CanPress(kButton));
    co_await bot.Shot("help_caller.png");
    co_await RealSeconds{4};
    OfOwnShip<PlayerGuildOnline>()->ToServer<&PlayerGuildOnline::CmdCallForHelp>();
    co_await RealSeconds{1.5};
    bot.Row("help_2_second_call_server_cooldown", "{}", Notices());
  }
  const std::function<bool()> isCalled = [received] { return !received->empty(); };
  co_await bot.WaitUntil(isCalled, 90);
  if (!received->empty()) co_await bot.Shot("help_received.png");
  bot.Row("help_total_incoming", "{}", received->empty() ? "NONE" : *received);
  if (role == "watch" && !isInGuild()) {
    co_await bot.Click(kButton, 2);
    bot.Row("help_no_guild_press", "{}", Notices());
  }
  bot.Row("help_done", "{}", role);
}
