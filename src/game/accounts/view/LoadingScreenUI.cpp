#include "game/accounts/view/LoadingScreenUI.h"

#include <cmath>

#include "base/Numbers.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "game/accounts/view/SkullAnimator.h"

namespace {

constexpr Color kLineColor = {0.98f, 0.82f, 0.42f, 0.6f}, kTipColor = {0.98f, 0.82f, 0.42f, 1};
constexpr float kBarWidth = 360, kFillWidth = 90;

UiRect& Put(UiRect& rect, Vec2 position, Vec2 size) {
  return rect.Put({0.5f, 0.5f}, {0.5f, 0.5f}, position, size);
}

}  // namespace

LoadingScreenUI& LoadingScreenUI::AddTo(Scene& scene) {
  UiCanvas& canvas = UiCanvas::AddOverScreen(scene, "LoadingScreen", ScreenOrder::LoadingScreen);
  scene.KeepAcrossScenes(canvas.object());
  canvas.object().Add<UiFade>();
  LoadingScreenUI& screen = canvas.object().Add<LoadingScreenUI>();
  canvas.object().SetActive(false);
  return screen;
}

// In place of the compass, when the pictures of the kit are missing.
void LoadingScreenUI::AddSkull(UiRect& canvas) {
  card_.compass->object().SetActive(false);
  UiImage& image = HudUi::Img("Skull", canvas, {}, {});
  Put(image.rect(), {0, 30}, {150, 150});
  auto& skull = image.object().Add<SkullAnimator>();
  for (std::string path;
       path = "Loading/skull_" + std::to_string(skull.frames.size()), Sprites::Exists(path);) {
    skull.frames.push_back(Sprites::Load(path));
  }
  image.object().SetActive(!skull.frames.empty());
  skull.StartAnimation();
}

void LoadingScreenUI::OnCreate() {
  UiRect& canvas = *Sibling<UiRect>();
  card_ = TitleCard::Build(canvas);
  if (!UiKit::Ready()) AddSkull(canvas);
  for (const float x : {-230.0f, 230.0f}) {
    Put(HudUi::Img("Line", canvas, {}, kLineColor).rect(), {x, 140}, {260, 2});
  }
  UiImage& bar = UiKit::Img("Bar", canvas, "track");
  Put(bar.rect(), {0, -100}, {kBarWidth, 10});
  barFill_ = UiKit::Img("Fill", bar.rect(), "handle").rect();
  barFill_->Put({0, 0.5f}, {0.5f, 0.5f}, {}, {kFillWidth, 8});
  bottomText_ = UiKit::Txt("BottomText", canvas, "", 19, UiKit::Title, kCentred);
  Put(bottomText_->rect(), {0, -134}, {600, 34});

  tipBox_ = Put(UiKit::Img("TipBox", canvas, "well").rect(), {0, -230}, {760, 74});
  UiLabel& caption = UiKit::Txt("Caption", *tipBox_, HudUi::L("İPUCU", "TIP"), 12, kTipColor,
                                {TextSide::Center, TextHeight::Top});
  caption.rect().Stretch(0, 0, 0, 6);
  caption.style.characterSpacing = 4;
  UiLabel& info = UiKit::Txt("InfoText", *tipBox_, "", 16, UiKit::Text, kCentred);
  info.rect().Stretch(20, 6, 20, 22);
  info.style.wraps = true;
  infoText_ = info;
}

void LoadingScreenUI::SetText(std::string info, std::string bottom) {
  tipBox_->object().SetActive(!info.empty());
  infoText_->text = std::move(info);
  SetBottomText(std::move(bottom));
}

void LoadingScreenUI::Show(bool visible) {
  StopAllRoutines();
  if (!visible) {
    if (IsRunning()) FadeOut();
    return;
  }
  object().SetActive(true);
  Fade().alpha = 1;
  Fade().blocksPointer = true;
}

Routine LoadingScreenUI::FadeOut() {
  const Clock& clock = Clock::Current();
  const double start = clock.GameTime();
  while (Fade().alpha > 0) {
    Fade().alpha = 1 - Clamp01(static_cast<float>(clock.GameTime() - start) / fadeOutDuration);
    co_await NextFrame{};
  }
  object().SetActive(false);
}

void LoadingScreenUI::OnFrame() {
  card_.Turn();
  const double time = Clock::Current().UnscaledTime();
  // To and fro, slower at the ends.
  const double share = 1 - std::abs(std::fmod(0.6 * time, 2) - 1);
  const float eased = SmoothStep(0, 1, static_cast<float>(share));
  barFill_->anchoredPosition.x = kFillWidth / 2 + (kBarWidth - kFillWidth) * eased;
  card_.glow->color.a = 0.3f + 0.08f * static_cast<float>(std::sin(1.5 * time));
}
