#include "game/social/view/ChatPanelResizer.h"

#include <algorithm>

#include "common/windows/UiKit.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/HudLayout.h"
#include "render/PaintTexture.h"
#include "ui/UiCanvas.h"

namespace {

struct SizeKeys {
  std::string_view width, height;

  Vec2 Load(Vec2 otherwise) const {
    const Preferences& saved = Program::Current().preferences;
    return {saved.GetFloat(width, otherwise.x), saved.GetFloat(height, otherwise.y)};
  }
  void Save(Vec2 size) const {
    Preferences& saved = Program::Current().preferences;
    saved.SetFloat(width, size.x);
    saved.SetFloat(height, size.y);
  }
};
constexpr SizeKeys kSmallSize = {"ChatPanel_Width", "ChatPanel_Height"},
                   kLargeSize = {"ChatPanel_LargeWidth", "ChatPanel_LargeHeight"};

// Two corners that point away from each other or at each other, and a line between them.
SpritePtr Corners(Vec2 upper, Vec2 lower, float outward) {
  constexpr int kSide = 32;
  return Sprite::Whole(PaintTexture(kSide, kSide, [=](float x, float y) {
    const Vec2 pixel = {x - 0.5f, y - 0.5f};
    const auto isOnCorner = [](Vec2 way) {
      const float near = std::min(way.x, way.y), far = std::max(way.x, way.y);
      return near >= 0 && near < 3 && far < 11;
    };
    const bool isOnLine = std::abs(pixel.x - pixel.y) < 1.5f && pixel.y > 5 && pixel.y < 26;
    const bool isDrawn =
        isOnLine || isOnCorner((upper - pixel) * outward) || isOnCorner((pixel - lower) * outward);
    return Color{1, 1, 1, isDrawn ? 1.0f : 0.0f};
  }));
}

struct Icons {
  SpritePtr expand = Corners({29, 29}, {2, 2}, 1), shrink = Corners({18, 18}, {13, 13}, -1);
};
const ProgramLocal<Icons> icons;

}  // namespace

ChatPanelResizer& ChatPanelResizer::AddTo(UiRect& header, UiRect& panel) {
  UiButton& button = UiKit::Btn("ResizeHandle", header, "");
  auto& resizer = button.object().Add<ChatPanelResizer>();
  button.onClick.Subscribe(resizer, [&resizer] { resizer.Click(); });
  resizer.panel_ = panel;
  UiImage& icon = UiKit::Img("Icon", *button.object().Get<UiRect>());
  icon.rect().Stretch(4, 4, 4, 4);
  icon.color = UiKit::Title;
  resizer.icon_ = icon;
  return resizer;
}

void ChatPanelResizer::OnStart() {
  defaultSize_ = panel_->sizeDelta;
  const Vec2 size = kSmallSize.Load(defaultSize_), drawn = kLargeSize.Load(defaultSize_);
  largeSize_ = kLargeSize.Load(largeSize_);
  ApplySize(size == drawn ? size : BesideOtherPanels(size));
}

void ChatPanelResizer::OnFrame() {
  icon_->sprite = IsLarge() ? icons->shrink : icons->expand;
  // The player has put the chat elsewhere.
  if (panel_->pivot != NearestCorner() && !HudConfigManager::IsConfiguring()) ApplySize(panel_->sizeDelta);
}

bool ChatPanelResizer::IsLarge() const {
  const Vec2 more = panel_->sizeDelta - defaultSize_;
  return more.x > 1 || more.y > 1;
}

Vec2 ChatPanelResizer::NearestCorner() const {
  const UiRect& place = *panel_->Parent();
  const UiRect& screen = *place.Parent();
  const Vec2 middle = place.LocalPosition() + place.Area().Center() - screen.Area().Center();
  return {middle.x > 0 ? 1.0f : 0.0f, middle.y > 0 ? 1.0f : 0.0f};
}

// Those that it covers by more than half in its smallest size are left out. Beside a large interface it may
// cover the rim of others: there it grows no further over them.
Vec2 ChatPanelResizer::BesideOtherPanels(Vec2 size) const {
  constexpr float kGap = 6;
  const UiRect& place = *panel_->Parent();
  const Vec2 corner = NearestCorner();
  const Vec2 origin = place.Area().min + corner * place.Size();
  const auto fromCorner = [&](Vec2 pixel) {
    const Vec2 way = place.FromScreen(pixel) - origin;
    return Vec2{corner.x > 0 ? -way.x : way.x, corner.y > 0 ? -way.y : way.y};
  };
  for (const Rect& area : HudLayout::TakenAreas()) {
    const Vec2 one = fromCorner(area.min), other = fromCorner(area.max);
    const Vec2 begin = {std::min(one.x, other.x) - kGap, std::min(one.y, other.y) - kGap};
    const Vec2 end = {std::max(one.x, other.x), std::max(one.y, other.y)};
    if (begin.x >= size.x || begin.y >= size.y || end.x <= 0 || end.y <= 0) continue;
    const Vec2 middle = (begin + end) / 2;
    const bool isBeside = middle.x >= defaultSize_.x, isOver = middle.y >= defaultSize_.y;
    if (isBeside && (!isOver || begin.x * size.y >= size.x * begin.y))
      size.x = std::max(begin.x, defaultSize_.x);
    else if (isOver)
      size.y = std::max(begin.y, defaultSize_.y);
  }
  return size;
}

void ChatPanelResizer::ApplySize(Vec2 size) {
  const UiRect& place = *panel_->Parent();
  const UiRect& screen = *place.Parent();
  const Vec2 corner = NearestCorner();
  const Vec2 point = place.LocalPosition() + place.Area().min + corner * place.Size() - screen.Area().min;
  const auto fit = [](float wanted, float least, float most, float room) {
    return std::clamp(wanted, least, std::max(least, std::min(most, room)));
  };
  panel_->Put(corner, corner, {},
              {fit(size.x, defaultSize_.x, MaxSize.x, corner.x > 0 ? point.x : screen.Size().x - point.x),
               fit(size.y, defaultSize_.y, MaxSize.y, corner.y > 0 ? point.y : screen.Size().y - point.y)});
}

void ChatPanelResizer::Save() {
  kSmallSize.Save(panel_->sizeDelta);
}

void ChatPanelResizer::Click() {
  ApplySize(IsLarge() ? defaultSize_ : BesideOtherPanels(largeSize_));
  Save();
}

void ChatPanelResizer::OnDragBegin(const PointerEvent&) {
  dragStartSize_ = panel_->sizeDelta;
}

void ChatPanelResizer::OnDrag(const PointerEvent& event) {
  const float scale = std::max(panel_->object().GetUpwards<UiCanvas>()->ScaleFactor(), 0.01f);
  const Vec2 way = (event.position - event.pressPosition) / scale, corner = NearestCorner();
  ApplySize(dragStartSize_ + Vec2{corner.x > 0 ? -way.x : way.x, corner.y > 0 ? -way.y : way.y});
}

void ChatPanelResizer::OnDragEnd(const PointerEvent&) {
  if (IsLarge()) {
    largeSize_ = panel_->sizeDelta;
    kLargeSize.Save(largeSize_);
  }
  Save();
}
