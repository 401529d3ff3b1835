#include "support/BotWorld.h"

#include "game/loadtest/Bot.h"

namespace {

void SetCommandLine(Program& program, const Words& words) {
  program.commandLine = CommandLine(words);
  program.settings.UseCommandLine(program.commandLine);
}

}  // namespace

Words operator+(Words words, const Words& more) {
  words.insert(words.end(), more.begin(), more.end());
  return words;
}

BotWorld::BotWorld(const std::shared_ptr<CommandLines>& lines)
    : CaptainWorld([lines](Program& program) {
        SetCommandLine(program, program.showsInterface ? lines->nextBot : lines->server);
        PrepareGame(program);
      }),
      lines_(lines) {}

Program& BotWorld::AddBot(int number, const Words& words) {
  lines_->nextBot = Words{"-bot", std::to_string(number)} + words;
  Program& program = AddProgram("bot" + std::to_string(number));
  lines_->nextBot.clear();
  In(program, [&] {
    program.scene.First<LoadTestMode::Bot>()->connect = [this] { return network.Connect("127.0.0.1"); };
  });
  return program;
}

void BotWorld::RestartServer(const Words& words) {
  StopServer();
  lines_->server = words;
  StartServer();
}
