// Which purchases wait after a back-up has come back. No server runs.
#include <gmock/gmock.h>

#include <sys/file.h>

#include "base/Files.h"

using testing::HasSubstr;

namespace {

// A folder's record, its trail, and a file that waits in it.
struct Folder {
  std::string deliveries, audit, waiting;
};

// Each has an account of its own, so that one return shows them all.
struct Case {
  std::string rule;
  Folder backup, today;
  std::string after;  // what waits then
};

std::string Line(const char* what, const std::string& file) {
  return std::string("5001\t") + what + "\tCoinQueue/" + file + "\n";
}

std::string Delivered(const std::string& file) {
  return R"({"id":1,"t":5000,"kind":"purchase.delivered","data":{"queue":"CoinQueue","file":")" + file +
         "\"}}\n";
}

const std::string kLong = std::string(240, 'a') + ".coin";

const std::vector<Case> kCases = {
    {"what was delivered since", {}, {Line("delivered", "1__x__a.coin")}, "1__x__a.coin"},
    {"what the captain had at the back-up",
     {Line("delivered", "2__x__a.coin")},
     {Line("delivered", "2__x__a.coin")},
     ""},
    {"a name without an ending of its own",
     {},
     {Line("delivered", "3__x__1766000000.coin"), Delivered("3__x.coin")},
     "3__x__1766000000.coin"},
    {"only the trail knows, as an older version writes", {}, {"", Delivered("4__x__a.coin")}, "4__x__a.coin"},
    {"set aside since, and refunded",
     {"", "", "5__x__a.coin"},
     {Line("aside", "5__x__a.coin")},
     "5__x__a.coin.error"},
    {"set aside while the back-up was made, and refunded",
     {Line("aside", "6__x__a.coin"), "", "6__x__a.coin"},
     {Line("aside", "6__x__a.coin")},
     "6__x__a.coin.error"},
    {"what waits all the time", {"", "", "7__x__a.coin"}, {"", "", "7__x__a.coin"}, "7__x__a.coin"},
    {"what waits since an older back-up came back, and this one's captain had",
     {Line("delivered", "8__x__a.coin")},
     {Line("delivered", "8__x__a.coin"), "", "8__x__a.coin"},
     ""},
    {"what waits, and its name leaves no room for another ending",
     {},
     {"", "", "9__x__" + kLong},
     "9__x__" + kLong},
    {"set aside since under a shorter name",
     {"", "", "10__x__" + kLong},
     {Line("aside", "10__x__" + kLong), "", "10__x__a.coin.error"},
     "10__x__a.coin.error"},
    {"a sign before which the trail has another",
     {},
     {Line("delivered", R"(11__x__a\b.coin)"), Delivered(R"(11__x__a\\b.coin)")},
     R"(11__x__a\b.coin)"},
    {"only the trail knows, in another order, and behind a line that lost its end with the power",
     {},
     {"",
      R"({"id":1,"t":5000,"kind":"purchase.delivered","da)" + std::string(9, '\0') +
          "\n"
          R"({"data":{"file":"12__x__a.coin","queue":"CoinQueue"},"kind":"purchase.delivered","t":5000,"id":2})"
          "\n"},
     "12__x__a.coin"},
};

void Fill(const Path& data, const std::vector<Folder>& folders, const char* text = "") {
  std::filesystem::remove_all(data);
  for (const char* each : {"audit", "CoinQueue/an operator's"})
    std::filesystem::create_directories(data / each);
  std::string deliveries, audit;
  for (const Folder& each : folders) {
    deliveries += each.deliveries;
    audit += each.audit;
    if (!each.waiting.empty()) WriteFile(data / "CoinQueue" / each.waiting, text);
  }
  WriteFile(data / "server.key", "ours");
  WriteFile(data / "deliveries.log", deliveries);
  WriteFile(data / "audit/audit-2026-12-24.jsonl", audit);
}

struct RestoreTest : testing::Test {
  const TemporaryFolder folder;
  const Path data = folder.path() / "data", backup = folder.path() / "backup.tar";

  void BackUp() const {
    ASSERT_EQ(std::system(("tar -cf " + backup.string() + " -C " + data.string() + " .").c_str()), 0);
  }
  // Whether it ended well, and what it said.
  std::pair<bool, std::string> Restore() const {
    const Path said = folder.path() / "said";
    const std::string command =
        "tools/restore " + backup.string() + " " + data.string() + " >" + said.string() + " 2>&1";
    const bool isDone = std::system(command.c_str()) == 0;
    return {isDone, ReadFile(said).value()};
  }
};

}  // namespace

TEST_F(RestoreTest, GivesWhatTheBackupLacks) {
  std::vector<Folder> before, now;
  for (const Case& each : kCases) {
    before.push_back(each.backup);
    now.push_back(each.today);
  }
  for (const bool isQueueElsewhere : {false, true}) {
    Fill(data, before, "auto lo:1");
    BackUp();
    Fill(data, now);
    if (isQueueElsewhere) {
      std::filesystem::rename(data / "CoinQueue", folder.path() / "sales");
      std::filesystem::create_symlink(folder.path() / "sales", data / "CoinQueue");
    }
    const auto [isDone, said] = Restore();
    EXPECT_TRUE(isDone) << said;
    EXPECT_EQ(std::filesystem::is_symlink(data / "CoinQueue"), isQueueElsewhere);
    std::vector<std::string> waiting(kCases.size());
    for (const Path& file : ListFiles(data / "CoinQueue")) {
      waiting.at(std::stoul(file.filename()) - 1) += file.filename();
      EXPECT_TRUE(!isQueueElsewhere || ReadFile(file) == "") << "root leaves no text where a link leads";
    }
    for (size_t i = 0; i < kCases.size(); ++i) EXPECT_EQ(waiting[i], kCases[i].after) << kCases[i].rule;
  }
  WriteFile(data / ".lock", "");
  for (const Path& each : {data / ".lock", folder.path()}) {
    const int lock = open(each.c_str(), O_RDONLY | O_CLOEXEC);
    ASSERT_EQ(flock(lock, LOCK_EX), 0);
    EXPECT_FALSE(Restore().first) << "a server runs, or another return of a back-up";
    close(lock);
  }
}

TEST_F(RestoreTest, AsksTheStoreForWhatWasPaidAndMayBe) {
  const auto fill = [this](const std::map<std::string, std::string>& files) {
    Fill(data, {});
    std::filesystem::create_directories(data / "tebex/granted");
    for (const auto& [name, text] : files) WriteFile(data / "tebex" / name, text);
  };
  const std::string had = R"({"accountId":5,"coins":550,"unix":7})",
                    open = R"({"ident":"open","accountId":5,"packageId":1,"createdUnix":9})";
  fill({{"granted/had.json", had}, {"pending.json", R"({"items":[]})"}});
  BackUp();
  fill({{"granted/had.json", had},
        {"granted/paid.json", R"({"unix":8,"coins":550,"accountId":6})"},
        {"granted/torn.json", R"({"accountId":5,"co)"},
        {"granted/damaged.json", R"({"accountIf":5,"coins":550,"unix":8})"},
        {"pending.json", R"({"items":[{"accountId":5,"ident":"had"},)" + open + R"(,{"ident":"to)"}});
  Restore();
  EXPECT_EQ(ReadFile(data / "tebex/pending.json"),
            R"({"items":[)" + open +
                R"(,{"ident":"paid","accountId":6,"packageId":0,"createdUnix":8}]})"
                "\n");
}

TEST_F(RestoreTest, SaysWhatTheOperatorMustKnow) {
  const std::vector<Folder> records = {{Line("aside", "5__x__a.coin")}};
  Fill(data, records);
  WriteFile(data / "settings.cfg", "port = 7777\nhome = 0.0.0.0\nwebsite = https://old.example.org\n");
  BackUp();
  WriteFile(data / "settings.cfg",
            "port 7777\ncoinQueue = /srv/SECRET\nwebsite = SECRET  # SECRET\nSECRET\n");
  EXPECT_THAT(Restore().second,
              AllOf(HasSubstr("otherwise:\n  coinQueue\n  home\n  website\nNo purchase since"),
                    Not(HasSubstr("SECRET"))));
  Fill(data, records);
  WriteFile(data / "server.key", "a new machine's");
  EXPECT_THAT(Restore().second, HasSubstr("NO RECORD OF PURCHASES IS NEWER"));
}

TEST_F(RestoreTest, LeavesTheDiskAsItWasWhenItFails) {
  Fill(data, {});
  std::filesystem::remove_all(data / "audit");
  BackUp();
  EXPECT_FALSE(Restore().first);
  EXPECT_FALSE(std::filesystem::exists(folder.path() / "data-restoring"));
}

// It runs as root, and all names and links in both folders may be the doing of the server's user.
TEST_F(RestoreTest, ChangesNothingElsewhere) {
  const Path elsewhere = folder.path() / "elsewhere";
  const std::vector<std::string> files = {"accounts.json", "backfill_1", "pending.json", "secret"};
  std::filesystem::create_directory(elsewhere);
  for (const std::string& each : files) WriteFile(elsewhere / each, "theirs");

  const auto fill = [&](const std::vector<std::string>& links) {
    Fill(data, {{"5\tdelivered\tPremiumQueue/secret\n" + Line("delivered", "5__x__a.coin")}});
    for (const std::string each : {"tebex/pending.json", "website/accounts.json", "site_admin/backfill_1",
                                   "admin_console_token.txt", "CoinQueue/5__x__b.coin"}) {
      std::filesystem::create_directories((data / each).parent_path());
      WriteFile(data / each, "ours");
    }
    for (const std::string& each : links) {
      std::filesystem::remove_all(data / each);
      const bool isFolder = !Path(each).has_extension(), isDelivered = each == "CoinQueue/5__x__a.coin";
      std::filesystem::create_symlink(isFolder ? elsewhere : elsewhere / (isDelivered ? "missing" : "secret"),
                                      data / each);
    }
  };
  const std::vector<std::string> folders = {"tebex", "website", "site_admin", "PremiumQueue"},
                                 ofFiles = {"tebex/pending.json",     "website/accounts.json",
                                            "deliveries.log",         "admin_console_token.txt",
                                            "CoinQueue/5__x__a.coin", "CoinQueue/5__x__b.coin"};
  for (const auto& links : {folders, ofFiles})
    for (const bool areNew : {false, true}) {
      fill(areNew ? std::vector<std::string>() : links);
      BackUp();
      fill(areNew ? links : std::vector<std::string>());
      if (!areNew) {
        std::filesystem::create_directory(data / "tebex/granted");
        WriteFile(data / "tebex/granted" / R"(";echo${IFS}RAN>\&2;:|e;#.json)",
                  R"({"accountId":5,"unix":1})");
      }
      const auto [isDone, said] = Restore();
      EXPECT_TRUE(isDone) << said;
      EXPECT_THAT(said, Not(HasSubstr("RAN")));
      std::vector<std::string> left;
      for (const Path& file : ListFiles(elsewhere)) {
        left.push_back(file.filename());
        EXPECT_EQ(ReadFile(file), "theirs") << file;
      }
      EXPECT_EQ(left, files);
    }
}
