// Sells coins for money: opens baskets in the web store for captains who ask, follows them until they are
// paid, and hears from the website what was sold, refunded and won back there.
//
// Each coin moves exactly once, see CoinDeed.h. Only when that is on the disk does the store write a marker
// of its own, forget the basket and go on to the next sale. What cannot be done now stays for the next look.
//
// TebexStore.cpp has settings, catalogue and checkout, .Baskets.cpp what follows a basket, .WebQueue.cpp the
// sales of the website.
#pragma once

#include <map>
#include <set>

#include "common/saving/WorldRecord.h"
#include "game/store/CoinTopUpClient.h"
#include "game/store/TebexConfig.h"

class PlayerWalletOnline;
namespace tebex {
struct BasketData;
}

class TebexStore : public Component {
 public:
  TebexStore();
  // Null where there is none.
  static TebexStore* Instance();

  void OnStart() override;

  // Empty while nothing is on sale.
  const std::vector<CoinTopUpClient::Entry>& Catalog() const { return catalog_; }
  // How many baskets may still be paid.
  size_t PendingCount() const { return pending_->items.size(); }
  void ServerRequestCheckout(PlayerWalletOnline& wallet, int32_t packageId);
  // A page of the payment service. The client opens no other.
  static bool IsTrustedCheckoutUrl(std::string_view url);
  // What the web store is told of the buyer.
  static std::string TebexVariableName(std::string_view playerName, int32_t accountId);

  // A basket that may still be paid.
  struct Pending {
    std::string ident;
    int32_t accountId = 0;
    int32_t packageId = 0;    // none where tools/restore knows that it was paid
    int64_t createdUnix = 0;  // when he last got its page

    bool operator==(const Pending&) const = default;
  };
  struct PendingFile {
    std::vector<Pending> items;
  };

 private:
  struct WebEvent;
  using WebEvents = std::vector<std::shared_ptr<WebEvent>>;
  struct WebNews;
  static constexpr double kLongAgo = -999;
  // Then nobody pays a basket any more, as far as the clock is right.
  static constexpr int64_t kExpireSeconds = 3 * 24 * 3600;
  static constexpr std::string_view kPendingFile = "tebex/pending.json";
  struct Buyer {  // an account
    double checkoutAt = kLongAgo;
    Routine checkout;
    int64_t turn = 0;  // the last in which the store was asked for one of his baskets
  };
  // Of a basket, in real time.
  struct Followed {
    double nextLook = kLongAgo;
    double unpaidAt = kLongAgo;      // the store, asked then, called it unpaid, or did not know it any more
    std::optional<double> oldSince;  // each look since then has found it expired
    std::optional<double> silentSince;  // the store has given no proper answer about it
  };

  Routine Loop();
  static void WriteExample();
  void TakeConfig(const std::optional<std::string>& text);
  static void TellOfConfig(const std::string& fault);
  void ApplyConfig(TebexConfig fresh);
  Routine RefreshCatalog();
  void FillCatalog();
  bool IsOnSale(int32_t packageId) const;
  Routine CreateCheckout(Ref<PlayerWalletOnline> wallet, int32_t accountId, int32_t packageId);
  Routine OpenPage(Ref<PlayerWalletOnline> wallet, std::string ident, std::string page);
  static void Fail(PlayerWalletOnline* wallet, int32_t accountId, std::string_view why);
  static void SayClosed(PlayerWalletOnline* wallet);
  static void Say(PlayerWalletOnline* wallet, std::string_view turkish, std::string_view english,
                  const std::vector<std::string>& arguments = {});
  static void Thank(int32_t accountId, int64_t coins);
  static PlayerWalletOnline* FindOnlineWallet(int32_t accountId);
  static double Now();
  static Path Folder();
  std::string StoreAddress() const;
  // Waits for all. What fails is logged and holds up no other.
  Routine Finish(std::vector<Routine> all);

  Routine PollBaskets();
  Routine Poll(Pending basket);
  Routine Deliver(Pending basket, std::shared_ptr<const tebex::BasketData> paid);
  void Forget(const Pending& basket);

  Routine PollWebQueue();
  static std::optional<WebNews> ReadNews(const std::string& text);
  Routine ApplyInOrder(WebEvents events);
  Routine ApplyWebEvent(std::shared_ptr<WebEvent> event);
  bool ComesTooEarly(WebEvent& event);
  // Of one that waits for more than a day the operator hears, lest he takes the coins himself.
  void NoteWaiting(const WebEvent& event);
  static std::string WaitingKey(const WebEvent& event);
  void MoveWebCursor(int64_t seq);

  TebexConfig config_;
  std::optional<TebexConfig> freshConfig_;  // waits until no basket is between its payment and its coins
  double catalogAt_ = kLongAgo, webQueueAt_ = kLongAgo;  // real time
  bool isCatalogDirty_ = true;
  std::vector<CoinTopUpClient::Entry> listed_;   // by the web store, which knows nothing of coins
  std::vector<CoinTopUpClient::Entry> catalog_;  // of these, what tebex.json has coins for

  WorldRecord<PendingFile> pending_{kPendingFile};
  std::map<std::string, Followed> followed_;
  std::map<int32_t, Buyer> buyers_;
  int64_t turns_ = 0;
  int pollFailures_ = 0;

  Routine webQueue_;
  WorldRecord<int64_t> webCursor_;            // up to here all is done
  std::set<int64_t> webAppliedAhead_;         // and some beyond it
  std::map<int64_t, double> refundsHeardAt_;  // real time, of those that wait for baskets
  std::set<std::string> refundsTold_;         // the trail has told that they wait
  std::string webUnreadable_;                 // what the trail has told of
  int webFailures_ = 0;
};
JSON_RECORD(TebexStore::Pending, ident, accountId, packageId, createdUnix)
JSON_RECORD(TebexStore::PendingFile, items)
