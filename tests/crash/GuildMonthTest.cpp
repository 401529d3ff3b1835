// A guild of 75, most of them ashore, lives through a month: it pays taxes, gives, is paid, builds, takes in
// and sends away; others are founded and end. Each day the server is killed, and what captains, banks and
// builders hold together is always the same.
#include <fstream>
#include <iterator>
#include <set>

#include "Killed.h"
#include "MarketDay.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/GameCalendar.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Preferences.h"
#include "game/economy/Coffer.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "social/Company.h"

namespace {

constexpr int32_t kFirst = Fight::kAli, kMembers = 75, kLast = kFirst + kMembers + 4;
constexpr int32_t kBuilders = 1000;  // where the money for towers goes
constexpr int32_t kSailing[] = {Fight::kAli, Fight::kVeli, 7, 8};

std::vector<GuildData> AllGuilds() {
  const Program& program = Program::Current();
  std::vector<GuildData> guilds;
  for (const Path& file : program.files.FilesIn(program.dataFolder)) {
    if (!file.filename().string().starts_with("guild_")) continue;
    const std::string text = program.files.ReadAllTextOrBackup(file).value();
    if (text != "removed\n") guilds.push_back(GuildData::Read(text));
  }
  return guilds;
}

// Gold and pearls, whoever has them.
std::pair<int64_t, int64_t> AllMoney() {
  std::pair<int64_t, int64_t> all;
  const auto add = [&all](int32_t account) {
    all.first += PlayerSaveUtility::LoadLong(account, "Wallet_Gold");
    all.second += PlayerSaveUtility::LoadLong(account, "Wallet_Pearl");
  };
  for (int32_t account = kFirst; account <= kLast; ++account) add(account);
  add(kBuilders);
  for (const GuildData& guild : AllGuilds()) {
    all.first += guild.bankGold;
    all.second += guild.bankPearl;
  }
  return all;
}

class GuildMonth : public Company {
 public:
  GuildMonth(const Path& folder, int day)
      : Company(folder / "server"), dice_(static_cast<uint32_t>(day)), news_(folder / "news", std::ios::app) {
    world.frameStep = 0.05;
    clients_ = {{kAli, ali}, {kVeli, veli}};
    In(world.server(),
       [&] { Clock::Current().SetUtc(FromUnixSeconds(2'000'000'000) + std::chrono::hours(24) * day); });
    world.Run(100ms);
    In(world.server(), [] { Guilds().leaveApplyCooldownHours = 0; });
  }

  [[noreturn]] void LiveUntilKilled(std::pair<int64_t, int64_t> money) {
    DieAtWork(world.server().files, dice_.Whole(1, 700));
    while (true) {
      const std::string deed = DoSomething();
      news_ << deed << std::endl;
      world.Run(std::chrono::duration<double>(dice_.Whole(1, 10) * 0.05));
      if (In(world.server(), AllMoney) == money) continue;
      std::cerr << "it is not the same after this: " << deed << std::endl;
      _exit(1);
    }
  }

  // Whoever is left pays today's tax, and only once.
  void PayTaxes() {
    world.Run(120s);
    In(world.server(), [] {
      const std::string today = GameCalendar::TodayKey();
      EXPECT_EQ(Program::Current().preferences.GetText("Season_1_Guild_TaxLastDay"), today);
      for (const auto& [id, guild] : Guilds().ServerGetAllGuilds()) {
        for (const GuildMemberData& member : guild.members) {
          if (PlayerSaveUtility::LoadLong(member.accountId, "Wallet_Gold") < 100) continue;
          EXPECT_EQ(PlayerSaveUtility::LoadString(member.accountId, "GuildTaxLastDay"), today);
        }
      }
    });
  }

 private:
  void TestBody() override {}
  static GuildManagerOnline& Guilds() { return *GuildManagerOnline::Instance(); }

  // What was done; empty when it could not be.
  std::string DoSomething() {
    const int32_t captain = kSailing[dice_.Whole(0, std::size(kSailing))];
    if (!clients_[captain]) {
      clients_[captain] = &world.SignIn(captain);
      return "sign-in";
    }
    if (dice_.Chance(0.03f)) {
      world.Drop(*std::exchange(clients_[captain], nullptr));
      return "lost line";
    }
    return In(world.server(), [&] { return Live(captain, dice_.Whole(kFirst, kLast + 1)); });
  }

  std::string Live(int32_t captain, int32_t other) {
    auto& guilds = Guilds();
    const GuildData* guild = guilds.ServerGetPlayerGuild(captain);
    if (!Captain::AtSea(captain)) return "";
    const auto done = [](const std::string& refusal, std::string deed) {
      return refusal.empty() ? deed : std::string();
    };
    if (!guild) {
      if (dice_.Chance(0.5f)) {
        const std::string tag = std::to_string(dice_.Whole(100, 999));
        return done(guilds.ServerCreateGuild({captain, "Ali"}, "Filo " + tag, tag), "founding");
      }
      other = captain;
    }
    const int32_t id = guild ? guild->guildId : 1, officer = guild ? guild->leaderAccountId : 0;
    switch (dice_.Whole(0, 8)) {
      case 0:
      case 1:
        return done(guilds.ServerDonate(captain, dice_.Whole(0, 500'000), dice_.Whole(0, 20)), "donation");
      case 2:
      case 3:
        return done(guilds.ServerPayMember(officer, captain, dice_.Whole(1, 500'000)), "payment");
      case 4:
        return Build(id, dice_.Whole(1, 500'000), dice_.Whole(0, 20)) ? "tower" : "";
      case 5:
        return done(guilds.ServerKickMember(officer, other), "kick");
      case 6:
        if (dice_.Chance(0.3f)) {
          const bool isLast = guild && guild->members.size() == 1;
          std::string refusal;
          PlayerSaveUtility::SaveTogether([&] {
            if (isLast) {  // its pearls end with it
              std::ignore =
                  Coffer::Move(Goods::Pearl, guild->bankPearl, Coffer::World(), Coffer::OfCaptain(kBuilders));
            }
            refusal = guilds.ServerLeaveGuild(captain);
          });
          return done(refusal, isLast ? "end" : "leaving");
        }
        return done(guilds.ServerChangeRank(officer, other, GuildRank::Officer), "promotion");
      default:
        std::ignore = guilds.ServerApplyToGuild({other, "Can"}, 1);
        const GuildData* first = guilds.ServerGetGuildById(1);
        return first ? done(guilds.ServerAcceptApplication(first->leaderAccountId, other), "joining") : "";
    }
  }

  bool Build(int32_t guild, int64_t gold, int64_t pearl) {
    if (!Guilds().WhyNotSpend(guild, gold, pearl).empty()) return false;
    PlayerSaveUtility::SaveTogether([=] {
      for (const auto& [money, amount] : {std::pair(Goods::Gold, gold), std::pair(Goods::Pearl, pearl)})
        std::ignore = Coffer::Move(money, amount, Coffer::World(), Coffer::OfCaptain(kBuilders));
      Guilds().ServerSpendGuildBank(guild, gold, pearl, "Kule");
    });
    return true;
  }

  Random dice_;
  std::map<int32_t, Program*> clients_;
  std::ofstream news_;  // what was done
};

}  // namespace

TEST(GuildMonth, NoCoinIsLostOrDoubled) {
  const TemporaryFolder folder;
  const Path data = folder.path() / "server";
  std::pair<int64_t, int64_t> money;
  {
    const Program server({.dataFolder = data, .showsInterface = false});
    GuildData guild{.guildName = "Kara Bayrak", .guildTag = "KB", .leaderAccountId = kFirst};
    for (int32_t account = kFirst; account <= kLast; ++account) {
      PlayerSaveUtility::SaveLong(account, "Wallet_Gold", account * 54'321);
      PlayerSaveUtility::SaveLong(account, "Wallet_Pearl", 1000);
      PlayerSaveUtility::SaveInt(account, "Level", 5);
      if (account < kFirst + kMembers) guild.members.push_back({account, "Kaptan", 5});
    }
    guild.members[0].rank = GuildRank::Leader;
    server.files.WriteAtomicAsync(data / "guild_1.dat", GuildData::Write(guild));
    money = AllMoney();
  }
  const int days = marketDays * 30 / 200;
  for (int day = 0; day < days; ++day) {
    ASSERT_TRUE(IsKilledWhile(folder.path(), [&] { GuildMonth(folder.path(), day).LiveUntilKilled(money); }))
        << "day " << day;
    const Program next({.dataFolder = data, .showsInterface = false});
    ASSERT_EQ(AllMoney(), money) << "day " << day;
  }
  GuildMonth(folder.path(), days).PayTaxes();

  std::ifstream lines(folder.path() / "news");
  const std::set<std::string> news{std::istream_iterator<std::string>(lines), {}};
  for (const char* deed : {"donation", "payment", "tower", "kick", "promotion", "joining", "leaving", "end"})
    EXPECT_TRUE(news.contains(deed)) << deed;
}
