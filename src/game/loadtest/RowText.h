// How scenarios and probes write values into their tables: "True" for a flag, "(1.50; -2.00)" for a place,
// and no comma or line break, because these end a field and a row.
#pragma once

#include <fmt/format.h>

#include <string>
#include <string_view>
#include <type_traits>

#include "base/Vector.h"

namespace RowText {

inline std::string_view Of(bool value) {
  return value ? "True" : "False";
}
inline std::string Of(Vec2 place) {
  return fmt::format("({:.2f}, {:.2f})", place.x, place.y);
}
template <class T>
requires(!std::is_same_v<T, bool>) decltype(auto) Of(const T& value) {
  if constexpr (requires { value.Get(); })
    return Of(value.Get());  // a synchronised field
  else
    return (value);
}

inline std::string OneField(std::string text) {
  for (char& c : text) {
    if (c == ',') c = ';';
    if (c == '\n' || c == '\r') c = ' ';
  }
  return text;
}
inline std::string Line(std::string_view key, std::string value) {
  return std::string(key) + ',' + OneField(std::move(value));
}

}  // namespace RowText

template <class... Values>
using RowFormat =
    fmt::format_string<decltype(RowText::Of(std::declval<const std::type_identity_t<Values>&>()))...>;
