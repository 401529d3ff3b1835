// Announces what is great news, on a wide band: a newly entered map, and whether its waters are safe; or the
// captain's new level.
#pragma once

#include <string_view>

#include "engine/Routine.h"
#include "ui/UiCanvas.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

class MapLocationOnline;

class MapTitleUI : public Component {
 public:
  static constexpr Color PveColor = {0.55f, 0.95f, 0.62f, 1}, PvpColor = {1, 0.46f, 0.38f, 1};

  static MapTitleUI& AddTo(UiRect& hud);

  float showSeconds = 3;

  // A sea map's code, "3/1", or the name of another map. Takes the place of a title that is still shown.
  void ShowMap(std::string_view mapCode, bool pvp);

  void OnCreate() override;

 private:
  void BuildCard();
  void ShowLevel(int32_t level);
  // It waits so many seconds for room.
  void ShowTitle(std::string_view title, std::string_view below, Color color, double patience);
  // False while there is no room for it. Else it goes a part of the way there, from 0 to 1.
  bool FindPlace(float hurry);
  Routine Show(Color color, double patience);
  void ShowIntro(float time, Color color, float bandWidth, float lineGap);

  Ref<UiRect> card_;
  Ref<UiFade> group_;
  Ref<UiLabel> mapText_, typeText_;
  Ref<UiImage> glow_, band_, shine_, lineL_, lineR_;
  float place_ = 0;  // over the middle of the screen
  Routine routine_;
};
