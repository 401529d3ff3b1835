#include "game/islands/view/IslandInfoPanelUI.h"

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapCharts.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "game/islands/IslandManager.h"
#include "game/social/PlayerGuildOnline.h"

void IslandInfoPanelUI::ShowIsland(int32_t islandId) {
  island_ = islandId;
  nextQuestion_ = 0;
  Open();
}

void IslandInfoPanelUI::BuildContent(UiRect& body) {
  constexpr float kOwner = 50, kHeading = 22;
  owner_ = Label("Owner", body, "", 18, UiKit::Title);
  owner_->style.readsTags = false;  // players write them
  owner_->style.wraps = true;
  Box(owner_->rect(), 8, 0, -8, kOwner);
  Section(body, "Kulelere verilen hasar", "Damage to its towers", 8, kOwner, -8);
  UiRect& list = Panel("Damage", body).rect();
  Box(list, 0, kOwner + kHeading, 0, 0);
  damage_.Build(list, HudUi::L("Son el değiştirdiğinden beri kimse saldırmadı.",
                               "Nobody has attacked since it last changed hands."));
}

void IslandInfoPanelUI::ShowNow() {
  const IslandPlacement* island = ContentOf<Catalogue<IslandPlacement>>().Find(island_);
  const auto* islands = IslandManager::Instance();
  const auto* own = OfOwnShip<PlayerGuildOnline>();
  if (!island || !islands || !own) return Close();
  const IslandOwner* owner = islands->islandOwners.Find(island_);
  owner_->text =
      HudUi::L("Ada ", "Island ") + Format("{0}/{1}\n", island->mapNumber, island->mapLayer) +
      (owner && owner->guildId > 0 ? Format(HudUi::L("Sahip: [{0}]", "Owner: [{0}]"), owner->guildTag)
                                   : HudUi::L("Sahipsiz Ada", "An island without an owner"));
  Ask();
  const IslandDamageTable& table = own->islandDamage;
  damage_.Show(table.islandId == island_ ? table.guilds : std::vector<IslandDamage>(), 0,
               [](UiRect& list, const IslandDamage& guild) {
                 UiRect& row = Row(list, 30, "tab");
                 UiLabel& tag = Label("Guild", row, "[" + guild.guildTag + "]", 15, UiKit::Title);
                 tag.style.readsTags = false;
                 tag.rect().Stretch(10, 0, 130, 0);
                 Label("Damage", row, Grouped(guild.damage), 15, UiKit::Text,
                       {TextSide::Right, TextHeight::Middle})
                     .rect()
                     .Stretch(120, 0, 10, 0);
               });
}

void IslandInfoPanelUI::Ask() {
  constexpr double kInterval = 2;
  const double now = Clock::Current().UnscaledTime();
  if (now < nextQuestion_) return;
  nextQuestion_ = now + kInterval;
  OfOwnShip<PlayerGuildOnline>()->ToServer<&PlayerGuildOnline::CmdRequestIslandDamage>(island_);
}
