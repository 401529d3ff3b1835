#include "engine/CommandLine.h"

#include <algorithm>

#include "base/Text.h"

namespace {

template <class Matches>
std::optional<std::string> ValueBehind(const std::vector<std::string>& words, Matches matches) {
  std::optional<std::string> value;
  for (size_t i = 1; i < words.size(); ++i) {
    if (matches(words[i - 1])) value = words[i];
  }
  return value;
}

}  // namespace

bool CommandLine::Has(std::string_view name) const {
  return std::any_of(words_.begin(), words_.end(),
                     [name](const std::string& word) { return EqualIgnoreCase(word, name); });
}

std::optional<std::string> CommandLine::Value(std::string_view name) const {
  return ValueBehind(words_, [name](const std::string& word) { return EqualIgnoreCase(word, name); });
}

std::string CommandLine::Choice(std::string_view name, std::string_view otherwise) const {
  const std::string value = Value(name).value_or("-");
  return value.starts_with('-') ? std::string(otherwise) : value;
}

std::optional<std::string> CommandLine::ExactValue(std::string_view name) const {
  return ValueBehind(words_, [name](const std::string& word) { return word == name; });
}
