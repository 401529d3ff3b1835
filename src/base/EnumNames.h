// Names of an enumeration, for texts that print them and files that store them. Behind the enumeration:
//   ENUM_NAMES(Currency, Gold, Pearl, Coin)
#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <utility>

#include "base/ForEach.h"

#define ENUM_NAMES(Type, ...)                                                     \
  [[maybe_unused]] constexpr auto EnumEntries(Type) {                             \
    return std::to_array<std::pair<std::string_view, Type>>(                      \
        {FOR_EACH(ENUM_NAMES_ENTRY, Type, __VA_ARGS__)});                         \
  }
#define ENUM_NAMES_ENTRY(Type, Name) {#Name, Type::Name},

template <class Enum>
concept NamedEnum = std::is_enum_v<Enum> && requires { EnumEntries(Enum{}); };

// Empty for a value without a name.
template <NamedEnum Enum>
constexpr std::string_view EnumName(Enum value) {
  for (const auto& [name, entry] : EnumEntries(Enum{})) {
    if (entry == value) return name;
  }
  return {};
}

template <NamedEnum Enum>
constexpr std::optional<Enum> EnumFromName(std::string_view name) {
  for (const auto& [entryName, entry] : EnumEntries(Enum{})) {
    if (entryName == name) return entry;
  }
  return std::nullopt;
}
