// Which purchases wait after a back-up has come back. No server runs.
#include <gmock/gmock.h>

#include <sys/file.h>

#include "base/Files.h"

using testing::ElementsAreArray;
using testing::HasSubstr;

namespace {

struct Case {
  std::string name;
  // A folder's record, its trail, and what waits in it.
  struct Folder {
    std::string deliveries, audit;
    std::vector<std::string> waiting;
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
};

void Fill(const Path& data, const Case::Folder& folder) {
  std::filesystem::remove_all(data);
  for (const char* each : {"audit", "CoinQueue"}) std::filesystem::create_directories(data / each);
  WriteFile(data / "server.key", "ours");
  WriteFile(data / "deliveries.log", folder.deliveries);
  WriteFile(data / "audit/audit-2026-12-24.jsonl", folder.audit);
  for (const std::string& each : folder.waiting) WriteFile(data / "CoinQueue" / each, "");
}

}  // namespace

TEST(Restore, GivesWhatTheBackupLacks) {
  const TemporaryFolder folder;
  const Path data = folder.path() / "data", backup = folder.path() / "backup.tar",
             said = folder.path() / "said";
  const std::string restore =
      "tools/restore " + backup.string() + " " + data.string() + " >" + said.string() + " 2>&1";
  for (const Case& each : kCases) {
    SCOPED_TRACE(each.name);
    Fill(data, each.backup);
    ASSERT_EQ(std::system(("tar -cf " + backup.string() + " -C " + data.string() + " .").c_str()), 0);
    Fill(data, each.today);
    EXPECT_EQ(std::system(restore.c_str()), 0);
    std::vector<std::string> waiting;
    for (const Path& file : ListFiles(data / "CoinQueue")) waiting.push_back(file.filename());
    EXPECT_THAT(waiting, ElementsAreArray(each.after));
    EXPECT_THAT(ReadFile(said).value(), HasSubstr(each.says));
  }
  WriteFile(data / ".lock", "");
  const int lock = open((data / ".lock").c_str(), O_RDWR | O_CLOEXEC);
  ASSERT_EQ(flock(lock, LOCK_EX), 0);
  EXPECT_NE(std::system(restore.c_str()), 0) << "a server runs";
  close(lock);
}
