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

#include "base/Color.h"
#include "common/localization/GameLanguage.h"
#include "engine/Event.h"
#include "render/Sprite.h"
#include "render/text/TextStyle.h"

class Object;
class UiButton;
class UiImage;
class UiLabel;
class UiRect;

struct HudUi {
  // Turkish where there is no LocalizationManager, as on a server.
  static GameLanguage Lang();

  // The pair's text in the player's language. Remembers the pair, so that Retranslate can find the text
  // again.
  static std::string L(std::string_view turkish, std::string_view english);
  // English for a language in which the phrase table has no text.
  static std::string In(std::string_view turkish, std::string_view english, GameLanguage language);
  // For headings: the Turkish i keeps its dot.
  static std::string Capitals(std::string_view text, GameLanguage language = Lang());
  // "%12" in Turkish, "12%" in all others.
  static std::string Percent(std::string_view number);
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

  // ---- The play screen's colours
  static constexpr Color Navy = {0.05f, 0.10f, 0.20f, 1};
  static constexpr Color NavyDeep = {0.03f, 0.06f, 0.13f, 0.96f};
  static constexpr Color TextColor = {0.93f, 0.95f, 1.00f, 1};
  static constexpr Color SubText = {0.62f, 0.68f, 0.78f, 1};
  static constexpr Color Gold = {0.92f, 0.82f, 0.56f, 1};
  static constexpr Color Accent = {0.33f, 0.72f, 0.95f, 1};

  // ---- Its elements. Sprites are named below "HudV2/"; a missing or unnamed one leaves a plain colour
  static SpritePtr Sprite(std::string_view name);
  static UiImage& Img(std::string name, UiRect& parent, std::string_view sprite, Color color,
                      bool sliced = false, bool takesPointer = false);
  // In one line that ends in "…" when it is too long. A text of L follows the language by itself.
  static UiLabel& Txt(std::string name, UiRect& parent, std::string text, float size, Color color,
                      TextAlign align = {});
  static UiButton& Btn(std::string name, UiRect& parent, std::string_view sprite, Color baseColor,
                       OwnedCall onClick = {});
  // The colours of a button's states, from its base colour.
  static void Tint(UiButton& button, Color baseColor);
  // Neither seen nor touched, but still at work.
  static void Conceal(Object& object);
};
