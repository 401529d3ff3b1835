/*
 * Narrows the main camera's view to a part of the screen and covers the rest with a painted chart,
 * a border and a title. ApplyFrame saves the choice and passes it on to Show; Show alone changes
 * the picture and leaves the saved choice as it is. Each Show removes the old frame and builds a
 * new one, as the painted hole depends on the viewport.
 */
#include "game/sea/ScreenFrameManager.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/windows/HudElements.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "render/Camera.h"
#include "render/PaintTexture.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

namespace {

constexpr const char* kKey = "ScreenFrameSelectedIndex";
constexpr int kUnderTheHud = -10;

constexpr Rect Viewport(float x, float y, float width, float height) {
  return {{x, y}, {x + width, y + height}};
}
// The saved choice is an index into this list, so a new order would give players another frame
// than they chose.
constexpr ScreenFrameManager::FrameOption kOptions[] = {{Viewport(0.3563f, 0.2963f, 0.2973f, 0.3972f)},
                                                        {Viewport(0.3151f, 0.2185f, 0.3818f, 0.5287f)},
                                                        {Viewport(0.2594f, 0.2074f, 0.4875f, 0.5426f)},
                                                        {Viewport(0.1411f, 0.0824f, 0.7183f, 0.8f)}};

// A chart of deep water, darker away from the game, with a hole where the game is.
TexturePtr Backdrop(const Rect& viewport) {
  constexpr int kWidth = 480, kHeight = 270;
  constexpr Color kDeep = {0.04f, 0.1f, 0.2f, 1}, kDark = {0.012f, 0.03f, 0.07f, 1},
                  kCurrent = {0.054f, 0.135f, 0.27f, 1}, kGrid = {0.85f, 0.68f, 0.35f, 1};
  const Vec2 middle = viewport.Center();
  return PaintTexture(kWidth, kHeight, [&](float x, float y) {
    const float u = x / kWidth, v = y / kHeight;
    if (u > viewport.min.x && u < viewport.max.x && v > viewport.min.y && v < viewport.max.y)
      return Color{0, 0, 0, 0};
    // Sideways distance counts 1.6 times, because u and v both run from 0 to 1 over a picture
    // wider than high. It is fully dark from a distance of about 0.77.
    Color color = Mix(kDeep, kDark, Clamp01(1.3f * std::hypot(1.6f * (u - middle.x), v - middle.y)));
    const float current = std::sin(9 * u + 2 * std::sin(5 * v)) * std::sin(7 * v + 2 * std::sin(6 * u));
    color = Mix(color, kCurrent, Clamp01(current) * 0.27f);
    // 0 in the middle of a cell and 0.5 on its edges. Both counts make cells of 20 pixels (480 /
    // 24 and 270 / 13.5), and the limit of 0.47 draws lines a little over one pixel wide.
    const auto away = [](float cells) { return std::abs(cells - std::floor(cells) - 0.5f); };
    return std::max(away(24 * u), away(13.5f * v)) > 0.47f ? Mix(color, kGrid, 0.06f) : color;
  });
}

}  // namespace

std::string ScreenFrameManager::FrameOption::Size() const {
  // On a screen of 1920 by 1080 the first option gives "571x429".
  const Vec2 size = cameraViewport.Size() * Input::Current().screenSize;
  return Format("{0}x{1}", std::lround(size.x), std::lround(size.y));
}

std::span<const ScreenFrameManager::FrameOption> ScreenFrameManager::Options() {
  return kOptions;
}

void ScreenFrameManager::AddTo(Scene& scene) {
  scene.Add("ScreenFrame").Add<ScreenFrameManager>();
}

int ScreenFrameManager::Chosen() {
  return Program::Current().preferences.GetInt(kKey, kNone);
}

void ScreenFrameManager::ApplyFrame(int index) {
  // Saved even when the scene has no manager; one that starts later reads it in OnStart.
  const bool isOption = index >= 0 && index < static_cast<int>(std::size(kOptions));
  Program::Current().preferences.SetInt(kKey, isOption ? index : kNone);
  if (auto* manager = Scene::Current().First<ScreenFrameManager>()) manager->Show(Chosen());
}

void ScreenFrameManager::Show(int index) {
  if (frame_) frame_->object().Destroy();
  const bool isOption = index >= 0 && index < static_cast<int>(std::size(kOptions));
  // Without a frame the view must be set back to the whole screen, or it would stay small with
  // nothing around it.
  if (Camera* camera = Camera::Main())
    camera->view = isOption ? kOptions[index].cameraViewport : Rect{{0, 0}, {1, 1}};
  if (isOption) Build(kOptions[index].cameraViewport);
}

void ScreenFrameManager::Build(const Rect& viewport) {
  constexpr float kSides = 40, kTop = 55;  // all of the border's picture: it hides nothing of the sea
  frame_ = UiCanvas::AddOverScreen(scene(), "KitScreenFrame", kUnderTheHud);
  frame_->takesPointer = false;  // or windows would be built into it, and go with it
  UiImage& backdrop = HudUi::Img("Backdrop", frame_->rect(), "", {1, 1, 1, 1});
  backdrop.sprite = Sprite::Whole(Backdrop(viewport));
  backdrop.rect().Stretch();
  UiImage& border = HudUi::Img("Border", frame_->rect(), "minimap_frame2", {1, 1, 1, 1});
  border.mode = SpriteMode::Sliced;
  border.isHollow = true;
  border.borderDivisor = 0.8f;
  // Negative insets push the border outwards, past the edges of the viewport.
  border.rect().Stretch(-kSides, -kSides, -kSides, -kTop);
  // Anchored to the corners of the viewport, the border stays around the hole at any screen size.
  border.rect().anchorMin = viewport.min;
  border.rect().anchorMax = viewport.max;
  UiImage& plate = HudUi::Img("TitlePlate", border.rect(), "title_plate", {1, 1, 1, 1});
  // Half of the top strip below the border's upper edge, so the plate sits in the middle of that
  // strip.
  plate.rect().Put({0.5f, 1}, {0.5f, 0.5f}, {0, -kTop / 2}, {300, 46});
  UiLabel& title = HudUi::Txt("Title", plate.rect(), "CORVANE", 22, {0.98f, 0.86f, 0.55f, 1});
  title.rect().Stretch();
  title.style.characterSpacing = 6;
  title.style.align.side = TextSide::Center;
}
