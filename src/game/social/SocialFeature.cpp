#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/BountyManager.h"
#include "game/social/DuelManager.h"
#include "game/social/FriendManager.h"
#include "game/social/GroupManager.h"
#include "game/social/SocialNet.h"
#include "game/social/view/CompanyHud.h"
#include "game/social/view/DuelPanelUI.h"
#include "game/social/view/FriendPanelUI.h"
#include "game/social/view/GroupPanelUI.h"
#include "game/social/view/WarBoardPanelUI.h"

namespace {

void AddToSea(Scene& sea) {
  SocialNet::RegisterClient();
  sea.Build("Social", [](Object& social) {
    social.Add<GroupManager>();
    social.Add<BountyManager>();
    social.Add<FriendManager>();
    social.Add<DuelManager>();
  });
}

void AddToScreen(Scene& sea, UiRect& hud) {
  GroupPanelUI::AddTo(sea);
  FriendPanelUI::AddTo(sea);
  DuelPanelUI::AddTo(sea);
  WarBoardPanelUI::AddTo(hud);
  CompanyHud::AddTo(hud);
}

}  // namespace

extern const Feature SocialFeature = {.addToSea = AddToSea, .addToScreen = AddToScreen};
