#include <gmock/gmock.h>

#include "common/maps/OwnShip.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/PlayerShip.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/view/SceneLoader.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/server/VersionAuthenticator.h"
#include "game/server/VersionGate.h"
#include "support/CaptainWorld.h"
#include "support/ServerProgram.h"

namespace {

size_t Connections(World& world) {
  return In(world.server(), [] { return Network::Current().connections().size(); });
}

class Trophies : public PlayerModule {
  void Load(int32_t) override { throw std::runtime_error("no trophy is named sink_krakenn"); }
  void Save(int32_t) override {}
};

class Stranger : public VersionAuthenticator {
  void OnClientAuthenticate() override {
    Network::Current().SendToServer(VersionHelloMessage{"serverKey = $(sh)", "x"});
  }
};

}  // namespace

TEST(Login, BindsTheShipToTheVerifiedAccount) {
  CaptainWorld world;
  Program& client = world.Arrive(42, "Gül");
  EXPECT_EQ(world.ShipOf(42)->playerName.Get(), "Gül");
  EXPECT_EQ(In(world.server(), [] { return CorvaneNetworkManager::OnlineAccountCount(); }), 1);
  world.Run(100ms);
  EXPECT_EQ(
      In(client,
         [] {
           return Network::Current().localPlayer()->object().Get<PlayerIdentityOnline>()->playerId.Get();
         }),
      42);
  EXPECT_EQ(world.website.requests.size(), 1u);
}

TEST(Login, TakesTheNameFromTheWebsite) {
  CaptainWorld world;
  world.website.answer = [](const HttpRequest&) {
    return HttpAnswer{200, R"({"user":{"id":5,"username":"Eve"}})"};
  };
  world.Arrive(5, "Admin");
  EXPECT_EQ(world.ShipOf(5)->playerName.Get(), "Eve");
}

TEST(Login, BringsBackTheChosenNameAndTitle) {
  CaptainWorld world;
  Program& ali = world.Arrive(5, "Ali");
  const auto nameInFights = [&] { return world.ShipOf(5)->object().Get<PlayerStatsOnline>()->FighterName(); };
  In(ali, [] {
    auto* profile = Network::Current().localPlayer()->object().Get<PlayerShipProfileOnline>();
    profile->ToServer<&PlayerShipProfileOnline::CmdChangePlayerName>("Veli");
  });
  world.Run(1s);
  EXPECT_EQ(nameInFights(), "Veli");
  In(world.server(), [] { PlayerSaveUtility::SaveString(5, "PlayerTitle", "kraken_founder"); });
  world.server().settings.Set("krakenFounders", "5");
  world.Drop(ali);
  world.Run(700s);

  world.Arrive(5, "Ali");
  EXPECT_EQ(nameInFights(), "Veli");
  world.Run(10s);
  EXPECT_EQ(world.ShipOf(5)->object().Get<PlayerShipProfileOnline>()->titleId.Get(), "kraken_founder");
}

TEST(Titles, AreWornOnlyByWhoHasEarnedThem) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  const auto choose = [&](const char* title) {
    In(ali, [&] {
      OfOwnShip<PlayerShipProfileOnline>()->ToServer<&PlayerShipProfileOnline::CmdSelectTitle>(title);
    });
    world.Run(1100ms);
    return world.ShipOf(5)->object().Get<PlayerShipProfileOnline>()->titleId.Get();
  };
  In(world.server(), [&] { world.ShipOf(5)->object().Get<PlayerLevelOnline>()->currentLevel = 8; });
  EXPECT_EQ(choose("captain_8"), "captain_8");
  EXPECT_EQ(choose("captain_12"), "captain_8") << "he keeps the one he has";
}

TEST(Login, ThrowsOutWhoIsNotVerified) {
  const struct {
    int32_t account;
    const char* token;
    const char* reason;
  } cases[] = {
      {5, "", "token eksik"},
      {5, "short", "token biçimi geçersiz"},
      {5, "ffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffff", "HTTP 401"},
      {666, nullptr, "kısıtlı"},
  };
  for (const auto& [account, token, reason] : cases) {
    CaptainWorld world;
    const LogRecorder log;
    Program& client = world.AddProgram("client");
    In(client, [&] {
      *ClientLoginData::Instance = {"Ali", account, token ? token : TokenOf(account)};
      Network::Current().StartClient(world.network.Connect());
    });
    world.Run(3s);
    EXPECT_EQ(Connections(world), 0u) << reason;
    EXPECT_TRUE(log.Has(reason)) << reason;
    EXPECT_THAT(world.ScreenOf(client), testing::HasSubstr("onaylamadı")) << "the captain is told";
    EXPECT_TRUE(In(world.server(), [&] { return world.server().scene.All<PlayerIdentityOnline>().empty(); }))
        << "no ghost ship stays";
    EXPECT_FALSE(token && *token && log.Has(token)) << "a session is never logged";
  }
}

TEST(Login, IsCoveredUntilTheShipLiesOnItsMap) {
  CaptainWorld world;
  world.website.delay = 4;
  Program& ali = world.SignIn(5);
  In(ali, [] { SceneLoader::Instance()->LoadGameScene(); });
  world.Run(3.5s);
  EXPECT_TRUE(In(ali, [] { return Network::Current().localPlayer(); }));
  EXPECT_TRUE(ali.scene.First<LoadingScreenUI>());
  world.Run(2.5s);
  EXPECT_FALSE(ali.scene.First<LoadingScreenUI>());
}

TEST(Login, GivesUpOnASilentWebsite) {
  CaptainWorld world;
  world.website.delay = 100;
  const LogRecorder log;
  world.SignIn(5);
  world.Run(20s);
  EXPECT_TRUE(log.Has("HTTP 0"));
  EXPECT_TRUE(log.Has("too late")) << "the operator reads why";
  EXPECT_EQ(Connections(world), 0u);
}

TEST(Login, RefusesAnAccountWhoseFileIsDamaged) {
  CaptainWorld world;
  const Path file = In(world.server(), [] { return PlayerSaveUtility::FilePath(7); });
  std::filesystem::create_directories(file.parent_path());
  WriteFile(file, "__VykSaveFormat\t2\nGold\t500\n");
  const LogRecorder log;
  world.SignIn(7);
  world.Run(3s);
  EXPECT_TRUE(log.Has("kayıt dosyası okunamıyor"));
  EXPECT_EQ(ReadFile(file), "__VykSaveFormat\t2\nGold\t500\n") << "what may still be repaired is left alone";
}

TEST(Login, RefusesAnAccountOfWhichAPartFailsToLoad) {
  CaptainWorld world;
  const auto addTrophies = [](Program& program) {
    program.scene.RegisterTemplate("Captain", [&program](Object& ship) {
      program.scene.BuildFrom(kPlayerShipTemplate, ship);
      ship.Add<Trophies>();
      ship.Add<Purse>();
    });
  };
  In(world.server(), [&] { addTrophies(world.server()); });
  Program& ali = world.SignIn(7);
  In(ali, [&] { addTrophies(ali); });
  const LogRecorder log;
  world.Run(3s);
  EXPECT_TRUE(log.Has("[Trophies]"));
  EXPECT_EQ(Connections(world), 0u);
  EXPECT_FALSE(In(world.server(), [] { return PlayerSaveUtility::HasSailedBefore(7); }))
      << "his first voyage is still to come";
}

TEST(Versions, CompareWithAbsentPartsLowest) {
  const auto version = [](const char* text) { return *VersionGate::TryParse(text); };
  EXPECT_LT(version("1.2"), version("1.2.0"));
  EXPECT_LT(version("1.2.9"), version("1.10"));
  EXPECT_EQ(version("7"), version("7.0"));
  for (const char* bad : {"", " ", "abc", "1.", "1.2.3.4.5", "-1.0", "99999999999999999999",
                          "1.0000000000000000000000000000000"}) {
    EXPECT_FALSE(VersionGate::TryParse(bad)) << bad;
  }
}

TEST(Versions, MayBeLowerWhenTheOperatorsFileSaysSo) {
  const TemporaryFolder folder;
  const Path file = folder.path() / "minimum";
  ServerProgram server({}, {"-minClientVersionFile", file.string()});
  const std::string own(VersionGate::OwnVersion);
  const LogRecorder log;
  VersionAuthenticator::Open(Scene::Current().Build("Server", [](Object&) {}).Add<Component>());
  server.Run(10);
  EXPECT_EQ(VersionAuthenticator::ServerMinVersion(), own);
  EXPECT_EQ(log.Count("minimum yok"), 1);
  WriteFile(file, "0.1\n");
  server.Run(3.1);
  EXPECT_EQ(VersionAuthenticator::ServerMinVersion(), "0.1");
  WriteFile(file, "x.y");
  std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) + 1s);
  server.Run(3.1);
  EXPECT_EQ(VersionAuthenticator::ServerMinVersion(), own);
  EXPECT_TRUE(log.Has("geçersiz ('x.y')"));
}

TEST(Versions, RefuseAnotherProgram) {
  CaptainWorld world;
  Program& client = world.AddProgram("other");
  In(client, [&] {
    client.scene.RegisterTemplate("OnlyHere", [](Object& object) {
      object.Add<NetworkIdentity>();
      object.Add<Purse>();
    });
    Network::Current().StartClient(world.network.Connect());
  });
  const LogRecorder log;
  world.Run(3s);
  EXPECT_TRUE(log.Has("ağ protokolü uyuşmuyor"));
  EXPECT_TRUE(In(client, [] { return VersionGate::UpdateRequired(); }));
  EXPECT_EQ(Connections(world), 0u);
}

TEST(Versions, PutNoWordsOfStrangersIntoTheLog) {
  CaptainWorld world;
  const LogRecorder log;
  In(world.AddProgram("stranger"), [&] {
    auto& manager = *Scene::Current().First<CorvaneNetworkManager>();
    manager.authenticator = manager.object().Add<Stranger>();
    Network::Current().StartClient(world.network.Connect());
  });
  world.Run(1s);
  EXPECT_TRUE(log.Has("istemci=serverKey"));
  EXPECT_FALSE(log.Has("serverKey = ")) << "operators find the server's key by it";
}
