// The guild's window, of a guild that has been at sea for a while.
#include "base/Format.h"
#include "common/Captain.h"
#include "gallery/Pages.h"
#include "game/islands/IslandManager.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/view/GuildPanelUI.h"
#include "support/OnScreen.h"
#include "support/RichCaptain.h"
#include "ui/UiControl.h"

namespace {

constexpr const char* kNames[] = {
    "Şimşek Ömer", "Grace", "Jörg der Lange", "Élodie", "Kara Murat", "Paco", "Fırtınakıran Süleyman Reis",
    "Nils",        "Ayşe",  "Bartholomäus",   "Can",    "Deniz"};

void LiveInAGuild() {
  ComeRich();
  auto& guilds = *GuildManagerOnline::Instance();
  const GuildMemberData founder = PlayerGuildOnline::ServerMemberNow(Captain::Own().ship->object());
  std::ignore = guilds.ServerCreateGuild(founder, "Kara Bayrak", "KB");
  std::ignore = guilds.ServerCreateGuild({900, "Yorgo"}, "Mavi Deniz", "MD");
  std::ignore = guilds.ServerCreateGuild({901, "Lena"}, "Die Sturmvögel", "STV");
  int32_t account = 1000;
  for (const char* name : kNames) {
    std::ignore = guilds.ServerApplyToGuild({++account, name, account % 12 + 1}, 1);
    if (account <= 1009) std::ignore = guilds.ServerAcceptApplication(founder.accountId, account);
  }
  std::ignore = guilds.ServerChangeRank(founder.accountId, 1002, GuildRank::Officer);
  std::ignore = guilds.ServerDonate(founder.accountId, 1'000'000, 12'000);
  std::ignore = guilds.ServerKickMember(founder.accountId, 1005);
  std::ignore = guilds.ServerSetRelation(founder.accountId, "STV", false);
  std::ignore = guilds.ServerSetRelation(founder.accountId, "MD", true);
}

void OpenAt(const char* tab) {
  Scene::Current().First<GuildPanelUI>()->Open();
  OnScreen<UiButton>(tab).Press();
  Sail(1);
}

}  // namespace

void ShowGuildSearch(Scene& scene) {
  LiveInAGuild();
  std::ignore = GuildManagerOnline::Instance()->ServerLeaveGuild(Captain::Own().account);
  scene.First<GuildPanelUI>()->Open();
  Sail(1);
}
void ShowGuild(Scene&) {
  LiveInAGuild();
  OpenAt("Tab_General");
}
void ShowGuildMembers(Scene&) {
  LiveInAGuild();
  OpenAt("Tab_Members");
}
void ShowGuildBank(Scene&) {
  LiveInAGuild();
  OpenAt("Tab_Taxes");
}
void ShowGuildAlliances(Scene&) {
  LiveInAGuild();
  OpenAt("Tab_Alliance");
}
void ShowGuildIslands(Scene& scene) {
  LiveInAGuild();
  auto& islands = *scene.First<IslandManager>();
  for (const int32_t island : {3, 7}) islands.ServerGiveIsland(island, 1);
  islands.ServerUpdateSlotHp(3, 1, 880'000);
  islands.ServerUpdateSlotHp(3, 5, 200'000);
  std::string refusal;
  islands.ServerBuildOrChangeTower(1, 3, 2, 2, refusal);
  Sail(1);
  islands.ServerUpdateSlotHp(3, 7, 0);
  OpenAt("Tab_Islands");
}
void ShowGuildTower(Scene& scene) {
  ShowGuildIslands(scene);
  OnScreen<UiButton>("Slot_3_1").Press();
  Sail(1);
}
void ShowFallenTower(Scene& scene) {
  ShowGuildIslands(scene);
  OnScreen<UiButton>("Slot_3_7").Press();
  Sail(1);
}
