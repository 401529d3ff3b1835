#include "common/saving/PlayerSaveUtility.h"

#include <fmt/format.h>

#include <algorithm>
#include <deque>
#include <fstream>
#include <limits>
#include <queue>
#include <set>
#include <unordered_map>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "common/saving/LocalNetworkQa.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Routine.h"

namespace {

constexpr std::string_view kFormatMarker = "__VykSaveFormat";
constexpr std::string_view kEndMarker = "__VykSaveEnd";
constexpr std::string_view kHeader = "__VykSaveFormat\t2";

constexpr double kSerializeInterval = 0.5;
constexpr auto kPumpBudget = 2ms;
constexpr double kLockedRetryInterval = 5;
// An account that nobody has asked for in all that time leaves the memory.
constexpr double kIdleInterval = 300;
constexpr int kMostIdlePerFrame = 4;  // to free one takes some ten microseconds

// The largest of captains have some ten thousand bytes. Reading this much takes a frame or two.
constexpr uintmax_t kLargestFile = 4 << 20;

constexpr int kMostDictionaryEntries = 200;
constexpr int64_t kMostDictionaryCount = 100'000'000;
constexpr size_t kLongestKey = 64;

using Values = OrderedMap<std::string, std::string>;

// ---- The file: a header, a line "category <tab> value" for each entry, and an end line with their number

std::vector<std::string_view> Lines(std::string_view text) {
  std::vector<std::string_view> lines;
  while (!text.empty()) {
    const size_t end = text.find_first_of("\r\n");
    lines.push_back(text.substr(0, end));
    if (end == text.npos) break;
    text.remove_prefix(end + (text.substr(end, 2) == "\r\n" ? 2 : 1));
  }
  return lines;
}

void AppendEscaped(std::string& to, std::string_view value) {
  for (const char c : value) {
    if (c == '\\')
      to += "\\\\";
    else if (c == '\n')
      to += "\\n";
    // A carriage return would read as a line's end, a NUL as damage to the file.
    else if (c != '\r' && c != '\0')
      to += c;
  }
}

std::string Unescape(std::string_view text) {
  std::string value;
  value.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    const char next = text[i] == '\\' && i + 1 < text.size() ? text[i + 1] : '\0';
    if (next == '\\' || next == 'n') {
      value += next == 'n' ? '\n' : '\\';
      ++i;
    } else {
      value += text[i];
    }
  }
  return value;
}

struct SaveText {
  Values values;
  std::string damage;  // why it is not to be trusted; empty for a good file
  bool hasHeader = false;
};

bool IsMarkerLine(std::string_view line, std::string_view marker) {
  return line.size() > marker.size() && line.starts_with(marker) && line[marker.size()] == '\t';
}

// Every line between header and end line is one whole entry, and nothing follows.
std::string_view DamageOfLines(const std::vector<std::string_view>& lines) {
  const auto last = std::find_if_not(lines.rbegin(), lines.rend(), IsBlank).base() - 1;
  if (last == lines.begin() || !IsMarkerLine(*last, kEndMarker)) return "bitiş işaretinden sonra veri var";
  const bool good = std::all_of(lines.begin() + 1, last, [](std::string_view line) {
    const size_t tab = line.find('\t');
    return !IsBlank(line) && tab != line.npos && tab > 0 && line.find('\0') == line.npos &&
           !IsMarkerLine(line, kFormatMarker) && !IsMarkerLine(line, kEndMarker);
  });
  return good ? "" : "geçersiz kayıt satırı";
}

SaveText Parse(std::string_view text) {
  SaveText result;
  const auto lines = Lines(text);
  const bool isCurrent = result.hasHeader = !lines.empty() && lines.front() == kHeader;
  if (!isCurrent && !lines.empty() && lines.front().starts_with(kFormatMarker)) {
    result.damage = "bilinmeyen veya kesik kayıt başlığı";
    return result;
  }

  int stored = 0;
  bool hasEnd = false;
  int32_t declared = -1;  // below 0 is unreadable
  for (const std::string_view line : lines) {
    const size_t tab = line.find('\t');
    if (tab == line.npos || tab == 0) continue;
    const std::string_view category = line.substr(0, tab), rest = line.substr(tab + 1);
    if (category == kFormatMarker) continue;
    if (category == kEndMarker) {
      hasEnd = true;
      declared = ParseInt(rest).value_or(-1);
      continue;
    }
    result.values.Set(category, Unescape(rest));
    ++stored;
  }

  if (isCurrent) result.damage = hasEnd ? DamageOfLines(lines) : "yeni biçimde bitiş işareti eksik";
  if (!result.damage.empty()) return result;
  if (hasEnd && declared < 0)
    result.damage = "bitiş işareti okunamadı";
  else if (hasEnd && declared != stored)
    result.damage = fmt::format("satır sayısı {}/{}", stored, declared);
  else if (!hasEnd && stored == 0)
    result.damage = "boş veya okunamayan dosya";
  return result;
}

bool IsPlainWord(std::string_view text) {
  return std::ranges::all_of(text, [](char c) { return c > ' ' && c < '\x7f'; });
}

SaveText ReadSave(const Path& file) {
  const uintmax_t size = std::filesystem::file_size(file);
  if (size > kLargestFile) return {.damage = fmt::format("dosya çok büyük: {} MB", size >> 20)};
  SaveText read = Parse(ReadText(file).value_or(""));
  // Files were without a header once, but so are foreign bytes that happen to have a tab.
  if (read.damage.empty() && !read.hasHeader && !read.values.Contains("HasSave") &&
      !std::ranges::all_of(read.values, [](const auto& entry) { return IsPlainWord(entry.key); }))
    read.damage = "başlıksız dosyada oyuncu kaydı yok";
  return read;
}

std::string WithoutLineSigns(std::string_view category) {
  std::string clean(category);
  std::erase_if(clean, [](char c) { return c == '\t' || c == '\r' || c == '\n' || c == '\0'; });
  return clean;
}

// ---- The accounts in memory

struct Account {
  Values values;
  bool dirty = false, queued = false;
  double serializedAt = -kSerializeInterval;
  size_t textSize = 0;
  int64_t load = 0;   // which one since the start
  bool used = false;  // since somebody looked last
};

class Store {
 public:
  Store() {
    Program::Current().networkOut.SubscribeForever([this] { Pump(); });
  }
  // What the game changed until its last moment; the program's end waits for the writer.
  ~Store() { SerializeAll(); }

  // In memory from now on; for a locked account, a record that is forgotten.
  Account& Use(int accountId);
  Account* Find(int accountId) {
    const auto found = accounts_.find(accountId);
    if (found == accounts_.end()) return nullptr;
    found->second.used = true;
    return &found->second;
  }
  bool IsLocked(int accountId) const { return locked_.contains(accountId); }

  void Queue(int accountId, Account& account) {
    if (std::exchange(account.queued, true)) return;
    queue_.push({account.serializedAt + kSerializeInterval, accountId});
  }
  void Serialize(int accountId, Account& account);
  void SerializeAll() {
    for (auto& [accountId, account] : accounts_) {
      if (account.dirty) Serialize(accountId, account);
    }
  }
  // For SaveTogether. What it changed is handed over before anything else can be.
  class Deal {
   public:
    explicit Deal(Store& store) : store_(store), writes_(Program::Current().files) { ++store_.openDeals_; }
    ~Deal() {
      if (--store_.openDeals_ > 0) return;
      for (const int accountId : std::exchange(store_.inDeal_, {})) {
        if (Account* account = store_.Find(accountId); account && account->dirty)
          store_.Serialize(accountId, *account);
      }
      Program::Current().preferences.Save();
    }
    Deal(const Deal&) = delete;

   private:
    Store& store_;
    AtomicFileUtility::Together writes_;
  };
  void Replace(int accountId, std::string_view category, std::string value);
  void Forget(int accountId) {
    accounts_.erase(accountId);
    locked_.erase(accountId);
  }

 private:
  struct Lock {
    std::string reason;
    double triedAt = 0;
  };
  struct Due {
    double time;
    int accountId;
    bool operator<(const Due& other) const { return time > other.time; }
  };

  void Pump();
  void ForgetIdle(double now);
  static Values Load(int accountId);

  std::unordered_map<int, Account> accounts_;
  std::unordered_map<int, Lock> locked_;
  Account nothing_;
  int openDeals_ = 0;
  std::set<int> inDeal_;  // the accounts that the open ones have changed
  // Those that wait longest first. An entry whose account left the queue by another way is passed over.
  std::priority_queue<Due> queue_;
  struct Look {
    double time;
    int accountId;
    int64_t load;
  };
  std::deque<Look> looks_;  // for accounts that nobody uses any more; the next one first
  int64_t loads_ = 0;
};

ProgramLocal<Store> store;

Account& Store::Use(int accountId) {
  if (Account* account = Find(accountId)) return *account;
  nothing_ = {};
  const double now = Clock::Current().RealTime();
  const auto lock = locked_.find(accountId);
  if (lock != locked_.end() && now < lock->second.triedAt + kLockedRetryInterval) return nothing_;
  try {
    Values values = Load(accountId);
    locked_.erase(accountId);
    Account& account = accounts_[accountId];
    account.values = std::move(values);
    account.load = ++loads_;
    looks_.push_back({now + kIdleInterval, accountId, account.load});
    return account;
  } catch (const std::exception& error) {
    Lock& failed = locked_[accountId];
    failed.triedAt = now;
    if (std::exchange(failed.reason, error.what()) != error.what()) {
      LogError(
          "[PlayerSaveUtility] Dosya okuma hatası accountId={}: {} — bu hesap için kayıt YAZMA KİLİTLENDİ, "
          "diskteki veri korunuyor.",
          accountId, error.what());
    }
    return nothing_;
  }
}

// What an earlier version of the game kept in the server's preferences.
Values LoadFromPreferences(int accountId) {
  Values values;
  const Preferences& preferences = Program::Current().preferences;
  const std::string last = fmt::format("Corvane_LastSession_{}_", accountId);
  if (preferences.GetInt(last + "HasSave") != 1) return values;
  const std::pair<std::string, std::string_view> keys[] = {
      {last + "HasSave", "HasSave"},
      {last + "PosX", "PosX"},
      {last + "PosY", "PosY"},
      {last + "Hp", "Hp"},
      {fmt::format("Player_Last_MapNumber_{}", accountId), "MapNumber"},
      {fmt::format("Player_Last_MapLayer_{}", accountId), "MapLayer"}};
  for (const auto& [key, category] : keys) {
    if (preferences.Has(key)) values.Set(category, preferences.GetText(key));
  }
  return values;
}

// One copy for each state of the file, however often somebody tries to read it.
Path CorruptPathFor(const Path& file) {
  Path kept = file;
  kept += ".corrupt-" + FormatTime(LastWriteTime(file).value_or(UtcTime()), "yyyyMMddHHmmss");
  return kept;
}

template <class Keep>
void KeepCorrupt(int accountId, const Path& file, Keep keep) {
  try {
    keep(file, CorruptPathFor(file));
  } catch (const std::exception& error) {
    LogWarning("[PlayerSaveUtility] accountId={} bozuk kayıt kopyalanamadı: {}", accountId, error.what());
  }
}

Values Store::Load(int accountId) {
  const AtomicFileUtility& files = Program::Current().files;
  const Path file = PlayerSaveUtility::FilePath(accountId);
  if (const auto pending = files.TryGetPending(file)) return Parse(*pending).values;
  const auto source = files.ResolveReadPath(file);
  if (!source) return LoadFromPreferences(accountId);
  SaveText read = ReadSave(*source);
  if (read.damage.empty() && read.hasHeader) return std::move(read.values);

  if (*source == file) {
    if (const Path other = AtomicFileUtility::BackupPathFor(file); std::filesystem::exists(other)) {
      SaveText backup = ReadSave(other);
      // No server that writes headers ever put a file without one in front of one that has it.
      if (read.damage.empty() && backup.hasHeader && backup.damage.empty()) read.damage = "başlık eksik";
      if (!read.damage.empty() && backup.damage.empty()) {
        // Out of the way: left in its place, the next write would make it the back-up, over the good one.
        KeepCorrupt(accountId, file,
                    [](const Path& from, const Path& to) { std::filesystem::rename(from, to); });
        LogWarning(
            "[PlayerSaveUtility] accountId={} kaydı geçersiz ({}); son sağlam .bak yedeğinden yüklendi.",
            accountId, read.damage);
        return std::move(backup.values);
      }
    }
  }
  if (read.damage.empty()) return std::move(read.values);
  KeepCorrupt(accountId, *source, [](const Path& from, const Path& to) {
    std::filesystem::copy_file(from, to, std::filesystem::copy_options::skip_existing);
  });
  throw std::runtime_error(fmt::format("kayıt doğrulanamadı: {} (geçerli yedek yok)", read.damage));
}

void Store::Serialize(int accountId, Account& account) {
  std::string text;
  text.reserve(account.textSize + 256);
  text += kHeader;
  text += '\n';
  int lines = 0;
  for (const auto& [category, value] : account.values) {
    if (category.empty() || category == kFormatMarker || category == kEndMarker) continue;
    text += category;
    text += '\t';
    AppendEscaped(text, value);
    text += '\n';
    ++lines;
  }
  fmt::format_to(std::back_inserter(text), "{}\t{}\n", kEndMarker, lines);
  account.textSize = text.size();
  account.dirty = account.queued = false;
  if (Program::Current().dataFolder.empty()) return;  // it keeps nothing
  Program::Current().files.WriteAtomicAsync(PlayerSaveUtility::FilePath(accountId), std::move(text));
}

void Store::ForgetIdle(double now) {
  for (int i = 0; i < kMostIdlePerFrame && !looks_.empty() && looks_.front().time <= now; ++i) {
    const Look look = looks_.front();
    looks_.pop_front();
    const auto found = accounts_.find(look.accountId);
    if (found == accounts_.end() || found->second.load != look.load) continue;
    if (std::exchange(found->second.used, false) || found->second.dirty)
      looks_.push_back({now + kIdleInterval, look.accountId, look.load});
    else
      accounts_.erase(found);
  }
}

void Store::Pump() {
  const double now = Clock::Current().RealTime();
  ForgetIdle(now);
  const auto start = std::chrono::steady_clock::now();
  while (!queue_.empty() && queue_.top().time <= now) {
    const int accountId = queue_.top().accountId;
    queue_.pop();
    Account* account = Find(accountId);
    if (!account || !account->queued) continue;
    account->serializedAt = now;
    Serialize(accountId, *account);
    if (std::chrono::steady_clock::now() - start > kPumpBudget) return;
  }
}

void Store::Replace(int accountId, std::string_view category, std::string value) {
  Account& account = Use(accountId);
  const std::string name = WithoutLineSigns(category);
  if (const std::string* stored = account.values.Find(name); stored && *stored == value) return;
  account.values.Set(name, std::move(value));
  account.dirty = true;
  if (openDeals_ > 0) inDeal_.insert(accountId);
}

template <class T>
T LoadNumber(int accountId, std::string_view category, T otherwise,
             std::optional<T> (*parse)(std::string_view)) {
  const std::string* text = store->Use(accountId).values.Find(category);
  return text ? parse(*text).value_or(otherwise) : otherwise;
}

}  // namespace

// ---- Values

void PlayerSaveUtility::SaveString(int accountId, std::string_view category, std::string_view value) {
  store->Replace(accountId, category, std::string(value));
}

void PlayerSaveUtility::SaveLong(int accountId, std::string_view category, int64_t value) {
  store->Replace(accountId, category, std::to_string(value));
}

void PlayerSaveUtility::SaveFloat(int accountId, std::string_view category, float value) {
  store->Replace(accountId, category, FormatNumber(value));
}

std::string PlayerSaveUtility::LoadString(int accountId, std::string_view category,
                                          std::string_view otherwise) {
  const std::string* text = store->Use(accountId).values.Find(category);
  return text ? *text : std::string(otherwise);
}

int32_t PlayerSaveUtility::LoadInt(int accountId, std::string_view category, int32_t otherwise) {
  return LoadNumber(accountId, category, otherwise, ParseInt);
}

int64_t PlayerSaveUtility::LoadLong(int accountId, std::string_view category, int64_t otherwise) {
  return LoadNumber(accountId, category, otherwise, ParseInt64);
}

float PlayerSaveUtility::LoadFloat(int accountId, std::string_view category, float otherwise) {
  return LoadNumber(accountId, category, otherwise, ParseFloat);
}

bool PlayerSaveUtility::HasKey(int accountId, std::string_view category) {
  return store->Use(accountId).values.Contains(category);
}

void PlayerSaveUtility::SaveLongGuarded(int accountId, std::string_view category, int64_t value) {
  const int64_t stored = LoadLong(accountId, category);
  if (value >= stored) {
    SaveLong(accountId, category, value);
    return;
  }
  LogWarning(
      "[PlayerSaveUtility] ROLLBACK ENGELLENDİ: accountId={} category={} yeniDeğer={} < mevcutDeğer={} — "
      "mevcut değer korunuyor, üzerine yazılmadı.",
      accountId, category, value, stored);
  ServerAuditLog::Signal(
      "save.rollback_blocked", accountId, "",
      fmt::format("{}: {} -> {} yazılmak istendi, ENGELLENDİ", category, stored, value), AuditSeverity::Warn,
      fmt::format(R"({{"category":{},"existing":{},"attempted":{}}})", JsonString(category), stored, value));
}

// ---- Counts by name: "cannon_30|5;cannon_40|1;"

std::string PlayerSaveUtility::CleanKey(std::string_view key) {
  std::string clean(key);
  std::erase_if(clean, [](char c) { return c == '|' || c == ';' || c == '\t'; });
  return std::string(Utf16Prefix(Trim(clean), kLongestKey));
}

void PlayerSaveUtility::IntDictionaryText::Add(std::string_view key, int64_t count) {
  if (entries == kMostDictionaryEntries || count <= 0) return;
  const std::string clean = CleanKey(key);
  if (IsBlank(clean)) return;
  fmt::format_to(std::back_inserter(text), "{}|{};", clean, std::min(count, kMostDictionaryCount));
  ++entries;
}

OrderedMap<std::string, int32_t> PlayerSaveUtility::LoadIntDictionary(int accountId,
                                                                      std::string_view category) {
  OrderedMap<std::string, int32_t> counts;
  const std::string text = LoadString(accountId, category);
  int kept = 0;
  for (const std::string_view piece : Split(text, ';')) {
    const auto parts = Split(piece, '|');
    if (parts.size() != 2) continue;
    const std::string key = CleanKey(parts[0]);
    const auto count = ParseInt(parts[1]);
    if (IsBlank(key) || !count || *count <= 0) continue;
    counts.Set(key, static_cast<int32_t>(std::min<int64_t>(*count, kMostDictionaryCount)));
    if (++kept == kMostDictionaryEntries) break;
  }
  return counts;
}

// ---- To the disk

void PlayerSaveUtility::SaveTogether(const std::function<void()>& change) {
  const Store::Deal deal(*store);
  change();
}

void PlayerSaveUtility::Flush(int accountId) {
  Account* account = store->Find(accountId);
  if (account && account->dirty) store->Queue(accountId, *account);
  if (store->IsLocked(accountId)) {
    LogError(
        "[PlayerSaveUtility] accountId={} için kayıt YAZILMADI: dosya daha önce okunamamıştı, bellekteki "
        "durum eksik olabilir. Diskteki kayıt korundu.",
        accountId);
  }
}

void PlayerSaveUtility::FlushNow(int accountId) {
  if (Account* account = store->Find(accountId)) store->Serialize(accountId, *account);
}

bool PlayerSaveUtility::FlushAllAndWait(std::chrono::milliseconds timeout) {
  store->SerializeAll();
  return Program::Current().files.FlushPendingWrites(timeout);
}

void PlayerSaveUtility::ReleaseFromMemory(int accountId) {
  if (Account* account = store->Find(accountId); account && account->dirty) {
    if (!account->queued) {
      LogWarning(
          "[PlayerSaveUtility] accountId={} bellekten bırakılırken kaydedilmemiş değişiklik vardı — "
          "kaybolmaması için diske yazılıyor.",
          accountId);
    }
    store->Serialize(accountId, *account);
  }
  store->Forget(accountId);
}

Later<bool> PlayerSaveUtility::ReadAhead(int accountId) {
  return InBackground([file = FilePath(accountId)] {
    std::ifstream source(file, std::ios::binary);
    return source.ignore(std::numeric_limits<std::streamsize>::max()).eof();
  });
}

bool PlayerSaveUtility::IsWriteLocked(int accountId) {
  store->Use(accountId);
  return store->IsLocked(accountId);
}

// ---- Places

Path PlayerSaveUtility::PlayersDirectory() {
  if constexpr (LocalNetworkQa::Enabled) return LocalNetworkQa::SaveDirectory();
  return Program::Current().dataFolder / "players";
}

Path PlayerSaveUtility::FilePath(int accountId) {
  return PlayersDirectory() / fmt::format("player_{}.dat", accountId);
}

bool PlayerSaveUtility::SaveFileExists(int accountId) {
  const Path file = FilePath(accountId);
  return std::filesystem::exists(file) || std::filesystem::exists(AtomicFileUtility::BackupPathFor(file)) ||
         Program::Current().files.TryGetPending(file);
}
