// What a player writes for others to read: a description, a message, a name. A command cleans it before it is
// checked, kept or sent:
//
//   text = PlayerText(text, 200);
//
// Control characters and line breaks become blanks, and "<" a sign that begins no tag of a label. At most so
// many UTF-16 units stay. Captains' own names have stricter rules (PlayerNames.h).
#pragma once

#include <string>
#include <string_view>

std::string PlayerText(std::string_view text, size_t most);
