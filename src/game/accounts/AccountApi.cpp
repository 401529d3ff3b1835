#include "game/accounts/AccountApi.h"

#include "engine/Program.h"
#include "engine/Settings.h"

std::string WebsiteAddress() {
  std::string address = Program::Current().settings.Text("website", "http://127.0.0.1:8090");
  while (address.ends_with('/')) address.pop_back();
  return address;
}

std::string WebsiteHost() {
  const std::string address = WebsiteAddress();
  const size_t scheme = address.find("://");
  const size_t start = scheme == address.npos ? 0 : scheme + 3;
  return address.substr(start, address.find_first_of(":/", start) - start);
}
