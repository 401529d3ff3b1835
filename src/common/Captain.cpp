/*
 * Answers who captains a ship, from the components on that ship and from a per-program table that
 * leads from an account to its ship. ServerTakesCommand fills the table. AtSea reads it, but
 * believes an entry only as long as the ship itself still saves for that account.
 */
#include "common/Captain.h"

#include <algorithm>
#include <map>

#include "common/saving/ShipAccount.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "engine/Ref.h"
#include "net/Network.h"

namespace {

const ProgramLocal<std::map<int32_t, Ref<NetworkIdentity>>> shipByAccount;

}  // namespace

Captain Captain::Of(const Object& ship) {
  const auto* captain = ship.Get<NamesCaptain>();
  if (!captain) return {};
  // A negative account becomes 0, so the result tests false, though its name and ship are filled
  // in all the same.
  return {std::max(captain->CaptainsAccount(), 0), captain->CaptainsName(), ship.Get<NetworkIdentity>()};
}

Captain Captain::Own() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  return ship ? Of(ship->object()) : Captain{};
}

Captain Captain::AtSea(int32_t account) {
  const auto found = shipByAccount->find(account);
  const NetworkIdentity* ship = found == shipByAccount->end() ? nullptr : found->second.Get();
  // The table may still name a ship that the account has left. AccountToSave then gives 0 or
  // another number, and the answer is nobody.
  return ship && AccountToSave(ship->object()) == account ? Of(ship->object()) : Captain{};
}

int32_t Captain::AccountToSave(const Object& ship) {
  const auto* guard = ship.Get<GuardsSaves>();
  return guard ? guard->WritableAccount() : 0;
}

void Captain::ServerTakesCommand(int32_t account, NetworkIdentity& ship) {
  // Entries whose ship is gone are dropped here, at each new command, so the table does not grow
  // with every account that ever sailed.
  std::erase_if(*shipByAccount, [](const auto& each) { return !each.second; });
  (*shipByAccount)[account] = ship;
}
