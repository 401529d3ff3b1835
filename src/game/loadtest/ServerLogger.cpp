#include "game/loadtest/ServerLogger.h"

#include <unistd.h>

#include <algorithm>
#include <map>

#include "base/AtomicFileUtility.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/content/Catalogues.h"
#include "common/operators/ConnectionIp.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kHeader =
    "time_utc,players,bots,frame_median_ms,frame_p95_ms,frame_p99_ms,frame_max_ms,"
    "network_in_ms,game_ms,routines_ms,network_out_ms,bytes_in,bytes_out,memory_mb,save_queue,frames,"
    "dearest_ms,dearest_network_in_ms,dearest_game_ms,dearest_routines_ms,dearest_network_out_ms";

// What the process holds in the machine's memory.
double MemoryInMegabytes() {
  const std::string text = ReadFile("/proc/self/statm").value_or("");
  const auto pages = Split(text, ' ');
  const double resident = pages.size() > 1 ? ParseDouble(pages[1]).value_or(0) : 0;
  return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

double Average(const std::vector<FrameCost>& frames, double FrameCost::*phase) {
  double sum = 0;
  for (const FrameCost& frame : frames) sum += frame.*phase;
  return sum / static_cast<double>(frames.size());
}

}  // namespace

LoadTestMode::ServerLogger::ServerLogger()
    : table_(
          LogDir() / ("server_" +
                      FormatTime(Clock::Current().UtcNow(), "HHmmss", Clock::Current().localZone) + ".csv"),
          kHeader) {
  LogInfo("[LoadTest] server log: {}", table_.path().string());
  UseFakeIps();
}

// -fakeip 990000001=10.0.0.1,990000002=10.0.0.1
void LoadTestMode::ServerLogger::UseFakeIps() {
  const auto pairs = Program::Current().commandLine.Value("-fakeip");
  if (!pairs) return;
  std::map<int32_t, std::string> addresses;
  for (const std::string_view pair : Split(*pairs, ',')) {
    const auto parts = Split(pair, '=');
    const auto account = parts.size() == 2 ? ParseInt(parts[0]) : std::nullopt;
    if (account) addresses[*account] = parts[1];
  }
  LogInfo("[LoadTest] fake IPs: {} (IP rule present in build: True)", addresses.size());
  *ConnectionIp::TestOverride = [addresses](int accountId) {
    const auto found = addresses.find(accountId);
    return found == addresses.end() ? std::string() : found->second;
  };
}

void LoadTestMode::ServerLogger::OnCreate() {
  OnlineAccounts::Events().accountLoaded.Subscribe(*this, [this](const Object& ship) {
    const int32_t captain = Captain::Of(ship).account;
    if (captain > BotAccountBase && armed_.insert(captain).second) Arm(ship);
  });
}

void LoadTestMode::ServerLogger::Arm(const Object& ship) {
  constexpr Caller kCaller = {"LoadTestMode", "ServerLogger"};
  const Catalogues& content = Content();
  if (auto* cannons = ship.Get<PlayerCannonInventoryOnline>(); cannons && !content.cannons.IsEmpty())
    cannons->ServerAddCannonToDepot(content.cannons[0].cannonId, 8, kCaller);
  if (auto* ammo = ship.Get<PlayerAmmoInventoryOnline>(); ammo && !content.ammunition.IsEmpty()) {
    const std::string& ammoId = content.ammunition[0].ammoId;
    ammo->ammoAmounts.Set(ammoId, 100'000);
    ammo->selectedAmmoId = ammoId;
  }
  if (auto* wallet = ship.Get<PlayerWalletOnline>()) {
    wallet->ServerAddGold(2'000'000, kCaller);
    wallet->ServerAddPearl(20'000, kCaller);
    wallet->ServerAddCoin(2'000, kCaller);
  }
}

void LoadTestMode::ServerLogger::OnFrame() {
  const Program& program = Program::Current();
  frames_.push_back(FrameCost::OfLastFrame());
  const FrameCost& computed = FrameCost::ComputedInLastFrame();
  if (computed.whole > dearest_.whole) dearest_ = computed;
  const double now = program.clock.UnscaledTime();
  if (now < nextRow_) return;
  nextRow_ = std::max(nextRow_ + 1, now);
  WriteRow();
}

void LoadTestMode::ServerLogger::WriteRow() {
  std::sort(frames_.begin(), frames_.end(),
            [](const FrameCost& a, const FrameCost& b) { return a.whole < b.whole; });
  const auto frameAt = [&](double share) {
    return frames_[static_cast<size_t>(share * static_cast<double>(frames_.size() - 1))].whole;
  };
  const int bots = OnlineAccounts::OnlineAccountsAbove(BotAccountBase),
            players = OnlineAccounts::OnlineAccountCount() - bots;
  const Network::Traffic& traffic = Network::Current().traffic;
  const Program& program = Program::Current();
  table_.Add(fmt::format(
      "{},{},{},{:.3f},{:.3f},{:.3f},{:.3f},{:.3f},{:.3f},{:.3f},{:.3f},{},{},{:.1f},{},{},"
      "{:.3f},{:.3f},{:.3f},{:.3f},{:.3f}",
      FormatTime(program.clock.UtcNow(), "yyyy-MM-dd HH:mm:ss"), players, bots, frameAt(0.5), frameAt(0.95),
      frameAt(0.99), frames_.back().whole, Average(frames_, &FrameCost::networkIn),
      Average(frames_, &FrameCost::game), Average(frames_, &FrameCost::routines),
      Average(frames_, &FrameCost::networkOut), traffic.bytesIn - std::exchange(bytesIn_, traffic.bytesIn),
      traffic.bytesOut - std::exchange(bytesOut_, traffic.bytesOut), MemoryInMegabytes(),
      program.files.PendingWriteCount(), frames_.size(), dearest_.whole, dearest_.networkIn, dearest_.game,
      dearest_.routines, dearest_.networkOut));
  frames_.clear();
  dearest_ = {};
}
