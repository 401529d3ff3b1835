#include "engine/Process.h"

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstring>
#include <stdexcept>
#include <thread>

#include "base/Log.h"
#include "engine/ProgramLocal.h"

extern char** environ;

namespace {

// The opener may take its time; nobody waits for it but this thread.
Failure OpenOnDesktop(const std::string& address) {
  const auto hasFailed = std::make_shared<std::atomic<bool>>(false);
  std::thread([address, hasFailed] {
    std::string program = "xdg-open", argument = address;
    char* words[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    int end = 0;
    if (posix_spawnp(&child, "xdg-open", nullptr, nullptr, words, environ) == 0 &&
        waitpid(child, &end, 0) == child && end == 0)
      return;
    *hasFailed = true;
    LogWarning("[Process] There is no desktop here that could do it. Open {} yourself.", address);
  }).detach();
  return hasFailed;
}

}  // namespace

Failure OpenInBrowser(const std::string& address) {
  if (!address.starts_with("https://") && !address.starts_with("http://")) {
    LogWarning("[Process] {} is no web address.", address);
    return std::make_shared<std::atomic<bool>>(true);
  }
  const auto& instead = BrowserInstead();
  if (!instead) return OpenOnDesktop(address);
  instead(address);
  return std::make_shared<std::atomic<bool>>(false);
}

std::function<void(const std::string& address)>& BrowserInstead() {
  static const ProgramLocal<std::function<void(const std::string&)>> instead;
  return *instead;
}

void OpenFolder(const Path& folder) {
  OpenOnDesktop(folder.string());
}

// A socket in place of a pipe: writing to one whose reader has gone is an error, not a signal.
FedProgram::FedProgram(std::vector<std::string> words) {
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
    throw std::runtime_error("no connection to " + words[0] + " can be made");
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_adddup2(&files, ends[1], STDIN_FILENO);
  const int error = posix_spawnp(&process_, arguments[0], &files, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  close(ends[1]);
  input_ = ends[0];
  if (error == 0) return;
  close(input_);
  throw std::runtime_error(words[0] + " cannot be started: " + std::strerror(error));
}

FedProgram::~FedProgram() {
  close(input_);
  if (process_ == 0) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
}

bool FedProgram::Write(std::span<const uint8_t> bytes) const {
  while (!bytes.empty()) {
    const ssize_t taken = send(input_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (taken < 0 && errno == EINTR) continue;
    if (taken < 1) return false;
    bytes = bytes.subspan(static_cast<size_t>(taken));
  }
  return true;
}

void FedProgram::CloseInput() const {
  shutdown(input_, SHUT_WR);
}

std::optional<int> FedProgram::WaitFor(std::chrono::milliseconds patience) {
  const auto deadline = std::chrono::steady_clock::now() + patience;
  int state = 0;
  pid_t ended = 0;
  while ((ended = waitpid(process_, &state, WNOHANG)) == 0) {
    if (std::chrono::steady_clock::now() > deadline) return std::nullopt;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  process_ = 0;
  return ended > 0 && WIFEXITED(state) ? std::optional(WEXITSTATUS(state)) : std::nullopt;
}
