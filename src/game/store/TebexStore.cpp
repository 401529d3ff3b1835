#include "game/store/TebexStore.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/store/AskWeb.h"
#include "game/store/CoinDeed.h"
#include "game/store/TebexApi.h"
#include "net/Network.h"

namespace {

constexpr double kLoopSeconds = 3, kConfigCheckSeconds = 5;
constexpr double kCatalogRefreshSeconds = 600, kCatalogRetrySeconds = 30;
constexpr double kCheckoutCooldownSeconds = 8, kFirstCheckSeconds = 10;
constexpr double kWebQueueSeconds = 10;
constexpr std::string_view kCheckoutDomain = "tebex.io";

double Now() {
  return Clock::Current().RealTime();
}

}  // namespace

TebexStore* TebexStore::Instance() {
  return Scene::Current().First<TebexStore>();
}

Path TebexStore::Folder() {
  return Program::Current().dataFolder / "tebex";
}

void TebexStore::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Loop();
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
      co_await ReloadConfigIfChanged();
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

// ---- Settings

Routine TebexStore::ReloadConfigIfChanged() {
  if (Now() - configCheckedAt_ < kConfigCheckSeconds) co_return;
  const bool isFirst = configCheckedAt_ < 0;
  configCheckedAt_ = Now();
  struct Look {
    std::optional<UtcTime> stamp;
    std::string text;
    bool isNew = false;
  };
  const Path file = TebexConfig::File();
  const auto looking =
      InBackground([file, known = configStamp_, example = isFirst ? TebexConfig::Template() : ""] {
        Look look{LastWriteTime(file)};
        if (!look.stamp && !example.empty()) {
          std::filesystem::create_directories(file.parent_path());
          look.isNew = CreateFileExclusively(file, example, WriteRights::OwnerOnly);
          look.stamp = LastWriteTime(file);
        }
        if (look.stamp && look.stamp != known) look.text = ReadFile(file).value_or("");
        return look;
      });
  try {
    const Look look = co_await looking;
    if (look.isNew) LogInfo("[Tebex] Örnek ayar dosyası yazıldı (kapalı): {}", file.string());
    if (look.stamp == configStamp_) co_return;
    configStamp_ = look.stamp;
    if (!look.stamp) {
      LogInfo("[Tebex] tebex.json kaldırıldı — coin yükleme kapandı.");
      ApplyConfig({});
      co_return;
    }
    if (IsBlank(look.text)) throw std::runtime_error("dosya boş");
    ApplyConfig(TebexConfig::Read(look.text));
    if (config_.enabled && !config_.HasStore())
      LogError(
          "[Tebex] \"enabled\": true ama publicToken boş/geçersiz ya da apiBase https değil — coin yükleme "
          "kapalı kalıyor.");
    LogInfo("[Tebex] Ayar yüklendi: {}, {} paket eşlemesi.", config_.enabled ? "AÇIK" : "kapalı",
            config_.packages.size());
  } catch (const std::exception& error) {
    LogError("[Tebex] tebex.json okunamadı (eski ayar korunuyor): {}", error.what());
  }
}

void TebexStore::ApplyConfig(TebexConfig fresh) {
  config_ = std::move(fresh);
  isCatalogDirty_ = true;
  if (!config_.enabled || !config_.HasStore()) catalog_.clear();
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
    LogWarning("[Tebex] Paket listesi alınamadı (HTTP {}).", answer.status);
    co_return;
  }
  catalog_.clear();
  for (const TebexPackageConfig& each : config_.packages) {
    const auto sold = std::ranges::find(*reply->data, each.tebexPackageId, &tebex::PackageData::id);
    if (each.tebexPackageId < 1 || each.TotalCoins() < 1 || sold == reply->data->end()) continue;
    const std::string_view title = Trim(each.title);
    catalog_.push_back({each.tebexPackageId, std::string(title.empty() ? sold->name : title),
                        each.TotalCoins(), Format("{0:F2} {1}", sold->total_price, sold->currency)});
  }
  LogInfo("[Tebex] Katalog: Tebex'te {} paket, oyunda satışta {}.", reply->data->size(), catalog_.size());
}

// ---- The checkout

void TebexStore::ServerRequestCheckout(PlayerWalletOnline& wallet, int32_t packageId) {
  const int32_t account = Captain::AccountToSave(wallet.object());
  if (account < 1) return;
  if (std::ranges::count(catalog_, packageId, &CoinTopUpClient::Entry::id) == 0)
    return Say(&wallet, "Coin yükleme şu an kapalı.", "Coin top-up is currently unavailable.");
  Checkout& checkout = checkouts_[account];
  if (checkout.running.IsRunning() || Now() - checkout.startedAt < kCheckoutCooldownSeconds) {
    return Say(&wallet, "Lütfen birkaç saniye bekleyip tekrar dene.",
               "Please wait a few seconds and try again.");
  }
  checkout.startedAt = Now();
  checkout.running = CreateCheckout(&wallet, account, packageId);
}

Routine TebexStore::CreateCheckout(Ref<PlayerWalletOnline> wallet, int32_t accountId, int32_t packageId) {
  const std::string name = TebexVariableName(Captain::Of(wallet->object()).name, accountId);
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

  // Nobody pays before the server is sure to remember the basket.
  const Pending opened{ident, accountId, packageId, Clock::UnixNow()};
  const auto isKept = std::make_shared<bool>(false);
  pending_.Change([&](PendingFile& all) { all.items.push_back(opened); });
  nextChecks_[ident] = Now() + kFirstCheckSeconds;
  co_await WaitForDisk(*this, Program::Current().dataFolder / kPendingFile, isKept);
  if (!*isKept) {
    Forget(opened);
    Fail(wallet.Get(), accountId, "pending.json yazılamadı");
    co_return;
  }
  ServerAuditLog::Log("tebex.checkout", AuditSeverity::Info, accountId, "",
                      Format("Coin yükleme sepeti açıldı (paket {0}).", packageId), "system",
                      TrailData({{"basket", ident}, {"package", packageId}}));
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
