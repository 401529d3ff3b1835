// The work of the thread "AuditLogWriter": lines go to the file of their day, finished days are compressed,
// old ones go.
#include <pthread.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "base/Format.h"
#include "base/Log.h"
#include "common/saving/ServerAuditLog.h"

namespace {

constexpr size_t kMostQueued = 2000;
constexpr int64_t kDiskRetryMs = 60'000;
constexpr int64_t kMaintenanceMs = 3'600'000;
constexpr size_t kRetentionDays = 180;
constexpr std::string_view kPrefix = "audit-", kPlain = ".jsonl", kCompressed = ".jsonl.gz";

struct DayFile {
  Path path;
  UtcTime day;
  bool isCompressed;
  int64_t size;
};

Path WithEnding(Path file, const char* ending) {
  return file += ending;
}

// Files of other names in the folder are not ours.
std::vector<DayFile> DayFiles(const Path& folder) {
  std::vector<DayFile> files;
  for (const Path& path : ListFiles(folder)) {
    const std::string name = path.filename().string();
    const bool isCompressed = name.ends_with(kCompressed);
    const std::string_view ending = isCompressed ? kCompressed : kPlain;
    if (!name.starts_with(kPrefix) || !name.ends_with(ending)) continue;
    const auto day =
        ParseTime(std::string_view(name).substr(kPrefix.size(), name.size() - kPrefix.size() - ending.size()),
                  "yyyy-MM-dd");
    std::error_code gone;
    const auto size = std::filesystem::file_size(path, gone);
    if (day && !gone) files.push_back({path, *day, isCompressed, static_cast<int64_t>(size)});
  }
  return files;
}

bool Remove(const Path& file) {
  std::error_code error;
  return std::filesystem::remove(file, error);
}

std::string LastBytes(const Path& file, std::streamoff count) {
  std::ifstream source(file, std::ios::binary);
  std::string bytes(static_cast<size_t>(count), '\0');
  if (!source.seekg(-count, std::ios::end) || !source.read(bytes.data(), count)) return {};
  return bytes;
}

// The last of the disk is left to captains' accounts. A server that ends may fill half of that with lines
// that it would lose, and no more: the next one has captains to save, too.
bool HasRoom(const Path& folder, bool isLast) {
  constexpr uintmax_t kLeftToAccounts = 256 << 20, kPartOfSmallDisk = 8;
  std::error_code unknown;
  const auto disk = std::filesystem::space(folder, unknown);
  const uintmax_t left = std::min(kLeftToAccounts, disk.capacity / kPartOfSmallDisk);
  return unknown || disk.available >= (isLast ? left / 2 : left);
}

// Checksum and length of the text that was compressed last.
std::string GzipTrailer(const Path& file) {
  return LastBytes(file, 8);
}

}  // namespace

void ServerAuditLog::HandOff(const std::lock_guard<std::mutex>&) {
  const int count = std::exchange(pendingCount_, 0);
  handedOffMs_ = nowMs_;
  std::string lines = std::exchange(pending_, {});
  if (lines.empty() || folder_.empty()) return;
  const Path file = folder_ / DayFileName(Today());
  const std::lock_guard lock(queueGate_);
  if (queue_.size() >= kMostQueued) {
    if (lost_ == 0)
      LogError("[ServerAuditLog] Disk uzun süredir yazmıyor: denetim satırları artık kayboluyor.");
    lost_ += count;
    dropped_ += count;
    return;
  }
  TellLost();
  queue_.push_back({file, std::move(lines)});
  if (!writer_.joinable()) writer_ = std::thread([this] { WriteLoop(); });
  wake_.notify_one();
}

void ServerAuditLog::TellLost() {
  if (const int64_t lost = std::exchange(lost_, 0))
    LogError("[ServerAuditLog] {} denetim satırı kayboldu, disk yazmadığı için.", lost);
}

void ServerAuditLog::Flush() {
  {
    const std::lock_guard lock(gate_);
    HandOff(lock);
  }
  Drain(true);
}

void ServerAuditLog::WriteLoop() {
  pthread_setname_np(pthread_self(), "AuditLogWriter");
  int64_t maintainedMs = 0;
  std::unique_lock lock(queueGate_);
  while (!ending_) {
    lock.unlock();
    if (std::abs(nowMs_ - maintainedMs) >= kMaintenanceMs) {
      maintainedMs = nowMs_;
      Maintain();
    }
    Drain();
    lock.lock();
    wake_.wait_for(lock, 1s, [this] { return ending_ || (!queue_.empty() && !diskFailed_); });
  }
}

void ServerAuditLog::Drain(bool isLast) {
  const std::lock_guard files(fileGate_);
  while (true) {
    const Chunk* oldest = nullptr;
    {
      const std::lock_guard lock(queueGate_);
      if (!queue_.empty()) oldest = &queue_.front();
    }
    if (!oldest || (!isLast && diskFailed_ && std::abs(nowMs_ - diskFailedMs_) < kDiskRetryMs)) return;
    // It leaves the queue only once it is written, so the lines keep their order.
    if (!Append(*oldest, isLast)) return;
    const std::lock_guard lock(queueGate_);
    queue_.pop_front();
  }
}

bool ServerAuditLog::Append(const Chunk& chunk, bool isLast) {
  const auto start = std::chrono::steady_clock::now();
  try {
    std::filesystem::create_directories(folder_);
    if (!HasRoom(folder_, isLast))
      throw std::runtime_error("Diskte yer açın, kalanı kaptan hesaplarına ayrıldı");
    // A line that a crash cut off must not swallow the next one.
    const std::string end = LastBytes(chunk.file, 1);
    AppendToFile(chunk.file, end.empty() || end == "\n" ? chunk.lines : "\n" + chunk.lines);
  } catch (const std::exception& error) {
    if (!diskFailed_.exchange(true)) {
      LogWarning("[ServerAuditLog] Diske yazılamıyor, 60 sn sonra yeniden denenecek: {}", error.what());
    }
    diskFailedMs_ = nowMs_;
    return false;
  }
  diskFailed_ = false;
  writtenBytes_ += static_cast<int64_t>(chunk.lines.size());
  lastWriteMs_ = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  return true;
}

// ---- Once an hour

void ServerAuditLog::Maintain() {
  const std::lock_guard turn(maintenanceGate_);
  try {
    for (const Path& left : ListFiles(folder_, ".gz.tmp")) Remove(left);
    if (const int count = PruneOldFiles()) {
      LogInfo("[ServerAuditLog] En yeni {} günden eski {} denetim dosyası silindi.", kRetentionDays, count);
    }
    if (const int count = CompressFinishedDays()) {
      LogInfo("[ServerAuditLog] {} günlük denetim dosyası sıkıştırıldı.", count);
    }
    if (const int count = EnforceDiskBudget()) {
      LogWarning("[ServerAuditLog] Disk bütçesi ({} MB) aşıldı, en eski {} gün silindi.", diskBudget_ >> 20,
                 count);
    }
  } catch (const std::exception& error) {
    LogWarning("[ServerAuditLog] Bakım hatası: {}", error.what());
  }
}

// Days without a file don't count: a clock that is wrong for a while, or a server that rests, costs no
// record.
int ServerAuditLog::PruneOldFiles() {
  const auto files = DayFiles(folder_);
  std::set<UtcTime> days;
  for (const DayFile& file : files) days.insert(file.day);
  while (days.size() > kRetentionDays) days.erase(days.begin());
  return static_cast<int>(std::ranges::count_if(
      files, [&days](const DayFile& file) { return !days.contains(file.day) && Remove(file.path); }));
}

// Lines that reach a day after its compression follow as one more part of its file.
int ServerAuditLog::CompressFinishedDays() {
  int count = 0;
  for (const DayFile& file : DayFiles(folder_)) {
    if (file.isCompressed || file.day >= Today() - std::chrono::days(1)) continue;
    const Path target = WithEnding(file.path, ".gz"), fresh = WithEnding(target, ".tmp");
    try {
      const bool hasOlder = std::filesystem::exists(target);
      if (hasOlder) std::filesystem::copy_file(target, fresh);
      GzipAppend(fresh, file.path);
      // The same part twice in a row: last time the program ended just before it removed the plain file.
      if (hasOlder && GzipTrailer(target) == GzipTrailer(fresh))
        Remove(fresh);
      else
        std::filesystem::rename(fresh, target);
      std::filesystem::remove(file.path);
      ++count;
    } catch (const std::exception& error) {
      Remove(fresh);
      LogWarning("[ServerAuditLog] Sıkıştırılamadı ({}): {}", file.path.filename().string(), error.what());
    }
  }
  return count;
}

int ServerAuditLog::EnforceDiskBudget() {
  auto files = DayFiles(folder_);
  std::ranges::stable_sort(files, {}, &DayFile::day);
  int64_t total = 0;
  for (const DayFile& file : files) total += file.size;
  int count = 0;
  for (const DayFile& file : files) {
    if (total <= diskBudget_ || file.day >= Today() - std::chrono::days(1)) break;
    if (!Remove(file.path)) continue;
    total -= file.size;
    ++count;
  }
  diskUsage_ = total;
  return count;
}

std::string ServerAuditLog::DiskStatusJson() const {
  const auto size = [](std::mutex& gate, const auto& list) {
    const std::lock_guard lock(gate);
    return list.size();
  };
  const auto megabytes = [](int64_t bytes) {
    return FormatNumber(static_cast<double>(bytes) / (1 << 20), "0.0");
  };
  return Format(
      R"({{"ring":{0},"ringCapacity":{1},"queued":{2},"dropped":{3},"diskOk":{4},"writtenMB":{5},"diskMB":{6},)"
      R"("diskCapMB":{7},"lastWriteMs":{8:0.0}}})",
      size(gate_, ring_), kRingCapacity, size(queueGate_, queue_), dropped_.load(),
      diskFailed_ ? "false" : "true", megabytes(writtenBytes_),
      diskUsage_ < 0 ? "null" : megabytes(diskUsage_), diskBudget_ >> 20, lastWriteMs_.load());
}
