// What captains own outlives whatever happens to the server. Two of them buy, use, equip, draw, bid, craft,
// open chests, redeem codes, are given things and board each other, lose their connection and come back,
// until the server is killed at any moment. The next one must find each of them with all that they owned at
// some moment of the last two seconds, and so must whoever adds up the trail.
#include "MarketDay.h"

#include <fstream>
#include <set>
#include <sstream>

#include "Killed.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "economy/Harbour.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/store/PlayerRedeemOnline.h"
#include "support/Possessions.h"

namespace {

constexpr double kMostLost = 2;  // seconds
constexpr int kCodes = 20;

std::string CodeOf(int number) {
  return "CODE" + std::to_string(number);
}

// ---- What outlives the server: who owned what since when, in a file that it writes at every change. 0 is
// the auction

struct Moment {
  double since = 0;
  int32_t account = 0;
  Possessions owned;
};

struct DayNotes {
  std::vector<Moment> moments;
  double end = 0;
  int64_t openedAt = 0, utc = 0;  // Unix seconds

  explicit DayNotes(const Path& file) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
      std::istringstream words(line);
      Moment moment;
      words >> moment.since >> moment.account;
      for (std::string word; words >> word;) {
        const size_t sign = word.rfind('=');
        moment.owned[word.substr(0, sign)] = std::stoll(word.substr(sign + 1));
      }
      end = moment.since;
      if (moment.account < 0)
        openedAt = moment.owned["opened"], utc = moment.owned["utc"];
      else
        moments.push_back(std::move(moment));
    }
  }
  // Each moment of the account, and when it was over.
  void ForEach(int32_t account, const std::function<void(const Moment&, double until)>& look) const {
    const Moment* last = nullptr;
    for (const Moment& moment : moments) {
      if (moment.account != account) continue;
      if (last) look(*last, moment.since);
      last = &moment;
    }
    if (last) look(*last, end + 1);
  }
};

struct Span {
  double from = INFINITY, to = -INFINITY;
};

// ---- The day

class MarketDay : public Harbour {
 public:
  MarketDay(const Path& folder, int day)
      : Harbour(FillDay, folder / "server"),
        folder_(folder),
        before_(folder / "notes"),
        dice_(marketDays * 100'000 + day) {
    world.frameStep = 0.02;
    In(world.server(), [&] {
      if (before_.utc > 0) Clock::Current().SetUtc(FromUnixSeconds(before_.utc) + 1min);
    });
    for (const int32_t offset : {0, 1}) captains_.push_back({1 + day / kDaysOfACaptain * 2 + offset});
  }

  static void FillDay(Catalogues& content) {
    content.playerShip->startingAmmo = {{"iron", 40}};
    content.items.Add({.itemId = "chest_key", .displayName = "Anahtar"});
    content.items.Add(
        {.itemId = "stone", .displayName = "Taş", .speedMultiplier = 1.5f, .cooldownSeconds = 0});
    content.chests.Add(
        {.chestId = "oak",
         .rewards = {{.itemId = "", .minAmount = 5, .maxAmount = 90},
                     {.rewardType = ChestRewardType::Item, .itemId = "patch", .maxAmount = 9}}});
    content.workshop.Add({.id = "forge",
                          .inputCannon = "cannon_30",
                          .outputCannon = "cannon_60",
                          .minimumLevel = 1,
                          .scrap = 1,
                          .gold = 50});
    content.mojo->rewards = {{.rewardType = MojoRewardType::Pearl, .minAmount = 1, .maxAmount = 50},
                             {.rewardType = MojoRewardType::Ammo, .ammoAsset = "iron"},
                             {.rewardType = MojoRewardType::Item, .itemAsset = "powder"}};
    for (int i = 0; i < kCodes; ++i)
      content.redeemCodes.Add({.code = CodeOf(i), .goldReward = 30, .itemRewards = {{"patch", 2}}});
    content.pirates.Add({.pirateId = "boarder", .boardingPower = 1});
    content.auction.Add(
        {.itemId = "cannon_60", .itemType = AuctionItemType::Cannon, .amount = 2, .startingBid = 5});
  }

  [[noreturn]] void PlayUntilKilled() {
    world.Run(1s);  // the sea is there
    auction_ = world.server().scene.First<AuctionManager>();
    for (Captain& captain : captains_) captain.client = &world.SignIn(captain.account);
    const bool diesEarly = dice_.Chance(0.1f);
    int frames = dice_.Whole(1, diesEarly ? 100 : 500);
    while (!std::ranges::all_of(captains_, [&](const Captain& captain) { return LoadedShip(captain); })) {
      Frame();
      if (diesEarly && --frames == 0) Die();
    }
    Compare();
    notes_.open(folder_ / "notes", std::ios::trunc);
    notes_.precision(12);
    const int64_t openedAt = Utc();
    for (; frames > 0; --frames) {
      Note();
      if (now_ >= quietUntil_ && dice_.Chance(0.3f)) DoSomething();
      Note();
      Frame();
    }
    Note();
    notes_ << now_ << " -1 opened=" << openedAt << " utc=" << Utc() << std::endl;
    Die();
  }

 private:
  static constexpr int kDaysOfACaptain = 20;

  struct Captain {
    int32_t account;
    Program* client = nullptr;
  };

  void TestBody() override {}

  int64_t Utc() {
    return In(world.server(), [] { return Clock::UnixNow(); });
  }

  void Frame() {
    world.Run(std::chrono::duration<double>(world.frameStep));
    now_ += world.frameStep;
    // A disk keeps up with the captains. Here they live faster than that.
    if (++frame_ % 25 != 0) return;
    Program& server = world.server();
    const auto isTrailWritten = [&] {
      return In(server, [] { return ServerAuditLog::Current().DiskStatusJson(); }).find("\"queued\":0,") !=
             std::string::npos;
    };
    while (!server.files.FlushPendingWrites(1s) || !isTrailWritten()) std::this_thread::yield();
  }
  // Between two frames, because the notes must know everything. The writers may be anywhere.
  [[noreturn]] void Die() {
    std::this_thread::sleep_for(std::chrono::microseconds(dice_.Whole(0, 3000)));
    raise(SIGKILL);
    std::abort();
  }

  Object* LoadedShip(const Captain& captain) {
    PlayerIdentityOnline* ship = world.ShipOf(captain.account);
    return ship && PlayerModule::AreAllLoaded(ship->object()) ? &ship->object() : nullptr;
  }
  // With the codes that he has redeemed.
  Possessions OwnedBy(const Captain& captain) {
    return In(world.server(), [&] {
      Possessions all = PossessionsOf(*LoadedShip(captain));
      for (int i = 0; i < kCodes; ++i) {
        if (PlayerSaveUtility::LoadInt(captain.account, "Redeem_" + CodeOf(i)) > 0) all[CodeOf(i)] = 1;
      }
      return all;
    });
  }
  Possessions Auction() const {
    Possessions bids;
    for (const auto& slot : auction_->slots) {
      if (slot.bidderAccountId > 0)
        bids = {{"bid", auction_->BidToBeat(slot.itemId)}, {"bidder", slot.bidderAccountId}};
    }
    return bids;
  }

  void Note() {
    now_ += 1e-6;  // two notes between the same frames are two moments
    Note(0, Auction());
    for (const Captain& captain : captains_) Note(captain.account, OwnedBy(captain));
  }
  void Note(int32_t account, Possessions now) {
    const auto [known, isNew] = noted_.try_emplace(account);
    if (!isNew && known->second == now) return;
    notes_ << now_ << ' ' << account << ' ' << TextOf(now) << std::endl;
    known->second = std::move(now);
  }

  // ---- What the last server has left

  void Fail(const std::string& what, int32_t account, const Possessions& found) {
    std::cerr << what << " of account " << account << ":\n  " << TextOf(found) << "\nIt had";
    before_.ForEach(account, [&](const Moment& moment, double) {
      std::cerr << "\n  " << before_.end - moment.since << " s before the end: " << TextOf(moment.owned);
    });
    std::cerr << std::endl;
    _exit(1);
  }

  // When it was as it is now.
  Span Find(int32_t account, const Possessions& now) {
    Span span;
    before_.ForEach(account, [&](const Moment& moment, double until) {
      if (until < before_.end - kMostLost || moment.owned != now) return;
      span = {std::min(span.from, moment.since), until};
    });
    if (span.to < span.from) Fail("The possessions", account, now);
    return span;
  }

  void Compare() {
    const auto knows = [&](int32_t account) {
      return std::ranges::count(before_.moments, account, &Moment::account) > 0;
    };
    if (!knows(0)) return;
    std::map<int32_t, Span> spans = {{0, Find(0, Auction())}};
    for (const Captain& captain : captains_) {
      if (!knows(captain.account)) continue;
      spans[captain.account] = Find(captain.account, OwnedBy(captain));
      CompareTrail(captain.account);
    }
    // Two halves of a deal at that moment, of which only one has happened.
    const auto isTorn = [&](double since, int32_t one, int32_t other) {
      const Span &a = spans[one], &b = spans[other];
      return (a.to <= since && b.from >= since) || (b.to <= since && a.from >= since);
    };
    // A bid and its price, a prize and the end of the bid.
    const Moment* last = nullptr;
    before_.ForEach(0, [&](const Moment& bid, double) {
      const Moment* previous = std::exchange(last, &bid);
      if (!previous) return;
      const Possessions& paid = bid.owned.empty() ? previous->owned : bid.owned;
      const auto bidder = paid.find("bidder");
      if (bidder == paid.end() || !spans.contains(static_cast<int32_t>(bidder->second))) return;
      if (isTorn(bid.since, 0, static_cast<int32_t>(bidder->second)))
        Fail("One half of a deal", static_cast<int32_t>(bidder->second), bid.owned);
    });
    // What one captain takes from the other's gold.
    const int32_t ali = captains_[0].account, veli = captains_[1].account;
    if (!spans.contains(ali) || !spans.contains(veli)) return;
    const std::map<double, int64_t> gains = GoldGains(ali), losses = GoldGains(veli);
    for (const auto& [since, gain] : gains) {
      const auto loss = losses.find(since);
      if (loss != losses.end() && loss->second == -gain && isTorn(since, ali, veli))
        Fail("One half of a boarding", ali, {{"gold", gain}});
    }
  }

  std::map<double, int64_t> GoldGains(int32_t account) const {
    std::map<double, int64_t> gains;
    std::optional<int64_t> before;
    before_.ForEach(account, [&](const Moment& moment, double) {
      const auto gold = moment.owned.find("gold");
      const int64_t now = gold == moment.owned.end() ? 0 : gold->second;
      if (before && now != *before) gains[moment.since] = now - *before;
      before = now;
    });
    return gains;
  }

  void CompareTrail(int32_t account) {
    // The last lines may be those of half a deed, so every sum of the last seconds counts.
    std::map<std::string, std::vector<int64_t>> sums;
    std::ofstream sources(folder_ / "sources", std::ios::app);
    before_.ForEach(account, [&](const Moment& moment, double) {
      if (!sums.empty()) return;
      for (const auto& [name, amount] : moment.owned) sums[name] = {amount};
    });
    const auto add = [&](const ServerAuditLog::Entry& entry) {
      if (entry.accountId != account || entry.unit.empty() || entry.unixMs < before_.openedAt * 1000) return;
      const std::string id = ServerAuditLog::ExtractDataString(entry.dataJson, "id");
      const std::string name = id.empty() ? entry.unit : entry.unit + ":" + id;
      std::vector<int64_t>& known = sums[name];
      if (known.empty()) known = {0};
      const int64_t sum = known.back() + entry.delta;
      if (static_cast<double>(entry.unixMs) / 1000 + kMostLost < static_cast<double>(before_.utc))
        known.clear();
      known.push_back(sum);
      sources << ServerAuditLog::ExtractDataString(entry.dataJson, "src") << '\n';
    };
    In(world.server(), [&] {
      ServerAuditLog::Current().ScanChronological(
          2, [](std::string_view) { return true; }, add);
    });
    const auto amount = [](const Possessions& owned, const std::string& name) {
      const auto found = owned.find(name);
      return found == owned.end() ? 0 : found->second;
    };
    for (const auto& [name, known] : sums) {
      constexpr std::string_view kMoney[] = {"gold", "pearl", "coin", "mojo"};
      if (name.find(':') == name.npos && std::ranges::count(kMoney, name) == 0) continue;  // leaves no lines
      bool isKnown = false;
      before_.ForEach(account, [&](const Moment& moment, double until) {
        isKnown |= until >= before_.end - kMostLost && std::ranges::count(known, amount(moment.owned, name));
      });
      if (!isKnown) Fail("The trail's sum of " + name, account, {{name, known.back()}});
    }
  }

  // ---- Deeds

  template <class Part, auto Command, class... Arguments>
  void Order(const Captain& captain, Arguments... arguments) {
    In(*captain.client, [&] {
      NetworkIdentity* ship = Network::Current().localPlayer();
      if (ship) ship->object().Get<Part>()->template ToServer<Command>(arguments...);
    });
  }
  template <class Options>
  auto Any(const Options& options) {
    return *(std::begin(options) + dice_.Whole(0, static_cast<int32_t>(std::size(options))));
  }

  void DoSomething() {
    Captain& captain = captains_[dice_.Whole(0, 2)];
    Object* ship = LoadedShip(captain);
    if (dice_.Chance(0.2f)) return Give(captain);
    if (!captain.client) {
      if (dice_.Chance(0.2f)) captain.client = &world.SignIn(captain.account);
      return;
    }
    // Often right behind an order.
    if (dice_.Chance(0.03f)) return world.Drop(*std::exchange(captain.client, nullptr));
    const std::string cannon = Any(std::vector{"cannon_30", "cannon_60"});
    const std::function<void()> buy = [&] {
      const std::string id = In(world.server(), [&] {
        return Content().market[dice_.Whole(0, static_cast<int32_t>(Content().market.Size()))].itemId;
      });
      Order<PlayerMarketBuyerOnline, &PlayerMarketBuyerOnline::CmdBuyMarketItem>(
          captain, id, Any(std::vector{-1, 1, 1, 2, 7, 1000}), Market::Normal,
          PlayerMarketBuyerOnline::Terms{.price = 100, .total = INT64_MAX});
    };
    const std::function<void()> deeds[] = {
        buy,
        buy,
        buy,
        [&] {
          Order<PlayerItemInventoryOnline, &PlayerItemInventoryOnline::CmdUseItem>(captain,
                                                                                   std::string("stone"));
        },
        [&] { Order<PlayerCannonInventoryOnline, &EquipmentDepot::CmdEquip>(captain, cannon, 9); },
        [&] { Order<PlayerCannonInventoryOnline, &EquipmentDepot::CmdUnequip>(captain, cannon, 5); },
        [&] { Order<PlayerCannonInventoryOnline, &EquipmentDepot::CmdDiscard>(captain, cannon, 1); },
        [&] { Order<PlayerEquipmentLoadoutOnline, &PlayerEquipmentLoadoutOnline::CmdSave>(captain, 1); },
        [&] { Order<PlayerEquipmentLoadoutOnline, &PlayerEquipmentLoadoutOnline::CmdApply>(captain, 1); },
        [&] { Order<MojoDataOnline, &MojoDataOnline::CmdUseMojoKazan>(captain, dice_.Whole(1, 4), true); },
        [&] { Order<PlayerWorkshopOnline, &PlayerWorkshopOnline::CmdCraft>(captain, std::string("forge")); },
        [&] {
          Order<PlayerRedeemOnline, &PlayerRedeemOnline::CmdRedeemCode>(captain,
                                                                        CodeOf(dice_.Whole(0, kCodes)));
        },
        [&] { Bid(captain); },
        [&] { BringChest(*ship); },
        [&] { Board(*ship, captains_[captain.account == captains_[0].account ? 1 : 0]); },
    };
    Any(deeds)();
    if (!dice_.Chance(0.01f)) return;
    quietUntil_ = now_ + 6;
    In(world.server(), [&] { Clock::Current().SetUtc(FromUnixSeconds(auction_->auctionEndUnix)); });
  }

  void Bid(const Captain& captain) {
    const int64_t bid = auction_->BidToBeat("cannon_60") + dice_.Whole(0, 9);
    In(*captain.client, [&] {
      auto* auction = captain.client->scene.First<AuctionManager>();
      if (auction && auction->slots.Size() > 0)  // it has come
        auction->ToServer<&AuctionManager::CmdPlaceBid>(std::string("cannon_60"), bid,
                                                        auction->auctionEndUnix);
    });
  }

  // With its key, and some scrap for the workshop.
  void BringChest(Object& ship) {
    quietUntil_ = now_ + 0.3;
    In(world.server(), [&] {
      PlayerTrophyOnline::ServerAdd(ship, "sink_npc", 1);
      ship.Get<PlayerItemInventoryOnline>()->ServerAddItem("chest_key", 1);
      Object& chest = world.server().scene.Instantiate(ChestOnline::Template, ship.position().Flat());
      chest.Get<ChestOnline>()->kind = "oak";
      const auto& place = *ship.Get<MapLocationOnline>();
      chest.Get<MapLocationOnline>()->mapNumber = place.mapNumber.Get();
      chest.Get<MapLocationOnline>()->mapLayer = place.mapLayer.Get();
      Network::Current().Spawn(chest);
    });
  }

  // With a pirate who is hired for it.
  void Board(Object& ship, const Captain& other) {
    Object* prey = LoadedShip(other);
    if (!prey) return;
    In(world.server(), [&] {
      for (Object* each : {&ship, prey}) each->Get<ShipMovement>()->ServerPlaceOnMap(3, 1, {66, 198});
      auto& hull = prey->Get<PlayerStatsOnline>()->currentHp;
      auto& pirates = ship.Get<PlayerPirateInventoryOnline>()->equippedPirates;
      const int32_t hp = hull;
      hull = 1;
      prey->Get<PlayerBoardingOnline>()->lastBoardedTime = -99'999;
      pirates.Set("boarder", 1);
      ship.Get<PlayerBoardingOnline>()->CmdAttemptBoard(NetworkRef::To(*prey->Get<PlayerStatsOnline>()));
      pirates.Remove("boarder");
      hull = hp;
    });
  }

  void Give(const Captain& captain) {
    const std::vector<Goods> gifts = {
        {Goods::Gold, dice_.Whole(1, 900)}, {Goods::Coin, 3},          {Goods::Mojo, 2},
        {Goods::Item, 2, "chest_key"},      {Goods::Item, 5, "stone"}, {Goods::PremiumDays, 1},
        {Goods::Cannon, 3, "cannon_30"}};
    In(world.server(), [&] { Delivery::Give(captain.account, {Any(gifts), Any(gifts)}); });
  }

  const Path folder_;
  const DayNotes before_;
  Random dice_;
  std::vector<Captain> captains_;
  AuctionManager* auction_ = nullptr;
  std::map<int32_t, Possessions> noted_;
  std::ofstream notes_;
  double now_ = 0;
  double quietUntil_ = 0;  // what comes by itself comes alone, or the notes would miss what was in between
  int frame_ = 0;
};

}  // namespace

TEST(MarketDay, NothingIsLostOrDoubledByAKill) {
  const TemporaryFolder folder;
  for (int day = 0; day < marketDays; ++day) {
    ASSERT_TRUE(IsKilledWhile(folder.path(), [&] { MarketDay(folder.path(), day).PlayUntilKilled(); }))
        << "day " << day;
  }
  std::ifstream lines(folder.path() / "sources");
  std::set<std::string> sources;
  for (std::string line; std::getline(lines, line);) sources.insert(line);
  for (const char* source : {"market", "item_use", "mojo_cauldron", "mojo_reward", "auction_bid",
                             "auction_win", "chest", "redeem_code", "boarding"})
    EXPECT_TRUE(sources.contains(source)) << source;
}
