#include "game/website/SiteLiveFeed.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/InBackground.h"
#include "game/server/VersionGate.h"
#include "game/staff/console/AdminConsoleOps.h"
#include "game/website/AskWeb.h"
#include "net/Network.h"

namespace {

constexpr double kFirst = 2, kInterval = 5, kWhenMore = 1;
constexpr auto kPatience = 10s;
constexpr int kMostEvents = 60, kSilent = 3, kRepeated = 60;

std::string EventsJson(const ServerAuditLog::Entries& events) {
  std::string text;
  for (const auto& each : events)
    text += Format(R"({0}{{"id":{1},"t":{2},"kind":{3},"sev":{4},"acc":{5},"name":{6},"msg":{7}}})",
                   text.empty() ? "" : ",", each.id, each.unixMs, JsonString(each.kind),
                   static_cast<int32_t>(each.severity), each.accountId, JsonString(each.playerName),
                   JsonString(each.message));
  return text;
}

}  // namespace

void SiteLiveFeed::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Tell();
}

Routine SiteLiveFeed::Tell() {
  const auto reading = ReadSiteKey();
  const std::string key = co_await reading;
  if (key.empty()) co_return;
  LogInfo("[SiteLiveFeed] Açık: {}", SiteApi("live"));
  // It keeps its beat, however long the website takes.
  Every(kFirst, kInterval, [this, key] {
    if (!telling_.IsRunning()) telling_ = TellNews(key);
  });
}

Routine SiteLiveFeed::TellNews(std::string key) {
  do {
    hasMore_ = false;
    co_await TellNext(key);
    if (hasMore_) co_await RealSeconds{kWhenMore};
  } while (hasMore_);
}

Routine SiteLiveFeed::TellNext(std::string key) {
  const ServerAuditLog& trail = ServerAuditLog::Current();
  ServerAuditLog::Entries events =
      lastEventId_ < 0 ? trail.Latest(kMostEvents, {}) : trail.Since(lastEventId_, kMostEvents, {});
  if (lastEventId_ < 0) std::ranges::reverse(events);
  const bool isFull = events.size() == kMostEvents;
  const int64_t lastId = events.empty() ? std::max<int64_t>(lastEventId_, 0) : events.back().id;
  // With many at sea it is a long text.
  const auto writing = InBackground([events = std::move(events), status = AdminConsoleOps::ServerStatusJson(),
                                     world = AdminConsoleOps::LiveWorld()] {
    return Format(R"({{"version":{0},"status":{1},"live":{2},"events":[{3}]}})",
                  JsonString(VersionGate::OwnVersion), status, ToJson(world), EventsJson(events));
  });
  std::string picture = co_await writing;
  const auto telling = AskWeb("POST", SiteApi("live"), std::move(picture), key, kPatience);
  const HttpAnswer answer = co_await telling;
  constexpr int kFirstBad = 400;
  if (answer.status > 0 && answer.status < kFirstBad) {
    lastEventId_ = lastId;
    hasMore_ = isFull;
    if (std::exchange(failures_, 0) >= kSilent) LogInfo("[SiteLiveFeed] Bağlantı yeniden kuruldu.");
  } else if (++failures_ == kSilent || failures_ % kRepeated == 0) {
    LogWarning("[SiteLiveFeed] Gönderilemedi ({}. kez): HTTP {} {}", failures_, answer.status, answer.error);
  }
}
