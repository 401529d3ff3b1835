// The season league: the running month, what its places win, and the reward of an ended one.
#pragma once

#include "common/windows/KitWindow.h"

struct SeasonLeagueInfo;

class SeasonLeagueWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static SeasonLeagueWindow& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Sezon Ligi", "Season League"}; }
  Vec2 Size() const override { return {860, 640}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { nextRequest_ = 0; }
  void ShowNow() override { ShowTimeLeft(); }
  void Tick() override;

 private:
  void BuildRewards(UiRect& body);
  void ShowTimeLeft();
  void Show(const SeasonLeagueInfo& info);

  Ref<UiLabel> header_, mine_, reward_;
  Ref<UiRect> list_;
  Ref<UiButton> claim_;
  int32_t shownAnswers_ = 0;
  double nextRequest_ = 0;
};
