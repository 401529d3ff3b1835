#include "home/Accounts.h"

#include <sodium.h>

#include <algorithm>
#include <ranges>

#include "base/Crypto.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/HttpServer.h"
#include "game/accounts/PlayerNames.h"
#include "game/loadtest/LoadTestMode.h"
#include "home/Origin.h"

namespace {

constexpr size_t kShortestPassword = 8, kLongestPassword = 256;
constexpr size_t kLongestEmail = 254;
// Of one account. When another begins, the one that nobody has used for longest ends.
constexpr size_t kMostSessions = 10;

// The highest account that has a captain on the server beside the website.
int32_t LastCaptain(const Path& players) {
  constexpr std::string_view kBegin = "player_";
  int32_t last = 0;
  if (!std::filesystem::exists(players)) return last;
  // In no order: to sort a million captains takes longer than anybody waits for his account.
  for (const auto& file : std::filesystem::directory_iterator(players)) {
    const std::string name = file.path().filename();
    if (!name.starts_with(kBegin)) continue;
    const int32_t id = ParseInt(name.substr(kBegin.size(), name.find('.') - kBegin.size())).value_or(0);
    if (id < LoadTestMode::BotAccountBase) last = std::max(last, id);
  }
  return last;
}

std::string HashPassword(const std::string& password) {
  if (sodium_init() < 0) throw std::runtime_error("libsodium cannot start");
  char hash[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                        crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0) {
    throw std::runtime_error("there is not enough memory to hash a password");
  }
  return hash;
}

// Telephones put a blank behind each word, and the game shows two as one.
std::string WithSingleBlanks(std::string_view name) {
  std::string kept(Trim(name));
  const auto further = std::ranges::unique(kept, [](char a, char b) { return a == ' ' && b == ' '; });
  kept.erase(further.begin(), further.end());
  return kept;
}

void Check(const RegisterRequest& request) {
  if (NormalizePlayerName(request.username) != request.username) {
    throw AccountError(
        "Kullanıcı adı: 3-16 harf, rakam, boşluk, - veya _. · User name: 3-16 letters, digits, spaces, - or "
        "_.",
        "USERNAME_INVALID");
  }
  const size_t at = request.email.find('@');
  const bool isAddress = at != request.email.npos && at > 0 && at + 1 < request.email.size() &&
                         request.email.size() <= kLongestEmail;
  // Operators look at it in a terminal, which obeys control characters.
  if (!isAddress || request.email.find(' ') != request.email.npos ||
      OneLine(request.email) != request.email) {
    throw AccountError("E-posta adresi geçersiz. · This is no e-mail address.", "EMAIL_INVALID");
  }
  if (Utf16Length(request.password) < kShortestPassword || request.password.size() > kLongestPassword) {
    throw AccountError("Şifre en az 8 karakter olmalı. · A password needs at least 8 characters.",
                       "PASSWORD_SHORT");
  }
}

}  // namespace

Accounts::Accounts(Path folder, std::function<UtcTime()> now)
    : now_(std::move(now)),
      file_(folder / "accounts.json"),
      captains_((folder / "../players").lexically_normal()),  // also behind a slash, as shells write it
      nobodysPasswordHash_(HashPassword("nobody")) {
  MakePrivateFolder(folder);
  lock_ = FolderLock::Claim(folder);
  if (!lock_) throw std::runtime_error("another website keeps its accounts in " + folder.string());
  const auto text = files_.ReadAllTextOrBackup(file_);
  try {
    if (text) accounts_ = FromJson<std::vector<StoredAccount>>(*text);
  } catch (const JsonError& error) {
    throw std::runtime_error(file_.string() + " is damaged; mend it or move it away: " + error.what());
  }
  for (const StoredAccount& account : accounts_) lastId_ = std::max(lastId_, account.user.id);
  savesLogins_ = std::jthread([this](const std::stop_token& ending) { SaveLogins(ending); });
}

void Accounts::SaveLogins(const std::stop_token& ending) {
  // All accounts are written for a single login. So it then rests for many times as long: the disk has other
  // work, and whoever waits with a new account has his turn.
  constexpr int kTimesAsLong = 60;
  constexpr std::chrono::nanoseconds kShortestRest = 1s, kLongestRest = 10min;
  std::unique_lock lock(gate_);
  while (loggedIn_.wait(lock, ending, [this] { return hasNewLogins_; })) {
    hasNewLogins_ = false;
    lock.unlock();
    const auto start = std::chrono::steady_clock::now();
    try {
      Save();
    } catch (const std::exception& error) {
      LogError("[Accounts] {}", error.what());
    }
    const auto took = std::chrono::steady_clock::now() - start;
    const auto rest = std::clamp(kTimesAsLong * took, kShortestRest, kLongestRest);
    lock.lock();
    loggedIn_.wait_for(lock, ending, rest, [&ending] { return ending.stop_requested(); });
  }
}

void Accounts::Save() {
  const std::lock_guard writing(writing_);
  std::unique_lock lock(gate_);
  const auto all = accounts_;  // nobody who signs in waits for their text, which takes long to make
  lock.unlock();
  files_.WriteAtomic(file_, ToJson(all));
}

StoredAccount* Accounts::Find(std::string_view identity) {
  const std::string typed = WithSingleBlanks(identity), small = ToTurkishLower(typed);
  StoredAccount *exact = nullptr, *turkish = nullptr;
  // Each time it looks at all of them, because a quicker answer would tell that there is one. The oldest
  // counts.
  for (StoredAccount& each : accounts_ | std::views::reverse) {
    const std::string& username = each.user.username;
    if (EqualIgnoreCase(username, identity) || EqualIgnoreCase(each.user.email, identity)) exact = &each;
    // In Turkish, İlker writes himself ilker, and Irmak ırmak. Nobody may take that from them as ILKER. Some
    // older names have two blanks in a row.
    const std::string name = ToTurkishLower(WithSingleBlanks(username));
    if (name == small || EqualIgnoreCase(name, typed)) turkish = &each;
  }
  return exact ? exact : turkish;
}

Accounts::Session Accounts::BeginSession(StoredAccount& account) const {
  const int64_t now = ToUnixSeconds(now_());
  std::erase_if(account.logins, [now](const StoredLogin& each) { return each.ends <= now; });
  if (account.logins.size() == kMostSessions) account.logins.erase(account.logins.begin());
  Session session{ToHex(RandomBytes(32)), account.user};
  account.logins.push_back({ToHex(Sha256(session.token)), now + std::chrono::seconds(kSessionLasts).count()});
  return session;
}

void Accounts::RefuseTooMany(const std::string& visitor) {
  const std::lock_guard lock(gate_);
  const UtcTime now = now_();
  if (now < hourBegan_ || now >= hourBegan_ + 1h) {
    newInThisHour_.clear();
    hourBegan_ = now;
  }
  if (IsThisMachine(visitor) || !AreFull(OriginsOf(visitor), newInThisHour_, mostNewInAnHour)) return;
  throw AccountError(
      "Buradan çok fazla hesap açıldı. Bir saat sonra tekrar dene. · Too many accounts were made from here. "
      "Try again in an hour.",
      "TOO_MANY_ACCOUNTS");
}

Accounts::Session Accounts::Register(RegisterRequest request, const std::string& visitor) {
  request.username = WithSingleBlanks(request.username);
  Check(request);
  std::string hash;
  {
    const std::lock_guard checking(passwords_);
    RefuseTooMany(visitor);
    hash = HashPassword(request.password);
  }
  // Each time: after a back-up the server may give a lost account what it had paid for.
  const int32_t lastCaptain = LastCaptain(captains_);
  // A full disk may refuse the account. So nobody finds it before it is there, or he would sign in to one
  // that is gone a moment later.
  const std::lock_guard writing(writing_);
  RefuseTooMany(visitor);  // others of his were on their way to a slow disk
  std::vector<StoredAccount> all;
  {
    const std::lock_guard lock(gate_);
    if (Find(request.username))
      throw AccountError("Bu kullanıcı adı alınmış. · This user name is taken.", "USERNAME_TAKEN");
    if (Find(request.email))
      throw AccountError("Bu e-posta adresiyle bir hesap var. · This e-mail address has an account.",
                         "EMAIL_TAKEN");
    lastId_ = std::max(lastId_, lastCaptain) + 1;
    all = accounts_;
  }
  all.push_back({{lastId_, request.email, request.username, "player", false}, hash, {}});
  const Session session = BeginSession(all.back());
  files_.WriteAtomic(file_, ToJson(all));
  const std::lock_guard lock(gate_);
  accounts_.push_back(all.back());
  for (const std::string& each : OriginsOf(visitor)) ++newInThisHour_[each];
  return session;
}

std::optional<Accounts::Session> Accounts::Login(const LoginRequest& request, const std::string& visitor) {
  const std::lock_guard checking(passwords_);
  // By what was typed: were a captain's name and address counted together, the answer would tell whose it is.
  const std::string typed = WithSingleBlanks(request.identity);
  const std::vector<std::string> origins = OriginsOf(visitor);
  std::vector<std::string> guessers = origins;
  for (std::string& each : guessers) each = Sha256(ToUpper(ToTurkishLower(typed)) + '\n' + each);
  const UtcTime now = now_();
  std::erase_if(failures_, [now](const auto& each) {
    const auto age = now - each.second.since;
    return age >= kWaitAfterFailures || age < 0s;  // the machine's clock may have been put back
  });
  // Before anybody looks for the account: how long that takes tells whether there is one, and which.
  if (AreFull(guessers, failures_, kMostFailures, &Failures::count) ||
      (AreFull(origins, failures_, mostFailuresOfAVisitor, &Failures::count) && !IsThisMachine(visitor))) {
    throw AccountError(
        "Çok fazla yanlış deneme. Beş dakika bekle. · Too many wrong tries. Wait five minutes.",
        "TOO_MANY_TRIES");
  }
  std::string hash = nobodysPasswordHash_;
  int32_t id = 0;
  {
    const std::lock_guard lock(gate_);
    if (const StoredAccount* account = Find(request.identity)) {
      hash = account->passwordHash;
      id = account->user.id;
    }
  }
  // An unknown name takes as long as a known one.
  const bool fits =
      crypto_pwhash_str_verify(hash.c_str(), request.password.data(), request.password.size()) == 0;
  if (!fits || id == 0) {
    guessers.insert(guessers.end(), origins.begin(), origins.end());
    for (const std::string& each : guessers) {
      Failures& failures = failures_.try_emplace(each, Failures{.since = now}).first->second;
      ++failures.count;
    }
    return std::nullopt;
  }
  // The game goes on while the disk is full or hangs, so whoever has an account comes to sea.
  const std::lock_guard lock(gate_);
  hasNewLogins_ = true;
  loggedIn_.notify_one();
  return BeginSession(
      *std::ranges::find(accounts_, id, [](const StoredAccount& each) { return each.user.id; }));
}

std::optional<UserDto> Accounts::FindSession(std::string_view token) {
  const std::string hash = ToHex(Sha256(token));
  const int64_t now = ToUnixSeconds(now_());
  const std::lock_guard lock(gate_);
  for (StoredAccount& account : accounts_) {
    const auto login = std::ranges::find(account.logins, hash, &StoredLogin::sessionHash);
    if (login == account.logins.end() || login->ends <= now) continue;
    std::rotate(login, login + 1, account.logins.end());
    return account.user;
  }
  return std::nullopt;
}

void Accounts::EndSession(std::string_view token) {
  const std::string hash = ToHex(Sha256(token));
  size_t ended = 0;
  {
    const std::lock_guard lock(gate_);
    for (StoredAccount& account : accounts_)
      ended +=
          std::erase_if(account.logins, [&](const StoredLogin& each) { return each.sessionHash == hash; });
  }
  if (ended > 0) Save();
}

void Accounts::SetBanned(std::string_view username, bool banned) {
  {
    const std::lock_guard lock(gate_);
    if (StoredAccount* account = Find(username)) account->user.banned = banned;
  }
  Save();
}
