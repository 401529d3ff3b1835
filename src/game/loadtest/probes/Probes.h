// What a bot may do in place of sailing about: look at windows as a player does, or take its part in a
// scenario of the server. It writes rows among the bot's events.
#pragma once

#include "game/loadtest/Bot.h"

class CommandLine;

using Probe = LoadTestMode::Bot::Probe;
// The first of the table whose switch is there; null for a bot that plays by itself.
Probe ProbeOf(const CommandLine& words);
// Not those that go on when the server starts again, nor the film, which has an end of its own for that.
bool NeedsShip(Probe probe);

// Leaves everything to others, and the game after "-idleseconds".
Routine ProbeIdle(LoadTestMode::Bot& bot);
// Finds the fields with which a guild's leader renames it, and does.
Routine ProbeGuildName(LoadTestMode::Bot& bot);
// Every two seconds, for as long as it runs.
Routine ProbeRank(LoadTestMode::Bot& bot);
Routine ProbeQuests(LoadTestMode::Bot& bot);
// Beside whatever it does: "-popuplog" every hit that it sees, "-speedsample" how fast it sails,
// "-eventswitchbot" which events it has heard of.
void StartWatching(LoadTestMode::Bot& bot);
// Founds a guild, applies to it, looks for what became of that after a new login, or leaves: one step a run.
Routine ProbeGuildSearch(LoadTestMode::Bot& bot);
// Calls its guild for help, or hears the call.
Routine ProbeHelpCall(LoadTestMode::Bot& bot);

// ---- In the windows, as a player does it
// Those that open by themselves for a newcomer, the second one half a minute after he came.
void CloseWelcome();
// All that the three markets have; or what they sell for coins.
Routine ProbeAllPurchases(LoadTestMode::Bot& bot);
Routine ProbeCoinPurchases(LoadTestMode::Bot& bot);
Routine ProbeInvitations(LoadTestMode::Bot& bot);
// The number of the bot whose code a newcomer enters.
int32_t OldFriend(const CommandLine& words);
Routine ProbeCastles(LoadTestMode::Bot& bot);
Routine ProbeDailyMissions(LoadTestMode::Bot& bot);
Routine ProbeLoginBonus(LoadTestMode::Bot& bot);
// The captain's part in the server's scenario of the same name.
Routine ProbeV35(LoadTestMode::Bot& bot);
// How many of the server's texts arrive in each language.
Routine ProbeLanguages(LoadTestMode::Bot& bot);
Routine ProbeScale(LoadTestMode::Bot& bot);
// Whether every window lies on the screen, and each of its buttons can be reached.
Routine ProbeLayout(LoadTestMode::Bot& bot);
// How the game tells fingers from a mouse, and what it changes then.
Routine ProbeInputMode(LoadTestMode::Bot& bot);
// Where the buttons of the top bar lie, and how far the captain sees.
Routine ProbeTopBar(LoadTestMode::Bot& bot);
// A ship that roams the sea; and Halloween with its puzzle.
Routine ProbeFreedom(LoadTestMode::Bot& bot);
Routine ProbeHalloween(LoadTestMode::Bot& bot);
Routine ProbeBonusMap(LoadTestMode::Bot& bot);
Routine ProbeMojo(LoadTestMode::Bot& bot);
// A tower of its guild, while the server's scenarios repair it.
Routine ProbeTowerPanel(LoadTestMode::Bot& bot);
Routine ProbeTrophies(LoadTestMode::Bot& bot);
// A tour of the trophy room, filmed; -trophydemoserver prepares it.
Routine ShowTrophies(LoadTestMode::Bot& bot);
