#include "common/windows/DraggablePanel.h"
#include "common/windows/HudBanner.h"
#include "common/windows/HudBarFill.h"
#include "common/windows/HudElements.h"
#include "common/windows/IconAutoFit.h"
#include "common/windows/TooltipUI.h"
#include "ui/TestScreen.h"

namespace {

class PlayScreenParts : public Screen {
 protected:
  UiLabel& AddText(std::string text) { return HudUi::Txt("Notice", canvas.rect(), std::move(text), 21, {}); }
};

TEST_F(PlayScreenParts, TooltipsWaitFollowAndStayOnTheScreen) {
  TooltipUI& tooltip = TooltipUI::AddTo(canvas.rect());
  UiImage& slot = HudUi::Img("Slot", canvas.rect(), "", {}, false, true);
  slot.rect().Put({1, 0}, {1, 0}, {}, {100, 100});
  slot.object().Add<ItemTooltipTrigger>().SetContent(" ", "Hasar: 100\nMenzil: 12");
  const Vec2 corner = {1900, 20};

  MoveTo(corner);
  Frame(0.05);
  MoveTo({5, 5});
  Frame(0.2);
  EXPECT_FALSE(tooltip.IsVisible());
  MoveTo(corner);
  Frame(0.2);
  ASSERT_TRUE(tooltip.IsVisible());
  const UiRect& box = *tooltip.object().Get<UiRect>();
  EXPECT_NEAR(box.ScreenArea().max.x, 1920, 0.01);
  EXPECT_NEAR(box.ScreenArea().min.y, corner.y + 18, 0.01)
      << "above the pointer where there is no room below";
  const UiLabel& body = *box.object().FindBelow("Body")->Get<UiLabel>();
  EXPECT_NEAR(box.Size().y, 34 + body.PreferredHeight(256) + 12, 0.01);
  EXPECT_FALSE(box.object().FindBelow("Title")->IsActive());
  slot.object().Get<ItemTooltipTrigger>()->SetContent("Gülle", "");
  EXPECT_EQ(box.object().FindBelow("Title")->Get<UiLabel>()->text, "Gülle")
      << "the slot holds something else now";
  slot.object().SetActive(false);
  EXPECT_FALSE(tooltip.IsVisible());
}

TEST_F(PlayScreenParts, TooltipsStandAboveTheFingerThatAsks) {
  const TooltipUI& tooltip = TooltipUI::AddTo(canvas.rect());
  UiImage& slot = HudUi::Img("Slot", canvas.rect(), "", {}, false, true);
  slot.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {}, {100, 100});
  slot.object().Add<ItemTooltipTrigger>().SetContent("Gülle", "");
  std::vector<Finger>& fingers = Input::Current().fingers;
  fingers = {{.id = 1, .at = {50, 50}, .wentDown = true}, {.id = 2, .at = {960, 540}, .wentDown = true}};
  Frame(0.2);
  Frame(0.2);
  ASSERT_TRUE(tooltip.IsVisible());
  const Rect box = tooltip.object().Get<UiRect>()->ScreenArea();
  EXPECT_NEAR(box.min.x, 960 + 18, 0.01);
  EXPECT_NEAR(box.min.y, 540 + 18, 0.01);
  fingers.back().wentUp = true;
  Frame(0.1);
  EXPECT_FALSE(tooltip.IsVisible());
}

TEST_F(PlayScreenParts, TooltipsOfABarStandAboveAllBars) {
  const TooltipUI& tooltip = TooltipUI::AddTo(canvas.rect());
  UiRect* bars[2] = {};
  for (int i = 0; i < 2; ++i) {
    bars[i] = &HudUi::Img("Bar", canvas.rect(), "", {}, false, true).rect();
    bars[i]->Put({0.5f, 0}, {0.5f, 0}, {0, 90.0f * static_cast<float>(i)}, {600, 84});
    bars[i]->object().Add<TooltipsAbove>();
  }
  bars[0]->object().Add<ItemTooltipTrigger>().SetContent("Saldır", "");
  MoveTo({900, 40});
  Frame(0.2);
  Frame(0.2);
  ASSERT_TRUE(tooltip.IsVisible());
  EXPECT_GT(tooltip.object().Get<UiRect>()->ScreenArea().min.y, bars[1]->ScreenArea().max.y);
}

TEST_F(PlayScreenParts, BannersFitTheirTexts) {
  UiLabel& text = AddText("!");
  UiImage* plate = HudBanner::Plate(&text, HudBanner::GoldAccent);
  EXPECT_EQ(plate->rect().Size().x, 220);
  EXPECT_LT(plate->object().SiblingIndex(), text.object().SiblingIndex());
  text.text = "Denizlerin yeni hâkimi belli oldu: Şimşek Ömer";
  EXPECT_EQ(HudBanner::Plate(&text, HudBanner::RedAccent), plate);
  EXPECT_NEAR(plate->rect().Size().x, text.PreferredSize().x + 150, 0.01);

  UiRect* line = HudBanner::WrapLine(&AddText("Liman açıldı"), HudBanner::GoldAccent, HudBanner::GoldAccent);
  Frame(0.09);
  EXPECT_NEAR(line->object().localScale().x, 1.18 - 0.18 * 0.75, 1e-4);
  Frame(0.1);
  EXPECT_EQ(line->object().localScale(), (Vec2{1, 1}));
  const std::span<const uint8_t> pixels = HudBanner::Band()->texture->Pixels();
  EXPECT_THAT(pixels.subspan((2 * 256 + 128) * 4, 4), testing::ElementsAre(250, 209, 107, 242));
}

TEST_F(PlayScreenParts, BarsShrinkSoftly) {
  UiImage& image = HudUi::Img("Fill", canvas.rect(), "", {});
  image.rect().sizeDelta = {1, 20};
  image.filled = 0.5f;
  HudBarFill& fill = image.object().Add<HudBarFill>();
  fill.Init(200);
  EXPECT_EQ(image.rect().Size().x, 100);
  image.filled = 0;
  Frame();
  EXPECT_GT(image.rect().Size().x, 70);
  Frames(60);
  EXPECT_EQ(image.rect().Size().x, 20);
  EXPECT_FALSE(image.IsEnabled());
}

TEST_F(PlayScreenParts, IconsLoseTheirMargin) {
  std::vector<uint8_t> pixels(10 * 10 * 4, 0);
  for (const int at : {22, 67}) pixels[static_cast<size_t>(at) * 4 + 3] = 255;
  const SpritePtr icon = Sprite::Whole(std::make_shared<Texture>(10, 10, std::move(pixels)));
  const SpritePtr cut = IconAutoFit::GetTrimmedSprite(icon);
  EXPECT_EQ(cut->area, (Rect{{2, 2}, {8, 7}}));
  EXPECT_EQ(IconAutoFit::GetTrimmedSprite(icon), cut);
  const SpritePtr empty = Sprite::Whole(std::make_shared<Texture>(4, 4));
  EXPECT_EQ(IconAutoFit::GetTrimmedSprite(empty), empty);
}

TEST_F(PlayScreenParts, PanelsKeepAPartOnTheScreen) {
  UiRect& panel = HudUi::Img("Panel", canvas.rect(), "", {}, false, true).rect();
  UiImage& grip = HudUi::Img("Grip", panel, "", {}, false, true);
  grip.object().Add<DraggablePanel>();
  const Vec2 middle = panel.ScreenArea().Center();
  Press(middle);
  MoveTo(middle + Vec2{30, 0});
  EXPECT_EQ(panel.anchoredPosition, (Vec2{30, 0}));
  MoveTo({-500, middle.y});
  EXPECT_NEAR(panel.ScreenArea().max.x, 40, 0.01);
}

}  // namespace
