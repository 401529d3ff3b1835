// The words behind the program's name. Switches compare without regard to case; a value is the next word,
// even when it begins with "-", and of several the last one. A switch in last place has none.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CommandLine {
 public:
  CommandLine() = default;
  explicit CommandLine(std::vector<std::string> words) : words_(std::move(words)) {}

  bool Has(std::string_view name) const;
  std::optional<std::string> Value(std::string_view name) const;
  // Of a switch that may stand alone: another one behind it is no value.
  std::string Choice(std::string_view name, std::string_view otherwise) const;
  // For the few switches whose upper and lower case count.
  std::optional<std::string> ExactValue(std::string_view name) const;
  const std::vector<std::string>& words() const { return words_; }

 private:
  std::vector<std::string> words_;
};
