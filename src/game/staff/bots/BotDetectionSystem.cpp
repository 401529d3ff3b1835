/*
 * Turns what captains order into a score of how much each plays like a program. Events of ships,
 * combat, items and chat end in the static Report methods, which find the service in the current
 * scene and write to the profile of that account. OnFrame scores the profiles a few at a time,
 * keeps the results for the staff queries and logs the suspicious ones. A profile lives from an
 * account's first report until its logout or the end of the service, when a session that lasted
 * long enough is exported for training.
 */
#include "game/staff/bots/BotDetectionSystem.h"

#include <fmt/ranges.h>

#include "base/Format.h"
#include "base/Json.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Scene.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/social/PlayerChatOnline.h"
#include "net/Network.h"

namespace {

// In seconds. A captain who stays suspicious is scored again about every 20, but logged at most
// once in 300. Sessions under 120 are neither scored nor exported.
constexpr double kPassSeconds = 20, kSecondsBetweenFlags = 300, kShortestSession = 120;
// On the scale of 0 to 100: from 60 a captain is logged as a warning, from 80 as an alert.
constexpr float kSuspicious = 60, kAlarming = 80;
// Twelve moves or twelve attacks are enough; they are not added together.
constexpr int32_t kFewestOrders = 12;
constexpr size_t kMostWatched = 513;
// A full watch of 513 captains takes 103 frames, which must fit into the 20 seconds of a pass,
// because the next pass starts its list anew.
constexpr int kScoredInAFrame = 5;  // a pass is spread over frames, so that nobody at sea feels it

// The score comes first, so each feature after it can begin with a comma. Names and values are
// paired by index alone and must keep the same order. Doubled braces are how fmt writes a single
// one.
std::string FeaturesJson(const BotFeatures& features, float score) {
  std::string json = fmt::format(R"({{"score":{})", FormatNumber(score, "0.0"));
  const auto values = features.ToArray();
  for (size_t i = 0; i < values.size(); ++i)
    json += fmt::format(R"(,"{}":{})", BotFeatures::Names[i], FormatNumber(values[i], "0.####"));
  return json + "}";
}

// Makes a subscriber for events that hand over a ship's component and nothing more. The function
// pointer is captured by value, because the subscriber outlives this call.
template <class Part>
auto Tells(void (*report)(int32_t accountId, std::string_view name)) {
  return [report](const Part& part) {
    const Captain captain = Captain::Of(part.object());
    report(captain.account, captain.name);
  };
}

}  // namespace

// ---- What captains do

template <class Report>
void BotDetectionSystem::Tell(int32_t accountId, std::string_view name, Report report) {
  // Reports are dropped when the scene has no service or the service has not started, which is
  // also how it stays on anything but a server.
  auto* system = Scene::Current().First<BotDetectionSystem>();
  if (!system || !system->isRunning_) return;
  // One reading of the clock serves both the new profile and the report, so a session starts
  // exactly at its first report.
  const double now = Clock::Current().RealTime();
  if (BotBehaviorProfile* profile = system->ProfileOf(accountId, name, now)) report(*profile, now);
}

BotBehaviorProfile* BotDetectionSystem::ProfileOf(int32_t accountId, std::string_view name, double now) {
  if (accountId < 1) return nullptr;
  auto found = watched_.find(accountId);
  if (found == watched_.end()) {
    // A full watch still serves those already in it. Others are only noted, and the first report
    // they make after someone has left takes them in.
    if (watched_.size() >= kMostWatched) {
      unwatched_.insert(accountId);
      return nullptr;
    }
    unwatched_.erase(accountId);
    // Entries of a std::map stay where they are while others come and go, so the pointer returned
    // below holds until this account is erased.
    found = watched_.emplace(accountId, Watched{{accountId, std::string(name), now}, {}, {}}).first;
  }
  BotBehaviorProfile& profile = found->second.profile;
  // An empty name never replaces a known one.
  if (!name.empty() && profile.playerName != name) profile.playerName = name;
  return &profile;
}

void BotDetectionSystem::ReportMove(int32_t accountId, std::string_view name, Vec2 destination) {
  // Capturing by reference works because Tell calls the lambda before it returns.
  Tell(accountId, name, [&](auto& profile, double now) { profile.ReportMove(now, destination); });
}
void BotDetectionSystem::ReportAttack(int32_t accountId, std::string_view name) {
  Tell(accountId, name, [](auto& profile, double now) { profile.ReportAttack(now); });
}
void BotDetectionSystem::ReportChat(int32_t accountId, std::string_view name) {
  Tell(accountId, name, [](auto& profile, double now) { profile.ReportChat(now); });
}
void BotDetectionSystem::ReportItem(int32_t accountId, std::string_view name) {
  Tell(accountId, name, [](auto& profile, double now) { profile.ReportItem(now); });
}
void BotDetectionSystem::ReportThrottle(int32_t accountId, std::string_view name) {
  Tell(accountId, name, [](auto& profile, double) { profile.ReportThrottle(); });
}

void BotDetectionSystem::ReportSessionEnd(int32_t accountId) {
  auto* system = Scene::Current().First<BotDetectionSystem>();
  if (!system) return;
  // Comes before the search, since an account that was never watched leaves at the return below.
  system->unwatched_.erase(accountId);
  const auto found = system->watched_.find(accountId);
  if (found == system->watched_.end()) return;
  // The export must come before the erase, because the profile lives inside the entry. Logouts
  // while the program quits are marked as a shutdown.
  system->ExportFeatures(found->second.profile, Program::Current().IsQuitting() ? "shutdown" : "logout");
  system->watched_.erase(found);
}

// ---- The service

void BotDetectionSystem::OnStart() {
  // Elsewhere isRunning_ stays false and nothing is subscribed, so the Report methods do nothing.
  if (!Network::Current().IsServer()) return;
  isRunning_ = true;
  // The subscriptions below do not wait for the model file. Until it is read, model_ holds the
  // built-in weights.
  Start();
  // Has a lambda of its own because this event also brings the destination, which Tells cannot
  // pass on.
  ShipMovement::Ordered().Subscribe(*this, [](const ShipMovement& ship, Vec2 destination) {
    const Captain captain = Captain::Of(ship.object());
    ReportMove(captain.account, captain.name, destination);
  });
  ShipMovement::Throttled().Subscribe(*this, Tells<ShipMovement>(ReportThrottle));
  PlayerCombatOnline::AttackOrdered().Subscribe(*this, Tells<PlayerCombatOnline>(ReportAttack));
  PlayerItemInventoryOnline::UseOrdered().Subscribe(*this, Tells<PlayerItemInventoryOnline>(ReportItem));
  PlayerChatOnline::LineReceived().Subscribe(*this, Tells<PlayerChatOnline>(ReportChat));
  OnlineAccounts::Events().loggedOut.Subscribe(
      *this, [](const Object& ship) { ReportSessionEnd(Captain::Of(ship).account); });
}

Routine BotDetectionSystem::Start() {
  if (const Path& data = Program::Current().dataFolder; !data.empty()) {
    // The path is moved into the task, which thus needs nothing of this object while it runs.
    const Later<BotScoreModel> model =
        InBackground([file = data / "bot_model.json"] { return BotScoreModel::Load(file); });
    model_ = co_await model;
  }
  // Logged after the wait, so that it names the model really in use.
  ServerAuditLog::Log("bot.system", AuditSeverity::Info, 0, "",
                      "Bot tespit sistemi açıldı (model: " + model_.source + ").", "system");
}

// Covers those who are still watched. Whoever logged out before was erased by ReportSessionEnd, so
// no session is written twice.
void BotDetectionSystem::OnDestroy() {
  for (const auto& [account, captain] : watched_) ExportFeatures(captain.profile, "shutdown");
}

void BotDetectionSystem::OnFrame() {
  const double now = Clock::Current().RealTime();
  // nextPass_ begins at 0, so the first frame already starts a pass.
  if (now >= nextPass_) {
    nextPass_ = now + kPassSeconds;
    toScore_.clear();
    // Accounts are copied, not pointers, because a captain may log out before his turn comes some
    // frames later.
    for (const auto& [account, captain] : watched_) toScore_.push_back(account);
  }
  for (int i = 0; i < kScoredInAFrame && !toScore_.empty(); ++i) {
    // Looked up again for that reason; one who has left still uses up one of the five turns.
    const auto found = watched_.find(toScore_.back());
    toScore_.pop_back();
    if (found != watched_.end()) Score(found->second, now);
  }
}

void BotDetectionSystem::Score(Watched& captain, double now) {
  const BotBehaviorProfile& profile = captain.profile;
  if (profile.SessionSeconds(now) < kShortestSession) return;
  // Too few orders say nothing about a rhythm. The score stays empty, which ScoreFor gives as −1.
  if (profile.MoveCount() < kFewestOrders && profile.AttackCount() < kFewestOrders) return;
  const BotFeatures features = profile.Extract(now);
  const float score = model_.Score(features);
  // Kept before the threshold is tested, so staff also see the low scores.
  captain.score = score;
  captain.reasons = model_.TopReasons(features, 4);
  if (score < kSuspicious || now < captain.nextFlag) return;
  // Flagged at second 1000, a captain is not logged again before 1300, even if his score rises
  // from a warning to an alert in between.
  captain.nextFlag = now + kSecondsBetweenFlags;
  ServerAuditLog::Log(
      "bot.suspect", score >= kAlarming ? AuditSeverity::Alert : AuditSeverity::Warn, profile.accountId,
      profile.playerName,
      Format("Bot şüphesi %{0:0}. Sebep: {1}", score,
             captain.reasons.empty() ? "—" : fmt::format("{}", fmt::join(captain.reasons, ", "))),
      "bot-detector", FeaturesJson(features, score));
}

// Features and score are worked out afresh, so both describe the whole session. No fewest orders
// are asked for here: a long session with three moves is exported though it was never scored.
void BotDetectionSystem::ExportFeatures(const BotBehaviorProfile& profile, std::string_view reason) {
  const Program& program = Program::Current();
  const double now = program.clock.RealTime();
  if (program.dataFolder.empty() || profile.SessionSeconds(now) < kShortestSession) return;
  const BotFeatures features = profile.Extract(now);
  std::string values;
  // Written without names, so a reader depends on the order of BotFeatures.
  for (const float value : features.ToArray())
    values += (values.empty() ? "" : ",") + FormatNumber(value, "0.#####");
  const UtcTime utc = program.clock.UtcNow();
  // One file for each UTC month, one JSON object a line. The name is escaped by JsonString but the
  // reason is not, so callers must pass a plain word.
  sessions_.Add(program.dataFolder / "bot_features" / ("sessions-" + FormatTime(utc, "yyyy-MM") + ".jsonl"),
                fmt::format(R"({{"t":{},"acc":{},"name":{},"end":"{}","score":{},"label":null,"f":[{}]}})",
                            ToUnixSeconds(utc), profile.accountId, JsonString(profile.playerName), reason,
                            FormatNumber(model_.Score(features), "0.0"), values));
}

// ---- For staff

float BotDetectionSystem::ScoreFor(int32_t accountId) {
  // −1 stands for three cases: no service, an account not watched, and one watched but not yet
  // scored.
  const auto* system = Scene::Current().First<BotDetectionSystem>();
  if (!system) return -1;
  const auto found = system->watched_.find(accountId);
  return found == system->watched_.end() ? -1 : found->second.score.value_or(-1);
}

size_t BotDetectionSystem::UnwatchedCount() {
  const auto* system = Scene::Current().First<BotDetectionSystem>();
  return system ? system->unwatched_.size() : 0;
}

std::string BotDetectionSystem::ModelJson() {
  const auto* system = Scene::Current().First<BotDetectionSystem>();
  // Without a service this describes the built-in model.
  return (system ? system->model_ : BotScoreModel()).DescribeJson();
}

std::vector<BotDetectionSystem::Suspect> BotDetectionSystem::Suspects() {
  std::vector<Suspect> suspects;
  const auto* system = Scene::Current().First<BotDetectionSystem>();
  if (!system) return suspects;
  const double now = Clock::Current().RealTime();
  // To one decimal: 754 seconds are 12.566 minutes, shown as 12.6.
  const auto tenths = [](double value) { return std::round(value * 10) / 10; };
  for (const auto& [account, captain] : system->watched_) {
    if (!captain.score) continue;
    const BotBehaviorProfile& profile = captain.profile;
    suspects.push_back({account, profile.playerName, tenths(*captain.score),
                        tenths(profile.SessionSeconds(now) / 60), profile.MoveCount(), profile.AttackCount(),
                        profile.ThrottleTrips(), captain.reasons});
  }
  // Compares the rounded scores. Equal ones stay in order of account, as the map gave them.
  std::ranges::stable_sort(suspects, std::greater(), &Suspect::score);
  return suspects;
}
