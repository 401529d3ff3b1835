// The website's copy of what captains own, and of the market.
#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/Catalogues.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "game/economy/LiveMarket.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/store/CoinDeed.h"
#include "game/website/AskWeb.h"
#include "game/website/SiteAdminLink.h"
#include "net/Network.h"

namespace {

constexpr size_t kWalletsAtOnce = 400, kAccountsPerFrame = 10;

struct Support {
  std::string id, name;
  int64_t until = 0;  // Unix seconds
};
JSON_RECORD(Support, id, name, until)

struct Skin {
  int32_t id = 0;
  std::string name;
};
JSON_RECORD(Skin, id, name)

struct Pack {
  std::string id, name;
};
JSON_RECORD(Pack, id, name)

struct Owned {
  int64_t premiumUntil = 0;
  std::vector<Support> buffs;
  bool gunnerSupport = false;
  std::vector<Skin> skins;
  std::vector<Pack> packs;
};
JSON_RECORD(Owned, premiumUntil, buffs, gunnerSupport, skins, packs)

struct Wallet {
  int32_t acc = 0;
  std::string name;
  int64_t gold = 0, pearl = 0, coin = 0;
  int32_t mojo = 0, level = 0;
  int64_t premiumUntil = 0;
  bool online = false;
  Owned owned;
};
JSON_RECORD(Wallet, acc, name, gold, pearl, coin, mojo, level, premiumUntil, online, owned)

// Whatever a captain at sea has stands in his account at once, so there is one place to look.
Wallet WalletOf(int32_t account) {
  const auto saved = [&](std::string_view what) { return PlayerSaveUtility::LoadLong(account, what); };
  const Captain captain = Captain::AtSea(account);
  std::string name = captain ? captain.name : PlayerSaveUtility::LoadString(account, "PlayerName");
  if (name.empty()) name = RankingManagerOnline::ServerNameOf(account);
  Wallet wallet{account,
                name,
                saved("Wallet_Gold"),
                saved("Wallet_Pearl"),
                saved("Wallet_Coin"),
                static_cast<int32_t>(saved("Wallet_Mojo")),
                static_cast<int32_t>(saved("Level")),
                saved("PremiumExpire"),
                captain && captain.ship->owner() != nullptr,
                {}};

  Owned& owned = wallet.owned;
  owned.premiumUntil = wallet.premiumUntil;
  constexpr std::tuple<const char*, const char*, const char*> kSupports[] = {
      {"crystal_blessing", "Buff_Crystal", "Kristal Kutsaması"},
      {"repairman_john", "Buff_RepairmanJohn", "Tamirci John"},
      {"fuse_boy", "Buff_FuseBoy", "Fitil Çocuğu"},
      {"gun_loader", "Buff_GunLoader", "Top Doldurucu"},
      {"mojo_deck", "Buff_MojoDeck", "Mojo Güvertesi"}};
  for (const auto& [id, category, shown] : kSupports)
    if (const int64_t until = saved(category); until > 0) owned.buffs.push_back({id, shown, until});
  owned.gunnerSupport = saved("Support_Gunner") == 1;
  const std::string skins = PlayerSaveUtility::LoadString(account, "SpecialSkins");
  for (const std::string_view each : Split(skins, ',')) {
    const int32_t id = ParseInt(each).value_or(0);
    const ShipSkinDefinition* skin = Content().skins.Find(id);
    if (id > 0) owned.skins.push_back({id, skin ? skin->skinName : ""});
  }
  for (const StarterPackDefinition& pack : Content().starterPacks) {
    if (saved("StarterPack_" + pack.packId + "_Redeemed") == 1)
      owned.packs.push_back({pack.packId, pack.displayName});
  }
  return wallet;
}

}  // namespace

Routine SiteAdminLink::TellWallets(Next next) {
  constexpr double kInterval = 10, kWhenMore = 1;
  std::vector<int32_t> batch;
  while (batch.size() < kWalletsAtOnce && !changed_.empty())
    batch.push_back(changed_.extract(changed_.begin()).value());
  const auto changed = static_cast<ptrdiff_t>(batch.size());
  while (batch.size() < kWalletsAtOnce && !newcomers_.empty()) {
    batch.push_back(newcomers_.back());
    newcomers_.pop_back();
  }
  const bool isMore = !changed_.empty() || !newcomers_.empty();
  *next = Now() + (batch.empty() ? kLook : kInterval);
  if (batch.empty()) co_return;

  std::string wallets;
  for (size_t i = 0; i < batch.size(); ++i) {
    if (i % kAccountsPerFrame == 0) {
      std::vector<Later<bool>> reading;
      for (size_t ahead = i; ahead < std::min(i + kAccountsPerFrame, batch.size()); ++ahead)
        reading.push_back(PlayerSaveUtility::ReadAhead(batch[ahead]));
      for (const Later<bool>& each : reading) co_await each;
      co_await NextFrame{};
    }
    // What the website knows of an account that cannot be read is truer than nothing.
    if (!PlayerSaveUtility::IsWriteLocked(batch[i]))
      wallets.append(wallets.empty() ? "" : ",").append(ToJson(WalletOf(batch[i])));
    if (!Captain::AtSea(batch[i])) PlayerSaveUtility::ReleaseFromMemory(batch[i]);
  }
  const auto telling = Ask("POST", "wallets", "{\"wallets\":[" + wallets + "]}");
  if (!IsAccepted("wallets", co_await telling)) {
    changed_.insert(batch.begin(), batch.begin() + changed);
    newcomers_.insert(newcomers_.end(), batch.begin() + changed, batch.end());
    co_return;
  }
  if (isMore) *next = Now() + kWhenMore;
  if (!isFirstTransfer_ || !newcomers_.empty()) co_return;
  isFirstTransfer_ = false;
  const auto marking = WriteMarker(Marker("backfill"), ToIso8601(Clock::Current().UtcNow()));
  co_await marking;
}

// Once in a season the website hears of everybody who ever sailed, also of those who never come back.
Routine SiteAdminLink::BeginFirstTransfer() {
  constexpr double kFirst = 15, kRefreshed = 20, kRefreshAgain = 120;
  Every(kRefreshed, kRefreshAgain, [this] {
    for (const auto& connection : Network::Current().connections())
      if (connection->player())
        if (const Captain captain = Captain::Of(connection->player()->object()))
          changed_.insert(captain.account);
  });
  co_await RealSeconds{kFirst};
  const auto looking =
      InBackground([marker = Marker("backfill"), folder = PlayerSaveUtility::PlayersDirectory()] {
        std::vector<int32_t> accounts;
        if (std::filesystem::exists(marker) || !std::filesystem::exists(folder)) return accounts;
        constexpr std::string_view kBegin = "player_", kEnd = ".dat";
        for (const auto& file : std::filesystem::directory_iterator(folder)) {
          const std::string name = file.path().filename();
          if (!name.starts_with(kBegin) || !name.ends_with(kEnd)) continue;
          const auto account = ParseInt(
              std::string_view(name).substr(kBegin.size(), name.size() - kBegin.size() - kEnd.size()));
          if (account.value_or(0) > 0) accounts.push_back(*account);
        }
        return accounts;
      });
  try {
    newcomers_ = co_await looking;
  } catch (const std::exception& error) {
    LogWarning("[SiteAdminLink] Kayıt klasörü okunamadı: {}", error.what());
  }
  isFirstTransfer_ = !newcomers_.empty();
  if (isFirstTransfer_)
    LogInfo("[SiteAdminLink] Siteye ilk bakiye aktarımı sıraya alındı: {} hesap.", newcomers_.size());
}

Routine SiteAdminLink::TellCatalogue(Next next) {
  constexpr double kAfterFailure = 30;
  *next = Now() + kLook;
  if (!std::exchange(isCatalogueNew_, false)) co_return;
  const auto telling = Ask("POST", "catalog", LiveMarket::CatalogJson());
  if (IsAccepted("catalog", co_await telling)) co_return;
  isCatalogueNew_ = true;
  *next = Now() + kAfterFailure;
}
