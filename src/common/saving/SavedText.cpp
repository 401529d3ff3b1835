#include "common/saving/SavedText.h"

#include <stdexcept>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"

std::vector<std::pair<std::string, std::string>> SavedText::Pairs(std::string_view text) {
  std::vector<std::pair<std::string, std::string>> pairs;
  for (const std::string_view entry : Split(text, ';')) {
    const size_t sign = entry.find('=');
    if (sign != entry.npos && sign > 0) pairs.emplace_back(entry.substr(0, sign), entry.substr(sign + 1));
  }
  return pairs;
}

std::vector<int32_t> SavedText::Counts(std::string_view text, size_t size, int32_t missing) {
  std::vector<int32_t> counts;
  if (!text.empty())
    for (const std::string_view part : Split(text, ',')) counts.push_back(ParseInt(part).value_or(0));
  counts.resize(size, missing);
  return counts;
}

std::string SavedText::OfCounts(const std::vector<int32_t>& counts) {
  std::string text;
  for (const int32_t count : counts) text += (text.empty() ? "" : ",") + std::to_string(count);
  return text;
}

std::vector<std::vector<std::string_view>> SavedText::Table(std::string_view text, char separator,
                                                            size_t columns, size_t fewest) {
  if (!text.ends_with('\n')) throw std::runtime_error("it ends in the middle of a line");
  std::vector<std::vector<std::string_view>> rows;
  for (std::string_view line : Split(text, '\n')) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (IsBlank(line)) continue;
    rows.push_back(Split(line, separator));
    if (rows.back().size() > columns || rows.back().size() < (fewest > 0 ? fewest : columns))
      throw std::runtime_error(Format("line {0} is none of its own", rows.size()));
  }
  return rows;
}

std::string_view SavedText::ValueOf(const std::vector<std::vector<std::string_view>>& lines,
                                    std::string_view name) {
  for (const auto& line : lines) {
    if (line[0] == name) return line[1];
  }
  throw std::runtime_error(Format("it has no \"{0}\"", name));
}

namespace {

template <class Number>
Number Expect(std::optional<Number> number, std::string_view text) {
  if (!number) throw std::runtime_error(Format("\"{0}\" is no number", text));
  return *number;
}

}  // namespace

int64_t SavedText::Whole(std::string_view text) {
  return Expect(ParseInt64(text), text);
}

int32_t SavedText::Int(std::string_view text) {
  return Expect(ParseInt(text), text);
}
