// The only way in which server code keeps a player's data: values by account and category, as text, in one
// file for each account. Loaded at first use and held in memory until ReleaseFromMemory, or until nobody has
// asked for it in some minutes.
//
//   PlayerSaveUtility::SaveLong(accountId, "Gold", gold);
//   PlayerSaveUtility::Flush(accountId);       // from here on it will reach the disk
//
// A flush only queues the account. After each frame the pump turns queued accounts into file texts, for at
// most 2 ms and each account at most every 0.5 s, and hands them to the atomic writer. What is changed but
// not flushed is written when the account is released, at FlushAllAndWait and when the program ends.
//
// Good data is never overwritten. A file that fails its checks is copied aside and its back-up is used;
// without a good back-up the account is locked: loads give defaults, saves are refused and logged, and the
// file stays as it is until somebody has repaired it. Ask IsWriteLocked before a player comes in, or is given
// something that was paid for.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/Files.h"
#include "base/OrderedMap.h"
#include "engine/Routine.h"

class PlayerSaveUtility {
 public:
  // Part of the file names of tasks that run once in a season.
  static constexpr std::string_view CurrentSaveSeason = "S1_WIPE_2026_05_06";

  static void SaveString(int accountId, std::string_view category, std::string_view value);
  static void SaveInt(int accountId, std::string_view category, int32_t value) {
    SaveLong(accountId, category, value);
  }
  static void SaveLong(int accountId, std::string_view category, int64_t value);
  static void SaveFloat(int accountId, std::string_view category, float value);

  // The default also stands for a text that is no such value.
  static std::string LoadString(int accountId, std::string_view category, std::string_view otherwise = {});
  static int32_t LoadInt(int accountId, std::string_view category, int32_t otherwise = 0);
  static int64_t LoadLong(int accountId, std::string_view category, int64_t otherwise = 0);
  static float LoadFloat(int accountId, std::string_view category, float otherwise = 0);
  static bool HasKey(int accountId, std::string_view category);

  // For totals that never go down: a lower value is refused, logged and audited.
  static void SaveIntGuarded(int accountId, std::string_view category, int32_t value) {
    SaveLongGuarded(accountId, category, value);
  }
  static void SaveLongGuarded(int accountId, std::string_view category, int64_t value);

  // Counts by name, for any range of {name, count}: the first 200 above 0, each at most 100,000,000.
  template <class Pairs>
  static void SaveIntDictionary(int accountId, std::string_view category, const Pairs& pairs) {
    IntDictionaryText text;
    for (const auto& [key, count] : pairs) text.Add(key, count);
    SaveString(accountId, category, text.text);
  }
  static OrderedMap<std::string, int32_t> LoadIntDictionary(int accountId, std::string_view category);
  // As names are written there: without "|", ";" and tabs, at most 64 long.
  static std::string CleanKey(std::string_view key);

  // What belongs together reaches the disk together, or after a crash none of it has happened:
  //
  //   PlayerSaveUtility::SaveTogether([&] {
  //     loser.ServerTakeGold(stake);
  //     winner.ServerAddGold(stake);
  //   });
  //
  // That holds for everything that the function saves, in accounts, at sea or not, and in the preferences. It
  // is on its way to the disk when this returns, without a Flush. What the function throws goes on to the
  // caller, and what it had saved by then stays.
  static void SaveTogether(const std::function<void()>& change);

  static void Flush(int accountId);
  // Does not wait for the pump; the disk is still the writer's work.
  static void FlushNow(int accountId);
  // Hands every change of every account to the disk. True when all of it arrived in time.
  static bool FlushAllAndWait(std::chrono::milliseconds timeout);
  // When a ship leaves the world. Unsaved changes are written; the next use reads what was written.
  static void ReleaseFromMemory(int accountId);

  // Brings the file nearer on a worker, so that the first use does not hold up its frame. For a player who
  // signs in: co_await it.
  static Later<bool> ReadAhead(int accountId);
  // Tries to load the account. True while its file cannot be read and nothing may replace it.
  static bool IsWriteLocked(int accountId);
  static bool SaveFileExists(int accountId);
  // Its first session has been kept. Before that, an account may already own what was bought ashore.
  static bool HasSailedBefore(int accountId) { return LoadInt(accountId, "HasSave") == 1; }
  static Path FilePath(int accountId);
  static Path PlayersDirectory();

 private:
  struct IntDictionaryText {
    std::string text;
    int entries = 0;
    void Add(std::string_view key, int64_t count);
  };
};
