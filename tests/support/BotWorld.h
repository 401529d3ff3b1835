// A load-test server and its bots, each started with a command line as it would be on a real machine.
#pragma once

#include "support/CaptainWorld.h"

using Words = std::vector<std::string>;
inline const Words kLoadTest = {"-loadtest", "-loadtest-allow-release"};

Words operator+(Words words, const Words& more);

class BotWorld : public CaptainWorld {
 public:
  explicit BotWorld(const Words& words = kLoadTest) : BotWorld(std::make_shared<CommandLines>(words)) {}

  Program& AddBot(int number, const Words& words = {});
  // Another one on the same data.
  void RestartServer(const Words& words);

 private:
  struct CommandLines {
    Words server, nextBot;
    explicit CommandLines(Words ofServer) : server(std::move(ofServer)) {}
  };
  explicit BotWorld(const std::shared_ptr<CommandLines>& lines);

  std::shared_ptr<CommandLines> lines_;
};
