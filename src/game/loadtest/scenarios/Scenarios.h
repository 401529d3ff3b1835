// What a load-test server can play; Scenario.cpp has the switch of each.
#pragma once

#include "game/loadtest/Scenario.h"

// The bots.
constexpr int32_t kA = 0, kB = 1, kC = 2;

// A captain earns three trophies; with "-trophytest hit" by thousands of hits, whose cost is measured.
Routine PlayTrophies(Scenario& scenario);
// What a bot with "-trophydemo" needs to show them.
Routine PlayTrophyDemo(Scenario& scenario);
// How fast a ship sails with sails, stones and a blessing, beside what its formula says.
Routine PlaySpeed(Scenario& scenario);
// A quest of yesterday's event, two of a level, and a kill for today's.
Routine PlayQuests(Scenario& scenario);
// Three captains get their ranks with the daily restart. Phase 1 ends the server; the next phase, on the same
// data, reads them.
Routine PlayRankCycle(Scenario& scenario);
// Two captains meet a ship that roams the sea, and sink a Halloween admiral.
Routine PlayFreedom(Scenario& scenario);
Routine PlayHalloween(Scenario& scenario);
// A captain calls his guild for help.
Routine PlayHelpCall(Scenario& scenario);
// A guild repairs a tower while somebody fires at it …
Routine PlayTowerRepair(Scenario& scenario);
// … and in peace, with a restart in between.
Routine PlayTowerRegeneration(Scenario& scenario);
// What captains may throw at whom, and whose sinking earns battle points.
Routine PlayPveItems(Scenario& scenario);
// A month of logins, and a day's missions.
Routine PlayLoginBonus(Scenario& scenario);
Routine PlayDailyMissions(Scenario& scenario);
// What bots need who try out the windows of the same names.
Routine PlayPurchases(Scenario& scenario);
Routine PlayCastles(Scenario& scenario);
// A telescope of the highest level, with "-visionserver".
Routine PlayTopBar(Scenario& scenario);
Routine PlayBonusMapWindow(Scenario& scenario);
Routine PlayInvitations(Scenario& scenario);
// What the rules of a fight, of ships' routes and of bonus maps promise, in one evening of two captains.
Routine PlayV35(Scenario& scenario);
// What two special designs of a ship do for it.
Routine PlaySkins(Scenario& scenario);
