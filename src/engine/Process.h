// Other programs of the machine.
#pragma once

#include <sys/types.h>

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/Files.h"

// Turns true, perhaps a moment later, when the desktop could not do it.
using Failure = std::shared_ptr<const std::atomic<bool>>;
// Shows a web address in the player's browser. Only http and https, and never through a shell.
Failure OpenInBrowser(const std::string& address);
// What takes this program's addresses in place of a browser; probes read them.
std::function<void(const std::string& address)>& BrowserInstead();
// In the player's file browser.
void OpenFolder(const Path& folder);

// A program that reads what this one writes. Each word reaches it as it is, and never through a shell. Its
// calls may wait for it, so they belong on a thread of their own.
class FedProgram {
 public:
  // Throws std::runtime_error when it cannot be started.
  explicit FedProgram(std::vector<std::string> words);
  ~FedProgram();  // ends it, if it still runs
  FedProgram(const FedProgram&) = delete;

  // False once it reads no more.
  bool Write(std::span<const uint8_t> bytes) const;
  // Nothing more comes. A Write on another thread then ends as well.
  void CloseInput() const;
  // Its exit code; nothing when it takes longer, or was ended by force.
  std::optional<int> WaitFor(std::chrono::milliseconds patience);

 private:
  pid_t process_ = 0;  // 0 once it has ended
  int input_ = -1;
};
