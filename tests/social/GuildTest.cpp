#include <gmock/gmock.h>

#include "Company.h"
#include "base/Files.h"
#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

using testing::ElementsAre, testing::HasSubstr, testing::Pair, testing::StartsWith;
using Guild = PlayerGuildOnline;

struct GuildTest : Company {
  static constexpr int32_t kCan = 8;
  Program* can = nullptr;
  std::map<Program*, std::string> notice;  // what each of them has read last

  GuildTest() {
    can = &Come(kCan, "Can");
    for (Program* client : {ali, veli, can}) Read(*client);
    In(world.server(), [&] {
      for (const int32_t account : {kAli, kVeli, kCan}) {
        Of<PlayerLevelOnline>(account).currentLevel = 4;
        Of<PlayerWalletOnline>(account).ServerSetCurrencies(1000, 100);
      }
    });
  }
  void Read(Program& client) {
    In(client, [&] {
      Network::Current().OnMessageFromServer<ServerNotice>(
          [this, &client](const ServerNotice& each) { notice[&client] = each.text; });
    });
  }

  // What the captain reads after a request.
  template <auto Request, class... Arguments>
  std::string Ask(Program& client, Arguments... arguments) {
    notice[&client].clear();
    In(client, [&] { Own(client).template ToServer<Request>(arguments...); });
    world.Run(300ms);
    return notice[&client];
  }
  // As his own client knows it.
  static Guild& Own(Program& client) {
    return In(client, []() -> Guild& { return *Network::Current().localPlayer()->object().Get<Guild>(); });
  }
  static PlayerGuildBooksOnline& Books(Program& client) {
    return *Own(client).Sibling<PlayerGuildBooksOnline>();
  }
  std::string Found(Program& client, std::string name, std::string tag) {
    In(world.server(), [] { Clock::Current().Advance(61); });
    return Ask<&Guild::CmdCreateGuild>(client, std::move(name), std::move(tag));
  }
  void Join(Program& client, int32_t account, Program& officer, int32_t guild = 1) {
    ASSERT_EQ(Ask<&Guild::CmdApplyToGuild>(client, guild), "Başvurun gönderildi!");
    ASSERT_EQ(Ask<&Guild::CmdAcceptApplication>(officer, account), "Üye kabul edildi.");
  }
  int64_t GoldOf(int32_t account) { return Of<PlayerWalletOnline>(account).gold; }
};

}  // namespace

TEST_F(GuildTest, CaptainsFindOneJoinRiseAndGo) {
  EXPECT_EQ(Found(*ali, "  Kara   Bayrak! ", "kbyz"), "Filo oluşturuldu!");
  EXPECT_EQ(Ask<&Guild::CmdCreateGuild>(*ali, "Kara", "KB"), "Çok sık filo kuramazsın, biraz bekle.");
  EXPECT_EQ(Own(*ali).guildName.Get(), "Kara Bayrak");
  EXPECT_EQ(Own(*ali).guildRank.Get(), GuildRank::Leader);
  EXPECT_EQ(In(*veli,
               [&] {
                 for (const Guild* each : veli->scene.All<Guild>()) {
                   if (Captain::Of(each->object()).account == kAli) return each->guildTag.Get();
                 }
                 return std::string("not seen");
               }),
            "KBY");

  EXPECT_EQ(Found(*can, "Mavi", "MV"), "Filo oluşturuldu!");
  Ask<&Guild::CmdSearchGuilds>(*veli, "bayrak");
  ASSERT_EQ(Own(*veli).searchResults.size(), 1);
  EXPECT_EQ(Ask<&Guild::CmdApplyToGuild>(*veli, 1), "Başvurun gönderildi!");
  EXPECT_EQ(Books(*veli).pendingGuildId, 1);
  EXPECT_EQ(Ask<&Guild::CmdApplyToGuild>(*veli, 2),
            "Zaten başka bir filoya başvurdun — önce onu iptal etmen gerekiyor.");
  Ask<&Guild::CmdSearchGuilds>(*veli, "mavi");
  EXPECT_EQ(Own(*veli).searchResults[0].guildId, 1) << "where he has applied comes first";

  const int32_t edition = Books(*ali).guildEdition;
  EXPECT_EQ(Books(*ali).applicationCount, 1) << "the leader hears of it by himself";
  EXPECT_EQ(Ask<&Guild::CmdAcceptApplication>(*ali, kVeli), "Üye kabul edildi.");
  EXPECT_EQ(Books(*ali).applicationCount, 0);
  EXPECT_GT(Books(*ali).guildEdition, edition);
  EXPECT_EQ(Own(*veli).guildId, 1) << "while he is at sea";
  EXPECT_THAT(notice[veli], HasSubstr("Filo vergisi"));
  EXPECT_EQ(Ask<&Guild::CmdChangeMemberRank>(*veli, kAli, 0), "Sadece lider yapabilir.");
  EXPECT_EQ(Ask<&Guild::CmdChangeMemberRank>(*ali, kVeli, 1), "Üye Yardımcı'ya yükseltildi.");
  EXPECT_EQ(Own(*veli).guildRank.Get(), GuildRank::Officer);
  EXPECT_EQ(Ask<&Guild::CmdKickMember>(*veli, kAli), "Bu üyeyi atma yetkin yok.");

  EXPECT_EQ(Ask<&Guild::CmdLeaveGuild>(*ali), "Filodan çıktın.");
  EXPECT_EQ(Own(*ali).guildId, 0);
  EXPECT_EQ(Own(*veli).guildRank.Get(), GuildRank::Leader) << "somebody has to lead";
  EXPECT_THAT(notice[veli], HasSubstr("yeni lider sensin")) << "and knows that it is him";
  EXPECT_EQ(Ask<&Guild::CmdApplyToGuild>(*ali, 1),
            "Filodan ayrıldığın ya da atıldığın için 24 saat 0 dakika boyunca hiçbir filoya başvuramazsın.");

  In(world.server(), [] { GuildManagerOnline::Instance()->leaveApplyCooldownHours = 0; });
  Join(*ali, kAli, *veli);
  EXPECT_EQ(Ask<&Guild::CmdRejectApplication>(*ali, kCan), "Yetki yok.");
  EXPECT_EQ(Ask<&Guild::CmdKickMember>(*veli, kAli), "Üye filodan atıldı.");
  EXPECT_EQ(notice[ali], "Filodan atıldın.");
  EXPECT_EQ(Own(*ali).guildId, 0);
  Ask<&Guild::CmdRequestMemberList>(*veli);
  ASSERT_EQ(Own(*veli).members.size(), 1);
  EXPECT_TRUE(Own(*veli).members[0].isOnline);
  Ask<&Guild::CmdRequestLogs>(*veli);
  EXPECT_EQ(Own(*veli).logs[0].memberName, "Ali");
  EXPECT_EQ(Own(*veli).logs[0].action, "Filodan atıldı");
}

TEST_F(GuildTest, MembersDecideNothingAndTheSeventySixthStaysOut) {
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  Join(*veli, kVeli, *ali);
  ASSERT_EQ(Ask<&Guild::CmdApplyToGuild>(*can, 1), "Başvurun gönderildi!");
  EXPECT_EQ(Ask<&Guild::CmdAcceptApplication>(*veli, kCan), "Yetki yok.");
  EXPECT_EQ(Ask<&Guild::CmdSetTax>(*veli, 1), "Yetki yok.");
  In(world.server(), [] {
    auto& guilds = *GuildManagerOnline::Instance();
    for (int32_t account = 101; guilds.ServerGetGuildById(1)->members.size() < 75; ++account) {
      ASSERT_EQ(guilds.ServerApplyToGuild({account, "Biri"}, 1), "");
      ASSERT_EQ(guilds.ServerAcceptApplication(kAli, account), "");
    }
  });
  EXPECT_EQ(Ask<&Guild::CmdAcceptApplication>(*ali, kCan), "Filo dolu.");
  EXPECT_EQ(Own(*can).guildId, 0);
  Ask<&Guild::CmdLeaveGuild>(*ali);
  EXPECT_EQ(Own(*veli).guildRank.Get(), GuildRank::Leader) << "who came first has its money, and no stranger";
}

TEST_F(GuildTest, NamesAreCleanAndNobodyElses) {
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  const struct {
    const char *name, *tag, *answer;
  } cases[] = {{"a<b", "A", "Filo adı en az 3 karakter."},
               {"Deniz", "[A]", "Filo tagı en az 2 karakter."},
               {"KARA bayrak", "DZ", "Bu filo adı kullanımda."},
               {"Deniz", "kb", "Bu tag kullanımda."},
               {"Deniz", "MODA", "Bu tag kullanımda."},
               {"Yirmi harften uzun bir ad", "çğ1", "Filo oluşturuldu!"}};
  for (const auto& [name, tag, answer] : cases) EXPECT_EQ(Found(*veli, name, tag), answer) << name;
  EXPECT_EQ(Own(*veli).guildName.Get(), "Yirmi harften uzun b");
  EXPECT_EQ(Own(*veli).guildTag.Get(), "ÇĞ1");

  EXPECT_EQ(Ask<&Guild::CmdChangeName>(*veli, "kara bayrak"), "Bu filo adı kullanımda.");
  EXPECT_EQ(Ask<&Guild::CmdChangeName>(*veli, "Deniz"), "Filo adı güncellendi.");
  for (const char* moderator : {"mod", "M0D", "МОD", "ΜΟd"})
    EXPECT_EQ(Ask<&Guild::CmdChangeTag>(*veli, moderator), "Bu tag kullanımda.") << moderator;
  EXPECT_EQ(Ask<&Guild::CmdChangeTag>(*veli, "dz"), "Tag güncellendi.");
  EXPECT_EQ(Own(*veli).guildTag.Get(), "DZ");

  // The guild's list follows its members.
  In(world.server(), [&] {
    auto& profile = Of<PlayerShipProfileOnline>(kVeli);
    profile.ServerRenameByStaff("Deli Veli", "Can");
    Of<PlayerLevelOnline>(kVeli).ServerAdminSetMaxLevel();
  });
  Ask<&Guild::CmdRequestMemberList>(*veli);
  EXPECT_EQ(Own(*veli).members[0].playerName, "Deli Veli");
  EXPECT_EQ(Own(*veli).members[0].level, 12);
}

TEST_F(GuildTest, GuildsAreAlliedWhenBothSaySo) {
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  ASSERT_EQ(Found(*veli, "Mavi Deniz", "MD"), "Filo oluşturuldu!");
  const auto areAllied = [&] {
    return In(world.server(), [&] { return Guild::AreAllied(Ship(kAli), Ship(kVeli)); }) && In(*ali, [&] {
             const auto all = ali->scene.All<PlayerShipProfileOnline>();
             const auto other = std::ranges::find(all, kVeli, &PlayerShipProfileOnline::CaptainsAccount);
             return Guild::AreAllied(Own(*ali).object(), (*other)->object());
           });
  };
  EXPECT_EQ(Ask<&Guild::CmdSetRelation>(*ali, " md ", true), "Dost eklendi.");
  EXPECT_THAT(Books(*ali).friendTags.Get(), ElementsAre("MD"));
  EXPECT_FALSE(areAllied());
  EXPECT_EQ(Ask<&Guild::CmdSetRelation>(*veli, "KB", true), "Dost eklendi.");
  EXPECT_TRUE(areAllied());
  EXPECT_EQ(Ask<&Guild::CmdChangeTag>(*veli, "MDZ"), "Tag güncellendi.");
  EXPECT_FALSE(areAllied()) << "nobody knows that tag";
  EXPECT_EQ(Ask<&Guild::CmdChangeTag>(*veli, "MD"), "Tag güncellendi.");
  EXPECT_TRUE(areAllied()) << "he had only mistyped it";
  Ask<&Guild::CmdChangeTag>(*veli, "MD");
  EXPECT_TRUE(areAllied()) << "he had it all the time";
  Ask<&Guild::CmdSetRelation>(*ali, "MDZ", true);
  for (const char* tag : {"MDZ", "MDX", "MD"}) Ask<&Guild::CmdChangeTag>(*veli, tag);
  EXPECT_TRUE(areAllied()) << "friends who follow each change remain";
  Ask<&Guild::CmdRemoveRelation>(*ali, "MDZ");
  EXPECT_EQ(Ask<&Guild::CmdSetRelation>(*veli, "KB", false), "Düşman eklendi.");
  EXPECT_FALSE(areAllied());
  for (const char* tag : {"KBY", "KB"}) Ask<&Guild::CmdChangeTag>(*ali, tag);
  EXPECT_THAT(Books(*veli).enemyTags.Get(), ElementsAre("KB"));
  EXPECT_THAT(Books(*veli).friendTags.Get(), ElementsAre());
  Ask<&Guild::CmdRemoveRelation>(*veli, "kb");
  EXPECT_THAT(Books(*veli).enemyTags.Get(), ElementsAre());
  EXPECT_NE(Ask<&Guild::CmdSetRelation>(*ali, "KB", true), "Dost eklendi.") << "that is his own";

  const int32_t edition = Books(*ali).guildEdition;
  In(world.server(), [] {
    for (const bool isFriend : {true, false, true})
      EXPECT_EQ(GuildManagerOnline::Instance()->ServerSetRelation(kVeli, "KB", isFriend), "");
  });
  world.Run(300ms);
  EXPECT_THAT(Books(*ali).alliedTags.Get(), ElementsAre("MD"));
  EXPECT_EQ(Books(*ali).guildEdition, edition + 1) << "who keeps changing his mind slows nobody";
  Ask<&Guild::CmdLeaveGuild>(*veli);
  EXPECT_THAT(Books(*ali).alliedTags.Get(), ElementsAre());
  ASSERT_EQ(Found(*can, "Yeni Deniz", "MD"), "Filo oluşturuldu!");
  EXPECT_THAT(Books(*ali).friendTags.Get(), ElementsAre()) << "a new guild is nobody's friend";
  Ask<&Guild::CmdSetRelation>(*ali, "MD", true);
  Ask<&Guild::CmdChangeTag>(*can, "YD");
  In(world.server(), [] {
    EXPECT_EQ(GuildManagerOnline::Instance()->ServerCreateGuild({kVeli, "Veli"}, "Mavi Deniz", "MD"), "");
  });
  world.Run(1s);
  EXPECT_THAT(Books(*ali).friendTags.Get(), ElementsAre()) << "nor one whose tag another has given up";
}

TEST_F(GuildTest, MatesRepairEachOtherButNotInADuel) {
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  Join(*veli, kVeli, *ali);
  Join(*can, kCan, *ali);
  Place(kCan, 3, kMiddle + Vec2(3, 3));
  const auto repairs = [&](Program& mate, int32_t captain) {
    In(world.server(), [&] { Stats(captain).currentHp = 500; });
    const NetworkRef ship = NetworkRef::To(Stats(captain));
    In(mate,
       [&] { Own(mate).Sibling<PlayerRepairOnline>()->ToServer<&PlayerRepairOnline::CmdRepairAlly>(ship); });
    world.Run(300ms);
    return Stats(captain).currentHp > 500;
  };
  EXPECT_TRUE(repairs(*can, kVeli));
  EXPECT_FALSE(repairs(*can, kVeli)) << "or nobody could sink two who stay together";
  world.Run(20s);
  Answer(*ali, DuelOp::Challenge, "Veli");
  In(*veli, [] { SocialNet::AcceptDuel(); });
  ASSERT_EQ(News(*veli), "DUEL_STARTED");
  EXPECT_FALSE(repairs(*ali, kVeli));
  EXPECT_FALSE(repairs(*can, kVeli));
  EXPECT_THAT(notice[can], HasSubstr("Düellodaki gemi")) << "he waits for the end";
}

TEST_F(GuildTest, TheBankTakesAndPays) {
  EXPECT_EQ(Ask<&Guild::CmdDonate>(*ali, 10, 0), "Bir filoya üye değilsin.");
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  Join(*veli, kVeli, *ali);
  In(world.server(), [&] { Of<PlayerLevelOnline>(kVeli).currentLevel = 3; });
  EXPECT_EQ(Ask<&Guild::CmdDonate>(*veli, 10, 0), "Bağış yapabilmek için en az 4. seviye olmalısın.");
  EXPECT_EQ(Ask<&Guild::CmdDonate>(*ali, 1001, 0), "Yeterli altın yok.");
  EXPECT_EQ(Ask<&Guild::CmdDonate>(*ali, 10, 101), "Yeterli inci yok.");
  EXPECT_EQ(Ask<&Guild::CmdDonate>(*ali, -10, 20), "");
  EXPECT_EQ(GoldOf(kAli), 1000);
  EXPECT_EQ(Ask<&Guild::CmdDonate>(*ali, 600, 30), "Bağış yapıldı.");
  EXPECT_EQ(GoldOf(kAli), 400);
  EXPECT_EQ(Books(*veli).guildBankGold, 600) << "each member sees it";
  EXPECT_EQ(Books(*veli).guildBankPearl, 30);

  EXPECT_EQ(Ask<&Guild::CmdPayMember>(*veli, kVeli, 100), "Yetki yok.");
  EXPECT_EQ(Ask<&Guild::CmdPayMember>(*ali, kCan, 100), "Hedef filo üyesi değil.");
  EXPECT_EQ(Ask<&Guild::CmdPayMember>(*ali, 99, 100), "Hedef oyuncu çevrimiçi değil, ödeme yapılamadı.");
  EXPECT_EQ(Ask<&Guild::CmdPayMember>(*ali, kVeli, 601), "Banka yetersiz.");
  EXPECT_EQ(Ask<&Guild::CmdPayMember>(*ali, kVeli, 200), "Ödeme yapıldı.");
  EXPECT_EQ(GoldOf(kVeli), 1200);
  EXPECT_EQ(HudUi::Unpack(notice[veli]), "Ali sana filo kasasından 200 altın ödedi.");
  EXPECT_EQ(Ask<&Guild::CmdSetTax>(*ali, 40), "Vergi %15 olarak ayarlandı.");

  Ask<&Guild::CmdLeaveGuild>(*veli);
  EXPECT_EQ(GoldOf(kVeli), 1200);
  Ask<&Guild::CmdLeaveGuild>(*ali);
  EXPECT_EQ(GoldOf(kAli), 800) << "the last one takes along what is left";
  EXPECT_EQ(Of<PlayerWalletOnline>(kAli).pearl, 70) << "pearls pass to nobody";
  Ask<&Guild::CmdSearchGuilds>(*veli, "");
  EXPECT_TRUE(Own(*veli).searchResults.empty()) << "and the guild is no more";
}

TEST_F(GuildTest, YoungOnesAreFoundAmongHundreds) {
  constexpr size_t kGuilds = 500;
  In(world.server(), [] {
    auto& guilds = *GuildManagerOnline::Instance();
    for (int32_t i = 100; i < 100 + static_cast<int32_t>(kGuilds); ++i)
      ASSERT_EQ(guilds.ServerCreateGuild({i, "Biri"}, Format("Filo {0}", i), std::to_string(i)), "");
  });
  Ask<&Guild::CmdSearchGuilds>(*veli, "");
  EXPECT_EQ(Own(*veli).searchResults.size(), kGuilds);
}

TEST_F(GuildTest, OnlyMatesHearACallForHelp) {
  std::map<Program*, std::string> heard;
  for (Program* client : {ali, veli, can}) {
    In(*client, [&] {
      Guild::HelpCalled().SubscribeForever([&, client](const std::string& text) { heard[client] = text; });
    });
  }
  Ask<&Guild::CmdCallForHelp>(*ali);
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  Join(*veli, kVeli, *ali);
  Ask<&Guild::CmdCallForHelp>(*veli);
  EXPECT_THAT(heard, ElementsAre(Pair(ali, StartsWith("Veli, 3/1 "))));
}

TEST_F(GuildTest, TaxesComeOnceADay) {
  const struct {
    int64_t gold;
    int32_t percent;
    int64_t tax;
  } cases[] = {{1234, 5, 61}, {19, 5, 0}, {20, 5, 1}, {INT64_MAX, 15, INT64_MAX / 100 * 15 + 1}, {-5, 5, 0}};
  for (const auto& [gold, percent, tax] : cases)
    EXPECT_EQ(GuildManagerOnline::TaxOf(gold, percent), tax) << gold;

  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  Join(*veli, kVeli, *ali);
  world.Drop(*veli);
  const auto nextDay = [&] {
    In(world.server(), [&] {
      Clock::Current().SetUtc(Clock::Current().UtcNow() + 24h);
      if (auto* ship = world.ShipOf(kVeli)) ship->object().Destroy();  // he is ashore
    });
    world.Run(62s);
  };
  nextDay();
  EXPECT_EQ(GoldOf(kAli), 950);
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadLong(kVeli, "Wallet_Gold"); }), 950);
  EXPECT_EQ(Books(*ali).guildBankGold, 100);
  for (const auto by : {-4h, 4h}) {  // the clock is put back over nine, and put right
    In(world.server(), [by] { Clock::Current().SetUtc(Clock::Current().UtcNow() + by); });
    world.Run(62s);
    EXPECT_EQ(Books(*ali).guildBankGold, 100);
  }
  // As after a server that died before all had been asked.
  In(world.server(), [] { Program::Current().preferences.Delete("Season_1_Guild_TaxLastDay"); });
  world.Run(62s);
  EXPECT_EQ(Books(*ali).guildBankGold, 100);
  nextDay();
  EXPECT_EQ(Books(*ali).guildBankGold, 100 + 47 + 47);
  EXPECT_EQ(notice[ali], "Vergi: 47 Altın");
  Program& returned = world.Arrive(kVeli, "Veli");
  world.Run(1s);
  EXPECT_THAT(CaptainWorld::ScreenOf(returned), HasSubstr("tüm altınından %5"))
      << "whoever comes back learns where his gold has gone";
}

TEST_F(GuildTest, MembersHearWhenTheTaxRises) {
  ASSERT_EQ(Found(*ali, "Kara Bayrak", "KB"), "Filo oluşturuldu!");
  Join(*veli, kVeli, *ali);
  const auto news = [&](int32_t percent) {
    notice[veli].clear();
    EXPECT_THAT(Ask<&Guild::CmdSetTax>(*ali, percent), StartsWith("Vergi %"));
    world.Run(1s);
    return notice[veli];
  };
  EXPECT_EQ(news(1), "");
  EXPECT_THAT(news(15), HasSubstr(GuildManagerOnline::TaxNotice({.taxPercent = 15})));
  EXPECT_EQ(news(15), "");
}

// As servers have written it before this one, with a member listed twice and a piece that is none.
TEST(GuildFile, OfAnOlderServerIsRead) {
  const std::string old =
      "Kara Bayrak\r\nKB\r\n12\r\nAli\r\n05.03.2026\r\n700\r\n30\r\n9\r\n13:Veli:1:6;14:Can:0;13:Ve:0;x:1\r\n"
      "MD,DZ\r\n\r\n01.06 12:00\x1f"
      "Veli\x1f+5 Altın\x1f"
      "1780000000\x1e"
      "31.05 10:00\x1f?\x1f+1 Altın\r\n"
      "15:Oya:3;14:Can:2\r\n";
  const GuildData guild = GuildData::Read(old);
  EXPECT_EQ(GuildData::Write(guild),
            "Kara Bayrak\nKB\n12\nAli\n05.03.2026\n700\n30\n9\n13:Veli:0:6;14:Can:0:1;12:Ali:2:1\nMD,DZ\n\n"
            "01.06 12:00\x1f"
            "Veli\x1f+5 Altın\x1f"
            "1780000000\x1e"
            "31.05 10:00\x1f?\x1f+1 Altın\x1f"
            "0\n"
            "15:Oya:3\n");
  EXPECT_EQ(GuildData::Write(GuildData::Read(GuildData::Write(guild))), GuildData::Write(guild));
  for (const size_t lost : {1, 40, 150}) EXPECT_ANY_THROW(GuildData::Read(old.substr(0, old.size() - lost)));
}

TEST(GuildFile, LosesAtTheStartWhatIsOutOfDate) {
  const TemporaryFolder folder;
  const int64_t now = ToUnixSeconds(*ParseTime("2026-06-15", "yyyy-MM-dd"));  // the world's first day
  const auto write = [&folder](int number, const GuildData& guild) {
    WriteFile(folder.path() / Format("guild_{0}.dat", number), GuildData::Write(guild));
  };
  write(1, {.guildName = "Kara Bayrak",
            .guildTag = "KB",
            .leaderAccountId = 7,
            .applications = {{8, "Veli"}, {9, "Can"}},
            .logs = {{"", "", "young", now - 5 * 24 * 3600}, {"", "", "old", now - 7 * 24 * 3600}}});
  GuildData large = {.guildName = "Mavi Deniz", .guildTag = "MD", .leaderAccountId = 8};
  large.logs.assign(GuildManagerOnline::MaxMembers, {"", "Can", "Vergi: 5 Altın", now});
  large.logs.push_back({"", "Veli", "Üyeye ödeme: 900 Altın (ID:9)", now - 3600});
  large.logs.resize(large.logs.size() + GuildData::MaxGuildLogEntries);  // an older file has no times
  write(2, large);
  CaptainWorld world(CaptainWorld::NothingElse, folder.path());
  world.Run(1s);
  const auto logsOf = [&world](int32_t id) {
    return In(world.server(),
              [id] { return GuildManagerOnline::Instance()->ServerGetGuildById(id)->GetLogSnapshots(); });
  };
  const auto logs = logsOf(1);
  ASSERT_EQ(logs.size(), 1);
  EXPECT_EQ(logs[0].action, "young");
  EXPECT_THAT(logsOf(2).back().action, StartsWith("Üyeye ödeme")) << "a day's taxes push nothing else out";
  const GuildData guild =
      In(world.server(), [] { return *GuildManagerOnline::Instance()->ServerGetGuildById(1); });
  ASSERT_EQ(guild.applications.size(), 1) << "who has a guild wants no other";
  EXPECT_EQ(guild.applications[0].playerName, "Can");
}
