#include <algorithm>
#include <atomic>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/staff/bots/BotDetectionSystem.h"
#include "game/staff/console/AdminConsoleOps.h"
#include "game/staff/console/AdminConsoleServer.h"
#include "game/staff/console/ConsoleAnswers.h"
#include "game/staff/console/ServerFrameStats.h"

namespace {

using Ops = AdminConsoleOps;

constexpr auto kPatience = 5s;
constexpr std::string_view kActor = "console";

// {"ok":true,…} with members that are JSON already.
HttpAnswer Success(std::initializer_list<std::pair<std::string_view, std::string>> members) {
  std::string json = R"({"ok":true)";
  for (const auto& [name, value] : members) json += fmt::format(R"(,"{}":{})", name, value);
  return JsonAnswer(json + "}");
}

HttpAnswer Busy() {
  return JsonAnswer(R"({"ok":false,"busy":true,)"
                    R"("message":"Başka bir kayıt taraması sürüyor, birkaç saniye sonra tekrar dene.",)"
                    R"("messageEn":"Another log scan is running, try again in a few seconds."})");
}

// The text, when it is one of these.
std::string OneOf(std::initializer_list<std::string_view> allowed, std::string text,
                  std::string_view otherwise = "") {
  return std::ranges::find(allowed, text) != allowed.end() ? text : std::string(otherwise);
}

ServerAuditLog::Filter FilterOf(const UrlParameters& query) {
  const int32_t direction = query.Int("dir");
  return {
      .minSeverity = std::clamp(query.Int("sev"), 0, 3),
      .kind = query.Text("kind", 48),
      .accountId = std::max(0, query.Int("acc")),
      .category = OneOf(
          {"money", "items", "staff", "guild", "combat", "player", "chat", "security", "system", "other"},
          query.Text("cat")),
      .name = query.Text("name", 40),
      .unit = OneOf({"gold", "pearl", "coin", "mojo", "item", "ammo", "cannon", "sail", "harpoon", "pirate"},
                    query.Text("unit")),
      .direction = (direction > 0) - (direction < 0),
      .beforeMs = std::max<int64_t>(0, query.Long("before"))};
}

std::string EventsJson(const ServerAuditLog::Entries& events) {
  std::string json = "[";
  for (const auto& event : events) {
    if (json.size() > 1) json += ',';
    ServerAuditLog::AppendJsonLine(json, event);
    json.pop_back();  // the end of the line
  }
  return json + "]";
}

std::string ScanJson(const ServerAuditLog::ScanInfo& scan) {
  return Format(R"({{"truncated":{0},"mb":{1:F1},"files":{2},"ms":{3}}})", scan.truncated ? "true" : "false",
                static_cast<double>(scan.scannedBytes) / (1 << 20), scan.filesRead, scan.elapsedMs);
}

// What an operator wants done, and to whom.
struct Order {
  int32_t account;
  std::string reason;
  UrlParameters form;
};

using Carry = Ops::Result (*)(const Order& order);
const std::map<std::string_view, Carry> kActions = {
    {"give_currency",
     [](const Order& order) {
       return Ops::GiveCurrency(order.account, order.form.Text("currency"), order.form.Long("amount"),
                                kActor);
     }},
    {"take_currency",
     [](const Order& order) {
       return Ops::TakeCurrency(order.account, order.form.Text("currency"), order.form.Long("amount"),
                                kActor);
     }},
    {"give_item",
     [](const Order& order) {
       return Ops::GiveItem(order.account, order.form.Text("itemId"), order.form.Int("amount"), kActor);
     }},
    {"take_item",
     [](const Order& order) {
       return Ops::TakeItem(order.account, order.form.Text("itemId"), order.form.Int("amount"), kActor);
     }},
    {"kick", [](const Order& order) { return Ops::Kick(order.account, order.reason, kActor); }},
    {"ban",
     [](const Order& order) {
       return Ops::Ban(order.account, order.form.Int("minutes"), order.reason, kActor);
     }},
    {"unban", [](const Order& order) { return Ops::Unban(order.account, kActor); }},
    {"mute",
     [](const Order& order) {
       return Ops::Mute(order.account, order.form.Int("minutes"), order.reason, kActor);
     }},
    {"unmute", [](const Order& order) { return Ops::Unmute(order.account, kActor); }},
    {"heal", [](const Order& order) { return Ops::HealFull(order.account, kActor); }},
    {"respawn", [](const Order& order) { return Ops::Respawn(order.account, kActor); }},
    {"max_level", [](const Order& order) { return Ops::MaxLevel(order.account, kActor); }},
    {"invisible_on", [](const Order& order) { return Ops::SetInvisible(order.account, true, kActor); }},
    {"invisible_off", [](const Order& order) { return Ops::SetInvisible(order.account, false, kActor); }},
    {"teleport",
     [](const Order& order) {
       return Ops::Teleport(order.account, order.form.Float("x", NAN), order.form.Float("y", NAN),
                            order.form.Int("map"), order.form.Int("layer"), kActor);
     }},
    {"apply_buff",
     [](const Order& order) {
       return Ops::ApplyBuff(order.account, order.form.Text("buffId"), order.form.Int("days", 1), kActor);
     }},
    {"clear_buffs", [](const Order& order) { return Ops::ClearBuffs(order.account, kActor); }},
    {"set_role",
     [](const Order& order) { return Ops::SetStaffRole(order.account, order.form.Int("role"), kActor); }},
    {"restart_server",
     [](const Order& order) { return Ops::RestartServer(order.form.Int("seconds", 60), kActor); }},
    {"cancel_restart", [](const Order&) { return Ops::CancelRestart(kActor); }},
};

}  // namespace

template <class Call>
auto AdminConsoleServer::OnGameThread(const Request& request, Call call) const {
  using Result = std::invoke_result_t<Call>;
  enum Turn { Waits, Begun, Dropped };
  const auto turn = std::make_shared<std::atomic<Turn>>(Waits);
  const auto take = [turn](Turn next) {
    Turn expected = Waits;
    return turn->compare_exchange_strong(expected, next);
  };
  const Later<std::optional<Result>> later =
      program_.Ask([take, call = std::move(call)]() -> std::optional<Result> {
        if (!take(Begun)) return std::nullopt;
        return call();
      });
  if (auto answer = later.WaitFor(kPatience, request.ending)) return **answer;
  if (take(Dropped)) throw Unanswered();
  return *later.Wait();
}

HttpAnswer AdminConsoleServer::ServeApi(const Request& request) const {
  using Route = HttpAnswer (AdminConsoleServer::*)(const Request&, const UrlParameters& query) const;
  static const std::map<std::string_view, Route> kRoutes = {
      {"/api/status", &AdminConsoleServer::Status},  {"/api/search", &AdminConsoleServer::Search},
      {"/api/online", &AdminConsoleServer::Online},  {"/api/player", &AdminConsoleServer::Player},
      {"/api/live", &AdminConsoleServer::Live},      {"/api/events", &AdminConsoleServer::Events},
      {"/api/action", &AdminConsoleServer::Act},     {"/api/bots", &AdminConsoleServer::Bots},
      {"/api/items", &AdminConsoleServer::Items},    {"/api/history", &AdminConsoleServer::History},
      {"/api/economy", &AdminConsoleServer::Economy}};
  const auto route = kRoutes.find(request.path);
  if (route == kRoutes.end()) return ErrorAnswer(404, "Bilinmeyen uç.", "Unknown endpoint.");
  try {
    return (this->*route->second)(request, UrlParameters(request.query));
  } catch (const Unanswered&) {
    return request.ending.stop_requested()
               ? ErrorAnswer(503, "Sunucu kapanıyor.", "The server is shutting down.")
               : ErrorAnswer(503, "Sunucu ana döngüsü yanıt vermedi.", "The game did not answer in time.");
  } catch (const std::exception& error) {
    return ErrorAnswer(500, std::string("Sunucu hatası: ") + error.what(),
                       std::string("Server error: ") + error.what());
  }
}

// ---- What happens now

HttpAnswer AdminConsoleServer::Status(const Request& request, const UrlParameters& query) const {
  const auto [status, frames] = OnGameThread(request, [since = query.Long("since")] {
    return std::pair(Ops::ServerStatusJson(), ServerFrameStats::Since(since));
  });
  return Success({{"status", status}, {"frames", ToJson(frames)}});
}

HttpAnswer AdminConsoleServer::Online(const Request& request, const UrlParameters&) const {
  return Success({{"players", ToJson(OnGameThread(request, Ops::OnlinePlayers))}});
}

HttpAnswer AdminConsoleServer::Live(const Request& request, const UrlParameters&) const {
  return Success({{"live", ToJson(OnGameThread(request, Ops::LiveWorld))}});
}

HttpAnswer AdminConsoleServer::Events(const Request&, const UrlParameters& query) const {
  const int limit = std::clamp(query.Int("limit", 200), 1, 500);
  const int64_t since = query.Long("since");
  if (since > 0) return Success({{"events", EventsJson(audit_.Since(since, limit, FilterOf(query)))}});
  ServerAuditLog::Entries events = audit_.Latest(limit, FilterOf(query));
  std::ranges::reverse(events);
  return Success({{"events", EventsJson(events)}});
}

HttpAnswer AdminConsoleServer::Bots(const Request& request, const UrlParameters&) const {
  const auto [suspects, model, unwatched] = OnGameThread(request, [] {
    return std::tuple(BotDetectionSystem::Suspects(), BotDetectionSystem::ModelJson(),
                      BotDetectionSystem::UnwatchedCount());
  });
  return Success(
      {{"suspects", ToJson(suspects)}, {"model", model}, {"unwatched", std::to_string(unwatched)}});
}

// ---- Captains

void AdminConsoleServer::ReadAhead(const Request& request, int32_t account) const {
  if (account < 1) return;
  OnGameThread(request, [account] {
    return PlayerSaveUtility::ReadAhead(account);
  }).WaitFor(kPatience, request.ending);
}

HttpAnswer AdminConsoleServer::Player(const Request& request, const UrlParameters& query) const {
  const int32_t account = query.Int("acc");
  ReadAhead(request, account);
  const auto [player, live] = OnGameThread(
      request, [account] { return std::pair(Ops::PlayerDetailJson(account), Ops::FindLivePlayer(account)); });
  return Success({{"player", player},
                  {"live", live ? ToJson(*live) : "null"},
                  {"history", EventsJson(audit_.ForAccount(account, 200))}});
}

HttpAnswer AdminConsoleServer::Search(const Request& request, const UrlParameters& query) const {
  const std::string wanted(Trim(query.Text("q")));
  const int32_t number = ParseInt(wanted).value_or(0), limit = query.Int("limit", 50);
  const size_t most = limit >= 1 && limit <= 200 ? static_cast<size_t>(limit) : 50;
  std::map<int32_t, std::string> found;  // by account
  // The game's thread copies a part of the names in each frame, and never looks through them.
  constexpr size_t kNamesAtOnce = 5000;
  for (size_t from = 0;; from += kNamesAtOnce) {
    const auto captains =
        OnGameThread(request, [from] { return RankingManagerOnline::ServerCaptains(from, kNamesAtOnce); });
    for (const auto& [account, name] : captains) {
      // Whom it names exactly comes in any case: nobody could type on to find him.
      const bool fits = ContainsTyped(name, wanted), isWhole = Utf16Length(name) == Utf16Length(wanted);
      if (account == number || (fits && (isWhole || found.size() < most))) found.emplace(account, name);
    }
    if (captains.size() < kNamesAtOnce) break;
  }
  return Success({{"results", ToJson(OnGameThread(request, [found] { return Ops::WhoIsOnline(found); }))}});
}

HttpAnswer AdminConsoleServer::Items(const Request& request, const UrlParameters&) const {
  return Success(
      {{"items", ToJson(OnGameThread(request, Ops::ItemCatalog))}, {"buffs", ToJson(Ops::BuffCatalog())}});
}

HttpAnswer AdminConsoleServer::Act(const Request& request, const UrlParameters&) const {
  if (!EqualIgnoreCase(request.method, "POST")) return ErrorAnswer(405, "POST gerekli.", "POST is required.");
  const UrlParameters form(request.body);
  const auto action = kActions.find(form.Text("op"));
  if (action == kActions.end()) return ErrorAnswer(400, "Bilinmeyen işlem.", "Unknown action.");
  const Order order{form.Int("acc"), form.Text("reason"), form};
  ReadAhead(request, order.account);
  return JsonAnswer(ToJson(OnGameThread(request, [order, carry = action->second] { return carry(order); })));
}

// ---- The audit log of the last days

HttpAnswer AdminConsoleServer::History(const Request&, const UrlParameters& query) const {
  ServerAuditLog::ScanInfo scan;
  ServerAuditLog::Filter filter = FilterOf(query);
  // With the number of the last event, its time alone decides nothing.
  ServerAuditLog::Mark last{};
  if (const int64_t id = query.Long("beforeId"); id > 0) last = {id, std::exchange(filter.beforeMs, 0)};
  const auto events = audit_.SearchDisk(filter, std::clamp(query.Int("days", 1), 1, 31),
                                        std::clamp(query.Int("limit", 300), 1, 1000), scan, last);
  return scan.busy ? Busy() : Success({{"events", EventsJson(events)}, {"scan", ScanJson(scan)}});
}

HttpAnswer AdminConsoleServer::Economy(const Request&, const UrlParameters& query) const {
  const int days = std::clamp(query.Int("days", 1), 1, 31);
  const std::string currency = OneOf({"gold", "pearl", "coin", "mojo", "bp"}, query.Text("cur"), "coin");
  ServerAuditLog::ScanInfo scan;
  const std::string summary =
      audit_.EconomySummaryJson(days, currency, std::max(0, query.Int("acc")), query.Text("name", 40),
                                std::clamp(query.Int("limit", 100), 1, 500), scan);
  if (scan.busy) return Busy();
  return Success({{"economy", summary},
                  {"cur", JsonString(currency)},
                  {"days", std::to_string(days)},
                  {"scan", ScanJson(scan)}});
}
