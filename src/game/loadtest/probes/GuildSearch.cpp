#include "common/Captain.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/social/PlayerGuildOnline.h"
#include "ui/UiTextField.h"

namespace {

constexpr const char *kTag = "ZZT", *kRow = "GuildPanelUI/SearchResults/Row",
                     *kCancel = "GuildPanelUI/SearchResults/CancelButton";

PlayerGuildOnline& OwnGuild() {
  return *OfOwnShip<PlayerGuildOnline>();
}

int32_t Pending() {
  return OfOwnShip<PlayerGuildBooksOnline>()->pendingGuildId;
}

// What the captain reads of each guild, and which button it has for him.
std::string DescribeRows() {
  std::string text;
  for (size_t row = 0; const Object* seen = Seen::Find(kRow, row); ++row)
    text += "[" + Seen::Read(seen) + "] ";
  return text;
}

size_t RowOf(std::string_view word) {
  size_t row = 0;
  while (const Object* seen = Seen::Find(kRow, row)) {
    if (Seen::Read(seen).find(word) != std::string::npos) return row;
    ++row;
  }
  return row;
}

// The guild whose row offers to take the application back; 0 where none does.
int32_t CancelRow() {
  for (size_t row = 0; const Object* seen = Seen::Find(kRow, row); ++row) {
    if (seen->FindBelow("CancelButton")) return OwnGuild().searchResults.at(row).guildId;
  }
  return 0;
}

// By the fields of the window.
Routine Search(LoadTestMode::Bot& bot, std::string word) {
  if (Object* field = Seen::Find("GuildPanelUI/SearchInput")) field->Get<UiTextField>()->Set(word);
  co_await bot.Click("GuildPanelUI/SearchButton", 2);
}

Routine Create(LoadTestMode::Bot& bot) {
  OwnGuild().ToServer<&PlayerGuildOnline::CmdCreateGuild>("ZZ Guild Test", kTag);
  co_await bot.WaitUntil([] { return OwnGuild().guildId > 0; }, 8);
  bot.Row("guild_created_guild_id,0", "{}", OwnGuild().guildId);
  bot.Row("guild_created_tag,0", "{}", OwnGuild().guildTag);
}

Routine Apply(LoadTestMode::Bot& bot) {
  co_await Search(bot, kTag);
  bot.Row("guild_rows_before_apply,0", "{}", DescribeRows());
  const size_t row = RowOf(kTag);
  const auto& guilds = OwnGuild().searchResults;
  bot.Row("guild_apply_target,0", "{}", row < guilds.size() ? guilds[row].guildId : 0);
  if (const Object* seen = Seen::Find(kRow, row)) {
    for (const UiButton* button : seen->GetAllBelow<UiButton>()) LoadTestMode::Bot::ClickUi(button->object());
  }
  co_await RealSeconds{3};
  bot.Row("guild_pending_after_apply,0", "{}", Pending());
  bot.Row("guild_rows_after_apply,0", "{}", DescribeRows());
}

Routine Check(LoadTestMode::Bot& bot) {
  bot.Row("guild_pending_on_login,0", "{}", Pending());
  for (const std::string word : {"qqnomatchqq", ""}) {
    co_await Search(bot, word);
    const std::string key = word.empty() ? "search" : "unrelated_search";
    bot.Row("guild_pending_after_" + key + ",0", "{}", Pending());
    bot.Row("guild_rows_" + key + ",0", "{}", DescribeRows());
    bot.Row("guild_cancel_row_" + key + ",0", "{}", CancelRow());
  }
  if (CancelRow() == 0) {
    bot.Row("guild_cancel_click,0", "NO CANCEL ROW TO CLICK");
  } else {
    co_await bot.Click(kCancel, 3);
    bot.Row("guild_pending_after_cancel_click,0", "{}", Pending());
    bot.Row("guild_rows_after_cancel_click,0", "{}", DescribeRows());
  }
  co_await Search(bot, "");
  bot.Row("guild_server_pending_after_cancel,0", "{}", Pending());
  bot.Row("guild_rows_final,0", "{}", DescribeRows());
}

Routine Leave(LoadTestMode::Bot& bot) {
  OwnGuild().ToServer<&PlayerGuildOnline::CmdLeaveGuild>();
  co_await bot.WaitUntil([] { return OwnGuild().guildId < 1; }, 8);
  bot.Row("guild_in_guild_after_leave,0", "{}", OwnGuild().guildId);
}

}  // namespace

Routine ProbeGuildSearch(LoadTestMode::Bot& bot) {
  const std::string step = Program::Current().commandLine.Choice("-guildtest", "");
  co_await RealSeconds{6};
  bot.Row("guild_step,0", "{}", step);
  bot.Row("guild_account,0", "{}", Captain::Own().account);
  bot.Row("guild_in_guild_before,0", "{}", OwnGuild().guildId);
  TopBarDrawers::Press("GuildButton");
  co_await RealSeconds{2};
  bot.Row("guild_panel_found,0", "{}", Seen::Find("GuildPanelUI") != nullptr);
  if (step == "create") co_await Create(bot);
  if (step == "apply") co_await Apply(bot);
  if (step == "check") co_await Check(bot);
  if (step == "cleanup") co_await Leave(bot);
  bot.Row("guild_done,0", "{}", step);
  co_await RealSeconds{1};
  Program::Current().Quit();
}
