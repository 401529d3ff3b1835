#include "game/sea/NameplateLayout.h"

#include "engine/Object.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

namespace {

constexpr float kBadgeHeight = 0.7f, kFlagHeight = 0.42f, kFlagGap = 0.12f;
// The middle of each line, down from the plate's upper edge.
constexpr float kNameLine = 0.28f, kTitleLine = 0.84f, kIdLine = 0.86f, kHpLine = 1.3f;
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
  if (picture.sprite) picture.size = picture.sprite->Size() * (height / picture.sprite->Size().y);
}

}  // namespace

void NameplateLayout::OnCreate() {
  const auto find = [this]<class Part>(const char* name, Part*& part) {
    part = object().Find(name)->Get<Part>();
  };
  find("NameText", name_);
  find("GuildTag", guildTag_);
  find("TitleText", title_);
  find("IdText", id_);
  find("RankIcon", rankIcon_);
  find("BPIcon", bpIcon_);
  find("FlagIcon", flag_);
  find("ShipHpBar", hpBar_);
}

void NameplateLayout::OnAfterFrame() {
  Nameplate::OnAfterFrame();
  ArrangeNameRow();
  ArrangeLinesBelow();
}

void NameplateLayout::ArrangeNameRow() {
  SetHeight(*rankIcon_, kBadgeHeight);
  SetHeight(*bpIcon_, kBadgeHeight);
  const float half = WidthOf(*name_) / 2;
  Place(*name_, 0, -kNameLine);
  float left = -half;
  if (const float width = WidthOf(*guildTag_); width > 0) {
    left -= spacing + width;
    Place(*guildTag_, left + width / 2, -kNameLine);
  }
  Place(*rankIcon_, left - rankSpacing - WidthOf(*rankIcon_) / 2, -kNameLine);
  Place(*bpIcon_, half + bpSpacing + WidthOf(*bpIcon_) / 2, -kNameLine);
}

void NameplateLayout::ArrangeLinesBelow() {
  const float lowered = WidthOf(*title_) > 0 ? kRoomForTitle : 0;
  Place(*title_, 0, -kTitleLine);

  SetHeight(*flag_, kFlagHeight);
  const float flag = WidthOf(*flag_), id = WidthOf(*id_), both = flag > 0 ? flag + kFlagGap + id : id;
  Place(*flag_, (flag - both) / 2, -kIdLine - lowered);
  Place(*id_, (both - id) / 2, -kIdLine - lowered);
  Place(*hpBar_, 0, -kHpLine - lowered);
}
