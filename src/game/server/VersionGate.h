// Program versions, and what a client remembers when a server has refused its own.
#pragma once

#include <array>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

// Two to four numbers. A part that is absent is lower than any that is there: 1.2 < 1.2.0.
struct Version {
  std::array<int64_t, 4> parts = {0, 0, -1, -1};
  auto operator<=>(const Version&) const = default;
};

class VersionGate {
 public:
  // The version of this program, for client and server alike. It rises when players need a new program for a
  // new server, because what travels on the network has changed, and not with every build.
  static constexpr std::string_view OwnVersion = "0.2";

  static std::optional<Version> TryParse(std::string_view text);
  static Version ParseOrZero(std::string_view text) { return TryParse(text).value_or(Version{}); }

  // Client: set by a refusal, cleared by the next handshake. The login screen offers the update.
  static bool UpdateRequired();
  static std::string RequiredVersion();
  static void Clear();
  static void MarkUpdateRequired(std::string_view required);
};
