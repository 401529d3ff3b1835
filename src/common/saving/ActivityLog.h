// The trail of money and goods: every change of a currency or a stock is told here by the component that owns
// it, and becomes an audit event that says where it came from. The source is what the feature at work says of
// itself, else a known caller, else "code".
//
//   const auto context = ActivityLog::Context("market", package.name);
//   wallet.ServerSpendGold(price);          // recorded as "market: <name>"
//   items.ServerAdd(package.itemId, 1);     // so is this, and together they become a purchase record
//
// A context lasts as long as its scope. Never hold one across a co_await: whatever runs meanwhile would be in
// it. A failure here is logged and never disturbs the purchase.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>

#include "base/Caller.h"
#include "common/saving/ServerAuditLog.h"

class Component;

class ActivityLog {
 public:
  static constexpr std::array<std::string_view, 5> Currencies = {"gold", "pearl", "coin", "mojo", "bp"};

  class [[nodiscard]] Scope {
   public:
    Scope(Scope&& other) noexcept : depth_(std::exchange(other.depth_, -1)) {}
    ~Scope();

   private:
    friend class ActivityLog;
    explicit Scope(int depth) : depth_(depth) {}
    int depth_;  // of the contexts below this one
  };
  // `actor` is who acts for another: "staff:Ali".
  static Scope Context(std::string source, std::string detail = {}, std::string actor = {});
  // While saved stocks are restored, their changes are no news. Events still are.
  static Scope Suppress();
  static void SetDetail(std::string detail);

  // `wallet` and `owner`, any component of the player's ship, tell the account and name. Null without a ship:
  // then `accountId` and `knownName` do.
  static void Money(const Component* wallet, int accountId, std::string_view currency, int64_t delta,
                    int64_t balanceAfter, Caller caller, std::string_view knownName = {});
  // Types are "item", "ammo", "cannon", "sail", "harpoon" and "pirate". A negative `countAfter` is unknown.
  static void Item(const Component* owner, int accountId, std::string_view type, std::string_view itemId,
                   std::string_view displayName, int64_t delta, int64_t countAfter, Caller caller);
  static void Event(const Component* who, std::string_view kind, std::string_view message,
                    AuditSeverity severity = AuditSeverity::Info, std::string_view dataJson = {},
                    int accountId = 0);

  static void SessionStarted(int accountId);
  // Whole seconds since the login; −1 when there was none.
  static int64_t SessionEnded(int accountId);

  // For data members: on one line, at most `most` long.
  static std::string Clip(std::string_view text, size_t most);
};
