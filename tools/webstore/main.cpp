// A web store and an operator's website to try out purchases with, on one machine. Nobody is charged.
#include <csignal>
#include <iostream>
#include <mutex>

#include "app/Folders.h"
#include "base/AtomicFileUtility.h"
#include "base/Crypto.h"
#include "base/Numbers.h"
#include "engine/Switches.h"
#include "game/store/TebexConfig.h"
#include "webstore/WebStore.h"

namespace {

// Serves both the help text and AllowOnly, so a new switch has to be entered here.
constexpr Switch kSwitches[] = {
    {"-data", "<folder>", "of the server that shall sell here: it gets a live/tebex.json of this store"},
    {"-port", "<number>", "8443 if you say nothing"},
};

struct OnSale {
  SoldPackage package;
  int64_t coins, bonusCoins;
};
// Fills the store's packages as well as the server's config, so both know the same ids; the coins
// go only into the config.
const OnSale kOnSale[] = {{{101, "Purse", 4.99f}, 500, 0},
                          {{102, "Chest", 9.99f}, 1000, 100},
                          {{103, "Shipload", 19.99f}, 2000, 500}};

// Throws for one that sells elsewhere.
void SellHere(const Path& file, const std::string& address, const std::string& key) {
  if (const auto text = ReadFile(file)) {
    const auto before = FromJson<TebexConfig>(*text);
    if (!before.publicToken.empty() && !before.apiBase.starts_with("https://localhost:"))
      throw std::runtime_error(file.string() + " belongs to a real store, and stays as it is");
  }
  // The same key is token and queue key, since WebStore compares both with its one key_. The paths
  // must match those it answers: "/api" for the store, "/api/game/sales" for the sales.
  TebexConfig config{.enabled = true,
                     .publicToken = key,
                     .apiBase = address + "/api",
                     .completeUrl = address + "/paid",
                     .cancelUrl = address + "/cancelled",
                     .webQueueUrl = address + "/api/game/sales",
                     .webQueueKey = key};
  for (const OnSale& each : kOnSale)
    config.packages.push_back({each.package.id, each.coins, each.bonusCoins});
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
  // A blocked signal stays pending until sigwait below takes it. Otherwise it would end the
  // process at once, without the last keepBooks.
  pthread_sigmask(SIG_BLOCK, &endings, nullptr);

  const auto port = ParseInt(commandLine.Value("-port").value_or("8443"));
  if (!port) throw std::runtime_error("-port: a whole number is needed");
  // The key is new at each start, so the config and the key file are written anew too; a server
  // still using the former key gets a 403.
  const std::string address = "https://localhost:" + std::to_string(*port), key = ToHex(RandomBytes(16));
  // Beside the server's records of what it has delivered: no basket may ever have the name of an earlier one.
  const Path booksFile = data / "webstore_books.json";
  AtomicFileUtility files;
  WebStore::Books books = FromJson<WebStore::Books>(files.ReadAllTextOrBackup(booksFile).value_or("{}"));
  // What is on sale comes from the table above, not from the saved books; baskets, sales and
  // commands go on where they stopped.
  books.packages.clear();
  for (const OnSale& each : kOnSale) books.packages.push_back(each.package);
  WebStore store(address, key, books);
  std::mutex gate;
  const auto keepBooks = [&] {
    // Copying and writing have to be one step: of two requests at once, the one with the older
    // copy could otherwise write last and undo the newer. Answer has let go of the store's own
    // lock by then.
    const std::lock_guard lock(gate);
    files.WriteAtomic(booksFile, ToJson(store.books()));
  };
  const Certificate certificate = Certificate::ForThisMachine();
  // Declared after the store, the files and keepBooks, which its handler uses by reference, so
  // that it is destroyed before them.
  const HttpServer server({.port = *port, .largestBody = 8 << 20, .certificate = certificate},
                          [&](const HttpServer::Request& request) {
                            auto reply = store.Answer(request);
                            if (request.method == "POST") keepBooks();
                            return reply;
                          });
  const Path certificateFile = data / "webstore.pem";
  // Comes after the certificate and the server: if either throws, the config stays as it was.
  SellHere(data / "live" / "tebex.json", address, key);
  WriteFile(certificateFile, certificate.certificate);
  const Path keyFile = data / "webstore_key.txt";
  WriteFile(keyFile, key, WriteRights::OwnerOnly);
  std::cout << "The desk: " << address << "\nStart the server with  -trustCertificate "
            << certificateFile.string() << " -checkoutDomain localhost -siteApi " << address
            << "/api/game -siteKeyFile " << keyFile.string() << " -gameKeyFile " << keyFile.string()
            << "\nand the game with    -checkoutDomain localhost" << std::endl;
  int signal = 0;
  // Holds main here while requests are answered; returning would destroy the server.
  sigwait(&endings, &signal);
  keepBooks();
  return 0;
} catch (const std::exception& error) {
  // This catch belongs to the whole of main, so its locals, the server among them, are already
  // destroyed here.
  std::cerr << "webstore: " << error.what() << '\n';
  return 1;
}
