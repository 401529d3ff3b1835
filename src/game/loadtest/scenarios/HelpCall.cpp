#include "game/loadtest/scenarios/Scenarios.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"

// The bots do the rest (probes/HelpCall.cpp): the first one calls, the second is in its guild, the third in
// none.
Routine PlayHelpCall(Scenario& scenario) {
  constexpr int32_t kCaller = 0, kMember = 1, kOther = 2;
  co_await scenario.BotsJoin(3, 6);
  const int32_t number = scenario.FirstBot();
  auto& leader = scenario.Of<PlayerGuildOnline>(kCaller);
  auto& member = scenario.Of<PlayerGuildOnline>(kMember);
  leader.CmdCreateGuild("HelpTest" + std::to_string(number), "H" + std::to_string(number % 100));
  co_await RealSeconds{1};
  member.CmdApplyToGuild(leader.guildId);
  co_await RealSeconds{0.5};
  leader.CmdAcceptApplication(scenario.Account(kMember));
  scenario.Teleport(kCaller, 4, 1, Scenario::MiddleOf(4, 1));
  co_await RealSeconds{2};
  scenario.Row("setup", "guilds={} {} {} (expect the first two equal, the third 0) call from 4/1",
               leader.guildId, member.guildId, scenario.Of<PlayerGuildOnline>(kOther).guildId);
  co_await RealSeconds{150};
  for (const int32_t bot : {kMember, kCaller})
    (void)GuildManagerOnline::Instance()->ServerLeaveGuild(scenario.Account(bot));
  scenario.Done();
}
