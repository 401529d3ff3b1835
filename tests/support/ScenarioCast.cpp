#include "support/ScenarioCast.h"

#include <list>

#include "app/Window.h"
#include "base/Text.h"
#include "engine/Input.h"
#include "game/loadtest/Bot.h"
#include "game/loadtest/Scenario.h"

namespace {

// It leaves everything to the server.
const Words kIdle = {"-idletest", "-idleseconds", "99999"};
// What a bot does for as long as it runs.
constexpr std::string_view kEndless[] = {"-idletest", "-rankprobe", "-questtest"};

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

bool HasProbed(Program* bot) {
  const auto does = [bot](std::string_view word) { return bot->commandLine.Has(word); };
  return bot->IsQuitting() || std::ranges::any_of(kEndless, does) ||
         In(*bot, [] { return Scene::Current().First<LoadTestMode::Bot>()->HasProbed(); });
}

}  // namespace

const std::vector<ScenarioCast>& ScenarioCast::All() {
  static const std::vector<ScenarioCast> casts = {
      {"trophies",
       {{"-trophytest", "hit"}},
       {{"-trophytest", "unlock"}, {"-trophytest", "check"}},
       300s,
       {1, 1}},
      {"trophydemo", {{"-trophydemoserver"}}, {{"-trophydemo", "-botname", "Mara"}}, 300s, {}, 30},
      {"speed", {{"-speedtest"}}, {kIdle + Words{"-speedsample"}}, 300s, {}, 50},
      {"quests", {{"-questtest"}}, {{"-questtest"}}},
      {"ranks", {{"-rankcycle"}, {"-rankcycle", "2"}}, {{"-rankprobe"}, kIdle, kIdle}},
      {"towerrepair", {{"-towerrepairtest"}}, {kIdle, kIdle}},
      {"towerregeneration", {{"-towerregentest"}}, {kIdle, kIdle}, 600s},
      {"towerpanel", {{"-towerregentest"}}, {{"-towerpanelui"}, kIdle}, 700s},
      {"pveitems",
       {{"-pveiptest", "-fakeip", "990000001=10.0.0.1,990000002=10.0.0.2,990000003=10.0.0.2"}},
       {kIdle, kIdle, kIdle}},
      {"guildsearch",
       {{}},
       {{"-guildtest", "create"},
        {"-guildtest", "apply"},
        {"-guildtest", "check"},
        {"-guildtest", "cleanup"}},
       60s,
       {1, 2, 2, 1}},
      {"helpcall",
       {{"-helptest"}},
       {{"-helpcall", "caller"}, {"-helpcall", "watch"}, {"-helpcall", "watch"}}},
      {"guildname", {{"-helptest"}}, {{"-guildnameui"}, kIdle, kIdle}},
      {"line", {{}}, {{"-probe"}}, 60s},
      {"v35", {{"-v35server"}}, {{"-v35client", "-popuplog"}, kIdle}, 3600s},
      {"loginbonus", {{"-loginbonustest"}}, {{"-loginbonusui"}}},
      {"dailymissions", {{"-dailytest"}}, {{"-dailyui"}}},
      {"castles", {{"-castleuiserver"}}, {{"-castleui"}}, 40s},
      {"invitations", {{"-inviteuiserver"}}, {{"-inviteui"}}, 100s},
      {"coinpurchases", {{"-coinbuytest"}}, {{"-coinbuytest"}}, 200s},
      {"languages", {{}}, {{"-i18ntest"}}, 60s},
      {"scale", {{}}, {{"-uiscaletest"}}, 60s},
      {"layout", {{}}, {{"-ultrawidetest"}}, 120s},
      {"widelayout", {{}}, {{"-ultrawidetest", "-screen", "3440x1440"}}, 120s},
      {"inputmode", {{}}, {{"-mobiletest", "-inputmodetest"}}, 60s},
      {"freedom", {{"-freedomtest"}}, {{"-freedomui"}, kIdle}},
      {"halloween", {{"-halloweentest"}}, {{"-halloweenui"}, kIdle}},
      {"topbar",
       {{"-topbarserver", "-visionserver"}},
       {{"-topbardump", "-topbaradmin", "-visionwatch"}},
       120s},
      {"pumpkins",
       {{"-topbarserver", "-puzzleserver", "-pumpkinspawn"}},
       {{"-topbardump", "-puzzleshot", "-pumpkinwatch", "60", "-eventswitchbot"}},
       200s},
      {"mojo", {{"-bonusmapuiserver"}}, {{"-mojoui"}}, 400s},
      {"bonusmap", {{"-bonusmapuiserver"}}, {{"-bonusmapui"}}, 200s},
      {"jumps", {{"-bonusmapuiserver", "-npcjump"}}, {{"-bonusmapui", "-npcjump"}}, 200s},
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

namespace {

class Stage {
 public:
  Stage(const ScenarioCast& cast, Path pictures)
      : cast_(cast), pictures_(std::move(pictures)), world_(kLoadTest + cast.servers[0]) {
    world_.frameStep = 1.0 / cast.framesPerSecond;
    // What a scenario prepares for captains, it does before they come.
    world_.Run(3s);
  }

  std::string Play() {
    std::string rows;
    for (size_t i = 0; i < cast_.bots.size(); ++i) {
      Enter(cast_.numbers.empty() ? static_cast<int>(i) + 1 : cast_.numbers[i], cast_.bots[i]);
      if (cast_.numbers.empty()) continue;
      rows += RunToEnd();
      rows += Leave();
    }
    for (size_t i = 0; i < cast_.servers.size() && !players_.empty(); ++i) {
      if (i > 0) world_.RestartServer(kLoadTest + cast_.servers[i]);
      rows += RunToEnd();
    }
    world_.StopServer();
    const std::string ofBots = Leave();
    for (const char* file : {"_server.csv", "_server_1.csv", "_server_2.csv"})
      rows += RowsIn(world_.folder.path() / "server" / "loadtest", file);
    return rows + ofBots;
  }

 private:
  struct Player {
    Program* program;
    std::string name;
  };

  void Enter(int number, const Words& words) {
    Program& program = world_.AddBot(number, words + Words{"-demoout", pictures_});
    players_.push_back({&program, "bot" + std::to_string(number)});
    const Vec2 screen = LoadTestMode::ScreenOf(CommandLine(words));
    In(program, [screen] { Input::Current().screenSize = screen; });
    if (pictures_.empty()) return;
    windows_.emplace_back(program, Window::Setup{.width = static_cast<int>(screen.x),
                                                 .height = static_cast<int>(screen.y),
                                                 .isHidden = true,
                                                 .paintsOnlyPhotos = true});
  }

  // A row when somebody does not come to his end.
  std::string RunToEnd() {
    const bool isOver = world_.RunUntil(
        [&] {
          // While one bot follows another, it goes on.
          const auto* scenario = cast_.numbers.empty() ? world_.server().scene.First<Scenario>() : nullptr;
          return world_.server().IsQuitting() || ((!scenario || scenario->HasEnded()) &&
                                                  std::ranges::all_of(players_, HasProbed, &Player::program));
        },
        cast_.most);
    return isOver ? "" : fmt::format("error,not over after {} s\n", cast_.most.count());
  }

  // Returns what the bots have written, and keeps their pictures.
  std::string Leave() {
    std::string rows;
    windows_.clear();
    for (const auto& [program, name] : std::exchange(players_, {})) {
      // One that never signs in has only its measurements.
      const char* ending = program->commandLine.Has("-probe") ? ".csv" : "_events.csv";
      world_.Drop(*program);
      const Path folder = world_.folder.path() / name / "loadtest";
      rows += RowsIn(folder, ending);
      for (const Path& picture : ListFiles(folder, ".png"))
        std::filesystem::copy(picture, pictures_ / (name + "-" + picture.filename().string()),
                              std::filesystem::copy_options::overwrite_existing);
    }
    return rows;
  }

  const ScenarioCast& cast_;
  const Path pictures_;
  BotWorld world_;
  std::vector<Player> players_;
  std::list<Window> windows_;
};

}  // namespace

std::string ScenarioCast::Play(const Path& pictures) const {
  return Stage(*this, pictures).Play();
}
