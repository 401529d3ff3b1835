#include "game/store/TebexConfig.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/operators/LiveConfig.h"
#include "game/accounts/AccountApi.h"

namespace {

constexpr std::string_view kApiBase = "https://headless.tebex.io/api";
constexpr size_t kShortestKey = 32;

}  // namespace

int64_t TebexPackageConfig::TotalCoins() const {
  return SaturatingAdd(std::max<int64_t>(coins, 0), std::max<int64_t>(bonusCoins, 0));
}

Path TebexConfig::File() {
  return LiveConfig::Dir() / "tebex.json";
}

std::string TebexConfig::Template() {
  const std::string website = JsonString(WebsiteAddress());
  return Format(
      "{{\r\n"
      "  \"enabled\": false,\r\n"
      "  \"publicToken\": \"\",\r\n"
      "  \"apiBase\": {0},\r\n"
      "  \"completeUrl\": {1},\r\n"
      "  \"cancelUrl\": {1},\r\n"
      "  \"packages\": [\r\n"
      "    {{ \"tebexPackageId\": 0, \"coins\": 500, \"bonusCoins\": 0, \"title\": \"\" }}\r\n"
      "  ]\r\n"
      "}}\r\n",
      JsonString(kApiBase), website);
}

TebexConfig TebexConfig::Read(std::string_view text) {
  auto config = FromJson<TebexConfig>(text);
  config.publicToken = Trim(config.publicToken);
  config.apiBase = Trim(config.apiBase);
  while (config.apiBase.ends_with('/')) config.apiBase.pop_back();
  if (config.apiBase.empty()) config.apiBase = kApiBase;
  if (IsBlank(config.completeUrl)) config.completeUrl = WebsiteAddress();
  if (IsBlank(config.cancelUrl)) config.cancelUrl = WebsiteAddress();
  config.webQueueUrl = Trim(config.webQueueUrl);
  return config;
}

std::vector<std::string> TebexConfig::FaultsIn(std::string_view text) const {
  std::vector<std::string> faults;
  try {
    FromJson<TebexConfig>(text, JsonMembersAllowed::KnownOnly);
  } catch (const JsonError& error) {
    faults.push_back(Format("Yanlış yazılmış bir ad olabilir: {0}.", error.what()));
  }
  for (const TebexPackageConfig& each : packages) {
    const TebexPackageConfig* valid = Find(each.tebexPackageId);
    if (valid && valid != &each)
      faults.push_back(
          Format("tebexPackageId {0} birden çok satırda var: geçerli olan, {1} coin veren satır.",
                 each.tebexPackageId, valid->TotalCoins()));
  }
  if (enabled && !HasStore())
    faults.push_back(
        "\"enabled\": true ama publicToken boş/geçersiz ya da apiBase https değil — coin yükleme kapalı "
        "kalıyor.");
  if (webQueueUrl.empty() && webQueueKey.empty()) return faults;
  if (!IsSecure(webQueueUrl))
    faults.push_back("webQueueUrl \"https://\" ile başlamıyor — sitenin satışları TESLİM EDİLMİYOR.");
  if (webQueueKey.size() < kShortestKey)
    faults.push_back(
        Format("webQueueKey {0} karakterden kısa — sitenin satışları TESLİM EDİLMİYOR.", kShortestKey));
  return faults;
}

const TebexPackageConfig* TebexConfig::Find(int32_t tebexPackageId) const {
  if (tebexPackageId < 1) return nullptr;
  const auto found = std::ranges::find_if(packages, [&](const TebexPackageConfig& each) {
    return each.tebexPackageId == tebexPackageId && each.TotalCoins() > 0;
  });
  return found == packages.end() ? nullptr : &*found;
}

bool TebexConfig::IsSafeId(std::string_view id) {
  constexpr size_t kLongest = 128;
  return !id.empty() && id.size() <= kLongest && std::ranges::all_of(id, [](char each) {
    return (each >= '0' && each <= '9') || (each >= 'a' && each <= 'z') || (each >= 'A' && each <= 'Z') ||
           each == '-';
  });
}

bool TebexConfig::IsSecure(std::string_view address) {
  constexpr std::string_view kScheme = "https://";
  return EqualIgnoreCase(address.substr(0, kScheme.size()), kScheme);
}

bool TebexConfig::HasWebQueue() const {
  return IsSecure(webQueueUrl) && webQueueKey.size() >= kShortestKey;
}
