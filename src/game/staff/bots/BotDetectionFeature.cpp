/*
 * Puts an object with the bot detection component into a sea scene as it is built.
 */
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/staff/bots/BotDetectionSystem.h"

namespace {

void AddToSea(Scene& sea) {
  sea.Add("BotDetection").Add<BotDetectionSystem>();
}

}  // namespace

extern const Feature BotDetectionFeature = {.addToSea = AddToSea};
