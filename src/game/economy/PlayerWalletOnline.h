// A captain's money: the only place where an online account's balances are changed. Each change is saved at
// once and leaves a line in the activity trail, with who caused it. For accounts that may be ashore, Delivery
// gives, and Coffer moves.
#pragma once

#include <functional>
#include <optional>

#include "base/Caller.h"
#include "common/content/Goods.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "game/store/CoinTopUpClient.h"

enum class MarketCurrencyType : int32_t;
struct Shelf;

class PlayerWalletOnline : public PlayerModule {
 public:
  Synced<int64_t> gold{this};
  Synced<int64_t> pearl{this};
  Synced<int32_t> mojo{this};
  Synced<int64_t> coin{this};  // the one that is bought with real money

  // Nothing below 1. A balance that would not fit ends at the greatest that does.
  void ServerAddGold(int64_t amount, Caller caller = Caller::Here());
  void ServerAddPearl(int64_t amount, Caller caller = Caller::Here());
  void ServerAddCoin(int64_t amount, Caller caller = Caller::Here());
  void ServerAddMojo(int32_t amount, Caller caller = Caller::Here());
  // False, and nothing changes, for less than 1 and for more than there is.
  [[nodiscard]] bool ServerSpendGold(int64_t amount, Caller caller = Caller::Here());
  [[nodiscard]] bool ServerSpendPearl(int64_t amount, Caller caller = Caller::Here());
  [[nodiscard]] bool ServerSpendCoin(int64_t amount, Caller caller = Caller::Here());
  [[nodiscard]] bool ServerSpendMojo(int32_t amount, Caller caller = Caller::Here());

  // The one way to buy: takes the price, delivers, and gives the price back when `deliver` says false or
  // throws. On the disk there is all of it or nothing. Check first whatever can be checked.
  enum class Payment { Done, TooPoor, Refunded };
  Payment ServerPay(MarketCurrencyType currency, int64_t price, const std::function<bool()>& deliver,
                    Caller caller = Caller::Here());

  // ---- Any money, by its kind: for Coffer, which moves it between all who hold some
  static constexpr std::string_view SavedAs[] = {"Wallet_Gold", "Wallet_Pearl", "Wallet_Coin", "Wallet_Mojo"};
  static int64_t MostOf(Goods::Kind money) { return money == Goods::Mojo ? INT32_MAX : INT64_MAX; }
  int64_t Held(Goods::Kind money) const;
  void ServerChange(Goods::Kind money, int64_t by, Caller caller);
  static void ChangeAshore(int32_t accountId, Goods::Kind money, int64_t by, Caller caller);

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);
  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  // A negative balance becomes 0.
  void ServerSetCurrencies(int64_t newGold, int64_t newPearl, Caller caller = Caller::Here());
  // Server: whose balances have changed, at sea or ashore.
  static Event<int32_t>& Changed();

  // By the website; what has no value stays.
  void ServerAdminSetBalances(std::optional<int64_t> newGold, std::optional<int64_t> newPearl,
                              std::optional<int64_t> newCoin);

  // ---- Buying coins with money, see TebexStore and CoinTopUpClient
  void CmdRequestTopUpCatalog();
  void CmdRequestTopUp(int32_t tebexPackageId);
  // To the captain: what is on sale; the page on which he pays; how his purchase goes.
  void TargetTopUpCatalog(std::vector<CoinTopUpClient::Entry> entries);
  void TargetTopUpCheckout(std::string url);
  void TargetTopUpMessage(std::string packed);

  // To the captain: what an enemy has paid. The name is that of the data.
  void TargetShowNpcReward(std::string npcName, bool isRenowned, int64_t paidGold, int64_t paidPearl,
                           int32_t xp);

  bool IsForOwnerOnly() const override { return true; }

 private:
  template <class Whole>
  void Add(Synced<Whole>& balance, std::string_view currency, Whole amount, Caller caller);
  template <class Whole>
  bool Spend(Synced<Whole>& balance, std::string_view currency, Whole amount, Caller caller);
  template <class Whole>
  void Store(Synced<Whole>& balance, std::string_view currency, Whole value, Caller caller);
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void ExportForWebsite(int32_t accountId);

  std::string exported_;
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerWalletOnline::CmdRequestTopUpCatalog> = {.perSecond = 1};
