#include "base/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/Numbers.h"

namespace {

// 0.digits × 10^point, without leading or trailing zeros; no digits at all is zero.
struct Digits {
  bool negative = false;
  std::string digits;
  int point = 0;

  bool IsZero() const { return digits.empty(); }

  void Trim() {
    const size_t first = digits.find_first_not_of('0');
    if (first == std::string::npos) {
      digits.clear();
      point = 0;
      return;
    }
    digits.erase(0, first);
    point -= static_cast<int>(first);
    digits.erase(digits.find_last_not_of('0') + 1);
  }

  void RoundTo(int decimals) {
    const int keep = point + decimals;
    if (keep >= static_cast<int>(digits.size())) return;
    const bool up = keep >= 0 && digits[keep] >= '5';
    digits.resize(std::max(keep, 0));
    if (up) {
      int at = keep - 1;
      while (at >= 0 && digits[at] == '9') digits[at--] = '0';
      if (at >= 0) {
        ++digits[at];
      } else {
        digits.insert(digits.begin(), '1');
        ++point;
      }
    }
    Trim();
  }

  // Digits before the point, at least `places`.
  std::string Whole(int places) const {
    std::string whole;
    for (int i = 0; i < point; ++i) whole += i < static_cast<int>(digits.size()) ? digits[i] : '0';
    if (static_cast<int>(whole.size()) < places) whole.insert(0, places - whole.size(), '0');
    return whole;
  }

  // Digits behind the point, at least `least`.
  std::string Fraction(int least) const {
    std::string fraction(std::max(-point, 0), '0');
    if (static_cast<int>(digits.size()) > point) fraction += digits.substr(std::max(point, 0));
    if (IsZero()) fraction.clear();
    if (static_cast<int>(fraction.size()) < least) fraction.append(least - fraction.size(), '0');
    return fraction;
  }
};

template <class Number>
std::string ShortestText(Number value) {
  char buffer[64];
  const auto end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
  return {buffer, end};
}

template <class Number>
Digits ToDecimal(Number value) {
  Digits decimal;
  std::string text;
  int exponent = 0;
  if constexpr (std::is_floating_point_v<Number>) {
    char buffer[64];
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific).ptr;
    text.assign(buffer, end);
    const size_t e = text.find('e');
    exponent = *ParseInt(std::string_view(text).substr(e + 1));
    text.resize(e);
  } else {
    text = ShortestText(value);
  }
  if (text.front() == '-') {
    decimal.negative = true;
    text.erase(0, 1);
  }
  size_t point = text.find('.');
  if (point == std::string::npos)
    point = text.size();
  else
    text.erase(point, 1);
  decimal.digits = std::move(text);
  decimal.point = static_cast<int>(point) + exponent;
  decimal.Trim();
  return decimal;
}

std::string WithCommas(std::string whole) {
  for (int at = static_cast<int>(whole.size()) - 3; at > 0; at -= 3) whole.insert(at, ",");
  return whole;
}

std::string Assemble(Digits value, int places, int leastDecimals, int mostDecimals, bool grouped) {
  value.RoundTo(mostDecimals);
  std::string text = value.Whole(places);
  if (grouped) text = WithCommas(text);
  if (const std::string fraction = value.Fraction(leastDecimals); !fraction.empty()) text += '.' + fraction;
  return value.negative && !value.IsZero() ? '-' + text : text;
}

// "+0.0": text around a run of 0, #, "." and "," that says how the number is written.
std::string ApplyPattern(Digits value, std::string_view pattern) {
  const size_t first = pattern.find_first_of("0#.");
  if (first == std::string_view::npos) return std::string(pattern);
  const size_t last = pattern.find_last_of("0#.") + 1;
  const std::string_view body = pattern.substr(first, last - first);
  const size_t point = std::min(body.find('.'), body.size());
  const std::string_view whole = body.substr(0, point),
                         fraction = body.substr(std::min(point + 1, body.size()));
  const auto zeros = [](std::string_view part) {
    return static_cast<int>(std::count(part.begin(), part.end(), '0'));
  };
  std::string number = Assemble(value, zeros(whole), zeros(fraction), static_cast<int>(fraction.size()),
                                whole.find(',') != std::string_view::npos);
  std::string sign;
  if (number.front() == '-') {
    sign = "-";
    number.erase(0, 1);
  }
  return sign + std::string(pattern.substr(0, first)) + number + std::string(pattern.substr(last));
}

std::string ApplyForm(Digits value, std::string_view form) {
  if (const size_t semicolon = form.find(';'); semicolon != form.npos) {
    const std::string_view rest = form.substr(semicolon + 1);
    const size_t second = rest.find(';');
    if (value.IsZero() && second != rest.npos) return ApplyPattern(value, rest.substr(second + 1));
    if (!value.negative || value.IsZero()) return ApplyPattern(value, form.substr(0, semicolon));
    value.negative = false;
    return ApplyPattern(value, rest.substr(0, second));
  }
  const int count = form.size() > 1 ? ParseInt(form.substr(1)).value_or(-1) : 0;
  if (count >= 0 && count <= 30) {
    switch (form.front()) {
      case 'N':
      case 'n':
        return Assemble(value, 1, count, count, true);
      case 'F':
      case 'f':
        return Assemble(value, 1, count, count, false);
      case 'D':
      case 'd':
        return Assemble(value, std::max(count, 1), 0, 0, false);
    }
  }
  return ApplyPattern(value, form);
}

std::string Hexadecimal(uint64_t value, std::string_view form) {
  char buffer[16];
  const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, 16).ptr;
  std::string text(buffer, end);
  const int places = form.size() > 1 ? ParseInt(form.substr(1)).value_or(0) : 0;
  if (static_cast<int>(text.size()) < places && places <= 16) text.insert(0, places - text.size(), '0');
  if (form.front() == 'X') {
    for (char& digit : text) digit = digit >= 'a' ? static_cast<char>(digit - 'a' + 'A') : digit;
  }
  return text;
}

template <class Number>
std::string NumberText(Number value, std::string_view form) {
  if constexpr (std::is_floating_point_v<Number>) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  } else {
    if (!form.empty() && (form.front() == 'x' || form.front() == 'X')) {
      return Hexadecimal(static_cast<uint64_t>(value), form);
    }
  }
  if (form.empty()) return value == 0 ? "0" : ShortestText(value);
  return ApplyForm(ToDecimal(value), form);
}

}  // namespace

std::string FormatArgument::ToText(std::string_view form) const {
  return std::visit(
      [form](auto value) -> std::string {
        if constexpr (std::is_same_v<decltype(value), std::string_view>) {
          return std::string(value);
        } else {
          return NumberText(value, form);
        }
      },
      value_);
}

std::string FormatNumber(const FormatArgument& value, std::string_view form) {
  return value.ToText(form);
}

std::string FormatList(std::string_view pattern, const std::vector<FormatArgument>& arguments) {
  const auto fail = [pattern](std::string_view reason) {
    throw FormatError(std::string(reason) + " in \"" + std::string(pattern) + '"');
  };
  std::string result;
  for (size_t at = 0; at < pattern.size(); ++at) {
    const char character = pattern[at];
    if (character != '{' && character != '}') {
      result += character;
      continue;
    }
    if (at + 1 < pattern.size() && pattern[at + 1] == character) {
      result += character;
      ++at;
      continue;
    }
    const size_t end = character == '{' ? pattern.find('}', at) : pattern.npos;
    if (end == pattern.npos) fail("stray brace");
    const std::string_view place = pattern.substr(at + 1, end - at - 1);
    const size_t colon = std::min(place.find(':'), place.size());
    size_t index = 0;
    const auto [stop, error] = std::from_chars(place.data(), place.data() + colon, index);
    if (error != std::errc() || stop != place.data() + colon) fail("a place needs a number");
    if (index >= arguments.size()) fail("no argument for a place");
    result += arguments[index].ToText(place.substr(std::min(colon + 1, place.size())));
    at = end;
  }
  return result;
}

std::string Grouped(int64_t number) {
  return Decimal(number, "N0");
}

std::string Decimal(const FormatArgument& number, std::string_view form) {
  std::string text = number.ToText(form);
  for (char& character : text) character = character == ',' ? '.' : character == '.' ? ',' : character;
  return text;
}
