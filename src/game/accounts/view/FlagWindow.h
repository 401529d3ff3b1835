// All flags, found by the country's name, for the captain to choose the one that stands beside the ship's
// name.
#pragma once

#include <string>
#include <vector>

#include "common/localization/GameLanguage.h"
#include "common/windows/KitWindow.h"

class FlagWindow : public KitWindow {
 public:
  bool IsMenu() const override { return false; }
  static void OpenIn(Scene& scene);

 protected:
  TitlePair Title() const override { return {"Bayrak", "Flag"}; }
  Vec2 Size() const override { return {820, 660}; }
  int SortOrder() const override { return ScreenOrder::WindowsOfWindows; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  void AddFlag(UiRect& grid, const std::string& code);
  void NameFlags();
  void Filter(std::string_view wanted);

  struct Cell {
    Ref<UiImage> card;
    Ref<UiLabel> name;
    std::string code, key;
  };
  std::vector<Cell> cells_;
  std::optional<GameLanguage> language_;  // of the names
  Ref<UiTextField> search_;
  Ref<UiImage> flag_;
  Ref<UiLabel> chosen_, none_;
  Ref<UiButton> remove_;
};
