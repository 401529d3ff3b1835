/*
 * Reads the game's state for the console and returns it as plain records or JSON text. Most views
 * start from a connection or an account id, find the captain's ship, and copy the synced fields of
 * its components; a captain without a ship is read from the save. The lookups FindOnline and
 * FindShip also serve the actions and differ in whether the captain must be connected. The rest
 * describes the server itself and lists the items and buffs that can be given.
 */
#include <cmath>
#include <set>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "common/Captain.h"
#include "common/OnlineAccounts.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/server/ServerRestartManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/CaptainsGoods.h"
#include "game/staff/InventoryIdResolver.h"
#include "game/staff/Punishments.h"
#include "game/staff/bots/BotDetectionSystem.h"
#include "game/staff/console/AdminConsoleOps.h"
#include "game/staff/console/ServerFrameStats.h"
#include "net/Network.h"

namespace {

// What a ship lacks is 0 or empty.
template <class Part, class Value>
Value Of(const Object& ship, Synced<Value> Part::*field) {
  // Part and Value are deduced from the member pointer, so a call names just the field: with
  // &PlayerWalletOnline::gold the wallet is looked up and its gold copied. A caller cannot tell a
  // missing component from a real 0.
  const auto* part = ship.Get<Part>();
  return part ? (part->*field).Get() : Value();
}

double Rounded(double value) {
  // Keeps three decimals, so 12.34567 becomes 12.346, which keeps the JSON short.
  return std::round(value * 1000) / 1000;
}

// Those who are at sea or about to be, with their ships.
template <class Visit>
void ForEachCaptain(Visit visit) {
  for (const auto& connection : Network::Current().connections()) {
    // A connection may have no player yet, and a player's object may lack the ship profile; both
    // are passed over, so visitors can count on the profile being there.
    if (connection->player() && connection->player()->object().Get<PlayerShipProfileOnline>())
      visit(*connection, connection->player()->object());
  }
}

// The first match wins, so the order matters: a captain under attack inside a harbor reads
// "harbor", and a dead one "dead" wherever he lies. Without stats the answer rests on place and
// speed alone.
std::string_view ActivityOf(const Object& ship, const PlayerStatsOnline* stats, double speed) {
  if (stats && stats->isDead) return "dead";
  if (HarborZone::Contains(ship)) return "harbor";
  if (stats && stats->IsUnderAttack()) return "combat";
  // The small threshold lets a ship that barely creeps, at 0.04 for instance, count as idle.
  return speed > 0.05 ? "sailing" : "idle";
}

std::vector<AdminConsoleOps::Buff> BuffsOf(const Object& ship) {
  std::vector<AdminConsoleOps::Buff> active;
  const auto* buffs = ship.Get<PlayerTimedBuffOnline>();
  if (!buffs) return active;
  // Each end is a Unix time in seconds, paired with the id shown to the console.
  const std::pair<const char*, int64_t> ends[] = {{"crystal", buffs->crystalBlessingEndUnix},
                                                  {"repairman", buffs->repairmanJohnEndUnix},
                                                  {"fuse_boy", buffs->fuseBoyEndUnix},
                                                  {"gun_loader", buffs->gunLoaderEndUnix},
                                                  {"mojo_deck", buffs->mojoDeckEndUnix}};
  // Read once, so that all the times left are measured from the same moment.
  const int64_t now = Clock::UnixNow();
  for (const auto& [id, end] : ends) {
    // An end that is past, or 0, is left out. With an end of 1000 and a clock at 940, 60 seconds
    // are left.
    if (end > now) active.push_back({id, end - now});
  }
  // This one is a flag without an end, hence -1 in place of the seconds left.
  if (buffs->hasGunnerSupport) active.push_back({"gunner_support", -1});
  return active;
}

// Needs the connection besides the ship, because the ping comes from there. Everything is copied,
// so the record stays valid after the ship is gone.
AdminConsoleOps::LivePlayer LivePlayerOf(const Connection& connection, const Object& ship) {
  const auto* movement = ship.Get<ShipMovement>();
  const auto* location = ship.Get<MapLocationOnline>();
  // A ship that is not moving reports 0, not the speed it could make. ActivityOf gets this value
  // unrounded.
  const double speed = movement && movement->IsMoving() ? movement->GetMoveSpeed() : 0;
  const int32_t account = Of(ship, &PlayerShipProfileOnline::accountId);
  // Designated initializers must follow the order of the fields in LivePlayer, so a new field goes
  // in the same place in both. The round trip is in seconds and is sent as milliseconds: 0.0456
  // becomes 45.6. Without a location pvp is false.
  return {.acc = account,
          .name = Of(ship, &PlayerShipProfileOnline::playerName),
          .guild = Of(ship, &PlayerGuildOnline::guildTag),
          .x = Rounded(ship.position().x),
          .y = Rounded(ship.position().y),
          .map = Of(ship, &MapLocationOnline::mapNumber),
          .layer = Of(ship, &MapLocationOnline::mapLayer),
          .hp = Of(ship, &PlayerStatsOnline::currentHp),
          .maxHp = Of(ship, &PlayerStatsOnline::maxHp),
          .dead = Of(ship, &PlayerStatsOnline::isDead),
          .level = Of(ship, &PlayerLevelOnline::currentLevel),
          .eliteLevel = Of(ship, &PlayerStatsOnline::eliteLevel),
          .elitePoint = Of(ship, &PlayerStatsOnline::elitePoint),
          .speed = Rounded(speed),
          .ammo = Of(ship, &PlayerAmmoInventoryOnline::selectedAmmoId),
          .invisible = Of(ship, &PlayerStealthOnline::invisibleActive),
          .role = static_cast<int32_t>(Of(ship, &AdminSystem::role)),
          .ping = Rounded(connection.roundTripTime() * 1000),
          .bot = Rounded(BotDetectionSystem::ScoreFor(account)),
          .activity = std::string(ActivityOf(ship, ship.Get<PlayerStatsOnline>(), speed)),
          .pvp = location && MapRulesOnline::IsPvpMap(location->mapNumber, location->mapLayer),
          .buffs = BuffsOf(ship)};
}

// What an operator reads of it.
JsonValue JsonOf(const std::optional<Punishment>& punishment) {
  // No punishment gives an empty value, so the key is still there in the answer.
  if (!punishment) return {};
  return JsonValue::Object{
      {"until", punishment->until}, {"reason", punishment->reason}, {"by", punishment->by}};
}

}  // namespace

// Null when the account has no connection, and also when it has one that has no player yet. The
// ship belongs to the game, so the pointer is for use at once and not for keeping.
Object* AdminConsoleOps::FindOnline(int32_t accountId) {
  const Connection* captain = OnlineAccounts::GetOnlineConnection(accountId);
  return captain && captain->player() ? &captain->player()->object() : nullptr;
}

// Wider than FindOnline: a ship found here does not prove that its captain is connected. Who needs
// to know that has to ask FindOnline too.
Object* AdminConsoleOps::FindShip(int32_t accountId) {
  const Captain captain = Captain::AtSea(accountId);
  return captain ? &captain.ship->object() : nullptr;
}

// ---- Everybody

std::vector<AdminConsoleOps::OnlinePlayer> AdminConsoleOps::OnlinePlayers() {
  std::vector<OnlinePlayer> players;
  ForEachCaptain([&](const Connection& connection, const Object& ship) {
    players.push_back({.acc = Of(ship, &PlayerShipProfileOnline::accountId),
                       .name = Of(ship, &PlayerShipProfileOnline::playerName),
                       .gold = Of(ship, &PlayerWalletOnline::gold),
                       .pearl = Of(ship, &PlayerWalletOnline::pearl),
                       .coin = Of(ship, &PlayerWalletOnline::coin),
                       .level = Of(ship, &PlayerLevelOnline::currentLevel),
                       .elite = Of(ship, &PlayerStatsOnline::eliteLevel),
                       .hp = Of(ship, &PlayerStatsOnline::currentHp),
                       .dead = Of(ship, &PlayerStatsOnline::isDead),
                       .guild = Of(ship, &PlayerGuildOnline::guildTag),
                       .role = static_cast<int32_t>(Of(ship, &AdminSystem::role)),
                       .conn = connection.number()});
  });
  return players;
}

AdminConsoleOps::World AdminConsoleOps::LiveWorld() {
  // The time is stamped before the ships are read.
  World world{.t = ToUnixMilliseconds(Clock::Current().UtcNow())};
  ForEachCaptain([&](const Connection& connection, const Object& ship) {
    world.players.push_back(LivePlayerOf(connection, ship));
  });
  const auto* layout = MapGridLayout::Instance();
  std::set<std::pair<int32_t, int32_t>> seen;
  for (const LivePlayer& player : world.players) {
    // The insertion is part of the test: it succeeds for the first captain on a map and layer and
    // fails for the next, so three captains on 3/1 yield one entry. Without a layout the list of
    // maps stays empty.
    if (!layout || !seen.emplace(player.map, player.layer).second) continue;
    const Rect sea = layout->GetMapBounds(player.map, player.layer);
    // Bounds this narrow describe no sea worth drawing. The map is dropped from the list, but its
    // captains stay among the players.
    if (sea.Width() <= 1) continue;
    world.maps.push_back({Format("{0}/{1}", player.map, player.layer), Rounded(sea.min.x), Rounded(sea.max.x),
                          Rounded(sea.min.y), Rounded(sea.max.y)});
  }
  return world;
}

// Makes the text on the calling thread, too; LiveWorld leaves that to whoever takes the record.
std::string AdminConsoleOps::LiveWorldJson() {
  return ToJson(LiveWorld());
}

// ---- One captain

std::string AdminConsoleOps::SavedName(int32_t accountId) {
  const std::string chosen = PlayerSaveUtility::LoadString(accountId, "PlayerName");
  // Without a chosen name the one known to the ranking is used. Should that be empty as well, the
  // caller has to cope, as the actions do by showing the number.
  return chosen.empty() ? RankingManagerOnline::ServerNameOf(accountId) : chosen;
}

// Goes to the connection itself instead of FindOnline, since LivePlayerOf needs it for the ping.
// The ship profile is not checked here, so a captain without one yields a record with account 0
// and an empty name.
std::optional<AdminConsoleOps::LivePlayer> AdminConsoleOps::FindLivePlayer(int32_t accountId) {
  const Connection* captain = OnlineAccounts::GetOnlineConnection(accountId);
  if (!captain || !captain->player()) return std::nullopt;
  return LivePlayerOf(*captain, captain->player()->object());
}

// Has four outcomes: not found, found with an unreadable save, online, and ashore. The last two
// use the same keys, so a reader need not care where the numbers came from.
std::string AdminConsoleOps::PlayerDetailJson(int32_t accountId) {
  if (accountId < 1) return R"({"found":false})";
  const Object* ship = FindOnline(accountId);
  // The save is asked for only when there is no ship, so a connected captain counts as found even
  // without a file. Doubled braces are how Format writes a single one.
  if (!ship && !PlayerSaveUtility::SaveFileExists(accountId))
    return Format(R"({{"found":false,"acc":{0}}})", accountId);

  JsonValue::Object detail = {{"found", true}, {"acc", accountId}, {"online", ship != nullptr}};
  // Stops before the balances, since numbers from a save in this state could pass for real ones. A
  // captain who is online is read from his ship and does not come this way.
  if (!ship && PlayerSaveUtility::IsWriteLocked(accountId)) {
    detail.insert(detail.end(), {{"name", SavedName(accountId)}, {"unreadable", true}});
    return JsonValue(std::move(detail)).ToText();
  }
  if (ship) {
    detail.insert(detail.end(), {{"name", Of(*ship, &PlayerShipProfileOnline::playerName)},
                                 {"gold", Of(*ship, &PlayerWalletOnline::gold)},
                                 {"pearl", Of(*ship, &PlayerWalletOnline::pearl)},
                                 {"coin", Of(*ship, &PlayerWalletOnline::coin)},
                                 {"level", Of(*ship, &PlayerLevelOnline::currentLevel)},
                                 {"totalXp", Of(*ship, &PlayerStatsOnline::totalXp)},
                                 {"bp", Of(*ship, &PlayerRankingStatsOnline::battlePoint)}});
  } else {
    const auto saved = [accountId](const char* category) {
      return PlayerSaveUtility::LoadLong(accountId, category);
    };
    // A ship that waits at sea for its captain can still earn and lose battle points.
    const Object* kept = FindShip(accountId);
    // Wallet, level and experience come from the save, but the points of a ship still at sea win
    // over the saved ones.
    detail.insert(detail.end(),
                  {{"name", SavedName(accountId)},
                   {"gold", saved("Wallet_Gold")},
                   {"pearl", saved("Wallet_Pearl")},
                   {"coin", saved("Wallet_Coin")},
                   {"level", saved("Level")},
                   {"totalXp", saved("TotalXp")},
                   {"bp", kept ? Of(*kept, &PlayerRankingStatsOnline::battlePoint) : saved("RankBattle")}});
  }
  // Asked by account id, as is the role below, so it works the same for captains online and
  // ashore.
  const auto ban = Punishments::IsAccountBanned(accountId), mute = Punishments::IsMutedAccount(accountId);
  detail.insert(detail.end(), {{"role", static_cast<int32_t>(AdminSystem::RoleOf(accountId))},
                               {"banned", ban.has_value()},
                               {"muted", mute.has_value()},
                               {"ban", JsonOf(ban)},
                               {"mute", JsonOf(mute)}});
  return JsonValue(std::move(detail)).ToText();
}

std::vector<AdminConsoleOps::Account> AdminConsoleOps::WhoIsOnline(
    const std::map<int32_t, std::string>& names) {
  std::vector<Account> accounts;
  // Each account given yields one entry, in ascending order of id as the map keeps them.
  for (const auto& [account, name] : names) {
    const Object* ship = FindOnline(account);
    // The name on the ship replaces the one passed in, which remains for those who are not online.
    accounts.push_back(
        {account, ship ? Of(*ship, &PlayerShipProfileOnline::playerName) : name, ship != nullptr});
  }
  return accounts;
}

// ---- The server and its catalogues

std::string AdminConsoleOps::ServerStatusJson() {
  const Network& network = Network::Current();
  const Program& program = Program::Current();
  // Counts connections that have a player, so "online" can be lower than "connections", which
  // counts them all.
  const auto ships =
      std::ranges::count_if(network.connections(), [](const auto& each) { return each->player(); });
  const ServerFrameStats::Window frames = ServerFrameStats::Last();
  const auto* restart = ServerRestartManager::Instance();
  // The text is put together by hand, so its parts must be JSON already: the disk and audit parts
  // go in as they are, while the trouble text passes through JsonValue to be quoted and escaped.
  // The frame rate is one divided by the clock's step, so 0.02 gives 50; the floor of 0.0001
  // prevents a division by zero and caps the rate at 10000. Without a restart manager
  // "restartWaits" is false.
  return Format(
      R"({{"serverActive":{0},"online":{1},"connections":{2},"events":{3},"uptimeSec":{4},"fps":{5:F0},)"
      R"("frameMsAvg":{6:F1},"frameMsMax":{7:F1},"hitches":{8},"disk":{9},"trouble":{10},)"
      R"("restartWaits":{11},"audit":{12}}})",
      network.IsServer() ? "true" : "false", ships, network.connections().size(),
      ServerAuditLog::Current().TotalEvents(), static_cast<int64_t>(program.clock.RealTime()),
      1 / std::max(program.clock.UnscaledStep(), 0.0001f), frames.avg, frames.max, frames.hitches,
      program.files.WriterStatsJson(), JsonValue(program.files.Trouble()).ToText(),
      restart && restart->IsWaitingForTheDisk() ? "true" : "false",
      ServerAuditLog::Current().DiskStatusJson());
}

std::vector<AdminConsoleOps::CatalogItem> AdminConsoleOps::ItemCatalog() {
  std::vector<CatalogItem> catalog;
  // Goes through all entries once per kind, which groups the catalogue by kind and keeps the
  // resolver's order within each.
  const auto add = [&](InventoryKind kind) {
    for (const auto& entry : InventoryIdResolver::All()) {
      if (entry.kind != kind) continue;
      const std::string_view name = entry.displayName.empty() ? entry.id : entry.displayName;
      catalog.push_back(
          {std::string(entry.id), fmt::format("{} · {}", name, InventoryIdResolver::KindName(kind))});
    }
  };
  // This order is the order of the groups in the catalogue. A kind that is not listed here does
  // not appear in it.
  for (const auto kind : {InventoryKind::Item, InventoryKind::Ammo, InventoryKind::Cannon,
                          InventoryKind::Sail, InventoryKind::Harpoon})
    add(kind);
  return catalog;
}

std::vector<AdminConsoleOps::CatalogBuff> AdminConsoleOps::BuffCatalog() {
  std::vector<CatalogBuff> catalog;
  // A buff counts as timed if it has a function that adds days; one without it cannot be given for
  // a number of days.
  for (const CaptainsGoods::Buff& buff : CaptainsGoods::Buffs())
    catalog.push_back({std::string(buff.Id()), std::string(buff.turkish), std::string(buff.english),
                       buff.addDays != nullptr});
  return catalog;
}
