#include <gmock/gmock.h>

#include "common/saving/ServerAuditLog.h"
#include "game/accounts/PlayerShip.h"
#include "game/staff/AdminSystem.h"
#include "support/CaptainWorld.h"

namespace {

class Desk : public NetworkComponent {
 public:
  std::string done;
  void CmdBanish(int32_t account, std::string why) { done = std::to_string(account) + why; }
};

}  // namespace

template <>
inline constexpr CommandRule kCommandRule<&Desk::CmdBanish> = {.right = CommandRule::Administrators};
template <>
inline constexpr auto kDeed<&Desk::CmdBanish> = [](int32_t account, const std::string& why) {
  return Deed{"banish", account, why};
};

TEST(StaffGate, ObeysStaffAloneAndRecordsEachTry) {
  CaptainWorld world;
  const auto addDesk = [](Program& program) {
    program.scene.RegisterTemplate("Captain", [&program](Object& ship) {
      program.scene.BuildFrom(kPlayerShipTemplate, ship);
      ship.Add<Purse>();
      ship.Add<Desk>();
    });
  };
  In(world.server(), [&] { addDesk(world.server()); });
  Program& ali = world.SignIn(5, "Ali");
  In(ali, [&] { addDesk(ali); });
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(5) != nullptr; }));
  const Desk& desk = *world.ShipOf(5)->object().Get<Desk>();
  const auto order = [&] {
    In(ali, [] {
      Network::Current().localPlayer()->object().Get<Desk>()->ToServer<&Desk::CmdBanish>(6, "mutiny");
    });
    world.Run(1s);
    return In(world.server(), [] { return ServerAuditLog::Current().Latest(1, {.kind = "sta"}).at(0); });
  };
  const auto says =
      testing::HasSubstr(R"("op":"banish","staffAcc":5,"staffName":"Ali","target":6,"detail":"mutiny")");

  const auto refused = order();
  EXPECT_EQ(desk.done, "");
  EXPECT_EQ(refused.kind, "security.staff_denied");
  EXPECT_THAT(refused.dataJson, says);
  EXPECT_TRUE(In(ali, [] { return Network::Current().IsConnected(); })) << "nobody is told, nor thrown out";

  In(world.server(), [] { AdminSystem::ServerSetStaffRole(5, StaffRole::Admin); });
  const auto obeyed = order();
  EXPECT_EQ(desk.done, "6mutiny");
  EXPECT_EQ(obeyed.kind, "staff.banish");
  EXPECT_EQ(obeyed.actor, "staff:Ali");
  EXPECT_THAT(obeyed.dataJson, says);
}
