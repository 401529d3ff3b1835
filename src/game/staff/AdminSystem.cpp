#include "game/staff/AdminSystem.h"

AdminSystem* AdminSystem::OfAccount(int32_t) {
  return nullptr;
}
