#include "game/loadtest/RealAccount.h"

#include "base/Text.h"

namespace {

// What stands behind the label, up to the next "|"; nothing without the label.
std::optional<std::string> Labelled(std::string_view line, std::string_view label) {
  for (; line.size() >= label.size(); line.remove_prefix(1)) {
    if (!EqualIgnoreCase(line.substr(0, label.size()), label)) continue;
    const std::string_view rest = line.substr(label.size());
    return std::string(Trim(rest.substr(0, rest.find('|'))));
  }
  return std::nullopt;
}

std::optional<RealAccount> ReadLine(std::string_view line) {
  const auto name = Labelled(line, "Kullanici Adi:"), password = Labelled(line, "Sifre:");
  RealAccount account;
  if (name && password) {
    account = {*name, *password};
  } else {
    const size_t first = line.find_first_of(" \t"), last = line.find_last_of(" \t");
    if (first != line.npos)
      account = {std::string(line.substr(0, first)), std::string(line.substr(last + 1))};
  }
  if (account.name.empty() || account.password.empty()) return std::nullopt;
  return account;
}

}  // namespace

std::optional<RealAccount> RealAccount::Find(std::string_view text, int32_t number) {
  for (const std::string_view line : Split(text, '\n')) {
    auto account = ReadLine(Trim(line));
    if (account && --number == 0) return account;
  }
  return std::nullopt;
}
