#include "game/website/GrantQueueWatcher.h"

#include <unistd.h>

#include <algorithm>
#include <fstream>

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

struct GrantQueueWatcher::Found {
  Path path;
  UtcTime written;

  // Whole seconds, because a back-up keeps no others.
  std::string NameWithTime(const Queue& queue) const {
    return Format("{0}{1}{2}{3}", path.stem().string(), queue.separator, ToUnixSeconds(written),
                  queue.ending);
  }
};

struct GrantQueueWatcher::Grant {
  Path file;
  int32_t account;
  std::string what;         // the id of a pack, or a number of days
  std::string name;         // by which the account remembers it; no other purchase has it
  std::string earlierName;  // by which earlier versions did, up to the milliseconds
};

struct GrantQueueWatcher::Settled {
  Path file;
  std::string name;
  std::string fault = {};      // for which it is set aside; empty for what has arrived
  std::string otherName = {};  // which it then gets where one of the same name was set aside before
  int32_t account = 0;
};

struct GrantQueueWatcher::Stuck {
  Path folder;
  std::error_code error;
};

struct GrantQueueWatcher::Outcome {
  std::map<Path, std::string> aside;   // the name that each file now has, without ".error"
  std::map<std::string, Stuck> stuck;  // by name
};

const GrantQueueWatcher::Queue GrantQueueWatcher::kQueues[] = {
    {"CoinQueue", "coinQueue", ".coin", "__", "hesapId__paketId__benzersizID.coin", "CoinGrantQueueWatcher"},
    {"PremiumQueue", "premiumQueue", ".grant", "_", "hesapId_gün_benzersizID.grant",
     "PremiumGrantQueueWatcher"},
    {"StarterPackQueue", "starterPackQueue", ".pack", "__", "hesapId__paketId__benzersizID.pack",
     "StarterPackGrantQueueWatcher"}};

namespace {

constexpr std::string_view kRecord = "deliveries.log";
constexpr std::string_view kCannotDelete = "dosyalar silinemiyor";

// The names of the last grants, so that a file that outlived its grant gives nothing more.
constexpr std::string_view kArrived = "ArrivedGrants";
constexpr size_t kMostAtOnce = 50;  // of one account in each of the three folders
constexpr size_t kMostRemembered = 3 * kMostAtOnce;

// What makes a name unique stands at its end.
std::string KeyOf(const std::string& name) {
  constexpr size_t kLongest = 64;
  return PlayerSaveUtility::CleanKey(name.substr(name.size() - std::min(name.size(), kLongest)));
}

void Remember(int32_t account, const std::string& name) {
  auto names = PlayerSaveUtility::LoadIntDictionary(account, kArrived);
  while (names.Size() >= kMostRemembered) names.Remove(std::string(names.begin()->key));
  names.Set(KeyOf(name), 1);
  PlayerSaveUtility::SaveIntDictionary(account, kArrived, names);
}

// The end of the machine may have torn its last line.
void AppendLines(const Path& file, std::string lines) {
  std::ifstream before(file, std::ios::binary | std::ios::ate);
  if (before && before.tellg() > 0 && before.seekg(-1, std::ios::end).get() != '\n') lines.insert(0, "\n");
  AppendToFile(file, lines);
  FlushToDevice(file);
  FlushToDevice(file.parent_path());
}

// A disk takes names of 255 bytes at most. Whose purchase it is stands at the beginning, and what makes it
// unique at the end.
std::string NameAside(std::string name) {
  constexpr std::string_view kEnding = ".error";
  constexpr size_t kLongest = 255 - kEnding.size(), kBeginning = 100;
  if (name.size() > kLongest) name.erase(kBeginning, name.size() - kLongest);
  return name.append(kEnding);
}

std::string_view AdviceFor(const std::exception& error, bool isFolderChosen) {
  const auto* fault = dynamic_cast<const std::system_error*>(&error);
  const std::error_code code = fault ? fault->code() : std::error_code();
  if (code == std::errc::no_space_on_device) return "Diskte yer aç.";
  if (isFolderChosen) return "Yolu sitenin yazdığı gerçek klasörle eşleştir ya da ayarı kaldır.";
  const bool isRefused = code == std::errc::permission_denied || code == std::errc::read_only_file_system;
  return isRefused ? "Sunucu hesabının bu dizine yazma izni yok." : "Diski ve klasörü denetle.";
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
      std::vector<Found> files;
      const Path chosen = FolderOf(queue);
      const std::set<Path> folders = {chosen, Program::Current().dataFolder / queue.name};
      for (const Path& folder : folders) {
        const auto listing =
            InBackground([folder, chosen, ending = queue.ending] { return FilesIn(folder, chosen, ending); });
        try {
          const std::vector<Found> found = co_await listing;
          files.insert(files.end(), found.begin(), found.end());
        } catch (const std::exception& error) {
          TellOfMissing(queue, folder, error);
        }
      }
      co_await Process(&queue, files);
    }
  }
}

std::vector<GrantQueueWatcher::Found> GrantQueueWatcher::FilesIn(const Path& folder, const Path& chosen,
                                                                 std::string_view ending) {
  std::filesystem::create_directories(folder);
  std::error_code missing;
  if (folder != chosen && std::filesystem::equivalent(folder, chosen, missing)) return {};
  // What cannot go from here would be delivered again, once its name is forgotten.
  if (access(folder.c_str(), W_OK) != 0)
    throw std::system_error(errno, std::generic_category(), std::string(kCannotDelete));
  std::vector<Found> found;
  for (const Path& file : ListFiles(folder, ending))
    if (const auto written = LastWriteTime(file)) found.push_back({file, *written});
  return found;
}

void GrantQueueWatcher::TellOfMissing(const Queue& queue, const Path& folder, const std::exception& error) {
  constexpr double kSecondsBetweenAlerts = 300;
  const double now = Clock::Current().RealTime();
  double& nextAlert = nextAlerts_[folder];
  if (now < nextAlert) return;
  nextAlert = now + kSecondsBetweenAlerts;
  const bool isChosen = folder != Program::Current().dataFolder / queue.name;
  const std::string reason = Format("{0}. {1}", error.what(), AdviceFor(error, isChosen));
  LogError("[{}] Kuyruk klasörü KULLANILAMIYOR: {} — {}", queue.name, folder.string(), reason);
  ServerAuditLog::Signal(
      "queue.unavailable", 0, "",
      Format("{0} kuyruk klasörü okunamıyor: {1} — satın alımlar teslim EDİLMİYOR. {2}", queue.name,
             folder.string(), reason),
      AuditSeverity::Alert,
      TrailData(
          {{"queue", std::string(queue.name)}, {"folder", folder.string()}, {"configuredByHand", isChosen}}));
}

std::optional<GrantQueueWatcher::Grant> GrantQueueWatcher::Read(const Queue& queue, const Found& found) {
  const std::string name = found.path.filename().string(), stem = found.path.stem().string();
  const size_t first = stem.find(queue.separator);
  if (first == stem.npos || OneLine(name) != name) return std::nullopt;
  const size_t second = first + queue.separator.size(), end = stem.find(queue.separator, second);
  const int32_t account = ParseInt(stem.substr(0, first)).value_or(0);
  std::string what = stem.substr(second, end == stem.npos ? end : end - second);
  const bool isWhole = account > 0 && (queue.ending != ".grant" || ParseInt(what).value_or(0) > 0);
  if (!isWhole) return std::nullopt;
  Grant grant{found.path, account, std::move(what), name, {}};
  // Without an ending of its own the captain's next purchase of this kind has the same name, but another
  // time.
  if (end == stem.npos || end + queue.separator.size() == stem.size()) grant.name = found.NameWithTime(queue);
  const std::string whole = Path(grant.name).stem().string();
  const size_t last = whole.rfind(queue.separator);
  grant.earlierName =
      Format("{0}{1} {2}", whole.substr(0, last), queue.ending, whole.substr(last + queue.separator.size()));
  return grant;
}

bool GrantQueueWatcher::HasArrived(const Grant& grant) {
  constexpr size_t kMilliseconds = 3;  // digits
  const auto names = PlayerSaveUtility::LoadIntDictionary(grant.account, kArrived);
  return names.Contains(KeyOf(grant.name)) || std::ranges::any_of(names, [&](const auto& each) {
           return each.key.size() == grant.earlierName.size() + kMilliseconds &&
                  each.key.starts_with(grant.earlierName);
         });
}

// An account would forget what has arrived among too many new ones, and get everything again: so many files
// of one account lie there at most.
Routine GrantQueueWatcher::Process(const Queue* queue, std::vector<Found> files) {
  std::vector<Settled> settled;
  std::vector<Grant> fresh;
  std::map<int32_t, size_t> arrived;  // by account
  for (const Found& file : files) {
    auto grant = Read(*queue, file);
    if (!grant) {
      settled.push_back({file.path, OneLine(file.path.filename().string()),
                         Format("Geçersiz dosya adı formatı (beklenen: {0}).", queue->form),
                         file.NameWithTime(*queue)});
      continue;
    }
    co_await PlayerSaveUtility::ReadAhead(grant->account);
    if (!HasArrived(*grant)) {
      fresh.push_back(std::move(*grant));
      continue;
    }
    ++arrived[grant->account];
    if (Program::Current().files.IsPending(PlayerSaveUtility::FilePath(grant->account))) continue;
    waiting_.erase(grant->name);
    settled.push_back({file.path, grant->name});
  }
  for (const Grant& grant : fresh) {
    size_t& count = arrived[grant.account];
    if (count >= kMostAtOnce) continue;
    co_await PlayerSaveUtility::ReadAhead(grant.account);
    // A back-up may hold the same purchase under both its names.
    if (HasArrived(grant) || Deliver(*queue, grant, settled)) ++count;
  }
  co_await Settle(queue, std::move(settled));
}

Routine GrantQueueWatcher::Settle(const Queue* queue, std::vector<Settled> settled) {
  if (settled.empty()) co_return;
  std::string lines;
  for (const Settled& each : settled) {
    if (stuck_.contains(each.name)) continue;
    lines += Format("{0}\t{1}\t{2}/{3}\n", ToUnixMilliseconds(Clock::Current().UtcNow()),
                    each.fault.empty() ? "delivered" : "aside", queue->name, each.name);
  }
  const auto settling = InBackground([settled, lines, record = Program::Current().dataFolder / kRecord] {
    if (!lines.empty()) AppendLines(record, lines);
    Outcome outcome;
    for (const Settled& each : settled) {
      const Path folder = each.file.parent_path();
      std::error_code error;
      if (each.fault.empty()) {
        std::filesystem::remove(each.file, error);
      } else {
        Path aside = folder / NameAside(each.file.filename());
        if (std::filesystem::exists(aside, error)) aside = folder / NameAside(each.otherName);
        std::filesystem::rename(each.file, aside, error);
        outcome.aside[each.file] = aside.stem();
      }
      if (error) outcome.stuck.emplace(each.name, Stuck{folder, error});
    }
    return outcome;
  });
  Outcome outcome;
  try {
    outcome = co_await settling;
  } catch (const std::exception& error) {
    TellOfMissing(*queue, FolderOf(*queue), error);
    co_return;
  }
  for (const Settled& each : settled)
    if (stuck_.erase(each.name) == 0 && !each.fault.empty())
      TellOfAside(*queue, each, OneLine(outcome.aside[each.file]));
  for (const auto& [name, each] : outcome.stuck) {
    TellOfMissing(*queue, each.folder, std::system_error(each.error, std::string(kCannotDelete)));
    stuck_.insert(name);
  }
}

void GrantQueueWatcher::TellOfAside(const Queue& queue, const Settled& settled, const std::string& name) {
  LogError("[{}] {}: {}", queue.name, name, settled.fault);
  ServerAuditLog::Signal(
      "queue.set_aside", settled.account, "",
      Format("{0}: ödenen {1} teslim EDİLMEDİ ve '.error' ekiyle kenara kondu. {2} İade "
             "edilmediyse nedenini gider, sonra adından '.error' ekini sil: sunucu yeniden "
             "dener.",
             queue.name, name, settled.fault),
      AuditSeverity::Alert, TrailData({{"queue", std::string(queue.name)}, {"file", name}}));
}

bool GrantQueueWatcher::Deliver(const Queue& queue, const Grant& grant, std::vector<Settled>& settled) {
  const std::string name = grant.file.filename().string();
  const StarterPackDefinition* pack =
      queue.ending == ".pack" ? StarterPackDatabase::GetPack(grant.what) : nullptr;
  if (pack && PlayerStarterPackOnline::ServerHasRedeemed(grant.account, *pack)) {
    settled.push_back(
        {grant.file, name,
         Format("Hesap {0} '{1}' paketini zaten almış: önce iki kez ödeyip ödemediğine bak. Yeniden "
                "denemek, paket market.json'da \"oneTimeOnly\": false olunca işe yarar.",
                grant.account, grant.what),
         grant.name, grant.account});
    return false;
  }
  const std::string fault = pack ? PlayerStarterPackOnline::FaultOf(*pack) : "";
  DeliveryResult result = DeliveryResult::NotNow;
  if (fault.empty()) {
    PlayerSaveUtility::SaveTogether([&] {
      result = Give(queue, grant);
      if (result == DeliveryResult::Given) Remember(grant.account, grant.name);
    });
  }
  if (result == DeliveryResult::Impossible)
    settled.push_back({grant.file, name, "Böyle bir paket yok.", grant.name, grant.account});
  else if (result == DeliveryResult::Given)
    ServerAuditLog::Log("purchase.delivered", AuditSeverity::Notice, grant.account, "",
                        Format("{0} teslim edildi: {1}", queue.name, name), "system",
                        TrailData({{"queue", std::string(queue.name)}, {"file", name}}));
  else if (waiting_.insert(grant.name).second)
    LogWarning("[{}] {}: {}, beklemede.", queue.name, name,
               fault.empty() ? "hesaba şu an yazılamıyor ya da deposu dolu"
                             : "market.json'da paket hatalı, " + fault);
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
