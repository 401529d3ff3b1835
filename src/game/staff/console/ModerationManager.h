// Who is banned or muted, until when, why, and by whom. It stands in the captain's own save, where the
// sign-in and the chat look it up: one truth, whoever punished him and wherever he is now.
#pragma once

#include <chrono>
#include <cstdint>
#include <string>

#include "base/Json.h"

class ModerationManager {
 public:
  enum Kind { Mute, Ban };
  struct Punishment {
    int64_t until = 0;  // Unix seconds; −1 for good, 0 for none
    std::string reason, by;
  };

  // What has ended is none.
  static Punishment Of(int32_t accountId, Kind kind);
  // A new one takes the place of an earlier one, also of a longer one.
  static void Punish(int32_t accountId, Kind kind, std::chrono::minutes duration, std::string_view reason,
                     std::string_view admin);
  static void Lift(int32_t accountId, Kind kind) { Save(accountId, kind, {}); }

 private:
  static void Save(int32_t accountId, Kind kind, const Punishment& punishment);
};
JSON_RECORD(ModerationManager::Punishment, until, reason, by)
