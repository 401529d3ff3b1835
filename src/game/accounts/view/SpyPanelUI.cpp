#include "game/accounts/view/SpyPanelUI.h"

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/MobileControls.h"
#include "common/windows/PaysOnEnter.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/hud/MinimapController.h"
#include "ui/UiLayout.h"

SpyPanelUI& SpyPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("SpyPanel").Add<SpyPanelUI>();
  MinimapController::AddCornerButton({-1, 1}, "SpyButton", "Icons/icon_spy", HudUi::L("Casus", "Spy"),
                                     {window, [&window] { window.Toggle(); }});
  return window;
}

void SpyPanelUI::OnFrame() {
  KitWindow::OnFrame();
  auto* spy = OfOwnShip<PlayerSpyOnline>();
  if (spy == spy_.Get()) return;
  spy_ = spy;
  if (spy) spy->spyAnswered.Subscribe(*this, [this](const std::string& answer) { ShowResult(answer); });
}

void SpyPanelUI::BuildContent(UiRect& body) {
  Note(body,
       HudUi::L("Casusun, denizdeki bir kaptanın haritasını ve yerini söyler.",
                "Your spy tells you on which map a captain is, and where."),
       2, 38);
  UiTextField& search = UiTextField::Add(body, "Search");
  UiKit::StyleInput(&search);
  Box(search.rect(), 40, 44, -40, 40);
  search.placeholder->text = HudUi::L("Oyuncu adı veya ID", "Player name or ID");
  search.object().Add<PaysOnEnter>();
  search_ = search;
  UiRect& price = Box(UiRect::Add(body, "Price"), 10, 92, -10, 26);
  UiGroup& row = price.object().Add<UiGroup>();
  row.direction = UiGroup::Direction::Row;
  row.spacing = 6;
  row.alignment = {0.5f, 0.5f};
  row.stretchesWidth = row.stretchesHeight = false;
  UiImage& pearl = UiKit::Img("Pearl", price);
  pearl.sprite = Sprites::Load("Icons/pearl");
  pearl.keepsAspect = true;
  pearl.object().Add<UiLayoutItem>().preferred = {22, 25};
  cost_ = Label("Cost", price, "", 15, UiKit::Text);
  UiButton& send = UiKit::Btn("SendSpy", body, HudUi::L("Casus Gönder", "Send Spy"), UiKit::Variant::Success,
                              {*this, [this] { RequestSpy(); }}, 17);
  Box(send.rect(), 100, 126, -100, 44);
  RestsUntilAnswered::On(send);
  search.onSubmit.Subscribe(*this, [&send](const std::string&) { RestsUntilAnswered::PressIfAwake(send); });
  UiRect& well = Panel("Answer", body).rect();
  Box(well, 0, 184, 0, 0);
  UiLabel& result = Label("Result", well, "", 17, UiKit::Title, kCentred);
  result.style.wraps = true;
  result.style.readsTags = false;  // it names a player
  result.style.minSize = 10;
  result.rect().Stretch(12, 6, 12, 6);
  result_ = result;
}

void SpyPanelUI::OnOpened() {
  constexpr int64_t kUsually = 500;
  const auto* spy = OfOwnShip<PlayerSpyOnline>();
  cost_->text = Format(
      HudUi::L("Casus bedeli: <color=#FFD27A>{0} İnci</color>", "Spy cost: <color=#FFD27A>{0} Pearl</color>"),
      Grouped(spy ? spy->spyPearlCost : kUsually));
  result_->text = "";
  if (!MobileControls::Enabled()) search_->Activate();
}

void SpyPanelUI::RequestSpy() {
  if (auto* spy = OfOwnShip<PlayerSpyOnline>())
    spy->ToServer<&PlayerSpyOnline::CmdSpyTarget>(search_->text());
  else
    result_->text = LocalizationManager::L("SPY_PANEL_SYSTEM_NOT_FOUND", "Casus sistemi bulunamadı.");
}

void SpyPanelUI::ShowResult(const std::string& answer) {
  if (!IsOpen()) Open();
  if (result_) result_->text = answer;
}
