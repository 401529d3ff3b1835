#include "game/hud/BootCover.h"

#include "base/Numbers.h"
#include "engine/Program.h"
#include "game/accounts/SimpleLoginUI.h"
#include "game/localization/HudUi.h"
#include "net/Network.h"

namespace {

constexpr double kMinShow = 0.6, kMaxShow = 20, kFade = 0.45;
// A screen that flickers at its start is not there yet.
constexpr double kSteady = 0.35;

}  // namespace

void BootCover::Boot(Program& program) {
  if (!program.showsInterface) return;
  UiCanvas& canvas = UiCanvas::AddOverScreen(program.scene, "[BootCover]", 32766);
  program.scene.KeepAcrossScenes(canvas.object());
  canvas.object().Add<UiFade>();
  canvas.object().Add<BootCover>();
}

void BootCover::OnCreate() {
  start_ = Program::Current().clock.RealTime();
  UiRect& cover = *object().Get<UiRect>();
  const auto put = [](UiRect& rect, Vec2 position, Vec2 size) -> UiRect& {
    return rect.Put({0.5f, 0.5f}, {0.5f, 0.5f}, position, size);
  };
  // Nothing below it can be pressed.
  HudUi::Img("Background", cover, {}, {0.015f, 0.04f, 0.09f, 1}, false, true).rect().Stretch();
  put(HudUi::Img("Glow", cover, "Combat/soft_circle", {0.12f, 0.38f, 0.62f, 0.35f}).rect(), {0, 10},
      {1500, 1000});

  UiLabel& title =
      HudUi::Txt("Title", cover, "CORVANE", 58, {1, 0.95f, 0.78f, 1}, {TextSide::Center, TextHeight::Middle});
  put(title.rect(), {0, 190}, {900, 80});
  title.lowerColor = Color{0.9f, 0.66f, 0.26f, 1};
  title.style.bold = true;
  title.style.characterSpacing = 14;

  UiImage& compass = HudUi::Img("Compass", cover, "compass", {});
  compass.keepsAspect = true;
  compass_ = put(compass.rect(), {0, 30}, {170, 170});
}

bool BootCover::IsReady() {
  return Program::Current().scene.First<SimpleLoginUI>() || Network::Current().localPlayer();
}

void BootCover::OnFrame() {
  const double now = Program::Current().clock.RealTime();
  compass_->object().SetLocalRotation(static_cast<float>(-25 * (now - start_)));
  if (fadeStart_ < 0) {
    if (!IsReady())
      readySince_ = -1;
    else if (readySince_ < 0)
      readySince_ = now;
    const bool isSteady = readySince_ >= 0 && now - readySince_ > kSteady;
    if ((isSteady && now - start_ > kMinShow) || now - start_ > kMaxShow) fadeStart_ = now;
    return;
  }
  const double share = (now - fadeStart_) / kFade;
  object().Get<UiFade>()->alpha = 1 - Clamp01(static_cast<float>(share));
  if (share >= 1) object().Destroy();
}
