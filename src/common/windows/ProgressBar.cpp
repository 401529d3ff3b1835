#include "common/windows/ProgressBar.h"

#include "base/Numbers.h"

ProgressBar& ProgressBar::AddTo(UiRect& parent, std::string_view trough) {
  UiImage& track = UiKit::Img("Track", parent, trough);
  auto& bar = track.object().Add<ProgressBar>();
  UiImage& fill = UiKit::Img("Fill", track.rect(), "handle");
  fill.rect().Stretch(1, 1, 1, 1);
  bar.fill_ = fill;
  bar.Show(0);
  return bar;
}

void ProgressBar::Show(float share, Color color) {
  fill_->rect().anchorMax.x = Clamp01(share);
  fill_->object().SetActive(share > 0);
  fill_->color = color;
}
