#include "game/store/TebexStore.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/operators/LiveFile.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/store/CoinDeed.h"
#include "game/store/TebexApi.h"
#include "game/website/AskWeb.h"
#include "net/Network.h"

namespace {

constexpr double kLoopSeconds = 3;
constexpr double kCatalogRefreshSeconds = 600, kCatalogRetrySeconds = 30;
constexpr double kCheckoutCooldownSeconds = 8, kFirstCheckSeconds = 10;
constexpr double kWebQueueSeconds = 10;
constexpr std::string_view kCheckoutDomain = "tebex.io";

}  // namespace

TebexStore* TebexStore::Instance() {
  return Scene::Current().First<TebexStore>();
}

double TebexStore::Now() {
  return Clock::Current().RealTime();
}

Path TebexStore::Folder() {
  return Program::Current().dataFolder / "tebex";
}

void TebexStore::OnStart() {
  if (!Network::Current().IsServer() || Program::Current().dataFolder.empty()) return;
  WriteExample();
  const auto take = [this](const std::optional<std::string>& text) { TakeConfig(text); };
  const auto refuse = [](const std::string& fault, bool isOldKept) {
    TellOfConfig(Format("tebex.json okunamadı ({0}): {1}",
                        isOldKept ? "eski ayar korunuyor" : "eski ayar yok, coin yükleme kapalı", fault));
  };
  LiveFile::Follow(*this, {TebexConfig::File(), take, refuse});
  Loop();
}

Routine TebexStore::Loop() {
  co_await pending_.Load(*this);
  pending_.Change([](PendingFile& all) {
    std::erase_if(all.items, [](const Pending& each) {
      return each.accountId < 1 || !TebexConfig::IsSafeId(each.ident);
    });
  });
  if (!pending_->items.empty()) LogInfo("[Tebex] Takipteki sepet: {}", pending_->items.size());
  co_await webCursor_.Load(*this);
  while (true) {
    try {
      if (freshConfig_) ApplyConfig(*std::exchange(freshConfig_, std::nullopt));
      // A website that is slow to answer holds up nobody who has paid in the game.
      if (config_.HasWebQueue() && !webQueue_.IsRunning() && Now() - webQueueAt_ >= kWebQueueSeconds) {
        webQueueAt_ = Now();
        webQueue_ = PollWebQueue();
      }
      if (config_.HasStore()) {
        if (config_.enabled && (isCatalogDirty_ || Now() - catalogAt_ >= kCatalogRefreshSeconds))
          co_await RefreshCatalog();
        co_await PollBaskets();
      }
    } catch (const std::exception& error) {
      LogError("[Tebex] {}", error.what());
    }
    co_await RealSeconds{kLoopSeconds};
  }
}

Routine TebexStore::Finish(std::vector<Routine> all) {
  for (const Routine& each : all) {
    try {
      co_await each;
    } catch (const std::exception& error) {
      LogError("[Tebex] {}", error.what());
    }
  }
}

// ---- Settings

void TebexStore::WriteExample() {
  const Path file = TebexConfig::File();
  try {
    std::filesystem::create_directories(file.parent_path());
    if (CreateFileExclusively(file, TebexConfig::Template(), WriteRights::OwnerOnly))
      LogInfo("[Tebex] Örnek ayar dosyası yazıldı (kapalı): {}", file.string());
  } catch (const std::exception& error) {
    LogError("[Tebex] Klasör hazırlanamadı: {}", error.what());
  }
}

void TebexStore::TakeConfig(const std::optional<std::string>& text) {
  if (!text) {
    LogInfo("[Tebex] tebex.json kaldırıldı — coin yükleme kapandı.");
    freshConfig_.emplace();
    return;
  }
  if (IsBlank(*text)) throw std::runtime_error("dosya boş");
  freshConfig_ = TebexConfig::Read(*text);
  for (const std::string& fault : freshConfig_->FaultsIn(*text)) TellOfConfig("tebex.json: " + fault);
  LogInfo("[Tebex] Ayar yüklendi: {}, {} paket eşlemesi.", freshConfig_->enabled ? "AÇIK" : "kapalı",
          freshConfig_->packages.size());
}

void TebexStore::TellOfConfig(const std::string& fault) {
  LogError("[Tebex] {}", fault);
  ServerAuditLog::Signal("tebex.config", 0, "", fault, AuditSeverity::Alert);
}

void TebexStore::ApplyConfig(TebexConfig fresh) {
  const std::string before = StoreAddress();
  config_ = std::move(fresh);
  isCatalogDirty_ = true;
  if (StoreAddress() != before) listed_.clear();
  FillCatalog();
}

// ---- The catalogue

Routine TebexStore::RefreshCatalog() {
  const auto asked = AskWeb("GET", StoreAddress() + "/packages");
  const HttpAnswer answer = co_await asked;
  const auto reading = ReadAnswer<tebex::PackagesEnvelope>(answer);
  const auto reply = co_await reading;
  isCatalogDirty_ = false;
  catalogAt_ = Now();
  if (!reply || !reply->data) {
    catalogAt_ += kCatalogRetrySeconds - kCatalogRefreshSeconds;
    LogWarning("[Tebex] Paket listesi alınamadı (HTTP {}). {}", answer.status, answer.error);
    co_return;
  }
  listed_.clear();
  for (const auto& each : *reply->data)
    if (each)
      listed_.push_back({each->id, each->name, 0, Format("{0:F2} {1}", each->total_price, each->currency)});
  FillCatalog();
  LogInfo("[Tebex] Katalog: Tebex'te {} paket, oyunda satışta {}.", listed_.size(), catalog_.size());
}

// Also when tebex.json has changed while the web store is silent: nobody may pay for what he will not get.
void TebexStore::FillCatalog() {
  catalog_.clear();
  if (!config_.enabled || !config_.HasStore()) return;
  for (const TebexPackageConfig& each : config_.packages) {
    const auto sold = std::ranges::find(listed_, each.tebexPackageId, &CoinTopUpClient::Entry::id);
    // Of several lines for a package only one counts.
    if (sold == listed_.end() || config_.Find(each.tebexPackageId) != &each) continue;
    const std::string_view title = Trim(each.title);
    catalog_.push_back(
        {sold->id, title.empty() ? sold->title : std::string(title), each.TotalCoins(), sold->price});
  }
}

bool TebexStore::IsOnSale(int32_t packageId) const {
  return std::ranges::count(catalog_, packageId, &CoinTopUpClient::Entry::id) > 0;
}

// ---- The checkout

void TebexStore::ServerRequestCheckout(PlayerWalletOnline& wallet, int32_t packageId) {
  const int32_t account = Captain::AccountToSave(wallet.object());
  if (account < 1) return;
  if (!IsOnSale(packageId)) return SayClosed(&wallet);
  Buyer& buyer = buyers_[account];
  if (buyer.checkout.IsRunning() || Now() - buyer.checkoutAt < kCheckoutCooldownSeconds) {
    return Say(&wallet, "Lütfen birkaç saniye bekleyip tekrar dene.",
               "Please wait a few seconds and try again.");
  }
  buyer.checkoutAt = Now();
  buyer.checkout = CreateCheckout(&wallet, account, packageId);
}

Routine TebexStore::CreateCheckout(Ref<PlayerWalletOnline> wallet, int32_t accountId, int32_t packageId) {
  const std::string name = TebexVariableName(Captain::Of(wallet->object()).name, accountId);
  // Who has not paid yet gets the same page again: else he could open pages without end, and the server would
  // follow them all.
  const auto before = std::ranges::find_if(
      pending_->items.rbegin(), pending_->items.rend(),
      [&](const Pending& each) { return each.accountId == accountId && each.packageId == packageId; });
  if (before != pending_->items.rend()) {
    const std::string ident = before->ident;
    const double askedAt = Now();
    const auto asking = AskWeb("GET", StoreAddress() + "/baskets/" + ident);
    const HttpAnswer answer = co_await asking;
    const auto reading = ReadAnswer<tebex::BasketEnvelope>(answer);
    const auto reply = co_await reading;
    if (reply && reply->data && !reply->data->complete && IsTrustedCheckoutUrl(reply->data->links.checkout)) {
      followed_[ident].unpaidAt = askedAt;
      co_await OpenPage(wallet, ident, reply->data->links.checkout);
      co_return;
    }
  }

  const tebex::NewBasket wanted{config_.completeUrl, config_.cancelUrl, true, {accountId}};
  const auto opening = AskWeb("POST", StoreAddress() + "/baskets", ToJson(wanted));
  HttpAnswer answer = co_await opening;
  const auto readingBasket = ReadAnswer<tebex::BasketEnvelope>(answer);
  auto basket = co_await readingBasket;
  const std::string ident = basket && basket->data ? basket->data->ident : "";
  if (!TebexConfig::IsSafeId(ident)) {
    Fail(wallet.Get(), accountId, fmt::format("sepet açılamadı (HTTP {})", answer.status));
    co_return;
  }

  const tebex::NewPackage package{std::to_string(packageId), 1, {accountId}, {name}};
  const auto adding = AskWeb("POST", config_.apiBase + "/baskets/" + ident + "/packages", ToJson(package));
  answer = co_await adding;
  const auto readingPage = ReadAnswer<tebex::BasketEnvelope>(answer);
  basket = co_await readingPage;
  const std::string page = basket && basket->data ? basket->data->links.checkout : "";
  if (!IsTrustedCheckoutUrl(page)) {
    Fail(wallet.Get(), accountId,
         fmt::format("paket sepete eklenemedi (HTTP {}, paket {})", answer.status, packageId));
    co_return;
  }

  pending_.ChangeUnsaved([&](PendingFile& all) {
    all.items.push_back({ident, accountId, packageId, Clock::UnixNow()});
  });
  co_await OpenPage(wallet, ident, page);
}

// From now on the basket is followed as if it were new.
Routine TebexStore::OpenPage(Ref<PlayerWalletOnline> wallet, std::string ident, std::string page) {
  const auto known = std::ranges::find(pending_->items, ident, &Pending::ident);
  if (known == pending_->items.end()) co_return;  // he has paid meanwhile
  Pending basket = *known;
  basket.createdUnix = Clock::UnixNow();
  pending_.Change([&](PendingFile& all) { *std::ranges::find(all.items, ident, &Pending::ident) = basket; });
  followed_[ident].nextLook = Now() + kFirstCheckSeconds;
  // Nobody pays before the server is sure to remember it.
  const auto isKept = std::make_shared<bool>(false);
  co_await WaitForDisk(*this, Program::Current().dataFolder / kPendingFile, isKept);
  if (!*isKept) {
    Fail(wallet.Get(), basket.accountId, "pending.json yazılamadı");
    co_return;
  }
  if (!IsOnSale(basket.packageId)) {
    SayClosed(wallet.Get());
    co_return;
  }
  ServerAuditLog::Log("tebex.checkout", AuditSeverity::Info, basket.accountId, "",
                      Format("Coin yükleme sepeti açıldı (paket {0}).", basket.packageId), "system",
                      TrailData({{"basket", ident}, {"package", basket.packageId}}));
  if (wallet) wallet->ToOwner<&PlayerWalletOnline::TargetTopUpCheckout>(page);
}

std::string TebexStore::StoreAddress() const {
  return config_.apiBase + "/accounts/" + config_.publicToken;
}

std::string TebexStore::TebexVariableName(std::string_view playerName, int32_t accountId) {
  constexpr int kLongest = 20;
  constexpr size_t kShortest = 3;
  std::string name;
  int length = 0;
  for (size_t i = 0; i < playerName.size() && length < kLongest;) {
    char32_t character = NextCharacter(playerName, i);
    if (character == '_') character = ' ';
    if (character != ' ' && !IsLetterOrDigit(character)) continue;
    AppendCharacter(name, character);
    ++length;
  }
  name = Trim(name);
  return Utf16Length(name) < kShortest ? Format("Kaptan{0}", accountId) : name;
}

bool TebexStore::IsTrustedCheckoutUrl(std::string_view url) {
  // Browsers read some addresses in surprising ways. None of these characters is in one that says where it
  // leads.
  constexpr std::string_view kInAHost = "abcdefghijklmnopqrstuvwxyz0123456789-.";
  if (!TebexConfig::IsSecure(url) ||
      !std::ranges::all_of(url, [](char each) { return each > ' ' && each < 127 && each != '\\'; }))
    return false;
  const std::string place = ToLower(url.substr(std::string_view("https://").size()));
  const size_t end = std::min(place.find_first_not_of(kInAHost), place.size());
  const std::string host = place.substr(0, end), rest = place.substr(end);
  const std::string trusted = ToLower(Program::Current().settings.Text("checkoutDomain", kCheckoutDomain));
  const size_t behindPort = rest.starts_with(':') ? rest.find_first_not_of("0123456789", 1) : 0;
  const bool isWhole =
      behindPort >= rest.size() || std::string_view("/?#").find(rest[behindPort]) != std::string_view::npos;
  return isWhole && !trusted.empty() && (host == trusted || host.ends_with("." + trusted));
}

// ---- What captains hear

void TebexStore::Fail(PlayerWalletOnline* wallet, int32_t accountId, std::string_view why) {
  LogWarning("[Tebex] Hesap {}: {}", accountId, why);
  Say(wallet, "Ödeme sayfası açılamadı. Biraz sonra tekrar dene.",
      "Could not open the payment page. Please try again shortly.");
}

void TebexStore::SayClosed(PlayerWalletOnline* wallet) {
  Say(wallet, "Coin yükleme şu an kapalı.", "Coin top-up is currently unavailable.");
}

void TebexStore::Say(PlayerWalletOnline* wallet, std::string_view turkish, std::string_view english,
                     const std::vector<std::string>& arguments) {
  if (wallet)
    wallet->ToOwner<&PlayerWalletOnline::TargetTopUpMessage>(HudUi::Pack(turkish, english, arguments));
}

void TebexStore::Thank(int32_t accountId, int64_t coins) {
  Say(FindOnlineWallet(accountId), "{0} Coin hesabına yüklendi. Teşekkürler!",
      "{0} Coin added to your account. Thank you!", {Grouped(coins)});
}

PlayerWalletOnline* TebexStore::FindOnlineWallet(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  return captain ? captain.ship->object().Get<PlayerWalletOnline>() : nullptr;
}
