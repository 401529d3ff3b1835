// corvane [server] [switches]
//
// Without a word it is the game; "server" is the dedicated server. Every switch is also a line of
// settings.cfg in the data folder: "-port 7777" is "port = 7777".
#include <csignal>
#include <cstdlib>
#include <iostream>

#include "app/Folders.h"
#include "app/Speaker.h"
#include "app/StartUp.h"
#include "app/Window.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/server/GameServerAddress.h"
#include "net/Network.h"
#include "net/UdpTransport.h"

namespace {

std::atomic<Program*> running = nullptr;

void QuitOnSignal(int) {
  if (Program* program = running) program->Quit();
}

bool HasDisplay() {
  return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY") || std::getenv("SDL_VIDEODRIVER");
}

void RunUntilQuit(Program& program) {
  running = &program;
  std::signal(SIGTERM, QuitOnSignal);
  std::signal(SIGINT, QuitOnSignal);
  program.Run();
  program.End();
  running = nullptr;
}

FolderLock ClaimDataFolder(const Path& folder) {
  if (auto lock = FolderLock::Claim(folder)) return std::move(*lock);
  throw std::runtime_error("another server runs on " + folder.string() +
                           ": stop it, or give this one its own folder with -data");
}

void RunServer(Program& program) {
  UdpServerSetup setup{.port = program.settings.Whole("port", 7777),
                       .ports = program.settings.Whole("ports", 4)};
  if (setup.ports < 1 || setup.ports > 16 || setup.port < 1 || setup.port + setup.ports > 65536) {
    throw std::runtime_error("port and ports must lie between 1 and 65535, ports at most 16");
  }
  setup.key = KeyPair::LoadOrMake(program.dataFolder / "server.key");
  auto transport = ListenOnUdp(setup);
  LogInfo("[Server] Listening on {}, data in {}", transport->Describe(), program.dataFolder.string());
  LogInfo("[Server] Players who set serverKey = {} know that it is this server", setup.key.PublicText());
  Network::Current().StartServer(std::move(transport));
  RunUntilQuit(program);
  LogInfo("[Server] Stopped");
}

// A bot needs neither ears nor, on a machine without a display, a picture.
void RunClient(Program& program, bool isBot) {
  GameServerAddress();  // tells of a mistake now, and not when the player has signed in
  std::optional<Window> window;
  if (!isBot || HasDisplay()) window.emplace(program, Window::Setup{.title = "Corvane"});
  std::optional<Speaker> speaker;
  if (!isBot) speaker.emplace(program);
  program.scene.Load("Login");
  RunUntilQuit(program);
}

}  // namespace

int main(int count, char** words) try {
  std::vector<std::string> arguments(words + 1, words + count);
  bool isServer = !arguments.empty() && arguments.front() == "server";
  if (isServer) arguments.erase(arguments.begin());
  const CommandLine commandLine(arguments);
  const int bot = isServer ? 0 : LoadTestMode::BotIndex(commandLine);
  if (!isServer && bot == 0 && !HasDisplay()) {
    std::cerr << "There is no display here, so this is the dedicated server.\n";
    isServer = true;
  }
  const std::string role = bot > 0 ? "bot" + std::to_string(bot) : isServer ? "server" : "player";
  const std::string data = commandLine.Value("-data").value_or("");
  const Path folder = data.empty() ? DefaultDataFolder(role) : Path(data);
  // Held until the program has gone: only then is everything written.
  const auto lock = isServer ? std::optional(ClaimDataFolder(folder)) : std::nullopt;
  Program program({.commandLine = arguments,
                   .dataFolder = folder,
                   .resourceFolders = ResourceFolders(),
                   .showsInterface = !isServer});
  program.settings.Load(program.dataFolder / "settings.cfg");
  PrepareGame(program);
  if (isServer)
    RunServer(program);
  else
    RunClient(program, bot > 0);
  return 0;
} catch (const std::exception& error) {
  std::cerr << "corvane: " << error.what() << '\n';
  return 1;
}
