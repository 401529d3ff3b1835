#include "game/server/PlayerSaveUtility.h"

#include <gmock/gmock.h>

#include "ServerProgram.h"
#include "base/Log.h"
#include "game/server/ServerAuditLog.h"

using testing::ElementsAre;
using Saves = PlayerSaveUtility;

namespace {

struct PlayerSaves : testing::Test {
  TemporaryFolder folder;
  std::optional<ServerProgram> server{folder.path()};
  const Path file = folder.path() / "players" / "player_7.dat";
  const Path backup = AtomicFileUtility::BackupPathFor(file);

  void Restart() {
    server.reset();
    server.emplace(folder.path());
  }
  void Keep(const Path& at, std::string_view text) {
    std::filesystem::create_directories(at.parent_path());
    WriteFile(at, text);
  }
  std::vector<std::string> FileNames() const {
    std::vector<std::string> names;
    for (const Path& each : ListFiles(file.parent_path())) names.push_back(each.filename());
    return names;
  }
};

}  // namespace

TEST_F(PlayerSaves, KeepEveryValueInOneReadableFile) {
  Saves::SaveString(7, "Na\tme", "a\\b\nc\r\n" + std::string(1, '\0') + "ş\t1");
  Saves::SaveLong(7, "Gold", -9'000'000'000);
  Saves::SaveFloat(7, "PosX", 0.1f);
  Saves::SaveInt(7, "Gold", 5);
  Saves::SaveString(7, "Empty", "");
  server->Run(1);
  EXPECT_FALSE(std::filesystem::exists(file)) << "only a flush writes";
  Saves::Flush(7);
  EXPECT_TRUE(Saves::FlushAllAndWait(10s));
  EXPECT_EQ(ReadFile(file),
            "__VykSaveFormat\t2\nName\ta\\\\b\\nc\\nş\t1\nGold\t5\nPosX\t0.1\nEmpty\t\n__VykSaveEnd\t4\n");

  Restart();
  EXPECT_EQ(Saves::LoadString(7, "Name"), "a\\b\nc\nş\t1");
  EXPECT_EQ(Saves::LoadFloat(7, "PosX"), 0.1f);
  EXPECT_EQ(Saves::LoadInt(7, "Name", 3), 3) << "no number";
  EXPECT_TRUE(Saves::HasKey(7, "Empty"));
  EXPECT_FALSE(Saves::HasKey(8, "Empty"));
}
