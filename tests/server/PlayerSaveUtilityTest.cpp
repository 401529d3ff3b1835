#include "base/AtomicFileUtility.h"
#include "common/saving/PlayerSaveUtility.h"

#include <gmock/gmock.h>

#include "base/Log.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Preferences.h"
#include "support/ServerProgram.h"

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

// What a file may look like after an accident, and whether its lines can be trusted.
TEST_F(PlayerSaves, TrustOnlyWholeFiles) {
  const std::string head = "__VykSaveFormat\t2\n";
  const struct {
    std::string text;
    const char* damage;  // null for a good file
  } cases[] = {
      {head + "Hp\t50\n__VykSaveEnd\t1\n", nullptr},
      {head + "Hp\t50\r\n__VykSaveEnd\t1\n\n \n", nullptr},
      {"Hp\t50\nPosX\t1.5\n", nullptr},  // as files were before they had a header
      {"HasSave\t1\nHp\t50\nItem_büyük anahtar\t1\n", nullptr},
      {"\x7f"
       "ELF\x02\t\x01\n",
       "başlıksız dosyada oyuncu kaydı yok"},
      {std::string(5 << 20, '\n'), "dosya çok büyük: 5 MB"},
      {"__VykSaveFormat\t3\nHp\t50\n__VykSaveEnd\t1\n", "bilinmeyen veya kesik kayıt başlığı"},
      {"__VykSaveF", "boş veya okunamayan dosya"},
      {"", "boş veya okunamayan dosya"},
      {head, "yeni biçimde bitiş işareti eksik"},
      {head + "Hp\t50\n", "yeni biçimde bitiş işareti eksik"},
      {head + "Hp\t50\nPosX\t1\n__VykSaveEnd\t3\n", "satır sayısı 2/3"},
      {head + "Hp\t50\n__VykSaveEnd\t-1\n", "bitiş işareti okunamadı"},
      {head + "Hp\t50\n\n__VykSaveEnd\t1\n", "geçersiz kayıt satırı"},
      {head + "Hp\t5" + std::string(1, '\0') + "\n__VykSaveEnd\t1\n", "geçersiz kayıt satırı"},
      {head + "__VykSaveEnd\t1\nHp\t50\n", "bitiş işaretinden sonra veri var"},
  };
  for (const auto& each : cases) {
    Keep(file, each.text);
    Restart();
    const LogRecorder log;
    EXPECT_EQ(Saves::IsWriteLocked(7), each.damage != nullptr) << each.text;
    EXPECT_EQ(Saves::LoadInt(7, "Hp"), each.damage ? 0 : 50) << each.text;
    EXPECT_EQ(log.Has(std::string("doğrulanamadı: ") + (each.damage ? each.damage : "")),
              each.damage != nullptr)
        << each.text;
  }
}

TEST_F(PlayerSaves, TakeTheBackupAndNeverLoseIt) {
  Saves::SaveInt(7, "Gold", 1);
  Saves::FlushNow(7);
  ASSERT_TRUE(Saves::FlushAllAndWait(10s));
  std::filesystem::rename(file, backup);
  for (const char* damaged : {"__VykSaveFormat\t2\nGold\t2", "HasSave\t1\nGold\t2\n"}) {
    for (const Path& each : ListFiles(file.parent_path())) {
      if (each != backup) std::filesystem::remove(each);
    }
    Keep(file, damaged);
    Restart();
    const LogRecorder log;
    EXPECT_EQ(Saves::LoadInt(7, "Gold"), 1);
    EXPECT_TRUE(log.Has("son sağlam .bak yedeğinden yüklendi"));
    EXPECT_THAT(FileNames(), ElementsAre("player_7.dat.bak", testing::StartsWith("player_7.dat.corrupt-20")))
        << "the next write must not put the damaged file over the good back-up";
  }
}

TEST_F(PlayerSaves, LeaveTheMemoryWhenNobodyAsks) {
  Saves::SaveInt(7, "Gold", 1);
  Saves::SaveInt(8, "Gold", 1);
  Saves::Flush(7);
  Saves::Flush(8);
  ASSERT_TRUE(Saves::FlushAllAndWait(10s));
  const Path other = Saves::FilePath(8);
  for (const Path& each : {file, other}) WriteFile(each, "__VykSaveFormat\t2\nGold\t2\n__VykSaveEnd\t1\n");
  for (int minutes = 0; minutes < 15; ++minutes) {
    server->Run(60);
    EXPECT_EQ(Saves::LoadInt(8, "Gold"), 1) << "whoever is asked for stays";
  }
  EXPECT_EQ(Saves::LoadInt(7, "Gold"), 2) << "read again";
}

TEST_F(PlayerSaves, LockAnAccountWhoseFileNobodyCanRead) {
  const std::string cut = "__VykSaveFormat\t2\nGold\t900\n";
  Keep(file, cut);
  const LogRecorder log;
  for (int i = 0; i < 20; ++i) {
    Saves::SaveInt(7, "Gold", i);
    Saves::Flush(7);
    server->Run(1);
  }
  EXPECT_TRUE(Saves::IsWriteLocked(7));
  EXPECT_TRUE(log.Has("accountId=7 için kayıt YAZILMADI"));
  EXPECT_EQ(log.Count("YAZMA KİLİTLENDİ"), 1);
  EXPECT_EQ(FileNames().size(), 2u) << "one copy, however often it is tried";
  Saves::ReleaseFromMemory(7);
  EXPECT_TRUE(Saves::FlushAllAndWait(10s));
  EXPECT_EQ(ReadFile(file), cut);

  EXPECT_TRUE(Saves::IsWriteLocked(7));
  Saves::ReleaseFromMemory(7);
  EXPECT_EQ(ServerAuditLog::Current().Latest(9, {.kind = "save.locked"}).size(), 1u) << "one alarm";

  WriteFile(file, cut + "__VykSaveEnd\t1\n");
  EXPECT_FALSE(Saves::IsWriteLocked(7)) << "somebody has repaired it";
  EXPECT_EQ(Saves::LoadInt(7, "Gold"), 900);
}

TEST_F(PlayerSaves, SpareTheDiskAndFollowTheirOwnWrites) {
  const auto written = [this] {
    EXPECT_TRUE(server->files.FlushPendingWrites(10s));
    const auto text = ReadFile(file).value_or("");
    return text.substr(0, text.rfind("\n__"));
  };
  const std::string head = "__VykSaveFormat\t2\nGold\t";
  const auto save = [](int gold) {
    Saves::SaveInt(7, "Gold", gold);
    Saves::Flush(7);
  };
  save(1);
  server->Run(0.1);
  EXPECT_EQ(written(), head + "1");
  save(2);
  server->Run(0.3);
  EXPECT_EQ(written(), head + "1") << "twice a second is enough";
  server->Run(0.3);
  EXPECT_EQ(written(), head + "2");

  Saves::SaveInt(7, "Gold", 3);
  Saves::ReleaseFromMemory(7);
  EXPECT_EQ(Saves::LoadInt(7, "Gold"), 3) << "though the writer may not have come to it";
  Saves::SaveInt(7, "Gold", 4);
  Restart();
  EXPECT_EQ(Saves::LoadInt(7, "Gold"), 4) << "a program that ends leaves nothing unsaved";
}

TEST_F(PlayerSaves, RefuseToLowerWhatOnlyGrows) {
  Saves::SaveLongGuarded(7, "TotalXp", 100);
  Saves::SaveLongGuarded(7, "TotalXp", 90);
  EXPECT_EQ(Saves::LoadLong(7, "TotalXp"), 100);
  const auto events = ServerAuditLog::Current().ForAccount(7);
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].kind, "save.rollback_blocked");
  EXPECT_EQ(events[0].dataJson, R"({"category":"TotalXp","existing":100,"attempted":90})");
}

TEST_F(PlayerSaves, KeepCountsByName) {
  Saves::SaveIntDictionary(7, "Ammo",
                           std::vector<std::pair<std::string, int64_t>>{
                               {"a;b", 5}, {"|;", 5}, {"none", 0}, {"many", 2'000'000'000}});
  EXPECT_EQ(Saves::LoadString(7, "Ammo"), "ab|5;many|100000000;");
  Saves::SaveString(7, "Ammo", "a|5;b|x;c|-3;|7;d|1|2;e|200000000;");
  const auto counts = Saves::LoadIntDictionary(7, "Ammo");
  ASSERT_EQ(counts.Size(), 2u);
  EXPECT_EQ(*counts.Find("a"), 5);
  EXPECT_EQ(*counts.Find("e"), 100'000'000);
}

TEST_F(PlayerSaves, TakeOverWhatOlderServersKeptInTheirPreferences) {
  server->preferences.SetInt("Corvane_LastSession_7_HasSave", 1);
  server->preferences.SetFloat("Corvane_LastSession_7_PosX", 1.5f);
  server->preferences.SetInt("Player_Last_MapNumber_7", 4);
  EXPECT_EQ(Saves::LoadFloat(7, "PosX"), 1.5f);
  EXPECT_EQ(Saves::LoadInt(7, "MapNumber"), 4);
  EXPECT_EQ(Saves::LoadInt(7, "HasSave"), 1);
  EXPECT_FALSE(Saves::HasKey(7, "MapLayer"));
}
