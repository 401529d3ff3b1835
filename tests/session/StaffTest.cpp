#include <gmock/gmock.h>

#include "common/maps/OwnShip.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/staff/AdminSystem.h"
#include "support/CaptainWorld.h"

namespace {

using testing::HasSubstr;

class Staff : public testing::Test {
 protected:
  CaptainWorld world_;

  StaffRole RoleOf(int32_t account) {
    return In(world_.server(), [&] { return AdminSystem::OfAccount(account)->role.Get(); });
  }
  template <auto Command, class... Arguments>
  void Order(Program& staff, const Arguments&... arguments) {
    In(staff, [&] { OfOwnShip<AdminSystem>()->ToServer<Command>(arguments...); });
    world_.Run(1s);
  }
  bool IsInGame(Program& client) {
    return In(client, [] { return Network::Current().IsConnected(); });
  }
  std::string DataFile(std::string_view name) {
    return In(world_.server(), [&] {
      Program::Current().files.FlushPendingWrites(5s);
      return ReadFile(Program::Current().dataFolder / name).value_or("none");
    });
  }
  void Restart() {
    world_.StopServer();
    world_.StartServer();
  }
};

}  // namespace

TEST_F(Staff, AreWhomTheOperatorsAndOtherAdministratorsName) {
  world_.Arrive(1, "Deniz");
  world_.Arrive(5, "Ali");
  EXPECT_EQ(DataFile("default_admin_ids.txt"), "1\n") << "a new server";
  EXPECT_EQ(RoleOf(1), StaffRole::Admin);
  EXPECT_EQ(RoleOf(5), StaffRole::Player);

  In(world_.server(), [] {
    AdminSystem::ServerSetStaffRole(5, StaffRole::Moderator);
    AdminSystem::ServerSetStaffRole(6, StaffRole::Admin);  // ashore
    AdminSystem::ServerSetStaffRole(1, StaffRole::Player);
    WriteFile(Program::Current().dataFolder / "default_admin_ids.txt", "x\n 7 \r\n");
  });
  EXPECT_EQ(RoleOf(1), StaffRole::Admin) << "for good";
  EXPECT_EQ(RoleOf(5), StaffRole::Moderator);
  EXPECT_EQ(DataFile("staff_list.txt"), "1|Deniz|2\n5|Ali|1\n6||2\n");

  Restart();
  for (const int32_t account : {1, 5, 6, 7}) world_.Arrive(account, "Can");
  EXPECT_EQ(RoleOf(1), StaffRole::Player) << "no operator names him any more";
  EXPECT_EQ(RoleOf(5), StaffRole::Moderator);
  EXPECT_EQ(RoleOf(6), StaffRole::Admin);
  EXPECT_EQ(RoleOf(7), StaffRole::Admin);
  In(world_.server(), [] { AdminSystem::ServerSetStaffRole(6, StaffRole::Player); });
  EXPECT_EQ(DataFile("staff_list.txt"), "5|Can|1\n7|Can|2\n");
  EXPECT_EQ(In(world_.server(), [] { return StaffList::Administrators(); }), (std::set<int32_t>{7}));
}

TEST_F(Staff, ThrowOutAndBanForAsLongAsTheySay) {
  Program& staff = world_.Arrive(1, "Deniz");
  Program* ali = &world_.Arrive(5, "Ali");
  const auto comesBack = [&] {
    ali = &world_.SignIn(5, "Ali");
    world_.Run(5s);
    return IsInGame(*ali);
  };

  Order<&AdminSystem::CmdAdminKick>(staff, 5, "<b>spam\nspam");
  EXPECT_TRUE(IsInGame(*ali)) << "he has a moment to read why";
  world_.Run(1s);
  EXPECT_FALSE(IsInGame(*ali));
  EXPECT_THAT(world_.ScreenOf(*ali), HasSubstr("Sunucudan çıkarıldın. Sebep: ‹b>spam spam"));
  ASSERT_TRUE(comesBack());

  Order<&AdminSystem::CmdAdminBan>(staff, 5, 60, " ");
  world_.Drop(staff);  // who acted need not stay for it
  world_.Run(1s);
  EXPECT_FALSE(IsInGame(*ali));
  for (const char* when : {"while his ship is still at sea", "after a restart"}) {
    EXPECT_FALSE(comesBack()) << when;
    EXPECT_THAT(world_.ScreenOf(*ali), HasSubstr("yasaklısın. Sebep: Belirtilmedi | Yetkili: Deniz")) << when;
    Restart();
  }
  In(world_.server(), [] { PlayerSaveUtility::SaveLong(5, "StaffBanUntil", 1); });
  ASSERT_TRUE(comesBack()) << "it has ended";

  Program& again = world_.Arrive(1, "Deniz");
  Order<&AdminSystem::CmdAdminBan>(again, 5, 0, "cheating");
  EXPECT_FALSE(comesBack());
  EXPECT_THAT(world_.ScreenOf(*ali), HasSubstr("Süresiz yasaklandın. Sebep: cheating | Yetkili: Deniz"));
  Order<&AdminSystem::CmdAdminUnban>(again, 5);
  EXPECT_TRUE(comesBack());
  Order<&AdminSystem::CmdAdminBan>(again, 1, 0, "oops");
  world_.Run(1s);
  EXPECT_TRUE(IsInGame(again)) << "nobody bans a default administrator";
}

TEST_F(Staff, MuteCaptainsAtSeaAndAshore) {
  world_.Arrive(5, "Ali");
  Program& staff = world_.Arrive(1, "Deniz");
  const auto mutedMinutes = [&](int32_t account) {
    return In(world_.server(), [&]() -> int64_t {
      const auto mute = Punishments::IsMutedAccount(account);
      return mute ? (mute->until - Clock::UnixNow() + 30) / 60 : 0;
    });
  };
  for (const auto& [asked, got] : {std::pair{0, 1}, {90, 90}, {600'000, 525'600}}) {
    Order<&AdminSystem::CmdAdminMute>(staff, 5, asked, "noise");
    EXPECT_EQ(mutedMinutes(5), got);
  }
  Restart();
  EXPECT_EQ(mutedMinutes(5), 525'600);
  Program& again = world_.Arrive(1, "Deniz");
  Order<&AdminSystem::CmdAdminUnmute>(again, 5);
  EXPECT_EQ(mutedMinutes(5), 0);
}
