// Plays the game as a new player would and keeps a picture of each screen:
//   screens <folder> [width height [name password]]
// With a name it signs in on the running website and server, else it plays on a host of its own.
#include <cstdio>
#include <thread>

#include "app/Window.h"
#include "base/Numbers.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/hud/HarpoonPanelUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/progression/view/QuestWindowV2.h"
#include "game/sea/ScreenFrameManager.h"
#include "game/server/OnlineScene.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/travel/view/HarborWindow.h"
#include "game/travel/view/MapChangeButtonUI.h"
#include "game/travel/view/WorldMapUI.h"
#include "net/Network.h"
#include "render/Picture.h"

namespace {

void RunFor(Program& program, double seconds) {
  for (const double end = program.clock.RealTime() + seconds; program.clock.RealTime() < end;) {
    program.RunFrame();
    std::this_thread::sleep_for(10ms);
  }
}

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    std::puts("screens <folder> [width height [name password]]");
    return 2;
  }
  const Path folder = words[1], source = CORVANE_SOURCE_DIR;
  const int width = count > 3 ? ParseInt(words[2]).value_or(1280) : 1280,
            height = count > 3 ? ParseInt(words[3]).value_or(720) : 720;
  std::filesystem::create_directories(folder);
  Program program({.resourceFolders = {source / "content", source / "build/art"}});
  Window window(program, {.width = width, .height = height, .isHidden = true});
  PrepareOnlineGame(program);
  const auto keep = [&](const char* name) {
    const Path file = folder / fmt::format("{}-{}x{}.png", name, width, height);
    WriteFile(file, EncodePng(*Picture::Current().Capture()));
    std::puts(file.c_str());
  };

  program.scene.Load("Login");
  RunFor(program, 2);
  keep("login");
  auto& login = *program.scene.First<SimpleLoginUI>();
  if (count > 5) {
    const auto fields = login.object().GetAllBelow<UiTextField>();
    fields[0]->Set(words[4]);
    fields[1]->Set(words[5]);
    login.LoginAndConnect();
  } else {
    login.StartHostLocalTest();
  }
  RunFor(program, 2);
  keep("entering");
  RunFor(program, 5);
  keep("harbour");
  program.scene.First<LoginBonusPanelUI>()->Close();
  program.scene.First<HarborWindow>()->Close();
  Input& input = Input::Current();
  const auto click = [&](Vec2 at) {
    input.mouse = at;
    input.PressButton(0);
    RunFor(program, 0.1);
    input.ReleaseButton(0);
  };
  click({static_cast<float>(width) * 0.7f, static_cast<float>(height) * 0.3f});
  RunFor(program, 1);
  keep("sailing");
  RunFor(program, 5);
  keep("arrived");
  const auto press = [&](const char* key) {
    input.PressKey(key);
    RunFor(program, 0.1);
    input.ReleaseKey(key);
  };
  press("F2");
  press("H");
  RunFor(program, 10);
  keep("photo-mode");
  press("F2");
  ScreenFrameManager::ApplyFrame(3);
  RunFor(program, 0.5);
  keep("framed");
  ScreenFrameManager::ApplyFrame(ScreenFrameManager::kNone);
  const auto keepOpen = [&](auto& panel, const char* name) {
    panel.Open();
    RunFor(program, 1);
    keep(name);
    panel.Close();
  };
  keepOpen(*program.scene.First<WorldMapUI>(), "world-map");
  keepOpen(*program.scene.First<MarketWindowV2>(), "market");
  keepOpen(*program.scene.First<ShipPanelUI>(), "ship-panel");
  keepOpen(*program.scene.First<QuestWindowV2>(), "quests");
  program.scene.First<TopPanelUI>()->StartLogoutCountdown();
  RunFor(program, 1);
  keep("logout");
  if (auto* ship = Network::Current().localPlayer()->object().Get<ShipMovement>(); ship->IsServer()) {
    ship->ServerPlaceOnMap(1, 1, {131.4f, 40});
    RunFor(program, 2);
    keep("edge");
    program.scene.First<MapChangeButtonUI>()->TriggerIfVisible();
    RunFor(program, 2);
    keep("next-map");
    if (const auto* chest = program.scene.First<ChestOnline>()) {
      const auto* map = chest->object().Get<MapLocationOnline>();
      ship->ServerPlaceOnMap(map->mapNumber, map->mapLayer, chest->object().position().Flat() + Vec2{-2, 0});
      ship->object().Get<PlayerItemInventoryOnline>()->ServerAddItem("chest_key", 1);
      RunFor(program, 2);
      keep("chest");
      ship->ForceSetPosition(chest->object().position().Flat());
      RunFor(program, 0.5);
      keep("chest-opened");
    }
    // Among enemies, on the rules' own side: a host serves them too.
    const Vec2 place = {70, 40};
    ship->ServerPlaceOnMap(1, 1, place);
    const auto add = [&](const char* npc) -> Enemy& {
      return NpcSpawner::Instance()->ServerAdminSpawnBoss(*Content().npcs.Find(npc), place, 1, 1);
    };
    add("Bilge Rats");
    Enemy &torn = add("Red Korsar"), &doomed = add("Gallows Crew");
    torn.ServerTakeDamage(torn.maxHp * 3 / 4, &ship->identity());
    auto& items = *ship->object().Get<PlayerItemInventoryOnline>();
    for (const char* buff : {"powder", "shield"}) {
      items.ServerAddItem(buff, 2500);
      items.CmdToggleBuffItem(buff);
    }
    ship->object().Get<PlayerPremiumOnline>()->AddPremiumDays(7);
    ship->object().Get<PlayerTimedBuffOnline>()->ServerAddCrystalBlessingDays(3);
    ship->object().Get<PlayerSlowEffectOnline>()->ServerApplySlow(0.5f, 14);
    RunFor(program, 3);
    keep("enemies");
    for (const char* key : {"Tab", "F"}) press(key);
    RunFor(program, 0.5);
    keep("volley");
    RunFor(program, 1);
    keep("hit");
    doomed.ServerTakeDamage(doomed.maxHp, &ship->identity());
    RunFor(program, 0.3);
    keep("sinking");
    if (const auto* monster = program.scene.First<MonsterIdentityOnline>()) {
      ship->ServerPlaceOnMap(1, 1, monster->object().position().Flat() + Vec2{-4, 0});
      RunFor(program, 2);
      program.scene.First<HarpoonPanelUI>(Object::Which::All)->Toggle();
      RunFor(program, 0.3);
      keep("monster");
    }
    ship->object().Get<PlayerStatsOnline>()->ServerTakeDamage(1'000'000);
    RunFor(program, 2);
    keep("sunk");
  }
}
