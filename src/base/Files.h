// Plain files. Whoever keeps something that must survive a crash writes it through AtomicFileUtility instead.
// Failures are std::system_error with the file's path in the message.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Time.h"

using Path = std::filesystem::path;

// Nothing when there is no such file; a file that is there but cannot be read is an error.
std::optional<std::string> ReadFile(const Path& file);

enum class WriteRights { Usual, OwnerOnly };
// Replaces the file's content. Returns once the storage device has it.
void WriteFile(const Path& file, std::string_view content, WriteRights rights = WriteRights::Usual);
// Readers may have the file open meanwhile. What fails leaves the file as it was.
void AppendToFile(const Path& file, std::string_view content);
// False when the file exists already. What fails leaves no file.
[[nodiscard]] bool CreateFileExclusively(const Path& file, std::string_view content,
                                         WriteRights rights = WriteRights::Usual);
// For whoever writes many files and waits for the device once: the content may still be lost with the power …
void WriteFileUnflushed(const Path& file, std::string_view content);
// … until this returns. For a folder it is about what was created, renamed and removed in it.
void FlushToDevice(const Path& fileOrFolder);
// The same for everything on the file system that holds the folder: one wait instead of one for each of many
// files.
void FlushFileSystem(const Path& folder);
// Makes the folder if need be, and lets nobody but this user look into it.
void MakePrivateFolder(const Path& folder);

// The files of one folder whose names end so, by name; none when the folder is missing.
std::vector<Path> ListFiles(const Path& folder, std::string_view ending = {});
std::optional<UtcTime> LastWriteTime(const Path& file);

// Claims a folder for this process until it ends. Nothing when another process holds it.
class FolderLock {
 public:
  static std::optional<FolderLock> Claim(const Path& folder);
  FolderLock(FolderLock&& other) noexcept : file_(std::exchange(other.file_, -1)) {}
  FolderLock& operator=(FolderLock&& other) noexcept {
    std::swap(file_, other.file_);
    return *this;
  }
  ~FolderLock();

 private:
  explicit FolderLock(int file) : file_(file) {}
  int file_;
};

// A fresh folder that goes with this object.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  const Path& path() const { return path_; }

 private:
  Path path_;
};

std::string GzipCompress(std::string_view data);
// Adds the text of a file, of any length, to a compressed one. Returns once the storage device has it.
void GzipAppend(const Path& target, const Path& source);
// Throws std::runtime_error for damaged data and for results larger than `most`.
std::string GzipExpand(std::string_view data, size_t most = size_t{1} << 30);
