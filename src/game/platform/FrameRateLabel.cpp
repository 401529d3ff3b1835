#include "game/platform/FrameRateLabel.h"

#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/FrameCost.h"
#include "engine/Preferences.h"
#include "engine/Program.h"

namespace {
constexpr std::string_view kShowFpsKey = "Graphics_ShowFps";
constexpr double kInterval = 0.5;
}  // namespace

void FrameRateLabel::AddTo(UiRect& hud) {
  const Object* bar = hud.object().Find("TopPanel");
  if (!bar) return;
  UiLabel& label = HudUi::Txt("FrameRate", *bar->Get<UiRect>(), "", 13, HudUi::SubText,
                              {TextSide::Right, TextHeight::Glyphs});
  label.style.evenDigits = true;
  label.rect().Put({1, 0.5f}, {1, 0.5f}, {-14, 3}, {150, 24});
  label.object().Add<FrameRateLabel>();
}

bool FrameRateLabel::IsWanted() {
  return Program::Current().preferences.GetInt(kShowFpsKey) == 1;
}
void FrameRateLabel::SetWanted(bool on) {
  Program::Current().preferences.SetInt(kShowFpsKey, on);
}

void FrameRateLabel::OnFrame() {
  ++frames_;
  cost_ += FrameCost::OfLastFrame().whole;
  const double now = Clock::Current().RealTime(), passed = now - since_;
  if (passed < kInterval) return;
  Sibling<UiLabel>()->text =
      IsWanted() ? fmt::format("{:.0f} FPS · {:.1f} ms", frames_ / passed, cost_ / frames_) : std::string();
  since_ = now;
  cost_ = frames_ = 0;
}
