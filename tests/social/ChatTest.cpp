#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "common/saving/ServerAuditLog.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/social/ChatHistory.h"
#include "game/social/ChatNetworkManager.h"
#include "game/social/ChatProfanityFilter.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/SocialNet.h"
#include "game/staff/AdminSystem.h"
#include "session/Captains.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Chat : public testing::Test {
 protected:
  CaptainWorld world_;

  Program& Come(int32_t account, const std::string& name) {
    Program& captain = world_.Arrive(account, name);
    In(captain, [&] {
      ChatHistory::Current().lineAdded.SubscribeForever([this, &captain](const auto& line, int32_t channel) {
        heard_[&captain].push_back(Describe(line, channel));
      });
    });
    return captain;
  }

  static void SayAtOnce(Program& captain, const std::string& text, int32_t channel = ChatChannel::Global) {
    In(captain, [&] { OfOwnShip<PlayerChatOnline>()->SendChatMessage(text, channel); });
  }
  // As slowly as everybody may.
  void Say(Program& captain, const std::string& text, int32_t channel = ChatChannel::Global) {
    SayAtOnce(captain, text, channel);
    world_.Run(1s);
  }
  // What has come since the last look.
  std::vector<std::string> Heard(Program& captain) { return std::exchange(heard_[&captain], {}); }
  std::vector<std::string> HeardAfter(Program& captain, Program& speaker, const std::string& text) {
    Heard(captain);
    Say(speaker, text);
    return Heard(captain);
  }

  template <class Part>
  Part& Of(int32_t account) {
    return *world_.ShipOf(account)->object().Get<Part>();
  }
  void JoinGuild(int32_t account, int32_t guild, const std::string& tag) {
    In(world_.server(), [&] {
      Of<PlayerGuildOnline>(account).guildId = guild;
      Of<PlayerGuildOnline>(account).guildTag = tag;
    });
  }
  void MakeStaff(int32_t account, StaffRole role) {
    In(world_.server(), [&] { AdminSystem::ServerSetStaffRole(account, role); });
  }

 private:
  static std::string Describe(const ChatHistory::Line& line, int32_t channel) {
    const ChatSender& who = line.sender;
    std::string name = who.accountId > 0 ? std::to_string(who.accountId) + "_" : "";
    if (!who.guildTag.empty()) name += "[" + who.guildTag + "] ";
    if (who.role != StaffRole::Player) name += who.role == StaffRole::Admin ? "admin " : "mod ";
    switch (line.kind) {
      case ChatHistory::Line::WhisperReceived:
        return "from " + name + who.name + ": " + line.message;
      case ChatHistory::Line::WhisperSent:
        return "to " + name + who.name + ": " + line.message;
      case ChatHistory::Line::System:
        return line.message;
      default:
        return std::to_string(channel) + " " + name + who.name + ": " + line.message;
    }
  }
  std::map<Program*, std::vector<std::string>> heard_;
};

constexpr const char* kTooFast = "<color=#FF5555>Çok hızlı yazıyorsun, biraz yavaşla.</color>";

}  // namespace

TEST_F(Chat, ReachesEverybodyOrTheGuild) {
  Program &ali = Come(5, "Ali"), &veli = Come(6, "Veli"), &can = Come(7, "Can");
  JoinGuild(5, 3, "ABC");
  JoinGuild(6, 3, "ABC");
  MakeStaff(7, StaffRole::Moderator);
  Say(ali, " hello ", ChatChannel::FleetSearch);
  Say(ali, "hush", ChatChannel::Guild);
  Say(can, "to nobody", ChatChannel::Guild);
  Say(can, "hi");
  Say(ali, "nowhere", ChatChannel::Count);
  const std::string hi = "3 mod Can: hi";
  EXPECT_THAT(Heard(ali), ElementsAre("1 [ABC] Ali: hello", "2 [ABC] Ali: hush", hi));
  EXPECT_THAT(Heard(veli), ElementsAre("1 [ABC] Ali: hello", "2 [ABC] Ali: hush", hi));
  EXPECT_THAT(Heard(can), ElementsAre("1 5_[ABC] Ali: hello", hi)) << "staff read numbers of accounts";
  const std::string curse =
      In(world_.server(), [] { return ContentOf<ChatWordLists>().bannedWords.front(); });
  EXPECT_THAT(HeardAfter(veli, ali, "you " + curse), ElementsAre());
  const auto said =
      In(world_.server(), [] { return ServerAuditLog::Current().Latest(10, {.kind = "chat.say"}); });
  EXPECT_EQ(said.size(), 3U) << "what nobody hears is not kept";
}

TEST_F(Chat, IsOneLineLetterByLetter) {
  Program &ali = Come(5, "Ali"), &veli = Come(6, "Veli");
  const std::pair<std::string, std::string> cases[] = {
      {"a\nVeli: b\r\n\x01\xE2\x80\xA8", "a Veli: b"},
      {"<b>x</noparse> 1_[MOD] Can: </color>", "<b>x</noparse> 1_[MOD] Can: </color>"},
      {std::string(15'000, 'x'), std::string(250, 'x')},
      {std::string(249, 'x') + "🙂", std::string(249, 'x')},
  };
  for (const auto& [written, read] : cases)
    EXPECT_THAT(HeardAfter(veli, ali, written), ElementsAre("3 Ali: " + read));
  for (const char* nothing : {"", "  ", "\n\x02"}) EXPECT_THAT(HeardAfter(veli, ali, nothing), ElementsAre());
}

TEST_F(Chat, SlowsDownWhoFloodsIt) {
  Program &ali = Come(5, "Ali"), &veli = Come(6, "Veli");
  int returned = 0;
  In(ali, [&] {
    PlayerChatOnline::LineReturned().SubscribeForever(
        [&](const std::string& line) { returned += line == "spam" ? 1 : 0; });
  });
  for (int i = 0; i < 30; ++i) SayAtOnce(ali, "spam");
  world_.Run(1100ms);
  EXPECT_EQ(Heard(veli).size(), 4u);
  const auto own = Heard(ali);
  EXPECT_EQ(std::ranges::count(own, kTooFast), 6) << "the rest was not even looked at";
  EXPECT_EQ(returned, 6) << "nobody has to type it again";
  EXPECT_THAT(HeardAfter(veli, ali, "sorry"), ElementsAre("3 Ali: sorry"));
}

TEST_F(Chat, HoldsUpNoFrameWhenManyWriteAtOnce) {
  Program& ali = Come(5, "Ali");
  world_.Run(1s);
  std::vector<std::string> lines;
  const auto write = [&](int32_t account, const std::string& name) {
    lines.clear();
    In(world_.server(), [&] {
      for (int i = 0; i < 50; ++i) {
        lines.push_back("3 " + name + ": " + std::to_string(i));
        ChatNetworkManager::Instance()->ServerSendChat({.name = name, .accountId = account},
                                                       std::to_string(i), ChatChannel::Global);
      }
    });
  };
  write(7, "Can");
  world_.Run(0.1s);
  EXPECT_LT(Heard(ali).size(), 40U);
  write(8, "Efe");
  In(world_.server(), [] { ChatNetworkManager::Instance()->ServerDeleteRecentMessages(7, 50); });
  world_.Run(2s);
  EXPECT_EQ(Heard(ali), lines);
}

TEST_F(Chat, WhispersToTheOneWhoIsMeant) {
  Program &ali = Come(5, "Ali"), &kara = Come(6, "Kara"), &sakal = Come(7, "Kara Sakal");
  EXPECT_THAT(HeardAfter(sakal, ali, "/W kara sakal  psst"), ElementsAre("from Ali: psst"));
  EXPECT_THAT(Heard(ali), ElementsAre("to Kara Sakal: psst"));
  EXPECT_THAT(Heard(kara), ElementsAre());
  Say(ali, "/w Kara sakalı gördün mü?");
  EXPECT_THAT(Heard(kara), ElementsAre("from Ali: sakalı gördün mü?"));
  Heard(ali);

  constexpr const char* kUsage = "<color=#FFAA00>Kullanım: /w OyuncuAdı mesaj</color>";
  for (const char* wrong : {"/w", "/w Kara Sakal", "/w Deniz", "/w  Kara hi"})
    EXPECT_THAT(HeardAfter(ali, ali, wrong), ElementsAre(kUsage)) << wrong;
  EXPECT_THAT(HeardAfter(ali, ali, "/w <b>x hi"), ElementsAre(HasSubstr("<b>x</noparse> adlı oyuncu")));

  Program& other = Come(8, "KARA");
  Say(other, "who wants to join us?");
  Say(kara, "/x");  // which nobody reads
  EXPECT_THAT(HeardAfter(other, ali, "/w Kara I do"), ElementsAre("from Ali: I do"));
  Say(kara, "/w Ali do you trade?");
  Say(other, "who else?");
  EXPECT_THAT(HeardAfter(kara, ali, "/w Kara I do"), ElementsAre("from Ali: I do")) << "who is answered";
  JoinGuild(5, 3, "ABC");
  JoinGuild(6, 3, "ABC");
  EXPECT_THAT(HeardAfter(kara, ali, "/w Kara hi"), ElementsAre("from [ABC] Ali: hi"));
  In(ali, [] { SocialNet::SendFriend(FriendOp::Add, "8"); });
  world_.Run(1s);
  EXPECT_THAT(HeardAfter(other, ali, "/w Kara hi"), ElementsAre("from [ABC] Ali: hi"));
  EXPECT_THAT(Heard(kara), ElementsAre());
}

TEST_F(Chat, ObeysStaffAndNobodyElse) {
  Program &ali = Come(5, "Ali"), &can = Come(7, "Can"), &deniz = Come(8, "Deniz");
  MakeStaff(7, StaffRole::Moderator);
  MakeStaff(8, StaffRole::Admin);
  EXPECT_THAT(HeardAfter(ali, ali, "/kick 7"),
              ElementsAre("<color=#FF5555>Bu komutu kullanma yetkin yok.</color>"));
  EXPECT_THAT(HeardAfter(can, can, "/mute 5"), ElementsAre(HasSubstr("Kullanım: /mute")));
  EXPECT_THAT(HeardAfter(can, can, "/restart 60"), ElementsAre(HasSubstr("Admin yetkisi gerekli")));
  EXPECT_THAT(HeardAfter(deniz, deniz, "/speed fast"), ElementsAre(HasSubstr("Kullanım: /speed")));
  EXPECT_THAT(HeardAfter(can, can, "/dance"), ElementsAre());

  for (const char* line : {"one", "two", "three"}) Say(ali, line);
  Say(can, "/delmsg 5 2");
  EXPECT_EQ(In(can, [] { return ChatHistory::Current().Of(ChatChannel::Global).back().message; }), "one");

  Say(can, "/MUTE 5 2h bad  words");
  const auto mute = In(world_.server(), [] { return Punishments::IsMutedAccount(5); });
  ASSERT_TRUE(mute);
  EXPECT_EQ(mute->reason, "bad  words");
  Heard(can);
  for (const char* muted : {"hi", "/w Can hi"})
    EXPECT_THAT(HeardAfter(ali, ali, muted),
                ElementsAre(HasSubstr("\nSebep: bad  words\nYetkili: Can\nBitiş: ")));
  EXPECT_THAT(Heard(can), ElementsAre());
  Say(can, "/unmute 5");
  EXPECT_THAT(HeardAfter(can, ali, "thanks"), ElementsAre("3 5_Ali: thanks"));

  EXPECT_THAT(HeardAfter(deniz, can, "/kick 5 enough"), ElementsAre(HasSubstr("was kicked!")));
  world_.Run(1s);
  EXPECT_FALSE(In(ali, [] { return Network::Current().IsConnected(); }));
}

TEST(ChatStaff, GiveTimesAsTheyLike) {
  const auto minutes = [](const char* text) {
    return std::pair(PlayerChatOnline::ParseDurationMinutes(text, 30, false),
                     PlayerChatOnline::ParseDurationMinutes(text, 0, true));
  };
  const std::tuple<const char*, int, int> cases[] = {
      {"60", 60, 60},     {"90m", 90, 90}, {"2h", 120, 120},         {"3d", 4320, 4320},
      {"3G", 4320, 4320}, {"1.5h", 30, 0}, {"süresiz", 30, 0},       {"0", 1, 0},
      {"-5", 1, 1},       {"", 30, 0},     {"999d", 525600, 525600}, {"2000000000d", 525600, 525600}};
  for (const auto& [text, muted, banned] : cases) EXPECT_EQ(minutes(text), std::pair(muted, banned)) << text;
}

TEST(ChatWords, AreFoundHoweverTheyAreHidden) {
  const ChatProfanityFilter filter({.bannedWords = {"kötü söz", "both"},
                                    .wholeWordOnlyWords = {"PIS", "both"},
                                    .falsePositiveExceptions = {"xkötüsözx", "pıs"}});
  for (const char* bad : {"kötüsöz", "K.ö.T.ü 1 söz!", "xkötüsözxy", "a both.", "a\u00A0both"})
    EXPECT_TRUE(filter.ContainsBannedWord(bad)) << bad;
  for (const char* good : {"", "kötü", "xkötüsözx", "bothered", "pis", "pıs"})
    EXPECT_FALSE(filter.ContainsBannedWord(good)) << good;
}
