#include "game/islands/view/IslandPageUI.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/localization/HudUi.h"
#include "common/windows/IconAutoFit.h"
#include "engine/Clock.h"
#include "game/islands/IslandManager.h"
#include "game/islands/view/GuildTowerManagePanelUI.h"
#include "game/social/view/OwnGuild.h"

void IslandPageUI::Build(UiRect& page) {
  UiRect& list = UiRect::Add(page, "List").Stretch();
  islands_.Build(
      AddListCard(list, "Adalar", "Islands", 0, 0),
      HudUi::L("Filonun henüz adası yok. Bir adanın kulelerine en çok hasarı verin, ada sizin olsun.",
               "Your guild has no island yet. Deal the most damage to an island's towers, and it is "
               "yours."));
  list_ = list;
  UiRect& area = UiRect::Add(page, "Towers").Stretch();
  towers_ = area.object().Add<GuildTowerManagePanelUI>();
  towers_->Build(area);
}

void IslandPageUI::Refresh() {
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  if (!own) return;
  if (towers_->IsOpen()) towers_->Refresh();
  list_->object().SetActive(!towers_->IsOpen());
  if (towers_->IsOpen()) return;
  islands_.Show(own->ownedIslands, 0,
                [this](UiRect& list, const OwnedIslandInfo& island) { AddIsland(list, island); });
}

void IslandPageUI::AddIsland(UiRect& list, const OwnedIslandInfo& island) {
  constexpr size_t kSlots = 12;
  UiRect& row = KitWindow::Row(list, 120, "tab");
  UiLabel& name =
      UiKit::Txt("IslandName", row, GuildTowerManagePanelUI::IslandName(island), 17, UiKit::Title);
  name.style.bold = true;
  KitWindow::Box(name.rect(), 12, 6, 300, 26);
  if (island.captureTimestamp > 0) {
    UiLabel& date = UiKit::Txt("CaptureDate", row,
                               FormatTime(FromUnixSeconds(island.captureTimestamp), "dd/MM/yyyy HH:mm:ss",
                                          Clock::Current().localZone),
                               13, UiKit::Sub, {TextSide::Right, TextHeight::Glyphs});
    KitWindow::Box(date.rect(), 320, 6, -12, 26);
  }
  const size_t slots =
      island.maxTowerCount > 0 ? std::min(kSlots, static_cast<size_t>(island.maxTowerCount)) : kSlots;
  for (size_t place = 0; place < slots; ++place) AddSlot(row, island, place);
}

void IslandPageUI::AddSlot(UiRect& row, const OwnedIslandInfo& island, size_t place) {
  constexpr float kWidth = 53, kStep = 58;
  const auto slot = static_cast<int32_t>(place) + 1;
  UiButton& button = UiKit::Btn(Format("Slot_{0}_{1}", island.islandId, slot), row, "",
                                UiKit::Variant::Normal, {*this, [this, island, slot] {
                                                           towers_->Open(island, slot);
                                                           Refresh();
                                                         }});
  UiKit::Set(button.object().Get<UiImage>(), "well");
  KitWindow::Box(button.rect(), 10 + kStep * static_cast<float>(place), 38, kWidth, 72);

  const int32_t tier = place < island.slotTiers.size() ? island.slotTiers[place] : -1;
  const IslandTowerDefinition* tower = IslandManager::GetTowerDataDefinition(tier);
  if (!tower) {
    UiKit::Txt("Empty", button.rect(), "+", 22, UiKit::Sub, {TextSide::Center, TextHeight::Middle})
        .rect()
        .Stretch();
    return;
  }
  UiImage& icon = UiKit::Img("Tower", button.rect());
  icon.sprite = IconAutoFit::GetTrimmedSprite(Sprites::Load(tower->towerIcon));
  icon.keepsAspect = true;
  icon.rect().Stretch(3, 14, 3, 3);
  const int32_t percent = place < island.slotHpPercents.size() ? island.slotHpPercents[place] : 100;
  icon.color.a = percent > 0 ? 1 : 0.45f;
  ProgressBar& health = ProgressBar::AddTo(button.rect(), "track");
  health.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 4}, {kWidth - 8, 8});
  health.Show(percent, 100);
}
