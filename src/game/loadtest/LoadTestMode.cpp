#include "game/loadtest/LoadTestMode.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/loadtest/Bot.h"
#include "game/loadtest/BotLog.h"
#include "game/loadtest/LocalTestAccountFiller.h"
#include "game/loadtest/Scenario.h"
#include "game/loadtest/ServerLogger.h"
#include "net/Connection.h"

namespace {

constexpr std::string_view kBuiltInPrefix = "quorbimk:";

#ifdef CORVANE_IS_RELEASE
constexpr bool kIsRelease = true;
#else
constexpr bool kIsRelease = false;
#endif

std::string TokenPrefix() {
  const std::string prefix = Program::Current().settings.Text("botTokenPrefix");
  return IsBlank(prefix) ? std::string(kBuiltInPrefix) : prefix;
}

bool IsFromThisMachine(const Connection& connection) {
  const std::string& address = connection.address();
  return connection.IsHost() || address.starts_with("127.") || address.starts_with("::ffff:127.") ||
         address == "::1";
}

// Only the command line switches it on, so that no settings file does it unnoticed.
bool IsServerWanted() {
  const CommandLine& words = Program::Current().commandLine;
  if (!words.Has("-loadtest")) return false;
  if (!kIsRelease) return true;
  const bool isAllowed = words.Has("-loadtest-allow-release");
  LogWarning(
      "{}",
      isAllowed
          ? "[LoadTest] -loadtest RELEASE build'de açıldı: bot hesaplarına token'sız giriş mümkün. "
            "Canlı sunucuda KULLANMA."
          : "[LoadTest] -loadtest yok sayıldı: Release build'de ayrıca -loadtest-allow-release gerekir.");
  return isAllowed;
}

}  // namespace

int32_t LoadTestMode::BotIndex(const CommandLine& words) {
  return std::max(0, ParseInt(words.Value("-bot").value_or("")).value_or(0));
}

bool LoadTestMode::ServerEnabled() {
  struct Answer {
    bool isOn = IsServerWanted();
  };
  static const ProgramLocal<Answer> answer;
  return answer->isOn;
}

Path LoadTestMode::LogDir() {
  const Program& program = Program::Current();
  const std::string wanted = program.commandLine.Value("-loadtestlog").value_or("");
  const Path folder = wanted.empty() ? program.dataFolder / "loadtest" : Path(wanted);
  std::filesystem::create_directories(folder);
  return folder;
}

Vec2 LoadTestMode::ScreenOf(const CommandLine& words) {
  const std::string size = words.Value("-screen").value_or("1280x720");
  const auto sides = Split(size, 'x');
  const auto width = ParseInt(sides[0]), height = ParseInt(sides.back());
  if (sides.size() != 2 || !width || !height || *width < 320 || *height < 200)
    throw std::runtime_error("-screen: a size such as 1280x720 is needed");
  return {static_cast<float>(*width), static_cast<float>(*height)};
}

std::string LoadTestMode::BotToken(int32_t bot) {
  return TokenPrefix() + std::to_string(bot);
}

std::optional<int32_t> LoadTestMode::TryParseBotToken(std::string_view token, const Connection& from) {
  const std::string prefix = TokenPrefix();
  if (!ServerEnabled() || !token.starts_with(prefix)) return std::nullopt;
  if (prefix == kBuiltInPrefix && !IsFromThisMachine(from)) return std::nullopt;
  const auto bot = ParseInt(token.substr(prefix.size()));
  if (!bot || *bot < 1 || *bot > MostBots) return std::nullopt;
  return BotAccountBase + *bot;
}

double LoadTestMode::LoginLatencySeconds() {
  const auto seconds = ParseDouble(Program::Current().commandLine.Value("-loginlatency").value_or(""));
  return ServerEnabled() ? std::max(0.0, seconds.value_or(0)) : 0;
}

void LoadTestMode::Boot(Program& program) {
  const int32_t bot = BotIndex(program.commandLine);
  if (bot == 0 && !ServerEnabled()) return;
  if (const auto server = program.commandLine.Value("-server")) program.settings.Set("connect", *server);
  Object& object = program.scene.Build("[LoadTest]", [&](Object& built) {
    if (ServerEnabled()) {
      built.Add<ServerLogger>();
      Scenario::StartAll(built);
      if (program.commandLine.Has("-localtestfill")) built.Add<LocalTestAccountFiller>();
    }
    if (bot == 0) return;
    built.Add<Bot>(bot);
    built.Add<BotLog>(bot);
  });
  program.scene.KeepAcrossScenes(object);
}
