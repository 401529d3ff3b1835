// The server's lasting trail: who did what, and what the server found out by itself. The newest 20,000 events
// stay in memory; every event is a line of JSON in the file of its day, <data>/audit/audit-2026-12-22.jsonl.
// Finished days are compressed. The newest 180 stay, unless the folder outgrows the setting "auditMaxMB".
// The last 256 MB of the disk are left to captains' accounts: meanwhile lines wait in memory.
//
//   ServerAuditLog::Log("player.login", AuditSeverity::Info, accountId, name, "Oyuna girdi.");
//
// Nobody can fill the disk: what one account repeats more than 30 times in a minute becomes one line with the
// number of the others. Money, goods and the chat are written each time, until the account has filled 4 MB in
// a day: then all that it repeats in a minute is summed up, money and goods by their source and direction.
// The chat has 4 MB of its own. What staff do and what was paid for is always written. An honest captain
// fills 0.1 MB in an hour, and 0.3 when he does nothing but sink ships.
//
// Recording never waits for the disk: a thread of its own, "AuditLogWriter", does all the work with files.
//
// The static functions are for the game thread. Another thread may use the reference that Current() gave
// there, as long as the program runs: searches in files take long and belong on a worker.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "base/Files.h"

enum class AuditSeverity : int32_t { Info, Notice, Warn, Alert };

class ServerAuditLog {
 public:
  struct Entry {
    int64_t id = 0;  // counts from 1 at each start of the server
    int64_t unixMs = 0;
    std::string kind;
    AuditSeverity severity = AuditSeverity::Info;
    int32_t accountId = 0;  // 0 for none
    std::string playerName;
    std::string actor;  // who caused it, "system" or "staff:Ali"; empty for none
    std::string message;
    std::string category;
    std::string dataJson;  // one JSON object, or empty
    std::string unit;      // of money and items: "gold", "ammo"
    int64_t delta = 0;
  };
  using Entries = std::vector<Entry>;

  // A member that is left empty lets everything through.
  struct Filter {
    int32_t minSeverity = 0;
    std::string kind;  // part of it, in any case
    int32_t accountId = 0;
    std::string category;
    std::string name;  // part of the player's name or of the actor, in any case
    std::string unit;
    int32_t direction = 0;  // −1 losses, 1 gains
    int64_t beforeMs = 0;
    bool Matches(const Entry& entry) const;
  };

  struct ScanInfo {
    bool busy = false;       // another search was running: nothing was done
    bool truncated = false;  // it took too long or read too much: the answer holds what was found until then
    int64_t scannedBytes = 0;
    int32_t filesRead = 0;
    int64_t elapsedMs = 0;
  };

  static ServerAuditLog& Current();
  ServerAuditLog();   // for the current program
  ~ServerAuditLog();  // writes what is left
  ServerAuditLog(const ServerAuditLog&) = delete;

  // ---- Recording
  // `dataJson` is one JSON object without line breaks.
  static void Log(std::string_view kind, AuditSeverity severity, int32_t accountId,
                  std::string_view playerName, std::string_view message, std::string_view actor = {},
                  std::string_view dataJson = {});
  // What the server finds by itself: throttled calls, refused logins.
  static void Signal(std::string_view kind, int32_t accountId, std::string_view playerName,
                     std::string_view message, AuditSeverity severity = AuditSeverity::Warn,
                     std::string_view dataJson = {});
  // Money and items, with what changed and by how much.
  static void LogTx(std::string_view kind, AuditSeverity severity, int32_t accountId,
                    std::string_view playerName, std::string_view message, std::string_view actor,
                    std::string_view dataJson, std::string_view unit, int64_t delta);
  // Numbers, dates and cuts the entry itself. From any thread.
  void Record(Entry entry);
  // Once a frame: hands on the lines of the last second.
  static void Tick();
  // Returns when everything is on disk, or the disk takes nothing.
  void Flush();

  // ---- Reading from memory: at most 500 events
  Entries Latest(int limit, const Filter& filter) const;                  // newest first
  Entries Since(int64_t sinceId, int limit, const Filter& filter) const;  // oldest first
  Entries ForAccount(int32_t accountId, int limit = 200) const;           // newest first
  int64_t TotalEvents() const;

  // ---- Reading from the files of the last days, at most 31. One search at a time
  // One event, also where many share a millisecond.
  struct Mark {
    int64_t id, unixMs;
    bool operator==(const Mark&) const = default;
  };
  // Newest first, at most 1000. Goes on behind the last event of an earlier answer to the same filter.
  Entries SearchDisk(const Filter& filter, int days, int limit, ScanInfo& info, const Mark& last = {});
  // Every event, oldest first, however long it takes; waits for its turn. `wanted` sees the raw line first.
  void ScanChronological(int days, const std::function<bool(std::string_view line)>& wanted,
                         const std::function<void(const Entry&)>& onEntry);
  // Who earned and spent how much, and through what: {"accounts":…,"rows":[…],"faucets":{…},"sinks":{…}}, or
  // null when another search is running.
  std::string EconomySummaryJson(int days, std::string_view sortCurrency, int32_t accountId,
                                 std::string_view name, int limit, ScanInfo& info);

  // ---- The form of the lines
  static std::string_view CategoryOf(std::string_view kind);
  static void AppendJsonLine(std::string& to, const Entry& entry);
  // Takes members in any order, and unknown ones. The entry keeps its memory from one line to the next.
  [[nodiscard]] static bool TryParseLine(std::string_view line, Entry& entry);
  // A member of an event's data; empty when it is missing or no text.
  static std::string ExtractDataString(std::string_view dataJson, std::string_view key);

  // {"ring":…,"ringCapacity":…,"queued":…,"dropped":…,"diskOk":…,"writtenMB":…,"diskMB":…,"diskCapMB":…,"lastWriteMs":…}
  std::string DiskStatusJson() const;
  const Path& LogDirectory() const { return folder_; }
  // Compresses, drops what is too old or too much. The writer does it once an hour.
  void Maintain();

 private:
  static constexpr size_t kRingCapacity = 20'000;

  struct Chunk {
    Path file;
    std::string lines;
  };

  // The same event of one account, in this minute.
  struct Repeats {
    int count = 0;
    int more = 0;  // which are not written
    int64_t delta = 0;
    Entry last;
  };

  bool IsOneTooMany(const Entry& entry);
  void BeginMinute(int64_t minute);
  void Append(Entry entry);
  void HandOff(const std::lock_guard<std::mutex>& held);
  void TellLost();
  void WriteLoop();
  void Drain(bool isLast = false);
  bool Append(const Chunk& chunk, bool isLast);
  int PruneOldFiles();
  int CompressFinishedDays();
  int EnforceDiskBudget();
  UtcTime Today() const { return std::chrono::floor<std::chrono::days>(FromUnixMilliseconds(nowMs_)); }
  static std::string DayFileName(UtcTime day);
  std::vector<Path> FilesForDays(int days) const;  // the newest first
  std::vector<std::shared_ptr<const Entry>> NewerThan(int64_t id) const;
  void BringToDisk();

  const Path folder_;
  const int64_t diskBudget_;
  // The program's wall clock, as of its last frame or event: all days and deadlines go by it.
  std::atomic<int64_t> nowMs_;

  // Order of locks: gate_ or fileGate_ first, never both, then queueGate_.
  mutable std::mutex gate_;  // the ring and the lines not yet handed on
  std::deque<std::shared_ptr<const Entry>> ring_;
  std::string pending_;
  int pendingCount_ = 0;
  int64_t handedOffMs_;
  int64_t nextId_ = 1;
  std::map<std::pair<int32_t, std::string>, Repeats> repeats_;
  // By account, and apart what it says in the chat: nobody hides an insult behind a thousand payments.
  std::map<std::pair<int32_t, bool>, size_t> bytesOfDay_;
  int64_t minute_ = 0;

  mutable std::mutex queueGate_;
  std::condition_variable wake_;
  std::deque<Chunk> queue_;
  int64_t lost_ = 0;  // lines, since the queue is full
  std::thread writer_;
  bool ending_ = false;

  std::mutex fileGate_;  // one at a time appends
  std::mutex scanGate_;  // one at a time searches
  std::mutex maintenanceGate_;
  std::atomic<int64_t> dropped_ = 0, writtenBytes_ = 0, diskUsage_ = -1;
  std::atomic<double> lastWriteMs_ = 0;
  std::atomic<bool> diskFailed_ = false;
  int64_t diskFailedMs_ = 0;
};
