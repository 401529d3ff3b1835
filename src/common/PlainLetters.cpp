/*
 * Lowers the text, splits each accented letter into its base letter and its marks, and keeps all
 * but the marks.
 */
#include "common/PlainLetters.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include "base/Text.h"

std::string PlainLetters(std::string_view text) {
  constexpr char32_t kDotlessI = U'ı';
  UErrorCode error = U_ZERO_ERROR;
  // NFD turns "é" into "e" followed by U+0301, which the loop can then leave out.
  const icu::UnicodeString apart =
      icu::Normalizer2::getNFDInstance(error)->normalize(icu::UnicodeString::fromUTF8(ToLower(text)), error);
  icu::UnicodeString plain;
  // Steps by whole code points, so a character made of two UTF-16 units is never cut in half.
  for (int32_t at = 0; at < apart.length(); at = apart.moveIndex32(at, 1)) {
    const UChar32 letter = apart.char32At(at);
    // The dotless ı is a letter of its own that NFD does not split, so it needs its own
    // replacement.
    if (u_charType(letter) != U_NON_SPACING_MARK) plain.append(letter == kDotlessI ? 'i' : letter);
  }
  std::string letters;
  return plain.toUTF8String(letters);
}
