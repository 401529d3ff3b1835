#include "game/website/WebsiteSettings.h"

#include <unistd.h>

#include <system_error>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Program.h"
#include "engine/Settings.h"
#include "game/accounts/AccountApi.h"
#include "net/Network.h"

namespace {

void Tell(const std::string& fault) {
  LogError("[Settings] {}", fault);
  ServerAuditLog::Signal("server.settings", 0, "", fault, AuditSeverity::Alert);
}

}  // namespace

void WebsiteSettings::OnStart() {
  if (!Network::Current().IsServer()) return;
  for (const char* setting : {"trustCertificate", "siteKeyFile", "gameKeyFile"}) {
    const std::string file = Program::Current().settings.Text(setting);
    if (!file.empty() && access(file.c_str(), R_OK) != 0)
      Tell(Format("{0}: {1} okunamıyor: {2}", setting, file, std::generic_category().message(errno)));
  }
  const std::string website = WebsiteAddress();
  const auto begins = [&](std::string_view scheme) {
    return EqualIgnoreCase(std::string_view(website).substr(0, scheme.size()), scheme);
  };
  if (!begins("http://") && !begins("https://"))
    Tell(Format("website: \"{0}\" http:// ya da https:// ile başlamıyor.", website));
}
