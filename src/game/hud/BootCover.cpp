#include "game/hud/BootCover.h"

#include "base/Numbers.h"
#include "common/windows/ScreenOrder.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/view/LoadingScreenUI.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "net/Network.h"

namespace {

constexpr double kMinShow = 0.6, kMaxShow = 20, kFade = 0.45;
// A screen that flickers at its start is not there yet.
constexpr double kSteady = 0.35;

}  // namespace

void BootCover::Boot(Program& program) {
  if (!program.showsInterface) return;
  UiCanvas& canvas = UiCanvas::AddOverScreen(program.scene, "[BootCover]", ScreenOrder::BootCover);
  program.scene.KeepAcrossScenes(canvas.object());
  canvas.object().Add<UiFade>();
  canvas.object().Add<BootCover>();
}

void BootCover::OnCreate() {
  start_ = Clock::Current().RealTime();
  card_ = TitleCard::Build(*Sibling<UiRect>());
}

bool BootCover::IsReady() {
  Scene& scene = Scene::Current();
  return scene.First<LoadingScreenUI>() || scene.First<SimpleLoginUI>() || Network::Current().localPlayer();
}

void BootCover::OnFrame() {
  const double now = Clock::Current().RealTime();
  card_.Turn();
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
  Sibling<UiFade>()->alpha = 1 - Clamp01(static_cast<float>(share));
  if (share >= 1) object().Destroy();
}
