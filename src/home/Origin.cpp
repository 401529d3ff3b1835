#include "home/Origin.h"

#include <arpa/inet.h>

#include "base/Crypto.h"

std::vector<std::string> OriginsOf(const std::string& visitor) {
  in6_addr address;
  // An IPv4 address may come as an IPv6 one.
  if (inet_pton(AF_INET6, visitor.c_str(), &address) != 1 || IN6_IS_ADDR_V4MAPPED(&address)) return {visitor};
  const std::string digits = ToHex({reinterpret_cast<const char*>(address.s6_addr), 8});
  std::vector<std::string> origins;
  for (size_t length = 16; length >= 12; --length) origins.push_back(digits.substr(0, length));
  return origins;
}
