#include "game/loadtest/TableFile.h"

#include <mutex>

#include "base/Log.h"
#include "engine/Program.h"
#include "engine/Workers.h"

struct TableFile::State {
  Path file;
  std::mutex writing;  // one writer at a time, so that lines keep their order
  std::mutex gate;     // for what follows
  std::string waiting;
  bool hasWriter = false;

  void WriteWaiting() {
    const std::lock_guard writer(writing);
    while (true) {
      std::string lines;
      {
        const std::lock_guard lock(gate);
        lines.swap(waiting);
        if (lines.empty()) {
          hasWriter = false;
          return;
        }
      }
      try {
        AppendToFile(file, lines);
      } catch (const std::exception& error) {
        LogWarning("[LoadTest] Lines of a table are lost: {}", error.what());
      }
    }
  }
};

TableFile::TableFile(Path file, std::string_view header) : state_(std::make_shared<State>()) {
  state_->file = std::move(file);
  std::filesystem::remove(state_->file);
  Add(header);
}

TableFile::~TableFile() {
  state_->WriteWaiting();
}

const Path& TableFile::path() const {
  return state_->file;
}

void TableFile::Add(std::string_view line) {
  {
    const std::lock_guard lock(state_->gate);
    state_->waiting.append(line) += '\n';
    if (std::exchange(state_->hasWriter, true)) return;
  }
  Program::Current().workers.Run([state = state_] {
    state->WriteWaiting();
    return true;
  });
}
