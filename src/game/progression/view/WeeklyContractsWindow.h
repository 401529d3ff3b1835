// The contracts of the week and the month: how far they are, and their rewards.
#pragma once

#include <string>
#include <vector>

#include "common/windows/KitWindow.h"
#include "common/windows/ProgressBar.h"

struct WeeklyContract;
class PlayerWeeklyContractsOnline;

class WeeklyContractsWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static WeeklyContractsWindow& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Haftalık ve Aylık Kontratlar", "Weekly & Monthly Contracts"}; }
  Vec2 Size() const override { return {860, 640}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { shown_.clear(); }
  void Tick() override;

 private:
  struct Card {
    const WeeklyContract* contract;
    Ref<UiRect> row;
    Ref<UiLabel> progress, state;
    Ref<ProgressBar> bar;
    Ref<UiButton> claim;
  };
  Card BuildCard(UiRect& list, const WeeklyContract& contract);
  static void Show(const Card& card, const PlayerWeeklyContractsOnline& contracts);
  void PutFinishedFirst(const PlayerWeeklyContractsOnline& contracts);

  std::vector<Card> cards_;
  Ref<UiLabel> period_;
  std::string shown_;
};
