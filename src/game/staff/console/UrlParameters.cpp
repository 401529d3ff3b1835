#include "game/staff/console/UrlParameters.h"

#include <optional>

#include "base/Crypto.h"
#include "base/Numbers.h"
#include "base/Text.h"

namespace {

constexpr size_t kLongestName = 64, kLongestValue = 4096;

std::optional<std::string> Decode(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '%') {
      decoded += text[i] == '+' ? ' ' : text[i];
      continue;
    }
    const auto byte = FromHex(text.substr(i + 1, 2));
    if (!byte || byte->size() != 1) return std::nullopt;
    decoded += *byte;
    i += 2;
  }
  return IsValidUtf8(decoded) ? std::optional(decoded) : std::nullopt;
}

}  // namespace

UrlParameters::UrlParameters(std::string_view encoded) {
  for (const std::string_view piece : Split(encoded, '&')) {
    const size_t sign = std::min(piece.find('='), piece.size());
    const auto name = Decode(piece.substr(0, sign));
    const auto value = Decode(piece.substr(std::min(sign + 1, piece.size())));
    if (!name || !value || name->empty()) continue;
    if (Utf16Length(*name) <= kLongestName && Utf16Length(*value) <= kLongestValue)
      values_[ToLower(*name)] = *value;
  }
}

std::string UrlParameters::Text(std::string_view name) const {
  const auto found = values_.find(ToLower(name));
  return found == values_.end() ? std::string() : found->second;
}

std::string UrlParameters::Text(std::string_view name, size_t most) const {
  return std::string(Utf16Prefix(Trim(Text(name)), most));
}

int32_t UrlParameters::Int(std::string_view name, int32_t otherwise) const {
  return ParseInt(Text(name)).value_or(otherwise);
}
int64_t UrlParameters::Long(std::string_view name, int64_t otherwise) const {
  return ParseInt64(Text(name)).value_or(otherwise);
}
float UrlParameters::Float(std::string_view name, float otherwise) const {
  return ParseFloat(Text(name)).value_or(otherwise);
}
