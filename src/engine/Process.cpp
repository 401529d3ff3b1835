#include "engine/Process.h"

#include <spawn.h>
#include <sys/wait.h>

#include <thread>

#include "base/Log.h"
#include "engine/ProgramLocal.h"

extern char** environ;

namespace {

// The opener may take its time; nobody waits for it but this thread.
void OpenOnDesktop(const std::string& address) {
  std::thread([address] {
    std::string program = "xdg-open", argument = address;
    char* words[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, "xdg-open", nullptr, nullptr, words, environ) != 0) {
      return LogWarning("[Process] There is no desktop here. Open {} yourself.", address);
    }
    waitpid(child, nullptr, 0);
  }).detach();
}

}  // namespace

void OpenInBrowser(const std::string& address) {
  if (!address.starts_with("https://") && !address.starts_with("http://")) {
    return LogWarning("[Process] {} is no web address.", address);
  }
  if (const auto& instead = BrowserInstead()) return instead(address);
  OpenOnDesktop(address);
}

std::function<void(const std::string& address)>& BrowserInstead() {
  static const ProgramLocal<std::function<void(const std::string&)>> instead;
  return *instead;
}

void OpenFolder(const Path& folder) {
  OpenOnDesktop(folder.string());
}
