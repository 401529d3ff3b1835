// The gallery's pages. Each fills an empty scene.
#pragma once

#include "base/Vector.h"

class Scene;

void ShowWater(Scene& scene);                 // the sea that others put something on
void ShowCharted(Scene& scene, Vec2 middle);  // the same with islands, as the game has it there
void ShowSea(Scene& scene);
void ShowHarbour(Scene& scene);
void ShowBorder(Scene& scene);
void ShowWaterStyles(Scene& scene);
void ShowSeaFloor(Scene& scene);
void ShowPlainSeaFloor(Scene& scene);
void ShowOldWaves(Scene& scene);
void ShowSeaOfItsOwn(Scene& scene);
void ShowCaptains(Scene& scene);
void ShowSailing(Scene& scene);
void ShowFleet(Scene& scene);
void ShowSprites(Scene& scene);
void ShowControls(Scene& scene);
void ShowTexts(Scene& scene);
void ShowNotices(Scene& scene);
void ShowWarnings(Scene& scene);
void ShowCover(Scene& scene);
void ShowPlayScreen(Scene& scene);
void ShowBoostList(Scene& scene);
void ShowArrangedScreen(Scene& scene);
void ShowChat(Scene& scene);
void ShowQuests(Scene& scene);
void ShowLoginCalendar(Scene& scene);
void ShowContracts(Scene& scene);
void ShowTrophies(Scene& scene);
void ShowMissions(Scene& scene);
void ShowRanking(Scene& scene);
void ShowSeasonLeague(Scene& scene);
void ShowBattle(Scene& scene);
void ShowGraphicsSettings(Scene& scene);
void ShowSoundSettings(Scene& scene);
void ShowKeySettings(Scene& scene);
void ShowLayoutSettings(Scene& scene);
void ShowTouch(Scene& scene);
void ShowTouchKeyboard(Scene& scene);
void ShowLargeLogin(Scene& scene);
void ShowSmall(Scene& scene);
void ShowLarge(Scene& scene);
void ShowLargeWindow(Scene& scene);
void ShowThrown(Scene& scene);
void ShowMoments(Scene& scene);
void ShowBeasts(Scene& scene);
void ShowSeaLife(Scene& scene);
void ShowFight(Scene& scene);
void ShowEffects(Scene& scene);
void ShowScout(Scene& scene);

// The windows of a captain who owns a lot.
void ShowMarket(Scene& scene);
void ShowPurchase(Scene& scene);
void ShowVipMarket(Scene& scene);
void ShowCoins(Scene& scene);
void ShowItems(Scene& scene);
void ShowDesign(Scene& scene);
void ShowWorkshop(Scene& scene);
void ShowSetups(Scene& scene);
void ShowCauldron(Scene& scene);
void ShowAuction(Scene& scene);
void ShowCaptainPage(Scene& scene);
void ShowDepot(Scene& scene);
void ShowSupports(Scene& scene);
void ShowDesigns(Scene& scene);
void ShowPortraits(Scene& scene);
void ShowFlags(Scene& scene);

// What he reads.
void ShowLogbook(Scene& scene);
void ShowProfile(Scene& scene);
void ShowGuide(Scene& scene);
void ShowGuideCombat(Scene& scene);
void ShowGuideCannons(Scene& scene);
void ShowGuideSetup(Scene& scene);

// His guild.
void ShowGuildSearch(Scene& scene);
void ShowGuild(Scene& scene);
void ShowGuildMembers(Scene& scene);
void ShowGuildIslands(Scene& scene);
void ShowGuildTower(Scene& scene);
void ShowFallenTower(Scene& scene);
void ShowGuildBank(Scene& scene);
void ShowGuildAlliances(Scene& scene);
