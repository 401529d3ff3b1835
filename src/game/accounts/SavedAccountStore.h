// The website accounts that a player can enter with one tap on this device, at most six of them. A device
// keeps no password, only the session of each account, masked with a key that no other device has.
//
// "Remember me" keeps one more: the account that signed in last, even when it is not on the list.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SavedAccountStore {
  struct Entry {
    std::string name;     // what the player typed to sign in: user name or e-mail address
    std::string display;  // what the website calls the player; may be empty
    int32_t id = 0;
    std::string blob;  // the masked session; empty when the player has to sign in again
    bool listed = false;
    int64_t savedAt = 0;  // UTC ticks

    const std::string& Label() const;
    bool HasSession() const { return !blob.empty(); }
  };
  // Shared, because a screen may still show an account that was just forgotten.
  using Account = std::shared_ptr<Entry>;

  static constexpr size_t MaxAccounts = 6;
  static constexpr std::string_view PrefsKey = "crv_saved_accounts";
  static constexpr std::string_view LastKey = "crv_last_account";
  // Under which the preferences have it for the website that the player has chosen.
  static std::string KeyHere(std::string_view key);

  static const std::vector<Account>& All();
  static std::vector<Account> Listed();  // newest first
  static size_t ListedCount() { return Listed().size(); }
  // By either of its names, in any case.
  static Account Find(std::string_view name);

  // Keeps a new session; null when the name is blank or the session malformed. Never takes an account off the
  // list.
  static Account Upsert(std::string_view name, std::string_view display, int32_t id, std::string_view token,
                        bool listed);
  static std::optional<std::string> GetToken(const Account& account);
  static void InvalidateSession(const Account& account);
  static void Unlist(const Account& account);

  // ---- Remember me
  struct Remembered {
    bool on = false;
    std::string name;
  };
  static Remembered LoadRememberMe();
  // After each sign-in.
  static void SaveRememberMe(bool on, std::string_view identity, std::string_view display, int32_t id,
                             std::string_view token);
  static std::string LastName();
  static void SetLastName(std::string_view name);
  static void ForgetLast();

  static std::string Protect(std::string_view token);
  // Nothing for what no Protect has made. What another device has made turns into no valid session.
  static std::optional<std::string> Unprotect(std::string_view blob);

 private:
  static void DropOldest();
  static void Save();
};
