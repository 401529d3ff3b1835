#include "common/saving/SavedText.h"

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

std::vector<int32_t> SavedText::Counts(std::string_view text, size_t size) {
  std::vector<int32_t> counts;
  for (const std::string_view part : Split(text, ',')) counts.push_back(ParseInt(part).value_or(0));
  counts.resize(size);
  return counts;
}

std::string SavedText::OfCounts(const std::vector<int32_t>& counts) {
  std::string text;
  for (const int32_t count : counts) text += (text.empty() ? "" : ",") + std::to_string(count);
  return text;
}
