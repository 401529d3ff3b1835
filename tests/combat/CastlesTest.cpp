#include "Fight.h"
#include "base/EnumNames.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/economy/PlayerWalletOnline.h"

namespace {

struct Castles : Fight {
  static constexpr int32_t kCan = 7;
  enum Skill : int32_t { Hull, Plates, Powder, Storage };

  Castles() {
    In(world.server(), [] {
      Content().castles->skills = {
          {.castle = 0, .stat = CastleStat::MaxHpFlat, .values = {500, 1000}, .costs = {15'000, 30'000}},
          {.castle = 0, .stat = CastleStat::MaxHpFlat, .values = {100}, .costs = {0}},
          {.castle = 1, .stat = CastleStat::DamagePercent, .values = {1}, .costs = {0}},
          {.castle = 2, .stat = CastleStat::WeaponSlotsFlat, .values = {2}, .costs = {0}},
      };
    });
  }
  PlayerCastleOnline& Own() { return Of<PlayerCastleOnline>(kCan); }
  std::pair<int32_t, int32_t> HullOf(int32_t account) {
    return {Stats(account).currentHp, Stats(account).maxHp};
  }
  // What a volley takes from the other one, of whose hull there is enough.
  int32_t Volley(Program& from, int32_t by, int32_t at) {
    In(world.server(), [&] {
      Stats(at).currentHp = 1000;
      Guns(by).nextFireTime = 0;
    });
    Attack(from, at);
    world.Run(200ms);
    In(world.server(), [&] { Guns(by).ServerForceStopAttack(); });
    world.Run(2s);
    return 1000 - Stats(at).currentHp;
  }
};

using Hp = std::pair<int32_t, int32_t>;

}  // namespace

TEST_F(Castles, AreBoughtWithPearlsAndKept) {
  using Order = std::function<std::string_view(PlayerCastleOnline&)>;
  const auto slot = [](int32_t number) -> Order {
    return [=](auto& own) { return own.ServerBuySlotLevel(number); };
  };
  const auto skill = [](int32_t number) -> Order {
    return [=](auto& own) { return own.ServerBuySkillLevel(number); };
  };
  const auto place = [](int32_t which, int32_t where) -> Order {
    return [=](auto& own) { return own.ServerActivate(which, where); };
  };
  const struct {
    Order order;
    std::string_view answer;
    int64_t price = 0;
  } orders[] = {
      {slot(9), "CASTLE_BAD"},
      {skill(4), "CASTLE_NOT_READY"},
      {place(Hull, 0), "CASTLE_SKILL_NOT_OWNED"},
      {skill(Hull), "CASTLE_OK_SKILL", 15'000},
      {place(Hull, 0), "CASTLE_SLOT_LOCKED"},
      {slot(0), "CASTLE_OK_SLOT", 25'000},
      {place(Hull, 3), "CASTLE_WRONG_CASTLE"},
      {place(Hull, 0), "CASTLE_OK_ACTIVATE", 15'000},
      {place(Hull, 0), "CASTLE_ALREADY"},
      {skill(Hull), "CASTLE_SLOT_TOO_LOW"},
      {slot(0), "CASTLE_OK_SLOT", 50'000},
      {skill(Hull), "CASTLE_OK_SKILL", 30'000},
      {slot(1), "CASTLE_OK_SLOT", 25'000},
      {place(Hull, 1), "CASTLE_SLOT_TOO_LOW"},
      {skill(Plates), "CASTLE_OK_SKILL"},
      {place(Plates, 0), "CASTLE_OK_ACTIVATE", 15'000},  // the other one leaves the slot
      {place(Plates, 1), "CASTLE_OK_ACTIVATE", 15'000},
      {[](auto& own) { return own.ServerRemove(0); }, "CASTLE_BAD"},
      {place(Hull, 0), "CASTLE_NO_PEARL"},
  };
  const auto pearls = [&]() -> auto& {
    return Of<PlayerWalletOnline>(kCan).pearl;
  };

  Program* can = &world.Arrive(kCan, "Can");
  In(world.server(), [&] { Of<PlayerWalletOnline>(kCan).ServerAddPearl(190'000 + 14'999); });
  for (int number = 0; const auto& [order, answer, price] : orders) {
    const int64_t before = pearls();
    EXPECT_EQ(In(world.server(), [&] { return order(Own()); }), answer) << number;
    EXPECT_EQ(before - pearls(), price) << number++;
  }
  EXPECT_EQ(HullOf(kCan), Hp(1100, 1100));

  world.Drop(*can);
  world.frameStep = 0.25;
  world.Run(700s);
  can = &world.Arrive(kCan, "Can");
  world.Run(2s);
  EXPECT_EQ(HullOf(kCan), Hp(1100, 1100));
  EXPECT_EQ(Own().skillLevels.Get(), (std::vector{2, 1, 0, 0}));
  EXPECT_EQ(Own().SlotOfSkill(Plates), 1);
}

TEST_F(Castles, NeitherRepairNorHurtWhenASkillIsChangedInAFight) {
  Fortify(kAli, CastleStat::MaxHpFlat, 500);
  In(world.server(), [&] {
    Stats(kAli).currentHp = 600;
    for (int times = 0; times < 10; ++times) {
      Of<PlayerCastleOnline>(kAli).ServerRemove(0);
      EXPECT_EQ(HullOf(kAli), Hp(400, 1000));
      Of<PlayerCastleOnline>(kAli).ServerActivate(0, 0);
    }
  });
  EXPECT_EQ(HullOf(kAli), Hp(600, 1500));
}

TEST_F(Castles, OfADamagedFileOpenWithWhatIsReadable) {
  In(world.server(), [] {
    PlayerSaveUtility::SaveString(kCan, "Castle_SlotLevels", "1,x,7");
    PlayerSaveUtility::SaveString(kCan, "Castle_SlotSkills", "1,9,2,2");
    PlayerSaveUtility::SaveString(kCan, "Castle_SkillLevels", "0,1,1,-4,5");
  });
  world.Arrive(kCan, "Can");
  world.Run(1s);
  constexpr int32_t kNone = PlayerCastleOnline::None;
  EXPECT_EQ(Own().slotLevels.Get(), (std::vector{1, 0, 5, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(Own().slotSkills.Get(), (std::vector{1, kNone, kNone, 2, kNone, kNone, kNone, kNone, kNone}));
  EXPECT_EQ(Own().skillLevels.Get(), (std::vector{0, 1, 1, 0}));
  EXPECT_EQ(HullOf(kCan), Hp(1100, 1100));
  EXPECT_EQ(Own().GetValue(CastleStat::DamagePercent), 0) << "its slot is not bought";
}

TEST_F(Castles, AreFelt) {
  In(world.server(), [] {
    Content().playerShip->healPerTick = 100;
    Content().cannons.Find("gun")->hitChancePercent = 50;
    Content().cannons.Find("gun")->elitePointPerCannonPerSalvo = 1;
  });
  const HarpoonDefinition harpoon = {.range = 10, .cooldownSeconds = 2};
  const auto volley = [&] { return Volley(*ali, kAli, kVeli); };
  const struct {
    CastleStat stat;
    float value;
    double without, with;
    std::function<double()> measure;
  } skills[] = {
      {CastleStat::MaxHpFlat, 500, 1000, 1500, [&] { return Stats(kAli).maxHp.Get(); }},
      {CastleStat::SpeedFlat, 4, 0, 4, [&] { return Of<ShipMovement>(kAli).TotalFlatSpeedBonus(); }},
      {CastleStat::DamagedSpeedFlat, 9, 0, 9,
       [&] {
         In(world.server(), [&] { Stats(kAli).currentHp = 100; });
         world.Run(100ms);
         return Of<ShipMovement>(kAli).TotalFlatSpeedBonus();
       }},
      {CastleStat::WeaponSlotsFlat, 2, 105, 107,
       [&] { return Of<PlayerCannonInventoryOnline>(kAli).CurrentMaxEquippedCannons(); }},
      {CastleStat::RepairSpeedPercent, 10, 100, 110,
       [&] { return Of<PlayerRepairOnline>(kAli).GetCurrentHealPerTick(); }},
      {CastleStat::HarpoonRangePercent, 10, 10, 11,
       [&] { return Of<PlayerHarpoonOnline>(kAli).HarpoonRange(harpoon); }},
      {CastleStat::HarpoonReloadSeconds, 0.5f, 2, 1.5,
       [&] { return Of<PlayerHarpoonOnline>(kAli).HarpoonCooldown(harpoon); }},
      {CastleStat::DamagePercent, 10, 100, 110, volley},
      {CastleStat::HitChancePercent, 10, 100, 120, volley},
      {CastleStat::CritChancePercent, 100, 100, 125, volley},
      {CastleStat::DamageTakenReductionPercent, 10, 100, 90, [&] { return Volley(*veli, kVeli, kAli); }},
      {CastleStat::CannonReloadSeconds, 1, 5, 4,
       [&] {
         volley();
         return Guns(kAli).lastVolleyReload.Get();
       }},
      {CastleStat::ElitePointPercent, 20, 10, 12,
       [&] {
         const int32_t before = Stats(kAli).elitePoint;
         volley();
         return Stats(kAli).elitePoint - before;
       }},
  };
  for (const auto& [stat, value, without, with, measure] : skills) {
    EXPECT_FLOAT_EQ(measure(), without) << EnumName(stat);
    Fortify(kAli, stat, value);
    EXPECT_FLOAT_EQ(measure(), with) << EnumName(stat);
    In(world.server(), [&] { Of<PlayerCastleOnline>(kAli).ServerRemove(0); });
  }
}
