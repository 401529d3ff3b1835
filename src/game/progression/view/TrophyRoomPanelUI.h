// The captain's trophies on their shelves, and the missions of the day. A trophy is dragged from the list
// into a slot; the right button takes it out again.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "common/content/TrophyDefinition.h"
#include "common/localization/GameLanguage.h"
#include "common/windows/KitWindow.h"
#include "game/progression/view/TrophyInfoPanelUI.h"

struct QuestReward;
class PlayerDailyMissionsOnline;
class PlayerTrophyOnline;

class TrophyRoomPanelUI : public KitWindow {
 public:
  // With its entry in the menus.
  static TrophyRoomPanelUI& AddTo(Scene& scene);
  void ShowPage(bool isMissions);

 protected:
  TitlePair Title() const override { return {"Kupa Odası", "Trophy Room"}; }
  Vec2 Size() const override { return {1120, 704}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void Tick() override;

 private:
  void ShowRows(const PlayerTrophyOnline& own, const PlayerDailyMissionsOnline& missions);
  void AddShelf(const PlayerTrophyOnline& own, const TrophyShelfDefinition& shelf, float y);
  void AddSlot(const PlayerTrophyOnline& own, const TrophyShelfDefinition& shelf, int32_t slot,
               UiRect& board);
  void AddTrophy(const PlayerTrophyOnline& own, const TrophyDefinition& trophy);
  void ShowMissions(const PlayerDailyMissionsOnline& own);
  struct MissionRow {
    std::string title, icon;
    int32_t most = 1;
    bool isClaimed = false;
    std::function<int32_t(const PlayerDailyMissionsOnline&)> count;
  };
  void AddMission(const MissionRow& mission, const std::vector<QuestReward>& rewards,
                  std::function<void()> claim);
  void ShowOutlook();  // the next trophy, or when there are new missions

  void OfferSlot(const TrophyShelfDefinition& shelf, int32_t slot);
  // By one level, or up to the one that is wanted.
  void OfferLevel(const TrophyDefinition& trophy, int32_t wanted = 0);
  // Without a picture if that is null.
  void Offer(std::string title, std::string text, SpritePtr icon, const TrophySlotCost& cost,
             std::function<void()> buy);
  void ShowPrice(const PlayerTrophyOnline& own);

  Ref<UiRect> trophies_, shelves_, list_, missions_, missionList_, offer_;
  Ref<UiLabel> outlook_, offerTitle_, offerText_, offerPrice_;
  Ref<UiImage> offerIcon_;
  Ref<TrophyInfoPanelUI> info_;
  Ref<UiButton> trophyTab_, missionTab_, fewerLevels_, moreLevels_, offerBuy_;
  TrophySlotCost offerCost_;
  const TrophyDefinition* offered_ = nullptr;
  int32_t offeredLevel_ = 0;
  std::function<void()> buy_;
  // A hit that counts changes texts and bars, never the rows: one of them may be on its way to a slot.
  std::string shownRows_, shownCounts_;
  std::vector<std::function<void(const PlayerTrophyOnline&, const PlayerDailyMissionsOnline&)>> showCounts_;
  GameLanguage language_ = {};
};
