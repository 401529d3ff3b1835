#include "game/store/CoinTopUpClient.h"

#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Process.h"
#include "engine/ProgramLocal.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/store/TebexStore.h"

namespace {

struct TopUp {
  std::vector<CoinTopUpClient::Entry> entries;
  int version = 0;
  std::string status;
  double requestedAt = -999;  // unscaled time
  std::string page;           // where he pays
  int awaitedPages = 0;       // one for each press of "buy": no server opens pages unasked
  Failure hasFailed;          // to open it; null once there is other news
};
const ProgramLocal<TopUp> topUp;

}  // namespace

void CoinTopUpClient::Request() {
  constexpr double kInterval = 5;
  const double now = Clock::Current().UnscaledTime();
  auto* wallet = OfOwnShip<PlayerWalletOnline>();
  if (!wallet || now - topUp->requestedAt < kInterval) return;
  topUp->requestedAt = now;
  wallet->ToServer<&PlayerWalletOnline::CmdRequestTopUpCatalog>();
}

void CoinTopUpClient::Buy(int32_t id) {
  auto* wallet = OfOwnShip<PlayerWalletOnline>();
  if (!wallet) return;
  SetStatus(HudUi::L("Ödeme sayfası hazırlanıyor…", "Preparing the payment page…"));
  ++topUp->awaitedPages;
  wallet->ToServer<&PlayerWalletOnline::CmdRequestTopUp>(id);
}

void CoinTopUpClient::SetCatalog(std::vector<Entry> entries) {
  topUp->entries = std::move(entries);
  ++topUp->version;
}

void CoinTopUpClient::SetStatus(std::string status) {
  topUp->status = std::move(status);
  topUp->hasFailed = nullptr;
}

void CoinTopUpClient::OpenCheckout(const std::string& url) {
  if (!TebexStore::IsTrustedCheckoutUrl(url) || topUp->awaitedPages == 0) return;
  --topUp->awaitedPages;
  SetStatus(
      HudUi::L("Ödeme sayfası tarayıcıda açıldı. Ödeme onaylanınca Coin hesabına eklenir.",
               "The payment page opened in your browser. Coin is added once the payment is confirmed."));
  topUp->page = url;
  topUp->hasFailed = OpenInBrowser(url);
}

const std::vector<CoinTopUpClient::Entry>& CoinTopUpClient::Entries() {
  return topUp->entries;
}
int CoinTopUpClient::Version() {
  return topUp->version;
}
const std::string& CoinTopUpClient::Status() {
  if (topUp->hasFailed && *topUp->hasFailed) {
    Input::Current().SetClipboardText(topUp->page);
    SetStatus(HudUi::L("Tarayıcı açılamadı. Ödeme sayfasının adresi kopyalandı: bir tarayıcıya yapıştır.",
                       "No browser could be opened. The address of the payment page was copied: paste it "
                       "into one."));
  }
  return topUp->status;
}
