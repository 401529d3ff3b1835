// Scenarios that only prepare what a bot's probe of the same name then does in the windows.
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/social/PlayerInviteOnline.h"

// Gives the bot money for the purchases its probe makes. Without -buyalltest it gets 1,000 coins
// and nothing else; with it, 100,000 coins as well as gold and pearls.
Routine PlayPurchases(Scenario& scenario) {
  co_await scenario.BotsJoin(1, 2);
  // Held in a variable until the routine ends, so that it is still there for all the additions
  // below.
  const auto context = ActivityLog::Context("loadtest", "coin buy test");
  const bool buysAll = Program::Current().commandLine.Has("-buyalltest");
  auto& wallet = scenario.Of<PlayerWalletOnline>(0);
  wallet.ServerAddCoin(buysAll ? 100'000 : 1'000);
  if (!buysAll) co_return;
  wallet.ServerAddGold(5'000'000'000);
  wallet.ServerAddPearl(500'000'000);
}

// Writes the three castle records and flushes them before the bot joins, so that what an earlier
// run left there is replaced by then. The row shows the whole pearl balance, not only what was
// added.
Routine PlayCastles(Scenario& scenario) {
  const int32_t account = scenario.Account(0);
  for (const char* category : {"Castle_SlotLevels", "Castle_SlotSkills", "Castle_SkillLevels"})
    PlayerSaveUtility::SaveString(account, category, "");
  PlayerSaveUtility::Flush(account);
  co_await scenario.BotsJoin(1, 8);
  auto& wallet = scenario.Of<PlayerWalletOnline>(0);
  wallet.ServerAddPearl(5'000'000);
  scenario.Row("given", "pearls={}", wallet.pearl);
  scenario.Done();
}

Routine PlayInvitations(Scenario& scenario) {
  // The friend whose code the newcomer enters has played before, and the newcomer has friends of his own.
  const int32_t old = LoadTestMode::BotAccountBase + OldFriend(Program::Current().commandLine);
  const int32_t account = scenario.Account(0);
  std::string friends;
  // Entries run from "990002001:1:Dost1;" to "990002007:0:Dost7;". The first five carry a 1 and
  // the last two a 0, which is where the expected 5 qualified and 2 pending come from.
  for (int i = 1; i <= 7; ++i) friends += fmt::format("{}:{}:Dost{};", 990'002'000 + i, i <= 5 ? 1 : 0, i);
  PlayerSaveUtility::SaveInt(old, "HasSave", 1);
  PlayerSaveUtility::SaveString(old, "PlayerName", "Eski Dost");
  PlayerSaveUtility::SaveString(account, "Invite_Friends", friends);
  // Both accounts must be written before BotsJoin, as the newcomer's list and the friend's name
  // are needed from then on.
  for (const int32_t each : {old, account}) PlayerSaveUtility::Flush(each);
  co_await scenario.BotsJoin(1, 0);
  scenario.Row("ui_joined", "{}", true);
  auto& invites = scenario.Of<PlayerInviteOnline>(0);
  // Up to 600 waits of half a second, so 300 seconds for the probe to enter the code. If it
  // doesn't, the rows are still written, with an empty name.
  for (int i = 0; i < 600 && invites.invitedByName->empty(); ++i) co_await RealSeconds{0.5};
  scenario.Row("ui_entered", "by={}", invites.invitedByName);
  scenario.Row("ui_friends", "qualified={} pending={} (expect 5 and 2)", invites.qualifiedCount,
               invites.pendingCount);
  scenario.Done();
}
