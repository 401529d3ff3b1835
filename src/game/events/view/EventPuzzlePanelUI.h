// The event's puzzle: its picture in four quarters, of which the captain sees those that he has won, and the
// ship that the whole one brings.
#pragma once

#include <array>

#include "common/windows/KitWindow.h"
#include "game/events/PlayerEventPuzzleOnline.h"

class EventPuzzlePanelUI : public KitWindow {
 public:
  static void AddTo(Scene& scene);

  void OnFrame() override;

 protected:
  TitlePair Title() const override { return {"Cadılar Bayramı Yapbozu", "Halloween Puzzle"}; }
  Vec2 Size() const override { return {660, 530}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override;

 private:
  struct Piece {
    Ref<UiImage> picture;
    Ref<UiLabel> missing;
  };
  void BuildPicture(UiRect& body);
  void ShowReward();
  static std::string TimeToNextPumpkin();

  Ref<UiButton> entry_, claim_;
  Ref<UiLabel> progress_, reward_, hint_, timer_;
  Ref<UiImage> rewardIcon_;
  std::array<Ref<UiImage>, PlayerEventPuzzleOnline::PieceCount> bar_;  // fills from the left
  std::array<Piece, PlayerEventPuzzleOnline::PieceCount> pieces_;
};
