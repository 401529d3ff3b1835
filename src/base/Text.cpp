#include "base/Text.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace {

constexpr char32_t kReplacement = 0xFFFD;
constexpr char32_t kDotlessI = 0x131;
constexpr char32_t kDottedCapitalI = 0x130;

template <class Map>
std::string MapCharacters(std::string_view text, Map map) {
  std::string result;
  result.reserve(text.size());
  for (size_t position = 0; position < text.size();)
    AppendCharacter(result, map(NextCharacter(text, position)));
  return result;
}

// Simple mappings that leave the 16-bit range, or start outside it, do not count.
char32_t Simple(UChar32 (*map)(UChar32), char32_t character) {
  if (character > 0xFFFF) return character;
  const auto mapped = static_cast<char32_t>(map(static_cast<UChar32>(character)));
  return mapped > 0xFFFF ? character : mapped;
}

char32_t Upper(char32_t character) {
  return Simple(u_toupper, character);
}
char32_t Lower(char32_t character) {
  return Simple(u_tolower, character);
}

bool IsDotlessOrDotted(char32_t character) {
  return character == kDotlessI || character == kDottedCapitalI;
}

bool IsSameLetter(char32_t a, char32_t b) {
  return a == b || (!IsDotlessOrDotted(a) && !IsDotlessOrDotted(b) && Upper(a) == Upper(b));
}

// The capital letter, and I for every kind of i.
char32_t WithoutDot(char32_t character) {
  return IsDotlessOrDotted(character) ? U'I' : Upper(character);
}

template <class IsSame>
bool Contains(std::string_view text, std::string_view part, IsSame isSame) {
  const auto beginsAt = [&](size_t at) {
    for (size_t i = 0; i < part.size();) {
      if (at == text.size() || !isSame(NextCharacter(text, at), NextCharacter(part, i))) return false;
    }
    return true;
  };
  for (size_t start = 0; start < text.size(); NextCharacter(text, start)) {
    if (beginsAt(start)) return true;
  }
  return part.empty();
}

}  // namespace

char32_t NextCharacter(std::string_view text, size_t& position) {
  const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
  UChar32 character;
  U8_NEXT(bytes, position, text.size(), character);
  return character < 0 ? kReplacement : static_cast<char32_t>(character);
}

void AppendCharacter(std::string& text, char32_t character) {
  uint8_t bytes[U8_MAX_LENGTH];
  size_t length = 0;
  U8_APPEND_UNSAFE(bytes, length, character);
  text.append(reinterpret_cast<const char*>(bytes), length);
}

size_t Utf16Length(std::string_view text) {
  size_t length = 0;
  for (size_t position = 0; position < text.size();)
    length += NextCharacter(text, position) < 0x10000 ? 1 : 2;
  return length;
}

std::string_view Utf16Prefix(std::string_view text, size_t units) {
  size_t taken = 0;
  for (size_t position = 0; position < text.size();) {
    const size_t start = position;
    taken += NextCharacter(text, position) < 0x10000 ? 1 : 2;
    if (taken > units) return text.substr(0, start);
  }
  return text;
}

std::string ToUpper(std::string_view text) {
  return MapCharacters(text, Upper);
}
std::string ToLower(std::string_view text) {
  return MapCharacters(text, Lower);
}

std::string ToTurkishLower(std::string_view text) {
  return MapCharacters(text,
                       [](char32_t character) { return character == U'I' ? kDotlessI : Lower(character); });
}

bool EqualIgnoreCase(std::string_view a, std::string_view b) {
  size_t atA = 0, atB = 0;
  while (atA < a.size() && atB < b.size()) {
    if (!IsSameLetter(NextCharacter(a, atA), NextCharacter(b, atB))) return false;
  }
  return atA == a.size() && atB == b.size();
}

bool ContainsIgnoreCase(std::string_view text, std::string_view part) {
  return Contains(text, part, IsSameLetter);
}

bool ContainsTyped(std::string_view text, std::string_view typed) {
  return Contains(text, typed, [](char32_t a, char32_t b) { return WithoutDot(a) == WithoutDot(b); });
}

bool IsLetter(char32_t character) {
  return character <= 0xFFFF && (U_GET_GC_MASK(static_cast<UChar32>(character)) & U_GC_L_MASK) != 0;
}

bool IsLetterOrDigit(char32_t character) {
  return character <= 0xFFFF &&
         (U_GET_GC_MASK(static_cast<UChar32>(character)) & (U_GC_L_MASK | U_GC_ND_MASK)) != 0;
}

bool IsWhiteSpace(char32_t character) {
  return u_isUWhiteSpace(static_cast<UChar32>(character));
}

bool IsBlank(std::string_view text) {
  return TrimStart(text).empty();
}

std::string_view TrimStart(std::string_view text) {
  for (size_t position = 0; position < text.size();) {
    const size_t start = position;
    if (!IsWhiteSpace(NextCharacter(text, position))) return text.substr(start);
  }
  return {};
}

std::string_view TrimEnd(std::string_view text) {
  size_t end = 0;
  for (size_t position = 0; position < text.size();) {
    if (!IsWhiteSpace(NextCharacter(text, position))) end = position;
  }
  return text.substr(0, end);
}

std::string_view Trim(std::string_view text) {
  return TrimEnd(TrimStart(text));
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  for (size_t start = 0;;) {
    const size_t end = text.find(separator, start);
    parts.push_back(text.substr(start, end == text.npos ? text.npos : end - start));
    if (end == text.npos) return parts;
    start = end + 1;
  }
}

std::string_view CutWord(std::string_view& text) {
  text = TrimStart(text);
  const std::string_view word = text.substr(0, text.find(' '));
  text = TrimStart(text.substr(word.size()));
  return word;
}

std::string_view WordsAtStart(std::string_view text, std::string_view words) {
  const std::string_view start = Utf16Prefix(text, Utf16Length(words));
  const bool isWhole = start.size() == text.size() || text[start.size()] == ' ';
  return isWhole && EqualIgnoreCase(start, words) ? start : std::string_view{};
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
  if (from.empty()) return std::string(text);
  std::string result;
  for (size_t start = 0;;) {
    const size_t found = text.find(from, start);
    result += text.substr(start, found == text.npos ? text.npos : found - start);
    if (found == text.npos) return result;
    result += to;
    start = found + from.size();
  }
}

bool IsValidUtf8(std::string_view text) {
  const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
  for (size_t position = 0; position < text.size();) {
    UChar32 character;
    U8_NEXT(bytes, position, text.size(), character);
    if (character < 0) return false;
  }
  return true;
}

std::string OneLine(std::string_view text) {
  return MapCharacters(text, [](char32_t character) {
    const bool breaksLine =
        u_iscntrl(static_cast<UChar32>(character)) || character == 0x2028 || character == 0x2029;
    return breaksLine ? U' ' : character;
  });
}
