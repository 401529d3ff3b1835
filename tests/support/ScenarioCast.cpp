#include "support/ScenarioCast.h"

#include <list>

#include "app/Window.h"
#include "base/Text.h"
#include "game/loadtest/Bot.h"
#include "game/loadtest/Scenario.h"

namespace {

// It leaves everything to the server.
const Words kIdle = {"-idletest", "-idleseconds", "99999"};

// What the server's scenarios and the bots' probes wrote, without the measurements of every run.
std::string RowsIn(const Path& folder, std::string_view ending) {
  std::string rows;
  for (const Path& file : ListFiles(folder, ending)) {
    const std::string text = ReadFile(file).value_or("");
    for (const std::string_view line : Split(text, '\n')) {
      const std::string_view key = line.substr(0, line.find(','));
      const bool isOfTheLine = key.ends_with("event") || key.ends_with("connected") || key == "first_rtt";
      if (!line.empty() && !isOfTheLine) rows += std::string(line) + '\n';
    }
  }
  return rows;
}

// Those that leave all to the server never end.
bool HasProbed(Program* bot) {
  return bot->IsQuitting() || bot->commandLine.Has("-idletest") ||
         In(*bot, [] { return Scene::Current().First<LoadTestMode::Bot>()->HasProbed(); });
}

}  // namespace

const std::vector<ScenarioCast>& ScenarioCast::All() {
  static const std::vector<ScenarioCast> casts = {
      {"trophies", {{"-trophytest", "hit"}}, {{"-trophytest", "unlock"}}},
      {"speed", {{"-speedtest"}}, {kIdle}},
      {"quests", {{"-questtest"}}, {kIdle}},
      {"ranks", {{"-rankcycle"}, {"-rankcycle", "2"}}, {kIdle, kIdle, kIdle}},
      {"towerrepair", {{"-towerrepairtest"}}, {kIdle, kIdle}},
      {"towerregeneration", {{"-towerregentest"}}, {kIdle, kIdle}, 600s},
      {"pveitems",
       {{"-pveiptest", "-fakeip", "990000001=10.0.0.1,990000002=10.0.0.2,990000003=10.0.0.2"}},
       {kIdle, kIdle, kIdle}},
      {"guildcreate", {{}}, {{"-guildtest", "create"}}},
      {"helpcall",
       {{"-helptest"}},
       {{"-helpcall", "caller"}, {"-helpcall", "watch"}, {"-helpcall", "watch"}}},
      {"v35", {{"-v35server"}}, {{"-v35client"}, kIdle}, 3600s},
      {"loginbonus", {{"-loginbonustest"}}, {{"-loginbonusui"}}},
      {"dailymissions", {{"-dailytest"}}, {{"-dailyui"}}},
      {"castles", {{"-castleuiserver"}}, {{"-castleui"}}, 40s},
      {"invitations", {{"-inviteuiserver"}}, {{"-inviteui"}}, 100s},
      {"coinpurchases", {{"-coinbuytest"}}, {{"-coinbuytest"}}, 60s},
      {"allpurchases", {{"-buyalltest"}}, {{"-buyalltest"}}, 900s},
      {"skins", {{"-skintest"}}, {kIdle}},
  };
  return casts;
}

const ScenarioCast& ScenarioCast::Find(std::string_view name) {
  for (const ScenarioCast& cast : All()) {
    if (cast.name == name) return cast;
  }
  throw std::runtime_error("no scenario is called " + std::string(name));
}

std::string ScenarioCast::Play(const Path& pictures) const {
  std::string rows;
  {
    BotWorld world(kLoadTest + servers[0]);
    world.frameStep = 1.0 / 20;
    // What a scenario prepares for captains, it does before they come.
    world.Run(3s);
    std::vector<Program*> players;
    std::list<Window> windows;
    for (const Words& words : bots) {
      players.push_back(&world.AddBot(static_cast<int>(players.size()) + 1, words));
      if (!pictures.empty())
        windows.emplace_back(*players.back(), Window::Setup{.isHidden = true, .paintsOnlyPhotos = true});
    }
    const auto hasEnded = [&] {
      const auto* scenario = world.server().scene.First<Scenario>();
      return world.server().IsQuitting() ||
             ((!scenario || scenario->HasEnded()) && std::ranges::all_of(players, HasProbed));
    };
    for (size_t i = 0; i < servers.size(); ++i) {
      if (i > 0) world.RestartServer(kLoadTest + servers[i]);
      (void)world.RunUntil(hasEnded, most);
    }
    world.StopServer();
    windows.clear();
    for (Program* player : players) world.Drop(*player);
    for (const char* file : {"_server.csv", "_server_1.csv", "_server_2.csv"})
      rows += RowsIn(world.folder.path() / "server" / "loadtest", file);
    for (size_t i = 1; i <= bots.size(); ++i) {
      const std::string bot = "bot" + std::to_string(i);
      const Path folder = world.folder.path() / bot / "loadtest";
      rows += RowsIn(folder, "_events.csv");
      for (const Path& picture : ListFiles(folder, ".png"))
        std::filesystem::copy(picture, pictures / (bot + "-" + picture.filename().string()),
                              std::filesystem::copy_options::overwrite_existing);
    }
  }
  return rows;
}
