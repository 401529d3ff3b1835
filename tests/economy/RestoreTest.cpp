// Which purchases wait after a back-up has come back. No server runs.
#include <gmock/gmock.h>

#include <sys/file.h>

#include "base/Files.h"

using testing::ElementsAreArray;
using testing::HasSubstr;

namespace {

struct Case {
  std::string name;
  // A folder's record, its trail, what waits in it, and whose it is.
  struct Folder {
    std::string deliveries, audit;
    std::vector<std::string> waiting;
    std::string key = "ours", settings = "";
    bool isQueueElsewhere = false;  // and a link leads there
  } backup, today;
  std::vector<std::string> after;
  std::string says = "back-up is in place";
};

std::string Delivered(const std::string& file) {
  return R"({"id":1,"t":5000,"kind":"purchase.delivered","data":{"queue":"CoinQueue","file":")" + file +
         "\"}}\n";
}

const std::vector<Case> kCases = {
    {"what was delivered since", {}, {"5\tdelivered\tCoinQueue/5__x__a.coin\n"}, {"5__x__a.coin"}},
    {"what the captain had at the back-up",
     {"5\tdelivered\tCoinQueue/5__x__a.coin\n"},
     {"5\tdelivered\tCoinQueue/5__x__a.coin\n"},
     {},
     "No purchase since"},
    {"a name without an ending of its own",
     {},
     {"5001\tdelivered\tCoinQueue/5__x__1766000000.coin\n", Delivered("5__x.coin")},
     {"5__x__1766000000.coin"}},
    {"only the trail knows, as an older version writes",
     {},
     {"", Delivered("5__x__a.coin")},
     {"5__x__a.coin"}},
    {"set aside since, and refunded",
     {"", "", {"5__x__a.coin"}},
     {"5\taside\tCoinQueue/5__x__a.coin\n"},
     {"5__x__a.coin.error"}},
    {"set aside while the back-up was made, and refunded",
     {"5\taside\tCoinQueue/5__x__a.coin\n", "", {"5__x__a.coin"}},
     {"5\taside\tCoinQueue/5__x__a.coin\n"},
     {"5__x__a.coin.error"},
     "No purchase since"},
    {"the same in a queue that has become a link",
     {"", "", {"5__x__a.coin", "5__x__b.coin"}},
     {"5\taside\tCoinQueue/5__x__a.coin\n", "", {"5__x__c.coin"}, "ours", "", true},
     {"5__x__a.coin.error", "5__x__b.coin", "5__x__c.coin"}},
    {"a new machine without the newest records",
     {"5\taside\tCoinQueue/5__x__a.coin\n"},
     {"5\taside\tCoinQueue/5__x__a.coin\n", "", {}, "theirs"},
     {},
     "NO RECORD OF PURCHASES IS NEWER"},
    {"settings of today, without their values",
     {"", "", {}, "ours", "port = 7777\nwebsite = https://old.example.org\n"},
     {"", "", {}, "ours", "port 7777\ncoinQueue = /srv/SECRET\nwebsite = SECRET  # SECRET\nSECRET\n"},
     {},
     "otherwise:\n  coinQueue\n  website\nNo purchase"},
};

void Fill(const Path& data, const Case::Folder& folder) {
  std::filesystem::remove_all(data);
  std::filesystem::create_directories(data / "audit");
  const Path elsewhere = data.parent_path() / "sales";
  std::filesystem::create_directory(folder.isQueueElsewhere ? elsewhere : data / "CoinQueue");
  if (folder.isQueueElsewhere) std::filesystem::create_symlink(elsewhere, data / "CoinQueue");
  WriteFile(data / "server.key", folder.key);
  WriteFile(data / "settings.cfg", folder.settings);
  WriteFile(data / "deliveries.log", folder.deliveries);
  WriteFile(data / "audit/audit-2026-12-24.jsonl", folder.audit);
  for (const std::string& each : folder.waiting) WriteFile(data / "CoinQueue" / each, "");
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
  for (const Case& each : kCases) {
    SCOPED_TRACE(each.name);
    Fill(data, each.backup);
    BackUp();
    Fill(data, each.today);
    const auto [isDone, said] = Restore();
    EXPECT_TRUE(isDone);
    std::vector<std::string> waiting;
    for (const Path& file : ListFiles(data / "CoinQueue")) waiting.push_back(file.filename());
    EXPECT_THAT(waiting, ElementsAreArray(each.after));
    EXPECT_THAT(said, AllOf(HasSubstr(each.says), Not(HasSubstr("SECRET"))));
  }
  WriteFile(data / ".lock", "");
  const int lock = open((data / ".lock").c_str(), O_RDWR | O_CLOEXEC);
  ASSERT_EQ(flock(lock, LOCK_EX), 0);
  EXPECT_FALSE(Restore().first) << "a server runs";
  close(lock);
}

// It runs as root, and all names and links in both folders may be the doing of the server's user.
TEST_F(RestoreTest, ChangesNothingElsewhere) {
  const Path elsewhere = folder.path() / "elsewhere";
  const std::vector<std::string> files = {"accounts.json", "backfill_1", "pending.json", "secret"};
  std::filesystem::create_directory(elsewhere);
  for (const std::string& each : files) WriteFile(elsewhere / each, "theirs");

  const auto fill = [&](const std::vector<std::string>& links) {
    Fill(data, {"5\tdelivered\tPremiumQueue/secret\n5\tdelivered\tCoinQueue/5__x__a.coin\n"});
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
