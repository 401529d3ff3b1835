// The leaderboards: the first twenty of each, and the captain's own place.
#pragma once

#include <vector>

#include "common/windows/KitWindow.h"
#include "common/windows/ProgressBar.h"
#include "game/progression/RankingRecord.h"

class RankingWindowV2 : public KitWindow {
 public:
  // With its entry in the menus.
  static RankingWindowV2& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Sıralama", "Ranking"}; }
  Vec2 Size() const override { return {980, 580}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override { ShowRank(); }
  void Tick() override;

 private:
  void BuildTable(UiRect& body);
  void BuildRankCard(UiRect& body);
  void Request(RankingType type);
  void ShowAnswer();
  void ShowRank();

  // The rank below or above the captain's.
  struct Neighbour {
    Ref<UiRect> card;
    Ref<UiImage> icon;
    Ref<UiLabel> name;
  };
  RankingType current_ = RankingType::ExperiencePoints;
  std::vector<Ref<UiButton>> tabs_;
  Ref<UiRect> list_;
  Ref<UiLabel> who_, status_, ownPlace_, rankName_, rankPoints_, nextNeed_, battleRank_;
  Ref<UiImage> rankIcon_;
  Ref<ProgressBar> progress_;
  Neighbour lower_, next_;
  int32_t shownAnswers_ = 0;
  double askAgain_ = 0;
  int tries_ = 0;
};
