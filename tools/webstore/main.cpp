// A web store and an operator's website to try out purchases with, on one machine. Nobody is charged.
#include <csignal>
#include <iostream>

#include "app/Folders.h"
#include "base/Crypto.h"
#include "base/Numbers.h"
#include "engine/Switches.h"
#include "game/store/TebexConfig.h"
#include "webstore/WebStore.h"

namespace {

constexpr Switch kSwitches[] = {
    {"-data", "<folder>", "of the server that shall sell here: it gets a live/tebex.json of this store"},
    {"-port", "<number>", "8443 if you say nothing"},
};

const std::vector<SoldPackage> kPackages = {
    {101, "500 Coin", 4.99f}, {102, "1.200 Coin", 9.99f}, {103, "3.000 Coin", 19.99f}};

// Throws for one that sells elsewhere.
void SellHere(const Path& file, const std::string& address, const std::string& key) {
  if (const auto text = ReadFile(file)) {
    const auto before = FromJson<TebexConfig>(*text);
    if (!before.publicToken.empty() && !before.apiBase.starts_with("https://localhost:"))
      throw std::runtime_error(file.string() + " belongs to a real store, and stays as it is");
  }
  TebexConfig config{.enabled = true,
                     .publicToken = key,
                     .apiBase = address + "/api",
                     .completeUrl = address + "/paid",
                     .cancelUrl = address + "/cancelled",
                     .webQueueUrl = address + "/api/game/sales",
                     .webQueueKey = key};
  for (int64_t coins = 500; const SoldPackage& each : kPackages) {
    config.packages.push_back({each.id, coins, coins / 10});
    coins = coins * 5 / 2;
  }
  std::filesystem::create_directories(file.parent_path());
  WriteFile(file, ToJson(config), WriteRights::OwnerOnly);
}

}  // namespace

int main(int count, char** words) try {
  const CommandLine commandLine({words + 1, words + count});
  if (AsksForHelp(commandLine)) {
    std::cout << "webstore [switches]\n" << Describe(kSwitches);
    return 0;
  }
  AllowOnly(kSwitches, commandLine);
  const Path data = commandLine.Value("-data").value_or(DefaultDataFolder("server").string());
  // Before the server's threads begin, so that the signals reach this one.
  sigset_t endings;
  sigemptyset(&endings);
  sigaddset(&endings, SIGINT);
  sigaddset(&endings, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &endings, nullptr);

  const auto port = ParseInt(commandLine.Value("-port").value_or("8443"));
  if (!port) throw std::runtime_error("-port: a whole number is needed");
  const std::string address = "https://localhost:" + std::to_string(*port), key = ToHex(RandomBytes(16));
  WebStore store(address, key, {.packages = kPackages});
  const Certificate certificate = Certificate::ForThisMachine();
  const HttpServer server({.port = *port, .largestBody = 8 << 20, .certificate = certificate},
                          [&store](const HttpServer::Request& request) { return store.Answer(request); });
  const Path certificateFile = data / "webstore.pem";
  SellHere(data / "live" / "tebex.json", address, key);
  WriteFile(certificateFile, certificate.certificate);
  std::cout << "The desk: " << address << "\nStart the server with  -trustCertificate "
            << certificateFile.string()
            << " -checkoutDomain localhost\nand the game with    -checkoutDomain localhost" << std::endl;
  int signal = 0;
  sigwait(&endings, &signal);
  return 0;
} catch (const std::exception& error) {
  std::cerr << "webstore: " << error.what() << '\n';
  return 1;
}
