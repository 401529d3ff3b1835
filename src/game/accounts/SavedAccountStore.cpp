#include "game/accounts/SavedAccountStore.h"

#include <unistd.h>

#include <algorithm>
#include <tuple>

#include "base/Crypto.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Settings.h"
#include "game/accounts/CorvaneApiClient.h"

JSON_RECORD(SavedAccountStore::Entry, name, display, id, blob, listed, savedAt)

namespace {

constexpr std::string_view kRememberKey = "RememberMe";
constexpr std::string_view kNameKey = "SavedUsername";
constexpr std::string_view kOldPasswordKey = "SavedPassword";  // older versions kept one
constexpr std::string_view kMark = "o:";

// The list as the device stores it.
struct Wrapper {
  std::vector<SavedAccountStore::Entry> items;
};
JSON_RECORD(Wrapper, items)

using Accounts = std::vector<SavedAccountStore::Account>;

Accounts Read(std::string_view key) {
  const std::string text = Program::Current().preferences.GetText(key);
  if (text.empty()) return {};
  try {
    Accounts accounts;
    for (auto& entry : FromJson<Wrapper>(text).items) {
      if (IsBlank(entry.name)) continue;
      accounts.push_back(std::make_shared<SavedAccountStore::Entry>(std::move(entry)));
    }
    return accounts;
  } catch (const JsonError& error) {
    LogWarning("[SavedAccounts] Okunamadı, sıfırlanıyor: {}", error.what());
    Program::Current().preferences.Delete(key);
    return {};
  }
}

void Write(std::string_view key, const Accounts& accounts) {
  Wrapper wrapper;
  for (const auto& each : accounts) wrapper.items.emplace_back(*each);
  Program::Current().preferences.SetText(key, ToJson(wrapper));
}

struct Cache {
  Accounts accounts = Read(SavedAccountStore::KeyHere(SavedAccountStore::PrefsKey));

  Cache() { TakeFromCommonList(); }

  // Earlier versions kept the accounts of all websites together. Those whose session opens only at another
  // one wait there until the player visits it.
  void TakeFromCommonList() {
    Accounts common = Read(SavedAccountStore::PrefsKey);
    const auto taken = std::ranges::stable_partition(common, [](const SavedAccountStore::Account& each) {
      return each->HasSession() && !SavedAccountStore::GetToken(each);
    });
    if (taken.empty()) return;
    Preferences& preferences = Program::Current().preferences;
    const std::string last = preferences.GetText(SavedAccountStore::LastKey);
    for (const SavedAccountStore::Account& each : taken) {
      if (EqualIgnoreCase(each->name, last))
        preferences.SetText(SavedAccountStore::KeyHere(SavedAccountStore::LastKey), last);
      accounts.push_back(each);
    }
    common.erase(taken.begin(), taken.end());
    Write(SavedAccountStore::KeyHere(SavedAccountStore::PrefsKey), accounts);
    Write(SavedAccountStore::PrefsKey, common);
  }
};
const ProgramLocal<Cache> cache;

std::string DeviceIdentifier() {
  if (const auto id = ReadFile("/etc/machine-id"); id && !IsBlank(*id)) return std::string(Trim(*id));
  char host[256] = {};
  gethostname(host, sizeof host - 1);
  return host;
}

// Masks and unmasks. Each website has a key of its own, so that none is sent the session of another.
std::string Masked(std::string_view data) {
  const std::string salt = Program::Current().settings.Text("deviceSalt", "corvane.saved.sessions.1");
  const std::string key = Sha256(salt + DeviceIdentifier() + WebsiteAddress());
  std::string result(data);
  for (size_t i = 0; i < result.size(); ++i) result[i] = static_cast<char>(result[i] ^ key[i % key.size()]);
  return result;
}

void Remove(const SavedAccountStore::Account& account) {
  std::erase(cache->accounts, account);
}

}  // namespace

const std::string& SavedAccountStore::Entry::Label() const {
  return IsBlank(display) ? name : display;
}

const std::vector<SavedAccountStore::Account>& SavedAccountStore::All() {
  return cache->accounts;
}

std::vector<SavedAccountStore::Account> SavedAccountStore::Listed() {
  std::vector<Account> listed;
  std::ranges::copy_if(All(), std::back_inserter(listed), [](const Account& each) { return each->listed; });
  std::ranges::stable_sort(listed, std::greater(), [](const Account& each) { return each->savedAt; });
  return listed;
}

SavedAccountStore::Account SavedAccountStore::Find(std::string_view name) {
  const std::string_view wanted = Trim(name);
  if (wanted.empty()) return nullptr;
  const auto found = std::ranges::find_if(All(), [wanted](const Account& each) {
    return EqualIgnoreCase(each->name, wanted) || EqualIgnoreCase(each->display, wanted);
  });
  return found == All().end() ? nullptr : *found;
}

SavedAccountStore::Account SavedAccountStore::Upsert(std::string_view name, std::string_view display,
                                                     int32_t id, std::string_view token, bool listed) {
  if (IsBlank(name) || !CorvaneApiClient::IsValidSessionToken(token)) return nullptr;
  // By its id first, so that signing in by name and by e-mail address keeps one entry.
  const auto sameId =
      std::ranges::find_if(All(), [id](const Account& each) { return id >= 1 && each->id == id; });
  Account account = sameId == All().end() ? Find(name) : *sameId;
  if (!account) account = cache->accounts.emplace_back(std::make_shared<Entry>());
  account->name = Trim(name);
  account->display = display;
  account->id = id;
  account->blob = Protect(token);
  account->listed |= listed;
  account->savedAt = ToTicks(Clock::Current().UtcNow());
  DropOldest();
  Save();
  return account;
}

void SavedAccountStore::DropOldest() {
  const std::vector<Account> listed = Listed();
  for (size_t i = MaxAccounts; i < listed.size(); ++i) {
    listed[i]->listed = false;
    if (!EqualIgnoreCase(listed[i]->name, LastName())) Remove(listed[i]);
  }
}

std::optional<std::string> SavedAccountStore::GetToken(const Account& account) {
  auto token = account ? Unprotect(account->blob) : std::nullopt;
  return token && CorvaneApiClient::IsValidSessionToken(*token) ? token : std::nullopt;
}

void SavedAccountStore::InvalidateSession(const Account& account) {
  account->blob.clear();
  Save();
}

void SavedAccountStore::Unlist(const Account& account) {
  account->listed = false;
  if (!EqualIgnoreCase(account->name, LastName())) Remove(account);
  Save();
}

SavedAccountStore::Remembered SavedAccountStore::LoadRememberMe() {
  Preferences& preferences = Program::Current().preferences;
  preferences.Delete(kOldPasswordKey);
  if (preferences.GetInt(KeyHere(kRememberKey), preferences.GetInt(kRememberKey)) != 1) return {};
  const std::string last = LastName();
  return {true, IsBlank(last) ? preferences.GetText(kNameKey) : last};
}

void SavedAccountStore::SaveRememberMe(bool on, std::string_view identity, std::string_view display,
                                       int32_t id, std::string_view token) {
  Preferences& preferences = Program::Current().preferences;
  preferences.Delete(kOldPasswordKey);
  preferences.SetInt(KeyHere(kRememberKey), on);
  if (on) preferences.SetInt(kRememberKey, 1);  // at other websites too, and at another address
  // Whoever was remembered until now leaves no session behind.
  if (!on || !EqualIgnoreCase(LastName(), identity)) ForgetLast();
  if (on) {
    preferences.SetText(kNameKey, identity);
    Upsert(identity, display, id, token, false);
    SetLastName(identity);
  } else {
    preferences.Delete(kNameKey);
    if (const Account known = Find(identity); known && known->listed)
      Upsert(identity, display, id, token, true);
  }
}

std::string SavedAccountStore::KeyHere(std::string_view key) {
  return fmt::format("{} {}", key, WebsiteAddress());
}

std::string SavedAccountStore::LastName() {
  std::ignore = All();  // which takes over what earlier versions kept
  return Program::Current().preferences.GetText(KeyHere(LastKey));
}

void SavedAccountStore::SetLastName(std::string_view name) {
  if (name.empty())
    Program::Current().preferences.Delete(KeyHere(LastKey));
  else
    Program::Current().preferences.SetText(KeyHere(LastKey), name);
}

void SavedAccountStore::ForgetLast() {
  const Account last = Find(LastName());
  SetLastName({});
  if (!last || last->listed) return;
  Remove(last);
  Save();
}

void SavedAccountStore::Save() {
  Write(KeyHere(PrefsKey), All());
}

std::string SavedAccountStore::Protect(std::string_view token) {
  return std::string(kMark) + ToBase64(Masked(token));
}

std::optional<std::string> SavedAccountStore::Unprotect(std::string_view blob) {
  if (blob.size() <= kMark.size() || !blob.starts_with(kMark)) return std::nullopt;
  const auto masked = FromBase64(blob.substr(kMark.size()));
  if (!masked) {
    LogWarning("[SavedAccounts] Oturum çözülemedi: Base64 bozuk");
    return std::nullopt;
  }
  return Masked(*masked);
}
