// Text is UTF-8 in memory and in files, but every limit, cut and hash of the game counts UTF-16 units:
// "Gül" is 3 long. Use these functions for them, never std::string::size().
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The character at `position`, which moves behind it. A malformed byte reads as U+FFFD.
char32_t NextCharacter(std::string_view text, size_t& position);
void AppendCharacter(std::string& text, char32_t character);

size_t Utf16Length(std::string_view text);

// The first `units` UTF-16 units. A character that would be cut in half is left out.
std::string_view Utf16Prefix(std::string_view text, size_t units);

template <class Visit>
void ForEachUtf16Unit(std::string_view text, Visit visit) {
  for (size_t position = 0; position < text.size();) {
    const char32_t character = NextCharacter(text, position);
    if (character < 0x10000) {
      visit(static_cast<char16_t>(character));
    } else {
      visit(static_cast<char16_t>(0xD7C0 + (character >> 10)));
      visit(static_cast<char16_t>(0xDC00 + (character & 0x3FF)));
    }
  }
}

// Language-neutral, character by character: i → I, ı → I, I → i, İ → i, ş ↔ Ş.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
// As Turkish writes them: I → ı, İ → i.
std::string ToTurkishLower(std::string_view text);

// Equal but for upper and lower case. ı and İ equal only themselves.
bool EqualIgnoreCase(std::string_view a, std::string_view b);
bool ContainsIgnoreCase(std::string_view text, std::string_view part);
// For searches of people who type on any keyboard: i, İ, I and ı are one letter as well.
bool ContainsTyped(std::string_view text, std::string_view typed);

// Categories Lu, Ll, Lt, Lm, Lo and Nd. Characters beyond U+FFFF are neither letter nor digit.
bool IsLetter(char32_t character);
bool IsLetterOrDigit(char32_t character);
bool IsWhiteSpace(char32_t character);

// Empty, or only white space.
bool IsBlank(std::string_view text);
std::string_view Trim(std::string_view text);
std::string_view TrimStart(std::string_view text);
std::string_view TrimEnd(std::string_view text);

std::vector<std::string_view> Split(std::string_view text, char separator);
// The first word. The text then begins with the next one.
std::string_view CutWord(std::string_view& text);
// The part of the text that is these words, whatever the case of its letters; empty when it begins with
// others.
std::string_view WordsAtStart(std::string_view text, std::string_view words);
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

bool IsValidUtf8(std::string_view text);
// Text from outside for a log line: control characters become spaces, malformed bytes U+FFFD.
std::string OneLine(std::string_view text);
