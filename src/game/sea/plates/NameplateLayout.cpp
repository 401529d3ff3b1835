/*
 * Each frame the parts are measured and set side by side from their present widths, so a text that
 * changes or a part that disappears leaves no hole. The texts and the bar are children found by
 * name at creation, while badges may join later. The name row is arranged before the lines below,
 * and both passes walk the same list of badges.
 */
#include "game/sea/plates/NameplateLayout.h"

#include "engine/Object.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

namespace {

constexpr float kBadgeHeight = 0.7f, kFlagHeight = 0.42f, kFlagGap = 0.12f;
// The middle of each line, down from the plate's upper edge.
constexpr float kNameLine = 0.28f, kTitleLine = 0.84f, kIdLine = 0.86f, kHpLine = 1.3f;
// The step from the name line to the title line, 0.84 - 0.28. With a title the account number
// moves from 0.86 down to 1.42 and the bar from 1.3 to 1.86.
constexpr float kRoomForTitle = 0.56f;

// 0 for what is not to be seen.
template <class Part>
float WidthOf(const Part& part) {
  return part.IsRunning() ? part.LocalBounds().Width() : 0;
}

void Place(const Drawable& part, float x, float y) {
  const Vec3 place = {x, y};
  if (!(part.object().localPosition() == place)) part.object().SetLocalPosition(place);
}

void SetHeight(SpriteRenderer& picture, float height) {
  // Keeps the picture's proportions: one of 2 by 1 at height 0.42 becomes 0.84 by 0.42.
  if (picture.sprite) picture.size = picture.sprite->Size() * (height / picture.sprite->Size().y);
}

}  // namespace

SpriteRenderer& NameplateLayout::AddBadge(std::string name, Side side) {
  auto& picture = object().AddChild(std::move(name)).Add<SpriteRenderer>(nullptr, kOrder);
  // The list keeps a bare pointer, so the picture must live as long as the layout arranges it.
  badges_.push_back({&picture, side});
  return picture;
}

void NameplateLayout::OnCreate() {
  const auto find = [this]<class Part>(const char* name, Part*& part) {
    part = object().Find(name)->Get<Part>();
  };
  find("NameText", name_);
  find("GuildTag", guildTag_);
  find("TitleText", title_);
  find("IdText", id_);
  find("ShipHpBar", hpBar_);
}

void NameplateLayout::OnAfterFrame() {
  Nameplate::OnAfterFrame();
  ArrangeNameRow();
  ArrangeLinesBelow();
}

void NameplateLayout::ArrangeNameRow() {
  const float half = WidthOf(*name_) / 2;
  Place(*name_, 0, -kNameLine);
  // The outer edges of the row so far; each part pushes its edge outwards. With a name 2 wide and
  // a tag 0.8 wide, left goes from -1 to -1.97 and the tag's middle lies at -1.57.
  float left = -half, right = half;
  if (const float width = WidthOf(*guildTag_); width > 0) {
    left -= spacing + width;
    Place(*guildTag_, left + width / 2, -kNameLine);
  }
  for (const auto& [picture, side] : badges_) {
    // Sized before it is measured, as the width follows from the height. Flags get their size here
    // too, for ArrangeLinesBelow.
    SetHeight(*picture, side == Side::BeforeId ? kFlagHeight : kBadgeHeight);
    const float width = WidthOf(*picture);
    if (width <= 0) continue;
    if (side == Side::BeforeName) {
      left -= rankSpacing + width;
      Place(*picture, left + width / 2, -kNameLine);
    } else if (side == Side::AfterName) {
      right += bpSpacing + width;
      Place(*picture, right - width / 2, -kNameLine);
    }
  }
}

void NameplateLayout::ArrangeLinesBelow() {
  const float lowered = WidthOf(*title_) > 0 ? kRoomForTitle : 0;
  Place(*title_, 0, -kTitleLine);

  const float id = WidthOf(*id_);
  float all = id;
  for (const auto& [picture, side] : badges_) {
    if (const float width = WidthOf(*picture); side == Side::BeforeId && width > 0) all += width + kFlagGap;
  }
  // Number and flags are centred as one group. A number 1.6 wide with a flag 0.6 wide makes 2.32:
  // the number's middle goes to 0.36, its left edge to -0.44, and the flag fills -1.16 to -0.56.
  Place(*id_, (all - id) / 2, -kIdLine - lowered);
  float left = all / 2 - id;
  for (const auto& [picture, side] : badges_) {
    const float width = WidthOf(*picture);
    if (side != Side::BeforeId || width <= 0) continue;
    left -= kFlagGap + width;
    Place(*picture, left + width / 2, -kIdLine - lowered);
  }
  Place(*hpBar_, 0, -kHpLine - lowered);
}
