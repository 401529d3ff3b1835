// The program's log: lines that begin with the class in brackets, "[LiveConfig] …". Writing never waits for
// the terminal or the disk. Never log tokens, keys, passwords or the bodies of requests.
#pragma once

#include <fmt/core.h>

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

enum class LogLevel { Info, Warning, Error };

void WriteLog(LogLevel level, std::string_view line);

template <class... Arguments>
void LogInfo(fmt::format_string<Arguments...> line, Arguments&&... arguments) {
  WriteLog(LogLevel::Info, fmt::format(line, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void LogWarning(fmt::format_string<Arguments...> line, Arguments&&... arguments) {
  WriteLog(LogLevel::Warning, fmt::format(line, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void LogError(fmt::format_string<Arguments...> line, Arguments&&... arguments) {
  WriteLog(LogLevel::Error, fmt::format(line, std::forward<Arguments>(arguments)...));
}

// Hears every line, from any thread, for as long as it lives.
class LogListener {
 public:
  using Function = std::function<void(LogLevel, std::string_view)>;
  explicit LogListener(Function hear);
  ~LogListener();
  LogListener(const LogListener&) = delete;

 private:
  Function hear_;
};

// Keeps the lines of a stretch of a test.
class LogRecorder {
 public:
  LogRecorder();
  // How many lines hold this text.
  int Count(std::string_view part) const;
  bool Has(std::string_view part) const { return Count(part) > 0; }

 private:
  struct Lines;
  std::shared_ptr<Lines> lines_;
  LogListener listener_;
};
