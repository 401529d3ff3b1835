#include "game/store/AskWeb.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/Program.h"
#include "engine/Settings.h"

Later<HttpAnswer> AskWeb(std::string method, std::string address, std::string json, std::string_view key) {
  std::string headers = "Accept: application/json";
  if (!json.empty()) headers += "\nContent-Type: application/json";
  if (!key.empty()) headers.append("\nX-Game-Key: ").append(key);
  return Program::Current().http->Send(
      {std::move(method), std::move(address), std::move(json), std::move(headers)});
}

Later<std::string> ReadSiteKey() {
  const Path file = Program::Current().settings.Text("siteKeyFile", "/etc/corvane/site_live_key.txt");
  return InBackground([file] {
    try {
      return std::string(Trim(ReadFile(file).value_or("")));
    } catch (const std::exception& error) {
      LogWarning("[SiteLiveFeed] Anahtar okunamadı: {}", error.what());
      return std::string();
    }
  });
}
