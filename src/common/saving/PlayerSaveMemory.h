// The accounts that PlayerSaveUtility holds in memory, and their way to the disk.
#pragma once

#include <deque>
#include <queue>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/AtomicFileUtility.h"
#include "common/saving/PlayerSaveFile.h"

class PlayerSaveMemory {
  // Each account is written at most that often, in seconds.
  static constexpr double SerializeInterval = 0.5;

 public:
  struct Account {
    PlayerSaveFile::Values values;
    bool dirty = false, queued = false;
    double serializedAt = -SerializeInterval;
    size_t textSize = 0;
    int64_t load = 0;   // which one since the start
    bool used = false;  // since somebody looked last
  };

  static PlayerSaveMemory& Current();
  PlayerSaveMemory();
  // What the game changed until its last moment; the program's end waits for the writer.
  ~PlayerSaveMemory() { SerializeAll(); }

  // In memory from now on; for a locked account, a record that is forgotten.
  Account& Use(int accountId);
  Account* Find(int accountId);
  bool IsLocked(int accountId) const { return locked_.contains(accountId); }
  void Replace(int accountId, std::string_view category, std::string value);
  void Forget(int accountId);

  void Queue(int accountId, Account& account);
  void Serialize(int accountId, Account& account);
  void SerializeAll();
  // For SaveTogether. What it changed is handed over before anything else can be.
  class Deal {
   public:
    explicit Deal(PlayerSaveMemory& memory);
    ~Deal();
    Deal(const Deal&) = delete;

   private:
    PlayerSaveMemory& memory_;
    AtomicFileUtility::Together writes_;
  };

 private:
  struct Lock {
    std::string reason;
    double triedAt = 0;
  };
  struct Due {
    double time;
    int accountId;
    bool operator<(const Due& other) const { return time > other.time; }
  };
  struct Look {
    double time;
    int accountId;
    int64_t load;
  };

  void Pump();
  void ForgetIdle(double now);
  static PlayerSaveFile::Values Load(int accountId);

  std::unordered_map<int, Account> accounts_;
  std::unordered_map<int, Lock> locked_;
  Account nothing_;
  int openDeals_ = 0;
  std::set<int> inDeal_;  // the accounts that the open ones have changed
  // Those that wait longest first. An entry whose account left the queue by another way is passed over.
  std::priority_queue<Due> queue_;
  std::deque<Look> looks_;  // for accounts that nobody uses any more; the next one first
  int64_t loads_ = 0;
};
