#include "game/accounts/PlayerNames.h"

#include "base/Format.h"
#include "base/Text.h"

namespace {

constexpr size_t kShortestPlayerName = 3;

bool IsAllowed(char32_t character) {
  return character == ' ' || character == '-' || character == '_' || IsLetterOrDigit(character);
}

}  // namespace

bool IsCleanPlayerName(std::string_view name) {
  bool hasLetterOrDigit = false;
  for (size_t position = 0; position < name.size();) {
    const char32_t character = NextCharacter(name, position);
    if (!IsAllowed(character)) return false;
    hasLetterOrDigit |= IsLetterOrDigit(character);
  }
  return hasLetterOrDigit;
}

std::optional<std::string> NormalizePlayerName(std::string_view name) {
  const std::string_view trimmed = Trim(name);
  if (Utf16Length(trimmed) < kShortestPlayerName) return std::nullopt;
  const std::string_view cut = Utf16Prefix(trimmed, kLongestPlayerName);
  return IsCleanPlayerName(cut) ? std::optional<std::string>(cut) : std::nullopt;
}

std::string SanitizeLoginName(std::string_view raw, int32_t accountId) {
  std::string kept;
  for (size_t position = 0; position < raw.size();) {
    const char32_t character = NextCharacter(raw, position);
    const bool secondSpace = character == ' ' && kept.ends_with(' ');
    if (IsAllowed(character) && !secondSpace) AppendCharacter(kept, character);
  }
  if (auto name = NormalizePlayerName(kept)) return *name;
  const std::string fallback = accountId < 1 ? "Player" : Format("Player{0}", accountId);
  return std::string(Utf16Prefix(fallback, kLongestPlayerName));
}
