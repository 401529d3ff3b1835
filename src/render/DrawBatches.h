// Puts things of a draw list that look alike into one call of the graphics driver. Something may be drawn
// earlier than its place in the list, but never before what it overlaps.
#pragma once

#include <vector>

#include "render/DrawList.h"

class DrawBatches {
 public:
  struct Batch {
    const DrawList::Item* look;  // the first of them; the others share texture, material and clip
    uint32_t firstIndex, indexCount;
  };

  void Make(const DrawList& list);
  const std::vector<Batch>& batches() const { return batches_; }
  // In the order of the batches.
  const std::vector<uint32_t>& indices() const { return indices_; }

 private:
  struct Group {
    Rect bounds;
    uint32_t firstItem, lastItem;
  };
  Group* FindGroup(const DrawList& list, const DrawList::Item& item, const Rect& bounds);

  std::vector<Group> groups_;
  std::vector<uint32_t> nextItem_;  // of the same group
  std::vector<Batch> batches_;
  std::vector<uint32_t> indices_;
};
