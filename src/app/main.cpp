// corvane [server] [switches]
//
// Without a word it is the game; "server" is the dedicated server. Every switch is also a line of
// settings.cfg in the data folder: "-port 7777" is "port = 7777".
#include <csignal>
#include <cstdlib>
#include <iostream>

#include "app/Folders.h"
#include "app/Speaker.h"
#include "app/Switches.h"
#include "app/Window.h"
#include "base/Log.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/accounts/AccountApi.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/platform/DisplaySettings.h"
#include "game/server/GameServerAddress.h"
#include "game/server/OnlineScene.h"
#include "game/staff/console/AdminConsoleServer.h"
#include "home/Website.h"
#include "net/Network.h"
#include "net/UdpTransport.h"

namespace {

std::atomic<Program*> running = nullptr;
std::atomic<int> askedToEnd = 0;  // by this signal

void QuitOnSignal(int signal) {
  askedToEnd = signal;
  if (Program* program = running) program->Quit();
}

bool HasDisplay() {
  return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY") || std::getenv("SDL_VIDEODRIVER");
}

void RunUntilQuit(Program& program) {
  running = &program;
  std::signal(SIGTERM, QuitOnSignal);
  std::signal(SIGINT, QuitOnSignal);
  // Its terminal was closed. Whoever started it with nohup wants it to go on.
  if (std::signal(SIGHUP, QuitOnSignal) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
  std::signal(SIGPIPE, SIG_IGN);  // nobody reads its log any more
  program.Run();
  program.End();
  running = nullptr;
}

FolderLock ClaimDataFolder(const Path& folder) {
  if (auto lock = FolderLock::Claim(folder)) {
    using namespace std::filesystem;
    std::error_code error;
    permissions(folder, perms::others_all, perm_options::remove, error);
    if (error)
      LogWarning("[Server] Others on this machine may read {}: {}", folder.string(), error.message());
    return std::move(*lock);
  }
  throw std::runtime_error("another server runs on " + folder.string() +
                           ": stop it, or give this one its own folder with -data");
}

// Who plays at home has never chosen a port, and needs to hear what to do when another program has it.
template <class Open>
void OpenPort(const Open& open, std::string_view advice) try {
  open();
} catch (const std::system_error& error) {
  if (error.code() != std::errc::address_in_use) throw;
  throw std::runtime_error(fmt::format("{}. {}", error.what(), advice));
}

// For playing at home: ./run asks for it. A server whose players another website knows needs none.
void OpenHomeWebsite(const Program& program, std::optional<Website>& website) {
  const std::string visitors = program.settings.Text("home");
  if (visitors.empty() || !program.settings.Text("website").empty()) return;
  const WebsiteSetup setup{.folder = program.dataFolder / "website", .address = visitors};
  OpenPort([&] { website.emplace(setup); },
           "If a website that you trust has it, add -website http://127.0.0.1:8090; any other program must "
           "end first");
  LogInfo("[Server] Make an account at {}", website->Address());
}

void RunServer(Program& program) {
  program.clock.GoEvenly();
  UdpServerSetup setup{.port = program.settings.Whole("port", 7777),
                       .ports = program.settings.Whole("ports", 4)};
  if (setup.ports < 1 || setup.ports > 16 || setup.port < 1 || setup.port + setup.ports > 65536) {
    throw std::runtime_error("port and ports must lie between 1 and 65535, ports at most 16");
  }
  std::optional<Website> website;
  OpenHomeWebsite(program, website);
  setup.key = KeyPair::LoadOrMake(program.dataFolder / "server.key");
  std::unique_ptr<ServerTransport> transport;
  OpenPort([&] { transport = ListenOnUdp(setup); },
           fmt::format("Stop the other program, or set another port, by -port or by port = {} in {}",
                       setup.port + 10, (program.dataFolder / "settings.cfg").string()));
  LogInfo("[Server] Listening on {}, data in {}", transport->Describe(), program.dataFolder.string());
  LogInfo("[Server] Players who set serverKey = {} know that it is this server", setup.key.PublicText());
  Network::Current().StartServer(std::move(transport));
  program.scene.AddLasting<AdminConsoleServer>("AdminConsole");
  if (!program.settings.Text("home").empty())  // ./run lets the games of this machine join by these switches
    std::cout << fmt::format("-connect 127.0.0.1:{} -website {}", setup.port, WebsiteAddress()) << std::endl;
  RunUntilQuit(program);
  LogInfo("[Server] Stopped {}", askedToEnd > 0
                                     ? fmt::format("because signal {} asked for it", askedToEnd.load())
                                     : "for its restart; whoever watches over it starts it again");
}

// A bot needs neither ears nor, on a machine without a display, a picture.
void RunClient(Program& program, bool isBot) {
  GameServerAddress();  // tells of a mistake now, and not when the player has signed in
  std::optional<Window> window;
  if (!isBot || HasDisplay()) {
    const Vec2 size = LoadTestMode::ScreenOf(program.commandLine);
    try {
      window.emplace(program, Window::Setup{.title = "Corvane",
                                            .width = static_cast<int>(size.x),
                                            .height = static_cast<int>(size.y),
                                            .isFullScreen = !isBot && DisplaySettings::IsFullScreen()});
    } catch (const std::runtime_error& error) {
      if (!isBot) throw;
      LogWarning("[Bot] It plays without a window: {}", error.what());
    }
  }
  std::optional<Speaker> speaker;
  if (!isBot) speaker.emplace(program);
  program.scene.Load("Login");
  RunUntilQuit(program);
}

std::span<const Switch> SwitchesOf(bool isServer, int bot) {
  if (isServer) return kServerSwitches;
  return bot > 0 ? std::span<const Switch>(kBotSwitches) : kGameSwitches;
}

void RunAs(bool isServer, int bot, const CommandLine& commandLine) {
  const std::string role = bot > 0 ? "bot" + std::to_string(bot) : isServer ? "server" : "player";
  const std::string data = commandLine.Value("-data").value_or("");
  const Path folder = data.empty() ? DefaultDataFolder(role) : Path(data);
  // Held until the program has gone: only then is everything written.
  const auto lock = isServer ? std::optional(ClaimDataFolder(folder)) : std::nullopt;
  Program program({.commandLine = commandLine.words(),
                   .dataFolder = folder,
                   .resourceFolders = ResourceFolders(),
                   .showsInterface = !isServer});
  program.settings.Load(program.dataFolder / "settings.cfg");
  WarnOfUnknown(SwitchesOf(isServer, bot), program.settings);
  PrepareOnlineGame(program);
  if (isServer)
    RunServer(program);
  else
    RunClient(program, bot > 0);
}

std::string Help() {
  return "corvane [switches]           opens the game\n" + Describe(kGameSwitches) +
         "\ncorvane server [switches]    starts the dedicated server\n" + Describe(kServerSwitches) +
         "\ncorvane -bot 7 [switches]    plays by itself, on a server with -loadtest\n" +
         Describe(kBotSwitches) +
         "\nA switch can also be a line of settings.cfg in the data folder: port = 7777\n";
}

// 0 for a program that is no bot.
int BotNumber(const CommandLine& commandLine) {
  if (!commandLine.Has("-bot")) return 0;
  const int bot = LoadTestMode::BotIndex(commandLine);
  if (bot < 1 || bot > LoadTestMode::MostBots)
    throw std::runtime_error(fmt::format("-bot: a number from 1 to {} is needed", LoadTestMode::MostBots));
  return bot;
}

}  // namespace

int main(int count, char** words) try {
  std::vector<std::string> arguments(words + 1, words + count);
  bool isServer = !arguments.empty() && arguments.front() == "server";
  if (isServer) arguments.erase(arguments.begin());
  const CommandLine commandLine(arguments);
  if (AsksForHelp(commandLine)) {
    std::cout << Help();
    return 0;
  }
  const int bot = isServer ? 0 : BotNumber(commandLine);
  if (!isServer && bot == 0 && !HasDisplay()) {
    std::cerr << "There is no display here, so this is the dedicated server.\n";
    isServer = true;
  }
  AllowOnly(SwitchesOf(isServer, bot), commandLine);
  RunAs(isServer, bot, commandLine);
  // Whoever watches over a server starts it again unless it was asked to end, and sees that by this.
  if (askedToEnd > 0) {
    std::signal(askedToEnd, SIG_DFL);
    std::raise(askedToEnd);
  }
  return 0;
} catch (const std::exception& error) {
  std::cerr << "corvane: " << error.what() << '\n';
  return 1;
}
