#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "base/AtomicFileUtility.h"
#include "base/Caller.h"
#include "base/Crypto.h"
#include "base/Log.h"

namespace {

// What the device refuses to keep it has lost, and says so once.
std::atomic<bool> refusesTexts = false, refusesNames = false;

Path PathOf(int handle) {
  return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(handle));
}

int Refuse() {
  errno = EIO;
  return -1;
}

}  // namespace

// In place of the system's own.
extern "C" int syncfs(int folder) noexcept {
  if (!refusesTexts.exchange(false)) return static_cast<int>(syscall(SYS_syncfs, folder));
  for (const Path& text : ListFiles(PathOf(folder), ".tmp")) WriteFileUnflushed(text, "");
  return Refuse();
}
extern "C" int fsync(int file) {
  const Path path = PathOf(file);
  if (!std::filesystem::is_directory(path) || !refusesNames.exchange(false))
    return static_cast<int>(syscall(SYS_fsync, file));
  for (const Path& old : ListFiles(path, ".bak")) std::filesystem::rename(old, Path(old).replace_extension());
  return Refuse();
}

TEST(AtomicFileUtility, WritesTheNewestTextAndKeepsTheOldOne) {
  const TemporaryFolder folder;
  const Path file = folder.path() / "players" / "player_7.dat";
  AtomicFileUtility files;
  files.WriteAtomic(file, "old");
  for (int i = 0; i <= 50; ++i) {
    files.WriteAtomicAsync(file, std::to_string(i));
    ASSERT_EQ(files.ReadAllTextOrBackup(file), std::to_string(i)) << "readers see what is only queued";
  }
  ASSERT_TRUE(files.FlushPendingWrites(10s));
  EXPECT_EQ(ReadFile(file), "50");
  EXPECT_FALSE(files.TryGetPending(file));
  EXPECT_TRUE(std::filesystem::exists(AtomicFileUtility::BackupPathFor(file)));

  std::filesystem::remove(file);
  EXPECT_TRUE(files.ReadAllTextOrBackup(file)) << "the back-up steps in";
  files.DeleteWithBackup(file);
  EXPECT_FALSE(files.ReadAllTextOrBackup(file));

  files.BeginShutdown();
  files.WriteAtomicAsync(file, "last");
  EXPECT_EQ(ReadFile(file), "last") << "after the shutdown began, writes end before they return";
}

TEST(AtomicFileUtility, TriesAgainUntilTheDiskTakesIt) {
  const TemporaryFolder folder;
  const Path blocked = folder.path() / "live";
  WriteFile(blocked, "a file where the folder should be");
  const LogRecorder log;
  AtomicFileUtility files;
  files.WriteAtomicAsync(blocked / "state.dat", "kept");
  EXPECT_FALSE(files.FlushPendingWrites(100ms));
  EXPECT_TRUE(log.Has("tekrar denenecek"));
  std::filesystem::remove(blocked);
  EXPECT_TRUE(files.FlushPendingWrites(10s));
  EXPECT_EQ(ReadFile(blocked / "state.dat"), "kept");
}

TEST(AtomicFileUtility, NamesADiskThatHangs) {
  const TemporaryFolder folder;
  const Path file = folder.path() / "state.dat", pipe = folder.path() / "state.dat.tmp";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);  // whoever writes it waits for its reader
  const LogRecorder log;
  AtomicFileUtility files({}, 50ms);
  files.WriteAtomicAsync(file, "old");
  for (int i = 0; i < 1000 && files.Trouble().empty(); ++i) std::this_thread::sleep_for(10ms);
  EXPECT_NE(files.Trouble(), "");
  files.WriteAtomicAsync(file, "new");
  EXPECT_TRUE(log.Has("yanıt vermiyor"));
  const std::ifstream reader(pipe);
  std::filesystem::remove(pipe);  // the next one is an ordinary file
  EXPECT_TRUE(files.FlushPendingWrites(10s));
  EXPECT_EQ(files.Trouble(), "");
  EXPECT_EQ(ReadFile(file), "new");
}

TEST(AtomicFileUtility, WritesAllAnewOfWhichTheDeviceHasLostSome) {
  for (std::atomic<bool>* refuses : {&refusesTexts, &refusesNames}) {
    const TemporaryFolder folder;
    AtomicFileUtility files;
    const auto write = [&](const std::string& text) {
      const AtomicFileUtility::Together all(files);  // in one go
      for (int i = 0; i < 20; ++i) files.WriteAtomicAsync(folder.path() / std::to_string(i), text);
    };
    write("old");
    ASSERT_TRUE(files.FlushPendingWrites(10s));
    *refuses = true;
    write("new");
    EXPECT_TRUE(files.FlushPendingWrites(10s));
    for (int i = 0; i < 20; ++i) EXPECT_EQ(ReadFile(folder.path() / std::to_string(i)), "new");
  }
}

// One that the disk does not give any more is replaced like all others, and holds up none.
TEST(AtomicFileUtility, WritesTogetherWithAFileThatCannotBeRead) {
  const TemporaryFolder folder;
  const Path unreadable = folder.path() / "player_7.dat", other = folder.path() / "player_8.dat";
  std::filesystem::create_directory(unreadable);
  AtomicFileUtility files(folder.path() / "together.journal");
  {
    const AtomicFileUtility::Together all(files);
    files.WriteAtomicAsync(unreadable, "less");
    files.WriteAtomicAsync(other, "more");
  }
  EXPECT_TRUE(files.FlushPendingWrites(3s));
  EXPECT_EQ(ReadFile(other), "more");
}

// What an interrupted writer has left is finished; anything else, such as a back-up put back, stays as it is.
TEST(AtomicFileUtility, FinishesAJournalOnlyOnTheFilesThatItKnows) {
  const TemporaryFolder folder;
  const Path journal = folder.path() / "together.journal", players = folder.path() / "players",
             seven = players / "player_7.dat", eight = players / "player_8.dat";
  std::filesystem::create_directory(players);
  const auto start = [&](std::string_view text, std::chrono::minutes age = 0min) {
    WriteFile(journal, text);
    std::filesystem::last_write_time(journal, std::filesystem::file_time_type::clock::now() - age);
    AtomicFileUtility files(journal);
    const std::string read = files.ReadAllTextOrBackup(seven).value_or("");
    EXPECT_TRUE(files.FlushPendingWrites(10s));
    EXPECT_EQ(files.ReadAllTextOrBackup(seven), read);
    EXPECT_FALSE(std::filesystem::exists(journal));
    return read;
  };

  const std::string before = ToHex(Sha256("before"));
  const std::string text =
      "3\t" + before + "\tplayers/player_7.dat\nnew" + "5\t-\tplayers/player_8.dat\nnewer";
  struct Case {
    std::optional<std::string> seven, eight, backup;
    bool isFinished;
  };
  for (const Case& each : std::vector<Case>{{"before", {}, {}, true},
                                            {"new", {}, "before", true},
                                            {"new", "newer", {}, true},
                                            {{}, {}, "before", true},
                                            {{}, {}, "weeks ago", false},
                                            {"weeks ago", {}, {}, false},
                                            {"before", "somebody else", {}, false}}) {
    std::filesystem::remove_all(players);
    std::filesystem::create_directory(players);
    if (each.seven) WriteFile(seven, *each.seven);
    if (each.eight) WriteFile(eight, *each.eight);
    if (each.backup) WriteFile(AtomicFileUtility::BackupPathFor(seven), *each.backup);
    SCOPED_TRACE(each.seven.value_or("no file") + ", " + each.eight.value_or("no file"));
    const LogRecorder log;
    const std::string read = start(text, 5min);  // the clock was put back meanwhile
    EXPECT_EQ(read == "new", each.isFinished);
    EXPECT_EQ(ReadFile(eight), each.isFinished ? "newer" : each.eight);
    EXPECT_EQ(log.Has("has changed since"), !each.isFinished);
  }

  // A journal of an older version can only go by the files' times.
  WriteFile(seven, "as it is");
  EXPECT_EQ(start("3\tplayers/player_7.dat\nold", 5min), "as it is");
  EXPECT_EQ(start("9\tplayers/player_7.dat\ncut"), "as it is");
  EXPECT_EQ(start("3\tplayers/player_7.dat\nnew"), "new");
}

TEST(Files, CanBeOwnedCompressedAndClaimed) {
  const TemporaryFolder folder;
  const Path secret = folder.path() / "token.txt";
  EXPECT_TRUE(CreateFileExclusively(secret, "t", WriteRights::OwnerOnly));
  EXPECT_FALSE(CreateFileExclusively(secret, "u"));
  struct stat info {};
  stat(secret.c_str(), &info);
  EXPECT_EQ(info.st_mode & 0777, 0600u);

  const std::string text(100000, 'a');
  EXPECT_EQ(GzipExpand(GzipCompress(text) + GzipCompress("b")), text + "b");
  EXPECT_THROW(GzipExpand(GzipCompress(text), 1000), std::runtime_error);
  EXPECT_THROW(GzipExpand(GzipCompress(text).substr(0, 50)), std::runtime_error);

  auto first = FolderLock::Claim(folder.path());
  EXPECT_TRUE(first);
  EXPECT_FALSE(FolderLock::Claim(folder.path())) << "a second claim waits for the first to go";
  first.reset();
  EXPECT_TRUE(FolderLock::Claim(folder.path()));
}

struct Wallet {
  static Caller Spend(int, Caller caller = Caller::Here()) { return caller; }
};
struct Market {
  Caller Buy(std::string) {
    return [] { return Wallet::Spend(1); }();
  }
};

TEST(Caller, NamesClassAndMember) {
  const Caller caller = Market().Buy("powder");
  EXPECT_EQ(caller.className, "Market");
  EXPECT_EQ(caller.member, "Buy");
}
