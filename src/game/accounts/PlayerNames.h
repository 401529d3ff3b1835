// What a captain may be called: 3 to 16 characters, letters and digits of any script, spaces, "-" and "_".
// Two captains may share a name.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

constexpr size_t kLongestPlayerName = 16;

// Only allowed characters, and at least one letter or digit.
bool IsCleanPlayerName(std::string_view name);

// The name as it is kept: trimmed and cut. Nothing when it may not be used.
std::optional<std::string> NormalizePlayerName(std::string_view name);

// Makes a name of whatever the website calls the player, "Player" and the account id if nothing else is left.
std::string SanitizeLoginName(std::string_view raw, int32_t accountId);
