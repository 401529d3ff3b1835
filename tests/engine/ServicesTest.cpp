#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include "TestProgram.h"
#include "engine/HttpServer.h"
#include "engine/Switches.h"

TEST(Physics, AnswersQuestionsAboutConcaveIslands) {
  TestProgram program;
  const int islandLayer = Scene::LayerByName("Island");
  const LayerMask islands = MaskOf(islandLayer);
  // A horseshoe 6 wide that opens upwards, with a bay of 2.
  Object& island = program.scene.Build("Horseshoe", [&](Object& object) {
    object.SetLayer(islandLayer);
    object.SetLocalPosition({100, 50});
    object.Add<PolygonCollider>(
        std::vector<Vec2>{{-3, -3}, {3, -3}, {3, 3}, {1, 3}, {1, -1}, {-1, -1}, {-1, 3}, {-3, 3}});
  });
  Physics& physics = program.physics;
  EXPECT_TRUE(physics.OverlapPoint({98, 52}, islands));
  EXPECT_FALSE(physics.OverlapPoint({100, 52}, islands)) << "the bay is water";
  EXPECT_FALSE(physics.OverlapCircle({100, 52}, 0.99f, islands));
  EXPECT_TRUE(physics.OverlapCircle({100, 52}, 1.01f, islands));
  EXPECT_FALSE(physics.OverlapPoint({98, 52}, 0)) << "mask 0 finds nothing";
  EXPECT_FALSE(physics.OverlapPoint({98, 52}, MaskOf(0)));

  const auto hit = physics.CircleCast({90, 52}, 0.5f, {1, 0}, 20, islands);
  ASSERT_TRUE(hit);
  EXPECT_NEAR(hit->distance, 6.5f, 0.01f);
  EXPECT_FALSE(physics.CircleCast({90, 52}, 0.5f, {1, 0}, 6.4f, islands));
  EXPECT_FALSE(physics.CircleCast({100, 60}, 0.5f, {0, -1}, 10, islands)) << "straight into the bay";
  EXPECT_EQ(physics.CircleCast({98, 52}, 0.5f, {-1, 0}, 5, islands)->distance, 0) << "starts inside";

  island.SetPosition({0, 0});
  EXPECT_FALSE(physics.OverlapPoint({98, 52}, islands)) << "questions see where things are now";
  EXPECT_TRUE(physics.OverlapPoint({-2, 2}, islands));
  island.SetPosition({50, 0});
  EXPECT_TRUE(physics.OverlapPoint({48, 2}, islands)) << "each time anew";
  island.Destroy();
  EXPECT_FALSE(physics.OverlapPoint({48, 2}, islands));
}

TEST(Preferences, OutliveTheProgram) {
  const TemporaryFolder folder;
  const ProgramSetup setup{.dataFolder = folder.path()};
  {
    Program program(setup);
    program.preferences.SetText("SelectedGameLanguage", "Türkçe\n\"1\"");
    program.preferences.SetInt("volume", 7);
    program.preferences.SetInt("gone", 1);
    program.preferences.Delete("gone");
  }
  Program program(setup);
  EXPECT_EQ(program.preferences.GetText("SelectedGameLanguage"), "Türkçe\n\"1\"");
  EXPECT_EQ(program.preferences.GetInt("volume"), 7);
  EXPECT_EQ(program.preferences.GetInt("gone", 3), 3);
}

TEST(Preferences, TakeTheBackupOfADamagedFile) {
  const TemporaryFolder folder;
  const ProgramSetup setup{.dataFolder = folder.path()};
  for (const int bid : {500, 600}) Program(setup).preferences.SetInt("bid", bid);
  Path file;
  for (const Path& each : ListFiles(folder.path() / "preferences", ".json")) file = each;
  WriteFile(file, "{\"bid\":\"60");
  EXPECT_EQ(Program(setup).preferences.GetInt("bid"), 500);
  Program(setup).preferences.SetInt("bid", 700);
  EXPECT_EQ(ReadFile(file.string() + ".bak"), "{\"bid\":\"500\"}") << "no damaged file may take its place";
  EXPECT_EQ(ReadFile(file.string() + ".corrupt"), "{\"bid\":\"60") << "somebody may still rescue it";
}

TEST(Preferences, StayPrivateAndQuietAlsoWhereTheirFolderComesLate) {
  const TemporaryFolder folder;
  const Path own = folder.path() / "preferences";
  WriteFile(own, "a file where the folder should be");
  const LogRecorder log;
  AtomicFileUtility files;
  Preferences preferences(files, own);
  preferences.SetInt("volume", 7);
  preferences.Save();
  EXPECT_FALSE(files.FlushPendingWrites(1500ms)) << "it tries each second";
  EXPECT_EQ(log.Count("[Preferences]"), 1);
  std::filesystem::remove(own);
  EXPECT_TRUE(files.FlushPendingWrites(10s));
  EXPECT_EQ(std::filesystem::status(own).permissions(), std::filesystem::perms::owner_all);
}

TEST(Settings, PreferTheCommandLineAndNameBadValues) {
  const TemporaryFolder folder;
  WriteFile(folder.path() / "settings.cfg", "\xEF\xBB\xBF# of this server\nport = 7000\r\nrate=fast\n\n");
  Settings settings;
  settings.Load(folder.path() / "settings.cfg");
  EXPECT_EQ(settings.Whole("port", 1), 7000);
  settings.UseCommandLine(CommandLine({"-port", "9000", "-PORT", "8000", "-bot", "-port"}));
  EXPECT_EQ(settings.Whole("port", 1), 8000);
  const LogRecorder log;
  EXPECT_EQ(settings.Whole("rate", 60), 60);
  EXPECT_TRUE(log.Has("rate: \"fast\""));
  EXPECT_FALSE(CommandLine({"-bot"}).Value("-bot")) << "a switch in last place has no value";
  EXPECT_EQ(CommandLine({"-rankcycle", "-port", "1"}).Choice("-rankcycle", "first"), "first");
  const Switch known[] = {{"-port", "<number>", ""}, {"-loadtest", "", ""}, {"-rankcycle", "[phase]", ""}};
  EXPECT_NO_THROW(
      AllowOnly(known, CommandLine({"-rankcycle", "-port", "1", "-rankcycle", "2", "-rankcycle"})));
  EXPECT_NO_THROW(AllowOnly(known, CommandLine({"-PORT", "-1", "-loadtest"})));
  EXPECT_THROW(AllowOnly(known, CommandLine({"-port", "1", "2"})), std::runtime_error);
  EXPECT_THROW(AllowOnly(known, CommandLine({"-loadtest", "-port"})), std::runtime_error);
  EXPECT_THROW(AllowOnly(known, CommandLine({"-port", ""})), std::runtime_error);
  WarnOfUnknown(known, settings);
  EXPECT_TRUE(log.Has("no setting \"rate\""));
  EXPECT_FALSE(log.Has("no setting \"port\""));
}

TEST(Settings, TakeALineThatLacksOnlyItsSignAndLeaveOutAnyOther) {
  const TemporaryFolder folder;
  const Path file = folder.path() / "settings.cfg";
  WriteFile(
      file,
      "port 7000\r\nwebsite\thttps://a.b/?c=d#e # ours\nthis is mine\n= 5\nports # four\nrate =\t# later\n");
  const LogRecorder log;
  Settings settings;
  settings.Load(file);
  const std::map<std::string, std::string, std::less<>> read = {
      {"port", "7000"}, {"website", "https://a.b/?c=d#e"}, {"rate", ""}};
  EXPECT_EQ(settings.values(), read);
  for (const char* line : {"settings.cfg:3 ", "settings.cfg:4 ", "settings.cfg:5 "})
    EXPECT_TRUE(log.Has(line)) << line;
}

TEST(HttpClient, BringsAnswersToRoutines) {
  struct Browser : Component {
    std::vector<HttpAnswer> answers;
    Routine Ask(std::string address) {
      answers.push_back(co_await Program::Current().http->Get(address, "Cookie: a=b", 300ms));
    }
    Routine Tell(std::string address) {
      answers.push_back(co_await Program::Current().http->Post(address, "Şimşek"));
    }
  };
  const HttpServer server({}, [](const HttpServer::Request& request) -> HttpServer::Reply {
    if (request.path == "/slow") {
      return [] {
        std::this_thread::sleep_for(1s);
        return HttpAnswer{200};
      };
    }
    if (request.method == "POST") return HttpAnswer{200, request.body};
    return HttpAnswer{403, request.Header("Cookie"), {{"Set-Cookie", "x=1"}, {"Set-Cookie", "y=2"}}};
  });
  const std::string site = "http://127.0.0.1:" + std::to_string(server.port());

  Program program({});
  auto& browser = program.scene.Add("Browser").Add<Browser>();
  const auto wait = [&](size_t count) {
    for (int i = 0; i < 3000 && browser.answers.size() < count; ++i) {
      std::this_thread::sleep_for(1ms);
      program.RunFrame();
    }
    return browser.answers.size() == count;
  };
  browser.Ask(site + "/me");
  ASSERT_TRUE(wait(1));
  EXPECT_EQ(browser.answers[0].status, 403);
  EXPECT_EQ(browser.answers[0].body, "a=b") << "the body of an error is delivered too";
  EXPECT_EQ(browser.answers[0].Header("set-cookie"), "x=1,y=2");
  browser.Tell(site + "/echo");
  ASSERT_TRUE(wait(2));
  EXPECT_EQ(browser.answers[1].body, "Şimşek");
  browser.Ask(site + "/slow");
  ASSERT_TRUE(wait(3));
  EXPECT_EQ(browser.answers[2].status, 0);

  const int hanging = socket(AF_INET, SOCK_STREAM, 0);  // it never takes a connection
  listen(hanging, 5);
  sockaddr_in place{};
  socklen_t length = sizeof place;
  getsockname(hanging, reinterpret_cast<sockaddr*>(&place), &length);
  const auto openFiles = [] {
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
  };
  const auto before = openFiles();
  for (int i = 0; i < 300; ++i) browser.Ask("http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)));
  std::this_thread::sleep_for(100ms);
  EXPECT_LT(openFiles() - before, 120) << "the program needs files for other things too";
  EXPECT_TRUE(wait(303)) << "those who wait get their answer in time as well";
  close(hanging);
}

TEST(HttpClient, AsksThisMachineItselfWhateverProxyLeadsToTheWeb) {
  const auto says = [](const char* who) {
    return [who](const HttpServer::Request&) { return HttpAnswer{200, who}; };
  };
  const HttpServer site({}, says("site")), proxy({}, says("proxy"));
  setenv("http_proxy", fmt::format("127.0.0.1:{}", proxy.port()).c_str(), 1);
  setenv("no_proxy", "", 1);
  Program program({});
  for (const char* host : {"127.0.0.1", "LocalHost", "Ali:secret@127.0.0.1"})
    EXPECT_EQ(program.http->Get(fmt::format("http://{}:{}/", host, site.port())).Wait().body, "site") << host;
  EXPECT_EQ(program.http->Get("http://play.example.org/").Wait().body, "proxy");
}

TEST(HttpClient, TrustsOneMoreCertificateWhenItIsTold) {
  setenv("https_proxy", "192.0.2.1:9", 1);  // whatever leads to the web is not asked here either
  const TemporaryFolder folder;
  const Certificate own = Certificate::ForThisMachine();
  const HttpServer server(
      {.largestBody = 1 << 20, .certificate = own}, [](const HttpServer::Request& request) {
        return HttpAnswer{200, request.Header("X-Key") + request.query + std::to_string(request.body.size())};
      });
  Program program({});
  const auto ask = [&] {
    return program.http
        ->Post(fmt::format("https://localhost:{}/?after=7&x=%20", server.port()), std::string(1 << 20, 'x'),
               "X-Key: secret ")
        .Wait();
  };
  const HttpAnswer refused = ask();
  EXPECT_EQ(refused.status, 0);
  EXPECT_THAT(refused.error, testing::HasSubstr("certificate"));
  WriteFile(folder.path() / "own.pem", own.certificate);
  program.settings.Set("trustCertificate", (folder.path() / "own.pem").string());
  EXPECT_EQ(ask().body, "secretafter=7&x=%201048576");
}
