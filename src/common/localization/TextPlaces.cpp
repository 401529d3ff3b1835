#include "common/localization/TextPlaces.h"

#include "base/Numbers.h"

std::optional<TextPlace> NextPlace(std::string_view text, size_t from) {
  for (size_t start = text.find('{', from); start != text.npos; start = text.find('{', start + 1)) {
    const size_t digits = start + 1;
    const size_t behind = text.find_first_not_of("0123456789", digits);
    if (behind == text.npos || behind == digits) continue;
    const size_t end = text[behind] == ':' ? text.find('}', behind) : behind;
    if (end == text.npos || text[end] != '}') continue;
    return TextPlace{start, end + 1, text.substr(digits, behind - digits)};
  }
  return std::nullopt;
}

std::optional<std::string> FillPlaces(std::string_view text, const std::vector<std::string>& arguments) {
  std::string filled;
  size_t position = 0;
  while (const auto place = NextPlace(text, position)) {
    const auto number = ParseInt(place->number);
    if (!number || static_cast<size_t>(*number) >= arguments.size()) return std::nullopt;
    filled += text.substr(position, place->start - position);
    filled += arguments[*number];
    position = place->end;
  }
  return filled += text.substr(position);
}
