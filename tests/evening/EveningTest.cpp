// Five captains, one of them staff, spend an evening at sea and order whatever comes to their minds: sensible
// or not, several at once, and often once more what has just worked. Lines break, the server is started anew,
// days pass and the clock is wrong. Meanwhile money changes only as the books tell, whoever pays gets what he
// has not had, a new start changes nothing, and no component fails.
//
//   SEED=7 ROUNDS=100000 build/dev/test_evening      another evening, and a longer one
//
// One that fails prints its seed and the last orders.
#include <deque>
#include <iostream>
#include <mutex>
#include <set>

#include "Books.h"
#include "Orders.h"
#include "Purchases.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/ShipMovement.h"
#include "common/operators/ConnectionIp.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/islands/IslandManager.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/staff/Punishments.h"
#include "support/CaptainWorld.h"

namespace {

constexpr int32_t kCaptains = 5;  // accounts 1 to 5; the first is an administrator

int64_t Setting(const char* name, int64_t otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoll(text) : otherwise;
}

// What any program of the test logs as an error, as everything does that a component throws.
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
  Evening() {
    world_.frameStep = 0.05;
    world_.network.line = {.delay = 0.05, .loss = 0.01};
  }

  void Play(int64_t rounds) {
    Begin();
    for (int64_t round = 0; round < rounds && !HasFailure(); ++round) {
      GiveOrders();
      Shop();
      LetThingsHappen();
      world_.Run(std::chrono::duration<double>(0.05 * dice_.Whole(1, 12)));
      Compare();
      if (world_.server().IsQuitting()) StartServerAnew();  // as it does each day, and when staff want it
    }
  }

  void TearDown() override {
    if (!HasFailure()) return;
    std::cout << "SEED=" << seed_ << ", and the last orders were\n";
    for (const std::string& line : notes_) std::cout << "  " << line << '\n';
  }

 private:
  template <class Call>
  decltype(auto) OnServer(Call call) {
    return In(world_.server(), call);
  }

  void Begin() {
    PrepareServer();
    for (int32_t captain = 1; captain <= kCaptains; ++captain) SignIn(captain);
    ASSERT_TRUE(world_.RunUntil([&] { return AtSea().size() == kCaptains; }));
    OnServer([&] {
      for (Object* ship : AtSea()) {
        auto& level = *ship->Get<PlayerLevelOnline>();
        level.ServerSetQuestXp(INT32_MAX);
        while (level.currentLevel < 12 && level.ServerTryLevelUp()) {
        }
        EXPECT_EQ(level.currentLevel, 12);
        for (const CannonDefinition& cannon : Content().cannons)
          Delivery::Give(*ship, {{Goods::Cannon, 50, cannon.cannonId}});
      }
      books_.Open();
    });
    BringMoney();
    Gather();
  }

  void PrepareServer() {
    ASSERT_TRUE(world_.RunUntil([&] { return OnServer(GuildManagerOnline::Instance) != nullptr; }));
    OnServer([] {
      GuildManagerOnline::Instance()->leaveApplyCooldownHours = 0;
      // Who plays from one address may not stake.
      ConnectionIp::TestOverride.Get() = [](int account) { return "10.0.0." + std::to_string(account); };
    });
  }

  // ---- Captains

  int32_t AnyCaptain() { return dice_.Whole(1, kCaptains + 1); }
  // Null until all of the account is there.
  Object* ShipOf(int32_t captain) {
    PlayerIdentityOnline* ship = world_.ShipOf(captain);
    return ship && PlayerModule::AreAllLoaded(ship->object()) ? &ship->object() : nullptr;
  }
  std::vector<Object*> AtSea() {
    std::vector<Object*> ships;
    for (int32_t captain = 1; captain <= kCaptains; ++captain) {
      if (Object* ship = ShipOf(captain)) ships.push_back(ship);
    }
    return ships;
  }
  void SignIn(int32_t captain) {
    Program*& client = clients_[captain];
    Program* before = std::exchange(client, &world_.SignIn(captain, "Ali" + std::to_string(captain)));
    if (before) world_.Drop(*before);
  }
  void LoseLine(int32_t captain) {
    if (Program* client = std::exchange(clients_[captain], nullptr)) world_.Drop(*client);
  }

  // ---- What they do

  struct Given {
    int32_t captain;
    Order order;
  };

  void GiveOrders() {
    std::vector<Given> orders;
    for (int count = dice_.Whole(1, 9); count > 0; --count) {
      const int32_t captain = AnyCaptain();
      Occasion now{dice_, captain, kCaptains};
      if (!worked_.empty() && dice_.Chance(0.3f))
        orders.push_back(now.AnyOf(worked_));
      else
        orders.push_back({captain, OnServer([&] { return now.AnyOf(AllOrders())(now); })});
    }
    for (const auto& [captain, order] : orders) {
      Note(captain, order.text);
      if (clients_[captain]) In(*clients_[captain], order.give);
    }
    given_ = std::move(orders);
  }

  // On the server itself, so that nothing else comes between two looks at what the captain owns.
  void Shop() {
    // The same dice choose the same thing again.
    if (!hasBought_ || dice_.Chance(0.5f)) shopper_ = AnyCaptain(), wish_ = dice_.Whole(0, INT32_MAX);
    hasBought_ = false;
    OnServer([&] {
      Object* ship = ShipOf(shopper_);
      if (!ship) return;
      Random dice(wish_);
      Occasion now{dice, shopper_, kCaptains};
      const Purchase purchase = now.AnyOf(AllPurchases())(now, *ship);
      Note(shopper_, "buys " + purchase.text);
      const Possessions before = PossessionsOf(*ship);
      purchase.buy();
      const Possessions change = Difference(PossessionsOf(*ship), before);
      hasBought_ = !change.empty();
      if (!hasBought_) return;
      EXPECT_EQ(WhatIsWrong(purchase, change), "") << purchase.text << ": " << TextOf(change);
    });
  }

  // ---- What happens to them

  void LetThingsHappen() {
    struct Happening {
      float probability;  // in a round
      void (Evening::*happens)();
    };
    constexpr Happening kHappenings[] = {
        {0.01f, &Evening::BringMoney},   {0.03f, &Evening::Gather},
        {0.02f, &Evening::SinkSomebody}, {0.02f, &Evening::GiveIsland},
        {0.005f, &Evening::LetDayPass},  {0.004f, &Evening::TurnClockWrong},
        {0.01f, &Evening::BreakLine},    {0.005f, &Evening::SignInTwice},
        {0.2f, &Evening::WelcomeBack},   {0.004f, &Evening::StartServerAnew}};
    for (const auto& [probability, happens] : kHappenings) {
      if (dice_.Chance(probability)) (this->*happens)();
    }
  }

  void BringMoney() {
    OnServer([&] {
      for (Object* ship : AtSea()) {
        Delivery::Give(
            *ship,
            {{Goods::Gold, 10'000'000}, {Goods::Pearl, 200'000}, {Goods::Coin, 20'000}, {Goods::Mojo, 20}});
        // The workshop's materials come from what captains sink and fish.
        for (const std::string_view deed : {TrophyProgressKeys::SinkNpc, TrophyProgressKeys::KillMonster,
                                            TrophyProgressKeys::GlitterPickup})
          PlayerWorkshopOnline::ServerForward(*ship, deed, 50);
      }
    });
  }
  // Where they see each other.
  void Gather() {
    OnServer([&] {
      const int32_t map = dice_.Whole(1, 4);
      const Vec2 middle = MapGridLayout::Instance()->GetMapBounds(map, 1).Center();
      for (Object* ship : AtSea())
        ship->Get<ShipMovement>()->ServerPlaceOnMap(map, 1, middle + dice_.InUnitDisc() * 6);
    });
  }
  void SinkSomebody() {
    OnServer([&] {
      Object *victim = ShipOf(AnyCaptain()), *by = ShipOf(AnyCaptain());
      if (!victim || !by) return;
      Note(0, "sinks " + victim->name());
      victim->Get<PlayerStatsOnline>()->ServerTakeDamage(100'000'000, by->Get<NetworkIdentity>());
    });
  }
  void GiveIsland() {
    OnServer([&] {
      const GuildData* guild = GuildManagerOnline::Instance()->ServerGetPlayerGuild(AnyCaptain());
      if (guild) IslandManager::Instance()->ServerGiveIsland(dice_.Whole(1, 4), guild->guildId);
    });
  }
  void LetDayPass() {
    Note(0, "lets a day pass");
    TurnClock(24h);
  }
  // Until it is right again.
  void TurnClockWrong() {
    constexpr std::chrono::hours kWrong[] = {1h, -1h, 24h, -24h, 200h, -200h, 24h * 365, -24h * 365};
    const std::chrono::hours before = wrongBy_;
    wrongBy_ = before == 0h ? kWrong[dice_.Whole(0, std::size(kWrong))] : 0h;
    Note(0, "turns the clock by " + std::to_string((wrongBy_ - before).count()) + " hours");
    TurnClock(wrongBy_ - before);
  }
  void TurnClock(std::chrono::hours by) {
    world_.serverClockAhead += by;
    OnServer([&] { Clock::Current().SetUtc(Clock::Current().UtcNow() + by); });
  }
  void BreakLine() {
    const int32_t captain = AnyCaptain();
    Note(captain, "loses his line");
    LoseLine(captain);
  }
  // From another device, while he is there.
  void SignInTwice() {
    const int32_t captain = AnyCaptain();
    Note(captain, "signs in");
    SignIn(captain);
  }
  // Whoever has left, or was sent away.
  void WelcomeBack() {
    OnServer(PardonAll);
    for (int32_t captain = 1; captain <= kCaptains; ++captain) {
      Program* client = clients_[captain];
      if (!client || !In(*client, [] { return Network::Current().IsClient(); })) SignIn(captain);
    }
  }
  static void PardonAll() {
    for (int32_t captain = 1; captain <= kCaptains; ++captain) Punishments::Unban(captain);
  }

  // ---- A new start

  void StartServerAnew() {
    Note(0, "starts the server anew");
    OnServer(PardonAll);
    std::set<int32_t> ashore;  // days may have passed for them
    for (int32_t captain = 1; captain <= kCaptains; ++captain) {
      if (!ShipOf(captain)) ashore.insert(captain);
    }
    world_.server().End();
    Compare();
    const std::map<int32_t, std::string> guilds = Guilds();
    const std::string day = EventDay();
    for (int32_t captain = 1; captain <= kCaptains; ++captain) LoseLine(captain);
    world_.StopServer();
    std::map<int32_t, Account> accounts, accountsNow;
    for (int32_t captain = 1; captain <= kCaptains; ++captain) accounts[captain] = AccountOf(captain);

    world_.StartServer();
    PrepareServer();
    EXPECT_EQ(Guilds(), guilds);
    books_.GoOnWithNewTrail();
    for (int32_t captain = 1; captain <= kCaptains; ++captain) SignIn(captain);
    EXPECT_TRUE(world_.RunUntil([&] {
      for (int32_t captain = 1; captain <= kCaptains; ++captain) {
        Object* ship = accountsNow.contains(captain) ? nullptr : ShipOf(captain);
        if (!ship) continue;
        SaveAll(captain, *ship);
        accountsNow[captain] = AccountOf(captain);
      }
      return accountsNow.size() == kCaptains;
    }));
    Compare();
    if (EventDay() != day) return;  // yesterday's quests are gone
    for (auto& [captain, now] : accountsNow) {
      Account& before = accounts[captain];
      // Who has paid his taxes or found something meanwhile has another account, and so has everybody on
      // another day. Glitter that only heals leaves no line in the trail, but it always brings cloth.
      const auto isSame = [&](const char* value) { return now[value] == before[value]; };
      if (ashore.contains(captain) || books_.HaveChangedFor(captain) || !isSame("DailyMission_Day") ||
          !isSame("Workshop_Cloth"))
        continue;
      for (const auto& [value, text] : before) now.try_emplace(value);  // what is gone is missed as well
      for (const auto& [value, text] : now) {
        if (FollowsOthers(value)) continue;
        EXPECT_EQ(text, before[value]) << value << " of captain " << captain;
      }
    }
  }

  std::string EventDay() {
    return OnServer([] { return EventQuestManager::Instance()->eventDayKey.Get(); });
  }
  // As it stands in its file.
  using Account = std::map<std::string, std::string>;
  Account AccountOf(int32_t captain) {
    const Path file = data_.path() / "server" / "players" / ("player_" + std::to_string(captain) + ".dat");
    const std::string text = ReadFile(file).value_or("");
    Account account;
    for (const std::string_view line : Split(text, '\n')) {
      const size_t tab = line.find('\t');
      if (tab != line.npos) account[std::string(line.substr(0, tab))] = line.substr(tab + 1);
    }
    return account;
  }
  void SaveAll(int32_t captain, const Object& ship) {
    OnServer([&] {
      for (NetworkComponent* part : ship.Get<NetworkIdentity>()->components()) {
        if (auto* module = dynamic_cast<PlayerModule*>(part)) module->ServerSave();
      }
      PlayerSaveUtility::FlushNow(captain);
      EXPECT_TRUE(world_.server().files.FlushPendingWrites(60s));
    });
  }
  // The names of other captains, and a clock that is right again, as soon as he is back.
  static bool FollowsOthers(std::string_view value) {
    constexpr std::string_view kFollow[] = {"Friends",
                                            "Invite_MyName",
                                            "NameCooldown",
                                            "WeeklyContracts_v1",
                                            "LoginBonus_LastMonths",
                                            "Buff_RepairmanJohn",
                                            "__VykSaveEnd"};
    return std::ranges::count(kFollow, value) > 0;
  }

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

  // ---- What must hold

  void Compare() {
    EXPECT_EQ(OnServer([&] { return books_.Compare(); }), "");
    EXPECT_EQ(mistakes_.Take(), "");
    std::erase_if(given_, [&](const Given& given) { return !books_.HaveChangedFor(given.captain); });
    if (!given_.empty()) worked_ = std::exchange(given_, {});
  }

  // Captain 0 is nobody: things happen.
  void Note(int32_t captain, const std::string& what) {
    constexpr size_t kMost = 60;
    notes_.push_back((captain > 0 ? "captain " + std::to_string(captain) : "fate") + ": " + what);
    if (notes_.size() > kMost) notes_.pop_front();
  }

  const int64_t seed_ = Setting("SEED", 1);
  Random dice_{static_cast<uint64_t>(seed_)};
  Mistakes mistakes_;
  TemporaryFolder data_;
  CaptainWorld world_{data_.path() / "server"};
  std::map<int32_t, Program*> clients_;  // null for who has lost his line
  Books books_{kCaptains};
  std::vector<Given> given_, worked_;
  int32_t shopper_ = 0;
  uint64_t wish_ = 0;
  bool hasBought_ = false;
  std::chrono::hours wrongBy_{0};
  std::deque<std::string> notes_;
};

}  // namespace

TEST(Orders, AreAllGivenInTheEvening) {
  for (const CallInfo* call : AllCalls()) {
    const bool comesWithSignIn = call->name == "PlayerIdentityOnline::CmdSetLoginInfo";
    if (!call->isCommand || comesWithSignIn) continue;
    EXPECT_TRUE(IsGiven(call->name)) << "Nobody orders " << call->name << ": it needs a line in Orders.cpp.";
  }
}

TEST_F(Evening, AtRandom) {
  Play(Setting("ROUNDS", 1500));
}
