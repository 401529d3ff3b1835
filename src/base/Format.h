// Texts with places for values: Format("{0} / {1:N0} HP", name, hp).
//
// Numbers look the same on every machine: "," between thousands and "." before decimals. What players read
// has Grouped and Decimal instead.
//
//   N0 N1 …         1,234,567        F0 F1 …   fixed decimals       D2   zero-padded       x6   hexadecimal
//   0 00 0.0 0.00   fixed places     0.# 0.##  up to that many decimals, no trailing zeros
//   +0.0;-0.0;0     one form each for above, below and exactly zero
//   (none)          the shortest text that reads back to the same value
//
// Halves round away from zero on the shortest decimal text of the value: 0.25 as 0.# is 0.3.
#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class FormatError : public std::runtime_error {
  using runtime_error::runtime_error;
};

class FormatArgument {
 public:
  FormatArgument(std::string_view text) : value_(text) {}
  FormatArgument(const std::string& text) : value_(std::string_view(text)) {}
  FormatArgument(const char* text) : value_(std::string_view(text)) {}
  // "True" and "False".
  FormatArgument(std::same_as<bool> auto value) : value_(std::string_view(value ? "True" : "False")) {}
  FormatArgument(std::signed_integral auto value) : value_(static_cast<int64_t>(value)) {}
  FormatArgument(std::unsigned_integral auto value) requires(!std::same_as<decltype(value), bool>)
      : value_(static_cast<uint64_t>(value)) {}
  FormatArgument(float value) : value_(value) {}
  FormatArgument(double value) : value_(value) {}

  // A text ignores the form.
  std::string ToText(std::string_view form) const;

 private:
  std::variant<std::string_view, int64_t, uint64_t, float, double> value_;
};

// Throws FormatError for a stray brace or a missing argument; spare arguments are ignored.
std::string FormatList(std::string_view pattern, const std::vector<FormatArgument>& arguments);

template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
  return FormatList(pattern, {FormatArgument(arguments)...});
}

// The pattern itself when it does not fit its arguments: what most texts on screen prefer to an error.
template <class... Arguments>
std::string FormatOrRaw(std::string_view pattern, const Arguments&... arguments) {
  try {
    return Format(pattern, arguments...);
  } catch (const FormatError&) {
    return std::string(pattern);
  }
}

// One value in one of the forms above: FormatNumber(12.5, "0.0").
std::string FormatNumber(const FormatArgument& value, std::string_view form = {});

// ---- Numbers that players read, alike in every language: "." between thousands and "," before decimals
// 1.234.567
std::string Grouped(int64_t number);
// 12,5: in one of the forms above.
std::string Decimal(const FormatArgument& number, std::string_view form = "0.#");
