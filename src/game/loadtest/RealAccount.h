// Accounts of a real website for bots, a line each: "name password", or with labels
// "Kullanici Adi: name | Sifre: password".
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct RealAccount {
  std::string name, password;

  // The number-th of them, from 1. Lines that name no account don't count.
  static std::optional<RealAccount> Find(std::string_view text, int32_t number);
};
