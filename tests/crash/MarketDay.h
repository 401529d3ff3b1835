#pragma once

// How often captains trade until the server is killed. More of them, each number with days of its own:
//
//   build/dev/test_crash --gtest_filter=MarketDay.* 3000
inline int marketDays = 200;
