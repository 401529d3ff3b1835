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
    int32_t accountId = 0, packageId = 0;
    int64_t createdUnix = 0;
  };
  struct PendingFile {
    std::vector<Pending> items;  // the oldest first
  };

 private:
  struct WebEvent;
  static constexpr double kLongAgo = -999;
  static constexpr std::string_view kPendingFile = "tebex/pending.json";
  struct Checkout {
    double startedAt = kLongAgo;
    Routine running;
  };

  Routine Loop();
  Routine ReloadConfigIfChanged();
  void ApplyConfig(TebexConfig fresh);
  Routine RefreshCatalog();
  Routine CreateCheckout(Ref<PlayerWalletOnline> wallet, int32_t accountId, int32_t packageId);
  static void Fail(PlayerWalletOnline* wallet, int32_t accountId, std::string_view why);
  static void Say(PlayerWalletOnline* wallet, std::string_view turkish, std::string_view english,
                  const std::vector<std::string>& arguments = {});
  static void Thank(int32_t accountId, int64_t coins);
  static PlayerWalletOnline* FindOnlineWallet(int32_t accountId);
  static Path Folder();
  std::string StoreAddress() const;

  Routine PollBaskets();
  Routine Poll(Pending basket);
  Routine Deliver(Pending basket, std::shared_ptr<const tebex::BasketData> paid);
  void Forget(const Pending& basket);
  bool IsPushedOut(const Pending& basket) const;

  Routine PollWebQueue();
  Routine ApplyWebEvent(std::shared_ptr<WebEvent> event);
  void MoveWebCursor(int64_t seq);

  TebexConfig config_;
  std::optional<UtcTime> configStamp_;
  double configCheckedAt_ = kLongAgo, catalogAt_ = kLongAgo, webQueueAt_ = kLongAgo;  // real time
  bool isCatalogDirty_ = true;
  std::vector<CoinTopUpClient::Entry> catalog_;

  WorldRecord<PendingFile> pending_{kPendingFile};
  std::map<std::string, double> nextChecks_;  // real time, by basket
  int pollFailures_ = 0;
  std::map<int32_t, Checkout> checkouts_;  // the last of each account

  Routine webQueue_;
  WorldRecord<int64_t> webCursor_;     // up to here all is done
  std::set<int64_t> webAppliedAhead_;  // and some beyond it
  int webFailures_ = 0;
};
JSON_RECORD(TebexStore::Pending, ident, accountId, packageId, createdUnix)
JSON_RECORD(TebexStore::PendingFile, items)
