#include "website/Accounts.h"

#include <sodium.h>

#include <algorithm>

#include "base/Crypto.h"
#include "base/Text.h"
#include "game/accounts/PlayerNames.h"

namespace {

constexpr size_t kShortestPassword = 8, kLongestPassword = 256;
constexpr size_t kMostSessions = 10;  // of one account; the oldest ends when another begins
// Account 1 belongs to whoever hosts a game without signing in.
constexpr int32_t kFirstAccountId = 2;

std::string HashPassword(const std::string& password) {
  char hash[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                        crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0) {
    throw std::runtime_error("there is not enough memory to hash a password");
  }
  return hash;
}

void Check(const RegisterRequest& request) {
  if (NormalizePlayerName(request.username) != request.username) {
    throw AccountError(
        "USERNAME_INVALID",
        "Kullanıcı adı: 3-16 harf, rakam, boşluk, - veya _. · User name: 3-16 letters, digits, spaces, - or "
        "_.");
  }
  const size_t at = request.email.find('@');
  const bool isAddress = at != request.email.npos && at > 0 && at + 1 < request.email.size();
  if (!isAddress || std::ranges::any_of(request.email, [](char each) { return each >= 0 && each <= ' '; })) {
    throw AccountError("EMAIL_INVALID", "E-posta adresi geçersiz. · This is no e-mail address.");
  }
  if (Utf16Length(request.password) < kShortestPassword || request.password.size() > kLongestPassword) {
    throw AccountError("PASSWORD_SHORT",
                       "Şifre en az 8 karakter olmalı. · A password needs at least 8 characters.");
  }
}

}  // namespace

Accounts::Accounts(Path folder) : file_(folder / "accounts.json") {
  if (sodium_init() < 0) throw std::runtime_error("libsodium cannot start");
  MakePrivateFolder(folder);
  lock_ = FolderLock::Claim(folder);
  if (!lock_) throw std::runtime_error("another website keeps its accounts in " + folder.string());
  const auto text = files_.ReadAllTextOrBackup(file_);
  if (!text) return;
  try {
    accounts_ = FromJson<std::vector<StoredAccount>>(*text);
  } catch (const JsonError& error) {
    throw std::runtime_error(file_.string() + " is damaged; mend it or move it away: " + error.what());
  }
}

void Accounts::Save() {
  files_.WriteAtomic(file_, ToJson(accounts_));
}

StoredAccount* Accounts::Find(std::string_view identity) {
  const auto found = std::ranges::find_if(accounts_, [identity](const StoredAccount& each) {
    return EqualIgnoreCase(each.user.username, identity) || EqualIgnoreCase(each.user.email, identity);
  });
  return found == accounts_.end() ? nullptr : &*found;
}

Accounts::Session Accounts::BeginSession(StoredAccount& account) {
  const std::string token = ToHex(RandomBytes(32));
  account.sessions.push_back(ToHex(Sha256(token)));
  if (account.sessions.size() > kMostSessions) account.sessions.erase(account.sessions.begin());
  Save();
  return {token, account.user};
}

Accounts::Session Accounts::Register(const RegisterRequest& request) {
  Check(request);
  const std::string hash = HashPassword(request.password);
  const std::lock_guard lock(gate_);
  if (Find(request.username))
    throw AccountError("USERNAME_TAKEN", "Bu kullanıcı adı alınmış. · This user name is taken.");
  if (Find(request.email))
    throw AccountError("EMAIL_TAKEN",
                       "Bu e-posta adresiyle bir hesap var. · This e-mail address has an account.");
  const int32_t id = accounts_.empty() ? kFirstAccountId : accounts_.back().user.id + 1;
  accounts_.push_back({{id, request.email, request.username, "player", false}, hash, {}});
  return BeginSession(accounts_.back());
}

std::optional<Accounts::Session> Accounts::Login(const LoginRequest& request) {
  std::string hash;
  int32_t id = 0;
  {
    const std::lock_guard lock(gate_);
    const StoredAccount* account = Find(request.identity);
    if (!account) return std::nullopt;
    hash = account->passwordHash;
    id = account->user.id;
  }
  // Takes its time on purpose, so others need not wait for it.
  if (crypto_pwhash_str_verify(hash.c_str(), request.password.data(), request.password.size()) != 0) {
    return std::nullopt;
  }
  const std::lock_guard lock(gate_);
  return BeginSession(
      *std::ranges::find(accounts_, id, [](const StoredAccount& each) { return each.user.id; }));
}

std::optional<UserDto> Accounts::FindSession(std::string_view token) const {
  const std::string hash = ToHex(Sha256(token));
  const std::lock_guard lock(gate_);
  for (const StoredAccount& each : accounts_) {
    if (std::ranges::find(each.sessions, hash) != each.sessions.end()) return each.user;
  }
  return std::nullopt;
}

void Accounts::SetBanned(std::string_view username, bool banned) {
  const std::lock_guard lock(gate_);
  if (StoredAccount* account = Find(username)) account->user.banned = banned;
  Save();
}
