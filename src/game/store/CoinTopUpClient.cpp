#include "game/store/CoinTopUpClient.h"

#include "engine/ProgramLocal.h"

namespace {
const ProgramLocal<std::vector<CoinTopUpClient::Entry>> catalog;
}

void CoinTopUpClient::SetCatalog(std::vector<Entry> entries) {
  *catalog = std::move(entries);
}
const std::vector<CoinTopUpClient::Entry>& CoinTopUpClient::Entries() {
  return *catalog;
}
