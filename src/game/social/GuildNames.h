// What a guild may be called: 3 to 20 letters, digits, spaces and "'", "-", ".", "_", of any script. And its
// tag: 2 or 3 letters and digits, in capitals.
#pragma once

#include <string>
#include <string_view>

constexpr int kShortestGuildName = 3, kLongestGuildName = 20;
constexpr int kShortestGuildTag = 2, kLongestGuildTag = 3;

// What is left of a name that a captain typed.
std::string CleanGuildName(std::string_view text);
std::string CleanGuildTag(std::string_view text);
// In the chat a moderator's name begins with "[MOD]", as that of such a guild's member would.
bool ReadsAsModerator(std::string_view tag);
