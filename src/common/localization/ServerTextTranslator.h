// The server writes to players in Turkish, or packs a text with its English (HudUi::Pack). This brings either
// into the player's language. Everything that shows a text of the server passes it through Translate.
#pragma once

#include <string>
#include <string_view>

struct ServerTextTranslator {
  // A text that nobody knows comes back as it is. Never fails.
  static std::string Translate(std::string_view text);

  // Learns the game's texts, mostly on a worker, so that the first message does not hold up a frame.
  static void PrewarmAsync();
};
