// Who called? As a last argument with a default, it names the calling class and member for the activity
// trail:
//   void ServerAddGold(int64_t amount, Caller caller = Caller::Here());
#pragma once

#include <source_location>
#include <string_view>

struct Caller {
  std::string_view className;
  std::string_view member;

  static constexpr Caller Here(std::source_location location = std::source_location::current()) {
    // "bool PlayerWalletOnline::ServerSpendGold(int64_t, Caller)"
    std::string_view name = location.function_name();
    name = name.substr(0, name.find('('));
    name = name.substr(name.find_last_of(" *&") + 1);
    const size_t colons = name.rfind("::");
    if (colons == name.npos) return {{}, name};
    std::string_view owner = name.substr(0, colons);
    if (const size_t outer = owner.rfind("::"); outer != owner.npos) owner.remove_prefix(outer + 2);
    return {owner, name.substr(colons + 2)};
  }
};
