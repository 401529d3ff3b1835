// Accounts that the operator names in a setting: "17,204,…".
#pragma once

#include <cstdint>
#include <set>
#include <string_view>

std::set<int32_t> AccountsNamed(std::string_view setting);
