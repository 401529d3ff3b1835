#include "game/store/CoinDeed.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Crypto.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/InBackground.h"
#include "game/economy/Coffer.h"
#include "game/economy/Delivery.h"

namespace {

// One deed a line: its key and how many coins it moved. Each deed's owner keeps a record of his own once it
// is on the disk, so the account needs to know the newest only: those that the website orders together, and
// as many again, because a sale may wait for its own record meanwhile.
constexpr std::string_view kDeeds = "Deeds";
constexpr size_t kMostRemembered = 2 * kMostDeedsAtOnce;

constexpr std::string_view kSource = "coin_purchase";  // in the trail

// Names from outside may be long.
std::string KeyOf(const std::string& id) {
  return ToHex(Sha256(id).substr(0, 16)) + ' ';
}

struct Known {
  int64_t coins = 0;
  int newer = 0;  // deeds of the account since
};

std::optional<Known> Find(const CoinDeed& deed) {
  const std::string known = PlayerSaveUtility::LoadString(deed.accountId, kDeeds), key = KeyOf(deed.id);
  int newer = 0;
  for (const std::string_view line : Split(known, '\n')) {
    if (line.starts_with(key)) return Known{ParseInt64(line.substr(key.size())).value_or(0), newer};
    ++newer;
  }
  return std::nullopt;
}

void Remember(const CoinDeed& deed, int64_t coins) {
  const std::string known = PlayerSaveUtility::LoadString(deed.accountId, kDeeds), key = KeyOf(deed.id);
  std::string all = key + std::to_string(coins);
  size_t count = 1;
  for (const std::string_view line : Split(known, '\n'))
    if (!line.empty() && !line.starts_with(key) && count++ < kMostRemembered) all.append("\n").append(line);
  PlayerSaveUtility::SaveString(deed.accountId, kDeeds, all);
}

}  // namespace

Routine WaitForDisk(Component&, Path file, std::shared_ptr<bool> isThere) {
  constexpr double kPatience = 10, kLooks = 0.05;
  for (double waited = 0; !*isThere && waited < kPatience; waited += kLooks) {
    co_await RealSeconds{kLooks};
    *isThere = !Program::Current().files.IsPending(file);
  }
}

std::optional<int64_t> MoveOnce(const CoinDeed& deed) {
  if (const auto known = Find(deed)) {
    // Whoever asks again still has no record of his own, and newer deeds must not push this one out: its
    // coins would move once more.
    if (known->newer >= kMostDeedsAtOnce)
      PlayerSaveUtility::SaveTogether([&] { Remember(deed, known->coins); });
    return known->coins;
  }
  std::optional<int64_t> moved;
  PlayerSaveUtility::SaveTogether([&] {
    moved = deed.move();
    if (moved) Remember(deed, *moved);
  });
  return moved;
}

Routine CarryOut(Component& owner, std::shared_ptr<CoinDeed> deed) {
  co_await PlayerSaveUtility::ReadAhead(deed->accountId);
  const auto moved = MoveOnce(*deed);
  if (!moved) co_return;
  deed->coins = *moved;
  const auto isThere = std::make_shared<bool>(false);
  co_await WaitForDisk(owner, PlayerSaveUtility::FilePath(deed->accountId), isThere);
  deed->isDone = *isThere;
}

// ---- Coins

std::optional<int64_t> GiveCoins(int32_t accountId, int64_t coins, std::string reason) {
  const auto context = ActivityLog::Context(std::string(kSource), std::move(reason));
  const bool isGiven = Delivery::Give(accountId, {{Goods::Coin, coins}}) == DeliveryResult::Given;
  return isGiven ? std::optional(coins) : std::nullopt;
}

std::optional<int64_t> TakeCoins(int32_t accountId, int64_t coins, std::string reason) {
  const auto context = ActivityLog::Context(std::string(kSource), std::move(reason));
  const Coffer captain = Coffer::OfCaptain(accountId);
  const auto held = captain.held(Goods::Coin);
  const int64_t taken = std::clamp<int64_t>(held.value_or(0), 0, coins);
  if (taken == 0) return held ? std::optional(taken) : std::nullopt;
  const bool isTaken = Coffer::Move(Goods::Coin, taken, captain, Coffer::World()) == Coffer::Result::Moved;
  return isTaken ? std::optional(taken) : std::nullopt;
}

Later<NoResult> WriteMarker(Path file, std::string text) {
  return InBackground([&files = Program::Current().files, file = std::move(file), text = std::move(text)] {
    std::filesystem::create_directories(file.parent_path());
    files.WriteAtomic(file, text);
  });
}
