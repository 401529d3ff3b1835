/*
 * Turns an account's values into the text of its file and back, and judges whether a text is
 * whole. TextOf writes header, escaped entries and their number; Parse splits the lines, restores
 * the values, counts again and puts what is wrong into `damage`. Read adds a limit of size and a
 * stricter test for files without a header. The values may be partly filled although `damage` is
 * set, so they alone do not prove a good file.
 */
#include "common/saving/PlayerSaveFile.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"

namespace {

constexpr std::string_view kFormatMarker = "__VykSaveFormat";
constexpr std::string_view kEndMarker = "__VykSaveEnd";
constexpr std::string_view kHeader = "__VykSaveFormat\t2";

// The largest of captains have some ten thousand bytes. Reading this much takes a frame or two.
constexpr uintmax_t kLargestFile = 4 << 20;

// A line ends at "\r\n", "\n" or a lone "\r". The break at the very end adds no empty line:
// "a\r\nb\n" gives "a" and "b". The views point into `text`, which has to outlive them.
std::vector<std::string_view> Lines(std::string_view text) {
  std::vector<std::string_view> lines;
  while (!text.empty()) {
    const size_t end = text.find_first_of("\r\n");
    lines.push_back(text.substr(0, end));
    if (end == text.npos) break;
    text.remove_prefix(end + (text.substr(end, 2) == "\r\n" ? 2 : 1));
  }
  return lines;
}

void AppendEscaped(std::string& to, std::string_view value) {
  for (const char c : value) {
    if (c == '\\')
      to += "\\\\";
    else if (c == '\n')
      to += "\\n";
    // A carriage return would read as a line's end, a NUL as damage to the file.
    else if (c != '\r' && c != '\0')
      to += c;
  }
}

// Pairs are taken from the left, so two backslashes and an n give one backslash and an n, not a
// line break. A backslash before any other character, or at the end, stays as it is.
std::string Unescape(std::string_view text) {
  std::string value;
  value.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    const char next = text[i] == '\\' && i + 1 < text.size() ? text[i + 1] : '\0';
    if (next == '\\' || next == 'n') {
      value += next == 'n' ? '\n' : '\\';
      ++i;
    } else {
      value += text[i];
    }
  }
  return value;
}

// The tab belongs to the test: a category that merely begins like a marker is an ordinary entry.
bool IsMarkerLine(std::string_view line, std::string_view marker) {
  return line.size() > marker.size() && line.starts_with(marker) && line[marker.size()] == '\t';
}

// Every line between header and end line is one whole entry, and nothing follows.
std::string_view DamageOfLines(const std::vector<std::string_view>& lines) {
  // Blank lines after the end line do no harm. Parse calls this only after it has found the
  // header, so there is a line that is not blank.
  const auto last = std::find_if_not(lines.rbegin(), lines.rend(), IsBlank).base() - 1;
  if (last == lines.begin() || !IsMarkerLine(*last, kEndMarker)) return "bitiş işaretinden sonra veri var";
  const bool good = std::all_of(lines.begin() + 1, last, [](std::string_view line) {
    const size_t tab = line.find('\t');
    return !IsBlank(line) && tab != line.npos && tab > 0 && line.find('\0') == line.npos &&
           !IsMarkerLine(line, kFormatMarker) && !IsMarkerLine(line, kEndMarker);
  });
  return good ? "" : "geçersiz kayıt satırı";
}

// Bytes of 0x80 and above fail whether char is signed or not: they are either negative or too
// large.
bool IsPlainWord(std::string_view text) {
  return std::ranges::all_of(text, [](char c) { return c > ' ' && c < '\x7f'; });
}

}  // namespace

PlayerSaveFile PlayerSaveFile::Parse(std::string_view text) {
  PlayerSaveFile result;
  const auto lines = Lines(text);
  const bool isCurrent = result.hasHeader = !lines.empty() && lines.front() == kHeader;
  // It begins like a header but is not exactly the known one. None of its entries is read.
  if (!isCurrent && !lines.empty() && lines.front().starts_with(kFormatMarker)) {
    result.damage = "bilinmeyen veya kesik kayıt başlığı";
    return result;
  }

  int stored = 0;
  bool hasEnd = false;
  int32_t declared = -1;  // below 0 is unreadable
  for (const std::string_view line : lines) {
    const size_t tab = line.find('\t');
    // Only files without a header get away with such lines; in the current format DamageOfLines
    // reports them.
    if (tab == line.npos || tab == 0) continue;
    const std::string_view category = line.substr(0, tab), rest = line.substr(tab + 1);
    if (category == kFormatMarker) continue;
    if (category == kEndMarker) {
      hasEnd = true;
      declared = ParseInt(rest).value_or(-1);
      continue;
    }
    result.values.Set(category, Unescape(rest));
    // Counts lines, as the end line does, so a category that stands there twice counts twice.
    ++stored;
  }

  if (isCurrent) result.damage = hasEnd ? DamageOfLines(lines) : "yeni biçimde bitiş işareti eksik";
  if (!result.damage.empty()) return result;
  // The end line is optional without a header, but where there is one it must agree: 11 entries
  // before an end line that says 12 give "11/12".
  if (hasEnd && declared < 0)
    result.damage = "bitiş işareti okunamadı";
  else if (hasEnd && declared != stored)
    result.damage = fmt::format("satır sayısı {}/{}", stored, declared);
  else if (!hasEnd && stored == 0)
    result.damage = "boş veya okunamayan dosya";
  return result;
}

PlayerSaveFile PlayerSaveFile::Read(const Path& file) {
  const uintmax_t size = std::filesystem::file_size(file);
  if (size > kLargestFile) return {.damage = fmt::format("dosya çok büyük: {} MB", size >> 20)};
  // A file that cannot be read becomes an empty text, which Parse reports as damage.
  PlayerSaveFile read = Parse(ReadText(file).value_or(""));
  // Files were without a header once, but so are foreign bytes that happen to have a tab.
  if (read.damage.empty() && !read.hasHeader && !read.values.Contains("HasSave") &&
      !std::ranges::all_of(read.values, [](const auto& entry) { return IsPlainWord(entry.key); }))
    read.damage = "başlıksız dosyada oyuncu kaydı yok";
  return read;
}

std::string PlayerSaveFile::TextOf(const Values& values, size_t expectedSize) {
  std::string text;
  text.reserve(expectedSize);
  text += kHeader;
  text += '\n';
  int lines = 0;
  for (const auto& [category, value] : values) {
    // A category named like a marker would be taken for the header or the end line when the file
    // is read again.
    if (category.empty() || category == kFormatMarker || category == kEndMarker) continue;
    // Categories are not escaped, unlike values. They must have gone through WithoutLineSigns
    // before.
    text += category;
    text += '\t';
    AppendEscaped(text, value);
    text += '\n';
    ++lines;
  }
  fmt::format_to(std::back_inserter(text), "{}\t{}\n", kEndMarker, lines);
  return text;
}

std::string PlayerSaveFile::WithoutLineSigns(std::string_view category) {
  std::string clean(category);
  std::erase_if(clean, [](char c) { return c == '\t' || c == '\r' || c == '\n' || c == '\0'; });
  return clean;
}
