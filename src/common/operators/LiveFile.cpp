#include "common/operators/LiveFile.h"

#include "base/TextFile.h"
#include "engine/InBackground.h"

namespace {

constexpr double kInterval = 3;

struct Look {
  std::optional<UtcTime> stamp;
  std::optional<std::string> text;  // only of a file that has changed
};

Look LookAt(const Path& path, std::optional<UtcTime> known) {
  Look look{LastWriteTime(path), std::nullopt};
  if (look.stamp && look.stamp != known) look.text = ReadText(path);
  return look;
}

}  // namespace

Routine LiveFile::Follow(Component&, LiveFile file) {
  std::optional<UtcTime> known;
  std::string fault;
  bool hasLooked = false;  // in vain does not count: the file may be gone the next time
  for (bool isFirst = true;; isFirst = false) {
    if (!isFirst) co_await RealSeconds{kInterval};
    try {
      Look look;
      if (isFirst) {
        look = LookAt(file.path, known);
      } else {
        const auto looking = InBackground([path = file.path, known] { return LookAt(path, known); });
        look = co_await looking;
      }
      if (look.stamp == known && hasLooked) continue;
      hasLooked = true;
      known = look.stamp;  // what cannot be read now is tried again, what cannot be taken is not
      fault.clear();
      file.take(look.text);
    } catch (const std::exception& error) {
      if (std::exchange(fault, error.what()) != error.what()) file.refuse(fault);
    }
  }
}
