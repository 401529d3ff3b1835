// Saved accounts outlive whatever happens to the server: it is killed some hundred times while it writes, and
// it meets a disk that takes nothing.
#include <gmock/gmock.h>
#include <pthread.h>
#include <signal.h>
#include <spawn.h>
#include <spdlog/spdlog.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "ChangingServer.h"
#include "MarketDay.h"
#include "base/AtomicFileUtility.h"
#include "base/Log.h"
#include "base/Random.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Program.h"

namespace {

constexpr int kKills = 300;

pid_t StartChangingServer(const Path& folder) {
  std::string program = "/proc/self/exe", role = "server", data = folder.string();
  char* words[] = {program.data(), role.data(), data.data(), nullptr};
  pid_t server = 0;
  if (posix_spawn(&server, program.c_str(), nullptr, nullptr, words, environ) != 0) {
    throw std::runtime_error("cannot start the server");
  }
  return server;
}

// Also for root, to whom modes mean nothing.
class ReadOnlyFolder {
 public:
  explicit ReadOnlyFolder(Path folder) : folder_(std::move(folder)) {
    chmod(folder_.parent_path().c_str(), 0755);
    chmod(folder_.c_str(), 0555);
    if (getuid() == 0) (void)!seteuid(65534);
  }
  ~ReadOnlyFolder() {
    if (getuid() == 0) (void)!seteuid(0);
    chmod(folder_.c_str(), 0755);
  }
  ReadOnlyFolder(const ReadOnlyFolder&) = delete;

 private:
  Path folder_;
};

}  // namespace

TEST(Crash, LosesNoAccountAndTearsNone) {
  const TemporaryFolder folder;
  const Notes& notes = OpenNotes(folder.path());
  Random random(5);
  for (int killed = 0; killed < kKills; ++killed) {
    const int64_t before = notes.flushes;
    const pid_t server = StartChangingServer(folder.path());
    // Some die while they start, most when they are at work.
    for (int wait = 0; killed % 5 != 0 && notes.flushes == before && wait < 5000; ++wait) {
      std::this_thread::sleep_for(1ms);
    }
    std::this_thread::sleep_for(std::chrono::microseconds(random.Whole(0, 20'000)));
    kill(server, SIGKILL);
    int status = 0;
    waitpid(server, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "it must not end by itself";

    const Program next({.dataFolder = folder.path(), .showsInterface = false});
    for (int account = 0; account < kAccounts; ++account) {
      ASSERT_FALSE(PlayerSaveUtility::IsWriteLocked(account));
      const int64_t version = LoadVersion(account);
      ASSERT_GE(version, notes.flushed[account])
          << "account " << account << " lost what a completed flush had kept";
      ASSERT_LE(version, notes.begun[account]);
    }
  }
  EXPECT_GT(notes.flushes, kKills / 2) << "too little happened between the kills";
  for (const Path& file : ListFiles(folder.path() / "players")) {
    EXPECT_THAT(file.filename().string(), testing::Not(testing::HasSubstr("corrupt")));
  }
}

TEST(Crash, ADiskThatTakesNothingCostsNothing) {
  const TemporaryFolder folder;
  Program server({.dataFolder = folder.path(), .showsInterface = false});
  const Path file = PlayerSaveUtility::FilePath(7), fresh = file.string() + ".tmp";
  const auto save = [](int gold, std::chrono::milliseconds patience) {
    PlayerSaveUtility::SaveInt(7, "Gold", gold);
    return PlayerSaveUtility::FlushAllAndWait(patience);
  };
  ASSERT_TRUE(save(1, 10s));
  const std::string good = *ReadFile(file);
  const LogRecorder log;

  std::filesystem::create_symlink("/dev/full", fresh);
  EXPECT_FALSE(save(2, 100ms));
  EXPECT_TRUE(log.Has("Diskte yer açın"));
  EXPECT_EQ(ReadFile(file), good);
  std::filesystem::remove(fresh);
  EXPECT_TRUE(server.files.FlushPendingWrites(10s));
  EXPECT_NE(ReadFile(file), good) << "there is room again";
  EXPECT_TRUE(log.Has("Disk yeniden yazılıyor"));

  const std::string newer = *ReadFile(file);
  {
    const ReadOnlyFolder folderNow(file.parent_path());
    EXPECT_FALSE(save(3, 100ms));
    EXPECT_EQ(ReadFile(file), newer);
  }
  EXPECT_TRUE(log.Has("Klasörün yazma iznini düzeltin"));
  EXPECT_TRUE(server.files.FlushPendingWrites(10s));
  EXPECT_NE(ReadFile(file), newer);
}

int main(int count, char** words) {
  // What kills a process costs neither kind of file anything, and memory doesn't keep the tests waiting.
  if (std::filesystem::exists("/dev/shm")) setenv("TMPDIR", "/dev/shm", 0);
  if (count == 3 && words[1] == std::string("server")) RunChangingServer(words[2]);
  // A process that is forked has no thread that writes its log, and that thread's lock may be held for ever.
  pthread_atfork(nullptr, nullptr, [] { spdlog::set_level(spdlog::level::off); });
  testing::InitGoogleMock(&count, words);
  if (count == 2) marketDays = std::stoi(words[1]);
  return RUN_ALL_TESTS();
}
