// The hunt for the Kraken as its captains see it: when and where it surfaces, who has done how much to it,
// and what the best get. Its sign stands beside the menus while there is something to hunt.
#pragma once

#include <array>

#include "common/windows/KitWindow.h"

class ShipPreview;
struct KrakenBoard;

class KrakenEventWindow : public KitWindow {
 public:
  static void AddTo(Scene& scene);

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Kraken Etkinliği", "Kraken Event"}; }
  Vec2 Size() const override { return {1000, 620}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override;

 private:
  static const KrakenBoard* Board();  // null before the first answer
  static bool ShouldShowButton();
  void Request();
  void BuildPrize(UiRect& parent);
  void BuildRanking(UiRect& parent);
  void ShowRows(const KrakenBoard& board);

  struct Row {
    Ref<UiRect> card;
    Ref<UiLabel> rank, name, damage;
  };

  Ref<UiButton> sign_;
  Ref<UiRect> badge_;  // until the window was opened once
  Ref<UiLabel> status_, header_, own_, details_;
  std::array<Row, 10> rows_;
  double nextRequest_ = 0;  // real time
};
