#include "game/server/GameServerAddress.h"

#include "base/Numbers.h"
#include "engine/Program.h"
#include "engine/Settings.h"

UdpClientSetup GameServerAddress() {
  const Settings& settings = Program::Current().settings;
  const std::string server = settings.Text("connect", "127.0.0.1");
  const std::string key = settings.Text("serverKey");
  UdpClientSetup setup{.host = server, .serverKey = key.empty() ? std::nullopt : std::optional(key)};
  if (const size_t colon = server.rfind(':'); colon != server.npos) {
    const auto port = ParseInt(std::string_view(server).substr(colon + 1));
    if (!port || *port < 1 || *port > 65535)
      throw std::runtime_error("connect = " + server + ": a server is written as host:port");
    setup.host = server.substr(0, colon);
    setup.port = *port;
  }
  return setup;
}
