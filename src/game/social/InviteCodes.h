// Every account has one invite code, computed from its id and back: seven characters, the last one a check.
// Nothing is stored, so the constants behind the codes never change.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct InviteCodes {
  // Empty for an id outside 1 … 2³⁰ − 1.
  static std::string Encode(int32_t accountId);
  // Forgives lower case, blanks and hyphens, O for 0, and I or L for 1. Whether the account exists is not
  // known here.
  static std::optional<int32_t> TryDecode(std::string_view typed);
  static std::string Normalize(std::string_view typed);
};
