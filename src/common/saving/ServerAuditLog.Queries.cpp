// Searches in the files of the last days.
#include <fmt/format.h>
#include <string.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <map>
#include <unordered_map>

#include "base/Json.h"
#include "base/Text.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/ServerAuditLog.h"

namespace {

constexpr int kMostDays = 31;
constexpr int kMostFound = 1000, kMostRows = 500, kUsualRows = 100;
constexpr int64_t kMostScannedBytes = 768 << 20;
constexpr auto kLongestScan = 8s;
constexpr int kLinesBetweenLimitChecks = 1024;

// Every line of a plain or compressed file until `onLine` says false. Damage ends the file where it begins.
template <class OnLine>
bool ForEachLine(const Path& file, OnLine onLine) {
  const std::unique_ptr<gzFile_s, int (*)(gzFile)> source(gzopen(file.c_str(), "rb"), gzclose);
  if (!source) return true;
  std::string buffer(size_t{1} << 20, '\0');
  size_t kept = 0;  // the beginning of a line whose end has not been read
  while (true) {
    if (kept == buffer.size()) buffer.resize(buffer.size() * 2);
    const int count = gzread(source.get(), buffer.data() + kept, static_cast<unsigned>(buffer.size() - kept));
    const std::string_view read(buffer.data(), kept + static_cast<size_t>(std::max(count, 0)));
    size_t start = 0;
    for (size_t end; (end = read.find('\n', start)) != read.npos; start = end + 1) {
      if (!onLine(read.substr(start, end - start))) return false;
    }
    kept = read.size() - start;
    if (count <= 0) return kept == 0 || onLine(read.substr(start));
    memmove(buffer.data(), buffer.data() + start, kept);
  }
}

bool Contains(std::string_view line, const std::string& part) {
  return part.empty() || memmem(line.data(), line.size(), part.data(), part.size());
}

std::string AccountMark(int32_t accountId) {
  return accountId >= 1 ? fmt::format("\"acc\":{},", accountId) : "";
}

// A search that stops when it has taken too long or read too much.
class LimitedScan {
 public:
  explicit LimitedScan(ServerAuditLog::ScanInfo& info) : info_(info) {}
  ~LimitedScan() {
    info_.elapsedMs = std::chrono::duration_cast<std::chrono::milliseconds>(Elapsed()).count();
  }

  template <class OnLine>
  bool Read(const Path& file, OnLine onLine) {
    int lines = 0;
    ++info_.filesRead;
    return ForEachLine(file, [&](std::string_view line) {
      info_.scannedBytes += static_cast<int64_t>(line.size()) + 1;
      onLine(line);
      if (++lines % kLinesBetweenLimitChecks != 0) return true;
      info_.truncated = Elapsed() > kLongestScan || info_.scannedBytes > kMostScannedBytes;
      return !info_.truncated;
    });
  }

 private:
  std::chrono::steady_clock::duration Elapsed() const { return std::chrono::steady_clock::now() - start_; }

  ServerAuditLog::ScanInfo& info_;
  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace

std::string ServerAuditLog::DayFileName(UtcTime day) {
  return "audit-" + FormatTime(day, "yyyy-MM-dd") + ".jsonl";
}

std::vector<Path> ServerAuditLog::FilesForDays(int days) const {
  std::vector<Path> files;
  for (int back = 0; back < std::clamp(days, 1, kMostDays); ++back) {
    const Path plain = folder_ / DayFileName(Today() - std::chrono::days(back));
    Path compressed = plain;
    compressed += ".gz";
    // What follows a day's compression is newer.
    for (const Path& file : {plain, compressed}) {
      if (std::filesystem::exists(file)) files.push_back(file);
    }
  }
  return files;
}

void ServerAuditLog::BringToDisk() {
  {
    const std::lock_guard lock(gate_);
    HandOff(lock);
  }
  Drain();
}

ServerAuditLog::Entries ServerAuditLog::SearchDisk(const Filter& filter, int days, int limit, ScanInfo& info,
                                                   const Mark& last) {
  const std::unique_lock turn(scanGate_, std::try_to_lock);
  info.busy = !turn;
  if (info.busy) return {};
  LimitedScan scan(info);
  BringToDisk();

  const std::string account = AccountMark(filter.accountId);
  const std::string category = filter.category.empty() ? "" : "\"cat\":" + JsonString(filter.category);
  const std::string unit = filter.unit.empty() ? "" : JsonString(filter.unit);
  const size_t most = static_cast<size_t>(std::clamp(limit, 1, kMostFound));
  Entries found;
  Entry entry;
  bool hasBegun = last == Mark();
  for (const Path& file : FilesForDays(days)) {
    const size_t wanted = most - found.size();
    if (wanted == 0) break;
    std::deque<Entry> newest;
    bool isKnown = false;  // the rest of the file: the earlier answer had it
    const bool complete = scan.Read(file, [&](std::string_view line) {
      if (isKnown) return;
      if (!Contains(line, account) || !Contains(line, unit)) return;
      if (!Contains(line, category) && Contains(line, "\"cat\":")) return;
      if (!TryParseLine(line, entry) || !filter.Matches(entry)) return;
      if (!hasBegun && Mark(entry.id, entry.unixMs) == last) {
        hasBegun = isKnown = true;
        return;
      }
      newest.push_back(entry);
      if (newest.size() > wanted) newest.pop_front();
    });
    if (hasBegun) {
      found.insert(found.end(), std::make_move_iterator(newest.rbegin()),
                   std::make_move_iterator(newest.rend()));
    }
    if (!complete) break;
  }
  return found;
}

void ServerAuditLog::ScanChronological(int days, const std::function<bool(std::string_view)>& wanted,
                                       const std::function<void(const Entry&)>& onEntry) {
  const std::lock_guard turn(scanGate_);
  auto files = FilesForDays(days);
  std::reverse(files.begin(), files.end());
  Entry entry;
  for (const Path& file : files) {
    ForEachLine(file, [&](std::string_view line) {
      if ((!wanted || wanted(line)) && TryParseLine(line, entry)) onEntry(entry);
      return true;
    });
  }
}

// ---- Who earned and spent how much

namespace {

constexpr size_t kCurrencies = ActivityLog::Currencies.size();
constexpr size_t kTopOfAccount = 4, kTopOfCurrency = 12;

using Totals = std::array<int64_t, kCurrencies>;
using Sources = std::map<std::string, int64_t>;

struct EconomyRow {
  int32_t accountId = 0;
  std::string name;
  Totals spent{}, earned{};
  int32_t count = 0;
  int64_t lastMs = 0;
  Sources top;
};

size_t CurrencyIndex(std::string_view currency) {
  return static_cast<size_t>(std::ranges::find(ActivityLog::Currencies, currency) -
                             ActivityLog::Currencies.begin());
}

template <class Value>
std::string CurrencyObject(Value valueOf) {
  std::string text = "{";
  for (size_t i = 0; i < kCurrencies; ++i) {
    fmt::format_to(std::back_inserter(text), "{}\"{}\":{}", i > 0 ? "," : "", ActivityLog::Currencies[i],
                   valueOf(i));
  }
  return text + "}";
}

std::string TopSources(const Sources& sources, size_t most) {
  std::vector<std::pair<std::string, int64_t>> sorted(sources.begin(), sources.end());
  std::ranges::stable_sort(sorted, std::greater(), &std::pair<std::string, int64_t>::second);
  sorted.resize(std::min(sorted.size(), most));
  std::string text = "[";
  for (const auto& [source, amount] : sorted) {
    fmt::format_to(std::back_inserter(text), R"({}{{"src":{},"amount":{}}})", text.size() > 1 ? "," : "",
                   JsonString(source), amount);
  }
  return text + "]";
}

}  // namespace

std::string ServerAuditLog::EconomySummaryJson(int days, std::string_view sortCurrency, int32_t accountId,
                                               std::string_view name, int limit, ScanInfo& info) {
  const std::unique_lock turn(scanGate_, std::try_to_lock);
  info.busy = !turn;
  if (info.busy) return "null";
  LimitedScan scan(info);
  BringToDisk();

  const size_t known = CurrencyIndex(sortCurrency);
  const size_t sortBy = known < kCurrencies ? known : CurrencyIndex("coin");
  // Battle points are ranked by what was earned, money by what was spent.
  const bool byEarned = sortCurrency == "bp";
  std::unordered_map<int32_t, EconomyRow> byAccount;
  std::array<Sources, kCurrencies> faucets, sinks;

  const std::string account = AccountMark(accountId);
  Entry entry;
  for (const Path& file : FilesForDays(days)) {
    const bool complete = scan.Read(file, [&](std::string_view line) {
      if (!Contains(line, "\"money.") || !Contains(line, account)) return;
      if (!TryParseLine(line, entry) || entry.delta == 0 || entry.category != "money") return;
      const size_t currency = CurrencyIndex(entry.unit);
      if (currency == kCurrencies || !ContainsTyped(entry.playerName, name)) return;
      std::string source = ExtractDataString(entry.dataJson, "src");
      if (source.empty()) source = "code";

      EconomyRow& row = byAccount[entry.accountId];
      row.accountId = entry.accountId;
      if (!entry.playerName.empty()) row.name = entry.playerName;
      ++row.count;
      row.lastMs = std::max(row.lastMs, entry.unixMs);
      const bool isGain = entry.delta > 0;
      const int64_t amount = isGain ? entry.delta : -entry.delta;
      (isGain ? row.earned : row.spent)[currency] += amount;
      (isGain ? faucets : sinks)[currency][source] += amount;
      if (currency == sortBy && isGain == byEarned) row.top[source] += amount;
    });
    if (!complete) break;
  }

  std::vector<const EconomyRow*> rows;
  for (const auto& [id, row] : byAccount) rows.push_back(&row);
  std::ranges::sort(rows, std::greater(), [&](const EconomyRow* row) {
    return std::tuple((byEarned ? row->earned : row->spent)[sortBy], row->count, -row->accountId);
  });

  std::string text = fmt::format(R"({{"accounts":{},"rows":[)", rows.size());
  rows.resize(
      std::min(rows.size(), static_cast<size_t>(limit < 1 || limit > kMostRows ? kUsualRows : limit)));
  for (const EconomyRow* row : rows) {
    fmt::format_to(std::back_inserter(text),
                   R"({}{{"acc":{},"name":{},"count":{},"last":{},"spent":{},"earned":{},"top":{}}})",
                   text.back() == '[' ? "" : ",", row->accountId, JsonString(row->name), row->count,
                   row->lastMs, CurrencyObject([row](size_t i) { return row->spent[i]; }),
                   CurrencyObject([row](size_t i) { return row->earned[i]; }),
                   TopSources(row->top, kTopOfAccount));
  }
  const auto topOfAll = [](const std::array<Sources, kCurrencies>& sources) {
    return CurrencyObject([&](size_t i) { return TopSources(sources[i], kTopOfCurrency); });
  };
  return text + fmt::format(R"(],"faucets":{},"sinks":{}}})", topOfAll(faucets), topOfAll(sinks));
}
