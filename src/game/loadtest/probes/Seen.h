// Finds elements as a player does: only what is on the screen, by names. Each name of a path lies anywhere
// below the one before it:
//
//   co_await bot.Click("TrophyRoomPanelUI/Missions/Claim");
#pragma once

#include <string>
#include <string_view>
#include <vector>

class Object;

struct Seen {
  // In their order on the screen.
  static std::vector<Object*> All(std::string_view path);
  // Null when there are fewer.
  static Object* Find(std::string_view path, size_t number = 0);
  // One that takes a click now.
  static bool CanPress(std::string_view path, size_t number = 0);
  // All texts of an element, with blanks between them; "" for none.
  static std::string Read(const Object* element);
  // What the captain was told last.
  static std::string NewestNotice();
};
