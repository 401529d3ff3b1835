/*
 * Makes a player's text one trimmed line without "<", cut to a given length.
 */
#include "common/PlayerText.h"

#include "base/Text.h"

std::string PlayerText(std::string_view text, size_t most) {
  const std::string harmless = ReplaceAll(OneLine(text), "<", "‹");
  // Trimmed again after the cut, which may fall behind a blank: "Ahoy there" cut to 5 is "Ahoy ",
  // and becomes "Ahoy".
  return std::string(TrimEnd(Utf16Prefix(Trim(harmless), most)));
}
