#include "net/Newcomers.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t kLoner = 1, kCrowd = 2, kSchool = 3;

}  // namespace

TEST(Newcomers, TheLargestCrowdGivesWay) {
  Newcomers newcomers(8);
  EXPECT_EQ(newcomers.WhoGivesWay(), std::nullopt);
  newcomers.Take(0, kLoner);
  for (size_t place = 1; place < 5; ++place) newcomers.Take(place, kCrowd);
  for (size_t place = 5; place < 8; ++place) newcomers.Take(place, kSchool);
  newcomers.Speak(1);
  EXPECT_EQ(newcomers.WhoGivesWay(), 2) << "the oldest that never spoke";
  for (size_t place = 2; place < 5; ++place) newcomers.Speak(place);
  EXPECT_EQ(newcomers.WhoGivesWay(), 4) << "the newest, when all have spoken";

  newcomers.Forget(3);
  newcomers.Take(4, kSchool);
  EXPECT_EQ(newcomers.WhoGivesWay(), 5) << "the crowd has signed in or left, and the school is larger now";
  newcomers.Take(5, kLoner);
  newcomers.Take(6, kLoner);
  EXPECT_EQ(newcomers.WhoGivesWay(), 0);
  for (size_t place = 0; place < 8; ++place) newcomers.Forget(place);
  EXPECT_EQ(newcomers.WhoGivesWay(), std::nullopt) << "captains keep their places";
}

TEST(Newcomers, OfEqualCrowdsTheOldestSilentOneGivesWay) {
  Newcomers newcomers(3);
  newcomers.Take(0, kCrowd);
  newcomers.Take(1, kSchool);
  newcomers.Take(2, kLoner);
  newcomers.Speak(0);
  EXPECT_EQ(newcomers.WhoGivesWay(), 1);
  newcomers.Speak(1);
  EXPECT_EQ(newcomers.WhoGivesWay(), 2);
  newcomers.Speak(2);
  EXPECT_EQ(newcomers.WhoGivesWay(), 0) << "the oldest, when all have spoken";
}

TEST(Newcomers, AFewWhoHaveJustComeMayStillBeSilent) {
  constexpr uint32_t kNewest = 10;
  Newcomers newcomers(kNewest + 1);
  for (uint32_t each = 0; each <= kNewest; ++each) newcomers.Take(each, each);
  for (uint32_t each = 0; each < kNewest; ++each) newcomers.Speak(each);
  EXPECT_EQ(newcomers.WhoGivesWay(), 0);
}
