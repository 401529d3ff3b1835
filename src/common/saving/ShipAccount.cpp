#include "common/saving/ShipAccount.h"

#include "engine/Object.h"

int32_t GuardsSaves::AccountOf(const Object& ship) {
  const auto* guard = ship.Get<GuardsSaves>();
  return guard ? guard->WritableAccount() : 0;
}
