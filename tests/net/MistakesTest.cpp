// A feature's mistake stays its own.
#include "Boat.h"
#include "TwoCaptains.h"
#include "engine/Clock.h"
#include "engine/Scene.h"

namespace {

struct Rumour {
  std::string text;
};

void Fail() {
  throw std::runtime_error("no such slot");
}

class Raft : public NetworkComponent {
 public:
  Synced<std::string> log{this};
  Synced<int32_t> number{this, &Raft::OnNumber};
  int served = 0;

  void CmdBuy() { Fail(); }
  void CmdStop() { Network::Current().Stop(); }
  void CmdSet(int32_t value) { number = value; }
  void CmdSlow(int32_t turn) {
    EXPECT_EQ(turn, served++);
    Clock::Current().Advance(0.001);  // takes a millisecond
  }
  void CmdAsk() { ++served; }
  void CmdWait(int32_t turn) { EXPECT_EQ(turn, served++); }
  void CmdPunish() { ++served; }
  void TargetOpen() { Fail(); }

  void OnServerStart() override { Fail(); }
  void OnClientStart() override { Fail(); }
  void OnOwnerStart() override { Fail(); }

 private:
  void OnNumber(int32_t, int32_t) { Fail(); }
};

}  // namespace

template <>
inline constexpr CommandRule kCommandRule<&Raft::CmdSlow> = {.perSecond = 1000};
template <>
inline constexpr CommandRule kCommandRule<&Raft::CmdAsk> = {.perSecond = 1};
template <>
inline constexpr CommandRule kCommandRule<&Raft::CmdWait> = {.perSecond = 2, .tooOften = CommandRule::Waits};
template <>
inline constexpr CommandRule kCommandRule<&Raft::CmdPunish> = {
    .right = CommandRule::Moderators, .perSecond = 1, .tooOften = CommandRule::Waits};

namespace {

class Tower : public NetworkComponent {
 public:
  Synced<int32_t> hp{this};
};

class Manager : public BoatManager {
 public:
  void OnServerDisconnect(Connection&) override { Fail(); }
};

void PrepareRafts(Program& program) {
  PrepareBoats(program);
  program.scene.RegisterTemplate("Boat", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<Raft>();
  });
  program.scene.RegisterTemplate("Tower", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<Tower>();
  });
  program.scene.RegisterScene("Sea", [](Scene& sea) {
    sea.Instantiate("Tower", {1, 0});
    sea.Instantiate("Tower", {2, 0});
  });
}

struct Rafts : TwoCaptains {
  LogRecorder log;
  Rafts() : TwoCaptains(PrepareRafts) {}
  template <auto Command, class... Arguments>
  void Order(Program& client, Arguments... arguments) {
    In(client, [&] { SeenBy<Raft>(client, client)->template ToServer<Command>(arguments...); });
  }
};

}  // namespace

TEST(Mistakes, CostNobodyTheConnection) {
  Rafts rafts;  // whose starts have failed on both sides
  In(rafts.world.server(), [&] {
    Network::Current().OnMessageFromClient<Rumour>([](Connection&, const Rumour&) { Fail(); });
    rafts.OnServer<Raft>(rafts.ali).ToOwner<&Raft::TargetOpen>();
  });
  In(rafts.ali, [] { Network::Current().SendToServer(Rumour{"gold"}); });
  rafts.Order<&Raft::CmdBuy>(rafts.ali);
  rafts.Order<&Raft::CmdSet>(rafts.ali, 5);
  rafts.world.Run(1s);
  EXPECT_TRUE(rafts.IsConnected(rafts.ali));
  for (const char* culprit : {"Rumour", "Raft::TargetOpen", "Raft::CmdBuy", "[Raft] A hook"})
    EXPECT_TRUE(rafts.log.Has(std::string(culprit) + " failed: no such slot")) << culprit;
  EXPECT_EQ(rafts.SeenBy<Raft>(rafts.veli, rafts.ali)->number, 5);
}

TEST(Mistakes, ATextThatIsTooLongIsRefused) {
  Rafts rafts;
  Raft& raft = rafts.OnServer<Raft>(rafts.ali);
  In(rafts.world.server(), [&] {
    raft.log = "calm";
    raft.log = std::string(70'000, 'x');
  });
  EXPECT_EQ(*raft.log.operator->(), "calm");
  rafts.world.Run(100ms);
  EXPECT_EQ(rafts.SeenBy<Raft>(rafts.veli, rafts.ali)->log.Get(), "calm");
}

TEST(Mistakes, ALogoutThatFailsLosesNobodysOrders) {
  Rafts rafts;
  ReplaceManager<Manager>(rafts.world.server());
  rafts.Order<&Raft::CmdSet>(rafts.veli, 5);
  rafts.world.Run(16ms);
  In(rafts.ali, [] { Network::Current().Stop(); });
  rafts.world.Run(1s);
  EXPECT_EQ(rafts.OnServer<Raft>(rafts.veli).number, 5);
  EXPECT_EQ(In(rafts.world.server(), [] { return Network::Current().connections().size(); }), 1u);
}

TEST(Mistakes, ACommandMayStopTheServer) {
  Rafts rafts;
  rafts.Order<&Raft::CmdStop>(rafts.ali);
  rafts.Order<&Raft::CmdSet>(rafts.ali, 5);
  rafts.world.Run(1s);
  EXPECT_FALSE(In(rafts.world.server(), [] { return Network::Current().IsServer(); }));
  EXPECT_FALSE(rafts.IsConnected(rafts.ali) || rafts.IsConnected(rafts.veli));
}

TEST(Mistakes, AComponentThatIsNotNetworkedIsNamed) {
  Rafts rafts;
  In(rafts.world.server(), [&] {
    Object& ship = rafts.OnServer<Raft>(rafts.ali).object();
    ship.Add<Tower>().hp = 5;
    Object& other = ship.scene().Build("Boat", [](Object& object) {
      object.Add<NetworkIdentity>();
      object.AddChild("Mast").Add<Tower>();
    });
    Network::Current().Spawn(other);
  });
  EXPECT_EQ(rafts.log.Count("[Tower] It is not networked"), 2);
}

TEST(Commands, ShareTheFrame) {
  Rafts rafts;
  for (int32_t i = 0; i < 300; ++i) rafts.Order<&Raft::CmdSlow>(rafts.ali, i);
  Raft& raft = rafts.OnServer<Raft>(rafts.ali);
  int most = 0;
  for (int frame = 0; frame < 300; ++frame) {
    const int before = raft.served;
    rafts.world.Run(16ms);
    most = std::max(most, raft.served - before);
  }
  EXPECT_EQ(raft.served, 300);
  EXPECT_LE(most, 3) << "a millisecond each";
}

TEST(Commands, OfManyLeaveMostOfTheFrameToTheGame) {
  constexpr int kClients = 20;
  Rafts rafts;
  std::vector<Program*> clients = {&rafts.ali, &rafts.veli};
  while (clients.size() < kClients) clients.push_back(&rafts.world.AddClient("more"));
  ASSERT_TRUE(rafts.world.RunUntil(
      [&] { return std::ranges::all_of(clients, [](Program* client) { return Player(*client); }); }));
  const auto served = [&] {
    int all = 0;
    for (Program* client : clients) all += rafts.OnServer<Raft>(*client).served;
    return all;
  };
  for (int32_t i = 0; i < 10; ++i) {
    for (Program* client : clients) rafts.Order<&Raft::CmdSlow>(*client, i);
  }
  int most = 0;
  while (served() < 10 * kClients) {
    const int before = served();
    rafts.world.Run(16ms);
    most = std::max(most, served() - before);
  }
  EXPECT_LE(most, kClients + 4) << "one for each, and a second one for the first four";
}

TEST(Crowd, ComesAndGoesAFewInEachFrame) {
  struct Slow : BoatManager {  // a millisecond for each
    void OnServerAddPlayer(Connection& connection) override {
      Clock::Current().Advance(0.001);
      BoatManager::OnServerAddPlayer(connection);
    }
    void OnServerDisconnect(Connection& connection) override {
      Clock::Current().Advance(0.001);
      BoatManager::OnServerDisconnect(connection);
    }
  };
  World world(PrepareBoats);
  ReplaceManager<Slow>(world.server()).playerTemplate = "Boat";
  std::vector<Program*> clients;
  for (int i = 0; i < 20; ++i) clients.push_back(&world.AddClient("captain"));
  int ships = 0, most = 0;
  const auto pass = [&] {
    for (int frame = 0; frame < 200; ++frame) {
      const int before = std::exchange(ships, static_cast<int>(world.server().scene.All<Boat>().size()));
      most = std::max(most, std::abs(ships - before));
      world.Run(16ms);
    }
  };
  pass();
  EXPECT_EQ(ships, 20);
  for (Program* client : clients) world.Drop(*client);
  pass();
  EXPECT_EQ(ships, 0);
  EXPECT_LE(most, 9) << "8 ms of an idle frame";
}

TEST(Commands, ComeAsOftenAsTheirRuleSays) {
  Rafts rafts;
  Raft& raft = rafts.OnServer<Raft>(rafts.ali);
  for (int i = 0; i < 100; ++i) rafts.Order<&Raft::CmdAsk>(rafts.ali);
  rafts.world.Run(500ms);
  EXPECT_EQ(raft.served, 1);
  rafts.world.Run(1s);
  rafts.Order<&Raft::CmdAsk>(rafts.ali);
  rafts.world.Run(60s);
  EXPECT_EQ(raft.served, 2);
  EXPECT_EQ(rafts.log.Count("these were dropped: {anonymous}::Raft::CmdAsk (99)"), 1);

  raft.served = 0;
  for (int32_t i = 0; i < 6; ++i) rafts.Order<&Raft::CmdWait>(rafts.ali, i);
  rafts.Order<&Raft::CmdSet>(rafts.ali, 7);
  rafts.world.Run(1200ms);
  EXPECT_EQ(raft.served, 4);
  EXPECT_EQ(raft.number, 0) << "what comes behind them waits too";
  rafts.world.Run(1s);
  EXPECT_EQ(raft.served, 6);
  EXPECT_EQ(raft.number, 7);
}

TEST(Commands, OfStaffDoNotWaitForWhoMayNotGiveThem) {
  Rafts rafts;
  for (int i = 0; i < 100; ++i) rafts.Order<&Raft::CmdPunish>(rafts.ali);
  rafts.Order<&Raft::CmdSet>(rafts.ali, 7);
  rafts.world.Run(100ms);
  const Raft& raft = rafts.OnServer<Raft>(rafts.ali);
  EXPECT_EQ(raft.number, 7) << "nothing waits in front of it";
  EXPECT_EQ(raft.served, 0);
  rafts.world.Run(60s);
  EXPECT_TRUE(rafts.log.Has("these were dropped: {anonymous}::Raft::CmdPunish (99)"));
}

TEST(SceneObjects, ThatShareAPathArePairedInTheirOrder) {
  Rafts rafts;
  const auto towers = [&](Program& program) { return program.scene.All<Tower>(); };
  In(rafts.world.server(), [&] {
    towers(rafts.world.server())[0]->hp = 10;
    towers(rafts.world.server())[1]->hp = 20;
  });
  rafts.world.Run(100ms);
  In(rafts.ali, [&] {
    ASSERT_EQ(towers(rafts.ali).size(), 2u);
    EXPECT_EQ(towers(rafts.ali)[0]->hp, 10);
    EXPECT_EQ(towers(rafts.ali)[1]->hp, 20);
  });
}
