/*
 * Holds accounts in memory from their first use and hands their text to the asynchronous file
 * writer. Use loads an account, Replace changes it and marks it dirty, Queue sets the time of its
 * next write, and Pump, called by the program's `networkOut`, writes what is due and drops what is
 * idle. When a file cannot be read, the account is locked: Use then gives a shared blank record
 * outside `accounts_`, so nothing written to it can replace the file. A Deal collects the accounts
 * changed during its life and writes them together at its end.
 */
#include "common/saving/PlayerSaveMemory.h"

#include <fmt/format.h>

#include "base/Log.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr auto kPumpBudget = 2ms;
constexpr double kLockedRetryInterval = 5;
// An account that nobody has asked for in all that time leaves the memory.
constexpr double kIdleInterval = 300;
constexpr int kMostIdlePerFrame = 4;  // to free one takes some ten microseconds

// What an earlier version of the game kept in the server's preferences.
PlayerSaveFile::Values LoadFromPreferences(int accountId) {
  PlayerSaveFile::Values values;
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
    // A key that is missing stays out, so that whoever loads it gets his own default.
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

// A failure is only logged. It must neither keep a good back-up from being loaded nor hide the
// reason for which Load throws.
template <class Keep>
void KeepCorrupt(int accountId, const Path& file, Keep keep) {
  try {
    keep(file, CorruptPathFor(file));
  } catch (const std::exception& error) {
    LogWarning("[PlayerSaveUtility] accountId={} bozuk kayıt kopyalanamadı: {}", accountId, error.what());
  }
}

}  // namespace

PlayerSaveMemory& PlayerSaveMemory::Current() {
  static const ProgramLocal<PlayerSaveMemory> memory;
  return *memory;
}

PlayerSaveMemory::PlayerSaveMemory() {
  Program::Current().networkOut.SubscribeForever([this] { Pump(); });
}

// ---- From the disk

PlayerSaveMemory::Account* PlayerSaveMemory::Find(int accountId) {
  const auto found = accounts_.find(accountId);
  if (found == accounts_.end()) return nullptr;
  // Every lookup through here, Pump's too, keeps the account in memory past its next look.
  found->second.used = true;
  return &found->second;
}

PlayerSaveMemory::Account& PlayerSaveMemory::Use(int accountId) {
  if (Account* account = Find(accountId)) return *account;
  // Wipes what the last caller left in the shared record. A reference to it is therefore good only
  // until the next Use that finds no account in memory.
  nothing_ = {};
  const double now = Clock::Current().RealTime();
  const auto lock = locked_.find(accountId);
  if (lock != locked_.end() && now < lock->second.triedAt + kLockedRetryInterval) return nothing_;
  try {
    // Load may throw, so it comes before the entry in `accounts_` is made. Otherwise an empty
    // account would remain there and could be written over the file.
    PlayerSaveFile::Values values = Load(accountId);
    locked_.erase(accountId);
    Account& account = accounts_[accountId];
    account.values = std::move(values);
    // Tells this stay in memory from an earlier one of the same account, whose look may still wait
    // in `looks_`.
    account.load = ++loads_;
    looks_.push_back({now + kIdleInterval, accountId, account.load});
    return account;
  } catch (const std::exception& error) {
    Lock& failed = locked_[accountId];
    failed.triedAt = now;
    // The tries go on every few seconds, but the same reason is reported only once. The first one
    // always differs from the empty reason of a new lock.
    if (std::exchange(failed.reason, error.what()) != error.what()) {
      LogError(
          "[PlayerSaveUtility] Dosya okuma hatası accountId={}: {} — bu hesap için kayıt YAZMA KİLİTLENDİ, "
          "diskteki veri korunuyor.",
          accountId, error.what());
      ServerAuditLog::Signal(
          "save.locked", accountId, "",
          fmt::format("Hesabın kayıt dosyası okunamıyor: {}. Onarılana kadar giriş yapamaz; "
                      "diskteki veri korunuyor.",
                      error.what()),
          AuditSeverity::Alert);
    }
    return nothing_;
  }
}

PlayerSaveFile::Values PlayerSaveMemory::Load(int accountId) {
  const AtomicFileUtility& files = Program::Current().files;
  const Path file = PlayerSaveUtility::FilePath(accountId);
  // Text that still waits for the writer is newer than the disk. An account that is released and
  // loaded again at once would otherwise come back in its old state.
  if (const auto pending = files.TryGetPending(file)) return PlayerSaveFile::Parse(*pending).values;
  const auto source = files.ResolveReadPath(file);
  if (!source) return LoadFromPreferences(accountId);
  PlayerSaveFile read = PlayerSaveFile::Read(*source);
  // A sound file without a header is not accepted yet; the back-up may show that it does not
  // belong here.
  if (read.damage.empty() && read.hasHeader) return std::move(read.values);

  if (*source == file) {
    if (const Path other = AtomicFileUtility::BackupPathFor(file); std::filesystem::exists(other)) {
      PlayerSaveFile backup = PlayerSaveFile::Read(other);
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
  // Without a header, but whole, and no back-up spoke against it.
  if (read.damage.empty()) return std::move(read.values);
  // A copy, not a rename: with the file gone, a later try could take the account for a new one and
  // load it empty instead of failing.
  KeepCorrupt(accountId, *source, [](const Path& from, const Path& to) {
    std::filesystem::copy_file(from, to, std::filesystem::copy_options::skip_existing);
  });
  throw std::runtime_error(fmt::format("kayıt doğrulanamadı: {} (geçerli yedek yok)", read.damage));
}

// Drops unsaved changes too, so the caller writes them first. A lock stays, with its reason, but
// its time is set back so far that the next Use tries the file at once.
void PlayerSaveMemory::Forget(int accountId) {
  accounts_.erase(accountId);
  // What was told of it once is not told again.
  if (const auto lock = locked_.find(accountId); lock != locked_.end())
    lock->second.triedAt = -kLockedRetryInterval;
}

// Every look is added at the end with the same interval, so the deque stays in order of time and
// its front is enough to check.
void PlayerSaveMemory::ForgetIdle(double now) {
  for (int i = 0; i < kMostIdlePerFrame && !looks_.empty() && looks_.front().time <= now; ++i) {
    const Look look = looks_.front();
    looks_.pop_front();
    // Not through Find, which would itself count as use and keep each account forever.
    const auto found = accounts_.find(look.accountId);
    if (found == accounts_.end() || found->second.load != look.load) continue;
    // The mark is cleared at each look. An account loaded at second 0 and last used at 100
    // survives the look at 300 and goes at about 600, unless it is dirty.
    if (std::exchange(found->second.used, false) || found->second.dirty)
      looks_.push_back({now + kIdleInterval, look.accountId, look.load});
    else
      accounts_.erase(found);
  }
}

// ---- To the disk

void PlayerSaveMemory::Replace(int accountId, std::string_view category, std::string value) {
  Account& account = Use(accountId);
  const std::string name = PlayerSaveFile::WithoutLineSigns(category);
  // An equal value leaves the account clean and so causes no write.
  if (const std::string* stored = account.values.Find(name); stored && *stored == value) return;
  account.values.Set(name, std::move(value));
  account.dirty = true;
  if (openDeals_ > 0) inDeal_.insert(accountId);
}

// With an interval of 0.5, an account written at 10.0 and queued at 10.1 is due at 10.5, and
// changes until then go along. One that was never written is due at 0, that is, with the next
// Pump.
void PlayerSaveMemory::Queue(int accountId, Account& account) {
  if (std::exchange(account.queued, true)) return;
  queue_.push({account.serializedAt + SerializeInterval, accountId});
}

void PlayerSaveMemory::Pump() {
  const double now = Clock::Current().RealTime();
  ForgetIdle(now);
  const auto start = std::chrono::steady_clock::now();
  while (!queue_.empty() && queue_.top().time <= now) {
    const int accountId = queue_.top().accountId;
    queue_.pop();
    Account* account = Find(accountId);
    // Forgotten, or written directly since it was queued.
    if (!account || !account->queued) continue;
    account->serializedAt = now;
    Serialize(accountId, *account);
    // Checked after the write, so each call with something due gets at least one account done. The
    // rest stays in the queue for the next call.
    if (std::chrono::steady_clock::now() - start > kPumpBudget) return;
  }
}

void PlayerSaveMemory::Serialize(int accountId, Account& account) {
  std::string text = PlayerSaveFile::TextOf(account.values, account.textSize + 256);
  account.textSize = text.size();
  // Clean as soon as the text is made, not when it is on the disk. Until then Load finds it with
  // the writer.
  account.dirty = account.queued = false;
  if (Program::Current().dataFolder.empty()) return;  // it keeps nothing
  Program::Current().files.WriteAtomicAsync(PlayerSaveUtility::FilePath(accountId), std::move(text));
}

void PlayerSaveMemory::SerializeAll() {
  for (auto& [accountId, account] : accounts_) {
    if (account.dirty) Serialize(accountId, account);
  }
}

PlayerSaveMemory::Deal::Deal(PlayerSaveMemory& memory) : memory_(memory), writes_(Program::Current().files) {
  ++memory_.openDeals_;
}

// Only the outermost of nested deals writes. Members are destroyed after this body, so `writes_`
// is still open while the accounts are handed over.
PlayerSaveMemory::Deal::~Deal() {
  if (--memory_.openDeals_ > 0) return;
  for (const int accountId : std::exchange(memory_.inDeal_, {})) {
    // It may have been forgotten or already written during the deal.
    if (Account* account = memory_.Find(accountId); account && account->dirty)
      memory_.Serialize(accountId, *account);
  }
  Program::Current().preferences.Save();
}
