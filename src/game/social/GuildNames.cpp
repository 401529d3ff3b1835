#include "game/social/GuildNames.h"

#include "base/Text.h"

namespace {

std::string Keep(std::string_view text, std::u32string_view signs) {
  std::string kept;
  for (size_t position = 0; position < text.size();) {
    const char32_t character = NextCharacter(text, position);
    if (IsLetterOrDigit(character) || signs.find(character) != signs.npos) AppendCharacter(kept, character);
  }
  return kept;
}

}  // namespace

std::string CleanGuildName(std::string_view text) {
  std::string name(Trim(Keep(text, U" '-._")));
  while (name.find("  ") != name.npos) name = ReplaceAll(name, "  ", " ");
  return std::string(Trim(Utf16Prefix(name, kLongestGuildName)));
}

std::string CleanGuildTag(std::string_view text) {
  return std::string(Utf16Prefix(ToUpper(Keep(text, U"")), kLongestGuildTag));
}

bool ReadsAsModerator(std::string_view tag) {
  // What looks the same in the chat's font: Latin, Greek and Cyrillic.
  constexpr std::u32string_view kLetters[] = {U"MΜϺМ", U"O0ΟО", U"D"};
  const std::string capitals = ToUpper(tag);
  size_t position = 0;
  for (const std::u32string_view letter : kLetters) {
    if (position == capitals.size() || letter.find(NextCharacter(capitals, position)) == letter.npos)
      return false;
  }
  return position == capitals.size();
}
