// The stand-in for web store and website behind the server of a test, which sells coins there: package 7 for
// 600, and package 8, which nobody has coins for.
#pragma once

#include "base/Text.h"
#include "game/store/TebexConfig.h"
#include "support/World.h"
#include "webstore/WebStore.h"

struct CoinShop {
  static constexpr std::string_view kAddress = "https://shop.test", kKey = "0123456789abcdef0123456789abcdef";
  static constexpr int64_t kCoins = 600;

  WebStore store;

  explicit CoinShop(uint64_t seed = 1) : CoinShop(FirstBooks(), seed) {}
  CoinShop(WebStore::Books books, uint64_t seed)
      : store(std::string(kAddress), std::string(kKey), std::move(books), seed) {}

  static WebStore::Books FirstBooks() {
    return {.packages = {{7, "Sack of coins", 4.99f}, {8, "Nothing", 1}}};
  }

  // All other requests go on to the test's website.
  void Open(World& world) {
    const std::string address(kAddress), key(kKey);
    const TebexConfig config{.enabled = true,
                             .publicToken = key,
                             .apiBase = address + "/api/",
                             .packages = {{7, 500, 100}},
                             .webQueueUrl = address + "/api/game/sales",
                             .webQueueKey = key};
    const Path& data = world.server().dataFolder;
    std::filesystem::create_directories(data / "live");
    WriteFile(data / "live/tebex.json", ToJson(config));
    WriteFile(data / "site_key.txt", key + "\n");
    world.server().settings.Set("siteApi", address + "/api/game");
    for (const char* file : {"siteKeyFile", "gameKeyFile"})
      world.server().settings.Set(file, (data / "site_key.txt").string());
    world.website.answer = [this, others = world.website.answer](const HttpRequest& request) {
      return request.address.starts_with(kAddress) ? Answer(request) : others(request);
    };
  }

  HttpAnswer Answer(const HttpRequest& request) {
    const std::string target = request.address.substr(kAddress.size());
    const size_t mark = std::min(target.find('?'), target.size() - 1);
    const bool hasQuery = target[mark] == '?';
    HttpServer::Request asked{request.method, hasQuery ? target.substr(0, mark) : target, request.body,
                              hasQuery ? target.substr(mark + 1) : ""};
    for (const std::string_view line : Split(request.headers, '\n')) {
      const size_t colon = line.find(':');
      asked.headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
    }
    return std::get<HttpAnswer>(store.Answer(asked));
  }
};
