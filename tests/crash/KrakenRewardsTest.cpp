// The hunters of the Kraken are rewarded once, wherever the server dies while it pays them.
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "common/saving/PlayerSaveUtility.h"
#include "events/KrakenHunt.h"

namespace {

constexpr int kEvents = 30;
constexpr std::pair<int32_t, int64_t> kRewards[] = {{Fight::kAli, 25'000}, {Fight::kVeli, 10'000}};

class PayDay : public KrakenHunt {
 public:
  explicit PayDay(const Path& data) : KrakenHunt("2026-11-29 12:00", data) {}

  // So many microseconds after its writer has been given the first reward.
  [[noreturn]] void PayUntilKilled(int wait) {
    world.frameStep = 0.25;
    const int64_t before = KrakenHunt::Pearls(kAli) + KrakenHunt::Pearls(kVeli);
    while (KrakenHunt::Pearls(kAli) + KrakenHunt::Pearls(kVeli) == before) world.Run(250ms);
    std::this_thread::sleep_for(std::chrono::microseconds(wait));
    raise(SIGKILL);
    _exit(1);
  }

 private:
  void TestBody() override {}
};

int64_t Pearls(int32_t account) {
  return PlayerSaveUtility::LoadLong(account, "Wallet_Pearl");
}

}  // namespace

TEST(KrakenRewards, ArePaidOnceWhereverTheServerDies) {
  const TemporaryFolder folder;
  const Path data = folder.path() / "server", totals = data / "kraken_totals.txt";
  std::filesystem::create_directories(data);
  int paid = 0;
  std::map<int32_t, int64_t> before;
  for (int event = 0; event < kEvents; ++event) {
    std::filesystem::remove(AtomicFileUtility::BackupPathFor(totals));
    WriteFile(totals,
              "event\tlast\nended\t1\nrank\t5\t11\t0\nrank\t6\t21\t0\ntotal\t5\t70000\tAli\ntotal\t6\t60000\t"
              "Veli\n");
    const pid_t server = fork();
    if (server == 0) {
      setenv("TMPDIR", folder.path().c_str(), 1);       // the killed leave theirs behind
      PayDay(data).PayUntilKilled(event * event * 40);  // a busy disk takes milliseconds
    }
    int status = 0;
    waitpid(server, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "event " << event;
    const Program next({.dataFolder = data, .showsInterface = false});
    const KrakenTotals known = KrakenTotals::Read(next.files.ReadAllTextOrBackup(totals).value());
    for (const auto& [account, reward] : kRewards) {
      const bool isHandled = known.ranks.at(account).isHandled;
      ASSERT_EQ(Pearls(account) - before[account], isHandled ? reward : 0) << "event " << event;
      before[account] = Pearls(account);
      paid += isHandled;
    }
  }
  EXPECT_GT(paid, kEvents / 4);
  EXPECT_LT(paid, 2 * kEvents);
}
