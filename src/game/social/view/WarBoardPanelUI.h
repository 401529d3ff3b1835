// Who sank whom in the last seconds, anywhere on the sea. The box lies over the water; pinned, only its
// letters are left, and one sails right through them.
#pragma once

#include <array>

#include "ui/UiControl.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

class WarBoardPanelUI : public Component {
 public:
  // Hidden, with its entry in the menus.
  static WarBoardPanelUI& AddTo(UiRect& hud);
  void Toggle();

  void OnFrame() override;

 private:
  static constexpr size_t kMaxLines = 8;
  void Build(UiRect& hud);
  void Refresh();
  void ShowPinned() const;

  Ref<UiImage> box_, entryIcon_;
  Ref<UiLabel> title_, nothing_;
  std::array<Ref<UiLabel>, kMaxLines> lines_;
};
