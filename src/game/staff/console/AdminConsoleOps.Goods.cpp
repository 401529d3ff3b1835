/*
 * Moves money, experience, battle points and goods to or from a captain and answers in two
 * languages. The public methods add a give flag and pass on to a Move method, which checks the
 * input, picks the ship in the world or the saved file, and lets a helper make the change. The
 * amount reported is what really moved, taken from the change itself and not from the request. A
 * refusal or a move of 0 returns before the audit line is written, so the admin audit here records
 * just what changed.
 */
#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedStock.h"
#include "common/saving/TrailData.h"
#include "engine/Object.h"
#include "game/economy/Delivery.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/staff/CaptainsGoods.h"
#include "game/staff/CaptainsShipParts.h"
#include "game/staff/console/AdminConsoleOps.h"

namespace {

using Result = AdminConsoleOps::Result;

// Applies per action and in both directions, battle points included, since MoveCurrency checks it
// before it branches. It also keeps the later negation of the amount far from overflow.
constexpr int64_t kMostMoney = 1'000'000'000;
// Limits giving only; MoveItem lets a larger number through when it takes.
constexpr int32_t kMostItems = 10'000;

// Expects the unit as CurrencyOf returned it, not the text that was typed. What is neither money
// nor "elite" falls through to the XP answer, so a new unit of another sort needs its own branch
// here.
Result NothingMoved(std::string_view currency, bool give) {
  if (give) return Result::Fail("Oyuncuya bu kadar verilemiyor.", "The player cannot be given that much.");
  if (CaptainsGoods::IsMoney(currency)) {
    return Result::Fail("Oyuncunun bakiyesi yetersiz, hiçbir şey alınmadı.",
                        "Player has insufficient balance, nothing was taken.");
  }
  return currency == "elite" ? Result::Fail("Oyuncunun elit puanı yok.", "Player has no elite points.")
                             : Result::Fail("Oyuncunun alınacak XP'si yok.", "Player has no XP to take.");
}

// What an action did to a number that a captain has.
struct Change {
  std::string name;
  // Equal numbers mean that nothing moved, which the Move methods turn into a failure.
  int64_t before = 0, after = 0;
  // When set, the other fields carry no result, so callers look at this first and return it as
  // their answer.
  std::optional<Result> refusal;  // instead
};

// Gate for work on a saved file: the account must have a file and the file must not be locked
// against writing. On success before and after are still 0 and the caller fills them in.
Change RefuseAshore(int32_t accountId) {
  if (!PlayerSaveUtility::SaveFileExists(accountId)) return {.refusal = Result::NoAccount()};
  if (PlayerSaveUtility::IsWriteLocked(accountId)) return {.refusal = Result::Unreadable()};
  return {.name = AdminConsoleOps::SavedName(accountId)};
}

Change ChangeBattlePoints(Object& ship, int64_t delta) {
  auto& ranking = PartOf<PlayerRankingStatsOnline>(ship);
  // Until the points are loaded there is no true number to add to or to report as the old one.
  if (!ranking.IsLoaded()) {
    return {.refusal = Result::Fail("Oyuncunun BP'si henüz yüklenmedi, birkaç saniye sonra tekrar dene.",
                                    "The player's BP has not loaded yet, try again in a few seconds.")};
  }
  const int64_t before = ranking.battlePoint;
  ranking.ServerAdminAdjustBattlePoint(delta);
  // The new number is read back from the component after the adjustment, so the caller reports
  // what the captain now has, whatever became of the delta.
  return {Captain::Of(ship).name, before, ranking.battlePoint};
}

// Does in the save what ChangeBattlePoints does on a ship, for a captain who has no ship at sea.
Change ChangeBattlePointsAshore(int32_t accountId, int64_t delta) {
  Change change = RefuseAshore(accountId);
  if (change.refusal) return change;
  change.before = PlayerSaveUtility::LoadLong(accountId, "RankBattle");
  // The total stops at 0. With 300 saved and a delta of -500, after is 0, so -300 is logged and
  // the caller reports 300 moved.
  change.after = std::max<int64_t>(0, change.before + delta);
  // Leaves before anything is written, so taking from a captain with 0 points touches neither
  // save, ranking nor log.
  if (change.after == change.before) return change;
  PlayerSaveUtility::SaveLong(accountId, "RankBattle", change.after);
  PlayerSaveUtility::FlushNow(accountId);
  // The ranking is told separately, after the save is flushed; without this call it would not
  // learn of the new number from here.
  RankingManagerOnline::ServerSetOfflineBattlePoint(accountId, change.after);
  ActivityLog::Money(nullptr, accountId, "bp", change.after - change.before, change.after, Caller::Here(),
                     change.name);
  return change;
}

// Counts the goods before and after and leaves the difference to the caller, because a delivery
// may fit in part. If 100 are given and 30 fit, the counts differ by 30 and 30 is what gets
// reported.
Change ChangeStock(Object& ship, const Goods& goods, bool give) {
  if (!IsCaptainLoaded(ship)) return {.refusal = Result::NotLoaded()};
  const int32_t before = CaptainsGoods::CountOf(ship, goods);
  if (give)
    Delivery::GiveWhatFits(ship, goods);
  else
    CaptainsGoods::Take(ship, goods);
  // Saves at once instead of leaving the change to a later save. This runs even if nothing moved.
  PartOf<PlayerSessionSaveOnline>(ship).ServerSaveNow();
  return {Captain::Of(ship).name, before, CaptainsGoods::CountOf(ship, goods)};
}

Change ChangeStockAshore(int32_t accountId, const Goods& goods, bool give) {
  // Comes before the account is looked up, so a gift to an account that does not exist gets the
  // offline answer and not "Account not found."
  if (give || goods.kind != Goods::Ammo) {
    return {.refusal = Result::Fail("Oyuncu çevrimdışı. Çevrimdışı oyuncudan sadece gülle silinebilir.",
                                    "Player is offline. Only ammo can be removed from an offline player.")};
  }
  Change change = RefuseAshore(accountId);
  if (change.refusal) return change;
  // The key in the save is built from the prefix and the id of the goods, so it has to match the
  // one under which the stock was saved.
  const std::string category = SavedStock::CategoryOf("Ammo_", goods.id);
  change.before = PlayerSaveUtility::LoadInt(accountId, category);
  // With 40 saved and 100 to take, after is 0 and the log gets -40. The difference is computed in
  // 64 bits, so a large amount cannot wrap around.
  change.after = std::max<int64_t>(0, change.before - goods.amount);
  if (change.after == change.before) return change;
  PlayerSaveUtility::SaveLong(accountId, category, change.after);
  PlayerSaveUtility::FlushNow(accountId);
  ActivityLog::Item(nullptr, accountId, "ammo", goods.id, goods.Name(), change.after - change.before,
                    change.after, Caller::Here());
  return change;
}

// How an answer names a captain, and whether he is there.
struct Named {
  // Without a known name the captain is shown by number, such as "#123". The suffix depends on the
  // connection and not on the ship: a ship that waits at sea for its captain counts as offline.
  Named(int32_t accountId, const Change& change, bool isOnline)
      : name(change.name.empty() ? Format("#{0}", accountId) : change.name),
        where(isOnline ? "" : " (çevrimdışı)"),
        whereEn(isOnline ? "" : " (offline)") {}
  std::string name;
  // These point to string literals, which outlive the record, so nobody has to free them.
  const char *where, *whereEn;
};

}  // namespace

// ---- Money and experience

Result AdminConsoleOps::GiveCurrency(int32_t accountId, std::string_view currency, int64_t amount,
                                     Actor actor) {
  return MoveCurrency(accountId, currency, amount, actor, true);
}
Result AdminConsoleOps::TakeCurrency(int32_t accountId, std::string_view currency, int64_t amount,
                                     Actor actor) {
  return MoveCurrency(accountId, currency, amount, actor, false);
}

// The amount stays positive throughout and give alone sets the direction, which is why 0 and
// negative amounts are refused first.
Result AdminConsoleOps::MoveCurrency(int32_t accountId, std::string_view currency, int64_t amount,
                                     Actor actor, bool give) {
  if (accountId < 1) return Result::InvalidAccount();
  if (amount < 1) return Result::Fail("Miktar 0'dan büyük olmalı.", "Amount must be greater than 0.");
  if (amount > kMostMoney) {
    return Result::Fail(Format("Tek işlemde en fazla {0:N0} verilebilir.", kMostMoney),
                        Format("At most {0:N0} per action.", kMostMoney));
  }
  // Turns the typed text into the unit used from here on, in the change, the audit line and the
  // answer.
  const auto unit = CaptainsGoods::CurrencyOf(currency);
  if (!unit)
    return Result::Fail(Format("Bilinmeyen para birimi: {0}", currency),
                        Format("Unknown currency: {0}", currency));
  // Has to branch before the search for an online ship, because battle points can also be changed
  // for a captain who is ashore.
  if (unit == "bp") return MoveBattlePoint(accountId, amount, actor, give);
  Object* ship = FindOnline(accountId);
  if (!ship) {
    return Result::Fail("Oyuncu çevrimiçi değil. Para işlemleri sadece çevrimiçi oyuncuya uygulanır.",
                        "Player is not online. Currency actions only apply to online players.");
  }
  if (!IsCaptainLoaded(*ship)) return Result::NotLoaded();

  const auto context = ActivityLog::Context("admin_console", {}, std::string(actor));
  // Asks with a signed amount and keeps the size of what was changed. If a take of 500 comes back
  // as -200, the amount becomes 200, and that is what the audit line and the answer show.
  amount = std::abs(CaptainsGoods::Change(*ship, *unit, give ? amount : -amount));
  if (amount == 0) return NothingMoved(*unit, give);

  const std::string name = Captain::Of(*ship).name;
  const char* done = give ? "verildi" : "alındı";
  ServerAuditLog::Log(
      "admin.currency", AuditSeverity::Notice, accountId, name, Format("{0} {1:N0} {2}", done, amount, *unit),
      actor,
      TrailData(
          {{"currency", std::string(*unit)}, {"amount", amount}, {"direction", give ? "give" : "take"}}));
  return Result::Ok(
      Format("{0} oyuncusuna {1:N0} {2} {3}.", name, amount, *unit, done),
      Format("{0} {1:N0} {2} {3} {4}.", give ? "Gave" : "Took", amount, *unit, give ? "to" : "from", name));
}

// Relies on MoveCurrency for the checks of account and amount.
Result AdminConsoleOps::MoveBattlePoint(int32_t accountId, int64_t amount, Actor actor, bool give) {
  const auto context = ActivityLog::Context("admin_console", {}, std::string(actor));
  const int64_t delta = give ? amount : -amount;
  Object* ship = FindShip(accountId);
  // A ship at sea comes first, even one whose captain is away, because it holds the current
  // points; the save is used when there is no ship.
  const Change change = ship ? ChangeBattlePoints(*ship, delta) : ChangeBattlePointsAshore(accountId, delta);
  if (change.refusal) return *change.refusal;
  const int64_t moved = std::abs(change.after - change.before);
  if (moved == 0) return Result::Fail("Oyuncunun silinecek BP'si yok.", "The player has no BP to remove.");

  // Asked apart from the ship above: a ship may have been found although its captain is not
  // connected.
  const bool isOnline = FindOnline(accountId) != nullptr;
  const Named captain(accountId, change, isOnline);
  const char* done = give ? "verildi" : "silindi";
  ServerAuditLog::Log("admin.currency", AuditSeverity::Notice, accountId, captain.name,
                      Format("{0} {1:N0} BP (kalan {2:N0})", done, moved, change.after), actor,
                      TrailData({{"currency", "bp"},
                                 {"amount", moved},
                                 {"direction", give ? "give" : "take"},
                                 {"after", change.after},
                                 {"online", isOnline}}));
  return Result::Ok(Format("{0} oyuncusuna {1:N0} BP {2}. Yeni BP: {3:N0}{4}", captain.name, moved, done,
                           change.after, captain.where),
                    Format("{0} {1:N0} BP {2} {3}. New BP: {4:N0}{5}", give ? "Gave" : "Removed", moved,
                           give ? "to" : "from", captain.name, change.after, captain.whereEn));
}

// ---- Goods

Result AdminConsoleOps::GiveItem(int32_t accountId, std::string_view itemId, int32_t amount, Actor actor) {
  return MoveItem(accountId, itemId, amount, actor, true);
}
Result AdminConsoleOps::TakeItem(int32_t accountId, std::string_view itemId, int32_t amount, Actor actor) {
  return MoveItem(accountId, itemId, amount, actor, false);
}

Result AdminConsoleOps::MoveItem(int32_t accountId, std::string_view itemId, int32_t amount, Actor actor,
                                 bool give) {
  if (accountId < 1) return Result::InvalidAccount();
  if (amount < 1) return Result::Fail("Adet 0'dan büyük olmalı.", "Quantity must be greater than 0.");
  if (give && amount > kMostItems) {
    return Result::Fail(Format("Tek işlemde en fazla {0} adet verilebilir.", kMostItems),
                        Format("At most {0} units can be given per action.", kMostItems));
  }
  // A view into itemId, so blanks around a pasted id do no harm and no copy is made.
  const std::string_view typed = Trim(itemId);
  if (typed.empty()) return Result::Fail("Eşya id boş olamaz.", "Item id cannot be empty.");
  // Counts UTF-16 units, not bytes: a letter such as "ş" counts as one though it takes two bytes
  // in UTF-8. It also bounds the text that the failure below repeats.
  if (Utf16Length(typed) > 64) return Result::Fail("Eşya id çok uzun.", "Item id is too long.");
  const auto entry = InventoryIdResolver::Resolve(typed);
  if (!entry) {
    return Result::Fail(Format("Böyle bir eşya / top / gülle / yelken / zıpkın yok: {0}", typed),
                        Format("No such item / cannon / ammo / sail / harpoon: {0}", typed));
  }
  const Goods goods = CaptainsGoods::Of(*entry, amount);
  // An entry without a display name shows its id twice, as "id (id)".
  const std::string label =
      Format("{0} ({1})", entry->displayName.empty() ? entry->id : entry->displayName, entry->id);

  const auto context = ActivityLog::Context("admin_console", {}, std::string(actor));
  Object* ship = FindShip(accountId);
  const Change change = ship ? ChangeStock(*ship, goods, give) : ChangeStockAshore(accountId, goods, give);
  if (change.refusal) return *change.refusal;
  const int64_t moved = std::abs(change.after - change.before);
  // For a gift this means no room, for a take nothing to take; both are failures, so that the
  // operator does not believe something happened.
  if (moved == 0) {
    return give ? Result::Fail(Format("Oyuncuda {0} için yer yok — hiçbir şey değişmedi.", label),
                               Format("The player has no room for {0} — nothing changed.", label))
                : Result::Fail(Format("Oyuncuda {0} yok — hiçbir şey değişmedi.", label),
                               Format("The player has no {0} — nothing changed.", label));
  }

  const Named captain(accountId, change, FindOnline(accountId) != nullptr);
  ServerAuditLog::Log(
      "admin.item", AuditSeverity::Notice, accountId, captain.name,
      Format("{0} x{1:N0} {2} (kalan {3:N0})", goods.id, moved, give ? "verildi" : "alındı", change.after),
      actor,
      TrailData({{"itemId", goods.id},
                 {"kind", std::string(EnumName(entry->kind))},
                 {"amount", moved},
                 {"after", change.after},
                 {"direction", give ? "give" : "take"}}));
  return Result::Ok(Format("{0} oyuncusuna/oyuncusundan {1} x{2:N0} {3}. Kalan: {4:N0}{5}", captain.name,
                           label, moved, give ? "verildi" : "silindi", change.after, captain.where),
                    Format("{0} {1} x{2:N0} {3} {4}. Now: {5:N0}{6}", give ? "Gave" : "Removed", label, moved,
                           give ? "to" : "from", captain.name, change.after, captain.whereEn));
}
