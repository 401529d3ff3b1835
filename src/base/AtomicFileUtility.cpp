#include "base/AtomicFileUtility.h"

#include <pthread.h>

#include <algorithm>
#include <exception>
#include <map>
#include <set>
#include <vector>

#include "base/Crypto.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"

namespace {

constexpr auto kRetryPause = 1s;
constexpr auto kDeleteWait = 3s;
constexpr auto kShutdownWait = 15s;
constexpr int kMostRetriesAtEnd = 15;
constexpr int kRetriesBetweenComplaints = 60;
constexpr size_t kMostAtOnce = 1000;
// Up to so many files are flushed one by one: then nobody waits for what other programs have written.
constexpr size_t kFew = 8;

Path WithEnding(const Path& file, const char* ending) {
  Path result = file;
  result += ending;
  return result;
}

Path FolderOf(const Path& file) {
  return file.has_parent_path() ? file.parent_path() : ".";
}

struct Write {
  Path file;
  const AtomicFileUtility::MakesText& makeText;
  std::string content;
  std::exception_ptr error;
};

// Each step is done for all files before the next one begins, so that the device can be asked to flush many
// at once. A file that fails is left out of the steps that follow.
template <class Step>
void ForEach(std::vector<Write>& writes, Step step) {
  for (Write& write : writes) {
    try {
      if (!write.error) step(write);
    } catch (...) {
      write.error = std::current_exception();
    }
  }
}

void MakeTexts(std::vector<Write>& writes) {
  ForEach(writes, [](Write& write) { write.content = write.makeText(); });
}

// False when the device has refused something. It does not say what.
bool FlushTogether(const std::vector<Write>& writes) {
  std::set<Path> folders;
  for (const Write& write : writes) {
    if (!write.error) folders.insert(FolderOf(write.file));
  }
  try {
    for (const Path& folder : folders) FlushFileSystem(folder);
    return true;
  } catch (const std::system_error&) {
    return false;
  }
}

// Once for each. One that the device refuses may have lost the new name of any file in it.
void FlushFolders(std::vector<Write>& writes) {
  std::map<Path, std::exception_ptr> refusals;
  ForEach(writes, [&refusals](const Write& write) {
    const auto [folder, isNew] = refusals.try_emplace(FolderOf(write.file));
    try {
      if (isNew) FlushToDevice(folder->first);
    } catch (...) {
      folder->second = std::current_exception();
    }
    if (folder->second) std::rethrow_exception(folder->second);
  });
}

void Replace(std::vector<Write>& writes) {
  const auto forEach = [&writes](auto step) { ForEach(writes, step); };
  const auto writeFlushed = [](const Write& write) {
    WriteFile(WithEnding(write.file, ".tmp"), write.content);
  };
  forEach([](const Write& write) { std::filesystem::create_directories(FolderOf(write.file)); });
  if (writes.size() <= kFew) {
    forEach(writeFlushed);
  } else {
    forEach([](const Write& write) { WriteFileUnflushed(WithEnding(write.file, ".tmp"), write.content); });
    // What it has refused once it never tries again: all are written anew, and each is flushed by itself.
    if (!FlushTogether(writes)) forEach(writeFlushed);
  }
  forEach([](const Write& write) {
    if (std::filesystem::exists(write.file)) {
      std::filesystem::rename(write.file, AtomicFileUtility::BackupPathFor(write.file));
    }
    std::filesystem::rename(WithEnding(write.file, ".tmp"), write.file);
  });
  FlushFolders(writes);
}

// Whoever runs the server may still rescue what is in it. Says where it is now.
std::string PutAside(const Path& unusable) {
  Path aside = WithEnding(unusable, ".corrupt");
  for (int more = 2; std::filesystem::exists(aside); ++more)
    aside = WithEnding(unusable, Format(".corrupt-{0}", more).c_str());
  std::filesystem::rename(unusable, aside);
  return aside.string();
}

// ---- The journal: a line "length <tab> what the file held before <tab> path" before each text. Paths below
// its folder move with it

constexpr std::string_view kNoFile = "-";

// Of what readers find under this name, as a checksum. Nothing when the disk does not give it: that keeps no
// file from being replaced.
std::optional<std::string> HeldBy(const Path& file) {
  try {
    auto text = ReadFile(file);
    if (!text) text = ReadFile(AtomicFileUtility::BackupPathFor(file));
    return text ? ToHex(Sha256(*text)) : std::string(kNoFile);
  } catch (const std::system_error&) {
    return std::nullopt;
  }
}

struct JournalEntry {
  Path file;
  std::string content;
  std::optional<std::string> before;  // nothing for what could not be read, and in journals of older versions
};

std::string JournalText(const std::vector<Write>& writes, const Path& folder) {
  std::string text;
  for (const Write& write : writes) {
    text += std::to_string(write.content.size()) + '\t';
    if (const auto before = HeldBy(write.file)) text += *before + '\t';
    text += write.file.lexically_proximate(folder).string() + '\n';
    text += write.content;
  }
  return text;
}

std::vector<JournalEntry> ReadJournal(std::string_view text, const Path& folder) {
  std::vector<JournalEntry> entries;
  while (!text.empty()) {
    const size_t end = text.find('\n');
    const std::vector<std::string_view> head = Split(text.substr(0, end), '\t');
    const auto length = ParseInt64(head.front());
    if (end == text.npos || head.size() < 2 || !length || *length < 0 ||
        text.size() - end - 1 < static_cast<size_t>(*length))
      throw std::runtime_error("it is damaged");
    JournalEntry& entry = entries.emplace_back();
    entry.file = folder / head.back();
    entry.content = text.substr(end + 1, static_cast<size_t>(*length));
    if (head.size() > 2) entry.before = head[1];
    text.remove_prefix(end + 1 + static_cast<size_t>(*length));
  }
  return entries;
}

// Never, for one that the disk does not let us look at: it is written as soon as that is possible.
UtcTime WrittenAt(const Path& file) {
  try {
    return LastWriteTime(file).value_or(UtcTime());
  } catch (const std::system_error&) {
    return {};
  }
}

// Whether the file is as the interrupted writer has left it. Anything else has come from elsewhere since,
// such as a back-up, and must not get what everybody had at another time.
bool IsAsLeft(const JournalEntry& entry, UtcTime journalWritten) {
  const auto now = HeldBy(entry.file);
  if (!entry.before || !now) return WrittenAt(entry.file) <= journalWritten + 1min;
  return now == entry.before || now == kNoFile || now == ToHex(Sha256(entry.content));
}

// All or, for the next start as well, none. When one fails, all have to be written again: the journal that
// stays must never be older than a file that it names.
void ReplaceTogether(std::vector<Write>& writes, const Path& journal) {
  if (writes.empty() || journal.empty()) return Replace(writes);
  try {
    const Path folder = FolderOf(journal), fresh = WithEnding(journal, ".tmp");
    std::filesystem::create_directories(folder);
    WriteFile(fresh, JournalText(writes, folder));
    std::filesystem::rename(fresh, journal);
    FlushToDevice(folder);
    Replace(writes);
    for (const Write& write : writes) {
      if (write.error) std::rethrow_exception(write.error);
    }
    std::filesystem::remove(journal);
    FlushToDevice(folder);
  } catch (...) {
    for (Write& write : writes) write.error = std::current_exception();
  }
}

// What the operator is to do about it.
std::string_view AdviceFor(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const std::system_error& error) {
    if (error.code() == std::errc::no_space_on_device) return "Diskte yer açın";
    if (error.code() == std::errc::permission_denied || error.code() == std::errc::read_only_file_system) {
      return "Klasörün yazma iznini düzeltin";
    }
  } catch (...) {
  }
  return "Diski ve klasörü denetleyin";
}

std::string MessageOf(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    return error.what();
  }
}

}  // namespace

AtomicFileUtility::AtomicFileUtility(Path journal, std::chrono::milliseconds patience)
    : journal_(std::move(journal)), patience_(patience) {
  if (!journal_.empty()) FinishJournal();
}

void AtomicFileUtility::FinishJournal() {
  const auto text = ReadFile(journal_);
  if (!text) return;
  try {
    const auto entries = ReadJournal(*text, FolderOf(journal_));
    for (const JournalEntry& entry : entries) {
      if (!IsAsLeft(entry, *LastWriteTime(journal_)))
        throw std::runtime_error(entry.file.string() + " has changed since");
    }
    const Together all(*this);
    for (const JournalEntry& entry : entries) {
      WriteAtomicAsync(entry.file, entry.content);
      const std::lock_guard lock(writeGate_);
      linked_.insert(entry.file.string());  // even a single one: the journal goes with it
    }
    LogWarning("[AtomicFileUtility] Yarım kalan {} dosyalık ortak kayıt tamamlanıyor.", entries.size());
  } catch (const std::runtime_error& error) {
    LogError("[AtomicFileUtility] Yarım kalan ortak kayıt tamamlanmadı ({}), {} olarak saklandı.",
             error.what(), PutAside(journal_));
  }
}

AtomicFileUtility::~AtomicFileUtility() {
  {
    const std::lock_guard lock(writeGate_);
    ending_ = true;
  }
  wake_.notify_all();
  if (writer_.joinable()) writer_.join();
  if (const int left = PendingWriteCount())
    LogError("[AtomicFileUtility] Kapanışta {} dosya diske yazılamadı.", left);
}

Path AtomicFileUtility::BackupPathFor(const Path& file) {
  return WithEnding(file, ".bak");
}

void AtomicFileUtility::WriteAtomic(const Path& file, std::string_view content) {
  {
    // An older text of the same file must not follow this one, nor share its ".tmp"; nor may this one leave
    // behind what belongs to it.
    std::unique_lock lock(writeGate_);
    const auto isFree = [&] {
      return !inFlightWrites_.contains(file.string()) && !linked_.contains(file.string());
    };
    if (!settled_.wait_for(lock, kShutdownWait, isFree)) {
      throw std::system_error(std::make_error_code(std::errc::timed_out),
                              "the disk does not take " + file.string());
    }
    pendingWrites_.erase(file.string());
  }
  const MakesText none;
  std::vector<Write> writes{{file, none, std::string(content), nullptr}};
  Replace(writes);
  if (writes.front().error) std::rethrow_exception(writes.front().error);
}

void AtomicFileUtility::WriteAtomicAsync(const Path& file, MakesText makeText) {
  if (file.empty()) return;
  std::unique_lock lock(writeGate_);
  if (shuttingDown_ && togetherDepth_ == 0) {
    lock.unlock();
    try {
      WriteAtomic(file, makeText());
    } catch (const std::exception& error) {
      LogError("[AtomicFileUtility] Kapanış yazma hatası {}: {}", file.string(), error.what());
    }
    return;
  }
  const auto [entry, isNew] = pendingWrites_.insert_or_assign(file.string(), std::move(makeText));
  if (isNew)
    writeOrder_.push_back(entry->first);
  else
    ++coalesced_;
  ++queued_;
  TellOfHang();
  if (togetherDepth_ > 0) queuedTogether_.insert(entry->first);
  if (!writer_.joinable()) writer_ = std::thread([this] { WriteLoop(); });
  lock.unlock();
  wake_.notify_one();
}

AtomicFileUtility::Together::Together(AtomicFileUtility& files) : files_(files) {
  const std::lock_guard lock(files_.writeGate_);
  ++files_.togetherDepth_;
}

AtomicFileUtility::Together::~Together() {
  {
    const std::lock_guard lock(files_.writeGate_);
    if (--files_.togetherDepth_ > 0) return;
    const auto queued = std::exchange(files_.queuedTogether_, {});
    if (queued.size() > 1) files_.linked_.insert(queued.begin(), queued.end());
  }
  files_.wake_.notify_one();
  if (files_.shuttingDown_) files_.FlushPendingWrites(kShutdownWait);
}

void AtomicFileUtility::WriteLoop() {
  pthread_setname_np(pthread_self(), "SaveWriter");
  std::unique_lock lock(writeGate_);
  while (true) {
    wake_.wait(lock, [this] { return ending_ || (!writeOrder_.empty() && togetherDepth_ == 0); });
    if (writeOrder_.empty()) return;
    WriteNext(lock);
    if (failuresInARow_ == 0) continue;
    if (ending_ && failuresInARow_ > kMostRetriesAtEnd) return;
    lock.unlock();
    std::this_thread::sleep_for(kRetryPause);
    lock.lock();
  }
}

void AtomicFileUtility::WriteNext(std::unique_lock<std::mutex>& lock) {
  std::vector<Write> writes, together;
  const auto take = [this](const std::string& path, std::vector<Write>& to) {
    auto pending = pendingWrites_.extract(path);
    if (!pending) return;  // deleted, or written by another call meanwhile
    const auto& [file, makeText] = *inFlightWrites_.insert(std::move(pending)).position;
    to.push_back({file, makeText, {}, nullptr});
  };
  // One journal for all: a file may belong to several others, and its newest text to all of them.
  const std::set<std::string> linked = std::exchange(linked_, {});
  for (const std::string& path : linked) take(path, together);
  while (!writeOrder_.empty() && writes.size() < kMostAtOnce) {
    take(writeOrder_.front(), writes);
    writeOrder_.pop_front();
  }
  if (writes.empty() && together.empty()) return;

  const auto start = std::chrono::steady_clock::now();
  writingSince_ = start;
  lock.unlock();
  MakeTexts(together);
  ReplaceTogether(together, journal_);
  MakeTexts(writes);
  Replace(writes);
  const double took =
      std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  lock.lock();

  writingSince_.reset();
  writeMsTotal_ += took;
  writeMsMax_ = std::max(writeMsMax_, took);
  if (!together.empty() && together.front().error) linked_.insert(linked.begin(), linked.end());
  std::move(together.begin(), together.end(), std::back_inserter(writes));
  const Write* failed = nullptr;
  for (const Write& write : writes) {
    if (!write.error) {
      ++written_;
      continue;
    }
    failed = &write;
    ++failed_;
    // Unless a newer text waits already.
    auto old = inFlightWrites_.extract(write.file.string());
    if (pendingWrites_.insert(std::move(old)).inserted) writeOrder_.push_back(write.file.string());
  }
  trouble_ = failed ? Format("{0}. {1}", MessageOf(failed->error), AdviceFor(failed->error)) : "";
  if (failed && failuresInARow_++ % kRetriesBetweenComplaints == 0) {
    LogError(
        "[AtomicFileUtility] Arka plan yazma hatası (tekrar denenecek) {}: {}; bekleyen {} dosya "
        "kaybolmadı.",
        failed->file.string(), trouble_, pendingWrites_.size());
  }
  if (!failed && (std::exchange(failuresInARow_, 0) > 0 || isHangTold_))
    LogInfo("[AtomicFileUtility] Disk yeniden yazılıyor.");
  isHangTold_ = false;
  auto done = std::exchange(inFlightWrites_, {});
  settled_.notify_all();
  // To free a thousand texts takes long, and a frame may want the lock.
  lock.unlock();
  done.clear();
  lock.lock();
}

std::optional<std::string> AtomicFileUtility::TryGetPending(const Path& file) const {
  const std::lock_guard lock(writeGate_);
  if (const auto pending = pendingWrites_.find(file.string()); pending != pendingWrites_.end())
    return pending->second();
  if (const auto writing = inFlightWrites_.find(file.string()); writing != inFlightWrites_.end())
    return writing->second();
  return std::nullopt;
}

bool AtomicFileUtility::IsPending(const Path& file) const {
  const std::lock_guard lock(writeGate_);
  return pendingWrites_.contains(file.string()) || inFlightWrites_.contains(file.string());
}

std::optional<Path> AtomicFileUtility::ResolveReadPath(const Path& file) const {
  if (std::filesystem::exists(file)) return file;
  const Path backup = BackupPathFor(file);
  if (!std::filesystem::exists(backup)) return std::nullopt;
  LogWarning(
      "[AtomicFileUtility] '{}' bulunamadı, '.bak' yedeğinden kurtarılıyor. (Muhtemel sebep: bir önceki "
      "yazma tam ani bir kapanmaya denk geldi.)",
      file.string());
  return backup;
}

std::optional<std::string> AtomicFileUtility::ReadAllTextOrBackup(const Path& file) const {
  if (auto pending = TryGetPending(file)) return pending;
  const auto source = ResolveReadPath(file);
  return source ? ReadText(*source) : std::nullopt;
}

bool AtomicFileUtility::ReadWhole(const Path& file,
                                  const std::function<void(const std::string&)>& take) const {
  if (const auto pending = TryGetPending(file)) {
    take(*pending);
    return true;
  }
  bool isDamaged = false;
  while (const auto source = ResolveReadPath(file)) {
    const std::string text = ReadText(*source).value_or("");
    try {
      if (text.empty()) throw std::runtime_error("it is empty");
      take(text);
      return true;
    } catch (const std::exception& error) {
      LogError("[AtomicFileUtility] {} okunamadı ({}), {} olarak saklandı.", source->string(), error.what(),
               PutAside(*source));
      isDamaged = true;
    }
  }
  if (isDamaged)
    LogError("[AtomicFileUtility] {} için sağlam yedek yok: yeni baştan başlanıyor.", file.string());
  return false;
}

std::set<Path> AtomicFileUtility::FilesIn(const Path& folder) const {
  std::set<Path> files;
  {
    const std::lock_guard lock(writeGate_);
    for (const auto* writes : {&pendingWrites_, &inFlightWrites_}) {
      for (const auto& [file, makeText] : *writes) {
        if (Path(file).parent_path() == folder) files.insert(file);
      }
    }
  }
  for (Path& file : ListFiles(folder)) {
    if (file.extension() == ".tmp") continue;
    // They come in their order, so the place is usually the last.
    files.insert(files.end(), file.extension() == ".bak" ? file.replace_extension() : file);
  }
  return files;
}

void AtomicFileUtility::DeleteWithBackup(const Path& file) {
  {
    std::unique_lock lock(writeGate_);
    settled_.wait_for(lock, kDeleteWait, [&] { return !inFlightWrites_.contains(file.string()); });
    pendingWrites_.erase(file.string());
  }
  for (const Path& each : {file, BackupPathFor(file), WithEnding(file, ".tmp")})
    std::filesystem::remove(each);
}

int AtomicFileUtility::PendingWriteCount() const {
  const std::lock_guard lock(writeGate_);
  return static_cast<int>(pendingWrites_.size() + inFlightWrites_.size());
}

std::string AtomicFileUtility::Trouble() const {
  const std::lock_guard lock(writeGate_);
  return trouble_.empty() ? Hang() : trouble_;
}

std::string AtomicFileUtility::Hang() const {
  if (!writingSince_) return {};
  const auto waited = std::chrono::steady_clock::now() - *writingSince_;
  if (waited < patience_) return {};
  return Format("Disk {0} sn'dir yanıt vermiyor. Diski ve klasörü denetleyin",
                std::chrono::duration_cast<std::chrono::seconds>(waited).count());
}

// Not by the writer: it waits.
void AtomicFileUtility::TellOfHang() {
  const std::string hang = Hang();
  if (hang.empty() || std::exchange(isHangTold_, true)) return;
  LogError("[AtomicFileUtility] {}; bekleyen {} dosya kaybolmadı.", hang,
           pendingWrites_.size() + inFlightWrites_.size());
}

bool AtomicFileUtility::FlushPendingWrites(std::chrono::milliseconds timeout) {
  std::unique_lock lock(writeGate_);
  if (settled_.wait_for(lock, timeout, [this] { return IsQuiet(); })) return true;
  const size_t left = pendingWrites_.size() + inFlightWrites_.size();
  lock.unlock();
  LogError("[AtomicFileUtility] Kapanışta {} dosya diske yazılamadı (zaman aşımı).", left);
  return false;
}

std::string AtomicFileUtility::WriterStatsJson() const {
  const std::lock_guard lock(writeGate_);
  const double average = written_ == 0 ? 0 : writeMsTotal_ / static_cast<double>(written_);
  return Format(
      R"({{"queue":{0},"queued":{1},"written":{2},"coalesced":{3},"failed":{4},"writeMsAvg":{5:0.0},"writeMsMax":{6:0.0}}})",
      pendingWrites_.size() + inFlightWrites_.size(), queued_, written_, coalesced_, failed_, average,
      writeMsMax_);
}

void AtomicFileUtility::BeginShutdown() {
  shuttingDown_ = true;
  FlushPendingWrites(kShutdownWait);
}
