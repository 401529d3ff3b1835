#include "common/windows/MenuWindowGroup.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/TooltipUI.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/hud/ActiveBuffUI.h"
#include "game/hud/AllyRepairButtonUI.h"
#include "game/hud/BootCover.h"
#include "game/hud/BottomPanelUI.h"
#include "game/hud/CaptainGuideWindow.h"
#include "game/hud/CombatInfoPanelUI.h"
#include "game/hud/DeathRespawnUI.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/LogbookWindowV2.h"
#include "game/hud/MinimapController.h"
#include "game/hud/NetStatsHud.h"
#include "game/hud/QuietMoment.h"
#include "game/hud/SeaMapCoordinateOverlay.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/hud/TopPanelUI.h"

namespace {

void AddToScreen(Scene& sea, UiRect& hud) {
  SeaMapCoordinateOverlay::AddTo(hud);  // below all panels
  TopPanelUI::AddTo(hud);
  MinimapController::AddTo(hud);
  NetStatsHud::AddTo(hud);
  RewardMessageUI::AddTo(hud);
  TalismanChannelCountdownUI::AddTo(hud);
  HotbarPanelUI::AddTo(hud);
  BottomPanelUI::AddTo(hud);
  AllyRepairButtonUI::AddTo(hud);
  CombatInfoPanelUI::AddTo(hud);
  ActiveBuffUI::AddTo(hud);
  DeathRespawnUI::AddTo(hud);
  TooltipUI::AddTo(hud);
  HudLayout::AddTo(hud);
  HudConfigManager::AddTo(hud);
  LogbookWindowV2::AddTo(sea);
  CaptainGuideWindow::AddTo(sea);
  QuietMoment::AddTo(sea);
  sea.Add("MenuWindowGroup").Add<MenuWindowGroup>();
}

}  // namespace

// Before all others, which put their buttons on the top bar and the minimap.
extern const Feature HudFeature = {.addToProgram = BootCover::Boot, .addToScreen = AddToScreen, .order = -2};
