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

BotWorld::BotWorld(const std::shared_ptr<Words>& words)
    : CaptainWorld([words](Program& program) {
        if (!program.showsInterface) SetCommandLine(program, *words);
        PrepareGame(program);
      }),
      serverWords_(words) {}

Program& BotWorld::AddBot(int number, const Words& words) {
  Program& program = AddProgram("bot" + std::to_string(number));
  SetCommandLine(program, Words{"-bot", std::to_string(number)} + words);
  In(program, [&] {
    LoadTestMode::Boot(program);
    program.scene.First<LoadTestMode::Bot>()->connect = [this] { return network.Connect("127.0.0.1"); };
  });
  return program;
}

void BotWorld::RestartServer(const Words& words) {
  StopServer();
  *serverWords_ = words;
  StartServer();
}
