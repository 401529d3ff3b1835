#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/staff/console/ServerFrameStats.h"

namespace {

void AddToSea(Scene& sea) {
  sea.Add("FrameStats").Add<ServerFrameStats>();
}

}  // namespace

extern const Feature ConsoleFeature = {.addToSea = AddToSea};
