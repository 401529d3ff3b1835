#include "game/store/AskWeb.h"

#include "engine/Program.h"

Later<HttpAnswer> AskWeb(std::string method, std::string address, std::string json, std::string_view key) {
  std::string headers = "Accept: application/json";
  if (!json.empty()) headers += "\nContent-Type: application/json";
  if (!key.empty()) headers.append("\nX-Game-Key: ").append(key);
  return Program::Current().http->Send(
      {std::move(method), std::move(address), std::move(json), std::move(headers)});
}
