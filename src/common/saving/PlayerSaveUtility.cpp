/*
 * Offers an account's values by category, stored as text in PlayerSaveMemory, and the ways in
 * which they reach the disk. The Save functions change only the record in memory; Flush queues it,
 * SaveTogether writes all that was changed within it, and FlushNow hands over the text at once.
 * The Load functions bring the account into memory if needed and return the caller's default for a
 * missing category or an unreadable number. A locked account reads as empty and its changes are
 * lost, which IsWriteLocked tells beforehand.
 */
#include "common/saving/PlayerSaveUtility.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <limits>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/LocalNetworkQa.h"
#include "common/saving/PlayerSaveMemory.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/InBackground.h"
#include "engine/Program.h"
#include "engine/Routine.h"

namespace {

constexpr int kMostDictionaryEntries = 200;
constexpr int64_t kMostDictionaryCount = 100'000'000;
constexpr size_t kLongestKey = 64;

PlayerSaveMemory& Memory() {
  return PlayerSaveMemory::Current();
}

template <class T>
T LoadNumber(int accountId, std::string_view category, T otherwise,
             std::optional<T> (*parse)(std::string_view)) {
  const std::string* text = Memory().Use(accountId).values.Find(category);
  return text ? parse(*text).value_or(otherwise) : otherwise;
}

}  // namespace

// ---- Values

void PlayerSaveUtility::SaveString(int accountId, std::string_view category, std::string_view value) {
  Memory().Replace(accountId, category, std::string(value));
}

void PlayerSaveUtility::SaveLong(int accountId, std::string_view category, int64_t value) {
  Memory().Replace(accountId, category, std::to_string(value));
}

void PlayerSaveUtility::SaveFloat(int accountId, std::string_view category, float value) {
  Memory().Replace(accountId, category, FormatNumber(value));
}

std::string PlayerSaveUtility::LoadString(int accountId, std::string_view category,
                                          std::string_view otherwise) {
  const std::string* text = Memory().Use(accountId).values.Find(category);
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
  return Memory().Use(accountId).values.Contains(category);
}

// For values that may only grow. With 500 stored, 520 is saved and 480 is refused and reported;
// 500 passes too, but changes nothing.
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
  // The separators of the list must not occur within a name: "a|b;" becomes "ab". Different names
  // can therefore become the same key.
  std::string clean(key);
  std::erase_if(clean, [](char c) { return c == '|' || c == ';' || c == '\t'; });
  return std::string(Utf16Prefix(Trim(clean), kLongestKey));
}

// Entries beyond the limit are dropped without a word, and so are counts of zero or less: a name
// that is absent has none.
void PlayerSaveUtility::IntDictionaryText::Add(std::string_view key, int64_t count) {
  if (entries == kMostDictionaryEntries || count <= 0) return;
  const std::string clean = CleanKey(key);
  // A name made only of separators has nothing left after cleaning.
  if (IsBlank(clean)) return;
  fmt::format_to(std::back_inserter(text), "{}|{};", clean, std::min(count, kMostDictionaryCount));
  ++entries;
}

OrderedMap<std::string, int32_t> PlayerSaveUtility::LoadIntDictionary(int accountId,
                                                                      std::string_view category) {
  OrderedMap<std::string, int32_t> counts;
  // The pieces below are views into this text, so it has to stay alive for the whole loop.
  const std::string text = LoadString(accountId, category);
  int kept = 0;
  for (const std::string_view piece : Split(text, ';')) {
    const auto parts = Split(piece, '|');
    // Also passes over the empty piece after the last semicolon.
    if (parts.size() != 2) continue;
    const std::string key = CleanKey(parts[0]);
    const auto count = ParseInt(parts[1]);
    if (IsBlank(key) || !count || *count <= 0) continue;
    // The same limits as in Add, for text that was not written by it: a count of 250,000,000
    // becomes 100,000,000.
    counts.Set(key, static_cast<int32_t>(std::min<int64_t>(*count, kMostDictionaryCount)));
    if (++kept == kMostDictionaryEntries) break;
  }
  return counts;
}

// ---- To the disk

void PlayerSaveUtility::SaveTogether(const std::function<void()>& change) {
  // Works through its destructor, so when `change` throws, what it had changed until then is still
  // written as the exception passes.
  const PlayerSaveMemory::Deal deal(Memory());
  change();
}

// Asks Find, not Use: an account that is not in memory has nothing to write and need not be loaded
// for it. A locked one is never found there, so for it only the error remains.
void PlayerSaveUtility::Flush(int accountId) {
  auto* account = Memory().Find(accountId);
  if (account && account->dirty) Memory().Queue(accountId, *account);
  if (Memory().IsLocked(accountId)) {
    LogError(
        "[PlayerSaveUtility] accountId={} için kayıt YAZILMADI: dosya daha önce okunamamıştı, bellekteki "
        "durum eksik olabilir. Diskteki kayıt korundu.",
        accountId);
  }
}

// Writes even an account without changes and does not wait for the interval. The writer still
// works asynchronously, so the file may be finished later.
void PlayerSaveUtility::FlushNow(int accountId) {
  if (auto* account = Memory().Find(accountId)) Memory().Serialize(accountId, *account);
}

bool PlayerSaveUtility::FlushAllAndWait(std::chrono::milliseconds timeout) {
  // Has to come first: the wait covers only what the writer has been given, not changes that are
  // still in memory.
  Memory().SerializeAll();
  return Program::Current().files.FlushPendingWrites(timeout);
}

void PlayerSaveUtility::ReleaseFromMemory(int accountId) {
  if (auto* account = Memory().Find(accountId); account && account->dirty) {
    // Queued changes were merely waiting for their turn. Dirty without being queued means that
    // nobody called Flush after the change.
    if (!account->queued) {
      LogWarning(
          "[PlayerSaveUtility] accountId={} bellekten bırakılırken kaydedilmemiş değişiklik vardı — "
          "kaybolmaması için diske yazılıyor.",
          accountId);
    }
    // Before Forget, which throws the record away. If the account is loaded again right after,
    // Load takes this text from the writer.
    Memory().Serialize(accountId, *account);
  }
  Memory().Forget(accountId);
}

// Reads the whole file and discards the bytes, so that the system has it in its cache when the
// account is really loaded. Nothing enters PlayerSaveMemory here. The path is worked out by the
// caller, before the background work begins.
Later<bool> PlayerSaveUtility::ReadAhead(int accountId) {
  return InBackground([file = FilePath(accountId)] {
    std::ifstream source(file, std::ios::binary);
    // The largest count means no limit, so reading stops only at the end of the file. If it could
    // not be opened, the end is never reached and the result is false.
    return source.ignore(std::numeric_limits<std::streamsize>::max()).eof();
  });
}

bool PlayerSaveUtility::IsWriteLocked(int accountId) {
  // A lock is known only after a try to load, so this makes one, or repeats it when the last
  // failure is long enough ago.
  Memory().Use(accountId);
  return Memory().IsLocked(accountId);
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
  // Any of the three is enough: after a damaged file was moved away only the back-up may be left,
  // and a first save may still be with the writer.
  return std::filesystem::exists(file) || std::filesystem::exists(AtomicFileUtility::BackupPathFor(file)) ||
         Program::Current().files.IsPending(file);
}
