#include <gtest/gtest.h>

#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "net/NetworkIdentity.h"
#include "support/World.h"

namespace {

class OpenManager : public NetworkManager {
 public:
  void OnServerConnect(Connection& connection) override { connection.OpenLoginGate(); }
};

void PrepareCaptains(Program& program) {
  program.scene.RegisterTemplate("Captain", [](Object& ship) {
    ship.Add<NetworkIdentity>();
    ship.Add<PlayerShipProfileOnline>();
    ship.Add<PlayerStatsOnline>();
    ship.Add<PlayerWalletOnline>();
    ship.Add<PlayerSpyOnline>();
  });
  program.scene.RegisterScene("Sea", [](Scene&) {});
  Object& manager = program.scene.Add("Network");
  program.scene.KeepAcrossScenes(manager);
  auto& network = manager.Add<OpenManager>();
  network.onlineScene = "Sea";
  network.playerTemplate = "Captain";
}

// Ali, account 5, looks for Veli, account 6.
struct Spying : testing::Test {
  World world{PrepareCaptains};
  Program* client = nullptr;
  PlayerShipProfileOnline *ali = nullptr, *veli = nullptr;
  std::string heard;
  std::optional<CaptainProfileData> profile;

  void SetUp() override {
    client = &world.AddClient("ali");
    ali = Sail("Ali", 5, {});
    world.AddClient("veli");
    veli = Sail("Veli", 6, {ali});
    In(*client, [this] {
      auto& spy = OwnSpy();
      spy.spyAnswered.SubscribeForever([this](const std::string& text) { heard = text; });
      spy.profileReceived.SubscribeForever(
          [this](bool ok, const std::string& error, const CaptainProfileData& data) {
            heard = error;
            profile = ok ? std::optional(data) : std::nullopt;
          });
    });
  }
  PlayerShipProfileOnline* Sail(const std::string& name, int32_t account,
                                std::vector<PlayerShipProfileOnline*> others) {
    PlayerShipProfileOnline* fresh = nullptr;
    EXPECT_TRUE(world.RunUntil([&] {
      for (auto* each : world.server().scene.All<PlayerShipProfileOnline>()) {
        if (std::find(others.begin(), others.end(), each) == others.end()) fresh = each;
      }
      return fresh != nullptr;
    }));
    In(world.server(), [&] {
      fresh->playerName = name;
      fresh->accountId = account;
    });
    world.Run(1s);
    return fresh;
  }
  static PlayerSpyOnline& OwnSpy() {
    return *Network::Current().localPlayer()->object().Get<PlayerSpyOnline>();
  }
  Synced<int64_t>& Pearls() { return ali->object().Get<PlayerWalletOnline>()->pearl; }

  template <auto Command>
  std::string Ask(const std::string& text) {
    heard = "silence";
    In(*client, [&] { OwnSpy().ToServer<Command>(text); });
    world.Run(100ms);
    return heard;
  }
  std::string Spy(const std::string& text) { return Ask<&PlayerSpyOnline::CmdSpyTarget>(text); }
  std::string Look(const std::string& text) { return Ask<&PlayerSpyOnline::CmdRequestCaptainProfile>(text); }
};

}  // namespace

TEST_F(Spying, CostsPearlsOnlyWhenSomebodyIsFound) {
  In(world.server(), [this] { Pearls() = 500; });
  EXPECT_EQ(Spy("5"), "Kendini casuslayamazsın.");
  EXPECT_EQ(Spy("Veli"), "Çok hızlı. Biraz bekle.");
  EXPECT_EQ(Spy(" "), "ID veya nick yaz.");
  world.Run(1s);
  EXPECT_EQ(Spy("Kemal"), "Oyuncu bulunamadı.");
  EXPECT_EQ(Pearls(), 500);
  world.Run(1s);
  EXPECT_EQ(Spy(" vELI "), "Veli konumu: 1/1 ?? ??");
  EXPECT_EQ(Pearls(), 0);
  world.Run(1s);
  EXPECT_EQ(Spy("6"), "Yetersiz inci. Casus bedeli: 500 İnci.");
}

TEST_F(Spying, ShowsProfilesOfSunkShipsToo) {
  In(world.server(), [this] {
    Pearls() = 500;
    veli->object().Get<PlayerStatsOnline>()->isDead = true;
    veli->object().Get<PlayerStatsOnline>()->maxHp = 12'000;
  });
  EXPECT_EQ(Spy("Veli"), "Oyuncu bulunamadı.");
  EXPECT_EQ(Look("6"), "");
  ASSERT_TRUE(profile);
  EXPECT_EQ(profile->name, "Veli");
  EXPECT_EQ(profile->maxHp, 12'000);
  EXPECT_EQ(Look("Ali"), "silence") << "one request a second";
  world.Run(1s);
  In(world.server(), [this] { ali->playerName = std::string("6"); });
  EXPECT_EQ(Look("6"), "");
  EXPECT_EQ(profile->name, "Veli") << "nobody hides another by taking his number as a name";
  world.Run(1s);
  EXPECT_EQ(Look(""), "");
  EXPECT_EQ(profile->accountId, 5) << "the own ship";
  world.Run(1s);
  EXPECT_EQ(Look("0"), "Oyuncu bulunamadı.");
}

TEST(SpyCoordinates, CountFromTheUpperLeftCorner) {
  const Rect bounds = Rect::FromSize({100, 200}, {132, 132});
  const auto at = [&bounds](Vec2 point) {
    return PlayerSpyOnline::GetCoordinateFromBounds(point, bounds, 1, 60, "AA", "CI");
  };
  EXPECT_EQ(at({100, 332}), "1 AA");
  EXPECT_EQ(at({232, 200}), "60 CI");
  EXPECT_EQ(at({-5000, 5000}), "1 AA");
  EXPECT_EQ(at({166, 266}), "31 BE");
}
