#include "engine/Settings.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"

namespace {

bool IsOneWord(std::string_view text) {
  return !text.empty() && text.find_first_of(" \t") == text.npos;
}

}  // namespace

void Settings::Load(const Path& file) {
  const std::string text = ReadText(file).value_or("");
  int number = 0;
  for (const std::string_view raw : Split(text, '\n')) {
    ++number;
    const std::string_view line = WithoutComment(raw);
    if (line.empty()) continue;
    const size_t end = std::min(line.find_first_of("= \t"), line.size());
    const std::string_view name = line.substr(0, end), rest = Trim(line.substr(end));
    const bool hasSign = rest.starts_with('=');
    // "port 7777" says it as well.
    if (name.empty() || !(hasSign || IsOneWord(rest))) {
      LogError("[Settings] {}:{} is left out: a setting is written as: name = value", file.string(), number);
      continue;
    }
    values_[std::string(name)] = hasSign ? Trim(rest.substr(1)) : rest;
  }
}

std::optional<std::string> Settings::Find(std::string_view name) const {
  if (auto value = commandLine_.Value("-" + std::string(name))) return value;
  const auto found = values_.find(name);
  return found == values_.end() ? std::nullopt : std::optional(found->second);
}

std::string Settings::Text(std::string_view name, std::string_view otherwise) const {
  return Find(name).value_or(std::string(otherwise));
}

namespace {

template <class T>
T Checked(std::string_view name, const std::optional<std::string>& text, std::optional<T> value,
          T otherwise) {
  if (text && !value)
    LogError("[Settings] {}: \"{}\" is not a value it can have; using {}", name, *text, otherwise);
  return value.value_or(otherwise);
}

}  // namespace

int Settings::Whole(std::string_view name, int otherwise) const {
  const auto text = Find(name);
  return Checked(name, text, text ? ParseInt(*text) : std::nullopt, otherwise);
}

float Settings::Number(std::string_view name, float otherwise) const {
  const auto text = Find(name);
  return Checked(name, text, text ? ParseFloat(*text) : std::nullopt, otherwise);
}

bool Settings::Flag(std::string_view name, bool otherwise) const {
  const auto text = Find(name);
  std::optional<bool> value;
  if (text && (*text == "on" || *text == "true" || *text == "1")) value = true;
  if (text && (*text == "off" || *text == "false" || *text == "0")) value = false;
  return Checked(name, text, value, otherwise);
}
