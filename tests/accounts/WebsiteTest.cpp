#include <gmock/gmock.h>
#include <sys/stat.h>

#include <fstream>
#include <future>

#include "base/Numbers.h"
#include "base/Text.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/CorvaneApiClient.h"
#include "home/Website.h"
#include "support/CaptainWorld.h"

using testing::HasSubstr;

namespace {

// A game and a website that talk over real HTTP.
struct WebsiteTest : testing::Test {
  TemporaryFolder folder;
  std::unique_ptr<Website> site = Open();
  Program game{ProgramSetup{}};
  const Program::Use use{game};
  CorvaneApiClient& api = game.scene.Add("Login").Add<CorvaneApiClient>();

  std::unique_ptr<Website> Open() {
    return std::make_unique<Website>(WebsiteSetup{.folder = folder.path() / "website", .port = 0});
  }
  void SetUp() override { api.baseUrl = site->Address(); }

  template <class Result>
  Result Wait(const std::optional<Result>& result) {
    for (int i = 0; i < 20000 && !result; ++i) {
      game.RunFrame();
      std::this_thread::sleep_for(1ms);
    }
    EXPECT_TRUE(result) << "no answer";
    return result.value_or(Result{});
  }
  // The new session, or what the player reads instead.
  CorvaneApiClient::AuthDone Into(std::optional<std::string>& result) {
    return [&result](bool ok, std::string message, std::optional<AuthResponse> reply) {
      result = ok ? reply->token : message;
    };
  }
  std::string Register(const std::string& email, const std::string& name, const std::string& password) {
    std::optional<std::string> result;
    api.Register(email, name, password, Into(result));
    return Wait(result);
  }
  std::string Login(const std::string& identity, const std::string& password) {
    std::optional<std::string> result;
    api.Login(identity, password, Into(result));
    return Wait(result);
  }
  std::string Check(const std::string& token) {
    std::optional<std::string> result;
    api.CheckSession(token, [&result](MeResult me, std::optional<UserDto> user) {
      result = me == MeResult::Ok            ? user->username + std::to_string(user->id)
               : me == MeResult::Unreachable ? "unreachable"
                                             : "invalid";
    });
    return Wait(result);
  }
};

}  // namespace

TEST_F(WebsiteTest, KeepsAccountsAndSessions) {
  const std::string first = Register("ali@deniz.tr", "Ali  Reis ", "yelken ve top");
  EXPECT_EQ(Check(first), "Ali Reis2") << "account 1 is the host's own";
  EXPECT_EQ(Check(Login("Ali  Reis", "yelken ve top")), "Ali Reis2") << "as he typed it then";
  EXPECT_THAT(Register("veli@deniz.tr", "ali reis", "yelken ve top"), HasSubstr("user name is taken"));
  EXPECT_THAT(Register("ALI@deniz.tr", "Veli", "yelken ve top"), HasSubstr("address has an account"));
  EXPECT_THAT(Register("veli@deniz.tr", "Veli", "kısa"), HasSubstr("at least 8"));
  EXPECT_THAT(Register("veli@deniz.tr", "a@deniz.tr", "yelken ve top"), HasSubstr("User name: 3-16"));
  EXPECT_THAT(Register("\u009b2J@deniz.tr", "Veli", "yelken ve top"), HasSubstr("no e-mail address"))
      << "it would clear the operator's terminal";

  const std::string second = Login("ALI@deniz.tr", "yelken ve top");
  EXPECT_THAT(Login("Ali Reis", "Yelken ve top"), HasSubstr("Kullanıcı adı veya şifre yanlış"));
  EXPECT_THAT(Login("Kemal", "yelken ve top"), HasSubstr("Kullanıcı adı veya şifre yanlış"));

  site.reset();
  EXPECT_EQ(Check(first), "unreachable");
  site = Open();
  api.baseUrl = site->Address();
  EXPECT_EQ(Check(first), "Ali Reis2");
  EXPECT_EQ(Check(second), "Ali Reis2");
  EXPECT_EQ(Check(std::string(64, 'a')), "invalid");
  site->accounts().SetBanned("Ali Reis", true);
  EXPECT_EQ(Check(second), "invalid");

  const std::string kept = *ReadFile(folder.path() / "website/accounts.json");
  for (const std::string& secret : {first, second, std::string("yelken")}) {
    EXPECT_EQ(kept.find(secret), kept.npos);
  }
}

TEST_F(WebsiteTest, KnowsTurkishNamesInSmallLetters) {
  Register("ilker@example.org", "İlker", "gemi-2026");
  Register("irmak@example.org", "Irmak", "gemi-2026");
  EXPECT_EQ(Check(Login("ilker", "gemi-2026")), "İlker2");
  EXPECT_EQ(Check(Login("ırmak", "gemi-2026")), "Irmak3");
  EXPECT_EQ(Check(Login("irmak", "gemi-2026")), "Irmak3");
  EXPECT_THAT(Register("eve@example.org", "ILKER", "gemi-2026"), HasSubstr("user name is taken"));
}

TEST_F(WebsiteTest, KnowsItsVisitorsBehindAWebServer) {
  Register("ali@deniz.tr", "Ali Reis", "yelken ve top");
  const auto statusFor = [this](const std::string& visitors, const std::string& password) {
    return game.http
        ->Post(site->Address() + "/api/login", ToJson(LoginRequest{"Ali Reis", password}),
               "X-Forwarded-For: " + visitors)
        .Wait()
        .status;
  };
  const struct {
    std::string guesser, same, other;  // the guesser's, with a number for each guess
  } cases[] = {
      {"10.0.0.{0}, 192.0.2.1:10{0}", "192.0.2.1", "192.0.2.2"},  // he names others in front of himself
      {"::ffff:192.0.2.3", "::ffff:192.0.2.3", "::ffff:192.0.2.4"},
      {"[2001:db8:1:2::{0}]:10{0}", "2001:db8:1:2:3:4:5:6", "2001:db8:1:3::1"},  // all of them are his
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.guesser);
    for (int i = 0; i < Accounts::kMostFailures; ++i)
      EXPECT_EQ(statusFor(fmt::format(fmt::runtime(each.guesser), i), "yelken"), 401);
    EXPECT_EQ(statusFor(each.same, "yelken"), 429);
    EXPECT_EQ(statusFor(each.other, "yelken ve top"), 200) << "he locks nobody else out";
  }
  EXPECT_EQ(game.http->Get(site->Address() + "/api/me").Wait().Header("Cache-Control"), "no-store")
      << "it would give all the answer of the first";
}

TEST_F(WebsiteTest, LetsNoPageOfAnotherSiteGuess) {
  site.reset();
  site = std::make_unique<Website>(
      WebsiteSetup{.folder = folder.path() / "website", .address = "0.0.0.0", .port = 0});
  api.baseUrl = site->Address();
  Register("ali@deniz.tr", "Ali Reis", "yelken ve top");
  const auto statusFor = [this](const std::string& browser, const std::string& password) {
    const std::string login = ToJson(LoginRequest{"Ali Reis", password});
    return game.http->Post(site->Address() + "/api/login", login, browser).Wait().status;
  };
  std::vector<std::string> others = {"Sec-Fetch-Site: cross-site"};
  // As browsers say it in a network without HTTPS. This machine may be in none.
  if (!site->Address().starts_with("http://127.")) others.emplace_back("Origin: http://eve.example.org");
  for (int i = 0; i < Accounts::kMostFailures; ++i)
    for (const std::string& browser : others) EXPECT_EQ(statusFor(browser, "yelken"), 403) << browser;
  for (const std::string& browser :
       {std::string("Sec-Fetch-Site: same-origin"), "Origin: " + site->Address()})
    EXPECT_EQ(statusFor(browser, "yelken ve top"), 200) << browser;
}

TEST_F(WebsiteTest, HoldsUpNobodyForOneVisitor) {
  Register("ali@deniz.tr", "Ali Reis", "yelken ve top");
  site.reset();
  site = std::make_unique<Website>(
      WebsiteSetup{.folder = folder.path() / "website", .port = 0, .mostSignInsOfAVisitor = 2});
  const auto login = [this](const std::string& visitor, const std::string& name) {
    return game.http->Post(site->Address() + "/api/login", ToJson(LoginRequest{name, "yelken ve top"}),
                           "X-Forwarded-For: " + visitor, 10min);  // a busy machine takes long for passwords
  };
  for (const char* crowd : {"192.0.2.1", "2001:db8:0:{0:x}::1"}) {  // from one network, or from many of his
    SCOPED_TRACE(crowd);
    std::vector<Later<HttpAnswer>> many;
    for (int i = 0; i < 12; ++i)
      many.push_back(login(fmt::format(fmt::runtime(crowd), i), "Eve" + std::to_string(i)));
    EXPECT_EQ(login("192.0.2.2", "Ali Reis").Wait().status, 200);
    EXPECT_GT(std::ranges::count_if(many, [](auto& each) { return each.Wait().status == 503; }), 0);
    EXPECT_EQ(login("192.0.2.1", "Ali Reis").Wait().status, 200) << "his turn comes again";
  }
}

TEST_F(WebsiteTest, AsksWhoHasWaitedTooLongToTryAgain) {
  Register("ali@deniz.tr", "Ali Reis", "yelken ve top");
  site.reset();
  site = std::make_unique<Website>(
      WebsiteSetup{.folder = folder.path() / "website", .port = 0, .longestWait = 0ms});
  api.baseUrl = site->Address();
  EXPECT_THAT(Login("Ali Reis", "yelken ve top"), HasSubstr("Too many sign-ins at once"));
}

TEST_F(WebsiteTest, LetsCaptainsInWhileNewcomersWaitForADiskThatHangs) {
  Register("ali@deniz.tr", "Ali", "yelken ve top");
  const Path pipe = folder.path() / "website" / "accounts.json.tmp";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);  // whoever writes it waits for its reader
  std::vector<std::optional<std::string>> newcomers(std::max(2u, std::thread::hardware_concurrency()));
  for (size_t i = 0; i < newcomers.size(); ++i) {
    const std::string name = "Yeni" + std::to_string(i);
    api.Register(name + "@deniz.tr", name, "yelken ve top", Into(newcomers[i]));
  }
  EXPECT_EQ(Check(Login("Ali", "yelken ve top")), "Ali2");
  const std::ifstream reader(pipe);
  std::filesystem::remove(pipe);  // the next one gets an ordinary file
  for (const auto& each : newcomers) Wait(each);
}

TEST(Accounts, LetNobodyGuessForLong) {
  const TemporaryFolder folder;
  UtcTime now = FromUnixSeconds(1'800'000'000);
  Accounts accounts(folder.path(), [&now] { return now; });
  accounts.Register({"ali@deniz.tr", "Ali Reis", "yelken ve top"}, "10.0.0.1");
  const auto tries = [&](const char* name, const char* visitor = "10.0.0.1") {
    int count = 0;
    try {
      while (count < 20 && !accounts.Login({name, "yelken"}, visitor)) ++count;
    } catch (const AccountError&) {
    }
    return count;
  };
  EXPECT_EQ(tries("Ali Reis"), Accounts::kMostFailures);
  EXPECT_EQ(tries("ALI reiſ"), 0) << "the same name in other letters";
  EXPECT_EQ(tries("Ali  Reis "), 0) << "or with more blanks";
  EXPECT_EQ(tries("ali@deniz.tr"), Accounts::kMostFailures) << "it tells nobody whose address this is";
  EXPECT_EQ(tries("İlker"), Accounts::kMostFailures) << "nor who has an account";
  EXPECT_EQ(tries("ilker"), 0);
  const LoginRequest right{"Ali Reis", "yelken ve top"};
  EXPECT_THROW(accounts.Login(right, "10.0.0.1"), AccountError);
  EXPECT_TRUE(accounts.Login(right, "10.0.0.2")) << "who guesses locks nobody else out";
  for (const char* network : {"2001:db8::", "2001:db8:0:1::"})
    EXPECT_EQ(tries("Ali Reis", network), Accounts::kMostFailures);
  EXPECT_EQ(tries("Ali Reis", "2001:db8:0:2::"), 0) << "all three may be one home's";
  EXPECT_TRUE(accounts.Login(right, "2001:db8:0:10::"));
  now += Accounts::kWaitAfterFailures;
  EXPECT_TRUE(accounts.Login(right, "10.0.0.1"));

  accounts.Register({"veli@deniz.tr", "Alı Reis", "kürek ve top"}, "10.0.0.3");
  EXPECT_FALSE(accounts.Login({"Ali Reis", "yelken"}, "10.0.0.3"));
  EXPECT_TRUE(accounts.Login({"Alı Reis", "kürek ve top"}, "10.0.0.3"));
  EXPECT_EQ(tries("Ali Reis", "10.0.0.3"), Accounts::kMostFailures - 1)
      << "his neighbour's name clears nothing";
}

TEST(Accounts, LetNobodyTryOnePasswordOnEverybody) {
  const TemporaryFolder folder;
  UtcTime now = FromUnixSeconds(1'800'000'000);
  Accounts accounts(folder.path(), [&now] { return now; });
  accounts.mostFailuresOfAVisitor = 3;
  accounts.Register({"ali@deniz.tr", "Ali Reis", "yelken ve top"}, "");
  const LoginRequest right{"Ali Reis", "yelken ve top"};
  EXPECT_TRUE(accounts.Login(right, "10.0.0.1"));
  for (const char* name : {"Ece", "Mert", "Veli"})
    EXPECT_FALSE(accounts.Login({name, "12345678"}, "10.0.0.1"));
  EXPECT_THROW(accounts.Login(right, "10.0.0.1"), AccountError);
  EXPECT_TRUE(accounts.Login(right, "10.0.0.2"));
  for (int i = 0; i < 5; ++i) {
    now += Accounts::kWaitAfterFailures / 2;
    EXPECT_FALSE(accounts.Login({"Ece", "12345678"}, "10.0.0.2")) << "a school that mistypes now and then";
  }
  EXPECT_TRUE(accounts.Login(right, "10.0.0.1"));
  for (int i = 0; i < 3; ++i) accounts.Login({"Ece", "12345678"}, "10.0.0.1");
  now -= 1h;
  EXPECT_TRUE(accounts.Login(right, "10.0.0.1")) << "the machine's clock was ahead";
}

TEST(Accounts, AreNotMadeByTheThousand) {
  const TemporaryFolder folder;
  UtcTime now = FromUnixSeconds(1'800'000'000);
  Accounts accounts(folder.path(), [&now] { return now; });
  accounts.mostNewInAnHour = 2;
  int number = 0;
  const auto make = [&](const char* visitor) {
    const std::string name = "Eve" + std::to_string(++number);
    accounts.Register({name + "@deniz.tr", name, "yelken ve top"}, visitor);
  };
  EXPECT_THROW(accounts.Register({std::string(300, 'x') + "@deniz.tr", "Eve", "yelken ve top"}, ""),
               AccountError);
  for (int i = 0; i < 2; ++i) make("10.0.0.1");
  EXPECT_THROW(make("10.0.0.1"), AccountError);
  EXPECT_NO_THROW(make("10.0.0.2"));
  now += 1h;
  EXPECT_NO_THROW(make("10.0.0.1"));

  accounts.mostNewInAnHour = 1;
  const auto makeFromAllNetworksOf = [&](const char* home) {
    int made = 0;
    try {
      for (; made < 16; ++made) make(fmt::format("2001:db8:0:{}{:x}0::", home, made).c_str());
    } catch (const AccountError&) {
    }
    return made;
  };
  EXPECT_EQ(makeFromAllNetworksOf("a"), 4);
  EXPECT_EQ(makeFromAllNetworksOf("b"), 4) << "it keeps no neighbour out";
}

TEST(Accounts, GiveNobodyTheCaptainOfALostOne) {
  const TemporaryFolder data;
  std::filesystem::create_directory(data.path() / "players");
  for (const char* name : {"player_17.dat", "player_18.dat.bak", "player_990000007.dat"})
    WriteFile(data.path() / "players" / name, "");
  const auto registerOne = [&data](const std::string& name) {
    return Accounts(data.path() / "website/")
        .Register({name + "@deniz.tr", name, "yelken ve top"}, "10.0.0.1")
        .user.id;
  };
  EXPECT_EQ(registerOne("Ali"), 19);
  EXPECT_EQ(registerOne("Veli"), 20);
  Accounts accounts(data.path() / "website");
  // The server has delivered what a lost account had paid for.
  WriteFile(data.path() / "players" / "player_21.dat", "");
  EXPECT_EQ(accounts.Register({"ece@deniz.tr", "Ece", "yelken ve top"}, "10.0.0.1").user.id, 22);
}

TEST(Accounts, OutliveABackupOfBefore) {
  const TemporaryFolder folder;
  const Path data = folder.path() / "data", backup = folder.path() / "backup.tar";
  const auto run = [](const std::string& command) { EXPECT_EQ(std::system(command.c_str()), 0) << command; };
  const auto restore = [&] { run("tools/restore " + backup.string() + " " + data.string() + " >/dev/null"); };
  const auto registerOne = [&data](const std::string& name) {
    Accounts(data / "website").Register({name + "@deniz.tr", name, "yelken ve top"}, "10.0.0.1");
  };
  const auto knows = [&data](const std::string& name) {
    return Accounts(data / "website").Login({name, "yelken ve top"}, "").has_value();
  };
  std::filesystem::create_directories(data / "audit");
  registerOne("Ali");
  run("tar -cf " + backup.string() + " -C " + data.string() + " .");
  registerOne("Veli");
  restore();
  EXPECT_TRUE(knows("Ali"));
  EXPECT_TRUE(knows("Veli")) << "the next newcomer would get his number, and what he has paid for";

  // Ali wanted to be forgotten.
  const Path file = data / "website" / "accounts.json";
  auto accounts = FromJson<std::vector<StoredAccount>>(ReadFile(file).value());
  accounts[0] = {.user = {.id = accounts[0].user.id}};
  WriteFile(file, ToJson(accounts));
  restore();
  EXPECT_TRUE(knows("Veli"));

  // A new machine, to which somebody came before the back-up did.
  std::filesystem::remove_all(data);
  std::filesystem::create_directories(data);
  registerOne("Kemal");
  restore();
  EXPECT_TRUE(knows("Ali"));
}

TEST(Accounts, AreHelpedByTheirOperator) {
  const TemporaryFolder folder;
  const Path data = folder.path(), captain = data / "players" / "player_3.dat",
             systemctl = data / "systemctl";
  // It does not know one of the services, and the operator's terminal is closed meanwhile.
  WriteFile(systemctl,
            "#!/bin/sh\nif [ $1 = stop ]; then touch $0.stopped; kill -HUP $PPID; exit 5; fi\nrm $0.stopped");
  std::filesystem::permissions(systemctl, std::filesystem::perms::owner_all);
  const auto helps = [&data](const std::string& what, const std::string& answers) {
    const std::string here = data.string();
    const std::string command = "printf '" + answers + "' | PATH=" + here + ":$PATH tools/account " + what +
                                ' ' + here + " corvane corvane-website >/dev/null 2>&1";
    const bool done = std::system(command.c_str()) == 0;
    EXPECT_FALSE(std::filesystem::exists(data / "systemctl.stopped")) << "nobody can sign in";
    return done;
  };
  std::optional<Accounts::Session> thief;
  {
    Accounts accounts(data / "website");
    accounts.Register({"ali@deniz.tr", "Ali", "yelken ve top"}, "");
    accounts.Register({"ali2@deniz.tr", "Ali Reis", "top ve yelken"}, "");
    thief = accounts.Login({"Ali", "yelken ve top"}, "");
    EXPECT_FALSE(helps("password", "2\\nAli Reis\\nyes\\n")) << "the website would write over it";
  }
  for (const char* wrong :
       {"", "4\\nAli Reis\\nyes\\n", "2\\nAli Reis\\nno\\n", "2\\nVeli\\nyes\\n", "2\\n\\nyes\\n"})
    EXPECT_FALSE(helps("password", wrong)) << wrong;
  EXPECT_TRUE(Accounts(data / "website").Login({"Ali", "yelken ve top"}, ""));
  for (const std::string typed : {R"(TERM=xterm; printf '2\n\033[200~ali reis\norder\033[201~\nyes\n')",
                                  R"(TERM=dumb; printf '2\nali reis\nyes\norder\n')"}) {
    const std::string command = "export SHELL=/bin/bash " + typed +
                                " | script -qec 'tools/account password " + data.string() +
                                "; ! read -t 0.2 order' /dev/null >/dev/null";
    EXPECT_EQ(std::system(command.c_str()), 0) << "a line of a player's letter is root's next command";
  }
  {
    Accounts accounts(data / "website");
    EXPECT_TRUE(accounts.Login({"Ali", "top ve yelken"}, ""));
    EXPECT_FALSE(accounts.Login({"Ali", "yelken ve top"}, ""));
    EXPECT_FALSE(accounts.FindSession(thief->token));
  }

  std::filesystem::create_directory(data / "players");
  WriteFile(captain, "");
  EXPECT_TRUE(helps("forget", "3\\nyes\\n"));
  EXPECT_FALSE(std::filesystem::exists(captain));
  {
    Accounts accounts(data / "website");
    EXPECT_FALSE(accounts.Login({"Ali Reis", "top ve yelken"}, ""));
    EXPECT_TRUE(accounts.Login({"Ali", "top ve yelken"}, ""));
    EXPECT_EQ(accounts.Register({"veli@deniz.tr", "Veli", "yelken ve top"}, "").user.id, 4)
        << "no newcomer gets his number";
  }
  EXPECT_FALSE(helps("password", "2\\n\\nyes\\n")) << "who is forgotten has an empty name, and no password";
}

TEST(Accounts, KnowOlderNamesWithTwoBlanks) {
  const TemporaryFolder folder;
  const Path file = folder.path() / "accounts.json";
  Accounts(folder.path()).Register({"irmak@deniz.tr", "Irmak Reis", "yelken ve top"}, "");
  WriteFile(file, ReplaceAll(*ReadFile(file), "Irmak Reis", "Irmak  Reis"));
  Accounts accounts(folder.path());
  for (const char* typed : {"Irmak  Reis", "ırmak  reis", "Irmak Reis"})
    EXPECT_TRUE(accounts.Login({typed, "yelken ve top"}, "")) << typed;
  EXPECT_THROW(accounts.Register({"ali@deniz.tr", "Irmak Reis", "yelken ve top"}, ""), AccountError);
}

TEST(Accounts, LetCaptainsInWhileTheDiskTakesNothing) {
  const TemporaryFolder folder;
  Accounts accounts(folder.path());
  accounts.Register({"ali@deniz.tr", "Ali", "yelken ve top"}, "10.0.0.1");
  std::filesystem::create_directory(folder.path() / "accounts.json.tmp");
  const auto session = accounts.Login({"Ali", "yelken ve top"}, "");
  EXPECT_TRUE(session && accounts.FindSession(session->token));
  EXPECT_ANY_THROW(accounts.Register({"veli@deniz.tr", "Veli", "yelken ve top"}, "10.0.0.1"));
  EXPECT_FALSE(accounts.Login({"Veli", "yelken ve top"}, ""));
}

TEST(Accounts, LetCaptainsInWhileTheDiskHangs) {
  const TemporaryFolder folder;
  std::ifstream reader;  // outlives the writer, whom a pipe without one would end
  Accounts accounts(folder.path());
  accounts.Register({"ali@deniz.tr", "Ali", "yelken ve top"}, "");
  const Path pipe = folder.path() / "accounts.json.tmp";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);  // whoever writes it waits for its reader
  auto login = std::async(std::launch::async, [&] { return accounts.Login({"Ali", "yelken ve top"}, ""); });
  EXPECT_EQ(login.wait_for(60s), std::future_status::ready);
  reader.open(pipe);
  std::filesystem::remove(pipe);  // the next one gets an ordinary file
  EXPECT_TRUE(login.get());
}

TEST(Accounts, KnowNobodyWhomTheDiskMayStillRefuse) {
  const TemporaryFolder folder;
  // More than a pipe holds: whoever writes it waits for its reader, and is refused in the end.
  WriteFile(folder.path() / "accounts.json",
            ToJson(std::vector{StoredAccount{.user = {2, std::string(100'000, 'v'), "Veli"}}}));
  const Path pipe = folder.path() / "accounts.json.tmp";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  Accounts accounts(folder.path());
  const auto registering = std::async(std::launch::async, [&] {
    EXPECT_ANY_THROW(accounts.Register({"ali@deniz.tr", "Ali", "yelken ve top"}, ""));
  });
  std::ifstream reader(pipe);
  std::filesystem::remove(pipe);  // the next one gets an ordinary file
  EXPECT_FALSE(accounts.Login({"Ali", "yelken ve top"}, ""));
  std::stringstream() << reader.rdbuf();
}

TEST(Accounts, EndSessions) {
  const TemporaryFolder folder;
  UtcTime now = FromUnixSeconds(1'800'000'000);
  const auto open = [&] { return std::make_unique<Accounts>(folder.path(), [&now] { return now; }); };
  auto accounts = open();
  const std::string first = accounts->Register({"ali@deniz.tr", "Ali Reis", "yelken ve top"}, "").token;
  now += Accounts::kSessionLasts - 1s;
  const std::string second = accounts->Login({"Ali Reis", "yelken ve top"}, "")->token;
  const std::string third = accounts->Login({"Ali Reis", "yelken ve top"}, "")->token;
  EXPECT_TRUE(accounts->FindSession(first));
  now += 1s;
  EXPECT_FALSE(accounts->FindSession(first));
  accounts->EndSession(second);
  accounts.reset();
  accounts = open();
  EXPECT_FALSE(accounts->FindSession(second));
  EXPECT_TRUE(accounts->FindSession(third));
}

// He plays on a telephone that remembers him, and on a computer where he types his password.
TEST(Accounts, KeepTheSessionThatIsUsed) {
  const TemporaryFolder folder;
  Accounts accounts(folder.path());
  const std::string telephone = accounts.Register({"ali@deniz.tr", "Ali", "yelken ve top"}, "").token;
  for (int day = 0; day < 12; ++day) {
    EXPECT_TRUE(accounts.Login({"Ali", "yelken ve top"}, ""));
    EXPECT_TRUE(accounts.FindSession(telephone)) << day;
  }
}

TEST_F(WebsiteTest, VouchesForACaptainOnTheServer) {
  const std::string session = Register("ali@deniz.tr", "Ali Reis", "yelken ve top");
  CaptainWorld world;
  world.frameStep = 0.001;  // the website answers in real time
  Program& server = world.server();
  server.settings.Set("website", site->Address());
  server.http = MakeHttpClient(server.settings,
                               [&server](std::function<void()> call) { server.Post(std::move(call)); });
  const auto enter = [&](const std::string& token) {
    Program& client = world.AddProgram("captain" + token.substr(0, 8));
    In(client, [&] {
      *ClientLoginData::Instance = {"Ali Reis", 2, token};
      Network::Current().StartClient(world.network.Connect());
    });
    return world.RunUntil([&] {
      std::this_thread::sleep_for(1ms);
      return world.ShipOf(2) || !In(client, [] { return Network::Current().IsClient(); });
    }) && world.ShipOf(2);
  };
  EXPECT_FALSE(enter(std::string(64, 'a')));
  EXPECT_TRUE(enter(session));
}

TEST_F(WebsiteTest, SharesNeitherPortNorAccounts) {
  const int port = *ParseInt(site->Address().substr(site->Address().rfind(':') + 1));
  EXPECT_THROW(Website({.folder = folder.path() / "other", .port = port}), std::runtime_error);
  EXPECT_THROW(Open(), std::runtime_error);
}

TEST_F(WebsiteTest, IsAskedWhereItListens) {
  for (const std::string home : {"127.0.0.1", "192.0.2.7"}) {
    game.settings.Set("home", home);
    EXPECT_EQ(WebsiteAddress(), "http://" + home + ":8090");
  }
  game.settings.Set("home", "0.0.0.0");
  EXPECT_EQ(WebsiteAddress(), "http://127.0.0.1:8090");
}

TEST_F(WebsiteTest, MakesTroubleOnDemand) {
  const std::string token = Register("ali@deniz.tr", "Ali", "yelken ve top");
  site->SetTrouble({.status = 503});
  EXPECT_EQ(Check(token), "unreachable");
  site->SetTrouble({.status = 200});
  EXPECT_EQ(Login("Ali", "yelken ve top"), "Oturum anahtarı alınamadı");
  site->SetTrouble({.delay = 300ms});
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(Check(token), "Ali2");
  EXPECT_GE(std::chrono::steady_clock::now() - start, 300ms);
}
