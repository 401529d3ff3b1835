#include "engine/Preferences.h"

#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"

namespace {

// A player's sessions are among the values. The writer tries again each second, but says it once.
void Protect(const Path& folder, bool& isTold) {
  try {
    MakePrivateFolder(folder);
  } catch (const std::filesystem::filesystem_error& error) {
    if (!std::exchange(isTold, true))
      LogWarning("[Preferences] Others on this machine may read what is kept: {}", error.what());
  }
}

}  // namespace

Path Preferences::FileOf(size_t part) const {
  return folder_ / ("preferences-" + FormatNumber(part, "x1") + ".json");
}

Preferences::Part& Preferences::PartOf(std::string_view key) const {
  const size_t number = static_cast<size_t>(StableHash(key)) % parts_.size();
  Part& part = parts_[number];
  if (part.loaded || folder_.empty()) return part;
  const auto take = [&part](const std::string& text) {
    for (auto& [name, value] : FromJson<std::map<std::string, std::string>>(text))
      part.values.emplace(name, std::make_shared<const std::string>(std::move(value)));
  };
  std::ignore = files_.ReadWhole(FileOf(number), take);
  part.loaded = true;  // only now: nothing may replace a file that could not be read
  return part;
}

bool Preferences::Has(std::string_view key) const {
  return PartOf(key).values.contains(key);
}

std::string Preferences::GetText(std::string_view key, std::string_view otherwise) const {
  const auto& values = PartOf(key).values;
  const auto found = values.find(key);
  return found == values.end() ? std::string(otherwise) : *found->second;
}

int Preferences::GetInt(std::string_view key, int otherwise) const {
  return ParseInt(GetText(key)).value_or(otherwise);
}
float Preferences::GetFloat(std::string_view key, float otherwise) const {
  return ParseFloat(GetText(key)).value_or(otherwise);
}
void Preferences::SetInt(std::string_view key, int value) {
  SetText(key, FormatNumber(value));
}
void Preferences::SetFloat(std::string_view key, float value) {
  SetText(key, FormatNumber(value));
}

void Preferences::SetText(std::string_view key, std::string_view value) {
  Part& part = PartOf(key);
  const auto [entry, isNew] = part.values.try_emplace(std::string(key));
  if (!isNew && *entry->second == value) return;
  entry->second = std::make_shared<const std::string>(value);
  part.changed = changed_ = true;
}

void Preferences::Delete(std::string_view key) {
  Part& part = PartOf(key);
  const auto found = part.values.find(key);
  if (found == part.values.end()) return;
  part.values.erase(found);
  part.changed = changed_ = true;
}

void Preferences::Save() {
  if (!changed_ || folder_.empty()) return;
  for (size_t i = 0; i < parts_.size(); ++i) {
    if (!std::exchange(parts_[i].changed, false)) continue;
    files_.WriteAtomicAsync(FileOf(i),
                            [values = parts_[i].values, folder = folder_, isTold = false]() mutable {
                              Protect(folder, isTold);  // by the writer, because it may wait for the disk
                              std::map<std::string, std::string> texts;
                              for (const auto& [name, value] : values)
                                texts.emplace_hint(texts.end(), name, *value);
                              return ToJson(texts);
                            });
  }
  changed_ = false;
}
