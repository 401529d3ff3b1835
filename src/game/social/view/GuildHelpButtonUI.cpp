#include "game/social/view/GuildHelpButtonUI.h"

#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/TooltipUI.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/MinimapController.h"
#include "game/social/PlayerGuildOnline.h"

void GuildHelpButtonUI::AddTo(Scene& sea) {
  auto& help = sea.Add("GuildHelp").Add<GuildHelpButtonUI>();
  help.button_ = MinimapController::AddCornerButton({-1, -1}, "GuildHelpButton", "Icons/icon_help", "",
                                                    {help, [&help] { help.Call(); }});
  if (!help.button_) return;
  help.button_->object().Get<ItemTooltipTrigger>()->SetContent(
      HudUi::L("Yardım Çağrısı", "Call for Help"),
      HudUi::L("Filondaki herkese konumunu gönderir ve yardım ister.",
               "Sends your position to your whole fleet and asks for help."));
}

void GuildHelpButtonUI::Call() {
  auto* own = OfOwnShip<PlayerGuildOnline>();
  if (!own) return;
  UIAudioManager::PlayOpen();
  own->ToServer<&PlayerGuildOnline::CmdCallForHelp>();
  if (own->guildId > 0)
    readyAt_ = Clock::Current().UnscaledTime() + PlayerGuildOnline::helpCallCooldownSeconds;
}

void GuildHelpButtonUI::OnFrame() {
  if (button_) button_->isInteractable = Clock::Current().UnscaledTime() >= readyAt_;
}
