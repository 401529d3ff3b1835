// All titles and what they are given for. An earned one can be shown under the ship's name.
#pragma once

#include <vector>

#include "common/windows/KitWindow.h"

class PlayerShipProfileOnline;

class TitlesWindow : public KitWindow {
 public:
  // With its entry in the menus.
  static TitlesWindow& AddTo(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Unvanlar", "Titles"}; }
  Vec2 Size() const override { return {760, 640}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { nextRequest_ = 0; }
  void ShowNow() override;
  void Tick() override;

 private:
  struct Row {
    Ref<UiLabel> requirement;
    Ref<UiButton> select;
  };

  void Listen(PlayerShipProfileOnline& profile);

  Ref<PlayerShipProfileOnline> profile_;
  std::optional<std::vector<std::string>> earned_;  // nothing before the server has answered
  Ref<UiLabel> current_;
  Ref<UiButton> remove_;
  std::vector<Row> rows_;  // in the order of the titles
  double nextRequest_ = 0;
};
