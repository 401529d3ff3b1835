// Between the captain who buys coins and the store that sells them.
#include "game/economy/PlayerWalletOnline.h"
#include "common/localization/HudUi.h"
#include "common/windows/RewardMessageUI.h"
#include "game/store/TebexStore.h"

// Carries the captain's requests for coins to the store on the server, and the answers back to
// CoinTopUpClient on his side. Without a store he still gets an answer, an empty catalogue.
void PlayerWalletOnline::CmdRequestTopUpCatalog() {
  const TebexStore* store = TebexStore::Instance();
  ToOwner<&PlayerWalletOnline::TargetTopUpCatalog>(store ? store->Catalog()
                                                         : std::vector<CoinTopUpClient::Entry>());
}

// The client names only a package; the checkout is left to the store. Without a store the request
// is dropped.
void PlayerWalletOnline::CmdRequestTopUp(int32_t tebexPackageId) {
  if (TebexStore* store = TebexStore::Instance()) store->ServerRequestCheckout(*this, tebexPackageId);
}

void PlayerWalletOnline::TargetTopUpCatalog(std::vector<CoinTopUpClient::Entry> entries) {
  CoinTopUpClient::SetCatalog(std::move(entries));
}

void PlayerWalletOnline::TargetTopUpCheckout(std::string url) {
  CoinTopUpClient::OpenCheckout(url);
}

void PlayerWalletOnline::TargetTopUpMessage(std::string packed) {
  // Unpacked once, so that the top-up status and the notice show the same words.
  const std::string message = HudUi::Unpack(packed);
  CoinTopUpClient::SetStatus(message);
  RewardMessageUI::Notify(message);
}
