// The experience that a captain must have gathered to leave each level. A level test must be passed as well.
#pragma once

#include <array>
#include <cstdint>

constexpr std::array<int32_t, 12> kRequiredXpPerLevel = {10'000,    50'000,    100'000,   200'000,
                                                         400'000,   600'000,   800'000,   1'100'000,
                                                         1'500'000, 2'000'000, 2'600'000, 0};
constexpr int32_t kMaxLevel = static_cast<int32_t>(kRequiredXpPerLevel.size());
