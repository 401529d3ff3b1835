// The accounts of the local website, in one file that survives a crash at any moment. It holds no password
// and no session, only their hashes.
#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "base/AtomicFileUtility.h"
#include "game/accounts/AccountApi.h"

struct StoredAccount {
  UserDto user;
  std::string passwordHash;
  std::vector<std::string> sessions;  // hashes, the latest last
};
JSON_RECORD(StoredAccount, user, passwordHash, sessions)

// Any thread may call.
class Accounts {
 public:
  // Throws when another website uses the folder, and for a damaged file, so that no account is written over.
  explicit Accounts(Path folder);

  struct Session {
    std::string token;
    UserDto user;
  };
  // Throws AccountError with the reason, in words for the player, Turkish and English.
  Session Register(const RegisterRequest& request);
  // Nothing when name and password do not fit.
  std::optional<Session> Login(const LoginRequest& request);
  std::optional<UserDto> FindSession(std::string_view token) const;
  void SetBanned(std::string_view username, bool banned);

 private:
  StoredAccount* Find(std::string_view identity);
  Session BeginSession(StoredAccount& account);
  void Save();

  mutable std::mutex gate_;
  std::optional<FolderLock> lock_;
  AtomicFileUtility files_;
  const Path file_;
  std::vector<StoredAccount> accounts_;
};

struct AccountError : std::runtime_error {
  AccountError(std::string name, const char* message) : runtime_error(message), code(std::move(name)) {}
  std::string code;  // by which the website's pages know their own words for it
};
