/*
 * Prepares the saved accounts of a crowd, and then plays its captains. PrepareAccounts writes to
 * the data folder where each one lies and what he owns, and the numbers, pairs and parts it uses
 * are those that the crowd plays by later. Each thread of Crowd makes its captains one by one and
 * runs their frames in turns; a captain's program stays with its thread. FewerShips stands between
 * the line and the client and drops most of what concerns other ships, but notes the opponent's
 * network number for those who fight. In an evening each captain also notes his balances in one
 * table, which the threads share under a lock.
 */
#include "Crowd.h"

#include <algorithm>
#include <unordered_set>

#include "Company.h"
#include "TestServer.h"
#include "base/Format.h"
#include "base/Random.h"
#include "common/content/LevelRequirements.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/ShipMovement.h"
#include "common/operators/StaffList.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShip.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/KrakenSchedule.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/loadtest/Bot.h"
#include "game/loadtest/BotCaptain.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/server/OnlineScene.h"
#include "game/social/GuildManagerOnline.h"
#include "net/Network.h"
#include "net/NetworkProtocol.h"
#include "net/UdpTransport.h"

namespace {

using SteadyClock = std::chrono::steady_clock;

constexpr int kThreads = 4, kCaptainsPerSocket = 100;
constexpr auto kBotFrame = 200ms;  // they decide something every few seconds
// A turn comes every 10 ms, and each captain has a frame in one of twenty.
constexpr int kTurns = 20;         // in that time

// Two captains fight each other: 1 and 2, 3 and 4.
int OpponentOf(int captain) {
  return captain % 2 == 0 ? captain - 1 : captain + 1;
}

// In an evening, two of twenty captains lie round the island, and two hunt.
Play PartOf(int captain, Play play) {
  if (play != Play::Evening) return play;
  // Captains 1 and 2 give 0 and besiege, 3 and 4 give 1 and hunt, and with 21 it begins again.
  // Both of a pair get the same part, so that opponents stay together.
  const int pair = (captain - 1) / 2 % 10;
  return pair == 0 ? Play::Siege : pair == 1 ? Play::Hunt : play;
}

Catalogues LoadContent() {
  return LoadCatalogues(Resources({Path(CORVANE_SOURCE_DIR) / "content"}));
}

// The grid of maps without islands: the server finds the way round them.
Catalogues ChartsOnly(const Catalogues& content) {
  Catalogues charts;
  charts.maps = content.maps;
  return charts;
}

// All that a captain of the level has done and bought by then.
void PrepareCareer(int account, int32_t level, const Catalogues& content) {
  constexpr std::array kCannons = {"cannon_30", "cannon_36", "cannon_42", "cannon_48"};
  // The level must be from 1 to 12, as every three levels share one of the four cannons. Level 6
  // has 2 decks and 105 + 12 = 117 cannons of the second kind.
  const int32_t decks = std::max(0, level - 4);
  const std::map<std::string, int32_t> cannons = {
      {kCannons[static_cast<size_t>((level - 1) / 3)], level == 1 ? 20 : 105 + 6 * decks}};
  std::string quests;
  for (const QuestDefinition& quest : content.quests) {
    if (!quest.isEventQuest && quest.requiredLevel < level) quests += quest.questId + ';';
  }
  PlayerSaveUtility::SaveInt(account, "Level", level);
  // The table begins with what level 2 requires, so level 5 reads entry 3, and level 1 has no
  // entry.
  PlayerSaveUtility::SaveInt(account, "QuestXp",
                             level > 1 ? kRequiredXpPerLevel[static_cast<size_t>(level - 2)] : 0);
  PlayerSaveUtility::SaveInt(account, "GoldDeckCount", decks);
  PlayerSaveUtility::SaveString(account, "Quest_Completed", quests);
  PlayerSaveUtility::SaveIntDictionary(account, "CannonEquipped", cannons);
}

// Leaves out what the server tells of other captains' ships, or of all that is not the own one, so that
// thousands of captains fit on one machine. It has arrived, and is counted.
class FewerShips : public ClientTransport {
 public:
  // `opponent` gets the network number of the ship with that captain's name.
  FewerShips(std::unique_ptr<ClientTransport> line, Play play, std::atomic<int>& seen,
             std::string opponentsName, std::shared_ptr<uint32_t> opponent)
      : line_(std::move(line)), play_(play), seen_(seen), opponent_(std::move(opponent)) {
    // The name is kept as it is written on the wire, so that Concerns can look for its bytes in a
    // message without reading all the fields before it.
    WireWriter writer(opponentsName_);
    WriteValue(writer, opponentsName);
  }
  // The count is shared by the whole crowd, so a captain who leaves takes back his part of it.
  ~FewerShips() override { seen_ -= static_cast<int>(leftOut_.size()); }

  void Poll(std::vector<TransportEvent>& events) override {
    line_->Poll(events);
    for (TransportEvent& event : events) event.data = Filter(event.data);
  }
  void Send(Bytes frame) override { line_->Send(std::move(frame)); }
  void Disconnect() override { line_->Disconnect(); }

 private:
  // A frame is a row of messages, each with its length in front. Those that are kept are written
  // again in the same form and order; if none is kept, the event goes on with an empty frame.
  Bytes Filter(const Bytes& frame) {
    Bytes kept;
    for (WireReader reader(frame); !reader.IsAtEnd();) {
      const auto message = reader.Raw(reader.Count(frame.size()));
      if (!Concerns(message)) continue;
      WireWriter writer(kept);
      writer.Unsigned(message.size());
      writer.Raw(message.data(), message.size());
    }
    return kept;
  }
  // Not a mere question: it also notes the opponent, the numbers left out and the count, so each
  // message must pass here once and in the order of its arrival.
  bool Concerns(std::span<const uint8_t> message) {
    using protocol::ToClient;
    WireReader reader(message);
    const auto kind = static_cast<ToClient>(reader.Byte());
    if (kind == ToClient::Spawn) {
      // The fields must be read in just this order. The template's name is only read if the ship
      // is neither the own one nor part of the scene.
      const auto netId = ReadValue<uint32_t>(reader);
      const bool isOwn = ReadValue<uint8_t>(reader) != 0, isInScene = ReadValue<bool>(reader);
      if (isOwn || isInScene || Needs(ReadValue<std::string>(reader))) return true;
      // A Fighter needs no more than the number to fire. In an evening the ship itself goes
      // through as well, since Company aims at the object.
      if (!std::ranges::search(message, opponentsName_).empty()) {
        *opponent_ = netId;
        if (play_ == Play::Evening) return true;
      }
      leftOut_.insert(netId);
      return ++seen_, false;
    }
    // Later messages about a ship that was left out must go too, as the client has no object for
    // them.
    if (kind != ToClient::Change && kind != ToClient::Call && kind != ToClient::Remove) return true;
    const auto netId = ReadValue<uint32_t>(reader);
    if (!leftOut_.contains(netId)) return true;
    // The number is forgotten with the ship, so that a later spawn is judged afresh.
    if (kind == ToClient::Remove) seen_ -= static_cast<int>(leftOut_.erase(netId));
    return false;
  }

  // Asked for things that are neither the own ship nor part of the scene. Evening and Hunt keep
  // all but players' ships, Siege keeps the towers alone, and the other plays keep nothing.
  bool Needs(std::string_view kind) const {
    return play_ == Play::Evening || play_ == Play::Hunt
               ? kind != kPlayerShipTemplate
               : play_ == Play::Siege && kind == IslandTowerIdentity::Template;
  }

  std::unique_ptr<ClientTransport> line_;
  const Play play_;
  std::atomic<int>& seen_;
  Bytes opponentsName_;
  std::shared_ptr<uint32_t> opponent_;
  std::unordered_set<uint32_t> leftOut_;
};

// Stays about where it is, and fires at one ship.
class Fighter {
 public:
  explicit Fighter(std::shared_ptr<uint32_t> opponent) : opponent_(std::move(opponent)) {}

  void Act(const NetworkIdentity& me) {
    if (*opponent_ == 0) return;
    auto* ship = me.object().Get<ShipMovement>();
    auto* guns = me.object().Get<PlayerCombatOnline>();
    // Asked in each frame until the server's answer shows in autoAttacking, and again whenever the
    // attack has ended. The opponent is named by number, because this client has no object for
    // him.
    if (!guns->autoAttacking) guns->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(NetworkRef{*opponent_});
    const double now = Clock::Current().RealTime();
    if (now < nextMove_) return;
    // Home is set once, at the first move. Each course is drawn round it and not round the present
    // place, so the ship stays within 4 of it and does not drift away.
    if (nextMove_ == 0) home_ = ship->basePos;
    Random& random = Random::Current();
    nextMove_ = now + random.Range(1.5f, 3.5f);
    ship->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(home_ + random.InUnitDisc() * 4));
  }

 private:
  std::shared_ptr<uint32_t> opponent_;
  Vec2 home_;
  double nextMove_ = 0;
};

// Stays off the island, and fires at the nearest tower that is left.
class Besieger {
 public:
  void Act(const NetworkIdentity& me) {
    auto* ship = me.object().Get<ShipMovement>();
    auto* stats = me.object().Get<PlayerStatsOnline>();
    auto* guns = me.object().Get<PlayerCombatOnline>();
    const double now = Clock::Current().RealTime();
    if (home_ == Vec2()) home_ = ship->basePos;  // comes with the account
    if (now < nextDeed_ || home_ == Vec2()) return;
    Random& random = Random::Current();
    // Set before the question of death, so that a sunken captain also asks for his respawn only
    // every 1.5 to 3.5 s.
    nextDeed_ = now + random.Range(1.5f, 3.5f);
    if (stats->isDead) return stats->ToServer<&PlayerStatsOnline::CmdRequestRespawn>();
    // At most 1 from the berth, as the place between the island and the reach of the guns is
    // narrow. It also brings him back after a respawn elsewhere.
    ship->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(home_ + random.InUnitDisc()));
    const IslandTowerIdentity* nearest = nullptr;
    const auto away = [&](const IslandTowerIdentity& tower) {
      return Distance(tower.object().position().Flat(), ship->basePos);
    };
    for (const auto* tower : Scene::Current().All<IslandTowerIdentity>()) {
      // Towers without hit points are passed over, so after one has fallen the next nearest gets
      // its turn.
      if (tower->currentHp > 0 && (!nearest || away(*tower) < away(*nearest))) nearest = tower;
    }
    if (nearest && !guns->autoAttacking)
      guns->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(NetworkRef::To(*nearest));
  }

 private:
  Vec2 home_;
  double nextDeed_ = 0;
};

// Keeps near the Kraken, and fires at it.
class Hunter {
 public:
  void Act(const NetworkIdentity& me) {
    auto* stats = me.object().Get<PlayerStatsOnline>();
    auto* guns = me.object().Get<PlayerCombatOnline>();
    const double now = Clock::Current().RealTime();
    if (now < nextDeed_) return;
    Random& random = Random::Current();
    nextDeed_ = now + random.Range(1.5f, 3.5f);
    if (stats->isDead) return stats->ToServer<&PlayerStatsOnline::CmdRequestRespawn>();
    constexpr float kNear = 8;
    // Where he waits while no Kraken is in sight.
    Vec2 place = Waters();
    for (const auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
      // The Kraken is told from other NPCs by its hit points alone, so its maximum must be a
      // million or more.
      if (npc->maxHp < kGreat) continue;
      place = npc->object().Get<ShipMovement>()->basePos;
      if (!guns->autoAttacking) guns->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(NetworkRef::To(*npc));
    }
    me.object().Get<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(
        Vec3(place + random.InUnitDisc() * kNear));
  }

  // PrepareAccounts and PrepareKraken use this map too; that is how captains and Kraken come to
  // meet.
  static constexpr KrakenSchedule::Map kMap = {3, 1};
  static Vec2 Waters() { return MapGridLayout().GetMapBounds(kMap.mapNumber, kMap.mapLayer).Center(); }

 private:
  static constexpr int32_t kGreat = 1'000'000;
  double nextDeed_ = 0;
};

// One after the other, always there.
void PrepareKraken(const Path& data) {
  const auto today = KrakenSchedule::DayOf(Program::Current().clock.UtcNow());
  Program::Current().files.WriteAtomicAsync(data / "kraken_event.txt",
                                            KrakenSchedule::Write({.startDay = today,
                                                                   .endDay = today + std::chrono::days(1),
                                                                   .maps = {Hunter::kMap},
                                                                   .hpMultiplier = 3,
                                                                   .respawnMinutes = 0}));
}

// Each as large as one can be.
void PrepareGuilds(const Path& data, int captains) {
  AtomicFileUtility& files = Program::Current().files;
  for (int id = 1, next = 1; next <= captains; ++id) {
    GuildData guild{.guildName = Format("Filo {0}", id), .guildTag = Format("F{0}", id)};
    // Goes on with the outer loop's `next`, so no captain is in two guilds. The outer condition
    // ensures at least one member, which members[0] relies on below.
    for (; next <= captains && guild.members.size() < GuildManagerOnline::MaxMembers; ++next)
      guild.members.push_back({LoadTestMode::BotAccountBase + next, Format("Bot{0}", next)});
    guild.members[0].rank = GuildRank::Leader;
    guild.leaderAccountId = guild.members[0].accountId;
    files.WriteAtomicAsync(data / Format("guild_{0}.dat", id), GuildData::Write(guild));
  }
}

// Between the island and the reach of the guns, all round it.
Vec2 PlaceOfSiege(const Rect& map, const IslandPlacement& island) {
  constexpr float kOffshore = 2;
  // The island's place is counted from the corner of its map. With a radius of 10 the berth lies
  // 12 from its centre, in any direction.
  return map.min + island.at + Random::Current().Direction() * (island.radius + kOffshore);
}

// Without an interface nothing shows ships between two words of the server, but a captain aims at them.
void PlaceShips() {
  for (ShipMovement* ship : Scene::Current().All<ShipMovement>())
    ship->object().SetPosition(ship->basePos.Get());
}

}  // namespace

void PrepareAccounts(const Path& data, int captains, Play play) {
  constexpr int kFriends = 30;
  // The save functions work on the program in use, so this one must live until all is written.
  Program program({.dataFolder = data, .showsInterface = false});
  const MapGridLayout grid;
  const Catalogues content = LoadContent();
  float x = 0, y = 0;
  for (int i = 1; i <= captains; ++i) {
    const int account = LoadTestMode::BotAccountBase + i;
    const bool fights = play == Play::Fighting;
    const bool inPairs = fights || play == Play::Evening;
    // Captains 1 and 2 share place 0, 3 and 4 share place 1, and so get the same map and layer.
    const int place = inPairs ? (i - 1) / 2 : i;
    const bool besieges = PartOf(i, play) == Play::Siege;
    const bool hunts = PartOf(i, play) == Play::Hunt;
    const int number = hunts      ? Hunter::kMap.mapNumber
                       : besieges ? content.islands[0].mapNumber
                       : fights   ? 3 + place % (MapRulesOnline::SeaMapLast - 2)
                                  : 1 + place % MapRulesOnline::SeaMapLast;
    // Once a place is on every map, the next ones go to the next layer. If there were 10 maps,
    // place 23 would be on map 4 of the third layer, or begin again at the first if there were
    // only two.
    const int layer = hunts      ? Hunter::kMap.mapLayer
                      : besieges ? content.islands[0].mapLayer
                                 : 1 + place / MapRulesOnline::SeaMapLast % MapRulesOnline::SeaMapLayers;
    const Rect sea = grid.GetMapBounds(number, layer).Grown(-5);
    // The second of a pair keeps x and y from the round before, and so begins beside his opponent.
    if (!inPairs || i % 2 == 1) {
      x = program.random->Range(sea.min.x, sea.max.x);
      y = program.random->Range(sea.min.y, sea.max.y);
    }
    if (fights) {
      const std::map<std::string, int32_t> cannons = {{"cannon_30", 30}};
      PlayerSaveUtility::SaveIntDictionary(account, "CannonEquipped", cannons);
    }
    // The map's number serves as the level, so it must be within what PrepareCareer can take.
    if (play == Play::Evening) PrepareCareer(account, number, content);
    if (play == Play::Pictures && i == 1)
      PlayerSaveUtility::SaveInt(account, "StaffRole", static_cast<int32_t>(StaffRole::Admin));
    // Must come after PrepareCareer: it saves the cannons under the same key, and these are the
    // ones to keep. The berth replaces the place drawn above.
    if (besieges || hunts) {
      const std::map<std::string, int32_t> cannons = {{"cannon_60", 105}};
      PlayerSaveUtility::SaveIntDictionary(account, "CannonEquipped", cannons);
      PlayerSaveUtility::SaveInt(account, "Ammo_explosive", 1'000'000);
      PlayerSaveUtility::SaveString(account, "SelectedAmmo", "explosive");
      const Vec2 berth = hunts ? Hunter::Waters() + program.random->InUnitDisc() * 10
                               : PlaceOfSiege(grid.GetMapBounds(number, layer), content.islands[0]);
      x = berth.x;
      y = berth.y;
    }
    std::string friends;
    // The next thirty captains, beginning again at 1 after the last: of 100 captains, number 98
    // gets 99, 100 and 1 to 28.
    for (int each = i; each < i + kFriends; ++each) {
      const int friendsNumber = each % captains + 1;
      friends += Format("{0}:Bot{1};", LoadTestMode::BotAccountBase + friendsNumber, friendsNumber);
    }
    PlayerSaveUtility::SaveString(account, "Friends", friends);
    PlayerSaveUtility::SaveInt(account, "HasSave", 1);
    PlayerSaveUtility::SaveInt(account, "MapNumber", number);
    PlayerSaveUtility::SaveInt(account, "MapLayer", layer);
    PlayerSaveUtility::SaveFloat(account, "PosX", x);
    PlayerSaveUtility::SaveFloat(account, "PosY", y);
  }
  if (play == Play::Siege || play == Play::Evening) PrepareGuilds(data, captains);
  if (play == Play::Hunt || play == Play::Evening) PrepareKraken(data);
  // The server reads these files next, so the saves must be on the disk before this returns.
  PlayerSaveUtility::FlushAllAndWait(120s);
}

// ---- The crowd

Crowd::Crowd(int captains, Play play)
    : captains_(captains), play_(play), content_(LoadContent()), charts_(ChartsOnly(content_)) {
  // Started in the body, when every member is ready, since the threads use them at once.
  for (int i = 0; i < kThreads; ++i) threads_.emplace_back([this, i] { Run(i + 1); });
}

Crowd::~Crowd() {
  // The captains' programs refer to members of the crowd, so all threads must have ended before
  // those are destroyed.
  ending_ = true;
  for (std::thread& thread : threads_) thread.join();
}

std::unique_ptr<Program> Crowd::MakeCaptain(int number, const UdpConnector& connect) {
  auto program = std::make_unique<Program>(ProgramSetup{.showsInterface = false});
  const Program::Use use(*program);
  const bool playsAll = play_ == Play::Evening;
  if (playsAll) Content() = content_;
  PrepareOnlineGame(*program);
  // A sea without islands: only what the server has given a number must be there.
  program->scene.RegisterScene(std::string(kSeaScene), [this, playsAll](Scene& sea) {
    if (playsAll) BuildSeaWorld(sea, charts_);
    AddSharedThings(sea);
  });
  Object& object = program->scene.Add("Bot");
  program->scene.KeepAcrossScenes(object);
  auto& bot = object.Add<LoadTestMode::Bot>(number);
  // FewerShips writes the number, and Fighter or Company reads it. All of them run in this
  // captain's frames on one thread, so it needs no lock.
  const auto opponent = std::make_shared<uint32_t>(0);
  bot.connect = [this, playsAll, connect, number, opponent] {
    return std::make_unique<FewerShips>(connect({.host = "127.0.0.1", .port = TestServer::kPort}), play_,
                                        seen, "Bot" + std::to_string(OpponentOf(number)), opponent);
  };
  if (play_ == Play::Fighting)
    bot.play = [fighter = Fighter(opponent)](NetworkIdentity& me) mutable { fighter.Act(me); };
  if (play_ == Play::Pictures)
    bot.play = [lover = PictureLover(pictures, number == 1)](NetworkIdentity& me) mutable { lover.Act(me); };
  const Play part = PartOf(number, play_);
  if (part == Play::Hunt) bot.play = [hunter = Hunter()](NetworkIdentity& me) mutable { hunter.Act(me); };
  if (part == Play::Siege)
    bot.play = [besieger = Besieger()](NetworkIdentity& me) mutable { besieger.Act(me); };
  if (part == Play::Evening) bot.play = [captain = BotCaptain()](NetworkIdentity&) mutable { captain.Act(); };
  // Must stay the last of these: it takes the part chosen above as `deed` and wraps it. A besieger
  // or hunter of the evening thus has company too, and drops his part while a duel lasts.
  if (playsAll)
    bot.play = [this, number, company = Company(number, OpponentOf(number), opponent),
                deed = bot.play](NetworkIdentity& me) mutable {
      // Before anything is decided, as reach and aim go by where the objects are.
      PlaceShips();
      if (!company.Act()) deed(me);
      Look(number);
    };
  return program;
}

void Crowd::Run(int first) {
  std::vector<std::unique_ptr<Program>> programs;
  UdpConnector connect;
  // Each in its turn, as lines of players do not speak all at once.
  size_t turn = 0;
  // A thread that is late goes on from now, and does not make up for lost turns in one burst.
  for (auto next = SteadyClock::now(); !ending_;
       next = std::max(next + kBotFrame / kTurns, SteadyClock::now())) {
    std::this_thread::sleep_until(next);
    // With four threads, the first has captains 1, 5, 9 and so on. One joins at each turn, so that
    // they do not all arrive at once.
    const int number = first + static_cast<int>(programs.size()) * kThreads;
    if (number <= captains_) {
      if (programs.size() % kCaptainsPerSocket == 0) connect = ShareUdpSocket(kCaptainsPerSocket);
      programs.push_back(MakeCaptain(number, connect));
    }
    // Turn 3 runs programs 3, 23, 43 and so on, which brings each to one frame in 200 ms.
    for (size_t i = turn++ % kTurns; i < programs.size(); i += kTurns) programs[i]->RunFrame();
  }
}

void Crowd::Look(int number) {
  const auto& wallet = *OfOwnShip<PlayerWalletOnline>();
  const int64_t now = ToUnixMilliseconds(Clock::Current().UtcNow());
  const std::lock_guard held(gate_);
  const auto note = [&](std::string currency, int64_t amount) {
    // An entry is made only when the amount changes, so its time is when it was first seen, and
    // the next entry's time is when it ended. CheckBalances counts on both.
    auto& known = balances_[{LoadTestMode::BotAccountBase + number, std::move(currency)}];
    if (known.empty() || known.back().amount != amount) known.push_back({now, amount});
  };
  // These names must equal the units of the audit trail, and with a capital letter the ends of the
  // saved categories.
  note("gold", wallet.gold);
  note("pearl", wallet.pearl);
  note("coin", wallet.coin);
  note("mojo", wallet.mojo);
}

SeenBalances Crowd::Balances() const {
  // A copy is returned, so the caller can read it while the captains play on.
  const std::lock_guard held(gate_);
  return balances_;
}
