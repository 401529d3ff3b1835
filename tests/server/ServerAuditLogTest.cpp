#include "common/saving/ServerAuditLog.h"

#include <gmock/gmock.h>
#include <sys/statvfs.h>

#include "base/Json.h"
#include "base/Log.h"
#include "support/ServerProgram.h"

using testing::ElementsAre;

namespace {

std::atomic<uint64_t> bytesLeft = 1 << 30;

}  // namespace

extern "C" int statvfs(const char*, struct statvfs* disk) noexcept {
  *disk = {.f_frsize = 1, .f_blocks = 1 << 30, .f_bavail = bytesLeft};
  return 0;
}

namespace {

struct AuditLog : testing::Test {
  TemporaryFolder folder;
  const Path audit = folder.path() / "audit";
  ServerProgram server{folder.path(), {"-AUDITMAXMB", "64"}};
  ServerAuditLog& log = ServerAuditLog::Current();

  static void Say(std::string_view message, int account = 7) {
    ServerAuditLog::Log("staff.note", AuditSeverity::Info, account, "Ali", message);
  }
  static void Pay(int account, std::string_view currency, int64_t delta, std::string_view source) {
    const std::string data = R"({"cur":")" + std::string(currency) + R"(","delta":)" + std::to_string(delta) +
                             R"(,"src":")" + std::string(source) + R"("})";
    ServerAuditLog::LogTx("money." + std::string(currency), AuditSeverity::Info, account, "Ali", "", "", data,
                          currency, delta);
  }
  static std::vector<std::string> Messages(const ServerAuditLog::Entries& entries) {
    std::vector<std::string> messages;
    for (const auto& entry : entries) messages.push_back(entry.message);
    return messages;
  }
  std::vector<std::string> Search(const ServerAuditLog::Filter& filter, int days = 31, int limit = 100) {
    ServerAuditLog::ScanInfo info;
    return Messages(log.SearchDisk(filter, days, limit, info));
  }
  std::vector<std::string> FileNames() const {
    std::vector<std::string> names;
    for (const Path& each : ListFiles(audit)) names.push_back(each.filename());
    return names;
  }
};

}  // namespace

TEST_F(AuditLog, WritesALineForEachEventAndReadsItBack) {
  ServerAuditLog::Log("login.rejected", AuditSeverity::Alert, 7, "Ş\"l\\y",
                      "1\n2\xE2\x80\xA8" + std::string(500, 'x'), "staff:Can", R"({"why":"a}\"b"})");
  log.Flush();
  const std::string line = *ReadFile(audit / "audit-2026-06-15.jsonl");
  EXPECT_EQ(line, R"({"id":1,"t":1781524800000,"kind":"login.rejected","sev":3,"acc":7,"name":"Ş\"l\\y",)"
                  R"("actor":"staff:Can","msg":"1\n2\u2028)" +
                      std::string(396, 'x') + R"(","cat":"security","data":{"why":"a}\"b"}})" + "\n");
  ServerAuditLog::Entry read;
  ASSERT_TRUE(ServerAuditLog::TryParseLine(line, read));
  EXPECT_EQ(read.playerName, "Ş\"l\\y");
  EXPECT_EQ(read.message, log.Latest(1, {})[0].message);
  EXPECT_EQ(ServerAuditLog::ExtractDataString(read.dataJson, "why"), "a}\"b");
}

TEST_F(AuditLog, ReadsWhatOthersMayHaveWritten) {
  ServerAuditLog::Entry entry;
  ASSERT_TRUE(ServerAuditLog::TryParseLine(
      R"( { "new":[1,{"a":"]"}], "sev": 9, "kind" : "money.gold", "name":null, "msg":"\uD83D\uDEA2 \u015f", "data": {"x":{"delta":1},"cur":"gold","delta":-5} } rest)",
      entry));
  EXPECT_EQ(entry.severity, AuditSeverity::Alert);
  EXPECT_EQ(entry.message, "🚢 ş");
  EXPECT_EQ(entry.category, "money");
  EXPECT_EQ(entry.unit, "gold");
  EXPECT_EQ(entry.delta, -5);
  for (const char* bad : {"", "{", "[]", R"({"id":1)", R"({"msg":"a)", R"({"msg":"\q"})", R"({"msg":"\u12"})",
                          R"({"data":{"a":1})", R"({"a":})", R"({"a" 1})"}) {
    EXPECT_FALSE(ServerAuditLog::TryParseLine(bad, entry)) << bad;
  }
}

TEST_F(AuditLog, KeepsTheNewestEventsInMemory) {
  for (int i = 1; i <= 20'001; ++i) Say(std::to_string(i), i % 2 ? 7 : 8);
  EXPECT_EQ(log.TotalEvents(), 20'001);
  EXPECT_THAT(Messages(log.Latest(2, {})), ElementsAre("20001", "20000"));
  EXPECT_THAT(Messages(log.ForAccount(8, 2)), ElementsAre("20000", "19998"));
  EXPECT_THAT(Messages(log.Since(0, 2, {})), ElementsAre("2", "3")) << "the first one has gone";
  EXPECT_THAT(Messages(log.Since(19'999, 500, {.accountId = 7})), ElementsAre("20001"));
  EXPECT_TRUE(log.Since(99'999, 500, {}).empty());
  EXPECT_EQ(log.Latest(1000, {}).size(), 500u);
}

TEST_F(AuditLog, IsFilledByNobody) {
  const auto ask = [](int account) {
    ServerAuditLog::Log("logout.denied_immediate", AuditSeverity::Warn, account, "Ali", "too early");
  };
  const auto speak = [] { ServerAuditLog::Log("chat.say", AuditSeverity::Info, 7, "Ali", "[0] insult"); };
  for (int i = 0; i < 2000; ++i) ask(7), speak(), Pay(7, "gold", 1, "market");
  ask(8);
  EXPECT_EQ(log.TotalEvents(), 30 + 2000 + 2000 + 1);
  server.clock.Advance(60);
  ServerAuditLog::Tick();
  const auto last = log.Latest(1, {})[0];
  EXPECT_EQ(last.message, "Bir dakikada 1970 kez daha; sonuncusu: too early");
  EXPECT_EQ(last.accountId, 7);
  ask(7);
  EXPECT_EQ(log.Latest(1, {})[0].message, "too early") << "a new minute";
}

TEST_F(AuditLog, SumsUpWhoHasFilledMuchOfIt) {
  const std::string line(400, 'x');
  const auto fillWith = [&](const char* kind) {
    const int64_t before = log.TotalEvents();
    for (int i = 0; i < 10'000; ++i) ServerAuditLog::Log(kind, AuditSeverity::Info, 7, "Ali", line);
    return log.TotalEvents() - before;
  };
  EXPECT_LT(fillWith("item.gain"), 10'000);
  const auto pay = [&](int account) {
    server.clock.Advance(60);
    ServerAuditLog::Tick();
    const int64_t before = log.TotalEvents();
    for (int i = 0; i < 50; ++i) Pay(account, "gold", -10, "guild"), Pay(account, "gold", 10, "duel");
    return log.TotalEvents() - before;
  };
  for (int i = 0; i < 10'000; ++i)
    ServerAuditLog::Log("staff.mute", AuditSeverity::Notice, 8, "Veli", line, "staff:Ece");
  EXPECT_EQ(pay(8), 100) << "what staff do to him fills nothing of his";
  EXPECT_EQ(pay(7), 2);
  const int64_t before = log.TotalEvents();
  for (int i = 0; i < 50; ++i) {
    Say("by staff");
    ServerAuditLog::Log("purchase.delivered", AuditSeverity::Notice, 7, "", "for real money", "system");
    ServerAuditLog::Signal("tebex.unmapped", 7, "", "paid, and not delivered", AuditSeverity::Alert);
    ServerAuditLog::Log("wallet.site_admin", AuditSeverity::Notice, 7, "", "by the website's staff",
                        "site:Ece");
  }
  EXPECT_EQ(log.TotalEvents() - before, 200);
  EXPECT_GT(fillWith("chat.say"), 5'000) << "payments hide no insult";
  EXPECT_LT(fillWith("chat.say"), 2) << "but nobody fills the disk by talking";
  server.clock.Advance(60);
  ServerAuditLog::Tick();
  EXPECT_EQ(log.Latest(1, {.category = "money"})[0].message,
            "Bir dakikada 49 kez daha, toplam -490; sonuncusu: ");
  ServerAuditLog::ScanInfo info;
  EXPECT_THAT(log.EconomySummaryJson(1, "gold", 7, "", 1, info),
              testing::ContainsRegex(R"("spent":\{"gold":500,.*"earned":\{"gold":500,)"));
  server.clock.Advance(86'400);
  EXPECT_EQ(pay(7), 100) << "a new day";
}

TEST_F(AuditLog, FindsByEveryMember) {
  ServerAuditLog::Log("login.rejected", AuditSeverity::Warn, 7, "İsmail", "refused", "system");
  Pay(8, "gold", -5, "market");
  using Filter = ServerAuditLog::Filter;
  const std::pair<Filter, size_t> cases[] = {
      {{}, 2},
      {{.minSeverity = 2}, 1},
      {{.kind = "LOGIN"}, 1},
      {{.category = "money"}, 1},
      {{.name = "SYS"}, 1},
      {{.name = "ismail"}, 1},
      {{.name = "ISMAIL"}, 1},
      {{.name = "alı"}, 1},
      {{.unit = "gold", .direction = -1}, 1},
      {{.direction = 1}, 0},
      {{.beforeMs = 1}, 0},
  };
  for (const auto& [filter, count] : cases) {
    EXPECT_EQ(log.Latest(9, filter).size(), count);
    EXPECT_EQ(Search(filter).size(), count) << "the files answer as memory does";
  }
}

TEST_F(AuditLog, GoesOnWhereAnAnswerEnded) {
  for (const double pause : {0., 86'400., -3600.}) {  // also when somebody has put the clock back
    server.clock.Advance(pause);
    ServerAuditLog::Tick();
    for (int i = 0; i < 5; ++i) Say("in one millisecond");
  }
  ServerAuditLog::Mark last{};
  for (int64_t expected = 15; expected > 0;) {
    ServerAuditLog::ScanInfo info;
    const auto page = log.SearchDisk({.accountId = 7}, 31, 4, info, last);
    ASSERT_FALSE(page.empty()) << "before " << expected;
    for (const auto& event : page) EXPECT_EQ(event.id, expected--);
    last = {page.back().id, page.back().unixMs};
  }
}

TEST_F(AuditLog, SearchesFinishedDaysToo) {
  const auto keep = [this](const char* day, const std::vector<std::string>& messages) {
    std::string lines;
    for (const std::string& message : messages) ServerAuditLog::AppendJsonLine(lines, {.message = message});
    std::filesystem::create_directories(audit);
    AppendToFile(audit / ("audit-" + std::string(day) + ".jsonl"), lines);
  };
  keep("2026-06-13", {"1", "2"});
  keep("2026-06-15", {"4"});
  log.Maintain();
  keep("2026-06-13", {"3"});  // comes when its day is compressed already
  keep("no-day", {"mine"});
  const std::vector<std::string> newestFirst = {"4", "3", "2", "1"};
  EXPECT_EQ(Search({}), newestFirst);
  log.Maintain();
  EXPECT_THAT(FileNames(),
              ElementsAre("audit-2026-06-13.jsonl.gz", "audit-2026-06-15.jsonl", "audit-no-day.jsonl"));
  EXPECT_EQ(Search({}), newestFirst);
  keep("2026-06-13", {"3"});  // as when the server ended before it could remove what it had compressed
  log.Maintain();
  EXPECT_EQ(Search({}), newestFirst);
  EXPECT_THAT(Search({}, 31, 2), ElementsAre("4", "3"));
  EXPECT_THAT(Search({}, 1), ElementsAre("4"));

  std::vector<std::string> all;
  log.ScanChronological(31, {}, [&](const auto& entry) { all.push_back(entry.message); });
  EXPECT_THAT(all, ElementsAre("1", "2", "3", "4"));

  // A clock that is wrong for a while makes nothing old; 179 more days do.
  server.clock.SetUtc(server.clock.UtcNow() + std::chrono::days(400));
  ServerAuditLog::Tick();
  log.Maintain();
  EXPECT_THAT(FileNames(),
              ElementsAre("audit-2026-06-13.jsonl.gz", "audit-2026-06-15.jsonl.gz", "audit-no-day.jsonl"));
  for (int day = 1; day < 180; ++day) {
    const UtcTime date = *ParseTime("2026-06-15", "yyyy-MM-dd") + std::chrono::days(day);
    WriteFileUnflushed(audit / ("audit-" + FormatTime(date, "yyyy-MM-dd") + ".jsonl.gz"), "");
  }
  log.Maintain();
  EXPECT_EQ(FileNames().size(), 181);
  EXPECT_EQ(FileNames().front(), "audit-2026-06-15.jsonl.gz");
}

TEST_F(AuditLog, KeepsWithinItsBudget) {
  std::filesystem::create_directories(audit);
  for (const char* day : {"2026-06-10", "2026-06-11", "2026-06-14"}) {
    const Path file = audit / ("audit-" + std::string(day) + ".jsonl.gz");
    WriteFile(file, "");
    std::filesystem::resize_file(file, 40 << 20);
  }
  const LogRecorder recorder;
  log.Maintain();
  EXPECT_THAT(FileNames(), ElementsAre("audit-2026-06-14.jsonl.gz")) << "yesterday's is never dropped";
  EXPECT_TRUE(recorder.Has("Disk bütçesi (64 MB) aşıldı, en eski 2 gün silindi."));
}

TEST_F(AuditLog, LosesNothingWhileTheDiskTakesNothing) {
  WriteFile(audit, "a file where the folder should be");
  const LogRecorder recorder;
  for (int i = 0; i < 3; ++i) {
    Say(std::to_string(i));
    log.Flush();
  }
  EXPECT_EQ(recorder.Count("Diske yazılamıyor"), 1);
  EXPECT_THAT(log.DiskStatusJson(), testing::HasSubstr(R"("queued":3,"dropped":0,"diskOk":false)"));
  std::filesystem::remove(audit);
  std::filesystem::create_directories(audit);
  AppendToFile(audit / "audit-2026-06-15.jsonl", R"({"id":0,"msg":"cut of)");
  log.Flush();
  EXPECT_THAT(Search({}), ElementsAre("2", "1", "0"));
}

TEST_F(AuditLog, LeavesTheLastOfTheDiskToAccounts) {
  bytesLeft = 120 << 20;
  Say("early");
  EXPECT_THAT(Search({}), ElementsAre());
  EXPECT_THAT(log.DiskStatusJson(), testing::HasSubstr(R"("queued":1,"dropped":0,"diskOk":false)"));
  bytesLeft = 1 << 30;
  server.clock.Advance(60);
  ServerAuditLog::Tick();
  EXPECT_THAT(Search({}), ElementsAre("early"));
  bytesLeft = 60 << 20;
  Say("last");
  log.Flush();  // as when the server ends
  EXPECT_THAT(Search({}), ElementsAre("early")) << "the next one has accounts to save, too";
  bytesLeft = 120 << 20;
  log.Flush();
  EXPECT_THAT(Search({}), ElementsAre("last", "early"));
  bytesLeft = 1 << 30;
}

TEST_F(AuditLog, TellsWhenLinesAreLost) {
  WriteFile(audit, "a file where the folder should be");
  const LogRecorder recorder;
  const auto sayAndHandOff = [&](int times) {
    for (; times > 0; --times) {
      Say("one"), Say("two");
      server.clock.SetUtc(server.clock.UtcNow() + 1s);
      ServerAuditLog::Tick();
    }
  };
  sayAndHandOff(2000);
  EXPECT_FALSE(recorder.Has("kayboluyor"));
  sayAndHandOff(3);
  EXPECT_EQ(recorder.Count("kayboluyor"), 1);
  std::filesystem::remove(audit);
  log.Flush();
  sayAndHandOff(2);
  EXPECT_EQ(recorder.Count("6 denetim satırı kayboldu"), 1);
}

TEST_F(AuditLog, SumsUpWhoEarnedAndSpent) {
  Pay(7, "gold", -100, "market");
  Pay(7, "gold", -50, "spy");
  Pay(8, "gold", -120, "market");
  Pay(8, "bp", 9, "pvp_kill");
  ServerAuditLog::ScanInfo info;
  const auto summary = JsonValue::Parse(log.EconomySummaryJson(1, "gold", 0, "", 1, info));
  EXPECT_EQ(
      summary.ToText(),
      R"({"accounts":2,"rows":[{"acc":7,"name":"Ali","count":2,"last":1781524800000,)"
      R"("spent":{"gold":150,"pearl":0,"coin":0,"mojo":0,"bp":0},)"
      R"("earned":{"gold":0,"pearl":0,"coin":0,"mojo":0,"bp":0},)"
      R"("top":[{"src":"market","amount":100},{"src":"spy","amount":50}]}],)"
      R"("faucets":{"gold":[],"pearl":[],"coin":[],"mojo":[],"bp":[{"src":"pvp_kill","amount":9}]},)"
      R"("sinks":{"gold":[{"src":"market","amount":220},{"src":"spy","amount":50}],"pearl":[],"coin":[],"mojo":[],"bp":[]}})");
  EXPECT_THAT(log.EconomySummaryJson(1, "bp", 0, "", 1, info), testing::HasSubstr(R"("rows":[{"acc":8)"));
}
