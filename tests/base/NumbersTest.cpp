#include "base/Numbers.h"

#include <gtest/gtest.h>

#include "base/Format.h"
#include "base/Random.h"

TEST(Numbers, RoundAsTheRulesDo) {
  EXPECT_EQ(ScaleHalfEven(855, 0.9f), 770) << "in double it would be 769";
  EXPECT_EQ(std::ceil(10 * 1.1f), 11);
  EXPECT_EQ(ToWhole(40 * 0.35f), 14);
  EXPECT_EQ(RoundHalfEven(25 * static_cast<double>(0.1f)), 3) << "widened on purpose";
  EXPECT_EQ(RoundHalfEven(2.5f), 2);
  EXPECT_EQ(RoundHalfEven(-3.5), -4);
  EXPECT_EQ(ToWhole(1e20f), INT32_MAX);
  EXPECT_EQ(ToWhole<int64_t>(-1e30), INT64_MIN);
  EXPECT_EQ(ToWhole(std::nanf("")), 0);
  EXPECT_EQ(SaturatingAdd(INT64_MAX, int64_t{1}), INT64_MAX);
  EXPECT_EQ(SaturatingAdd(INT32_MIN, -1), INT32_MIN);
  EXPECT_FALSE(CheckedMultiply(INT64_MAX / 2, int64_t{3}));
}

TEST(Numbers, DiscountsAreExact) {
  EXPECT_EQ(Discounted(999, 0.1), 900);
  EXPECT_EQ(Discounted(1000, 0.7), 300);
  EXPECT_EQ(Discounted(1, 0.5), 1);
  EXPECT_EQ(Discounted(INT64_MAX, 0), INT64_MAX);
}

TEST(Numbers, ParseOnlyWholeTexts) {
  EXPECT_EQ(ParseInt(" +42 "), 42);
  EXPECT_EQ(ParseInt64("-9223372036854775808"), INT64_MIN);
  EXPECT_EQ(ParseFloat("1.5"), 1.5f);
  for (const char* bad : {"", " ", "1,000", "2147483648", "+-1", "12a", "0x10", "1.0"})
    EXPECT_FALSE(ParseInt(bad)) << bad;
  for (const char* bad : {"NaN", "Infinity", "1,5", "1e400"}) EXPECT_FALSE(ParseDouble(bad)) << bad;
}

TEST(Format, WritesNumbersInEveryForm) {
  const struct {
    FormatArgument value;
    const char *form, *text;
  } cases[] = {
      {1234567, "N0", "1,234,567"},
      {-1234.5, "N1", "-1,234.5"},
      {999, "N0", "999"},
      {0.25, "0.#", "0.3"},
      {0.25f, "0.##", "0.25"},
      {2.0, "0.##", "2"},
      {0.0, "0.#####", "0"},
      {-0.04, "0.#", "0"},
      {9.96, "0.#", "10"},
      {2.675, "0.00", "2.68"},
      {0.005, "F2", "0.01"},
      {1e-9, "0.000", "0.000"},
      {5, "00", "05"},
      {5, "D2", "05"},
      {123, "D2", "123"},
      {10, "x6", "00000a"},
      {1.5, "+0.0;-0.0;0", "+1.5"},
      {-1.5, "+0.0;-0.0;0", "-1.5"},
      {0, "+0.0;-0.0;0", "0"},
      {0.1f, "", "0.1"},
      {INT64_MIN, "", "-9223372036854775808"},
      {1e15, "N0", "1,000,000,000,000,000"},
      {true, "N0", "True"},
      {12.5, "F0", "13"},
  };
  for (const auto& [value, form, text] : cases) EXPECT_EQ(FormatNumber(value, form), text) << form;
  EXPECT_EQ(Grouped(-1234567), "-1.234.567");
  EXPECT_EQ(Decimal(12.45f), "12,5");
}

TEST(Format, FillsPlacesAndRefusesBadPatterns) {
  EXPECT_EQ(Format("{1} {{x}} {0:N0}", 1000, "şan"), "şan {x} 1,000");
  EXPECT_EQ(Format("{0:D4}", "text ignores forms"), "text ignores forms");
  EXPECT_EQ(Format("nothing", 1, 2), "nothing");
  for (const char* bad : {"{", "}", "{0", "{2}", "{}", "{a}", "{-1}", "{0 }"}) {
    EXPECT_THROW(Format(bad, 1, 2), FormatError) << bad;
    EXPECT_EQ(FormatOrRaw(bad, 1, 2), bad);
  }
}

TEST(Random, SeededDrawsAndHashesNeverChange) {
  EXPECT_EQ(SubtractiveRandom(0).Sample(), 1559595546);
  EXPECT_EQ(SubtractiveRandom(1).Sample(), 534011718);
  EXPECT_EQ(SubtractiveRandom(42).Sample(), 1434747710);
  SubtractiveRandom(INT32_MIN).Sample();
  EXPECT_EQ(StableHash(""), 18652613);
  EXPECT_EQ(StableHash("a"), 1678518572);
  EXPECT_EQ(StableHash("ş"), 1510639214);
}

TEST(Random, StaysInItsRanges) {
  Random random(7);
  for (int i = 0; i < 10000; ++i) {
    ASSERT_LT(random.UnitBelowOne(), 1.0f);
    const int drawn = random.Whole(-2, 3);
    ASSERT_TRUE(drawn >= -2 && drawn < 3);
    ASSERT_LE(random.InUnitDisc().Length(), 1.0001f);
  }
  EXPECT_EQ(random.Whole(5, 5), 5);
}
