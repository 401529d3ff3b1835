#include <gtest/gtest.h>

#include "Translated.h"
#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/localization/LanguagePickers.h"
#include "common/windows/TooltipUI.h"
#include "ui/UiCanvas.h"
#include "ui/UiDropdown.h"

namespace {

class Labels : public testing::Test {
 protected:
  UiLabel& AddLabel(std::string text) {
    UiLabel& label = UiRect::Add(canvas.rect(), "Label").object().Add<UiLabel>();
    label.text = std::move(text);
    return label;
  }
  std::string Keyed(std::string key, std::string fallback) {
    UiLabel& label = AddLabel("scene");
    auto& text = label.object().Add<LocalizedText>();
    text.key = std::move(key);
    text.turkishFallback = std::move(fallback);
    text.ShowLanguage();
    return label.text;
  }
  static void Choose(GameLanguage language) { LocalizationManager::Instance()->SetLanguage(language); }

  Translated game{GameLanguage::Turkish};
  UiCanvas& canvas = UiCanvas::AddOverScreen(game.program.scene, "Hud");
};

TEST_F(Labels, WithAKeyWithoutTextShowTheFallbackOrStay) {
  EXPECT_EQ(Keyed("NO_SUCH_KEY", "Yedek"), "Yedek");
  EXPECT_EQ(Keyed("NO_SUCH_KEY", " "), "scene");
}

TEST_F(Labels, FollowTheLanguage) {
  UiLabel& ship = AddLabel(HudUi::L("Gemi", "Ship"));
  UiLabel& hidden = AddLabel(HudUi::L("Gemi", "Ship"));
  UiLabel& captain = AddLabel("Gemi");
  captain.style.readsTags = false;
  for (UiLabel* label : {&ship, &hidden, &captain}) LiveText::Track(*label);
  auto& hint = ship.object().Add<ItemTooltipTrigger>();
  hint.SetContent(HudUi::L("Gemi", "Ship"), "Ömer");
  const auto tip = [] { return LocalizationManager::L("WARBOARD_TIP", ""); };
  auto& keyed = captain.object().Add<ItemTooltipTrigger>();
  keyed.SetContent("", tip());
  hidden.object().SetActive(false);
  Choose(GameLanguage::German);
  EXPECT_EQ(ship.text, "Schiff");
  EXPECT_EQ(hint.title + hint.body, "SchiffÖmer");
  EXPECT_EQ(keyed.body, tip());
  EXPECT_EQ(hidden.text, "Gemi");
  EXPECT_EQ(captain.text, "Gemi");
  hidden.object().SetActive(true);
  EXPECT_EQ(hidden.text, "Schiff");

  ship.text = "Gemi";  // a German text by now, so no pair fits
  Choose(GameLanguage::English);
  EXPECT_EQ(ship.text, "Gemi");
}

TEST_F(Labels, LetThePlayerChoose) {
  Choose(GameLanguage::French);
  UiDropdown& list = UiDropdown::Add(canvas.rect(), "Languages");
  list.object().Add<LanguageDropdownUI>();
  UiButton& german = UiRect::Add(canvas.rect(), "German").object().Add<UiButton>();
  Object& germanMark = canvas.object().AddChild("German mark");
  Object& romanianMark = canvas.object().AddChild("Romanian mark");
  canvas.object().Build("Buttons", [&](Object& object) {
    object.Add<LanguageSelectionUI>().entries = {{GameLanguage::German, german, germanMark},
                                                 {GameLanguage::Romanian, {}, romanianMark}};
  });
  game.program.RunFrame();
  EXPECT_EQ(list.options().at(static_cast<size_t>(list.value())), "Français");
  EXPECT_FALSE(germanMark.IsActive());

  german.Press();
  EXPECT_TRUE(germanMark.IsActive());
  list.Set(static_cast<int>(GameLanguage::Romanian));
  EXPECT_EQ(LocalizationManager::Instance()->CurrentLanguage(), GameLanguage::Romanian);
  EXPECT_FALSE(germanMark.IsActive());
  EXPECT_TRUE(romanianMark.IsActive());
}

}  // namespace
