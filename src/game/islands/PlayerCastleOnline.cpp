#include "game/islands/PlayerCastleOnline.h"

float PlayerCastleOnline::Get(const Object&, CastleStat) {
  return 0;
}
