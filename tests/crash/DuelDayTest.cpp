// Each coin that captains stake belongs to exactly one of them, whatever happens. Four of them duel, flee,
// give up, are sunk by others, lose their lines, come back to their ships and sign out, until the server is
// killed at any moment. What they own together is what they owned before, and what their wins are known to
// have earned.
#include <fstream>
#include <iterator>
#include <set>

#include "Killed.h"
#include "MarketDay.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/social/DuelCounters.h"
#include "social/Company.h"

namespace {

constexpr int32_t kDuellists[] = {Fight::kAli, Fight::kVeli, 7, 8};
constexpr int64_t kPurse = 1'000'000'000;
constexpr Vec2 kQuiet = {330, 66};  // of map 2/1, where only duels are fought: nobody earns a bounty

// So that the counters tell how much a pair has won.
bool IsLossy(int32_t accountA, int32_t accountB) {
  return (accountA + accountB) % 2 == 1;
}

int64_t AllGold() {
  int64_t gold = 0;
  for (const int32_t account : kDuellists) {
    gold += PlayerSaveUtility::LoadLong(account, "Wallet_Gold");
    gold += PlayerSaveUtility::LoadLong(account, "DuelEscrow");
  }
  return gold;
}

UtcTime DayOf(int day) {
  return FromUnixSeconds(2'000'000'000) + std::chrono::hours(24) * day;
}

int64_t RewardsOf(int day) {
  const Program& program = Program::Current();
  const auto text = program.files.ReadAllTextOrBackup(program.dataFolder / "duel_counters.txt");
  if (!text) return 0;
  const auto counters = DuelCounters::Day::Read(*text);
  if (counters.date != FormatTime(DayOf(day), "yyyy-MM-dd")) return 0;
  int64_t gold = 0;
  for (const int32_t a : kDuellists) {
    for (const int32_t b : kDuellists) {
      const auto pair = counters.counts.find(DuelCounters::OfPair('p', a, b));
      if (a < b && pair != counters.counts.end())
        gold += pair->second * (IsLossy(a, b) ? DuelManager::LossyReward : DuelManager::LosslessReward);
    }
  }
  return gold;
}

class DuelDay : public Company {
 public:
  DuelDay(const Path& folder, int day, int64_t before)
      : Company(folder / "server"),
        day_(day),
        before_(before),
        dice_(static_cast<uint32_t>(day)),
        news_(folder / "news", std::ios::app) {
    world.frameStep = 0.05;
    In(world.server(), [&] { Clock::Current().SetUtc(DayOf(day)); });
    clients_ = {{kAli, &Hear(*ali)}, {kVeli, &Hear(*veli)}};
  }

  [[noreturn]] void PlayUntilKilled() {
    if (day_ < 2) DuelForCertain();
    DieAtWork(world.server().files, dice_.Whole(1, 500));
    while (true) {
      DoSomething();
      const int64_t gold = In(world.server(), [&] { return AllGold() - RewardsOf(day_); });
      if (gold == before_) continue;
      std::cerr << "day " << day_ << ": after " << deed_ << " there is " << gold - before_ << " too much"
                << std::endl;
      _exit(1);
    }
  }

 private:
  void TestBody() override {}

  void Wait(double seconds) { world.Run(std::chrono::duration<double>(seconds)); }
  Program& Hear(Program& client) {
    In(client, [&] {
      SocialNet::Now().Notice.SubscribeForever(
          [this](const GroupNoticeMsg& notice) { news_ << notice.key << std::endl; });
    });
    return client;
  }
  int32_t Any() { return kDuellists[dice_.Whole(0, std::size(kDuellists))]; }
  bool IsHere(int32_t account) {
    Program* client = clients_[account];
    return client && world.ShipOf(account) && In(*client, [] { return Network::Current().localPlayer(); });
  }

  void DoSomething() {
    const int32_t account = Any(), other = Any();
    if (!IsHere(account)) {
      deed_ = "a sign-in";
      clients_[account] = &Hear(world.SignIn(account));
      return Wait(dice_.Whole(1, 20) * 0.1);
    }
    Program& client = *clients_[account];
    const std::pair<const char*, std::function<void()>> deeds[] = {
        {"a challenge", [&] { Duel(account, other); }},
        {"a challenge", [&] { Duel(account, other); }},
        {"a challenge", [&] { Duel(account, other); }},
        {"a fight", [&] { FightOn(account); }},
        {"a fight", [&] { FightOn(account); }},
        {"a long silence", [&] { Wait(181); }},
        {"a surrender", [&] { In(client, [] { SocialNet::SendDuel(DuelOp::Surrender); }); }},
        {"a sinking", [&] { In(world.server(), [&] { Stats(account).ServerTakeDamage(5000); }); }},
        {"a flight",
         [&] {
           Place(account, 4, {66, 198 + 132});
         }},
        {"a lost line", [&] { world.Drop(*std::exchange(clients_[account], nullptr)); }},
        {"a second device", [&] { clients_[account] = &Hear(world.SignIn(account)); }},
        {"a sign-out", [&] { SignOut(client); }},
    };
    const auto& [name, deed] = deeds[dice_.Whole(0, std::size(deeds))];
    deed_ = name;
    deed();
    Wait(dice_.Whole(1, 40) * 0.1);
  }

  // How much chance brings about before a kill depends on the machine. So the first server dies in a duel
  // with a stake, and the second gives that back and sees another one won.
  void DuelForCertain() {
    constexpr int32_t kGuest = 8;
    clients_[kGuest] = &Hear(world.SignIn(kGuest));
    while (!In(world.server(), [] { return DuelManager::InDuel(kGuest); })) {
      Wait(0.5);
      Duel(kAli, kGuest);
    }
    if (day_ == 0) {
      In(world.server(), [] { return PlayerSaveUtility::FlushAllAndWait(1min); });
      raise(SIGKILL);
    }
    In(*ali, [] { SocialNet::SendDuel(DuelOp::Surrender); });
    Wait(0.5);
  }

  void Duel(int32_t account, int32_t other) {
    if (account == other || !IsHere(other)) return;
    In(world.server(), [&] {
      for (const int32_t each : {account, other}) {
        if (DuelManager::InDuel(each)) continue;
        Stats(each).ServerAdminRestoreFull();
        Of<ShipMovement>(each).ServerPlaceOnMap(2, 1, kQuiet + Vec2(static_cast<float>(each), 0));
      }
    });
    Arm(account, 1);
    Arm(other, 1);
    Wait(0.1);
    const int64_t stake = dice_.Whole(0, 1'000'000);
    In(*clients_[account], [&] {
      SocialNet::SendDuel(DuelOp::Challenge, std::to_string(other), IsLossy(account, other), stake);
    });
    Wait(0.5);
    In(*clients_[other], [] { SocialNet::AcceptDuel(); });
    Wait(0.1);
  }

  // With whoever the captain duels.
  void FightOn(int32_t account) {
    int32_t rival = 0;
    In(world.server(), [&] {
      for (const int32_t each : kDuellists) {
        if (world.ShipOf(each) && DuelManager::AreDueling(Ship(account), Ship(each))) rival = each;
      }
    });
    if (rival == 0) return;
    for (const auto& [from, to] : {std::pair(account, rival), std::pair(rival, account)}) {
      if (IsHere(from)) Attack(*clients_[from], to);
    }
    Wait(31);  // only long ones are rewarded
    if (world.ShipOf(rival)) In(world.server(), [&] { Stats(rival).currentHp = 1; });
    Wait(6);
  }

  void SignOut(Program& client) {
    const auto order = [&](auto send) {
      In(client, [&] { send(*Network::Current().localPlayer()->object().Get<PlayerOfflineKeeper>()); });
    };
    order([](PlayerOfflineKeeper& keeper) { keeper.ToServer<&PlayerOfflineKeeper::CmdBeginLogout>(); });
    Wait(30);
    order([](PlayerOfflineKeeper& keeper) {
      keeper.ToServer<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
    });
  }

  const int day_;
  const int64_t before_;
  Random dice_;
  std::map<int32_t, Program*> clients_;
  std::string deed_;
  std::ofstream news_;  // what captains were told
};

}  // namespace

TEST(DuelDay, NoCoinIsLostOrDoubled) {
  const TemporaryFolder folder;
  const Path data = folder.path() / "server";
  int64_t gold = 0;
  {
    const Program server({.dataFolder = data, .showsInterface = false});
    for (const int32_t account : kDuellists) {
      PlayerSaveUtility::SaveLong(account, "Wallet_Gold", kPurse);
      PlayerSaveUtility::SaveInt(account, "Level", 5);
    }
    gold = AllGold();
  }
  for (int day = 0; day < marketDays / 5; ++day) {
    ASSERT_TRUE(IsKilledWhile(folder.path(), [&] { DuelDay(folder.path(), day, gold).PlayUntilKilled(); }))
        << "day " << day;
    const Program next({.dataFolder = data, .showsInterface = false});
    gold += RewardsOf(day);
    ASSERT_EQ(AllGold(), gold) << "day " << day;
  }
  std::ifstream lines(folder.path() / "news");
  const std::set<std::string> news{std::istream_iterator<std::string>(lines), {}};
  EXPECT_TRUE(news.contains("DUEL_WON"));
  EXPECT_TRUE(news.contains("DUEL_ESCROW_BACK")) << "of those that the server did not outlive";
}
