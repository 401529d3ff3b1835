// The elements of the trophy room that a probe uses; null for one that is not on the screen.
#pragma once

#include <string>
#include <string_view>

class Object;

struct TrophyRoom {
  static Object* Shelf(std::string_view shelfId);
  static Object* Slot(std::string_view shelfId, int slot);
  // Of the list, where a trophy is dragged from.
  static Object* Row(const std::string& trophyId);
  // The button that buys or improves a slot, or a trophy.
  static Object* RaiseButton(const Object* element);
};
