// Days that end with the server's death, each in a process of its own.
#pragma once

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "base/AtomicFileUtility.h"

// Whether the process was killed while it played. What it has left is below the folder.
template <class Play>
[[nodiscard]] bool IsKilledWhile(const Path& folder, Play play) {
  const pid_t server = fork();
  if (server == 0) {
    setenv("TMPDIR", folder.c_str(), 1);  // the killed leave theirs behind
    play();
    _exit(0);
  }
  int status = 0;
  waitpid(server, &status, 0);
  return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}

// Kills this process after that many milliseconds, when its writer is at work next.
inline void DieAtWork(const AtomicFileUtility& files, int wait) {
  std::thread([&files, wait] {
    std::this_thread::sleep_for(std::chrono::milliseconds(wait));
    for (int looks = 0; files.PendingWriteCount() == 0 && looks < 5000; ++looks) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::microseconds(wait % 8 * 40));
    raise(SIGKILL);
  }).detach();
}
