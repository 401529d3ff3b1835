#include "common/windows/HudBanner.h"

#include <algorithm>
#include <cmath>

#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "render/PaintTexture.h"

namespace {

constexpr int kBandWidth = 256, kBandHeight = 48;

// Fades towards both ends of 0 to 1, the faster the larger `steepness` is.
float EdgeFade(float share, float steepness) {
  return SmoothStep(0, 1, std::min(share, 1 - share) * steepness);
}

SpritePtr PaintBand() {
  auto band = std::make_shared<Sprite>();
  band->name = "HudBannerBand";
  band->texture = PaintTexture(kBandWidth, kBandHeight, [](float x, float y) {
    const float across = EdgeFade(x / kBandWidth, 4.5f);
    const bool isEdgeLine = std::fabs(y - kBandHeight / 2.0f) == kBandHeight / 2.0f - 2.5f;
    return isEdgeLine ? HudBanner::GoldAccent.WithAlpha(across * 0.95f)
                      : Color{0.03f, 0.07f, 0.16f, EdgeFade(y / kBandHeight, 6) * across * 0.88f};
  });
  band->area = {{0, 0}, {kBandWidth, kBandHeight}};
  band->border = {.left = 64, .right = 64};
  return band;
}

const ProgramLocal<SpritePtr> paintedBand;

UiImage& AddBand(UiRect& parent, std::string name) {
  UiImage& band = HudUi::Img(std::move(name), parent, {}, {});
  band.sprite = HudBanner::Band();
  band.mode = SpriteMode::Sliced;
  return band;
}

void AddAccent(UiImage& band, Color accent) {
  const Object* found = band.object().Find("Accent");
  UiImage& glow =
      found ? *found->Get<UiImage>() : HudUi::Img("Accent", band.rect(), "Combat/soft_circle", {});
  glow.rect().anchorMin = {0.15f, 0};
  glow.rect().anchorMax = {0.85f, 1};
  glow.rect().SetOffsets({0, -6}, {0, 6});
  glow.color = accent.WithAlpha(0.16f);
}

}  // namespace

const SpritePtr& HudBanner::Band() {
  if (!*paintedBand) *paintedBand = PaintBand();
  return *paintedBand;
}

void HudBanner::StyleText(UiLabel* text, float size, Color color) {
  if (!text) return;
  text->style = {.size = size, .bold = true, .wraps = false, .readsTags = text->style.readsTags};
  text->style.align.side = TextSide::Center;
  text->style.characterSpacing = 1.5f;
  text->color = color;
  text->outlineWidth = 0.06f * size;
  text->outline = Color::Hex(0x040A18);
  text->isPointerTarget = false;
}

UiImage* HudBanner::Plate(UiLabel* text, Color accent) {
  UiRect* parent = text ? text->rect().Parent() : nullptr;
  if (!parent) return nullptr;
  const std::string name = text->object().name() + "_Banner";
  const Object* found = parent->object().Find(name);
  UiImage* plate = found ? found->Get<UiImage>() : nullptr;
  if (!plate) {
    plate = &AddBand(*parent, name);
    plate->object().Add<UiLayoutItem>().isIgnored = true;
  }
  plate->color = {};
  // Directly behind the text, wherever the plate stood before.
  plate->object().MoveToEnd();
  plate->object().SetSiblingIndex(text->object().SiblingIndex());
  Fit(text, plate);
  AddAccent(*plate, accent);
  plate->object().SetActive(true);
  return plate;
}

void HudBanner::Fit(UiLabel* text, UiImage* plate) {
  if (!text || !plate) return;
  const Vec2 size = text->PreferredSize();
  plate->rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {},
                    {std::max(220.0f, size.x + 150), std::max(40.0f, size.y + 18)});
  plate->rect().SetWorldPosition(text->rect().ToWorld(text->rect().Area().Center()));
  plate->object().SetLocalScale({1, 1});
}

UiRect* HudBanner::WrapLine(UiLabel* line, Color textColor, Color accent) {
  UiRect* parent = line ? line->rect().Parent() : nullptr;
  if (!parent) return nullptr;
  StyleText(line, 21, textColor);
  const int place = line->object().SiblingIndex();
  UiRect& wrapped = UiRect::Add(*parent, "BannerLine");
  wrapped.object().SetSiblingIndex(place);
  // One line of text in 40 units; a notice may have several.
  constexpr float kMargin = 40;
  const float widest = parent->Area().Width() - 2 * kMargin;
  Vec2 text = line->PreferredSize();
  line->style.wraps = text.x > widest;
  if (line->style.wraps) text = {widest, line->PreferredHeight(widest)};
  const float height = std::max(40.0f, text.y + 14);
  UiLayoutItem& item = wrapped.object().Add<UiLayoutItem>();
  item.least.y = item.preferred.y = height;
  UiImage& band = AddBand(wrapped, "Band");
  AddAccent(band, accent);
  line->object().SetParent(&wrapped.object());
  line->rect().Stretch(kMargin, 0, kMargin, 0);
  line->object().SetLocalScale({1, 1});
  band.rect().sizeDelta = {std::max(220.0f, text.x + 150), height};
  Pop(&wrapped);
  return &wrapped;
}

void HudBanner::Pop(UiRect* element, float from) {
  if (element) element->object().GetOrAdd<BannerPop>().Play(from);
}

void BannerPop::Play(float start) {
  from_ = start;
  progress_ = 0;
  object().SetLocalScale({start, start});
  SetEnabled(true);
}

void BannerPop::OnFrame() {
  if (progress_ >= 1) return SetEnabled(false);
  progress_ = std::min(1.0f, progress_ + Clock::Current().UnscaledStep() / 0.18f);
  const float eased = 1 - (1 - progress_) * (1 - progress_);
  const float scale = from_ + eased * (1 - from_);
  object().SetLocalScale({scale, scale});
}
