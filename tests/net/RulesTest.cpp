#include <gtest/gtest.h>

#include "Boat.h"
#include "TwoCaptains.h"
#include "base/Format.h"

namespace {

struct Cargo {
  std::string name;
  std::optional<std::string> note;
  std::vector<int32_t> counts;
  bool operator==(const Cargo&) const = default;
};

// Everything that a component can hold, with a diary of its hooks.
class Hold : public NetworkComponent {
 public:
  Synced<int32_t> first{this, &Hold::OnFirst};
  Synced<Cargo> second{this, &Hold::OnSecond};
  SyncedList<std::string> list{this, [this](ListChange what, int index) {
                                 diary += "list" + std::to_string(static_cast<int>(what)) +
                                          std::to_string(index) + ' ';
                               }};
  SyncedMap<std::string, int32_t> map{
      this, [this](ListChange, const std::string& key) { diary += "map" + key + ' '; }};
  Synced<NetworkRef> target{this};
  Smoothed<Vec2> place{this};
  std::string diary;

  void OnFirst(int32_t before, int32_t now) {
    diary += std::to_string(before) + ">" + std::to_string(now) + " with " + second->name + ' ';
  }
  void OnSecond(const Cargo&, const Cargo& now) { diary += now.name + ' '; }
  void OnClientStart() override { diary += "start "; }
};

// Says of the ship's hold how much is in it.
class Label : public NetworkComponent {
 public:
  Synced<std::string> text{this};
};
class LabelledHold : public Hold {
 public:
  void OnServerChange() override { Sibling<Label>()->text = std::to_string(first); }
};

class Secret : public NetworkComponent {
 public:
  Synced<int32_t> gold{this};
  bool IsForOwnerOnly() const override { return true; }
};

struct Whisper {
  std::string text;
};

// Sees only what lies within 10 units of the player's own object.
class NearOnly : public InterestManagement {
 public:
  Pace pace = Pace::EveryTick;
  bool MaySee(const NetworkIdentity& object, Connection& connection) override {
    const NetworkIdentity* player = connection.player();
    return player && Distance(player->object().position().Flat(), object.object().position().Flat()) <= 10;
  }
  void FillObservers(const NetworkIdentity& object, std::vector<Observer>& observers) override {
    for (const auto& connection : Network::Current().connections()) {
      if (MaySee(object, *connection)) observers.push_back({connection.get(), pace});
    }
  }
};

void PreparePair(Program& program) {
  PrepareBoats(program);
  program.scene.RegisterTemplate("Boat", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<Boat>();
    object.Add<Hold>();
    object.Add<Secret>();
  });
}

// Only Ali has an account.
class Doorman : public BoatManager {
 public:
  void OnServerConnect(Connection& connection) override {
    if (connection.address() == "10.0.1.1") connection.OpenLoginGate();
  }
};

struct Pair : TwoCaptains {
  Pair() : TwoCaptains(PreparePair) {}
};

}  // namespace

TEST(Synced, StoresAllFieldsBeforeTheFirstHook) {
  Pair pair;
  auto& hold = pair.OnServer<Hold>(pair.ali);
  In(pair.world.server(), [&] {
    hold.first = 5;
    hold.first = 7;
    hold.second = Cargo{"rum", std::nullopt, {1, -2}};
    hold.list.Add("a");
    hold.list.Add("b");
    hold.list.Remove(0);
    hold.map.Set("x", 1);
    hold.map.Set("x", 1);
    hold.target = NetworkRef::To(hold);
  });
  pair.world.Run(50ms);
  const Hold* seen = pair.SeenBy<Hold>(pair.veli, pair.ali);
  EXPECT_EQ(seen->diary, "start 0>7 with rum rum list00 list01 list20 mapx ");
  EXPECT_EQ(seen->second.Get(), hold.second.Get());
  EXPECT_EQ(seen->list.Get(), std::vector<std::string>{"b"});
  EXPECT_EQ(In(pair.veli, [&] { return seen->target->Get(); }), &seen->identity());

  // Who comes later gets the whole state: hooks for the fields that differ, none for the lists' first
  // content.
  Program& late = pair.world.AddClient("late");
  In(pair.world.server(), [&] { hold.list.Add("c"); });
  ASSERT_TRUE(pair.world.RunUntil([&] { return Player(late) != nullptr; }));
  pair.world.Run(100ms);
  EXPECT_EQ(pair.SeenBy<Hold>(late, pair.ali)->diary, "0>7 with rum rum start ");
  EXPECT_EQ(pair.SeenBy<Hold>(late, pair.ali)->list.Get(), (std::vector<std::string>{"b", "c"}));
}

TEST(Synced, KeepsSecretsForTheOwner) {
  Pair pair;
  In(pair.world.server(), [&] { pair.OnServer<Secret>(pair.ali).gold = 99; });
  pair.world.Run(50ms);
  EXPECT_EQ(pair.SeenBy<Secret>(pair.ali, pair.ali)->gold, 99);
  EXPECT_EQ(pair.SeenBy<Secret>(pair.veli, pair.ali)->gold, 0);
}

TEST(Synced, TakesAlongWhatFollowsFromIt) {
  TwoCaptains pair([](Program& program) {
    PrepareBoats(program);
    program.scene.RegisterTemplate("Boat", [](Object& object) {
      object.Add<NetworkIdentity>();
      object.Add<Label>();
      object.Add<LabelledHold>();
    });
  });
  In(pair.world.server(), [&] { pair.OnServer<Hold>(pair.ali).first = 7; });
  const Hold& seen = *pair.SeenBy<Hold>(pair.veli, pair.ali);
  ASSERT_TRUE(pair.world.RunUntil([&] { return seen.first == 7; }, 1s));
  EXPECT_EQ(seen.Sibling<Label>()->text.Get(), "7");
}

TEST(Interest, ShowsAndHidesObjects) {
  Pair pair;
  In(pair.world.server(), [&] {
    Object& rules = pair.world.server().scene.Add("Interest");
    Network::Current().SetInterest(&rules.Add<NearOnly>());
    NetworkIdentity& boat = pair.OnServer<Boat>(pair.ali).identity();
    boat.object().SetPosition({50, 0});
    Network::Current().RebuildObservers(boat);
  });
  pair.world.Run(50ms);
  EXPECT_EQ(pair.SeenBy<Boat>(pair.veli, pair.ali), nullptr);
  EXPECT_NE(pair.SeenBy<Boat>(pair.ali, pair.ali), nullptr) << "the own ship is always seen";
  In(pair.world.server(), [&] {
    const auto boat = NetworkRef::To(pair.OnServer<Boat>(pair.ali));
    EXPECT_NE(boat.SeenBy(pair.OnServer<Boat>(pair.ali).connection()), nullptr);
    EXPECT_EQ(boat.SeenBy(pair.OnServer<Boat>(pair.veli).connection()), nullptr) << "a target out of sight";
  });
  In(pair.world.server(), [&] {
    NetworkIdentity& boat = pair.OnServer<Boat>(pair.ali).identity();
    boat.object().SetPosition({5, 0});
    Network::Current().RebuildObservers(boat);
  });
  pair.world.Run(50ms);
  ASSERT_NE(pair.SeenBy<Boat>(pair.veli, pair.ali), nullptr);
  EXPECT_EQ(pair.SeenBy<Boat>(pair.veli, pair.ali)->object().position(), Vec3(5, 0));
}

TEST(Interest, SmoothedFieldsTravelAtTheObserversPace) {
  Pair pair;
  auto& hold = pair.OnServer<Hold>(pair.ali);
  const Hold& seen = *pair.SeenBy<Hold>(pair.veli, pair.ali);
  NearOnly* rules = nullptr;
  const auto watchAt = [&](Pace pace) {
    In(pair.world.server(), [&] {
      rules->pace = pace;
      Network::Current().RebuildObservers(hold.identity());
    });
  };
  In(pair.world.server(), [&] {
    rules = &pair.world.server().scene.Add("Interest").Add<NearOnly>();
    Network::Current().SetInterest(rules);
  });
  watchAt(Pace::Every16th);
  const auto sail = [&](float to) {
    const Vec2 before = seen.place;
    In(pair.world.server(), [&] { hold.place = Vec2{to, 0}; });
    pair.world.Run(16ms);
    return seen.place != before;
  };
  int news = 0;
  for (int i = 1; i <= 160; ++i) {
    news += sail(static_cast<float>(i));
    EXPECT_GE(seen.place->x, static_cast<float>(i - 17));
  }
  EXPECT_NEAR(news, 10, 1);
  pair.world.Run(300ms);
  EXPECT_EQ(seen.place->x, 160) << "the last change arrives too";

  // What else changes does not take it along out of its turn. It comes at once where the sender says so, and
  // when the observer comes nearer.
  news = 0;
  for (int i = 1; i <= 32; ++i) {
    In(pair.world.server(), [&] { hold.first = i; });
    news += sail(static_cast<float>(160 + i));
    EXPECT_EQ(seen.first, i);
  }
  EXPECT_EQ(news, 2);
  for (int i = 0; i < 3; ++i) {
    In(pair.world.server(), [&] { hold.place.SendNow(); });
    EXPECT_TRUE(sail(static_cast<float>(200 + i)));
  }
  for (int i = 0; i < 3; ++i) sail(static_cast<float>(300 + i));
  watchAt(Pace::EveryTick);
  pair.world.Run(16ms);
  EXPECT_EQ(seen.place->x, 302);

  // Where there are many it hears every other tick, and misses nothing when they become many, or few again.
  news = 0;
  pair.world.network.gathersFrames = true;
  for (int i = 1; i <= 20; ++i) news += sail(static_cast<float>(400 + i));
  EXPECT_NEAR(news, 10, 1);
  for (int i = 1; i <= 20; ++i) {
    sail(static_cast<float>(500 + i));
    pair.world.network.gathersFrames = i % 3 == 0;
    pair.world.Run(32ms);
    EXPECT_EQ(seen.place->x, static_cast<float>(500 + i));
  }
}

TEST(Messages, ArriveThoughTheServerEnds) {
  Pair pair;
  pair.world.network.gathersFrames = true;  // so it is the turn of one of them
  std::string heard;
  for (Program* client : {&pair.ali, &pair.veli}) {
    In(*client, [&] {
      Network::Current().OnMessageFromServer<Whisper>([&](const Whisper& whisper) { heard += whisper.text; });
    });
  }
  In(pair.world.server(), [] {
    Network::Current().SendToAll(Whisper{"bye;"});
    Network::Current().Stop();
  });
  pair.world.Run(100ms);
  EXPECT_EQ(heard, "bye;bye;");
}

namespace {

// Nobody opens the gate there.
void PrepareGate(Program& program) {
  PrepareBoats(program);
  Object& manager = *program.scene.FindByName("Network");
  manager.Remove(*manager.Get<BoatManager>());
  manager.Add<NetworkManager>().playerTemplate = "Boat";
}

}  // namespace

TEST(Gate, HoldsCommandsInOrderUntilLogin) {
  World world(PrepareGate);
  Program& ali = world.AddClient("ali");
  ASSERT_TRUE(world.RunUntil([&] { return Player(ali) != nullptr; }));
  auto* boat = Player(ali)->object().Get<Boat>();
  In(ali, [&] {
    boat->ToServer<&Boat::CmdFire>();
    boat->ToServer<&Boat::CmdFire>();
  });
  world.Run(1s);
  EXPECT_EQ(boat->shots, 0);
  In(world.server(), [] { Network::Current().connections()[0]->OpenLoginGate(); });
  world.Run(1s);
  EXPECT_EQ(boat->diary, "bang1;bang2;0->2;");
}

TEST(Gate, ForgetsWhatWaitsWhenTheConnectionIsClosed) {
  World world(PrepareGate);
  int heard = 0;
  In(world.server(),
     [&] { Network::Current().OnMessageFromClient<Whisper>([&](Connection&, Whisper) { ++heard; }); });
  Program& ali = world.AddClient("ali");
  ASSERT_TRUE(world.RunUntil([&] { return Player(ali) != nullptr; }));
  In(ali, [] { Network::Current().SendToServer(Whisper{}); });
  world.Run(1s);
  In(world.server(), [] {
    Connection& connection = *Network::Current().connections()[0];
    connection.Disconnect();
    connection.OpenLoginGate();
  });
  world.Run(1s);
  EXPECT_EQ(heard, 0);
}

TEST(Manners, CostTheSenderItsConnectionAndNobodyElse) {
  Pair pair;
  const LogRecorder log;
  const uint32_t alisBoat = Player(pair.ali)->netId();
  // A command for somebody else's ship.
  In(pair.veli, [&] { Network::Current().Find(alisBoat)->object().Get<Boat>()->ToServer<&Boat::CmdFire>(); });
  pair.world.Run(1s);
  EXPECT_EQ(Player(pair.veli), nullptr);
  EXPECT_TRUE(log.Has("is closed: a command for an object that is not its own"));
  EXPECT_EQ(pair.OnServer<Boat>(pair.ali).shots, 0);
  EXPECT_TRUE(pair.IsConnected(pair.ali));
}

TEST(Manners, RawBytesAreChecked) {
  World world(PreparePair);
  const LogRecorder log;
  // What the server says to clients, said by a client to the server.
  const auto& calls = AllCalls();
  const auto bang = std::ranges::find(calls, "Boat::RpcBang", &CallInfo::name) - calls.begin();
  const std::vector<Bytes> frames = {
      {5, 1, 1, 0, static_cast<uint8_t>(bang), 2},
      {0x80},                                                         // a length without an end
      {0xFF, 0xFF, 0xFF, 0xFF, 0x0F},                                 // a length beyond the frame
      {1, 200},                                                       // an unknown kind
      {5, 1, 1, 0, 0xFF, 0x7F},                                       // an unknown call
      {3, 0, 1, 2},                                                   // a message without a whole number
      {10, 3, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF},  // a ping that is too short
  };
  for (const Bytes& frame : frames) {
    auto client = world.network.Connect(Format("10.0.0.{0}", &frame - frames.data()));
    world.Run(100ms);
    client->Send({1, 2});  // the online scene stands
    world.Run(100ms);
    client->Send(frame);
    world.Run(100ms);
    EXPECT_EQ(In(world.server(), [] { return Network::Current().connections().size(); }), 0u)
        << "frame " << &frame - frames.data();
  }
  EXPECT_EQ(log.Count("is closed"), static_cast<int>(frames.size()));

  auto flood = world.network.Connect();
  world.Run(100ms);
  Bytes pings;
  for (int i = 0; i < 3000; ++i)
    pings.insert(pings.end(),
                 {25, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  flood->Send(pings);
  world.Run(100ms);
  EXPECT_TRUE(log.Has("it sends more than it may"));
}

TEST(Manners, StrangersDoNotFillTheLog) {
  World world(PreparePair);
  ReplaceManager<Doorman>(world.server()).playerTemplate = "Boat";
  Program& captain = world.AddClient("ali", "10.0.1.1");
  ASSERT_TRUE(world.RunUntil([&] { return Player(captain) != nullptr; }));
  const LogRecorder log;
  const auto babble = [&](const std::string& address, int times) {
    for (int i = 0; i < times; ++i) {
      const auto client = world.network.Connect(address);
      world.Run(50ms);
      client->Send({0x80});
      world.Run(50ms);
    }
  };
  babble("10.0.0.1", 20);
  EXPECT_EQ(log.Count("from 10.0.0.1 is closed"), 3);
  babble("10.0.0.2", 4);
  EXPECT_EQ(log.Count("from 10.0.0.2 is closed"), 3);
  for (int i = 0; i < 60; ++i) babble(Format("10.0.2.{0}", i), 1);
  EXPECT_EQ(log.Count("is closed"), 60);
  In(captain, [] { Network::Current().SendToServer(Whisper{"nobody listens"}); });
  world.Run(1s);
  EXPECT_TRUE(log.Has("from 10.0.1.1 is closed")) << "what captains do is counted apart";
  world.Run(60s);
  EXPECT_TRUE(
      log.Has("24 more lines about people who have not signed in in a minute, from 8 addresses, most of "
              "them from 10.0.0.1 (17), "));
  babble("10.0.0.1", 1);
  EXPECT_EQ(log.Count("from 10.0.0.1 is closed"), 4);
}

TEST(Manners, AGameThatHangsIsLostInTheEnd) {
  World world(PreparePair);
  const auto client = world.network.Connect();
  world.Run(100ms);
  client->Send({1, 2});
  const auto isThere = [&] {
    return In(world.server(), [] { return !Network::Current().connections().empty(); });
  };
  world.Run(290s);
  EXPECT_TRUE(isThere());
  world.Run(20s);
  EXPECT_FALSE(isThere());
}

TEST(Manners, AServerIsCheckedToo) {
  // An object with the number 0 would never be forgotten by its number; one that comes twice has two.
  for (const std::vector<uint32_t>& numbers : {std::vector<uint32_t>{0}, {7, 7}}) {
    MemoryNetwork line;
    const auto server = line.Listen();
    Program client({});
    const Program::Use use(client);
    PrepareBoats(client);
    client.scene.First<BoatManager>()->onlineScene.clear();
    Network::Current().StartClient(line.Connect());
    server->Send(1, Bytes{1, 2});  // accepted
    for (const uint32_t number : numbers) {
      Bytes body = {3};
      WireWriter writer(body);
      WriteValue(writer, number);
      WriteValue(writer, uint8_t{0});
      WriteValue(writer, false);
      WriteValue(writer, std::string("Boat"));
      WriteValue(writer, Vec3());
      WriteValue(writer, Vec2());
      WriteValue(writer, int32_t{0});
      Bytes frame;
      WireWriter(frame).Unsigned(body.size());
      frame.insert(frame.end(), body.begin(), body.end());
      server->Send(1, frame);
    }
    const LogRecorder log;
    client.RunFrame();
    EXPECT_TRUE(log.Has("what this program does not understand")) << numbers.size();
    EXPECT_FALSE(Network::Current().IsConnected());
  }
}

TEST(Wire, TellsNullFromEmptyAndRefusesWhatIsTooLarge) {
  Bytes bytes;
  WireWriter writer(bytes);
  const Cargo cargo{"", std::string(), {INT32_MIN, -1, 63}};
  WriteValue(writer, cargo);
  EXPECT_EQ(bytes, (Bytes{1, 1, 4, 0xFF, 0xFF, 0xFF, 0xFF, 0x0F, 1, 126}));
  WireReader reader(bytes);
  EXPECT_EQ(ReadValue<Cargo>(reader), cargo);
  EXPECT_THROW(WriteValue(writer, std::string(65535, 'a')), WireError);
  const Bytes lie = {0xFF, 0xFF, 0xFF, 0x07, 1};
  WireReader lied(lie);
  EXPECT_THROW(ReadValue<std::vector<int32_t>>(lied), WireError);
  EXPECT_EQ(WireShape<Cargo>(), "{s?s[i4]}");
}
