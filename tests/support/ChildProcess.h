// Another program that a test or a measurement starts, and that ends with it.
#pragma once

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "base/Files.h"

class ChildProcess {
 public:
  // What it says goes to the end of the log.
  ChildProcess(std::vector<std::string> words, const Path& log) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0644);
    posix_spawn_file_actions_adddup2(&files, STDOUT_FILENO, STDERR_FILENO);
    const int error = posix_spawnp(&process_, arguments[0], &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    if (error != 0) throw std::runtime_error("cannot start " + words[0]);
  }
  ~ChildProcess() {
    if (process_ == 0) return;
    Send(SIGKILL);
    waitpid(process_, nullptr, 0);
  }
  ChildProcess(ChildProcess&& other) noexcept : process_(std::exchange(other.process_, 0)) {}
  ChildProcess& operator=(ChildProcess&& other) noexcept {
    std::swap(process_, other.process_);
    return *this;
  }

  pid_t pid() const { return process_; }
  void Send(int signal) const { kill(process_, signal); }
  // Until it has ended.
  void Wait() { waitpid(std::exchange(process_, 0), nullptr, 0); }
  bool HasEnded() const {
    siginfo_t state = {};
    return waitid(P_PID, static_cast<id_t>(process_), &state, WEXITED | WNOHANG | WNOWAIT) == 0 &&
           state.si_pid != 0;
  }

 private:
  pid_t process_ = 0;
};
