/*
 * Gives a captain his dealings with others, through the same calls to the server that a player's
 * client makes. Act is meant to be called every frame, but looks round only once a second: it
 * answers invitations, then either fights the duel that is on or, now and then, begins something
 * new. Its result tells the caller to leave the ship alone while a duel lasts. The helpers work on
 * the current scene and the own ship, so the captain's program must be in use and his ship be
 * there.
 */
#include "Company.h"

#include <algorithm>
#include <array>

#include "base/Random.h"
#include "common/content/AuctionDefinition.h"
#include "common/content/Catalogue.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/social/GroupManager.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/SocialNet.h"
#include "net/Network.h"

namespace {

std::string AccountOf(int captain) {
  return std::to_string(LoadTestMode::BotAccountBase + captain);
}

void Talk() {
  constexpr std::array kLines = {"Selam!", "Who is at the Kraken?", "Kuleler düşüyor, gelin!",
                                 "Suche eine Gruppe für Karte 7"};
  Random& random = Random::Current();
  OfOwnShip<PlayerChatOnline>()->SendChatMessage(kLines[static_cast<size_t>(random.Whole(0, kLines.size()))],
                                                 random.Whole(0, ChatChannel::Count));
}

// For one of the goods that the captain can pay, more with each bid that others have made before.
void Bid() {
  auto* auction = Scene::Current().First<AuctionManager>();
  if (!auction) return;
  std::vector<std::pair<std::string, int64_t>> bids;
  for (const AuctionManager::AuctionSlot& slot : auction->slots) {
    const int64_t start = ContentOf<Catalogue<AuctionDefinition>>().Find(slot.itemId)->startingBid;
    // Each earlier bid and the draw of 1 to 9 add a tenth of the start: a start of 100 with 2 bids
    // and a draw of 3 gives 100 + 50 + 1 = 151. The 1 keeps the bid above the start where the
    // tenths round down to nothing.
    const int64_t bid = start + (slot.bids + Random::Current().Whole(1, 10)) * start / 10 + 1;
    if (bid <= OfOwnShip<PlayerWalletOnline>()->gold) bids.emplace_back(slot.itemId, bid);
  }
  if (bids.empty()) return;
  const auto& [itemId, bid] =
      bids[static_cast<size_t>(Random::Current().Whole(0, static_cast<int32_t>(bids.size())))];
  auction->ToServer<&AuctionManager::CmdPlaceBid>(itemId, bid, auction->auctionEndUnix);
}

}  // namespace

Company::Company(int number, int rival, std::shared_ptr<const uint32_t> rivalsShip)
    : number_(number), rival_(rival), rivalsShip_(std::move(rivalsShip)) {}

bool Company::Act() {
  const bool duels = SocialNet::Now().Duel.active;
  const double now = Clock::Current().UnscaledTime();
  if (now < nextLook_) return duels;
  // Between two looks the server has time to answer, so that orders are not repeated in every
  // frame.
  nextLook_ = now + 1;
  Answer();
  if (duels) {
    Fight();
  } else if (now >= nextDeed_) {
    nextDeed_ = now + Random::Current().Range(20.0f, 40.0f);
    Begin();
  }
  return duels;
}

// Yes to everybody.
void Company::Answer() {
  SocialNet::State& state = SocialNet::Now();
  const double now = Clock::Current().UnscaledTime();
  // The time is set to 0 at once, so that an invitation is answered a single time; one that has
  // run out is dropped without an answer.
  if (std::exchange(state.PendingInviteUntil, 0) > now) SocialNet::AnswerInvite(GroupOp::Accept);
  if (std::exchange(state.DuelInviteUntil, 0) > now) SocialNet::AcceptDuel();
}

void Company::Begin() const {
  constexpr int kMates = GroupManager::MaxMembers;
  constexpr int64_t kStake = 1'000;
  const int mates = std::max(SocialNet::GroupCount(), 1);
  // With groups of five, captains 1, 6, 11 and so on gather the next four, one at each deed:
  // captain 1 alone invites 2, and in a group of three he invites 4.
  if (number_ % kMates == 1 && mates < kMates) SocialNet::Send(GroupOp::Invite, AccountOf(number_ + mates));
  switch (Random::Current().Whole(0, 3)) {
    case 0:
      return Talk();
    case 1:
      return Bid();
    default:
      SocialNet::SendDuel(DuelOp::Challenge, AccountOf(rival_), true, kStake);
  }
}

void Company::Fight() const {
  // The number is filled in by whoever reads the network, and the ship may be gone again: without
  // it, this look does nothing.
  const NetworkIdentity* ship = Network::Current().Find(*rivalsShip_);
  auto* rival = ship ? ship->object().Get<Combatant>() : nullptr;
  if (!rival) return;
  auto& aim = *OfOwnShip<PlayerTargeting>();
  if (aim.CurrentTarget() != rival) aim.SelectTarget(rival);
  // Out of reach, he sails to where the rival is now, and again at each look, as the rival moves;
  // only in reach does he open fire.
  if (!aim.IsTargetInReach())
    OfOwnShip<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(
        Vec3(ship->object().position().Flat()));
  else if (!aim.IsAttacking())
    aim.Attack();
}
