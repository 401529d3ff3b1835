#include "game/staff/console/AdminConsoleServer.h"

#include <cstdlib>
#include <regex>

#include "base/Crypto.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Resources.h"
#include "game/staff/console/ConsoleAnswers.h"

namespace {

constexpr int kUsualPort = 8787, kPorts = 10;
constexpr int kLargestBody = 64 << 10;
constexpr size_t kShortestToken = 32;
constexpr std::string_view kPage = "admin-console/index.html";

int ResolvePort() {
  const char* wanted = std::getenv("VYK_CONSOLE_PORT");
  const int port = ParseInt(wanted ? wanted : "").value_or(0);
  return port >= 1 && port <= 65535 ? port : kUsualPort;
}

// The page may load nothing, so what its elements name comes within them: styles, scripts and data.
std::string PutPartsInPlace(const std::string& page, const Path& folder) {
  static const std::regex part(
      R"re(<link rel="stylesheet" href="([^"]+)">|(<script[^>]*) src="([^"]+)"></script>)re");
  std::string whole;
  auto rest = page.begin();
  for (std::sregex_iterator found(page.begin(), page.end(), part), end; found != end; ++found) {
    const std::smatch& match = *found;
    const bool isStyle = match[1].matched;
    const std::string content = ReadFile(folder / match[isStyle ? 1 : 3].str()).value();
    whole.append(rest, match[0].first);
    whole += isStyle ? "<style>\n" + content + "</style>" : match[2].str() + ">\n" + content + "</script>";
    rest = match[0].second;
  }
  return whole.append(rest, page.end());
}

}  // namespace

AdminConsoleServer::AdminConsoleServer() : audit_(ServerAuditLog::Current()) {}

void AdminConsoleServer::OnCreate() {
  const int port = ResolvePort();
  door_.emplace(LoadOrCreateToken(), audit_);
  try {
    server_.emplace(
        HttpServerSetup{.port = port, .ports = kPorts, .largestBody = kLargestBody, .patience = 5s},
        [this](const Request& request) { return Answer(request); });
  } catch (const std::exception& error) {
    LogError("[AdminConsole] Başlatılamadı (port {}): {}", port, error.what());
    return;
  }
  LogInfo("[AdminConsole] Hazır: http://127.0.0.1:{}/   (jeton dosyası: {})", ActivePort(),
          TokenPath().string());
  ServerAuditLog::Log("console.start", AuditSeverity::Notice, 0, "",
                      Format("Yönetim konsolu 127.0.0.1:{0} üzerinde başladı.", ActivePort()), "system");
}

Path AdminConsoleServer::TokenPath() {
  return Program::Current().dataFolder / "admin_console_token.txt";
}

std::string AdminConsoleServer::LoadOrCreateToken() {
  const Path file = TokenPath();
  try {
    if (const auto kept = ReadFile(file); kept && Trim(*kept).size() >= kShortestToken) {
      using std::filesystem::perms;
      std::error_code error;  // it may belong to another user
      std::filesystem::permissions(file, perms::owner_read | perms::owner_write, error);
      return std::string(Trim(*kept));
    }
  } catch (const std::exception& error) {
    LogWarning("[AdminConsole] {}", error.what());
  }
  const std::string token = ToBase64Url(RandomBytes(32));
  try {
    WriteFile(file, token, WriteRights::OwnerOnly);
    LogWarning("[AdminConsole] YENİ JETON ÜRETİLDİ -> {}  (bu dosyayı kimseyle paylaşma)", file.string());
  } catch (const std::exception& error) {
    LogError("[AdminConsole] Jeton diske yazılamadı: {} — bu oturum için geçici jeton kullanılıyor.",
             error.what());
  }
  return token;
}

HttpServer::Reply AdminConsoleServer::Answer(const Request& request) {
  if (auto refusal = door_->Refuse(request, std::chrono::steady_clock::now())) return std::move(*refusal);
  if (request.path == "/" || request.path == "/index.html") return [this] { return ServePage(); };
  if (request.path.starts_with("/api/")) return [this, request] { return ServeApi(request); };
  return PlainAnswer(404, "not found");
}

HttpAnswer AdminConsoleServer::ServePage() const {
  const Path file = program_.resources.Find(kPage).value_or(Path(kPage));
  try {
    return ConsoleAnswer(200, "text/html; charset=utf-8",
                         PutPartsInPlace(ReadFile(file).value(), file.parent_path()));
  } catch (const std::exception& error) {
    LogError("[AdminConsole] {}", error.what());
    return ConsoleAnswer(500, "text/plain; charset=utf-8",
                         fmt::format("{} bulunamadı: {}", kPage, file.string()));
  }
}
