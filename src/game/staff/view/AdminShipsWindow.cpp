#include "game/staff/view/AdminShipsWindow.h"

#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "common/windows/IconAutoFit.h"
#include "engine/Scene.h"
#include "game/combat/PlayerShipSkinOnline.h"

namespace {

constexpr int32_t kNormalShip = 1;

void Select(int32_t skinId) {
  if (auto* skins = OfOwnShip<PlayerShipSkinOnline>())
    skins->ToServer<&PlayerShipSkinOnline::CmdSelectSkin>(skinId);
}

}  // namespace

void AdminShipsWindow::OpenIn(Scene& scene) {
  auto* window = scene.First<AdminShipsWindow>();
  (window ? *window : scene.Add("AdminShips").Add<AdminShipsWindow>()).Open();
}

void AdminShipsWindow::BuildContent(UiRect& body) {
  UiLabel& current = Label("Current", body, "", 17, UiKit::Title);
  Box(current.rect(), 12, 8, -230, 36);
  current_ = current;
  UiKit::Btn("Normal", body, HudUi::L("Normal gemiye dön", "Back to normal ship"), UiKit::Variant::Normal,
             {*this, [] { Select(kNormalShip); }})
      .rect()
      .Put({1, 1}, {1, 1}, {-12, -8}, {210, 36});
  UiRect& area = Panel("Ships", body).rect();
  Box(area, 12, 56, -12, -12);
  UiScroll& scroll = UiKit::Scroll("Cards", area);
  scroll.rect().Stretch(6, 6, 6, 6);
  Cells(*scroll.content, 3, {220, 230}, 12);
  for (const ShipSkinDefinition& skin : ContentOf<Catalogue<ShipSkinDefinition>>()) {
    if (skin.skinCategory != ShipSkinCategory::Admin) continue;
    UiRect& card = UiKit::Img("Ship_" + std::to_string(skin.skinId), *scroll.content, "card").rect();
    UiImage& picture = UiKit::Img("Picture", card);
    picture.keepsAspect = true;
    picture.sprite = IconAutoFit::GetTrimmedSprite(Sprites::Load(skin.buttonIcon));
    picture.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -10}, {190, 130});
    UiLabel& name = UiKit::Txt("Name", card, ShipSkinNames::Localized(skin.skinName), 16, UiKit::Title,
                               {TextSide::Center, TextHeight::Middle});
    Box(name.rect(), 6, 150, -6, 28);
    UiKit::Btn("Use", card, HudUi::L("Kullan", "Use"), UiKit::Variant::Success,
               {*this, [id = skin.skinId] { Select(id); }})
        .rect()
        .Put({0.5f, 0}, {0.5f, 0}, {0, 10}, {170, 34});
  }
}

void AdminShipsWindow::ShowNow() {
  const auto* skins = OfOwnShip<PlayerShipSkinOnline>();
  const ShipSkinDefinition* worn = skins ? skins->GetSelectedSkin() : nullptr;
  current_->text = worn && worn->skinCategory == ShipSkinCategory::Admin
                       ? HudUi::L("Kullanılan: ", "In use: ") + ShipSkinNames::Localized(worn->skinName)
                       : HudUi::L("Şu an normal gemidesin", "You are on a normal ship");
}
