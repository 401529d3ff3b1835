#include "game/accounts/AccountApi.h"

#include "engine/Program.h"
#include "engine/Settings.h"

std::string WebsiteAddress() {
  const Settings& settings = Program::Current().settings;
  std::string home = settings.Text("home");
  if (home.empty() || home == "0.0.0.0") home = "127.0.0.1";
  std::string address = settings.Text("website", "http://" + home + ":8090");
  while (address.ends_with('/')) address.pop_back();
  return address;
}

std::string WebsiteHost() {
  const std::string address = WebsiteAddress();
  const size_t scheme = address.find("://");
  const size_t start = scheme == address.npos ? 0 : scheme + 3;
  return address.substr(start, address.find_first_of(":/", start) - start);
}
