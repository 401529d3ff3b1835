#include "game/store/GrantQueueWatcher.h"

#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Databases.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "net/Network.h"

struct GrantQueueWatcher::Queue {
  std::string_view folder, ending, separator;
  std::string_view form;
  std::string_view owner;  // in the trail
};

struct GrantQueueWatcher::Grant {
  int32_t account;
  std::string what;  // the id of a pack, or a number of days
};

const GrantQueueWatcher::Queue GrantQueueWatcher::kQueues[] = {
    {"CoinQueue", ".coin", "__", "hesapId__paketId__benzersizID.coin", "CoinGrantQueueWatcher"},
    {"PremiumQueue", ".grant", "_", "hesapId_gün_benzersizID.grant", "PremiumGrantQueueWatcher"},
    {"StarterPackQueue", ".pack", "__", "hesapId__paketId__benzersizID.pack",
     "StarterPackGrantQueueWatcher"}};

namespace {

// The names of the last grants, so that a file that outlived its grant gives nothing more.
constexpr std::string_view kArrived = "ArrivedGrants";
constexpr size_t kMostRemembered = 100;

// What makes a name unique stands at its end.
std::string KeyOf(const std::string& name) {
  constexpr size_t kLongest = 64;
  return PlayerSaveUtility::CleanKey(name.substr(name.size() - std::min(name.size(), kLongest)));
}

bool HasArrived(int32_t account, const std::string& name) {
  return PlayerSaveUtility::LoadIntDictionary(account, kArrived).Contains(KeyOf(name));
}

void Remember(int32_t account, const std::string& name) {
  auto names = PlayerSaveUtility::LoadIntDictionary(account, kArrived);
  while (names.Size() >= kMostRemembered) names.Remove(std::string(names.begin()->key));
  names.Set(KeyOf(name), 1);
  PlayerSaveUtility::SaveIntDictionary(account, kArrived, names);
}

void SetAside(const Path& file, std::string_view queue, std::string_view fault) {
  LogError("[{}] {}: {}", queue, OneLine(file.filename().string()), fault);
  std::error_code ignored;
  std::filesystem::rename(file, file.string() + ".error", ignored);
}

}  // namespace

void GrantQueueWatcher::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Watch();
}

Routine GrantQueueWatcher::Watch() {
  constexpr double kInterval = 5;
  while (true) {
    co_await RealSeconds{kInterval};
    for (const Queue& queue : kQueues) {
      const std::vector<Path> files = FilesOf(queue);
      for (const Path& file : files) co_await Process(&queue, file);
    }
  }
}

std::vector<Path> GrantQueueWatcher::FilesOf(const Queue& queue) {
  constexpr double kSecondsBetweenAlerts = 300;
  const Path folder = Program::Current().dataFolder / queue.folder;
  try {
    std::filesystem::create_directories(folder);
    return ListFiles(folder, queue.ending);
  } catch (const std::exception& error) {
    const double now = Clock::Current().RealTime();
    if (now < nextAlert_) return {};
    nextAlert_ = now + kSecondsBetweenAlerts;
    LogError("[{}] Kuyruk klasörü KULLANILAMIYOR: {}", queue.folder, error.what());
    ServerAuditLog::Signal(
        "queue.unavailable", 0, "",
        Format("{0} kuyruk klasörü okunamıyor — satın alımlar teslim EDİLMİYOR.", queue.folder),
        AuditSeverity::Alert, TrailData({{"queue", std::string(queue.folder)}}));
    return {};
  }
}

std::optional<GrantQueueWatcher::Grant> GrantQueueWatcher::Read(const Queue& queue, const std::string& name) {
  const size_t first = name.find(queue.separator);
  if (first == name.npos) return std::nullopt;
  const size_t second = first + queue.separator.size(), end = name.find(queue.separator, second);
  const int32_t account = ParseInt(name.substr(0, first)).value_or(0);
  if (account < 1) return std::nullopt;
  return Grant{account, name.substr(second, end == name.npos ? end : end - second)};
}

Routine GrantQueueWatcher::Process(const Queue* queue, Path file) {
  const auto grant = Read(*queue, file.stem().string());
  if (!grant) {
    SetAside(file, queue->folder, Format("Geçersiz dosya adı formatı (beklenen: {0})", queue->form));
    co_return;
  }
  co_await PlayerSaveUtility::ReadAhead(grant->account);
  const std::string name = file.filename().string();
  const StarterPackDefinition* pack =
      queue->ending == ".pack" ? StarterPackDatabase::GetPack(grant->what) : nullptr;
  if (!HasArrived(grant->account, name) && pack &&
      PlayerStarterPackOnline::ServerHasRedeemed(grant->account, *pack)) {
    LogWarning("[{}] accountId={} zaten '{}' paketini almış, atlanıyor.", queue->folder, grant->account,
               grant->what);
    Remember(grant->account, name);
  }
  if (!HasArrived(grant->account, name)) {
    DeliveryResult result = DeliveryResult::NotNow;
    PlayerSaveUtility::SaveTogether([&] {
      result = Give(*queue, *grant);
      if (result == DeliveryResult::Given) Remember(grant->account, name);
    });
    if (result == DeliveryResult::Impossible)
      SetAside(file, queue->folder, "Böyle bir paket yok.");
    else if (result != DeliveryResult::Given && waiting_.insert(name).second)
      LogWarning("[{}] {}: hesaba şu an yazılamıyor ya da deposu dolu, beklemede.", queue->folder, name);
    co_return;
  }
  if (Program::Current().files.TryGetPending(PlayerSaveUtility::FilePath(grant->account))) co_return;
  waiting_.erase(name);
  std::error_code ignored;
  std::filesystem::remove(file, ignored);
}

DeliveryResult GrantQueueWatcher::Give(const Queue& queue, const Grant& grant) {
  const Caller caller = {queue.owner, "ProcessGrantFile"};
  if (queue.ending == ".grant")
    return Delivery::Give(grant.account, {{Goods::PremiumDays, ParseInt(grant.what).value_or(0)}}, caller);
  if (queue.ending == ".coin") {
    const CoinPackageDefinition* coins = CoinPackageDatabase::GetPackage(grant.what);
    if (!coins) return DeliveryResult::Impossible;
    return Delivery::Give(grant.account, {{Goods::Coin, coins->coinAmount}}, caller);
  }
  const StarterPackDefinition* pack = StarterPackDatabase::GetPack(grant.what);
  return pack ? PlayerStarterPackOnline::ServerGive(grant.account, *pack, caller)
              : DeliveryResult::Impossible;
}
