/*
 * Changes a captain's four balances, saves them and records each change. At sea, adding, spending
 * and setting all end in Store; ashore, ChangeAshore works on the saved numbers instead. ServerPay
 * joins a spend, a delivery and a possible refund into one save. Save and ChangeAshore both raise
 * Changed, and Save also has the website's copy written.
 */
#include "game/economy/PlayerWalletOnline.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Json.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/NpcNames.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/LocalNetworkQa.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/economy/Shelf.h"
#include "net/Network.h"

// ---- The balances

template <class Whole>
void PlayerWalletOnline::Add(Synced<Whole>& balance, std::string_view currency, Whole amount, Caller caller) {
  if (!ServerGuard() || amount < 1) return;
  // Load assigns the balances outright, so a load that came after this change would wipe it out.
  ServerLoadFirst();
  // Near the top the sum stops at the greatest value: 2,147,483,640 mojo plus 100 ends at
  // 2,147,483,647, and the trail shows a gain of 7.
  Store(balance, currency, SaturatingAdd(balance.Get(), amount), caller);
}

template <class Whole>
bool PlayerWalletOnline::Spend(Synced<Whole>& balance, std::string_view currency, Whole amount,
                               Caller caller) {
  if (!ServerGuard() || amount < 1) return false;
  ServerLoadFirst();
  // Past this line the amount lies between 1 and the balance, so the subtraction can't go below 0.
  // Spending the whole balance is allowed.
  if (amount > balance) return false;
  Store(balance, currency, static_cast<Whole>(balance - amount), caller);
  return true;
}

template <class Whole>
void PlayerWalletOnline::Store(Synced<Whole>& balance, std::string_view currency, Whole value,
                               Caller caller) {
  const int64_t before = balance;
  balance = std::max<Whole>(value, 0);
  ServerSave();
  // The trail gets the change that took place, not the one asked for: with 50 held and a value of
  // -20, the balance becomes 0 and the line says -50.
  ActivityLog::Money(this, 0, currency, balance - before, balance, caller);
}

void PlayerWalletOnline::ServerAddGold(int64_t amount, Caller caller) {
  Add(gold, "gold", amount, caller);
}
void PlayerWalletOnline::ServerAddPearl(int64_t amount, Caller caller) {
  Add(pearl, "pearl", amount, caller);
}
void PlayerWalletOnline::ServerAddCoin(int64_t amount, Caller caller) {
  Add(coin, "coin", amount, caller);
}
void PlayerWalletOnline::ServerAddMojo(int32_t amount, Caller caller) {
  Add(mojo, "mojo", amount, caller);
}
bool PlayerWalletOnline::ServerSpendGold(int64_t amount, Caller caller) {
  return Spend(gold, "gold", amount, caller);
}
bool PlayerWalletOnline::ServerSpendPearl(int64_t amount, Caller caller) {
  return Spend(pearl, "pearl", amount, caller);
}
bool PlayerWalletOnline::ServerSpendCoin(int64_t amount, Caller caller) {
  return Spend(coin, "coin", amount, caller);
}
bool PlayerWalletOnline::ServerSpendMojo(int32_t amount, Caller caller) {
  return Spend(mojo, "mojo", amount, caller);
}

int64_t PlayerWalletOnline::Held(Goods::Kind money) const {
  // The kind is the index, so the order must be that of Goods::Kind. SavedAs and
  // ActivityLog::Currencies depend on the same order.
  const int64_t balances[] = {gold, pearl, coin, mojo};
  return balances[money];
}

// The amount is signed, so this both gives and takes. A sum below 0 ends at 0 in Store, but unlike
// Add nothing here stops it at the top: the caller must stay within the room that ShelfFor
// reports.
void PlayerWalletOnline::ServerChange(Goods::Kind money, int64_t by, Caller caller) {
  const std::string_view currency = ActivityLog::Currencies[money];
  // Mojo is the one 32-bit balance, so it can't stand in the table of 64-bit ones below.
  if (money == Goods::Mojo) return Store(mojo, currency, static_cast<int32_t>(mojo + by), caller);
  Synced<int64_t>* const balances[] = {&gold, &pearl, &coin};
  Store(*balances[money], currency, *balances[money] + by, caller);
}

// For accounts without a loaded wallet only: a captain at sea would write his own balance over
// this one at his next Save. Changed is raised by hand, since Save isn't involved.
void PlayerWalletOnline::ChangeAshore(int32_t accountId, Goods::Kind money, int64_t by, Caller caller) {
  const int64_t after = PlayerSaveUtility::LoadLong(accountId, SavedAs[money]) + by;
  PlayerSaveUtility::SaveLong(accountId, SavedAs[money], after);
  ActivityLog::Money(nullptr, accountId, ActivityLog::Currencies[money], by, after, caller);
  Changed().Raise(accountId);
}

Event<int32_t>& PlayerWalletOnline::Changed() {
  static const ProgramLocal<Event<int32_t>> changed;
  return *changed;
}

Shelf PlayerWalletOnline::ShelfFor(const Goods& goods) {
  // The room is counted now, while the change is made later through the captured wallet, so the
  // shelf must not outlive it. With 2,147,483,600 mojo held, the room is 47.
  return {Shelf::RoomBelow(MostOf(goods.kind), Held(goods.kind)),
          [this, money = goods.kind](int64_t amount, Caller caller) { ServerChange(money, amount, caller); }};
}

Shelf PlayerWalletOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  const int64_t held = PlayerSaveUtility::LoadLong(accountId, SavedAs[goods.kind]);
  // Only the room rests on the balance read above; ChangeAshore reads it afresh when something is
  // added.
  return {Shelf::RoomBelow(MostOf(goods.kind), held),
          [accountId, money = goods.kind](int64_t amount, Caller caller) {
            ChangeAshore(accountId, money, amount, caller);
          }};
}

void PlayerWalletOnline::ServerSetCurrencies(int64_t newGold, int64_t newPearl, Caller caller) {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  Store(gold, "gold", newGold, caller);
  Store(pearl, "pearl", newPearl, caller);
}

void PlayerWalletOnline::ServerAdminSetBalances(std::optional<int64_t> newGold,
                                                std::optional<int64_t> newPearl,
                                                std::optional<int64_t> newCoin) {
  if (!ServerGuard()) return;
  ServerLoadFirst();
  constexpr Caller kWebsite = {"SiteAdminLink", "ServerAdminSetBalances"};
  // A 0 that is given counts as a value and empties the balance; only an absent one is passed
  // over.
  if (newGold) Store(gold, "gold", *newGold, kWebsite);
  if (newPearl) Store(pearl, "pearl", *newPearl, kWebsite);
  if (newCoin) Store(coin, "coin", *newCoin, kWebsite);
}

// ---- Buying

PlayerWalletOnline::Payment PlayerWalletOnline::ServerPay(MarketCurrencyType currency, int64_t price,
                                                          const std::function<bool()>& deliver,
                                                          Caller caller) {
  // Whatever is neither pearl nor coin is paid in gold.
  const bool isPearl = currency == MarketCurrencyType::Pearl, isCoin = currency == MarketCurrencyType::Coin;
  Synced<int64_t>& balance = isPearl ? pearl : isCoin ? coin : gold;
  const std::string_view name = isPearl ? "pearl" : isCoin ? "coin" : "gold";
  // This stands whenever Spend refuses, so a price below 1 also ends as TooPoor, and nothing is
  // delivered.
  Payment outcome = Payment::TooPoor;
  PlayerSaveUtility::SaveTogether([&] {
    if (!Spend(balance, name, price, caller)) return;
    try {
      outcome = deliver() ? Payment::Done : Payment::Refunded;
    } catch (const std::exception& error) {
      // Caught inside the common save, so that the refund below still belongs to it.
      LogError("[Wallet] a delivery failed, the price goes back: {}", error.what());
      outcome = Payment::Refunded;
    }
    // The refund is a change of its own: for a price of 500 the trail shows -500 and then +500.
    if (outcome == Payment::Refunded) Add(balance, name, price, caller);
  });
  return outcome;
}

// ---- With the account

void PlayerWalletOnline::Load(int32_t accountId) {
  gold = PlayerSaveUtility::LoadLong(accountId, SavedAs[Goods::Gold]);
  pearl = PlayerSaveUtility::LoadLong(accountId, SavedAs[Goods::Pearl]);
  mojo = PlayerSaveUtility::LoadInt(accountId, SavedAs[Goods::Mojo]);
  coin = PlayerSaveUtility::LoadLong(accountId, SavedAs[Goods::Coin]);
}

void PlayerWalletOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveLong(accountId, SavedAs[Goods::Gold], gold);
  PlayerSaveUtility::SaveLong(accountId, SavedAs[Goods::Pearl], pearl);
  PlayerSaveUtility::SaveInt(accountId, SavedAs[Goods::Mojo], mojo);
  PlayerSaveUtility::SaveLong(accountId, SavedAs[Goods::Coin], coin);
  ExportForWebsite(accountId);
  Changed().Raise(accountId);
}

// The website shows a captain's balances from a file of its own.
void PlayerWalletOnline::ExportForWebsite(int32_t accountId) {
  Program& program = Program::Current();
  if (program.dataFolder.empty() || LocalNetworkQa::Enabled) return;  // it keeps nothing, or not here
  const std::string name = ReplaceAll(Captain::Of(object()).name, "\"", "");
  std::string text =
      Format("{{\"accountId\":{0},\"playerName\":{1},\"gold\":{2},\"pearl\":{3},\"coin\":{4}}}", accountId,
             JsonString(name), gold.Get(), pearl.Get(), coin.Get());
  // A change of mojo alone leaves this text as it was, and then no file is written.
  if (text == exported_) return;
  // Copied here because the text itself is moved into the write below.
  exported_ = text;
  program.files.WriteAtomicAsync(
      program.dataFolder / "web_export" / ("wallet_" + std::to_string(accountId) + ".json"), std::move(text));
}

// ---- On the client

void PlayerWalletOnline::TargetShowNpcReward(std::string npcName, bool isRenowned, int64_t paidGold,
                                             int64_t paidPearl, int32_t xp) {
  if (auto* notices = scene().First<RewardMessageUI>(Object::Which::All))
    notices->ShowNpcReward(NpcNames::Display(npcName), isRenowned, paidGold, paidPearl, xp);
  // An enemy that brought only experience is shown without the sound.
  if (paidGold + paidPearl > 0) UIAudioManager::Play("SFX/glitter");
}
