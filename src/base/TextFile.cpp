#include "base/TextFile.h"

std::optional<std::string> ReadText(const Path& file) {
  auto text = ReadFile(file);
  if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
  return text;
}
