/*
 * Keeps one list of shares, searched by ship when a hit is recorded. All, Present and Top first
 * run GiveToPresentShips, which uses the account to hand a lost ship's share to the captain's new
 * one, so that nobody is counted twice or left out after coming back.
 */
#include "game/npc/DamageShareOwners.h"

#include <algorithm>

#include "common/Captain.h"
#include "net/Network.h"

DamageShareOwners::Share* DamageShareOwners::Find(const NetworkIdentity& ship) {
  const auto found = std::ranges::find(shares_, &ship, [](const Share& share) { return share.ship.Get(); });
  return found == shares_.end() ? nullptr : &*found;
}

bool DamageShareOwners::Has(const NetworkIdentity& ship) const {
  return std::ranges::any_of(shares_, [&ship](const Share& share) { return share.ship.Get() == &ship; });
}

void DamageShareOwners::Record(NetworkIdentity& attacker, int32_t damage) {
  Share* share = Find(attacker);
  if (!share) share = &shares_.emplace_back(Share{attacker, 0, Captain::Of(attacker.object()).name});
  // Asked again at later hits as long as no account is known, since the account is what leads to a
  // captain's new ship.
  if (share->accountId < 1) share->accountId = Captain::AccountToSave(attacker.object());
  share->damage += damage;
}

void DamageShareOwners::GiveToPresentShips() {
  for (size_t i = 0; i < shares_.size(); ++i) {
    if (shares_[i].ship) continue;
    NetworkIdentity* ship = Captain::AtSea(shares_[i].accountId).ship;
    if (!ship) continue;  // who comes back later finds it again
    // The new ship has already hit this enemy: 300 from the old one and 50 from the new become one
    // share of 350.
    if (Share* own = Find(*ship)) {
      own->damage += shares_[i].damage;
      // The index steps back because the next share moves into the erased place; at 0 it wraps
      // round, and ++i brings it to 0 again.
      shares_.erase(shares_.begin() + static_cast<std::ptrdiff_t>(i--));
    } else {
      shares_[i].ship = ship;
    }
  }
}

std::vector<DamageShareOwners::Share> DamageShareOwners::All() {
  GiveToPresentShips();
  return shares_;
}

std::vector<DamageShareOwners::Share> DamageShareOwners::Present() {
  std::vector<Share> present = All();
  std::erase_if(present, [](const Share& share) { return !share.ship || share.damage < 1; });
  return present;
}

NetworkIdentity* DamageShareOwners::Top() {
  const auto present = Present();
  const auto top = std::ranges::max_element(present, {}, &Share::damage);  // the first of equals
  return top == present.end() ? nullptr : top->ship.Get();
}
