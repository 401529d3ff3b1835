#include "game/accounts/view/PiratePortraits.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/localization/HudUi.h"
#include "common/windows/MobileControls.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"

namespace {

constexpr int kSize = 128;
const ProgramLocal<std::array<SpritePtr, PiratePortraits::Count>> painted;
const ProgramLocal<SpritePtr> unknown;

constexpr Color kGold = {0.85f, 0.66f, 0.28f, 1}, kBlack = {0.06f, 0.05f, 0.05f, 1};
constexpr std::array<Color, 6> kSkins = {{{0.96f, 0.80f, 0.66f, 1},
                                          {0.87f, 0.68f, 0.52f, 1},
                                          {0.76f, 0.56f, 0.40f, 1},
                                          {0.60f, 0.42f, 0.29f, 1},
                                          {0.44f, 0.30f, 0.20f, 1},
                                          {0.93f, 0.74f, 0.60f, 1}}},
                               kHairs = {{{0.10f, 0.08f, 0.07f, 1},
                                          {0.30f, 0.18f, 0.10f, 1},
                                          {0.55f, 0.32f, 0.15f, 1},
                                          {0.62f, 0.60f, 0.58f, 1},
                                          {0.80f, 0.62f, 0.30f, 1},
                                          {0.45f, 0.12f, 0.08f, 1}}},
                               kCoats = {{{0.45f, 0.08f, 0.10f, 1},
                                          {0.10f, 0.16f, 0.38f, 1},
                                          {0.12f, 0.12f, 0.14f, 1},
                                          {0.12f, 0.30f, 0.18f, 1},
                                          {0.36f, 0.22f, 0.12f, 1},
                                          {0.28f, 0.10f, 0.32f, 1}}};
constexpr std::array<Color, 5> kBandanas = {{{0.75f, 0.12f, 0.12f, 1},
                                             {0.12f, 0.35f, 0.70f, 1},
                                             {0.15f, 0.15f, 0.15f, 1},
                                             {0.85f, 0.65f, 0.15f, 1},
                                             {0.20f, 0.55f, 0.30f, 1}}},
                               kBacks = {{{0.13f, 0.20f, 0.30f, 1},
                                          {0.24f, 0.16f, 0.10f, 1},
                                          {0.12f, 0.24f, 0.24f, 1},
                                          {0.22f, 0.12f, 0.16f, 1},
                                          {0.16f, 0.16f, 0.22f, 1}}};
constexpr std::array<Color, 4> kLips = {
    {{0.72f, 0.18f, 0.22f, 1}, {0.62f, 0.26f, 0.28f, 1}, {0.80f, 0.36f, 0.38f, 1}, {0.50f, 0.14f, 0.18f, 1}}};

enum class Hat { Tricorn, Bicorne, Bandana, None };

struct Sitter {
  Color skin, hair, coat, back, bandana, lips = {0.35f, 0.15f, 0.12f, 1};
  bool isWoman = false, hasPatch = false, hasScar = false, hasEarring = false;
  int beard = 0;  // none, a moustache, a short one, a full one
  Hat hat = Hat::None;
  float patchSide = -1;  // −1 the eye on the left of the picture, 1 the other
  float width = 0, height = 0, hairEnd = 0;

  Color Shadow() const { return skin * 0.78f; }
};

template <size_t Size>
Color OneOf(const std::array<Color, Size>& colours, SubtractiveRandom& random, int32_t shift = 0) {
  const int32_t drawn = random.Below(static_cast<int32_t>(Size));
  return colours[static_cast<size_t>(drawn + shift) % Size];
}

// Whoever changes the order of the draws gives every captain another face.
Sitter ManOf(int32_t number) {
  SubtractiveRandom random(number * 7919 + 13);
  Sitter captain;
  captain.skin = OneOf(kSkins, random);
  captain.hair = OneOf(kHairs, random);
  captain.coat = OneOf(kCoats, random, number);
  captain.back = OneOf(kBacks, random);
  captain.beard = random.Below(4);
  captain.hasPatch = random.Unit() < 0.35;
  captain.patchSide = random.Unit() < 0.5 ? -1 : 1;
  captain.hasScar = !captain.hasPatch && random.Unit() < 0.3;
  captain.hasEarring = random.Unit() < 0.5;
  captain.bandana = OneOf(kBandanas, random);
  captain.width = 0.15f + 0.025f * static_cast<float>(random.Unit());
  captain.height = 0.185f + 0.02f * static_cast<float>(random.Unit());
  captain.hat = static_cast<Hat>(number % 4);
  return captain;
}

Sitter WomanOf(int32_t number) {
  SubtractiveRandom random(number * 104729 + 71);
  Sitter captain{.isWoman = true};
  captain.skin = OneOf(kSkins, random);
  captain.hair = OneOf(kHairs, random);
  captain.coat = OneOf(kCoats, random);
  captain.back = OneOf(kBacks, random);
  captain.bandana = OneOf(kBandanas, random);
  captain.hasPatch = random.Unit() < 0.2;
  captain.patchSide = random.Unit() < 0.5 ? -1 : 1;
  captain.hasScar = !captain.hasPatch && random.Unit() < 0.15;
  captain.hasEarring = random.Unit() < 0.8;
  captain.width = 0.132f + 0.015f * static_cast<float>(random.Unit());
  captain.height = 0.172f + 0.015f * static_cast<float>(random.Unit());
  captain.lips = OneOf(kLips, random);
  captain.hairEnd = 0.2f + 0.1f * static_cast<float>(random.Unit());
  captain.hat = static_cast<Hat>((number - PiratePortraits::FirstWoman) % 4);
  return captain;
}

// One point of the picture, from (0, 0) below on the left to (1, 1). Shapes are distances to their edge,
// below 0 inside; max() of two is what they share, min() both together.
struct Point {
  float u, v;
  Color colour{};

  float Ellipse(float x, float y, float width, float height) const {
    return std::min(width, height) * (std::hypot((u - x) / width, (v - y) / height) - 1);
  }
  float Line(Vec2 from, Vec2 to, float radius) const {
    const Vec2 way = to - from, here = Vec2{u, v} - from;
    return (here - way * Clamp01((here.x * way.x + here.y * way.y) / way.SquaredLength())).Length() - radius;
  }
  float Above(float height) const { return height - v; }
  void Lay(float shape, Color over, float opacity = 1) {
    colour = Mix(colour, over, Clamp01(0.5f - kSize * shape) * opacity);
  }
  // Twice, mirrored at the middle of the face.
  float Both(auto shape) const { return std::min(shape(-1.0f), shape(1.0f)); }
};

void PaintBody(Point& at, const Sitter& captain) {
  const float middle = at.u - 0.5f;
  at.colour = Mix(Mix(captain.back, {1, 1, 1, 1}, 0.12f), captain.back * 0.55f,
                  std::min(1.4f * std::hypot(middle, at.v - 0.6f), 1.0f));
  const float torso = at.Ellipse(0.5f, -0.02f, 0.44f, 0.34f),
              opening = std::fabs(middle) - 0.55f * (0.3f - at.v);
  at.Lay(torso, captain.coat);
  at.Lay(std::max(torso, opening), {0.9f, 0.87f, 0.8f, 1});
  at.Lay(std::max(torso, std::fabs(opening - 0.035f) - 0.02f), Mix(captain.coat, {1, 1, 1, 1}, 0.18f), 0.9f);
  at.Lay(at.Both([&](float side) { return at.Ellipse(0.5f + 0.17f * side, 0.12f, 0.018f, 0.018f); }), kGold);
  at.Lay(std::max({0.44f - at.u, at.u - 0.56f, 0.3f - at.v, at.v - 0.42f}), captain.Shadow());
}

void PaintHead(Point& at, const Sitter& captain) {
  const float b = captain.width, c = captain.height, middle = at.u - 0.5f;
  const Color& hair = captain.hair;
  if (captain.isWoman)
    at.Lay(std::max(at.Ellipse(0.5f, 0.52f, b + 0.075f, c + 0.12f), at.Above(captain.hairEnd)), hair * 0.85f);
  at.Lay(at.Both([&](float side) { return at.Ellipse(0.5f + b * side, 0.55f, 0.03f, 0.045f); }),
         captain.Shadow());
  if (captain.hasEarring)
    at.Lay(std::fabs(at.Ellipse(0.5f + b + 0.005f, 0.49f, 0.016f, 0.02f)) - 0.004f, kGold);
  const float face = at.Ellipse(0.5f, 0.56f, b, c);
  at.Lay(face, Mix(captain.skin, captain.Shadow(), Clamp01(0.6f * middle / b)));
  if (captain.hat == Hat::Bandana || captain.hat == Hat::None) {
    at.Lay(std::max(at.Ellipse(0.5f, 0.58f, b + 0.012f, c + 0.012f), at.Above(0.63f)), hair);
    if (captain.isWoman && captain.hat == Hat::None)
      at.Lay(std::max(at.Ellipse(0.45f, 0.66f, 0.75f * b, 0.05f), face - 0.005f), hair);
  }
  const float strip = std::fabs(std::fabs(middle) - b + 0.01f) - 0.02f;
  at.Lay(std::max({strip, 0.54f - at.v, at.v - 0.66f, face - 0.01f}), hair);
}

void PaintFace(Point& at, const Sitter& captain) {
  for (const float side : {-1.0f, 1.0f}) {
    if (captain.hasPatch && side == captain.patchSide) continue;
    at.Lay(at.Ellipse(0.5f + 0.055f * side, 0.575f, 0.017f, 0.012f), kBlack);
    if (captain.isWoman)
      at.Lay(at.Line({0.5f + 0.074f * side, 0.582f}, {0.5f + 0.088f * side, 0.594f}, 0.004f), kBlack);
  }
  if (captain.isWoman)
    at.Lay(at.Both([&](float side) { return at.Ellipse(0.5f + 0.075f * side, 0.515f, 0.03f, 0.018f); }),
           {0.9f, 0.45f, 0.45f, 1}, 0.25f);
  const float brow = captain.isWoman ? 0.005f : 0.008f;
  at.Lay(at.Both([&](float side) {
    return at.Line({0.5f + 0.085f * side, 0.61f}, {0.5f + 0.03f * side, 0.605f}, brow);
  }),
         captain.hair * 0.8f);
  at.Lay(at.Line({0.505f, 0.56f}, {0.515f, 0.51f}, 0.007f), captain.Shadow());
  at.Lay(captain.isWoman ? at.Ellipse(0.5f, 0.467f, 0.03f, 0.012f)
                         : at.Line({0.47f, 0.465f}, {0.53f, 0.47f}, 0.006f),
         captain.lips);
  if (captain.beard >= 2) {
    const float beard = at.Ellipse(0.5f, 0.46f, captain.width + 0.005f, captain.beard == 2 ? 0.075f : 0.13f);
    at.Lay(std::max({beard, at.v - 0.505f, -at.Ellipse(0.5f, 0.467f, 0.035f, 0.015f)}), captain.hair);
  }
  if (captain.beard >= 1)
    at.Lay(at.Both([&](float side) {
      return at.Line({0.5f + 0.06f * side, 0.475f}, {0.5f + 0.005f * side, 0.495f}, 0.012f);
    }),
           captain.hair);
  if (captain.hasScar)
    at.Lay(at.Line({0.535f, 0.64f}, {0.59f, 0.52f}, 0.005f), {0.55f, 0.2f, 0.18f, 1}, 0.9f);
  if (!captain.hasPatch) return;
  const float side = captain.patchSide, face = at.Ellipse(0.5f, 0.56f, captain.width, captain.height);
  at.Lay(at.Ellipse(0.5f + 0.055f * side, 0.572f, 0.032f, 0.026f), kBlack);
  at.Lay(std::max(face, at.Line({0.5f + captain.width * side, 0.64f}, {0.5f - captain.width * side, 0.56f},
                                0.006f)),
         kBlack);
}

void PaintHat(Point& at, const Sitter& captain) {
  const float b = captain.width, middle = at.u - 0.5f;
  switch (captain.hat) {
    case Hat::Tricorn: {
      const float brimEdge = at.Ellipse(0.5f, 0.69f, b + 0.13f, 0.05f);
      const float hat = std::min(std::max(at.Ellipse(0.5f, 0.72f, b + 0.03f, 0.11f), at.Above(0.68f)),
                                 std::max(brimEdge, at.Above(0.675f + 0.35f * std::fabs(middle))));
      at.Lay(hat, {0.1f, 0.08f, 0.07f, 1});
      at.Lay(std::max(std::fabs(brimEdge) - 0.006f, hat - 0.004f), kGold);
      return at.Lay(at.Ellipse(0.45f, 0.75f, 0.03f, 0.025f), {0.92f, 0.92f, 0.9f, 1});
    }
    case Hat::Bicorne: {
      const float hat = at.Ellipse(0.5f, 0.69f, b + 0.16f, 0.14f);
      at.Lay(std::max(hat, at.Above(0.68f)), {0.08f, 0.08f, 0.12f, 1});
      at.Lay(std::max(std::fabs(hat) - 0.006f, at.Above(0.68f)), kGold);
      return at.Lay(at.Ellipse(0.5f, 0.75f, 0.025f, 0.025f), kGold);
    }
    case Hat::Bandana: {
      const float knot = 0.5f + b + 0.03f;
      const auto offMiddle = [](float place) { return (place * 9 - std::floor(place * 9) - 0.5f) / 0.16f; };
      const bool isDot = std::hypot(offMiddle(at.u), offMiddle(at.v)) < 1;
      return at.Lay(
          std::min({std::max(at.Ellipse(0.5f, 0.615f, b + 0.015f, captain.height), at.Above(0.635f)),
                    at.Ellipse(knot, 0.63f, 0.03f, 0.022f),
                    at.Line({knot, 0.62f}, {knot + 0.04f, 0.55f}, 0.012f)}),
          isDot ? Mix(captain.bandana, {1, 1, 1, 1}, 0.6f) : captain.bandana);
    }
    case Hat::None:
      return;
  }
}

// Asks for the colour of each pixel.
template <class ColourAt>
SpritePtr Paint(const ColourAt& colourAt) {
  std::vector<uint8_t> pixels;
  pixels.reserve(size_t{kSize} * kSize * 4);
  for (int y = 0; y < kSize; ++y) {
    for (int x = 0; x < kSize; ++x) {
      const Color colour =
          colourAt(Point{(static_cast<float>(x) + 0.5f) / kSize, (static_cast<float>(y) + 0.5f) / kSize});
      for (const float channel : {colour.r, colour.g, colour.b, 1.0f})
        pixels.push_back(static_cast<uint8_t>(Clamp01(channel) * 255 + 0.5f));
    }
  }
  return Sprite::Whole(std::make_shared<Texture>(kSize, kSize, std::move(pixels)));
}

// In pixels, from the nearest edge.
float FromEdge(const Point& at) {
  return std::min({at.u, at.v, 1 - at.u, 1 - at.v}) * kSize;
}

Color PaintCaptain(Point at, const Sitter& captain) {
  PaintBody(at, captain);
  PaintHead(at, captain);
  PaintFace(at, captain);
  PaintHat(at, captain);
  return FromEdge(at) < 2.5f ? Mix(at.colour, kGold, 0.85f) : at.colour;
}

// A head, shoulders and the brim of a hat.
Color PaintUnknown(Point at) {
  at.colour = Mix({0.07f, 0.06f, 0.05f, 1}, {0.16f, 0.13f, 0.1f, 1}, at.v);
  at.Lay(std::min({at.Ellipse(0.5f, 0.6f, 0.17f, 0.17f), at.Ellipse(0.5f, 0.05f, 0.36f, 0.33f),
                   at.Ellipse(0.5f, 0.76f, 0.27f, 0.07f)}),
         {0.42f, 0.34f, 0.22f, 1});
  return FromEdge(at) < 2 ? Mix(at.colour, {0.7f, 0.55f, 0.25f, 1}, 0.8f) : at.colour;
}

}  // namespace

SpritePtr PiratePortraits::Get(int32_t number) {
  number = std::clamp(number, 0, Count - 1);
  SpritePtr& portrait = (*painted)[static_cast<size_t>(number)];
  if (!portrait) {
    const Sitter captain = number < FirstWoman ? ManOf(number) : WomanOf(number);
    portrait = Paint([&captain](const Point& at) { return PaintCaptain(at, captain); });
  }
  return portrait;
}

SpritePtr PiratePortraits::Unknown() {
  if (!*unknown) *unknown = Paint(PaintUnknown);
  return *unknown;
}

// ---- The window

void PortraitPickerWindow::OpenWindow(int32_t current, std::function<void(int32_t)> pick) {
  Scene& scene = Scene::Current();
  auto* window = scene.First<PortraitPickerWindow>();
  if (!window) window = &scene.Add("PortraitPicker").Add<PortraitPickerWindow>();
  window->chosen_ = current;
  window->pick_ = std::move(pick);
  window->Open();
}

void PortraitPickerWindow::BuildContent(UiRect& body) {
  Box(Label("Hint", body,
            HudUi::L("Bir portre seç — gemi panelinde kaptan resmin olur.",
                     "Pick a portrait — it becomes your captain picture."),
            15, UiKit::Sub)
          .rect(),
      12, 4, -204, 26);
  UiButton& photo = UiKit::Btn("OwnPhoto", body, HudUi::L("Kendi fotoğrafım", "My own photo"),
                               UiKit::Variant::Normal, {*this, [this] { Pick(OwnPhoto); }});
  photo.rect().Put({1, 1}, {1, 1}, {}, {192, 32});
  ownPhoto_ = photo.object();
  UiRect& well = Panel("Well", body).rect();
  Box(well, 0, 36, 0, 0);
  UiRect& grid = UiRect::Add(well, "Portraits").Stretch(10, 10, 10, 10);
  Cells(grid, 6, {94, 102});
  cards_.clear();
  for (int32_t number = 0; number < PiratePortraits::Count; ++number) {
    UiButton& card = UiKit::Btn("Portrait" + std::to_string(number), grid, "", UiKit::Variant::Normal,
                                {*this, [this, number] { Pick(number); }});
    UiImage& face = UiKit::Img("Face", card.rect());
    face.keepsAspect = true;
    face.rect().Stretch(6, 6, 6, 6);
    face.SetEnabled(false);
    cards_.push_back({*card.object().Get<UiImage>(), face});
  }
}

void PortraitPickerWindow::OnOpened() {
  ownPhoto_->SetActive(!MobileControls::Enabled());  // it asks for a file's path
  for (size_t i = 0; i < cards_.size(); ++i)
    UiKit::Set(cards_[i].frame.Get(), static_cast<int32_t>(i) == chosen_ ? "tab_on" : "card");
}

// Painting all at once would be felt.
void PortraitPickerWindow::Tick() {
  const auto next = std::ranges::find_if(cards_, [](const Card& card) { return !card.face->IsEnabled(); });
  if (next == cards_.end()) return;
  next->face->sprite = PiratePortraits::Get(static_cast<int32_t>(next - cards_.begin()));
  next->face->SetEnabled(true);
}

void PortraitPickerWindow::Pick(int32_t number) {
  chosen_ = number;
  Close();
  if (pick_) pick_(number);
}
