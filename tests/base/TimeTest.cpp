#include "base/Time.h"

#include <gtest/gtest.h>

TEST(Time, WritesAndReadsEveryForm) {
  const UtcTime moment =
      *FromCalendar({.year = 2026, .month = 2, .day = 3, .hour = 4, .minute = 5, .second = 6});
  const std::pair<const char*, const char*> cases[] = {
      {"yyyy-MM-dd HH:mm:ss", "2026-02-03 04:05:06"},
      {"yyyyMMdd_HHmmss", "20260203_040506"},
      {"d.M.yyyy HH:mm:ss", "3.2.2026 04:05:06"},
      {"dd/MM/yyyy HH:mm:ss", "03/02/2026 04:05:06"},
  };
  for (const auto& [form, text] : cases) {
    EXPECT_EQ(FormatTime(moment, form), text);
    EXPECT_EQ(ParseTime(text, form), moment) << form;
  }
  EXPECT_EQ(ToIso8601(moment), "2026-02-03T04:05:06.0000000Z");
  EXPECT_EQ(FormatTime(moment, "dd.MM HH:mm", TimeZone::Fixed(3h)), "03.02 07:05");
  EXPECT_EQ(ToTicks(FromUnixSeconds(0)), 621355968000000000);
}

TEST(Time, RefusesWhatIsNoDate) {
  for (const char* bad :
       {"2026-02-30", "2026-2-03", "2026-02-03 ", "٢٠٢٦-02-03", "", "2026-13-01", "+026-01-01"}) {
    EXPECT_FALSE(ParseTime(bad, "yyyy-MM-dd")) << bad;
  }
}
