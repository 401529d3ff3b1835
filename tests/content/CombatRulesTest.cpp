#include <gtest/gtest.h>

#include "game/combat/CannonSalvoAccuracy.h"
#include "game/combat/CombatRange.h"
#include "game/combat/VolleyReload.h"

namespace {

TEST(CannonSalvoAccuracy, WeighsTheHitChanceByDamage) {
  CannonSalvoAccuracy volley;
  EXPECT_EQ(volley.HitPercent(), 0);
  volley.Add(100, 1, 50);
  volley.Add(300, 1, 90);
  volley.Add(0, 5, 10);
  volley.Add(10, 0, 10);
  EXPECT_EQ(volley.RawDamage(), 400);
  EXPECT_FLOAT_EQ(volley.HitPercent(), 80);

  CannonSalvoAccuracy overconfident;
  overconfident.Add(100, 2, 150);
  EXPECT_FLOAT_EQ(overconfident.HitPercent(), 100);
}

TEST(CombatRange, CountsTheWayUpTheScreenForMore) {
  EXPECT_FLOAT_EQ(CombatRange::Distance({0, 0}, {3, 0}), 3);
  EXPECT_FLOAT_EQ(CombatRange::Distance({0, 0}, {0, 7}), 10);
}

TEST(VolleyReload, IsTheMeanWeightedByDamageAndHitChance) {
  const AmmoDefinition ammo;  // 20 damage
  CannonDefinition slow, fast;
  slow.hitChancePercent = fast.hitChancePercent = 50;
  slow.reloadSeconds = 10;
  fast.reloadSeconds = 5;
  fast.nonHollowAmmoDamageBonus = 20;
  const CannonGroup groups[] = {{&slow, 2}, {&fast, 1}, {nullptr, 4}};
  // Both groups weigh the same: the harmonic mean of 10 and 5.
  EXPECT_NEAR(VolleyReload(groups, &ammo, 0), 6.6667f, 0.001f);
  // No castle makes a cannon more than 60 % faster.
  EXPECT_FLOAT_EQ(VolleyReload(std::span(groups, 1), &ammo, 9), 4);
  EXPECT_FLOAT_EQ(VolleyReload({}, nullptr, 0), 7);
}

}  // namespace
