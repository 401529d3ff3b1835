#include "game/website/AskWeb.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/Program.h"
#include "engine/Settings.h"
#include "game/accounts/AccountApi.h"

Later<HttpAnswer> AskWeb(std::string method, std::string address, std::string json, std::string_view key,
                         std::chrono::milliseconds patience) {
  std::string headers = "Accept: application/json";
  if (!json.empty()) headers += "\nContent-Type: application/json";
  if (!key.empty()) headers.append("\nX-Game-Key: ").append(key);
  return Program::Current().http->Send(
      {std::move(method), std::move(address), std::move(json), std::move(headers), patience});
}

std::string SiteApi(std::string_view path) {
  std::string address = Program::Current().settings.Text("siteApi", WebsiteAddress() + "/api/game");
  while (address.ends_with('/')) address.pop_back();
  return address.append("/").append(path);
}

Later<std::string> ReadSiteKey(std::string_view setting, Path otherwise) {
  const Path file = Program::Current().settings.Text(setting, otherwise.string());
  return InBackground([file, api = SiteApi("")] {
    try {
      const std::string key(Trim(ReadFile(file).value_or("")));
      if (key.empty() || api.starts_with("https://") || StaysOnThisMachine(api)) return key;
      LogError("[SiteLiveFeed] {} is no https address: the website gets no key and hears nothing", api);
    } catch (const std::exception& error) {
      LogWarning("[SiteLiveFeed] Anahtar okunamadı: {}", error.what());
    }
    return std::string();
  });
}
