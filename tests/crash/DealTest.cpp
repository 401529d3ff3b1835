// Money that goes from one captain to another, to the world's treasury in the preferences, and to a guild
// whose last one has just ended, is never lost and never doubled: the server is killed at every single step
// that its writer takes.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/AtomicFileUtility.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/WorldRecords.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"

namespace {

constexpr int kAll = 1000;

int Gold(int account) {
  return PlayerSaveUtility::LoadInt(account, "Gold");
}

struct Guilds : Component {
  WorldRecords<int32_t> gold{"guilds/guild_", ".json"};
  void OnCreate() override { gold.Load(*this); }
};

struct Server : Program {
  explicit Server(const Path& folder) : Program({.dataFolder = folder, .showsInterface = false}) {
    const Use use(*this);
    clock.TurnByHand({});
    scene.Add("Guilds").Add<Guilds>();
  }
};

void Pay() {
  PlayerSaveUtility::SaveTogether([] {
    PlayerSaveUtility::SaveInt(1, "Gold", Gold(1) - 4);
    PlayerSaveUtility::SaveInt(2, "Gold", Gold(2) + 2);
    Preferences& preferences = Program::Current().preferences;
    preferences.SetInt("Treasury", preferences.GetInt("Treasury") + 1);

    auto& guilds = Scene::Current().First<Guilds>()->gold;
    int32_t number = 0, gold = 0;
    if (!(*guilds).IsEmpty()) std::tie(number, gold) = std::pair((*guilds).At(0).key, (*guilds).At(0).value);
    guilds.Remove(number);
    guilds.Change(number + 1, [gold](int32_t& bank) { bank = gold + 1; });
  });
}

int GoldEverywhere() {
  int all = Gold(1) + Gold(2) + Program::Current().preferences.GetInt("Treasury");
  for (const auto& [number, gold] : *Scene::Current().First<Guilds>()->gold) all += gold;
  return all;
}

// Pays once, in a process that dies when its writer asks the system for something the `step`th time. False
// when it had finished before.
bool IsKilledAt(int step, const Path& folder) {
  const pid_t server = fork();
  if (server == 0) {
    const Server program(folder);
    ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
    raise(SIGSTOP);
    Pay();
    _exit(PlayerSaveUtility::FlushAllAndWait(10s) ? 0 : 1);
  }
  int status = 0;
  waitpid(server, &status, 0);
  ptrace(PTRACE_SETOPTIONS, server, nullptr, PTRACE_O_TRACECLONE | PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
  ptrace(PTRACE_CONT, server, nullptr, nullptr);
  while (true) {
    const pid_t thread = waitpid(-1, &status, __WALL);
    if (thread == server && !WIFSTOPPED(status)) return WIFSIGNALED(status);
    if (!WIFSTOPPED(status)) continue;
    const bool isCall = WSTOPSIG(status) == (SIGTRAP | 0x80);
    if (isCall && --step == 0) kill(server, SIGKILL);
    ptrace(thread == server ? PTRACE_CONT : PTRACE_SYSCALL, thread, nullptr, nullptr);
  }
}

// By an hour: to the next server, the files of the last one are from the future.
void PutClockBack(const Path& folder) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "players"))
    std::filesystem::last_write_time(entry.path(), std::filesystem::file_time_type::clock::now() + 1h);
}

}  // namespace

TEST(Deal, IsWholeWhereverTheServerDies) {
  const TemporaryFolder folder;
  {
    const Server server(folder.path());
    PlayerSaveUtility::SaveInt(1, "Gold", kAll);
  }
  int step = 1, undone = 0, done = 0;
  for (bool killed = true; killed; ++step) {
    int before = 0;
    {
      const Server server(folder.path());
      before = Gold(2);
    }
    killed = IsKilledAt(step, folder.path());
    PutClockBack(folder.path());
    const Server next(folder.path());
    ASSERT_EQ(GoldEverywhere(), kAll) << "killed at step " << step;
    ++(Gold(2) == before ? undone : done);
  }
  EXPECT_GT(undone, 5);
  EXPECT_GT(done, 5);
}

TEST(Deal, IsWholeWhenTheDiskTakesOnlyAPartOfIt) {
  const TemporaryFolder folder, afterwards;
  Server server(folder.path());
  PlayerSaveUtility::SaveInt(1, "Gold", kAll);
  ASSERT_TRUE(PlayerSaveUtility::FlushAllAndWait(10s));
  const Path blocked = PlayerSaveUtility::FilePath(2).string() + ".tmp";
  std::filesystem::create_directory(blocked);
  Pay();
  EXPECT_FALSE(server.files.FlushPendingWrites(100ms));
  Pay();  // on top of what waits
  EXPECT_FALSE(PlayerSaveUtility::FlushAllAndWait(1500ms));

  // The power goes now.
  std::filesystem::copy(folder.path(), afterwards.path(), std::filesystem::copy_options::recursive);
  std::filesystem::remove(blocked);
  std::filesystem::remove(afterwards.path() / "players" / blocked.filename());
  Server next(afterwards.path());
  const Program::Use use(next);
  EXPECT_EQ(GoldEverywhere(), kAll);
  EXPECT_EQ(Gold(2), 4);
}
