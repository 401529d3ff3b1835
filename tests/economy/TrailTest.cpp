// Not one coin is lost, doubled or invented: captains buy, are given things, lose their connection, come
// back, the server restarts or loses its power, and every balance is what the trail says.
#include <map>

#include "Harbour.h"
#include "base/Random.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/economy/Delivery.h"

namespace {

struct TrailTest : Harbour {
  Program* client = nullptr;
  std::map<std::string, int64_t> trail;  // what each unit adds up to
  int64_t read = 0;

  void ReadTrail() {
    In(world.server(), [&] {
      for (const auto& entry : ServerAuditLog::Current().Since(read, 500, {.accountId = kAli})) {
        read = entry.id;
        if (!entry.unit.empty()) trail[entry.unit] += entry.delta;
      }
    });
  }
  void RestartServer(bool losesPower) {
    const Path data = world.server().dataFolder;
    const TemporaryFolder disk;
    // Only what was on its way to the disk by now arrives.
    if (losesPower) {
      ASSERT_TRUE(world.server().files.FlushPendingWrites(10s));
      std::filesystem::copy(data, disk.path(), std::filesystem::copy_options::recursive);
    }
    world.StopServer();
    if (losesPower) {
      std::filesystem::remove_all(data);
      std::filesystem::copy(disk.path(), data, std::filesystem::copy_options::recursive);
    }
    world.StartServer();
    read = 0;
  }
  std::map<std::string, int64_t> Balances() {
    return In(world.server(), [&] {
      const auto load = [](const char* category) { return PlayerSaveUtility::LoadLong(kAli, category); };
      return std::map<std::string, int64_t>{{"gold", load("Wallet_Gold")},
                                            {"coin", load("Wallet_Coin")},
                                            {"pearl", load("Wallet_Pearl")},
                                            {"item", load("Item_powder")}};
    });
  }
};

}  // namespace

TEST_F(TrailTest, AgreesWithEveryBalance) {
  Random random(11);
  for (int step = 0; step < 400; ++step) {
    const int32_t dice = random.Whole(0, 20);
    if (dice < 10 && client && world.ShipOf(kAli)) {
      Buy(*client, random.Whole(0, 2) ? "powder" : "cannon_60", random.Whole(-1, 5));
    } else if (dice < 16) {
      const Goods::Kind kinds[] = {Goods::Gold, Goods::Pearl, Goods::Coin, Goods::Item};
      const Goods goods = {kinds[random.Whole(0, 4)], random.Whole(-1, 900), "powder"};
      In(world.server(), [&] { Delivery::Give(kAli, {goods, {Goods::Gold, 7}}); });
    } else if (dice < 18) {
      if (client) world.Drop(*std::exchange(client, nullptr));
      world.Run(random.Whole(0, 2) ? 700s : 1s);
    } else if (dice < 19) {
      if (!client) client = &world.Arrive(kAli);
    } else {
      if (client) world.Drop(*std::exchange(client, nullptr));
      ReadTrail();
      RestartServer(random.Whole(0, 2) == 1);
    }
    ReadTrail();
    for (const auto& [unit, balance] : Balances()) ASSERT_EQ(balance, trail[unit]) << unit << " at " << step;
  }
  EXPECT_GT(trail["gold"], 0);
}
