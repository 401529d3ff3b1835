// Two guilds fight for an island, build towers there, repair them and lose them; they take other tags, end
// and are founded anew. The server is killed again and again while it writes, and whatever it had not written
// yet, the next one finds either all of a deed or nothing: whose the island is, what stands there, and what
// the banks have left. Every client knows the same.
#include <fstream>
#include <iterator>

#include "Killed.h"
#include "MarketDay.h"
#include "base/Format.h"
#include "common/saving/PlayerSaveUtility.h"
#include "islands/Siege.h"

namespace {

constexpr int32_t kCaptains[] = {Fight::kAli, Fight::kVeli};

class SiegeDay : public Siege {
 public:
  SiegeDay(const Path& folder, int day)
      : Siege(folder / "server"),
        dice_(static_cast<uint32_t>(day)),
        known_(folder / "known"),
        news_(folder / "news", std::ios::app) {
    world.frameStep = 0.05;
    In(world.server(), [] {
      GuildManagerOnline::Instance()->leaveApplyCooldownHours = 0;
      Content().ammunition.Find("iron")->damagePerCannon = 200;
      auto& islands = *IslandManager::Instance();
      islands.underAttackSeconds = 2;
      islands.repairTickSeconds = 5;
    });
  }

  // What the last server has left is what it had before its last deed, or after it.
  void Compare() {
    std::ifstream lines(known_);
    std::vector<std::string> known;
    for (std::string line; std::getline(lines, line);) known.push_back(line);
    const std::string found = Now();
    if (known.empty() || std::ranges::count(known, found) > 0) return;
    Fail("it was " + known.front() + "\nor " + known.back() + "\nand is " + found);
  }

  [[noreturn]] void FightUntilKilled() {
    while (true) {
      const int32_t captain = kCaptains[dice_.Whole(0, std::size(kCaptains))];
      const std::string deed = DoSomething(captain);
      if (!deed.empty()) news_ << deed << std::endl;
      Note();
      In(world.server(), [] {  // so that towers are finished
        auto& clock = Clock::Current();
        clock.SetUtc(clock.UtcNow() + 5min);
      });
      Wait(1);
      for (int frames = 0; !DoAllAgree(); ++frames) {
        if (frames > 40) Fail("after " + deed + " a client knows it otherwise than the server:\n" + Now());
        Wait(world.frameStep);
      }
    }
  }

 private:
  void TestBody() override {}
  [[noreturn]] static void Fail(const std::string& what) {
    std::cerr << what << std::endl;
    _exit(1);
  }
  static GuildManagerOnline& Guilds() { return *GuildManagerOnline::Instance(); }

  // In one line, all that must fit together. Gold comes into the banks by itself, with the taxes.
  std::string Now() {
    return In(world.server(), [&] {
      std::string text = OwnerHere();
      for (int32_t slot = 1; slot <= IslandManager::SlotCount; ++slot)
        text += " " + std::to_string(Islands().GetTowerSlotSnapshot(kIsland, slot).towerTier);
      for (const int32_t captain : kCaptains) {
        const GuildData* guild = Guilds().ServerGetPlayerGuild(captain);
        text += guild ? Format(" | {0}{1} {2}", guild->guildId, guild->guildTag, guild->bankPearl) : " | -";
      }
      return text;
    });
  }
  static std::string OwnerHere() {
    const IslandOwner* owner = IslandManager::Instance()->islandOwners.Find(kIsland);
    return owner ? std::to_string(owner->guildId) + owner->guildTag : "0";
  }

  // Each change may be the last one. If not, it is on the disk before the next.
  void Note() {
    const std::string now = Now();
    if (now == noted_) return;
    std::ofstream(known_) << noted_ << '\n' << now << std::endl;
    noted_ = now;
    if (dice_.Chance(0.1f)) {
      std::this_thread::sleep_for(std::chrono::microseconds(dice_.Whole(0, 300)));
      raise(SIGKILL);
    }
    In(world.server(), [] { PlayerSaveUtility::FlushAllAndWait(10s); });
  }
  void Wait(double seconds) {
    for (double passed = 0; passed < seconds; passed += world.frameStep) {
      world.Run(std::chrono::duration<double>(world.frameStep));
      Note();
    }
  }

  // The server's books, its guilds, and what each client knows of the island and its towers.
  bool DoAllAgree() {
    const std::string owner = In(world.server(), OwnerHere);
    const int32_t guildId = In(world.server(), [&] { return Islands().GetOwnerGuildId(kIsland); });
    const GuildData* guild = In(world.server(), [&] { return Guilds().ServerGetGuildById(guildId); });
    if (owner != std::to_string(guildId) + (guild ? guild->guildTag : "")) return false;
    return std::ranges::all_of(std::array{ali, veli}, [&](Program* client) {
      return In(*client, [&] {
        const auto towers = client->scene.All<IslandTowerIdentity>();
        return OwnerHere() == owner && std::ranges::all_of(towers, [&](const IslandTowerIdentity* tower) {
                 return std::to_string(tower->ownerGuildId) + tower->ownerGuildTag.Get() == owner;
               });
      });
    });
  }

  // What was done; empty when it could not be.
  std::string DoSomething(int32_t captain) {
    const GuildData* guild = In(world.server(), [&] { return Guilds().ServerGetPlayerGuild(captain); });
    const bool isOwner = guild && guild->guildId == Islands().GetOwnerGuildId(kIsland);
    if (guild && !isOwner && dice_.Chance(0.8f)) return Attack(captain);
    return In(world.server(), [&]() -> std::string {
      const std::string tag = std::to_string(dice_.Whole(100, 999));
      const auto done = [](const std::string& refusal, const char* deed) {
        return refusal.empty() ? deed : "";
      };
      if (!guild) return done(Guilds().ServerCreateGuild({captain, "Ali"}, "Filo " + tag, tag), "founding");
      const int32_t slot = dice_.Whole(1, IslandManager::SlotCount + 1);
      const int64_t before = guild->bankGold;
      auto& own = Of<PlayerGuildOnline>(captain);
      switch (dice_.Whole(0, 12)) {
        case 0:
          return done(Guilds().ServerLeaveGuild(captain), "end");
        case 1:
          return done(Guilds().ServerChangeTag(captain, tag), "tag");
        case 2:
        case 3:
          return done(Guilds().ServerDonate(captain, 10'000, 100), "donation");
        case 4:
        case 5:
        case 6:
          for (int32_t each = 1; each <= IslandManager::SlotCount && guild->bankGold == before; ++each)
            own.CmdRepairGuildTower(kIsland, each);
          return guild->bankGold < before ? "repair" : "";
        default:
          own.CmdBuildOrChangeGuildTower(kIsland, slot, dice_.Whole(0, 2));
          return guild->bankGold < before ? "tower" : "";
      }
    });
  }

  std::string Attack(int32_t captain) {
    const auto towers = Towers();
    if (towers.empty()) return "";
    IslandTowerIdentity& tower =
        *towers[static_cast<size_t>(dice_.Whole(0, static_cast<int>(towers.size())))];
    const int32_t owner = tower.ownerGuildId;
    In(world.server(), [&] {
      Stats(captain).ServerAdminRestoreFull();
      Of<PlayerAmmoInventoryOnline>(captain).ammoAmounts.Set("iron", 100);
    });
    Arm(captain, dice_.Whole(10, 100));
    Place(captain, 4, tower.object().position().Flat() - Vec2(0, 8));
    Wait(0.2);
    Fight::Attack(captain == kAli ? *ali : *veli, tower);
    Wait(3);
    return Islands().GetOwnerGuildId(kIsland) == owner ? "volley" : "capture";
  }

  Random dice_;
  const Path known_;    // what the next server may find
  std::ofstream news_;  // what was done
  std::string noted_ = Now();
};

}  // namespace

TEST(SiegeDay, EverybodyAgreesWhoseTheIslandIs) {
  const TemporaryFolder folder;
  {
    const Program server({.dataFolder = folder.path() / "server", .showsInterface = false});
    for (const int32_t account : kCaptains) {
      PlayerSaveUtility::SaveLong(account, "Wallet_Gold", 1'000'000'000);
      PlayerSaveUtility::SaveLong(account, "Wallet_Pearl", 1'000'000);
      PlayerSaveUtility::SaveInt(account, "Level", 5);
    }
  }
  for (int day = 0; day < marketDays / 10; ++day) {
    const auto play = [&] {
      SiegeDay siege(folder.path(), day);
      siege.Compare();
      siege.FightUntilKilled();
    };
    ASSERT_TRUE(IsKilledWhile(folder.path(), play)) << "day " << day;
  }
  std::ifstream lines(folder.path() / "news");
  const std::multiset<std::string> news{std::istream_iterator<std::string>(lines), {}};
  for (const char* deed : {"capture", "tower", "repair", "tag", "end"})
    EXPECT_GT(news.count(deed), 0) << deed;
}
