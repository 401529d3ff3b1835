#include "game/economy/view/ShipPanelUI.h"

#include "common/localization/HudUi.h"
#include "engine/Scene.h"
#include "game/economy/view/ShipCaptainPageUI.h"
#include "game/economy/view/ShipDepotUI.h"
#include "game/economy/view/ShipDesignPageUI.h"
#include "game/economy/view/ShipSupportPageUI.h"
#include "game/hud/TopBarDrawers.h"

ShipPanelUI& ShipPanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("ShipPanelUI").Add<ShipPanelUI>();
  TopBarDrawers::Offer("ShipPanelButton", {window, [&window] { window.Toggle(); }});
  return window;
}

void ShipPanelUI::BuildContent(UiRect& body) {
  pages_.Clear();
  int place = 0;
  const auto add = [&]<class PageUI>(const char* name, std::string text) {
    UiButton& tab = UiKit::Tab(name, body, std::move(text),
                               {*this, [this, place] { ShowPage(static_cast<Page>(place)); }});
    Box(tab.rect(), 178 * static_cast<float>(place), 0, 172, 38);
    UiRect& area = UiRect::Add(body, "Page").Stretch(0, 0, 0, 46);
    auto& page = area.object().Add<PageUI>();
    page.Build(area, *window());
    pages_.Add(tab, page);
    ++place;
  };
  add.template operator()<ShipCaptainPageUI>("Tab_General", HudUi::L("Genel", "General"));
  add.template operator()<ShipDepotUI>("Tab_Depot", HudUi::L("Depo", "Depot"));
  add.template operator()<ShipSupportPageUI>("Tab_Support", HudUi::L("Etkin Destekler", "Active Supports"));
  add.template operator()<ShipDesignPageUI>("Tab_Designs", HudUi::L("Tasarımlar", "Designs"));
}
