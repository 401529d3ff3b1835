#include "engine/LineWriter.h"

#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "base/Log.h"
#include "engine/Program.h"
#include "engine/Workers.h"

struct LineWriter::State {
  std::mutex writing;  // one writer at a time, so that lines keep their order
  std::mutex gate;     // for what follows
  std::map<Path, std::string> waiting;
  bool hasWriter = false;

  void WriteWaiting() {
    const std::lock_guard writer(writing);
    while (true) {
      std::map<Path, std::string> files;
      {
        const std::lock_guard lock(gate);
        files.swap(waiting);
        if (files.empty()) {
          hasWriter = false;
          return;
        }
      }
      for (const auto& [file, lines] : files) Write(file, lines);
    }
  }

  static void Write(const Path& file, std::string_view lines) {
    try {
      std::filesystem::create_directories(file.parent_path());
      AppendToFile(file, lines);
    } catch (const std::exception& error) {
      LogWarning("[LineWriter] Lines of {} are lost: {}", file.string(), error.what());
    }
  }
};

LineWriter::LineWriter() : state_(std::make_shared<State>()) {}

LineWriter::~LineWriter() {
  state_->WriteWaiting();
}

void LineWriter::Add(const Path& file, std::string_view line) {
  {
    const std::lock_guard lock(state_->gate);
    state_->waiting[file].append(line) += '\n';
    if (std::exchange(state_->hasWriter, true)) return;
  }
  Program::Current().workers.Run([state = state_] { state->WriteWaiting(); });
}
