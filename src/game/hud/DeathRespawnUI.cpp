#include "game/hud/DeathRespawnUI.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/HarborZone.h"
#include "common/maps/OwnShip.h"
#include "common/windows/LogbookPanelUI.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/SleepsAtFirst.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/hud/StockPanelUI.h"
#include "game/sea/SeaCameraController.h"
#include "ui/UiCanvas.h"

DeathRespawnUI& DeathRespawnUI::AddTo(UiRect& hud) {
  UiRect& rect = UiRect::Add(hud, "DeathScreen").Stretch();
  UiCanvas::PutAbove(rect.object(), ScreenOrder::DeathScreen);
  auto& screen = rect.object().Add<DeathRespawnUI>();
  screen.Build();
  return screen;
}

void DeathRespawnUI::Build() {
  if (root_) root_->object().Destroy();
  language_ = HudUi::Lang();
  UiRect& panel = UiKit::Img("Root", *Sibling<UiRect>(), "win_bg", true).rect();
  panel.Put({0.5f, 0.5f}, {0.5f, 0.5f}, {0, 60}, {600, 212});
  UiLabel& title = UiKit::Txt("Title", panel, LocalizationManager::L("DEATH_SHIP_SUNK", "Geminiz battı."), 26,
                              UiKit::Title, kCentred);
  title.style.bold = true;
  title.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -22}, {560, 36});
  UiLabel& reason = UiKit::Txt("MessageText", panel, "", 17, UiKit::Text, kCentred);
  reason.style.readsTags = false;  // it may name a captain
  reason.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -60}, {560, 30});
  UiKit::Txt("Advice", panel,
             HudUi::L("Ağır hasarlı uyanırsın: önce gemini tamir et.",
                      "You return badly damaged: repair your ship first."),
             14, UiKit::Sub, kCentred)
      .rect()
      .Put({0.5f, 1}, {0.5f, 1}, {0, -90}, {560, 22});
  UiKit::Txt("HarborMap", panel,
             Format(HudUi::L("Liman {0} haritasında. Çıkış yaparsan da orada uyanırsın.",
                             "The harbor is on map {0}. After a logout you wake up there too."),
                    Format("{0}/{1}", HarborZone::MapNumber, HarborZone::MapLayer)),
             14, UiKit::Sub, kCentred)
      .rect()
      .Put({0.5f, 1}, {0.5f, 1}, {0, -112}, {560, 22});

  int column = -1;
  const auto add = [&](const char* name, const std::string& text, UiKit::Variant variant,
                       const std::function<void()>& onClick) -> UiButton& {
    UiButton& button = UiKit::Btn(name, panel, text, variant, {*this, onClick});
    button.rect().Put({0.5f, 0}, {0.5f, 0}, {static_cast<float>(column++) * 186, 22}, {176, 42});
    return button;
  };
  sea_ = add("RespawnButton", HudUi::L("Denize Dön", "Back to Sea"), UiKit::Variant::Success,
             [this] { RequestRespawn(Where::OnTheMap); });
  harbor_ = add("HarborRespawnButton", HudUi::L("Limanda Doğ", "Respawn at Harbor"), UiKit::Variant::Normal,
                [this] { RequestRespawn(Where::AtHarbor); });
  add("ExitButton", HudUi::L("Çıkış", "Logout"), UiKit::Variant::Danger, [] { Program::Current().Quit(); });
  panel.object().SetActive(false);
  root_ = panel;
  reason_ = reason;
}

void DeathRespawnUI::OnFrame() {
  constexpr double kSinkingSeconds = 1.5;  // the captain sees the ship go down
  if (language_ != HudUi::Lang()) Build();
  const PlayerStatsOnline* ship = OfOwnShip<PlayerStatsOnline>();
  const double now = Clock::Current().UnscaledTime();
  if (!ship || !ship->isDead) lastAfloat_ = now;
  const bool isSunk = now - lastAfloat_ > kSinkingSeconds;
  if (isSunk == root_->object().IsActiveSelf()) return;
  root_->object().SetActive(isSunk);
  if (isSunk) return Show(*ship);
  // It may be back far away, and the captain has looked around meanwhile.
  if (auto* camera = SeaCameraController::Instance()) camera->ReturnToLocalPlayerNow();
}

void DeathRespawnUI::Show(const PlayerStatsOnline& ship) {
  constexpr std::string_view kUnknown = "Düşman";
  StockPanelUI::HideAll();
  SleepsAtFirst::Begin(root_->object());
  const std::string& killer = ship.lastKillerName.Get();
  reason_->text = IsBlank(killer)
                      ? std::string()
                      : FormatOrRaw(L("DEATH_SUNK_BY", "{0} tarafından batırıldın."),
                                    killer == kUnknown ? L("PLAYER_UNKNOWN_KILLER", kUnknown) : killer);
  // Once, although the screen is built again when the player chooses another language.
  if (std::exchange(loggedFor_, lastAfloat_) != lastAfloat_) LogbookPanelUI::Write(reason_->text);
  sea_->isInteractable = harbor_->isInteractable = true;
}

// Once: the screen goes when the ship is back.
void DeathRespawnUI::RequestRespawn(Where where) {
  PlayerStatsOnline* ship = OfOwnShip<PlayerStatsOnline>();
  if (!ship) return;
  sea_->isInteractable = harbor_->isInteractable = false;
  if (where == Where::AtHarbor)
    ship->ToServer<&PlayerStatsOnline::CmdRequestRespawnAtHarbor>();
  else
    ship->ToServer<&PlayerStatsOnline::CmdRequestRespawn>();
}
