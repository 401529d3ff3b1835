#include "base/TextFile.h"

#include "base/Text.h"

std::optional<std::string> ReadText(const Path& file) {
  auto text = ReadFile(file);
  if (text && text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
  return text;
}

std::string_view WithoutComment(std::string_view line) {
  size_t sign = line.find('#');
  while (sign != line.npos && sign > 0 && line[sign - 1] != ' ' && line[sign - 1] != '\t')
    sign = line.find('#', sign + 1);
  return Trim(line.substr(0, sign));
}
