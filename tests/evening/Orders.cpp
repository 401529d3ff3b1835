#include "Orders.h"

#include <cmath>
#include <set>

#include "base/Fields.h"
#include "common/Captain.h"
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/events/PlayerEventPuzzleOnline.h"
#include "game/islands/IslandManager.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/social/SocialNet.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/view/PlayerStatsTestInput.h"
#include "game/store/PlayerRedeemOnline.h"
#include "game/travel/MapTransitionOnline.h"

namespace {

// ---- Arguments, most of them sensible

int32_t Account(Occasion& now) {
  return now.dice.Chance(0.9f) ? now.dice.Whole(1, now.captains + 1) : now.AnyOf({0, -1, 99, INT32_MAX});
}

// Of slots, levels, guilds, islands: small ones that count from 0 or 1.
int32_t Number(Occasion& now) {
  return now.dice.Chance(0.9f) ? now.dice.Whole(0, 14) : now.AnyOf({-1, 100, INT32_MIN, INT32_MAX});
}

int32_t Guild(Occasion& now) {
  const auto* guilds = GuildManagerOnline::Instance();
  if (!guilds || guilds->ServerGetAllGuilds().Size() == 0 || now.dice.Chance(0.1f)) return Number(now);
  return now.AnyOf(guilds->ServerGetAllGuilds()).key;
}

// One that belongs to a guild, if there is any.
int32_t Island(Occasion& now) {
  const auto* islands = IslandManager::Instance();
  if (!islands || islands->islandOwners.Size() == 0 || now.dice.Chance(0.1f)) return Number(now);
  return now.AnyOf(islands->islandOwners).key;
}

int32_t Tier(Occasion& now) {
  return now.dice.Whole(-1, 4);
}

// Somebody of the captain's guild, or who wants to be.
int32_t Guildmate(Occasion& now) {
  const auto* guilds = GuildManagerOnline::Instance();
  const GuildData* guild = guilds ? guilds->ServerGetPlayerGuild(now.captain) : nullptr;
  if (!guild || now.dice.Chance(0.1f)) return Account(now);
  return now
      .AnyOf(guild->applications.empty() || now.dice.Chance(0.5f) ? guild->members : guild->applications)
      .accountId;
}

int64_t Money(Occasion& now) {
  if (now.dice.Chance(0.8f)) return now.AnyOf({1'000, 50'000, 5'000'000}) + now.dice.Whole(0, 1'000);
  return now.AnyOf({INT64_MIN, int64_t{-1}, int64_t{0}, int64_t{60'000'000}, INT64_MAX});
}

// Enough for whatever is at the auction.
int64_t Bid(Occasion& now) {
  const auto* auction = Scene::Current().First<AuctionManager>();
  if (!auction || now.dice.Chance(0.2f)) return Money(now);
  int64_t highest = 0;
  for (const auto& lot : auction->slots) highest = std::max(highest, auction->BidToBeat(lot.itemId));
  return highest + 1;
}

int64_t EndOfAuction(Occasion& now) {
  const auto* auction = Scene::Current().First<AuctionManager>();
  return auction ? auction->auctionEndUnix.Get() : Money(now);
}

std::string Text(Occasion& now) {
  if (now.dice.Chance(0.5f)) return "Ali" + std::to_string(now.dice.Whole(1, now.captains + 1));
  return now.AnyOf({std::string("AB"), std::string("CD"), std::string("Kara"), std::string(),
                    std::string(" "), std::string("a:b;c|d\n"), std::string("\xff\xfe"),
                    std::string("<size=99>{0}{99}"), std::string(5000, 'x')});
}

// Or an order of the staff.
std::string ChatLine(Occasion& now) {
  return now.dice.Chance(0.5f)
             ? Text(now)
             : now.AnyOf({std::string("/w Ali1 merhaba"), std::string("/god on"), std::string("/speed 10"),
                          std::string("/kraken now"), std::string("/boss Kraken 50"),
                          std::string("/ban 1 0 x"), std::string("/delmsg 1 50")});
}

// A captain's ship, or whatever else is at sea.
NetworkRef Target(Occasion& now) {
  const auto ships = Scene::Current().All<PlayerIdentityOnline>();
  if (!ships.empty() && now.dice.Chance(0.6f)) return NetworkRef::To(*now.AnyOf(ships));
  const auto& all = Network::Current().spawned();
  return {std::next(all.begin(), now.dice.Whole(0, static_cast<int32_t>(all.size())))->first};
}

Vec3 PlaceNearby(Occasion& now) {
  const Captain captain = Captain::AtSea(now.captain);
  const Vec2 here = captain ? captain.ship->object().position().Flat() : Vec2();
  return Vec3(here + now.dice.InUnitDisc() * now.AnyOf({1.f, 10.f, 1000.f, 1e30f}));
}

// Of today's, for the captain's ship.
std::string Mission(Occasion& now) {
  const Captain captain = Captain::AtSea(now.captain);
  const auto* missions = captain ? captain.ship->object().Get<PlayerDailyMissionsOnline>() : nullptr;
  return missions && missions->missionIds.Size() > 0 ? now.AnyOf(missions->missionIds.Get()) : Text(now);
}
std::string Week(Occasion& now) {
  const Captain captain = Captain::AtSea(now.captain);
  return captain ? captain.ship->object().Get<PlayerWeeklyContractsOnline>()->weekKey.Get() : Text(now);
}

template <auto List>
std::string IdOf(Occasion& now) {
  const auto& records = Content().*List;
  return now.dice.Chance(0.05f) ? Text(now) : std::string(records.IdOf(now.AnyOf(records)));
}

// Anything that a value of this type can be.
template <class T>
void Invent(Occasion& now, T& value) {
  if constexpr (std::is_same_v<T, std::string>) {
    value = Text(now);
  } else if constexpr (std::is_same_v<T, bool>) {
    value = now.dice.Chance(0.5f);
  } else if constexpr (std::is_same_v<T, int32_t>) {
    value = now.dice.Chance(0.5f) ? Account(now) : Number(now);
  } else if constexpr (std::is_floating_point_v<T>) {
    value = now.AnyOf({T(NAN), T(INFINITY), T(0), T(-1), T(10), T(1e38)});
  } else if constexpr (std::is_enum_v<T>) {
    value = static_cast<T>(now.dice.Whole(-1, 9));
  } else if constexpr (std::is_arithmetic_v<T>) {
    value = static_cast<T>(Money(now));
  } else if constexpr (requires { value.resize(1); }) {
    value.resize(static_cast<size_t>(now.dice.Whole(0, 3)));
    for (auto& each : value) Invent(now, each);
  } else {
    ForEachField(value, [&now](auto& field) { Invent(now, field); });
  }
}

// ---- Orders

template <class T>
std::string Word(const T& value) {
  if constexpr (std::is_enum_v<T>)
    return std::to_string(static_cast<int64_t>(value));
  else if constexpr (std::is_arithmetic_v<T>)
    return std::to_string(value);
  else if constexpr (std::is_same_v<T, std::string>)
    return '"' + value.substr(0, 20) + '"';
  else
    return "…";
}

// All that Of has been asked for.
std::set<std::string_view>& GivenCommands() {
  static std::set<std::string_view> commands;
  return commands;
}

// A command of the captain's ship, or else of what there is once at sea. Each argument comes from one of the
// functions above, or from one like them; without any, all are invented.
template <auto Command, class Part = typename call_detail::Call<Command>::Owner, class... Arguments>
MakeOrder Of(Arguments... arguments) {
  using Sent = typename call_detail::Call<Command>::Sent;
  GivenCommands().insert(call_detail::MethodName<Command>());
  return [=](Occasion& now) {
    Sent sent;
    if constexpr (sizeof...(Arguments) > 0)
      sent = Sent{arguments(now)...};
    else
      std::apply([&now](auto&... each) { (Invent(now, each), ...); }, sent);
    std::string text(call_detail::MethodName<Command>());
    std::apply([&text](const auto&... each) { ((text += " " + Word(each)), ...); }, sent);
    return Order{std::move(text), [sent] {
                   if (!Network::Current().localPlayer()) return;
                   Part* own = OfOwnShip<Part>();
                   Part* part = own ? own : Scene::Current().First<Part>();
                   if (!part) return;
                   std::apply([part](const auto&... each) { part->template ToServer<Command>(each...); },
                              sent);
                 }};
  };
}

MakeOrder OneOf(std::vector<MakeOrder> orders) {
  return [orders = std::move(orders)](Occasion& now) { return now.AnyOf(orders)(now); };
}

template <auto... Commands>
std::vector<MakeOrder> OfStaff(const std::tuple<StaffCommand<Commands>...>&) {
  return {Of<Commands>()...};
}

// At the terms that his own market shows him.
Order Buy(Occasion& now) {
  using Buyer = PlayerMarketBuyerOnline;
  const auto market = now.AnyOf({Buyer::Market::Normal, Buyer::Market::Black, Buyer::Market::Vip});
  const auto& offers = market == Buyer::Market::Normal  ? Content().market
                       : market == Buyer::Market::Black ? Content().blackMarket
                                                        : Content().vipMarket;
  const MarketItemDefinition offer = now.AnyOf(offers);
  const int32_t amount = Number(now);
  return {"buy " + offer.itemId + " " + std::to_string(amount), [=] {
            if (auto* buyer = OfOwnShip<Buyer>())
              buyer->ToServer<&Buyer::CmdBuyMarketItem>(offer.itemId, amount, market,
                                                        buyer->TermsOf(offer, amount, market));
          }};
}

Order AskGroup(Occasion& now) {
  const auto what = static_cast<GroupOp>(now.dice.Whole(0, 8));
  const std::string whom = Text(now);
  return {"group " + Word(what) + " " + Word(whom), [=] { SocialNet::Send(what, whom); }};
}

Order JoinGroup(Occasion&) {
  return {"join a group", [] { SocialNet::AnswerInvite(GroupOp::Accept); }};
}

Order AskFriend(Occasion& now) {
  const auto what = static_cast<FriendOp>(now.dice.Whole(0, 5));
  const std::string whom = Text(now);
  return {"friend " + Word(what) + " " + Word(whom), [=] { SocialNet::SendFriend(what, whom); }};
}

Order Challenge(Occasion& now) {
  const std::string whom = std::to_string(Account(now));
  const bool isLossy = now.dice.Chance(0.8f);
  const int64_t stake = Money(now);
  return {"challenge " + whom + " for " + std::to_string(stake),
          [=] { SocialNet::SendDuel(DuelOp::Challenge, whom, isLossy, stake); }};
}

Order AcceptDuel(Occasion&) {
  return {"accept the duel", [] { SocialNet::AcceptDuel(); }};
}

Order AskDuel(Occasion& now) {
  const auto what = static_cast<DuelOp>(now.dice.Whole(0, 7));
  const std::string whom = Text(now);
  const int64_t stake = Money(now);
  return {"duel " + Word(what) + " " + Word(whom), [=] { SocialNet::SendDuel(what, whom, true, stake); }};
}

}  // namespace

const std::vector<MakeOrder>& AllOrders() {
  using G = PlayerGuildOnline;
  using Castle = PlayerCastleOnline;
  using Cannons = PlayerCannonInventoryOnline;
  using Sails = PlayerShipInventoryOnline;
  using Pirates = PlayerPirateInventoryOnline;
  using Setups = PlayerEquipmentLoadoutOnline;
  using Items = PlayerItemInventoryOnline;
  using Trophies = PlayerTrophyOnline;
  using Ranking = PlayerRankingRequestOnline;
  constexpr auto Cannon = IdOf<&Catalogues::cannons>, Sail = IdOf<&Catalogues::sails>,
                 Pirate = IdOf<&Catalogues::pirates>, Item = IdOf<&Catalogues::items>,
                 Quest = IdOf<&Catalogues::quests>, Shelf = IdOf<&Catalogues::trophyShelves>,
                 Trophy = IdOf<&Catalogues::trophies>;
  static const std::vector<MakeOrder> orders = {
      // At sea
      Of<&ShipMovement::CmdMoveToWorld>(PlaceNearby),
      Of<&ShipMovement::CmdStopNow>(),
      Of<&MapTransitionOnline::CmdChangeMap>(),
      Of<&PlayerOfflineKeeper::CmdBeginLogout>(),
      Of<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>(),
      // Fights
      Of<&PlayerCombatOnline::CmdStartAutoAttack>(Target),
      Of<&PlayerCombatOnline::CmdStopAutoAttack>(),
      Of<&PlayerAmmoInventoryOnline::CmdSelectAmmo>(IdOf<&Catalogues::ammunition>),
      Of<&PlayerHarpoonOnline::CmdSelectHarpoon>(IdOf<&Catalogues::harpoons>),
      Of<&PlayerHarpoonOnline::CmdFireHarpoon>(Target),
      Of<&PlayerHarpoonOnline::CmdStopHarpoon>(),
      Of<&PlayerBoardingOnline::CmdAttemptBoard>(Target),
      Of<&PlayerRepairOnline::CmdStartRepair>(),
      Of<&PlayerRepairOnline::CmdRepairAlly>(Target),
      Of<&PlayerStatsOnline::CmdRequestRespawn>(),
      Of<&PlayerStatsOnline::CmdRequestRespawnAtHarbor>(),
      // Money and goods
      Buy,
      Of<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(),
      Of<&AuctionManager::CmdPlaceBid>(IdOf<&Catalogues::auction>, Bid, EndOfAuction),
      Of<&PlayerWorkshopOnline::CmdCraft>(IdOf<&Catalogues::workshop>),
      Of<&MojoDataOnline::CmdUseMojoKazan>(),
      Of<&PlayerRedeemOnline::CmdRedeemCode>(IdOf<&Catalogues::redeemCodes>),
      Of<&PlayerWalletOnline::CmdRequestTopUpCatalog>(),
      Of<&PlayerWalletOnline::CmdRequestTopUp>(),
      Of<&Items::CmdUseItem>(Item),
      Of<&Items::CmdToggleBuffItem>(Item),
      Of<&Items::CmdUseProjectileItem>(Item, Target),
      Of<&Items::CmdRequestLeaveHuntMap>(),
      // The ship
      Of<&PlayerShipSkinOnline::CmdSelectSkin>(),
      Of<&EquipmentDepot::CmdEquip, Cannons>(Cannon, Number),
      Of<&EquipmentDepot::CmdEquip, Sails>(Sail, Number),
      Of<&EquipmentDepot::CmdEquip, Pirates>(Pirate, Number),
      Of<&EquipmentDepot::CmdUnequip, Cannons>(Cannon, Number),
      Of<&EquipmentDepot::CmdUnequip, Sails>(Sail, Number),
      Of<&EquipmentDepot::CmdUnequipAll, Pirates>(),
      Of<&EquipmentDepot::CmdEquipStrongest, Cannons>(),
      Of<&EquipmentDepot::CmdDiscard, Cannons>(Cannon, Number),
      Of<&Setups::CmdSave>(Number),
      Of<&Setups::CmdApply>(Number),
      Of<&Setups::CmdCustomize>(Number, Text, Number),
      Of<&Castle::CmdBuySlotLevel>(Number),
      Of<&Castle::CmdBuySkillLevel>(Number),
      Of<&Castle::CmdActivate>(Number, Number),
      Of<&Castle::CmdRemove>(Number),
      // What captains have done
      Of<&PlayerQuestOnline::CmdAcceptQuest>(Quest),
      Of<&PlayerQuestOnline::CmdAbandonQuest>(Quest),
      Of<&PlayerDailyMissionsOnline::CmdClaim>(Mission),
      Of<&PlayerDailyMissionsOnline::CmdClaimBonus>(),
      Of<&PlayerWeeklyContractsOnline::CmdClaim>(Week, IdOf<&Catalogues::contracts>),
      Of<&PlayerLoginBonusOnline::CmdClaimStage>(),
      Of<&PlayerEventPuzzleOnline::CmdClaim>(),
      Of<&Trophies::CmdUpgradeSlot>(Shelf, Number, Number),
      Of<&Trophies::CmdAssignTrophyToSlot>(Shelf, Number, Trophy),
      Of<&Trophies::CmdRemoveTrophyFromSlot>(Shelf, Number),
      Of<&Trophies::CmdUpgradeTrophy>(Trophy, Number),
      Of<&PlayerRankOnline::CmdRequestRankProgress>(),
      Of<&PlayerBattleRankOnline::CmdRequestKrakenBoard>(),
      Of<&Ranking::CmdRequestRanking>(),
      Of<&Ranking::CmdRequestSeason>(),
      Of<&Ranking::CmdClaimSeasonReward>(),
      // One another
      AskGroup,
      JoinGroup,
      AskFriend,
      Challenge,
      AcceptDuel,
      AcceptDuel,
      AskDuel,
      Of<&PlayerInviteOnline::CmdEnterCode>(),
      Of<&PlayerInviteOnline::CmdClaim>(Number),
      Of<&PlayerSpyOnline::CmdSpyTarget>(Text),
      Of<&PlayerSpyOnline::CmdRequestCaptainProfile>(Text),
      Of<&PlayerShipProfileOnline::CmdChangePlayerName>(Text),
      Of<&PlayerShipProfileOnline::CmdSelectFlag>(),
      Of<&PlayerShipProfileOnline::CmdRequestTitles>(),
      Of<&PlayerShipProfileOnline::CmdSelectTitle>(),
      Of<&PlayerChatOnline::CmdSendChat>(ChatLine, Number),
      // Guilds
      Of<&G::CmdCreateGuild>(Text, Text),
      Of<&G::CmdApplyToGuild>(Guild),
      Of<&G::CmdAcceptApplication>(Guildmate),
      Of<&G::CmdChangeMemberRank>(Guildmate, Number),
      Of<&G::CmdDonate>(Money, Money),
      Of<&G::CmdPayMember>(Guildmate, Money),
      Of<&G::CmdBuildOrChangeGuildTower>(Island, Number, Tier),
      Of<&G::CmdRepairGuildTower>(Island, Number),
      Of<&G::CmdSetTax>(Number),
      Of<&G::CmdCallForHelp>(),
      OneOf({Of<&G::CmdCancelApplication>(Guild), Of<&G::CmdRejectApplication>(Guildmate),
             Of<&G::CmdKickMember>(Guildmate), Of<&G::CmdLeaveGuild>()}),
      OneOf({Of<&G::CmdChangeTag>(Text), Of<&G::CmdChangeName>(Text), Of<&G::CmdSetRelation>(),
             Of<&G::CmdRemoveRelation>(Text)}),
      OneOf({Of<&G::CmdSearchGuilds>(Text), Of<&G::CmdRequestMemberList>(), Of<&G::CmdRequestLogs>(),
             Of<&G::CmdRequestOwnedIslands>(), Of<&G::CmdRequestGuildTowerSlotInfo>(Island, Number),
             Of<&G::CmdRequestIslandDamage>(Island)}),
      // The staff
      OneOf(OfStaff(StaffCommands())),
      OneOf({Of<&PlayerStatsTestInput::CmdTestDamage>(), Of<&PlayerStatsTestInput::CmdTestXp>()}),
  };
  return orders;
}

bool IsGiven(std::string_view command) {
  AllOrders();
  return GivenCommands().contains(command);
}
