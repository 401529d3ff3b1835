// A line of the chat as the window shows it, in the player's language. What players wrote stands in it letter
// by letter, and each captain's name is a link that holds it.
#pragma once

#include <string>

#include "game/social/ChatHistory.h"

std::string ChatLineText(const ChatHistory::Line& line);
