#include <gtest/gtest.h>

#include "game/accounts/SavedAccountStore.h"
#include "support/World.h"

namespace {

std::string Token(char digit) {
  return std::string(64, digit);
}

struct SavedAccounts : testing::Test {
  TemporaryFolder folder;
  std::unique_ptr<Program> device;
  std::optional<Program::Use> use;

  void SetUp() override { StartAgain(); }
  void TearDown() override { use.reset(); }
  void StartAgain(std::vector<std::string> commandLine = {}) {
    const UtcTime now = device ? device->clock.UtcNow() : FromUnixSeconds(1'766'000'000);
    use.reset();
    device.reset();
    device = std::make_unique<Program>(
        ProgramSetup{.commandLine = std::move(commandLine), .dataFolder = folder.path() / "player"});
    device->clock.TurnByHand(now);
    use.emplace(*device);
  }

  SavedAccountStore::Account Add(const std::string& name, int32_t id, bool listed = true) {
    device->clock.Advance(1);
    return SavedAccountStore::Upsert(name, "", id, Token('a'), listed);
  }
  static std::string Names(const std::vector<SavedAccountStore::Account>& accounts) {
    std::string names;
    for (const auto& each : accounts) names += each->name + ' ';
    return names;
  }
};

}  // namespace

TEST_F(SavedAccounts, OutliveTheProgramButNotTheDevice) {
  SavedAccountStore::Upsert(" Ali ", "Ali Reis", 5, Token('a'), true);
  StartAgain();
  const auto ali = SavedAccountStore::Find("ali reis");
  ASSERT_TRUE(ali);
  EXPECT_EQ(ali->name, "Ali");
  EXPECT_EQ(ali->Label(), "Ali Reis");
  EXPECT_EQ(SavedAccountStore::GetToken(ali), Token('a'));

  StartAgain({"-deviceSalt", "another device"});
  EXPECT_EQ(SavedAccountStore::GetToken(SavedAccountStore::Find("Ali")), std::nullopt);
}

// Who plays at home and with a friend has an account on either website, and on small ones often the same
// number.
TEST_F(SavedAccounts, OfOneWebsiteStayWhileThePlayerVisitsAnother) {
  SavedAccountStore::SaveRememberMe(true, "Ali", "", 2, Token('a'));
  StartAgain({"-website", "http://192.0.2.1"});
  EXPECT_TRUE(SavedAccountStore::All().empty());
  EXPECT_EQ(SavedAccountStore::LoadRememberMe().name, "Ali") << "who types his password again types no name";
  SavedAccountStore::SaveRememberMe(true, "Veli", "", 2, Token('b'));
  StartAgain();
  EXPECT_EQ(SavedAccountStore::LoadRememberMe().name, "Ali");
  EXPECT_EQ(SavedAccountStore::GetToken(SavedAccountStore::Find("Ali")), Token('a'));
}

TEST_F(SavedAccounts, OfAnEarlierVersionAlsoStay) {
  Add("Can", 5);
  SavedAccountStore::SaveRememberMe(true, "Ali", "", 2, Token('a'));
  Preferences& preferences = device->preferences;
  for (const std::string_view key : {SavedAccountStore::PrefsKey, SavedAccountStore::LastKey}) {
    preferences.SetText(key, preferences.GetText(SavedAccountStore::KeyHere(key)));
    preferences.Delete(SavedAccountStore::KeyHere(key));
  }
  preferences.Delete(SavedAccountStore::KeyHere("RememberMe"));
  StartAgain({"-website", "http://192.0.2.1"});
  EXPECT_TRUE(SavedAccountStore::All().empty());
  SavedAccountStore::SaveRememberMe(false, "Veli", "", 2, Token('b'));
  StartAgain();
  EXPECT_EQ(SavedAccountStore::LoadRememberMe().name, "Ali");
  EXPECT_EQ(Names(SavedAccountStore::All()), "Can Ali ");
}

TEST_F(SavedAccounts, KeepOneEntryForEachAccount) {
  Add("Ali", 5);
  Add("ALI", 0);
  EXPECT_EQ(Names(SavedAccountStore::All()), "ALI ");
  Add("Ali", 5);
  const auto byMail = SavedAccountStore::Upsert("ali@deniz.tr", "Ali", 5, Token('b'), false);
  EXPECT_EQ(Names(SavedAccountStore::All()), "ali@deniz.tr ");
  EXPECT_TRUE(byMail->listed) << "a new session takes nobody off the list";
  EXPECT_EQ(SavedAccountStore::GetToken(byMail), Token('b'));
  EXPECT_FALSE(SavedAccountStore::Upsert(" ", "", 6, Token('a'), true));
  EXPECT_FALSE(SavedAccountStore::Upsert("Veli", "", 6, Token('A'), true));
  EXPECT_EQ(SavedAccountStore::All().size(), 1u);
}

TEST_F(SavedAccounts, MakeRoomForTheSeventh) {
  for (int i = 1; i <= 6; ++i) Add("captain" + std::to_string(i), i);
  SavedAccountStore::SetLastName("Captain1");
  Add("captain7", 7);
  EXPECT_EQ(Names(SavedAccountStore::Listed()), "captain7 captain6 captain5 captain4 captain3 captain2 ");
  EXPECT_TRUE(SavedAccountStore::Find("captain1")) << "remembered, though not on the list";
  Add("captain8", 8);
  EXPECT_FALSE(SavedAccountStore::Find("captain2"));
}

TEST_F(SavedAccounts, RememberTheLastOneOnly) {
  device->preferences.SetText("SavedPassword", "s3cret");
  EXPECT_FALSE(SavedAccountStore::LoadRememberMe().on);
  EXPECT_FALSE(device->preferences.Has("SavedPassword"));

  SavedAccountStore::SaveRememberMe(true, "Ali", "", 5, Token('a'));
  SavedAccountStore::SaveRememberMe(true, "Veli", "", 6, Token('b'));
  EXPECT_EQ(SavedAccountStore::LoadRememberMe().name, "Veli");
  EXPECT_EQ(Names(SavedAccountStore::All()), "Veli ") << "nobody else's session stays behind";
  EXPECT_EQ(SavedAccountStore::ListedCount(), 0u);

  Add("Ali", 5);
  SavedAccountStore::SaveRememberMe(false, "Ali", "", 5, Token('c'));
  EXPECT_FALSE(SavedAccountStore::LoadRememberMe().on);
  EXPECT_EQ(Names(SavedAccountStore::All()), "Ali ");
  EXPECT_EQ(SavedAccountStore::GetToken(SavedAccountStore::Find("Ali")), Token('c'));
}

TEST_F(SavedAccounts, NeverShowASession) {
  const LogRecorder log;
  Add("Ali", 5);
  const std::string blob = SavedAccountStore::Find("Ali")->blob;
  const std::string key = SavedAccountStore::KeyHere(SavedAccountStore::PrefsKey),
                    kept = device->preferences.GetText(key);
  device->preferences.Save();
  device->files.FlushPendingWrites(10s);
  for (const Path& file : ListFiles(folder.path() / "player" / "preferences")) {
    EXPECT_EQ(ReadFile(file)->find(Token('a')), std::string::npos) << file;
  }
  const auto rights = std::filesystem::status(folder.path() / "player" / "preferences").permissions();
  EXPECT_EQ(rights, std::filesystem::perms::owner_all);

  // Cut in the middle of the session, which a parser would love to quote.
  device->preferences.SetText(key, kept.substr(0, kept.find(blob) + blob.size()));
  StartAgain();
  EXPECT_TRUE(SavedAccountStore::All().empty());
  EXPECT_TRUE(log.Has("[SavedAccounts] Okunamadı, sıfırlanıyor: "));
  EXPECT_FALSE(log.Has(blob.substr(0, 20)));
  EXPECT_EQ(SavedAccountStore::Unprotect("x:" + blob.substr(2)), std::nullopt);
}
