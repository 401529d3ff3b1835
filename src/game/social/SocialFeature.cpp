#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/BountyManager.h"
#include "game/social/DuelManager.h"
#include "game/social/FriendManager.h"
#include "game/social/GroupManager.h"

namespace {

void AddToSea(Scene& sea) {
  sea.Build("Social", [](Object& social) {
    social.Add<GroupManager>();
    social.Add<BountyManager>();
    social.Add<FriendManager>();
    social.Add<DuelManager>();
  });
}

}  // namespace

extern const Feature SocialFeature = {.addToSea = AddToSea};
