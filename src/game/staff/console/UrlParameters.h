// Values that a web page sends in an address or a form, "op=kick&acc=7". Names are the same in any case; the
// last of a name counts, and what is too long or malformed is left out.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

class UrlParameters {
 public:
  UrlParameters() = default;
  explicit UrlParameters(std::string_view encoded);

  // Empty when missing.
  std::string Text(std::string_view name) const;
  // The first `most` characters of the trimmed text.
  std::string Text(std::string_view name, size_t most) const;
  int32_t Int(std::string_view name, int32_t otherwise = 0) const;
  int64_t Long(std::string_view name, int64_t otherwise = 0) const;
  float Float(std::string_view name, float otherwise = 0) const;

 private:
  std::map<std::string, std::string> values_;  // by name in lower case
};
