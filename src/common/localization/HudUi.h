// Texts that stand in the code in Turkish and English, and the one form in which the server sends texts whose
// language it does not know:
//
//   label.text = HudUi::L("Gemi", "Ship");                                        in the player's language
//   TargetNotice(HudUi::Pack("{0} altın kazandın!", "You won {0} gold!", {"50"}));  unpacked by the client
//
// The other six languages stand in the phrase table; the build says what is missing there. The play screen's
// elements have the same name: common/windows/HudElements.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/localization/GameLanguage.h"

namespace HudUi {

// Turkish where there is no LocalizationManager, as on a server.
GameLanguage Lang();

// The pair's text in the player's language. Remembers the pair, so that Retranslate can find the text again.
std::string L(std::string_view turkish, std::string_view english);
// English for a language in which the phrase table has no text.
std::string In(std::string_view turkish, std::string_view english, GameLanguage language);
// For headings: the Turkish i keeps its dot.
std::string Capitals(std::string_view text, GameLanguage language = Lang());
// "%12" in Turkish, "12 %" in German and French, "12%" in all others.
std::string Percent(std::string_view number);
// What of it stands behind the number.
std::string PercentSign();
// ": ", in French with a blank on both sides.
std::string Colon();
// A text that L gave in one language, in another; also when it was put in capitals. Nothing for any other
// text.
std::optional<std::string> Retranslate(std::string_view shown, GameLanguage from, GameLanguage to);

// The first character of every packed text, and what separates its parts.
constexpr char kPackMark = '\x01';
// Formats with places "{0}"; the arguments are finished texts. Works on the server.
std::string Pack(std::string_view turkish, std::string_view english,
                 const std::vector<std::string>& arguments = {});
// A text that nobody translates any more, such as one that the client has put together. Without this, a name
// in it that is a word of the game would become that word.
std::string Finished(std::string text);
// Any other text comes back as it is.
std::string Unpack(std::string_view text);

}  // namespace HudUi
