#include "game/sea/ships/Ship3DSpriteSet.h"

#include <cmath>
#include <map>

#include "engine/ProgramLocal.h"

namespace {

// What has only four pictures shows them from the corners. What points straight between two of them keeps to
// the first.
constexpr const char* kCornerViews[] = {"right", "up", "left", "down"};
constexpr float kFirstCorner = 45.01f;
constexpr int kHeadings = 16;

const ProgramLocal<std::map<std::string, Ship3DSpriteSet>> loaded;

}  // namespace

const Ship3DSpriteSet& Ship3DSpriteSet::Of(const std::string& look) {
  return loaded->try_emplace(look, look).first->second;
}

Ship3DSpriteSet::Ship3DSpriteSet(std::string look) : look_(std::move(look)), live_("Models3D/" + look_) {
  const bool hasCorners = Sprites::Exists(look_ + '#' + kCornerViews[0]);
  const auto load = [&](Frames& frames, const std::string& sheet) {
    for (int view = 0; !hasCorners && view < kHeadings; ++view) {
      frames.push_back(Sprites::LoadOrStandIn(sheet + std::to_string(view)));
    }
    for (const char* view : kCornerViews) {
      if (hasCorners) frames.push_back(Sprites::LoadOrStandIn(sheet + view));
    }
  };
  load(frames_, look_ + '#');
  if (Sprites::Exists(look_ + "#d" + (hasCorners ? kCornerViews[0] : "0")))
    load(damagedFrames_, look_ + "#d");
  if (hasCorners) firstAngle_ = kFirstCorner;
  hasLive_ = Models::Exists(live_);
}

const Ship3DSpriteSet::Frames& Ship3DSpriteSet::GetFrames(bool damaged) const {
  return damaged && damagedFrames_.size() == frames_.size() ? damagedFrames_ : frames_;
}

const SpritePtr& Ship3DSpriteSet::FrameAt(bool damaged, float degrees) const {
  const Frames& frames = GetFrames(damaged);
  const auto count = static_cast<double>(frames.size());
  const double turns = (degrees - firstAngle_) / 360.0;
  return frames[static_cast<size_t>(std::nearbyint((turns - std::floor(turns)) * count)) % frames.size()];
}

ModelPtr Ship3DSpriteSet::Live(bool damaged) const {
  if (!hasLive_) return nullptr;
  const ModelPtr torn = damaged ? Models::Load(live_ + "_damaged") : nullptr;
  return torn ? torn : Models::Load(live_);
}
