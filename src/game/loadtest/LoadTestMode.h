// The game as its own load test. A server started with -loadtest measures itself and lets bots sign in
// without the website; a client started with "-bot 7" is bot 7: it plays without a player, and without a
// screen.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/Files.h"
#include "base/Vector.h"

class CommandLine;
class Connection;
class Program;

class LoadTestMode {
 public:
  // Bot 7 plays the account 990000007.
  static constexpr int32_t BotAccountBase = 990'000'000;
  static constexpr int32_t MostBots = 9999;

  // 0 for a program that is no bot.
  static int32_t BotIndex(const CommandLine& words);
  static bool ServerEnabled();
  // Where tables and pictures go: -loadtestlog, else a folder within the program's data. Made when it is
  // missing.
  static Path LogDir();

  // Of a bot's window: -screen 3440x1440, else 1280x720.
  static Vec2 ScreenOf(const CommandLine& words);

  // What a bot sends in place of a website session.
  static std::string BotToken(int32_t bot);
  // The account of a bot that this server admits. Who knows the prefix is admitted, so the one that everybody
  // can read in the source counts only from this machine; bots of other machines need one of their own, set
  // on both sides.
  static std::optional<int32_t> TryParseBotToken(std::string_view token, const Connection& from);
  // What the website would have taken to confirm a bot.
  static double LoginLatencySeconds();

  // Once, when the first scene is there.
  static void Boot(Program& program);

  class Bot;
  class BotLog;
  class ServerLogger;
};
