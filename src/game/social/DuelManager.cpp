#include "game/social/DuelManager.h"

bool DuelManager::AreDueling(const Object&, const Object&) {
  return false;
}

bool DuelManager::InDuel(int32_t) {
  return false;
}

int32_t DuelManager::ServerClampLosslessDamage(const Object&, const Object*, int32_t amount) {
  return amount;
}

void DuelManager::ServerAfterDamage(Object&, Object*, int32_t) {}

bool DuelManager::ServerOnDuelKill(Object&, Object&) {
  return false;
}
