// The accounts of the local website, in one file that survives a crash at any moment. It holds no password
// and no session, only their hashes.
#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "base/AtomicFileUtility.h"
#include "game/accounts/AccountApi.h"
#include "home/FairMutex.h"

struct StoredLogin {
  std::string sessionHash;
  int64_t ends = 0;  // UTC, Unix seconds
};
JSON_RECORD(StoredLogin, sessionHash, ends)

struct StoredAccount {
  UserDto user;
  std::string passwordHash;
  std::vector<StoredLogin> logins;  // the one that was used last stands last
};
JSON_RECORD(StoredAccount, user, passwordHash, logins)

// Any thread may call. Register and Login take their time on purpose.
class Accounts {
 public:
  static constexpr auto kSessionLasts = std::chrono::days(30);
  static constexpr int kMostFailures = 10;
  static constexpr auto kWaitAfterFailures = std::chrono::minutes(5);
  // From one visitor. A whole school may begin at once, but nobody slows the website with accounts by the
  // thousand.
  int mostNewInAnHour = 50;
  // From one visitor, whatever names he types: many captains have the same simple password. Fifty who share
  // his address mistype less.
  int mostFailuresOfAVisitor = 100;

  // Throws when another website uses the folder, and for a damaged file, so that no account is written over.
  explicit Accounts(Path folder, std::function<UtcTime()> now = SystemUtcNow);

  struct Session {
    std::string token;
    UserDto user;
  };
  // Both throw AccountError with the reason, in words for the player, Turkish and English. `visitor` is the
  // address he comes from, so that nobody can lock out a captain who comes from another.
  Session Register(RegisterRequest request, const std::string& visitor);
  // Nothing when name and password do not fit. Who guesses has to wait after some tries.
  std::optional<Session> Login(const LoginRequest& request, const std::string& visitor);
  std::optional<UserDto> FindSession(std::string_view token);
  void EndSession(std::string_view token);
  void SetBanned(std::string_view username, bool banned);

 private:
  // Only time clears them, and no sign-in: "ali" and "alı" count together, and one of them could guess at the
  // other without end. It counts from the first try on, or a school where always somebody mistypes would be
  // kept out.
  struct Failures {
    int count = 0;
    UtcTime since;
  };

  void RefuseTooMany(const std::string& visitor);
  StoredAccount* Find(std::string_view identity);
  Session BeginSession(StoredAccount& account) const;
  void Save();
  void SaveLogins(const std::stop_token& ending);

  const std::function<UtcTime()> now_;
  std::optional<FolderLock> lock_;
  AtomicFileUtility files_;
  const Path file_, captains_;
  const std::string nobodysPasswordHash_;

  FairMutex passwords_;  // one at a time: each check takes 64 MB
  std::map<std::string, Failures> failures_;
  std::mutex writing_;  // taken before gate_, so that nobody who reads accounts waits for the disk
  std::mutex gate_;
  std::map<std::string, int> newInThisHour_;  // from each network
  UtcTime hourBegan_;
  std::vector<StoredAccount> accounts_;
  // No number is given twice, not even when accounts were lost: their captains would fall to newcomers.
  // Account 1 belongs to whoever hosts a game without signing in.
  int32_t lastId_ = 1;
  bool hasNewLogins_ = false;
  std::condition_variable_any loggedIn_;
  std::jthread savesLogins_;  // nobody who signs in waits for the disk. Ends first
};

struct AccountError : std::runtime_error {
  AccountError(const char* message, std::string name) : runtime_error(message), code(std::move(name)) {}
  std::string code;  // by which the website's pages know their own words for it
};
