#include "game/social/InviteCodes.h"

#include "base/Text.h"

namespace {

constexpr std::string_view kAlphabet = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";
constexpr size_t kLength = 7;
constexpr uint32_t kMask = (1u << 30) - 1;
// Multiplying by an odd number shuffles the 30-bit values without ever giving two the same.
constexpr uint32_t kMultiplier = 0x2F1D6A3B;
constexpr uint32_t kXor = 0x0B7E51C9;

// Modulo 2³², for an odd number: each step doubles the correct low bits.
constexpr uint32_t Inverse(uint32_t a) {
  uint32_t x = a;
  for (int step = 0; step < 5; ++step) x *= 2 - a * x;
  return x;
}
static_assert(kMultiplier <= kMask && kXor <= kMask && kMultiplier * Inverse(kMultiplier) == 1);

}  // namespace

std::string InviteCodes::Encode(int32_t accountId) {
  if (accountId < 1 || static_cast<uint32_t>(accountId) > kMask) return {};
  const uint32_t bits = (static_cast<uint32_t>(accountId) * kMultiplier & kMask) ^ kXor;
  std::string code;
  uint32_t sum = 0;
  for (uint32_t i = 0; i < kLength - 1; ++i) {
    const uint32_t digit = bits >> (25 - 5 * i) & 31;
    code += kAlphabet[digit];
    sum += (2 * i + 1) * digit;
  }
  return code + kAlphabet[sum % 32];
}

std::string InviteCodes::Normalize(std::string_view typed) {
  std::string code;
  for (const char c : ToUpper(typed)) {
    if (c == ' ' || c == '-' || c == '_' || c == '\t') continue;
    code += c == 'I' || c == 'L' ? '1' : c == 'O' ? '0' : c;
  }
  return code;
}

std::optional<int32_t> InviteCodes::TryDecode(std::string_view typed) {
  const std::string code = Normalize(typed);
  if (code.size() != kLength) return std::nullopt;
  uint32_t bits = 0, sum = 0;
  for (uint32_t i = 0; i < kLength; ++i) {
    const size_t digit = kAlphabet.find(code[i]);
    if (digit == std::string_view::npos) return std::nullopt;
    if (i == kLength - 1) {
      if (digit != sum % 32) return std::nullopt;
      break;
    }
    bits = bits * 32 + static_cast<uint32_t>(digit);
    sum += (2 * i + 1) * static_cast<uint32_t>(digit);
  }
  const uint32_t accountId = Inverse(kMultiplier) * (bits ^ kXor) & kMask;
  if (accountId == 0) return std::nullopt;
  return static_cast<int32_t>(accountId);
}
