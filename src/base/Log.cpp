/*
 * Sends each log line first to the registered listeners, on the thread that logs, and then to an
 * asynchronous spdlog logger. Listeners therefore hear even lines that a full queue drops later. A
 * LogListener is registered from its constructor to its destructor, and LogRecorder uses one to
 * keep lines in memory.
 */
#include "base/Log.h"

#include <spdlog/async.h>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <algorithm>
#include <mutex>

#include "base/Text.h"

namespace {

// Held while listeners run, so a listener's destructor waits for calls under way. A listener must
// not log or create or destroy another one: the mutex is not recursive.
std::mutex listenersGate;
std::vector<const LogListener::Function*>& Listeners() {
  static std::vector<const LogListener::Function*> listeners;
  return listeners;
}

// A full queue drops its oldest lines, so that a stuck terminal never holds up a frame.
spdlog::logger& Logger() {
  static const std::shared_ptr<spdlog::logger> logger = [] {
    auto made = spdlog::create_async_nb<spdlog::sinks::stderr_color_sink_mt>("corvane");
    made->set_pattern("%Y-%m-%d %H:%M:%S.%e %^%L%$ %v");
    return made;
  }();
  return *logger;
}

}  // namespace

void WriteLog(LogLevel level, std::string_view line) {
  const std::string clean = OneLine(line);
  {
    const std::lock_guard lock(listenersGate);
    for (const auto* listener : Listeners()) (*listener)(level, clean);
  }
  // In the order of LogLevel, whose number is the index.
  constexpr spdlog::level::level_enum kLevels[] = {spdlog::level::info, spdlog::level::warn,
                                                   spdlog::level::err};
  Logger().log(kLevels[static_cast<int>(level)], clean);
}

LogListener::LogListener(Function hear) : hear_(std::move(hear)) {
  const std::lock_guard lock(listenersGate);
  Listeners().push_back(&hear_);
}

LogListener::~LogListener() {
  const std::lock_guard lock(listenersGate);
  // Found by address, which is why a listener cannot be copied.
  std::erase(Listeners(), &hear_);
}

struct LogRecorder::Lines {
  mutable std::mutex gate;
  std::vector<std::string> all;
};

// The lambda shares ownership of the lines and copies lines_, which must therefore be declared
// before listener_.
LogRecorder::LogRecorder()
    : lines_(std::make_shared<Lines>()), listener_([lines = lines_](LogLevel, std::string_view line) {
        const std::lock_guard lock(lines->gate);
        lines->all.emplace_back(line);
      }) {}

int LogRecorder::Count(std::string_view part) const {
  const std::lock_guard lock(lines_->gate);
  return static_cast<int>(
      std::count_if(lines_->all.begin(), lines_->all.end(),
                    [part](const std::string& line) { return line.find(part) != std::string::npos; }));
}
