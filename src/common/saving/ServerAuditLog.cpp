#include "common/saving/ServerAuditLog.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Text.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Settings.h"

namespace {

constexpr int kHandOffEvents = 64;
constexpr int64_t kHandOffMs = 1000;
constexpr int kMostAnswered = 500;
constexpr int64_t kMinuteMs = 60'000, kMinutesOfDay = 24 * 60;
constexpr int kMostRepeats = 30;
constexpr size_t kManyBytes = 4 << 20;

constexpr size_t kLongestKind = 48, kLongestName = 40, kLongestMessage = 400;

constexpr int kUsualBudgetMb = 1024, kLeastBudgetMb = 64;

ProgramLocal<ServerAuditLog> auditLog;

int64_t DiskBudget(const Settings& settings) {
  const int megabytes = settings.Whole("auditMaxMB", kUsualBudgetMb);
  return int64_t{megabytes < kLeastBudgetMb ? kUsualBudgetMb : megabytes} << 20;
}

void Cut(std::string& text, size_t most) {
  text.resize(Utf16Prefix(text, most).size());
}

bool IsOneOf(std::string_view what, auto... those) {
  return ((what == those) || ...);
}

bool IsAlwaysWritten(const ServerAuditLog::Entry& entry) {
  const bool isByStaff =
      entry.category == "staff" || entry.actor.starts_with("staff:") || entry.actor.starts_with("site:");
  // tools/restore delivers again what was paid for, and what was not delivered waits for the operator.
  const bool isPaidFor = IsOneOf(entry.kind, "purchase.delivered", "queue.set_aside") ||
                         (entry.kind.starts_with("tebex.") && entry.severity > AuditSeverity::Info);
  return isByStaff || isPaidFor;
}

// Events of an account that may become one line. Of money and goods, these have one source and one direction,
// so that no sum hides another change. Details don't count: a player may make each a new one, "Gülle x7".
std::string WhatOf(const ServerAuditLog::Entry& entry) {
  if (entry.delta == 0) return entry.kind;
  const std::string_view goods =
      std::string_view(entry.dataJson).substr(0, entry.dataJson.find("\"delta\":"));
  return fmt::format("{}{}{}", goods, entry.delta < 0 ? '-' : '+',
                     ServerAuditLog::ExtractDataString(entry.dataJson, "src"));
}

}  // namespace

ServerAuditLog& ServerAuditLog::Current() {
  return *auditLog;
}

ServerAuditLog::ServerAuditLog()
    : folder_(Program::Current().dataFolder.empty() ? Path() : Program::Current().dataFolder / "audit"),
      diskBudget_(DiskBudget(Program::Current().settings)),
      nowMs_(ToUnixMilliseconds(Clock::Current().UtcNow())),
      handedOffMs_(nowMs_) {}

ServerAuditLog::~ServerAuditLog() {
  {
    const std::lock_guard lock(gate_);
    BeginMinute(0);
  }
  Flush();
  {
    const std::lock_guard lock(queueGate_);
    ending_ = true;
  }
  wake_.notify_all();
  if (writer_.joinable()) writer_.join();
  for (const Chunk& chunk : queue_) lost_ += std::ranges::count(chunk.lines, '\n');
  TellLost();
}

// ---- Recording

void ServerAuditLog::LogTx(std::string_view kind, AuditSeverity severity, int32_t accountId,
                           std::string_view playerName, std::string_view message, std::string_view actor,
                           std::string_view dataJson, std::string_view unit, int64_t delta) {
  ServerAuditLog& log = Current();
  log.nowMs_ = ToUnixMilliseconds(Clock::Current().UtcNow());
  log.Record({.kind = std::string(kind),
              .severity = severity,
              .accountId = accountId,
              .playerName = std::string(playerName),
              .actor = std::string(actor),
              .message = std::string(message),
              .dataJson = std::string(dataJson),
              .unit = std::string(unit),
              .delta = delta});
}

void ServerAuditLog::Log(std::string_view kind, AuditSeverity severity, int32_t accountId,
                         std::string_view playerName, std::string_view message, std::string_view actor,
                         std::string_view dataJson) {
  LogTx(kind, severity, accountId, playerName, message, actor, dataJson, {}, 0);
}

void ServerAuditLog::Signal(std::string_view kind, int32_t accountId, std::string_view playerName,
                            std::string_view message, AuditSeverity severity, std::string_view dataJson) {
  LogTx(kind, severity, accountId, playerName, message, "system", dataJson, {}, 0);
}

void ServerAuditLog::Record(Entry entry) {
  Cut(entry.kind, kLongestKind);
  Cut(entry.playerName, kLongestName);
  Cut(entry.actor, kLongestName);
  Cut(entry.message, kLongestMessage);
  entry.category = CategoryOf(entry.kind);

  const std::lock_guard lock(gate_);
  if (const int64_t minute = nowMs_ / kMinuteMs; minute != minute_) BeginMinute(minute);
  if (IsOneTooMany(entry)) return;
  Append(std::move(entry));
  if (pendingCount_ >= kHandOffEvents || std::abs(nowMs_ - handedOffMs_) >= kHandOffMs) HandOff(lock);
}

void ServerAuditLog::Append(Entry entry) {
  const auto shared = std::make_shared<Entry>(std::move(entry));
  shared->id = nextId_++;
  shared->unixMs = nowMs_;
  const size_t before = pending_.size();
  AppendJsonLine(pending_, *shared);
  // What staff do to somebody is not his doing.
  if (shared->accountId > 0 && !IsAlwaysWritten(*shared))
    bytesOfDay_[{shared->accountId, shared->category == "chat"}] += pending_.size() - before;
  ring_.push_back(shared);
  if (ring_.size() > kRingCapacity) ring_.pop_front();
  ++pendingCount_;
}

bool ServerAuditLog::IsOneTooMany(const Entry& entry) {
  if (IsAlwaysWritten(entry)) return false;
  const bool hasFilledMuch = bytesOfDay_[{entry.accountId, entry.category == "chat"}] > kManyBytes;
  const bool isUsuallyWritten =
      IsOneOf(entry.category, "money", "items", "chat") || entry.kind == "market.purchase";
  if (isUsuallyWritten && !hasFilledMuch) return false;
  Repeats& repeats = repeats_[{entry.accountId, WhatOf(entry)}];
  if (++repeats.count <= (hasFilledMuch ? 1 : kMostRepeats)) return false;
  ++repeats.more;
  repeats.delta += entry.delta;
  repeats.last = entry;
  return true;
}

void ServerAuditLog::BeginMinute(int64_t minute) {
  if (minute / kMinutesOfDay != minute_ / kMinutesOfDay) bytesOfDay_.clear();
  minute_ = minute;
  for (auto& [key, repeats] : std::exchange(repeats_, {})) {
    if (repeats.more == 0) continue;
    Entry& last = repeats.last;
    std::string times = fmt::format("{} kez daha", repeats.more);
    const std::string count = fmt::format(R"("repeats":{})", repeats.more);
    const std::string own = fmt::format(R"("delta":{})", last.delta);
    if (const size_t place = last.dataJson.find(own); place == std::string::npos) {
      last.dataJson = "{" + count + "}";
    } else {
      last.delta = repeats.delta;
      last.dataJson.replace(place, own.size(), fmt::format(R"("delta":{},{})", last.delta, count));
      times += fmt::format(", toplam {}", last.delta);
    }
    last.message = fmt::format("Bir dakikada {}; sonuncusu: {}", times, last.message);
    Cut(last.message, kLongestMessage);
    Append(std::move(last));
  }
}

void ServerAuditLog::Tick() {
  ServerAuditLog& log = Current();
  log.nowMs_ = ToUnixMilliseconds(Clock::Current().UtcNow());
  const std::lock_guard lock(log.gate_);
  if (const int64_t minute = log.nowMs_ / kMinuteMs; minute != log.minute_) log.BeginMinute(minute);
  if (log.pendingCount_ > 0 && std::abs(log.nowMs_ - log.handedOffMs_) >= kHandOffMs) log.HandOff(lock);
}

// ---- Reading from memory

std::vector<std::shared_ptr<const ServerAuditLog::Entry>> ServerAuditLog::NewerThan(int64_t id) const {
  const std::lock_guard lock(gate_);
  const int64_t newer = std::clamp<int64_t>(nextId_ - 1 - id, 0, static_cast<int64_t>(ring_.size()));
  return {ring_.end() - newer, ring_.end()};
}

ServerAuditLog::Entries ServerAuditLog::Latest(int limit, const Filter& filter) const {
  const size_t most = static_cast<size_t>(std::clamp(limit, 1, kMostAnswered));
  const auto ring = NewerThan(0);
  Entries found;
  for (auto at = ring.rbegin(); at != ring.rend() && found.size() < most; ++at) {
    if (filter.Matches(**at)) found.push_back(**at);
  }
  return found;
}

ServerAuditLog::Entries ServerAuditLog::Since(int64_t sinceId, int limit, const Filter& filter) const {
  const size_t most = static_cast<size_t>(std::clamp(limit, 1, kMostAnswered));
  Entries found;
  for (const auto& entry : NewerThan(sinceId)) {
    if (found.size() == most) break;
    if (filter.Matches(*entry)) found.push_back(*entry);
  }
  return found;
}

ServerAuditLog::Entries ServerAuditLog::ForAccount(int32_t accountId, int limit) const {
  return Latest(limit < 1 || limit > kMostAnswered ? 200 : limit, {.accountId = accountId});
}

int64_t ServerAuditLog::TotalEvents() const {
  const std::lock_guard lock(gate_);
  return nextId_ - 1;
}

bool ServerAuditLog::Filter::Matches(const Entry& entry) const {
  return static_cast<int32_t>(entry.severity) >= minSeverity &&
         (accountId < 1 || accountId == entry.accountId) && (beforeMs <= 0 || entry.unixMs < beforeMs) &&
         (category.empty() || category == entry.category) && ContainsIgnoreCase(entry.kind, kind) &&
         (unit.empty() || unit == entry.unit) && (direction >= 0 || entry.delta < 0) &&
         (direction <= 0 || entry.delta > 0) &&
         (ContainsTyped(entry.playerName, name) || ContainsTyped(entry.actor, name));
}
