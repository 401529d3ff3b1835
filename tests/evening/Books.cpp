#include "Books.h"

#include "base/Format.h"
#include "base/Json.h"
#include "common/content/Catalogues.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/IslandManager.h"
#include "game/social/GuildManagerOnline.h"

namespace {

// From a captain to what is not his wallet, or back. A feature that keeps money of its own has its source
// here, and what it keeps in Held.
bool IsTransfer(std::string_view source) {
  return source == "duel" || source.starts_with("guild");
}

// What a guild's bank has paid, by the line of its log, for which its builders ask.
std::pair<int64_t, int64_t> PriceOfTower(std::string_view line) {
  if (line.find("Kule tamiri") != line.npos) return {IslandManager::Instance()->repairStartGoldCost, 0};
  for (const IslandTowerDefinition& tower : Content().towers) {
    if (line.find(tower.towerName + " kule işlemi") != line.npos) return {tower.goldCost, tower.pearlCost};
  }
  return {};
}

// The last member leaves his guild's pearls to nobody.
int64_t PearlsOfItsEnd(std::string_view leaving) {
  const JsonValue data = JsonValue::Parse(leaving);
  const JsonValue* lost = data.Find("lostPearls");
  return lost ? *lost->As<int64_t>() : 0;
}

// The trail's lines behind that one. Says which is the last.
template <class Look>
int64_t ForEachLine(int64_t behind, Look look) {
  while (true) {
    const ServerAuditLog::Entries lines = ServerAuditLog::Current().Since(behind, 500, {});
    if (lines.empty()) return behind;
    for (const ServerAuditLog::Entry& line : lines) look(line);
    behind = lines.back().id;
  }
}

}  // namespace

Books::Holdings Books::Held() const {
  Holdings held;
  for (int32_t account = 1; account <= captains_; ++account) {
    for (size_t money = 0; money < std::size(PlayerWalletOnline::SavedAs); ++money)
      held.wallets[account][money] = PlayerSaveUtility::LoadLong(account, PlayerWalletOnline::SavedAs[money]);
    held.others[Goods::Gold] += PlayerSaveUtility::LoadLong(account, "DuelEscrow");
  }
  for (const auto& [id, guild] : GuildManagerOnline::Instance()->ServerGetAllGuilds()) {
    held.others[Goods::Gold] += guild.bankGold;
    held.others[Goods::Pearl] += guild.bankPearl;
  }
  return held;
}

Books::Holdings Books::Told() {
  Holdings told;
  changed_.clear();
  heard_ = ForEachLine(heard_, [&](const ServerAuditLog::Entry& line) {
    if (line.kind == "guild.log") {
      const auto [gold, pearls] = PriceOfTower(line.message);
      told.others[Goods::Gold] -= gold;
      told.others[Goods::Pearl] -= pearls;
    }
    if (line.kind == "guild.leave") told.others[Goods::Pearl] -= PearlsOfItsEnd(line.dataJson);
    if (!line.unit.empty()) changed_.insert(line.accountId);
    const auto money =
        std::ranges::find(ActivityLog::Currencies, line.unit) - ActivityLog::Currencies.begin();
    if (money > Goods::Mojo) return;
    told.wallets[line.accountId][money] += line.delta;
    if (IsTransfer(ServerAuditLog::ExtractDataString(line.dataJson, "src"))) told.others[money] -= line.delta;
  });
  return told;
}

void Books::Open() {
  Told();
  known_ = Held();
}

std::string Books::Compare() {
  std::string faults;
  const auto compare = [&](const std::string& whose, const Money& before, const Money& told,
                           const Money& now) {
    for (size_t money = 0; money < now.size(); ++money) {
      if (now[money] == before[money] + told[money] && now[money] >= 0) continue;
      faults += Format("{0} had {1} {2}, the trail tells of {3}, and now it is {4}\n", whose, before[money],
                       ActivityLog::Currencies[money], told[money], now[money]);
    }
  };
  Holdings told = Told(), now = Held();
  for (const auto& [account, wallet] : now.wallets)
    compare("captain " + std::to_string(account), known_.wallets[account], told.wallets[account], wallet);
  compare("stakes and guilds' banks", known_.others, told.others, now.others);
  known_ = std::move(now);
  return faults;
}
