/*
 * Writes gains and losses of money and goods to the audit log, together with what caused them.
 * Callers open a Context, which puts a frame on a shared stack; while its Scope lives, Money, Item
 * and Event take what they need from the top frame. Without a source there, the calling class
 * decides through a table. In a market context, Money and Item also gather what was paid and
 * received, and the closing Scope hands this to PurchaseLog as one purchase. Login times are kept
 * apart from the stack.
 */
#include "common/saving/ActivityLog.h"

#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <unordered_map>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/saving/PurchaseLog.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr size_t kLongestDetail = 120, kLongestItem = 64;

struct SourceOfCaller {
  std::string_view caller;  // a class, or one member of it
  std::string_view source;
};
// Entries are compared whole, and the member is tried before its class, so their order here does
// not matter. "AuctionManager.CmdPlaceBid" gives "auction_bid", while another member of
// AuctionManager gives "auction_win".
constexpr SourceOfCaller kSources[] = {
    {"AdminConsoleOps", "admin_console"},
    {"AdminSystem", "staff"},
    {"AuctionManager.CmdPlaceBid", "auction_bid"},
    {"AuctionManager", "auction_win"},
    {"ChestOnline", "chest"},
    {"CoinGrantQueueWatcher", "coin_purchase"},
    {"PremiumGrantQueueWatcher", "web_purchase"},
    {"StarterPackGrantQueueWatcher", "web_purchase"},
    {"GlitterPickupOnline", "pickup"},
    {"GuildManagerOnline.ServerCollectTax", "guild_tax"},
    {"GuildManagerOnline", "guild"},
    {"KrakenEvent", "kraken"},
    {"LoadTestMode", "loadtest"},
    {"MojoDataOnline", "mojo_reward"},
    {"MonsterIdentityOnline", "monster_kill"},
    {"NpcIdentityOnline", "npc_kill"},
    {"PlayerBattleRankOnline", "rank_reward"},
    {"PlayerBoardingOnline", "boarding"},
    {"PlayerBonusMapOnline", "bonus_map"},
    {"PlayerCombatOnline", "pvp_kill"},
    {"PlayerGuildOnline.CmdDonate", "guild_donate"},
    {"PlayerGuildOnline.CmdPayMember", "guild_pay"},
    {"PlayerGuildOnline", "guild"},
    {"PlayerMarketBuyerOnline", "market"},
    {"PlayerQuestOnline", "quest"},
    {"PlayerRedeemOnline", "redeem_code"},
    {"PlayerSpyOnline", "spy"},
    {"PlayerStarterPackOnline", "starter_pack"},
    {"PlayerTrophyOnline", "trophy"},
    {"PlayerWalletOnline.CmdUseMojoKazan", "mojo_cauldron"},
    {"PlayerWorkshopOnline", "workshop"},
    {"PlayerItemInventoryOnline", "item_use"},
};

// One open context. The first fields say why changes happen; the others collect a purchase until
// the context closes.
struct Frame {
  std::string source, detail, actor;
  bool suppress = false;
  PurchaseLog::Spends spends;
  // Of a purchase: who bought, and what came of it.
  int accountId = 0;
  std::string playerName;
  std::vector<std::string> got;

  bool IsPurchase() const { return source == "market" || source == "vip_market"; }
};

ProgramLocal<std::vector<Frame>> frames;
ProgramLocal<std::unordered_map<int, UtcTime>> loginTimes;

Frame* Top() {
  return frames->empty() ? nullptr : &frames->back();
}

// Looks at the whole stack, not just its top, so a context opened inside a suppressed one stays
// silent too.
bool IsSuppressed() {
  return std::ranges::any_of(*frames, &Frame::suppress);
}

std::string_view SourceOf(const Caller& caller) {
  const std::string member = fmt::format("{}.{}", caller.className, caller.member);
  for (const std::string_view wanted : {std::string_view(member), caller.className}) {
    const auto* found = std::ranges::find(kSources, wanted, &SourceOfCaller::caller);
    if (found != std::end(kSources)) return found->source;
  }
  // A caller without an entry still gets its line, and "via" in the data names it.
  return "code";
}

std::string_view CurrencyName(std::string_view currency) {
  if (currency == "gold") return "Altın";
  if (currency == "pearl") return "İnci";
  if (currency == "coin") return "Coin";
  if (currency == "mojo") return "Mojo";
  if (currency == "bp") return "BP";
  return currency;
}

// An account id above 0 given by the caller takes precedence over the one found on the object.
// Without a component the name stays empty, and Money then fills in the name it was given.
Captain Identify(const Component* who, int knownAccountId) {
  Captain captain = who ? Captain::Of(who->object()) : Captain{};
  if (knownAccountId > 0) captain.account = knownAccountId;
  return captain;
}

// What money and goods have in common.
struct Change {
  std::string_view what;  // as players call it
  int64_t delta;
  std::string_view balanceName;
  std::optional<int64_t> balance;
  bool isRefund = false;
};

// A change of -50 gold from source "market" with detail "x" and 950 left reads "-50 Altın ·
// market: x · bakiye 950". The minus comes with the number, so just the plus is added here.
std::string MessageOf(const Change& change, std::string_view source, std::string_view detail) {
  std::string message =
      Format("{0}{1:N0} {2} · {3}", change.delta > 0 ? "+" : "", change.delta, change.what, source);
  if (!detail.empty()) message.append(": ").append(detail);
  if (change.isRefund) message += " (iade)";
  if (change.balance) message += Format(" · {0} {1:N0}", change.balanceName, *change.balance);
  return message;
}

std::string OriginJson(std::string_view source, std::string_view detail, bool isRefund,
                       const Caller& caller) {
  // Begins with a comma because it is spliced in behind the last member of an object that the
  // caller has already opened.
  std::string json = ",\"src\":" + JsonString(source);
  if (!detail.empty()) json += ",\"det\":" + JsonString(ActivityLog::Clip(detail, kLongestDetail));
  if (isRefund) json += ",\"refund\":true";
  return json + fmt::format(",\"via\":\"{}.{}\"", caller.className, caller.member);
}

// A gain of exactly what was just spent gives it back. The spend is then no part of the purchase.
bool TakeRefund(Frame& frame, std::string_view currency, int64_t amount) {
  // Currency and amount must both match. After a spend of 500 gold, a gain of 500 is a refund, but
  // one of 300 is an ordinary gain. One spend is removed at a time, so two equal spends take two
  // refunds.
  const auto spend = std::ranges::find(frame.spends, std::pair(std::string(currency), amount));
  if (spend == frame.spends.end()) return false;
  frame.spends.erase(spend);
  return true;
}

// Notes the buyer even when nothing was received, because the purchase is recorded only with a
// known account. A later change without a name does not erase the name already noted.
void AddToPurchase(Frame& frame, const Captain& captain, std::optional<std::string> got) {
  if (!frame.IsPurchase() || captain.account < 1) return;
  frame.accountId = captain.account;
  if (!captain.name.empty()) frame.playerName = captain.name;
  if (got) frame.got.push_back(std::move(*got));
}

template <class Write>
void Guarded(std::string_view record, Write write) {
  // A fault in the log must not reach the code that is changing money or goods. The destructor of
  // Scope relies on this as well: an exception leaving it would end the program.
  try {
    write();
  } catch (const std::exception& error) {
    LogWarning("[ActivityLog] {} kaydı yazılamadı: {}", record, error.what());
  }
}

}  // namespace

// ---- Contexts

ActivityLog::Scope ActivityLog::Context(std::string source, std::string detail, std::string actor) {
  frames->push_back({.source = std::move(source), .detail = std::move(detail), .actor = std::move(actor)});
  // The Scope remembers the index of its own frame, which is also the height the stack returns to
  // when it closes.
  return Scope(static_cast<int>(frames->size()) - 1);
}

ActivityLog::Scope ActivityLog::Suppress() {
  frames->push_back({.suppress = true});
  return Scope(static_cast<int>(frames->size()) - 1);
}

void ActivityLog::SetDetail(std::string detail) {
  // Without an open context nothing happens. Lines already written keep the former detail, but the
  // purchase is recorded with the one that stands at the end.
  if (Frame* top = Top()) top->detail = std::move(detail);
}

ActivityLog::Scope::~Scope() {
  // Closes its own frame and those still above it: with depth 1 and three frames, two go and one
  // stays. If an outer Scope has already removed the frame, the loop does not run, and a negative
  // depth closes nothing.
  while (depth_ >= 0 && frames->size() > static_cast<size_t>(depth_)) {
    const Frame frame = std::move(frames->back());
    frames->pop_back();
    // A purchase whose spends were all refunded has none left here and leaves no record.
    if (!frame.IsPurchase() || frame.spends.empty() || frame.accountId < 1) continue;
    Guarded("satın alma", [&frame] {
      PurchaseLog::Record(frame.accountId, frame.playerName, frame.source, frame.detail, frame.spends,
                          frame.got);
    });
  }
}

// ---- Changes

void ActivityLog::Money(const Component* wallet, int accountId, std::string_view currency, int64_t delta,
                        int64_t balanceAfter, Caller caller, std::string_view knownName) {
  // Suppressed changes return before the frame is touched, so they do not count towards a purchase
  // either.
  if (delta == 0 || IsSuppressed()) return;
  Guarded("para", [&] {
    Captain captain = Identify(wallet, accountId);
    if (captain.name.empty()) captain.name = knownName;

    bool isRefund = false;
    Frame* top = Top();
    if (top) {
      // Spends are noted as positive amounts, and in contexts other than a purchase too, so that a
      // refund is recognised there as well.
      if (delta < 0)
        top->spends.emplace_back(currency, -delta);
      else
        isRefund = TakeRefund(*top, currency, delta);
      // A refund is neither a spend nor something received, so it is kept out of what the purchase
      // brought.
      const bool isGot = delta > 0 && !isRefund;
      AddToPurchase(
          *top, captain,
          isGot ? std::optional(PurchaseLog::GotJson(currency, currency, CurrencyName(currency), delta))
                : std::nullopt);
    }
    // A frame may carry a detail or an actor without a source; the caller then decides the source,
    // and the rest still comes from the frame.
    const std::string_view source = top && !top->source.empty() ? top->source : SourceOf(caller);
    const std::string_view detail = top ? top->detail : std::string_view();
    // Coins stand out whatever moved them; other currencies do so when staff, the admin console or
    // a coin purchase was the source.
    const bool isNotable =
        currency == "coin" || source == "staff" || source == "admin_console" || source == "coin_purchase";
    ServerAuditLog::LogTx(
        fmt::format("money.{}", currency), isNotable ? AuditSeverity::Notice : AuditSeverity::Info,
        captain.account, captain.name,
        MessageOf({CurrencyName(currency), delta, "bakiye", balanceAfter, isRefund}, source, detail),
        top ? top->actor : "",
        fmt::format(R"({{"cur":{},"delta":{},"bal":{}{}}})", JsonString(currency), delta, balanceAfter,
                    OriginJson(source, detail, isRefund, caller)),
        currency, delta);
  });
}

void ActivityLog::Item(const Component* owner, int accountId, std::string_view type, std::string_view itemId,
                       std::string_view displayName, int64_t delta, int64_t countAfter, Caller caller) {
  if (delta == 0 || IsSuppressed()) return;
  Guarded("eşya", [&] {
    const Captain captain = Identify(owner, accountId);
    if (displayName.empty()) displayName = itemId;

    Frame* top = Top();
    if (top) {
      // Goods that are lost are not noted as a price: the spends of a purchase come from Money
      // alone.
      AddToPurchase(
          *top, captain,
          delta > 0 ? std::optional(PurchaseLog::GotJson(type, itemId, displayName, delta)) : std::nullopt);
    }
    const std::string_view source = top && !top->source.empty() ? top->source : SourceOf(caller);
    const std::string_view detail = top ? top->detail : std::string_view();
    const bool isNotable = source == "staff" || source == "admin_console";
    // A negative count means that the remainder is unknown. The message then leaves it out, while
    // "bal" in the data still carries the number as given.
    const auto known = countAfter >= 0 ? std::optional(countAfter) : std::nullopt;
    ServerAuditLog::LogTx(
        delta > 0 ? "item.gain" : "item.loss", isNotable ? AuditSeverity::Notice : AuditSeverity::Info,
        captain.account, captain.name, MessageOf({displayName, delta, "kalan", known}, source, detail),
        top ? top->actor : "",
        fmt::format(R"({{"type":{},"id":{},"nm":{},"delta":{},"bal":{}{}}})", JsonString(type),
                    JsonString(Clip(itemId, kLongestItem)), JsonString(Clip(displayName, kLongestItem)),
                    delta, countAfter, OriginJson(source, detail, false, caller)),
        type, delta);
  });
}

// Unlike Money and Item, this does not ask for suppression, so events are written inside a
// suppressed context too. From the top frame it takes the actor alone.
void ActivityLog::Event(const Component* who, std::string_view kind, std::string_view message,
                        AuditSeverity severity, std::string_view dataJson, int accountId) {
  Guarded("olay", [&] {
    const Captain captain = Identify(who, accountId);
    const Frame* top = Top();
    ServerAuditLog::Log(kind, severity, captain.account, captain.name, message, top ? top->actor : "",
                        dataJson);
  });
}

// ---- Sessions

void ActivityLog::SessionStarted(int accountId) {
  // A second start without an end between them replaces the first time.
  if (accountId >= 1) (*loginTimes)[accountId] = Clock::Current().UtcNow();
}

int64_t ActivityLog::SessionEnded(int accountId) {
  // Taking the entry out makes a session end once: a second call, or one for an account that never
  // started, gives -1. Otherwise the result is in whole seconds, so 59.9 s count as 59.
  const auto login = loginTimes->extract(accountId);
  if (login.empty()) return -1;
  return std::chrono::duration_cast<std::chrono::seconds>(Clock::Current().UtcNow() - login.mapped()).count();
}

std::string ActivityLog::Clip(std::string_view text, size_t most) {
  std::string line(text);
  // One character replaces one, so the length stays and "\r\n" becomes two spaces.
  std::ranges::replace_if(
      line, [](char c) { return c == '\n' || c == '\r'; }, ' ');
  // `most` counts UTF-16 units while resize counts bytes, so the size of the prefix translates
  // between them. A 'ş' is one unit but two bytes.
  line.resize(Utf16Prefix(line, most).size());
  return line;
}
