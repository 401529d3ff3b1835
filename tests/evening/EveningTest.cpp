// Five captains, one of them staff, spend an evening at sea and order whatever comes to their minds: sensible
// or not, several in one frame, and often once more what has just worked. Lines break, the server is started
// anew, days pass and the clock is wrong. Meanwhile money changes only as the books tell, whoever pays gets
// something, a new start changes nothing, and no component fails.
//
//   SEED=7 ROUNDS=100000 build/dev/test_evening      another evening, and a longer one
//
// One that fails prints its seed and the last orders.
#include <deque>
#include <iostream>
#include <mutex>
#include <set>

#include "Books.h"
#include "Purchases.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/ShipMovement.h"
#include "common/operators/ConnectionIp.h"
#include "common/saving/ServerAuditLog.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/IslandManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/staff/Punishments.h"
#include "support/CaptainWorld.h"

namespace {

constexpr int32_t kCaptains = 5;

int64_t Setting(const char* name, int64_t otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoll(text) : otherwise;
}

Possessions Difference(Possessions of, const Possessions& from) {
  for (const auto& [name, amount] : from) of[name] -= amount;
  std::erase_if(of, [](const auto& each) { return each.second == 0; });
  return of;
}

// Errors of any program of the test.
class Mistakes {
 public:
  std::string Take() {
    const std::lock_guard held(gate_);
    return std::exchange(lines_, {});
  }

 private:
  std::mutex gate_;
  std::string lines_;
  LogListener listener_{[this](LogLevel level, std::string_view line) {
    if (level != LogLevel::Error) return;
    const std::lock_guard held(gate_);
    lines_.append(line).append("\n");
  }};
};

class Evening : public testing::Test {
 protected:
  template <class Call>
  decltype(auto) OnServer(Call call) {
    return In(world_.server(), call);
  }

  Evening() {
    world_.frameStep = 0.05;
    world_.network.line = {.delay = 0.05, .loss = 0.01};
  }

  void Begin() {
    PrepareServer();
    for (int32_t captain = 1; captain <= kCaptains; ++captain) clients_[captain] = &SignIn(captain);
    ASSERT_TRUE(world_.RunUntil([&] { return AtSea().size() == kCaptains; }, 60s));
    OnServer([&] {
      for (Object* ship : AtSea()) {
        ship->Get<PlayerLevelOnline>()->currentLevel = 12;
        for (const CannonDefinition& cannon : Content().cannons)
          Delivery::Give(*ship, {{Goods::Cannon, 50, cannon.cannonId}});
      }
    });
    BringMoney();
    Gather();
    OnServer([&] { books_.Open(); });
  }

  void Play(int64_t rounds) {
    for (int64_t round = 0; round < rounds && !HasFailure(); ++round) {
      GiveOrders();
      Shop();
      for (const auto& [probability, happens] : kHappenings) {
        if (dice_.Chance(probability)) (this->*happens)();
      }
      world_.Run(std::chrono::duration<double>(0.05 * dice_.Whole(1, 12)));
      Compare();
      if (world_.server().IsQuitting()) StartServerAnew();
      WelcomeBack();
    }
  }

  // ---- What captains do

  void GiveOrders() {
    std::vector<std::pair<int32_t, Order>> orders;
    for (int count = dice_.Whole(1, 9); count > 0; --count) {
      const int32_t captain = AnyCaptain();
      Occasion now{dice_, captain, kCaptains};
      if (!lastOrders_.empty() && dice_.Chance(0.3f))
        orders.push_back(now.AnyOf(lastOrders_));
      else
        orders.emplace_back(captain, OnServer([&] { return now.AnyOf(AllOrders())(now); }));
    }
    for (const auto& [captain, order] : orders) {
      Note(std::to_string(captain) + ": " + order.text);
      if (clients_[captain]) In(*clients_[captain], order.give);
    }
    lastOrders_ = std::move(orders);
  }

  // On the server itself, so that nothing else comes between two looks at what the captain owns.
  void Shop() {
    OnServer([&] {
      const int32_t captain = AnyCaptain();
      Object* ship = LoadedShip(captain);
      if (!ship) return;
      Occasion now{dice_, captain, kCaptains};
      const Purchase purchase = now.AnyOf(AllPurchases())(now, *ship);
      Note(std::to_string(captain) + " buys " + purchase.text);
      const Possessions before = PossessionsOf(*ship);
      purchase.buy();
      CheckPurchase(purchase, before, PossessionsOf(*ship));
    });
  }

  static void CheckPurchase(const Purchase& purchase, Possessions before, Possessions after) {
    if (before == after) return;  // refused
    Possessions change = purchase.change;
    for (const char* money : {"gold", "pearl", "coin", "mojo"}) change.try_emplace(money, 0);
    for (const auto& [name, by] : change)
      EXPECT_EQ(after[name] - before[name], by) << "of " << name << " for " << purchase.text;
    EXPECT_TRUE(std::ranges::any_of(after, [&](const auto& each) { return each.second > before[each.first]; }))
        << purchase.text << " is paid, and brings nothing";
  }

  // ---- What happens to them

  void BringMoney() {
    OnServer([&] {
      for (Object* ship : AtSea())
        Delivery::Give(*ship, {{Goods::Gold, 10'000'000}, {Goods::Pearl, 200'000}, {Goods::Coin, 20'000},
                               {Goods::Mojo, 20}});
      PardonAll();
    });
  }
  static void PardonAll() {
    for (int32_t captain = 1; captain <= kCaptains; ++captain) Punishments::Unban(captain);
  }
  // Where they can see each other.
  void Gather() {
    OnServer([&] {
      const int32_t map = dice_.Whole(1, 4);
      const Vec2 middle = MapGridLayout::Instance()->GetMapBounds(map, 1).Center();
      for (Object* ship : AtSea())
        ship->Get<ShipMovement>()->ServerPlaceOnMap(map, 1, middle + dice_.InUnitDisc() * 6);
    });
  }
  // One another, or themselves.
  void SinkSomebody() {
    OnServer([&] {
      const auto ships = AtSea();
      if (ships.empty()) return;
      const auto any = [&] { return ships[dice_.Whole(0, static_cast<int32_t>(ships.size()))]; };
      any()->Get<PlayerStatsOnline>()->ServerTakeDamage(100'000'000, any()->Get<NetworkIdentity>());
    });
  }
  void GiveIsland() {
    OnServer([&] {
      if (const GuildData* guild = GuildManagerOnline::Instance()->ServerGetPlayerGuild(AnyCaptain()))
        IslandManager::Instance()->ServerGiveIsland(dice_.Whole(1, 4), guild->guildId);
    });
  }
  void LetDayPass() {
    Note("a day passes");
    TurnClock(24h);
  }
  // Wrong for a while, and right again.
  void ClockJumps() {
    constexpr std::chrono::hours kWrong[] = {1h, -1h, 24h, -24h, 200h, -200h, 24h * 365, -24h * 365};
    Note("the clock jumps");
    const std::chrono::hours before = wrongBy_;
    wrongBy_ = before == 0h ? kWrong[dice_.Whole(0, std::size(kWrong))] : 0h;
    TurnClock(wrongBy_ - before);
  }
  void LineBreaks() {
    const int32_t captain = AnyCaptain();
    Note(std::to_string(captain) + " loses his line");
    if (clients_[captain]) world_.Drop(*std::exchange(clients_[captain], nullptr));
  }
  // While he is there as well, from another device.
  void SignInOnceMore() {
    const int32_t captain = AnyCaptain();
    Note(std::to_string(captain) + " signs in");
    Program* before = std::exchange(clients_[captain], &SignIn(captain));
    if (before) world_.Drop(*before);
  }
  // Who has left, or was sent away, comes again after a while.
  void WelcomeBack() {
    for (auto& [captain, client] : clients_) {
      if (client && !In(*client, [] { return Network::Current().IsClient(); }))
        world_.Drop(*std::exchange(client, nullptr));
      if (!client && dice_.Chance(0.05f)) client = &SignIn(captain);
    }
  }

  // All that captains and guilds own is the same then.
  void StartServerAnew() {
    Note("the server is started anew");
    std::map<int32_t, Possessions> owned;
    OnServer([&] {
      PardonAll();
      world_.server().End();
      for (int32_t captain = 1; captain <= kCaptains; ++captain) {
        if (const Object* ship = LoadedShip(captain)) owned[captain] = PossessionsOf(*ship);
      }
    });
    Compare();
    const std::map<int32_t, std::string> guilds = Guilds();
    for (auto& [captain, client] : clients_) {
      if (client) world_.Drop(*std::exchange(client, nullptr));
    }
    world_.StopServer();
    world_.StartServer();
    PrepareServer();
    EXPECT_EQ(Guilds(), guilds);
    books_.GoOnWithNewTrail();
    Compare();
    for (auto& [captain, client] : clients_) client = &SignIn(captain);
    ASSERT_TRUE(world_.RunUntil([&] { return AtSea().size() == kCaptains; }, 60s));
    for (auto& [captain, before] : owned) {
      Possessions now = PossessionsOf(*LoadedShip(captain));
      // A clock that is right again brings back a repairman, who then stays as long as the membership.
      if (now["repairman_john"] == now["premium"]) before["repairman_john"] = now["premium"];
      for (const auto& [name, amount] : OnServer([&] { return Books::TrailOf(captain); })) before[name] += amount;
      EXPECT_EQ(TextOf(Difference(now, before)), "") << "is what the new start has changed of captain " << captain;
    }
    Compare();
  }

  struct Happening {
    float probability;  // in a round
    void (Evening::*happens)();
  };
  static constexpr Happening kHappenings[] = {
      {0.01f, &Evening::BringMoney},   {0.03f, &Evening::Gather},     {0.02f, &Evening::SinkSomebody},
      {0.01f, &Evening::GiveIsland},   {0.005f, &Evening::LetDayPass}, {0.004f, &Evening::ClockJumps},
      {0.01f, &Evening::LineBreaks},   {0.005f, &Evening::SignInOnceMore}, {0.002f, &Evening::StartServerAnew},
  };

  // But for their money, which the books know, and their logs: a new server may collect the day's taxes at
  // once.
  std::map<int32_t, std::string> Guilds() {
    return OnServer([] {
      std::map<int32_t, std::string> all;
      for (auto [id, guild] : GuildManagerOnline::Instance()->ServerGetAllGuilds()) {
        guild.bankGold = guild.bankPearl = 0;
        guild.logs.clear();
        all[id] = GuildData::Write(guild);
      }
      return all;
    });
  }

  void Compare() {
    const std::string faults = OnServer([&] { return books_.Compare(); }) + mistakes_.Take();
    if (faults.empty()) return;
    ADD_FAILURE() << faults;
  }

  void TearDown() override {
    for (const auto& [what, count] : books_.happened) std::cout << what << ": " << count << '\n';
    if (!HasFailure()) return;
    std::cout << "SEED=" << seed_ << ", and the last orders were\n";
    for (const std::string& line : notes_) std::cout << "  " << line << '\n';
  }

 private:
  Program& SignIn(int32_t captain) { return world_.SignIn(captain, "Ali" + std::to_string(captain)); }
  int32_t AnyCaptain() { return dice_.Whole(1, kCaptains + 1); }
  Object* LoadedShip(int32_t captain) {
    PlayerIdentityOnline* ship = world_.ShipOf(captain);
    return ship && PlayerModule::AreAllLoaded(ship->object()) ? &ship->object() : nullptr;
  }
  std::vector<Object*> AtSea() {
    std::vector<Object*> ships;
    for (int32_t captain = 1; captain <= kCaptains; ++captain) {
      if (Object* ship = LoadedShip(captain)) ships.push_back(ship);
    }
    return ships;
  }

  void PrepareServer() {
    OnServer([] {  // who plays from one address may not stake
      ConnectionIp::TestOverride.Get() = [](int account) { return "10.0.0." + std::to_string(account); };
    });
    ASSERT_TRUE(world_.RunUntil([&] { return OnServer(GuildManagerOnline::Instance) != nullptr; }));
    OnServer([] { GuildManagerOnline::Instance()->leaveApplyCooldownHours = 0; });
  }
  void TurnClock(std::chrono::hours by) {
    world_.serverClockAhead += by;
    OnServer([&] { Clock::Current().SetUtc(Clock::Current().UtcNow() + by); });
  }

  void Note(std::string line) {
    constexpr size_t kMost = 60;
    notes_.push_back(std::move(line));
    if (notes_.size() > kMost) notes_.pop_front();
  }

  const int64_t seed_ = Setting("SEED", 1);
  Random dice_{static_cast<uint64_t>(seed_)};
  Mistakes mistakes_;
  TemporaryFolder data_;
  CaptainWorld world_{data_.path() / "server"};
  std::map<int32_t, Program*> clients_;  // null for who has none
  Books books_{kCaptains};
  std::vector<std::pair<int32_t, Order>> lastOrders_;
  std::deque<std::string> notes_;
  std::chrono::hours wrongBy_{0};
};

}  // namespace

TEST_F(Evening, AtRandom) {
  Begin();
  Play(Setting("ROUNDS", 1000));
}
