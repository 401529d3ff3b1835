// How everything that must not be lost reaches the disk. After a crash at any moment a file holds its old or
// its new content, whole: the new text goes to "<file>.tmp", is flushed to the device, the old file becomes
// "<file>.bak", and the new one takes its place. Reads fall back to the ".bak".
//
// WriteAtomicAsync hands the text to one background thread, "SaveWriter". It writes each path once with the
// newest text, many of them for one wait for the device, and tries again every second when a write fails.
// Readers see texts that are not on disk yet.
//
// Files that belong together go into a journal first. The next start finds it when the writer was interrupted
// between them, and hands all of them over again.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <thread>
#include <unordered_map>

#include "base/Files.h"

class AtomicFileUtility {
 public:
  using MakesText = std::function<std::string()>;

  // Without a journal, what is queued together may still be torn apart. A disk that hangs gives no error: one
  // that has needed longer than `patience` is in trouble.
  explicit AtomicFileUtility(Path journal = {}, std::chrono::milliseconds patience = 15s);
  // Writes what is queued. Gives up when the disk has taken nothing for 15 s.
  ~AtomicFileUtility();
  AtomicFileUtility(const AtomicFileUtility&) = delete;

  // At once, on this thread, which waits for the disk: not for the frame of a server. Throws
  // std::system_error.
  void WriteAtomic(const Path& file, std::string_view content);
  void WriteAtomicAsync(const Path& file, std::string content) {
    WriteAtomicAsync(file, [content = std::move(content)] { return content; });
  }
  // For a text that takes time: it is made by the writer, from values that nobody changes any more.
  void WriteAtomicAsync(const Path& file, MakesText makeText);

  // While one lives, nothing new is written. What was queued meanwhile reaches the disk together or not at
  // all.
  class Together {
   public:
    explicit Together(AtomicFileUtility& files);
    ~Together();
    Together(const Together&) = delete;

   private:
    AtomicFileUtility& files_;
  };

  std::optional<std::string> TryGetPending(const Path& file) const;
  // Whether its newest text is still on its way. Makes no text to find out.
  bool IsPending(const Path& file) const;
  // The file itself, its back-up when the file is missing, or nothing.
  std::optional<Path> ResolveReadPath(const Path& file) const;
  std::optional<std::string> ReadAllTextOrBackup(const Path& file) const;
  // The same for who can tell damaged content: what `take` throws at is kept under another name, out of the
  // way of the next write, and the back-up has its turn. False when there is nothing that it takes. A file
  // that the disk does not give is an error, and stays where it is.
  [[nodiscard]] bool ReadWhole(const Path& file, const std::function<void(const std::string&)>& take) const;
  // What can be read in a folder: also files that are not on the disk yet, or only as their back-up.
  std::set<Path> FilesIn(const Path& folder) const;
  static Path BackupPathFor(const Path& file);
  void DeleteWithBackup(const Path& file);

  int PendingWriteCount() const;
  // Why the disk takes nothing, and what to do about it. Empty while all is well.
  std::string Trouble() const;
  // False when something was still unwritten after `timeout`.
  bool FlushPendingWrites(std::chrono::milliseconds timeout);
  // {"queue":…,"queued":…,"written":…,"coalesced":…,"failed":…,"writeMsAvg":…,"writeMsMax":…}
  std::string WriterStatsJson() const;

  // From now on every write happens at once, on the calling thread.
  void BeginShutdown();
  bool IsShuttingDown() const { return shuttingDown_; }

 private:
  void FinishJournal();
  void WriteLoop();
  void WriteNext(std::unique_lock<std::mutex>& lock);
  std::string Hang() const;
  void TellOfHang();
  bool IsQuiet() const { return pendingWrites_.empty() && inFlightWrites_.empty(); }

  mutable std::mutex writeGate_;
  std::condition_variable wake_;     // for the writer: something is queued, or it is time to end
  std::condition_variable settled_;  // for those who wait: a write has ended
  std::unordered_map<std::string, MakesText> pendingWrites_, inFlightWrites_;  // by path
  std::deque<std::string> writeOrder_;
  const Path journal_;
  std::set<std::string> linked_;  // paths in pendingWrites_ that must not be written one without the other
  std::set<std::string> queuedTogether_;
  int togetherDepth_ = 0;
  std::thread writer_;
  bool ending_ = false;
  int failuresInARow_ = 0;
  std::string trouble_;
  std::atomic<bool> shuttingDown_ = false;

  int64_t queued_ = 0, written_ = 0, coalesced_ = 0, failed_ = 0;
  double writeMsTotal_ = 0, writeMsMax_ = 0;
  const std::chrono::milliseconds patience_;
  std::optional<std::chrono::steady_clock::time_point> writingSince_;  // what is in flight
  bool isHangTold_ = false;
};
