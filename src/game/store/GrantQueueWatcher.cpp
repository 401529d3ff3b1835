#include "game/store/GrantQueueWatcher.h"

#include <unistd.h>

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
#include "engine/InBackground.h"
#include "engine/Program.h"
#include "engine/Settings.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "net/Network.h"

struct GrantQueueWatcher::Queue {
  std::string_view name, setting;  // the setting names a folder that is elsewhere
  std::string_view ending, separator;
  std::string_view form;
  std::string_view owner;  // in the trail
};

struct GrantQueueWatcher::Grant {
  int32_t account;
  std::string what;  // the id of a pack, or a number of days
  bool isUnique;     // by its file's name
  std::string name;  // by which the account remembers it
};

const GrantQueueWatcher::Queue GrantQueueWatcher::kQueues[] = {
    {"CoinQueue", "coinQueue", ".coin", "__", "hesapId__paketId__benzersizID.coin", "CoinGrantQueueWatcher"},
    {"PremiumQueue", "premiumQueue", ".grant", "_", "hesapId_gün_benzersizID.grant",
     "PremiumGrantQueueWatcher"},
    {"StarterPackQueue", "starterPackQueue", ".pack", "__", "hesapId__paketId__benzersizID.pack",
     "StarterPackGrantQueueWatcher"}};

namespace {

// The names of the last grants, so that a file that outlived its grant gives nothing more.
constexpr std::string_view kArrived = "ArrivedGrants";
constexpr size_t kMostAtOnce = 50;  // of one account in each of the three folders
constexpr size_t kMostRemembered = 3 * kMostAtOnce;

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
  InBackground([file] {
    std::error_code ignored;
    std::filesystem::rename(file, file.string() + ".error", ignored);
  });
}

}  // namespace

void GrantQueueWatcher::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Watch();
}

Path GrantQueueWatcher::FolderOf(const Queue& queue) {
  const std::string chosen = Program::Current().settings.Text(queue.setting);
  return chosen.empty() ? Program::Current().dataFolder / queue.name : Path(chosen);
}

Routine GrantQueueWatcher::Watch() {
  constexpr double kInterval = 5;
  for (const Queue& queue : kQueues)
    LogInfo("[{}] İzleniyor: {} (her {} saniyede bir kontrol)", queue.name, FolderOf(queue).string(),
            kInterval);
  while (true) {
    co_await RealSeconds{kInterval};
    for (const Queue& queue : kQueues) {
      const Path folder = FolderOf(queue);
      const auto listing = InBackground([folder, ending = queue.ending] {
        std::filesystem::create_directories(folder);
        // What cannot go from here would be delivered again, once its name is forgotten.
        if (access(folder.c_str(), W_OK) != 0) throw std::runtime_error("dosyalar silinemiyor");
        return ListFiles(folder, ending);
      });
      std::vector<Path> files;
      try {
        files = co_await listing;
      } catch (const std::exception& error) {
        TellOfMissing(queue, error.what());
      }
      co_await Process(&queue, files);
    }
  }
}

void GrantQueueWatcher::TellOfMissing(const Queue& queue, std::string_view reason) {
  constexpr double kSecondsBetweenAlerts = 300;
  const double now = Clock::Current().RealTime();
  double& nextAlert = nextAlerts_[queue.name];
  if (now < nextAlert) return;
  nextAlert = now + kSecondsBetweenAlerts;
  const std::string folder = FolderOf(queue).string();
  const bool isChosen = !Program::Current().settings.Text(queue.setting).empty();
  LogError("[{}] Kuyruk klasörü KULLANILAMIYOR: {}. {}", queue.name, reason,
           isChosen ? "Yolu sitenin yazdığı gerçek klasörle eşleştir ya da ayarı kaldır."
                    : "Sunucu hesabının bu dizine yazma izni yok.");
  ServerAuditLog::Signal(
      "queue.unavailable", 0, "",
      Format("{0} kuyruk klasörü okunamıyor: {1} — satın alımlar teslim EDİLMİYOR.", queue.name, folder),
      AuditSeverity::Alert,
      TrailData({{"queue", std::string(queue.name)}, {"folder", folder}, {"configuredByHand", isChosen}}));
}

std::optional<GrantQueueWatcher::Grant> GrantQueueWatcher::Read(const Queue& queue, const std::string& name) {
  const size_t first = name.find(queue.separator);
  if (first == name.npos) return std::nullopt;
  const size_t second = first + queue.separator.size(), end = name.find(queue.separator, second);
  const int32_t account = ParseInt(name.substr(0, first)).value_or(0);
  std::string what = name.substr(second, end == name.npos ? end : end - second);
  const bool isWhole = account > 0 && (queue.ending != ".grant" || ParseInt(what).value_or(0) > 0);
  const bool isUnique = end != name.npos && end + queue.separator.size() < name.size();
  return isWhole ? std::optional(Grant{account, std::move(what), isUnique, {}}) : std::nullopt;
}

// The files of what has arrived go first. An account would forget them among too many new ones, and get
// everything again.
Routine GrantQueueWatcher::Process(const Queue* queue, std::vector<Path> files) {
  std::vector<std::pair<Path, Grant>> fresh;
  std::map<int32_t, size_t> arrived;  // by account
  for (const Path& file : files) {
    auto grant = Read(*queue, file.stem().string());
    if (!grant) {
      SetAside(file, queue->name, Format("Geçersiz dosya adı formatı (beklenen: {0})", queue->form));
      continue;
    }
    grant->name = file.filename().string();
    if (!grant->isUnique) {
      // The captain's next purchase of this kind has the same name.
      const auto looking = InBackground([file] { return LastWriteTime(file); });
      const auto written = co_await looking;
      if (!written) continue;
      grant->name += Format(" {0}", ToUnixMilliseconds(*written));
    }
    co_await PlayerSaveUtility::ReadAhead(grant->account);
    if (!HasArrived(grant->account, grant->name)) {
      fresh.emplace_back(file, std::move(*grant));
      continue;
    }
    ++arrived[grant->account];
    if (Program::Current().files.IsPending(PlayerSaveUtility::FilePath(grant->account))) continue;
    waiting_.erase(grant->name);
    InBackground([file] {
      std::error_code ignored;
      std::filesystem::remove(file, ignored);
    });
  }
  for (const auto& [file, grant] : fresh) {
    size_t& count = arrived[grant.account];
    if (count >= kMostAtOnce) continue;
    co_await PlayerSaveUtility::ReadAhead(grant.account);
    if (Deliver(*queue, file, grant)) ++count;
  }
}

bool GrantQueueWatcher::Deliver(const Queue& queue, const Path& file, const Grant& grant) {
  const StarterPackDefinition* pack =
      queue.ending == ".pack" ? StarterPackDatabase::GetPack(grant.what) : nullptr;
  if (pack && PlayerStarterPackOnline::ServerHasRedeemed(grant.account, *pack)) {
    LogWarning("[{}] accountId={} zaten '{}' paketini almış, atlanıyor.", queue.name, grant.account,
               grant.what);
    PlayerSaveUtility::SaveTogether([&grant] { Remember(grant.account, grant.name); });
    return true;
  }
  DeliveryResult result = DeliveryResult::NotNow;
  PlayerSaveUtility::SaveTogether([&] {
    result = Give(queue, grant);
    if (result == DeliveryResult::Given) Remember(grant.account, grant.name);
  });
  const std::string name = file.filename().string();
  if (result == DeliveryResult::Impossible)
    SetAside(file, queue.name, "Böyle bir paket yok.");
  else if (result == DeliveryResult::Given)
    ServerAuditLog::Log("purchase.delivered", AuditSeverity::Notice, grant.account, "",
                        Format("{0} teslim edildi: {1}", queue.name, name), "system",
                        TrailData({{"queue", std::string(queue.name)}, {"file", name}}));
  else if (waiting_.insert(grant.name).second)
    LogWarning("[{}] {}: hesaba şu an yazılamıyor ya da deposu dolu, beklemede.", queue.name, grant.name);
  return result == DeliveryResult::Given;
}

DeliveryResult GrantQueueWatcher::Give(const Queue& queue, const Grant& grant) {
  const Caller caller = {queue.owner, "ProcessGrantFile"};
  if (queue.ending == ".grant")
    return Delivery::Give(grant.account, {{Goods::PremiumDays, *ParseInt(grant.what)}}, caller);
  if (queue.ending == ".coin") {
    const CoinPackageDefinition* coins = CoinPackageDatabase::GetPackage(grant.what);
    if (!coins) return DeliveryResult::Impossible;
    return Delivery::Give(grant.account, {{Goods::Coin, coins->coinAmount}}, caller);
  }
  const StarterPackDefinition* pack = StarterPackDatabase::GetPack(grant.what);
  return pack ? PlayerStarterPackOnline::ServerGive(grant.account, *pack, caller)
              : DeliveryResult::Impossible;
}
