// How the operator sells coins: <data>/live/tebex.json. The server reads it again when it has changed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Files.h"
#include "base/Json.h"

struct TebexPackageConfig {
  int32_t tebexPackageId = 0;  // in the web store
  int64_t coins = 0, bonusCoins = 0;
  std::string title;  // empty for that of the web store

  int64_t TotalCoins() const;
};
JSON_RECORD(TebexPackageConfig, tebexPackageId, coins, bonusCoins, title)

struct TebexConfig {
  bool enabled = false;
  std::string publicToken, apiBase;
  std::string completeUrl, cancelUrl;  // where buyers go from the payment page
  std::vector<TebexPackageConfig> packages;
  std::string webQueueUrl, webQueueKey;  // of what is sold on the website

  static Path File();
  // Sells nothing, and shows an operator what to fill in.
  static std::string Template();
  // Throws JsonError.
  static TebexConfig Read(std::string_view text);
  // What switches a part of it off, a line for each, for the operator who wrote `text`.
  std::vector<std::string> FaultsIn(std::string_view text) const;

  // Null for a package without coins. Of several lines for one the first with coins counts.
  const TebexPackageConfig* Find(int32_t tebexPackageId) const;
  // Letters, digits and "-", so that it can stand in an address and in a file's name.
  static bool IsSafeId(std::string_view id);
  static bool IsSecure(std::string_view address);  // https
  bool HasStore() const { return IsSafeId(publicToken) && IsSecure(apiBase); }
  bool HasWebQueue() const;
};
JSON_RECORD(TebexConfig, enabled, publicToken, apiBase, completeUrl, cancelUrl, packages, webQueueUrl,
            webQueueKey)
