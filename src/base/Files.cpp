#include "base/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <system_error>

namespace {

constexpr int kGzipFormat = 15 + 16;

[[noreturn]] void Fail(std::string_view what, const Path& file) {
  throw std::system_error(errno, std::generic_category(), std::string(what) + " " + file.string());
}

class OpenFile {
 public:
  OpenFile(const Path& path, int flags, mode_t mode = 0644)
      : path_(path), file_(open(path.c_str(), flags | O_CLOEXEC, mode)) {}
  ~OpenFile() {
    if (file_ >= 0) close(file_);
  }
  OpenFile(const OpenFile&) = delete;

  bool IsOpen() const { return file_ >= 0; }
  int Handle() const { return file_; }

  void Write(std::string_view content) const {
    while (!content.empty()) {
      const ssize_t written = write(file_, content.data(), content.size());
      if (written < 0 && errno != EINTR) Fail("cannot write", path_);
      if (written > 0) content.remove_prefix(static_cast<size_t>(written));
    }
  }

  void Flush() const {
    if (fsync(file_) != 0) Fail("cannot flush", path_);
  }

 private:
  const Path& path_;
  int file_;
};

mode_t Mode(WriteRights rights) {
  return rights == WriteRights::OwnerOnly ? 0600 : 0644;
}

}  // namespace

std::optional<std::string> ReadFile(const Path& file) {
  const OpenFile source(file, O_RDONLY);
  if (!source.IsOpen()) {
    if (errno == ENOENT || errno == ENOTDIR) return std::nullopt;
    Fail("cannot open", file);
  }
  struct stat info {};
  if (fstat(source.Handle(), &info) != 0) Fail("cannot read", file);
  std::string content;
  content.resize(static_cast<size_t>(info.st_size) + 1);
  size_t length = 0;
  while (true) {
    const ssize_t count = read(source.Handle(), content.data() + length, content.size() - length);
    if (count < 0 && errno != EINTR) Fail("cannot read", file);
    if (count == 0) break;
    if (count > 0) length += static_cast<size_t>(count);
    if (length == content.size()) content.resize(length * 2);
  }
  content.resize(length);
  return content;
}

void WriteFile(const Path& file, std::string_view content, WriteRights rights) {
  const OpenFile target(file, O_WRONLY | O_CREAT | O_TRUNC, Mode(rights));
  if (!target.IsOpen()) Fail("cannot open", file);
  if (rights == WriteRights::OwnerOnly && fchmod(target.Handle(), Mode(rights)) != 0)
    Fail("cannot protect", file);
  target.Write(content);
  target.Flush();
}

void AppendToFile(const Path& file, std::string_view content) {
  const OpenFile target(file, O_WRONLY | O_CREAT | O_APPEND);
  if (!target.IsOpen()) Fail("cannot open", file);
  const off_t before = lseek(target.Handle(), 0, SEEK_END);
  try {
    target.Write(content);
  } catch (...) {
    (void)!ftruncate(target.Handle(), before);
    throw;
  }
}

bool CreateFileExclusively(const Path& file, std::string_view content, WriteRights rights) {
  const OpenFile target(file, O_WRONLY | O_CREAT | O_EXCL, Mode(rights));
  if (!target.IsOpen()) {
    if (errno == EEXIST) return false;
    Fail("cannot create", file);
  }
  try {
    target.Write(content);
    target.Flush();
  } catch (...) {
    unlink(file.c_str());
    throw;
  }
  return true;
}

void WriteFileUnflushed(const Path& file, std::string_view content) {
  const OpenFile target(file, O_WRONLY | O_CREAT | O_TRUNC);
  if (!target.IsOpen()) Fail("cannot open", file);
  target.Write(content);
}

void MakePrivateFolder(const Path& folder) {
  std::filesystem::create_directories(folder);
  std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
}

void FlushToDevice(const Path& fileOrFolder) {
  const OpenFile target(fileOrFolder, O_RDONLY);
  if (!target.IsOpen()) Fail("cannot open", fileOrFolder);
  target.Flush();
}

void FlushFileSystem(const Path& folder) {
  const OpenFile target(folder, O_RDONLY);
  if (!target.IsOpen()) Fail("cannot open", folder);
  if (syncfs(target.Handle()) != 0) Fail("cannot flush", folder);
}

std::vector<Path> ListFiles(const Path& folder, std::string_view ending) {
  std::vector<Path> files;
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
    if (entry.is_regular_file() && entry.path().native().ends_with(ending)) files.push_back(entry.path());
  }
  if (error && error != std::errc::no_such_file_or_directory)
    throw std::system_error(error, "cannot list " + folder.string());
  // As texts: to compare paths takes three times as long, and a server may have a million captains.
  std::ranges::sort(files, {}, [](const Path& file) -> const std::string& { return file.native(); });
  return files;
}

std::optional<UtcTime> LastWriteTime(const Path& file) {
  struct stat info {};
  if (stat(file.c_str(), &info) != 0) {
    if (errno == ENOENT || errno == ENOTDIR) return std::nullopt;
    Fail("cannot look at", file);
  }
  return UtcTime(std::chrono::seconds(info.st_mtim.tv_sec)) +
         std::chrono::duration_cast<UtcTime::duration>(std::chrono::nanoseconds(info.st_mtim.tv_nsec));
}

std::optional<FolderLock> FolderLock::Claim(const Path& folder) {
  std::filesystem::create_directories(folder);
  const Path file = folder / ".lock";
  const int handle = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  if (handle < 0) Fail("cannot open", file);
  if (flock(handle, LOCK_EX | LOCK_NB) == 0) return FolderLock(handle);
  close(handle);
  return std::nullopt;
}

FolderLock::~FolderLock() {
  if (file_ >= 0) close(file_);
}

TemporaryFolder::TemporaryFolder() {
  std::string pattern = (std::filesystem::temp_directory_path() / "corvane-XXXXXX").string();
  if (!mkdtemp(pattern.data())) Fail("cannot create", pattern);
  path_ = pattern;
}

TemporaryFolder::~TemporaryFolder() {
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

std::string GzipCompress(std::string_view data) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipFormat, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
    throw std::runtime_error("cannot compress");
  }
  std::string result(deflateBound(&stream, data.size()), '\0');
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
  stream.avail_in = static_cast<uInt>(data.size());
  stream.next_out = reinterpret_cast<Bytef*>(result.data());
  stream.avail_out = static_cast<uInt>(result.size());
  const int state = deflate(&stream, Z_FINISH);
  result.resize(stream.total_out);
  deflateEnd(&stream);
  if (state != Z_STREAM_END) throw std::runtime_error("cannot compress");
  return result;
}

void GzipAppend(const Path& target, const Path& source) {
  const OpenFile from(source, O_RDONLY), to(target, O_WRONLY | O_CREAT | O_APPEND);
  if (!from.IsOpen()) Fail("cannot open", source);
  if (!to.IsOpen()) Fail("cannot open", target);
  const gzFile stream = gzdopen(dup(to.Handle()), "ab");
  if (!stream) Fail("cannot compress into", target);
  char buffer[65536];
  ssize_t count = 0;
  while ((count = read(from.Handle(), buffer, sizeof buffer)) > 0) {
    if (gzwrite(stream, buffer, static_cast<unsigned>(count)) == 0) break;
  }
  const int readError = errno;
  if (gzclose(stream) != Z_OK || count > 0) Fail("cannot compress into", target);
  errno = readError;
  if (count < 0) Fail("cannot read", source);
  to.Flush();
}

std::string GzipExpand(std::string_view data, size_t most) {
  z_stream stream{};
  if (inflateInit2(&stream, kGzipFormat) != Z_OK) throw std::runtime_error("cannot expand");
  std::string result;
  char buffer[65536];
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
  stream.avail_in = static_cast<uInt>(data.size());
  int state = Z_OK;
  while (state == Z_OK && result.size() <= most) {
    stream.next_out = reinterpret_cast<Bytef*>(buffer);
    stream.avail_out = sizeof buffer;
    state = inflate(&stream, Z_NO_FLUSH);
    result.append(buffer, sizeof buffer - stream.avail_out);
    // Files that grew by appending hold several streams.
    if (state == Z_STREAM_END && stream.avail_in > 0) state = inflateReset(&stream);
  }
  inflateEnd(&stream);
  if (result.size() > most) throw std::runtime_error("the compressed data is too large");
  if (state != Z_STREAM_END) throw std::runtime_error("the compressed data is damaged");
  return result;
}
