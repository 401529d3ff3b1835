#include "base/AtomicFileUtility.h"

#include <pthread.h>

#include "base/Format.h"
#include "base/Log.h"

namespace {

constexpr auto kRetryPause = 1s;
constexpr auto kDeleteWait = 3s;
constexpr auto kShutdownWait = 15s;

Path WithEnding(const Path& file, const char* ending) {
  Path result = file;
  result += ending;
  return result;
}

}  // namespace

AtomicFileUtility::~AtomicFileUtility() {
  BeginShutdown();
  {
    const std::lock_guard lock(writeGate_);
    ending_ = true;
  }
  wake_.notify_all();
  if (writer_.joinable()) writer_.join();
}

Path AtomicFileUtility::BackupPathFor(const Path& file) { return WithEnding(file, ".bak"); }

void AtomicFileUtility::Replace(const Path& file, std::string_view content) {
  const Path folder = file.parent_path();
  if (!folder.empty()) std::filesystem::create_directories(folder);
  const Path fresh = WithEnding(file, ".tmp");
  WriteFile(fresh, content);
  if (std::filesystem::exists(file)) std::filesystem::rename(file, BackupPathFor(file));
  std::filesystem::rename(fresh, file);
  FlushFolder(folder.empty() ? "." : folder);
}

void AtomicFileUtility::WriteAtomic(const Path& file, std::string_view content) {
  // An older text of the same file that is still queued must not follow this one, nor share its ".tmp".
  std::unique_lock lock(writeGate_);
  pendingWrites_.erase(file.string());
  settled_.wait(lock, [&] { return !inFlight_ || inFlight_->path != file.string(); });
  lock.unlock();
  Replace(file, content);
}

void AtomicFileUtility::WriteAtomicAsync(const Path& file, std::string content) {
  if (file.empty()) return;
  if (shuttingDown_) {
    FlushPendingWrites(kShutdownWait);
    try {
      WriteAtomic(file, content);
    } catch (const std::exception& error) {
      LogError("[AtomicFileUtility] Kapanış yazma hatası {}: {}", file.string(), error.what());
    }
    return;
  }
  {
    const std::lock_guard lock(writeGate_);
    const auto [entry, isNew] = pendingWrites_.insert_or_assign(file.string(), std::move(content));
    if (isNew) writeOrder_.push_back(entry->first);
    else ++coalesced_;
    ++queued_;
    if (!writer_.joinable()) writer_ = std::thread([this] { WriteLoop(); });
  }
  wake_.notify_one();
}

void AtomicFileUtility::WriteLoop() {
  pthread_setname_np(pthread_self(), "SaveWriter");
  std::unique_lock lock(writeGate_);
  while (true) {
    wake_.wait(lock, [this] { return ending_ || !writeOrder_.empty(); });
    if (writeOrder_.empty()) return;
    const std::string path = std::move(writeOrder_.front());
    writeOrder_.pop_front();
    const auto pending = pendingWrites_.find(path);
    if (pending == pendingWrites_.end()) continue;
    inFlight_ = InFlight{path, std::move(pending->second)};
    pendingWrites_.erase(pending);

    lock.unlock();
    const auto start = std::chrono::steady_clock::now();
    bool good = true;
    try {
      Replace(path, inFlight_->content);
    } catch (const std::exception& error) {
      good = false;
      LogError("[AtomicFileUtility] Arka plan yazma hatası (tekrar denenecek) {}: {}", path, error.what());
    }
    const double took = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    lock.lock();

    if (good) {
      ++written_;
      writeMsTotal_ += took;
      writeMsMax_ = std::max(writeMsMax_, took);
    } else {
      ++failed_;
      if (pendingWrites_.emplace(path, std::move(inFlight_->content)).second) writeOrder_.push_back(path);
    }
    inFlight_.reset();
    settled_.notify_all();
    if (!good && wake_.wait_for(lock, kRetryPause, [this] { return ending_; })) return;
  }
}

std::optional<std::string> AtomicFileUtility::TryGetPending(const Path& file) const {
  const std::lock_guard lock(writeGate_);
  if (const auto pending = pendingWrites_.find(file.string()); pending != pendingWrites_.end()) return pending->second;
  if (inFlight_ && inFlight_->path == file.string()) return inFlight_->content;
  return std::nullopt;
}

std::optional<Path> AtomicFileUtility::ResolveReadPath(const Path& file) const {
  if (std::filesystem::exists(file)) return file;
  const Path backup = BackupPathFor(file);
  if (!std::filesystem::exists(backup)) return std::nullopt;
  LogWarning(
      "[AtomicFileUtility] '{}' bulunamadı, '.bak' yedeğinden kurtarılıyor. (Muhtemel sebep: bir önceki yazma tam "
      "ani bir kapanmaya denk geldi.)",
      file.string());
  return backup;
}

std::optional<std::string> AtomicFileUtility::ReadAllTextOrBackup(const Path& file) const {
  if (auto pending = TryGetPending(file)) return pending;
  const auto source = ResolveReadPath(file);
  return source ? ReadFile(*source) : std::nullopt;
}

void AtomicFileUtility::DeleteWithBackup(const Path& file) {
  {
    std::unique_lock lock(writeGate_);
    pendingWrites_.erase(file.string());
    settled_.wait_for(lock, kDeleteWait, [&] { return !inFlight_ || inFlight_->path != file.string(); });
    pendingWrites_.erase(file.string());  // a failed write queues its text again
  }
  for (const Path& each : {file, BackupPathFor(file), WithEnding(file, ".tmp")}) std::filesystem::remove(each);
}

int AtomicFileUtility::PendingWriteCount() const {
  const std::lock_guard lock(writeGate_);
  return static_cast<int>(pendingWrites_.size()) + (inFlight_ ? 1 : 0);
}

bool AtomicFileUtility::FlushPendingWrites(std::chrono::milliseconds timeout) {
  std::unique_lock lock(writeGate_);
  if (settled_.wait_for(lock, timeout, [this] { return IsQuiet(); })) return true;
  const size_t left = pendingWrites_.size() + (inFlight_ ? 1 : 0);
  lock.unlock();
  LogError("[AtomicFileUtility] Kapanışta {} dosya diske yazılamadı (zaman aşımı).", left);
  return false;
}

std::string AtomicFileUtility::WriterStatsJson() const {
  const std::lock_guard lock(writeGate_);
  const double average = written_ == 0 ? 0 : writeMsTotal_ / static_cast<double>(written_);
  return Format(R"({{"queue":{0},"queued":{1},"written":{2},"coalesced":{3},"failed":{4},"writeMsAvg":{5:0.0},"writeMsMax":{6:0.0}}})",
                pendingWrites_.size() + (inFlight_ ? 1 : 0), queued_, written_, coalesced_, failed_, average, writeMsMax_);
}

void AtomicFileUtility::BeginShutdown() {
  shuttingDown_ = true;
  FlushPendingWrites(kShutdownWait);
}
