// Texts that stand in the code in Turkish and English, and the one form in which the server sends texts whose
// language it does not know:
//
//   label.text = HudUi::L("Gemi", "Ship");                                        in the player's language
//   TargetNotice(HudUi::Pack("{0} altın kazandın!", "You won {0} gold!", {"50"}));  unpacked by the client
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/localization/GameLanguage.h"

struct HudUi {
  // Turkish where there is no LocalizationManager, as on a server.
  static GameLanguage Lang();

  // The pair's text in the player's language. Remembers the pair, so that Retranslate can find the text
  // again.
  static std::string L(std::string_view turkish, std::string_view english);
  // English for a language in which the phrase table has no text.
  static std::string In(std::string_view turkish, std::string_view english, GameLanguage language);
  // A text that L gave in one language, in another; also when it was put in capitals. Nothing for any other
  // text.
  static std::optional<std::string> Retranslate(std::string_view shown, GameLanguage from, GameLanguage to);

  // The first character of every packed text, and what separates its parts.
  static constexpr char kPackMark = '\x01';
  // Formats with places "{0}"; the arguments are finished texts. Works on the server.
  static std::string Pack(std::string_view turkish, std::string_view english,
                          const std::vector<std::string>& arguments = {});
  // Any other text comes back as it is.
  static std::string Unpack(std::string_view text);
};
