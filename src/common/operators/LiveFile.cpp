#include "common/operators/LiveFile.h"

#include "base/Log.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "engine/InBackground.h"

namespace {

constexpr double kInterval = 3, kMoment = 0.5;
constexpr UtcTime kNoFile = UtcTime::min();

struct Look {
  UtcTime written;  // or kNoFile
  std::optional<std::string> text;
};

// Nothing when the file is as it was.
std::optional<Look> LookAt(const Path& path, std::optional<UtcTime> known) {
  const UtcTime written = LastWriteTime(path).value_or(kNoFile);
  if (written == known) return std::nullopt;
  return Look{written, ReadText(path)};
}

// ---- The copy

Path CopyOf(const Path& file) {
  return file.string() + ".good";
}

// Only for the server's own user: what operators write may be worth money.
void KeepCopy(const Path& file, const std::optional<std::string>& text) {
  const Path copy = CopyOf(file), fresh = copy.string() + ".tmp";
  std::error_code ignored;
  if (!text) {
    std::filesystem::remove(copy, ignored);
    return;
  }
  try {
    WriteFile(fresh, *text, WriteRights::OwnerOnly);
    std::filesystem::rename(fresh, copy);
  } catch (const std::exception& error) {
    std::filesystem::remove(fresh, ignored);
    LogWarning("[LiveFile] no new copy of {} is kept. Should it be broken at the next start, {}: {}",
               file.string(),
               std::filesystem::exists(copy, ignored) ? "an older copy counts" : "nothing takes its place",
               error.what());
  }
}

// Whether it counts now.
bool TakeCopy(const LiveFile& file) {
  const Path copy = CopyOf(file.path);
  try {
    const auto text = ReadFile(copy);
    if (text) file.take(text);
    return text.has_value();
  } catch (const std::exception& error) {
    LogError("[LiveFile] {} cannot be used either: {}", copy.string(), error.what());
    return false;
  }
}

}  // namespace

Routine LiveFile::Follow(Component&, LiveFile file) {
  std::optional<UtcTime> known;  // of the text that was taken or refused; what cannot be read is tried again
  std::string fault;
  bool isOldKept = false, isMissed = false;
  for (bool isFirst = true;; isFirst = false) {
    const bool wasMissed = std::exchange(isMissed, false);
    if (!isFirst) co_await RealSeconds{wasMissed ? kMoment : kInterval};
    std::optional<Look> look;
    try {
      if (isFirst) {
        look = LookAt(file.path, known);
      } else {
        const auto looking = InBackground([path = file.path, known] { return LookAt(path, known); });
        look = co_await looking;
      }
      // Whoever puts another text in its place may first take the file away, or empty it.
      isMissed = look && IsBlank(look->text.value_or("")) && known && !wasMissed;
      if (!look || isMissed) continue;
      known = look->written;
      file.take(look->text);
    } catch (const std::exception& error) {
      if (!look) known.reset();
      const bool isTold = !look && fault == error.what();
      fault = error.what();
      if (isFirst && file.hasCopy) isOldKept = TakeCopy(file);
      if (!isTold) file.refuse(fault, isOldKept);
      continue;
    }
    isOldKept = true;
    if (!std::exchange(fault, "").empty()) LogInfo("[LiveFile] {}: hata giderildi.", file.path.string());
    if (!file.hasCopy) continue;
    const auto keeping = InBackground([path = file.path, text = look->text] { KeepCopy(path, text); });
    co_await keeping;
  }
}
