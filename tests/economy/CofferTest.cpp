#include "game/economy/Coffer.h"

#include "Harbour.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/WorldRecord.h"
#include "engine/Scene.h"

namespace {

using Result = Coffer::Result;

struct Guild : Component {
  WorldRecord<int64_t> gold{"bank.json"};
  void OnCreate() override { gold.Load(*this); }
  Coffer Bank() {
    return {[this](Goods::Kind) { return *gold; },
            [this](Goods::Kind, int64_t by, Caller) {
              if (by == 13) throw std::runtime_error("an unlucky number");
              gold.Change([by](int64_t& all) { all += by; });
            }};
  }
};

struct CofferTest : Harbour {
  static constexpr int32_t kVeli = 6;
  Guild& guild = In(world.server(), [&]() -> Guild& {
    world.Run(1s);  // the sea is there
    return world.server().scene.Add("Guild").Add<Guild>();
  });
  const Coffer ali = Coffer::OfCaptain(kAli), veli = Coffer::OfCaptain(kVeli), bank = guild.Bank(),
               stake = Coffer::InAccount(kAli, "DuelEscrow");

  Result Move(int64_t amount, const Coffer& from, const Coffer& to, Goods::Kind money = Goods::Gold) {
    return In(world.server(), [&] { return Coffer::Move(money, amount, from, to); });
  }
  std::vector<int64_t> Held(Goods::Kind money = Goods::Gold) {
    return In(world.server(), [&] {
      return std::vector{*ali.held(money), *veli.held(money), *bank.held(money), *stake.held(money)};
    });
  }
};

}  // namespace

TEST_F(CofferTest, MovesMoneyWhoeverHoldsIt) {
  const auto walk = [&] {
    EXPECT_EQ(Move(1000, Coffer::World(), ali), Result::Moved);
    EXPECT_EQ(Move(300, ali, stake), Result::Moved);
    EXPECT_EQ(Move(300, stake, veli), Result::Moved);
    EXPECT_EQ(Move(100, veli, bank), Result::Moved);
    EXPECT_EQ(Move(40, bank, ali), Result::Moved);
    EXPECT_EQ(Move(40, ali, Coffer::World()), Result::Moved);
  };
  walk();
  EXPECT_EQ(Held(), (std::vector<int64_t>{700, 200, 60, 0})) << "ashore";
  world.Arrive(kAli);
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 700);
  walk();
  EXPECT_EQ(Held(), (std::vector<int64_t>{1400, 400, 120, 0})) << "one of them at sea";
  const auto lines = In(world.server(), [] { return ServerAuditLog::Current().ForAccount(kAli); });
  int64_t sum = 0;
  for (const auto& line : lines) sum += line.unit == "gold" ? line.delta : 0;
  EXPECT_EQ(sum, 1400) << "every change has its line";
}

TEST_F(CofferTest, RefusesWithoutAChange) {
  EXPECT_EQ(Move(100, Coffer::World(), ali), Result::Moved);
  EXPECT_EQ(Move(INT64_MAX, Coffer::World(), veli), Result::Moved);
  In(world.server(), [] {
    std::filesystem::create_directories(PlayerSaveUtility::PlayersDirectory());
    WriteFile(PlayerSaveUtility::FilePath(9), "__VykSaveFormat\t2\nWallet_Gold\t900\n");  // cut off
  });
  for (const bool isAtSea : {false, true}) {
    if (isAtSea) world.Arrive(kAli);
    const auto before = Held();
    EXPECT_EQ(Move(101, ali, bank), Result::TooPoor);
    EXPECT_EQ(Move(0, ali, bank), Result::TooPoor);
    EXPECT_EQ(Move(-5, ali, bank), Result::TooPoor);
    EXPECT_EQ(Move(1, ali, veli), Result::NoRoom);
    EXPECT_EQ(Move(int64_t{1} << 31, Coffer::World(), ali, Goods::Mojo), Result::NoRoom);
    EXPECT_EQ(Move(13, ali, bank), Result::NotNow) << "the bank throws";
    EXPECT_EQ(Move(1, ali, Coffer::OfCaptain(0)), Result::NotNow);
    EXPECT_EQ(Move(1, ali, Coffer::OfCaptain(9)), Result::NotNow) << "nobody can read that account";
    EXPECT_EQ(Held(), before);
  }
}
