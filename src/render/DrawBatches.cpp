/*
 * Joins items that can share one driver call into groups, then copies their indices out group by
 * group, so that each batch is one unbroken run. The first pass links the items of a group by
 * number through nextItem_, where kNone ends the chain; the second walks these chains. The batches
 * point into the list's own items, so the list must outlive them and stay unchanged.
 */
#include "render/DrawBatches.h"

#include <algorithm>

namespace {

constexpr uint32_t kNone = UINT32_MAX;
// How many groups back a thing may move. Farther ones rarely match and cost time.
constexpr size_t kReach = 40;

bool LookAlike(const DrawList::Item& a, const DrawList::Item& b) {
  return a.texture == b.texture && a.overlay == b.overlay && a.clip == b.clip && a.material == b.material;
}

}  // namespace

DrawBatches::Group* DrawBatches::FindGroup(const DrawList& list, const DrawList::Item& item,
                                           const Rect& bounds) {
  const size_t reach = std::min(groups_.size(), kReach);
  for (size_t back = 1; back <= reach; ++back) {
    Group& group = groups_[groups_.size() - back];
    if (LookAlike(list.items()[group.firstItem], item)) return &group;
    // Joining a group still farther back would draw the item under this one, which it has to
    // cover. The match is tested first because joining this very group keeps the two in order.
    if (group.bounds.Overlaps(bounds)) return nullptr;
  }
  return nullptr;
}

void DrawBatches::Make(const DrawList& list) {
  const auto& items = list.items();
  groups_.clear();
  nextItem_.assign(items.size(), kNone);
  for (uint32_t i = 0; i < items.size(); ++i) {
    if (items[i].indexCount == 0) continue;
    const Rect bounds = list.Bounds(items[i]);
    if (Group* group = FindGroup(list, items[i], bounds)) {
      group->bounds = group->bounds.Including(bounds.min).Including(bounds.max);
      nextItem_[group->lastItem] = i;
      group->lastItem = i;
    } else {
      groups_.push_back({bounds, i, i});
    }
  }

  batches_.clear();
  indices_.clear();
  for (const Group& group : groups_) {
    const auto first = static_cast<uint32_t>(indices_.size());
    for (uint32_t i = group.firstItem; i != kNone; i = nextItem_[i]) {
      const auto from = list.indices().begin() + items[i].firstIndex;
      indices_.insert(indices_.end(), from, from + items[i].indexCount);
    }
    batches_.push_back({&items[group.firstItem], first, static_cast<uint32_t>(indices_.size()) - first});
  }
}
