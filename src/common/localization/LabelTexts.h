// Texts of labels that follow the player's language by themselves. The components sit on the label's object.
#pragma once

#include <optional>

#include "common/localization/FollowsLanguage.h"
#include "common/localization/GameLanguage.h"
#include "ui/UiLabel.h"

// Shows the text of a key. A key without a text leaves the label as it is.
class LocalizedText : public FollowsLanguage {
 public:
  std::string key, turkishFallback;
  // On a label that has none yet.
  static void Track(UiLabel& label, std::string key, std::string turkish);

  void ShowLanguage() override;
};

// Keeps the text that HudUi::L gave in step with the language. Any other text stays, and so does a label that
// reads no tags: it shows what players wrote, and captain "Gemi" is called so in every language.
//
//   label.text = HudUi::L("Gemi", "Ship");
//   LiveText::Track(label);
class LiveText : public FollowsLanguage {
 public:
  // What the label shows is in the current language. Call it again after a new text.
  static void Track(UiLabel& label);

  void OnCreate() override;
  void ShowLanguage() override;

 private:
  std::optional<GameLanguage> shown_;
};
