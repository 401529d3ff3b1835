// From which address each account plays, whether two play from the same one, and the short tag that stands
// for an address in logs.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/ProgramLocal.h"

class Connection;

class ConnectionIp {
 public:
  // Nothing for the machine itself. An IPv4 address in IPv6 form becomes the IPv4 address.
  static std::optional<std::string> Normalize(std::string_view address);

  static void Remember(int accountId, const Connection* connection);
  // That of the connection, else the last one that was remembered.
  static std::optional<std::string> Of(int accountId, const Connection* connection);
  // Two accounts whose addresses are known and equal.
  static bool SameIp(int accountA, const Connection* a, int accountB, const Connection* b);

  // Ten hexadecimal digits, the same for one address as long as <data>/ip_tag_salt.txt stays. Nothing when
  // that file can be neither read nor made.
  static std::optional<std::string> Tag(std::string_view address);

  // The load test gives its accounts addresses of their own.
  inline static const ProgramLocal<std::function<std::string(int accountId)>> TestOverride;
};
