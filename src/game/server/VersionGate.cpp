#include "game/server/VersionGate.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/ProgramLocal.h"

namespace {

const ProgramLocal<std::optional<std::string>> requiredVersion;

}  // namespace

std::optional<Version> VersionGate::TryParse(std::string_view text) {
  if (IsBlank(text) || Utf16Length(text) > 32) return std::nullopt;
  const auto parts = Split(Trim(text), '.');
  if (parts.size() > 4) return std::nullopt;
  Version version;
  for (size_t i = 0; i < parts.size(); ++i) {
    const bool isNumber = !parts[i].empty() && std::all_of(parts[i].begin(), parts[i].end(),
                                                           [](char c) { return c >= '0' && c <= '9'; });
    const auto value = isNumber ? ParseInt(parts[i]) : std::nullopt;
    if (!value) return std::nullopt;
    version.parts[i] = *value;
  }
  return version;
}

bool VersionGate::UpdateRequired() {
  return requiredVersion->has_value();
}
std::string VersionGate::RequiredVersion() {
  return requiredVersion->value_or("");
}
void VersionGate::Clear() {
  requiredVersion->reset();
}
void VersionGate::MarkUpdateRequired(std::string_view required) {
  *requiredVersion = required.empty() ? "?" : std::string(required);
}
