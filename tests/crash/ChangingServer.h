// A server whose accounts change all the time, to be killed at any moment. It notes in memory that outlives
// it what it changed and what it knows to be on the disk.
#pragma once

#include <atomic>
#include <cstdint>

#include "base/Files.h"

constexpr int kAccounts = 30;

struct Notes {
  // The version of each account. All values of an account have the same one.
  std::atomic<int64_t> begun[kAccounts];    // handed over at the latest
  std::atomic<int64_t> flushed[kAccounts];  // handed over before the last flush that was completed
  std::atomic<int64_t> flushes;
};
static_assert(std::atomic<int64_t>::is_always_lock_free);

Notes& OpenNotes(const Path& folder);

// The version that the account has on the disk. Throws when its values are not all of one version.
int64_t LoadVersion(int account);

// Never returns.
[[noreturn]] void RunChangingServer(const Path& folder);
