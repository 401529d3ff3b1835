// The ship's workshop: the captain's materials, and a card for each recipe that tells what it makes, what it
// costs and what is still missing.
#pragma once

#include <string>
#include <vector>

#include "common/windows/KitWindow.h"

class PlayerWorkshopOnline;
struct WorkshopRecipe;

class WorkshopWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static WorkshopWindow& AddTo(Scene& scene);

  // What the captain has too little of is red. Without one nothing is.
  static std::string CostText(const WorkshopRecipe& recipe, const PlayerWorkshopOnline* workshop);

 protected:
  TitlePair Title() const override { return {"Gemi Atölyesi", "Ship Workshop"}; }
  Vec2 Size() const override { return {920, 640}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  struct Card {
    const WorkshopRecipe* recipe;
    Ref<UiLabel> cost, status;
    Ref<UiButton> craft;
  };
  Card BuildCard(UiRect& list, const WorkshopRecipe& recipe);

  Ref<UiLabel> materials_;
  std::vector<Card> cards_;
};
