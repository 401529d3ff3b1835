// How far something is: a trough that fills from the left, and turns green when it is full.
#pragma once

#include <string_view>

#include "common/windows/UiKit.h"

class ProgressBar : public Component {
 public:
  static constexpr Color Done = {0.55f, 0.94f, 0.63f, 1};

  static ProgressBar& AddTo(UiRect& parent, std::string_view trough = "well");
  void Show(float share) { Show(share, share >= 1 ? Done : Color()); }
  void Show(float share, Color color);
  void Show(int32_t count, int32_t most) { Show(static_cast<float>(count) / static_cast<float>(most)); }

  UiRect& rect() const { return *Sibling<UiRect>(); }

 private:
  Ref<UiImage> fill_;
};
