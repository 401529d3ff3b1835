#include "game/social/view/ChatPanelResizer.h"

#include <algorithm>

#include "common/windows/UiKit.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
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
constexpr SizeKeys kSize = {"ChatPanel_Width", "ChatPanel_Height"},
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
  largeSize_ = kLargeSize.Load(largeSize_);
  ApplySize(kSize.Load(defaultSize_));
}

void ChatPanelResizer::OnFrame() {
  icon_->sprite = IsLarge() ? icons->shrink : icons->expand;
}

bool ChatPanelResizer::IsLarge() const {
  const Vec2 more = panel_->sizeDelta - defaultSize_;
  return more.x > 1 || more.y > 1;
}

void ChatPanelResizer::ApplySize(Vec2 size) {
  const Vec2 parent = panel_->Parent()->Size();
  const Vec2 room = parent - panel_->anchorMin * parent - panel_->anchoredPosition;
  const auto fit = [](float wanted, float least, float most) {
    return std::clamp(wanted, least, std::max(least, most));
  };
  panel_->sizeDelta = {fit(size.x, defaultSize_.x, std::min(MaxSize.x, room.x)),
                       fit(size.y, defaultSize_.y, std::min(MaxSize.y, room.y))};
}

void ChatPanelResizer::Save() {
  kSize.Save(panel_->sizeDelta);
}

void ChatPanelResizer::Click() {
  ApplySize(IsLarge() ? defaultSize_ : largeSize_);
  Save();
}

void ChatPanelResizer::OnDragBegin(const PointerEvent&) {
  dragStartSize_ = panel_->sizeDelta;
}

void ChatPanelResizer::OnDrag(const PointerEvent& event) {
  const float scale = std::max(panel_->object().GetUpwards<UiCanvas>()->ScaleFactor(), 0.01f);
  ApplySize(dragStartSize_ + (event.position - event.pressPosition) / scale);
}

void ChatPanelResizer::OnDragEnd(const PointerEvent&) {
  if (IsLarge()) {
    largeSize_ = panel_->sizeDelta;
    kLargeSize.Save(largeSize_);
  }
  Save();
}
