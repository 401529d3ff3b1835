#include "common/windows/RewardMessageUI.h"

#include "base/Text.h"
#include "common/windows/KitWindow.h"
#include "ui/TestScreen.h"
#include "ui/UiLabel.h"

namespace {

class RewardMessages : public Screen {
 protected:
  std::vector<std::string> Shown() const {
    std::vector<std::string> texts;
    for (const UiLabel* label : notices.object().GetAllBelow<UiLabel>()) texts.push_back(label->text);
    return texts;
  }
  RewardMessageUI& notices = RewardMessageUI::AddTo(canvas.rect());
};

TEST_F(RewardMessages, StandInLinesForAWhile) {
  notices.ShowNpcReward("Kara Martı", false, 1'234'567, 0, 20);
  notices.ShowKillReward("<b>Ali</b>", 12345);
  EXPECT_THAT(Shown(), testing::ElementsAre("Kara Martı batırdın!", "+1.234.567 Altın +20 EXP",
                                            "<b>Ali</b> oyuncusunu batırdın.", "12345 BP kazandın."));
  notices.ShowNpcReward("Kum", false, 0, 0, 0);
  Frame();
  const auto lines = notices.object().GetAllBelow<UiLabel>();
  EXPECT_EQ(lines[2]->Layout().characters.size(), Utf16Length(lines[2]->text));  // no tag was read
  EXPECT_NEAR(lines[0]->rect().ScreenArea().Center().y - lines[1]->rect().ScreenArea().Center().y, 44, 0.5);
  for (int i = 0; i < 3; ++i) notices.ShowSimple("Altıncı");
  EXPECT_EQ(Shown().size(), 5u);
  EXPECT_EQ(Shown().back(), "Altıncı  ×3");
  EXPECT_EQ(Shown().front(), "+1.234.567 Altın +20 EXP");
  Frame(0.3);
  Frames(14, 0.3);
  EXPECT_THAT(Shown(), testing::IsEmpty());
}

TEST_F(RewardMessages, CelebrateLongerThanTheyTell) {
  RewardMessageUI::Celebrate("Görev tamamlandı: İlk Av", "+800 XP");
  notices.ShowSimple("Haber");
  Frames(15, 0.3);
  ASSERT_EQ(Shown().size(), 1u);
  EXPECT_THAT(Shown().front(), testing::EndsWith("\n+800 XP"));
  Frames(15, 0.3);
  EXPECT_THAT(Shown(), testing::IsEmpty());

  RewardMessageUI::Celebrate("Görev tamamlandı: İlk Av", "+800 XP");
  for (const char* loot : {"1", "2", "3", "4", "5"}) notices.ShowSimple(loot);
  EXPECT_THAT(Shown(), testing::ElementsAre(testing::EndsWith("\n+800 XP"), "2", "3", "4", "5"));
}

TEST_F(RewardMessages, CanBeReadWhenTheyAreLong) {
  std::string news;
  for (int word = 0; word < 30; ++word) news += "Kraken ";
  notices.ShowSimple(news);
  Frame();
  const UiLabel* line = notices.object().GetBelow<UiLabel>();
  EXPECT_LT(line->DrawnArea().Width(), 830);
  EXPECT_GT(line->DrawnArea().Height(), 40);
  Frames(33, 0.3);
  EXPECT_EQ(Shown().size(), 1u);
  Frames(3, 0.3);
  EXPECT_THAT(Shown(), testing::IsEmpty());
}

TEST_F(RewardMessages, ListManyRewardsSideBySide) {
  notices.ShowSimple("Sandık:\n+1 Barut\n+2 Altın");
  notices.ShowSimple("Paket:\n+1 Barut\n+2 Altın\n+3 Yama\n+4 Gülle\n-25 Coin");
  EXPECT_THAT(Shown(),
              testing::ElementsAre("Sandık:\n+1 Barut\n+2 Altın",
                                   "Paket:\n+1 Barut  ·  +2 Altın  ·  +3 Yama  ·  +4 Gülle\n-25 Coin"));
}

class TallWindow : public KitWindow {
  TitlePair Title() const override { return {"Market", "Market"}; }
  Vec2 Size() const override { return {900, 680}; }
  void BuildContent(UiRect&) override {}
};

TEST_F(RewardMessages, CoverNeitherMenusNorTabs) {
  auto& window = scene.Add("Window").Add<TallWindow>();
  window.Open();
  const float top = canvas.rect().ScreenArea().max.y;
  for (const char* news : {"1", "2", "3", "4", "5"}) {
    notices.ShowSimple(news);
    Frames(2);
    const Rect area = notices.Sibling<UiRect>()->ScreenArea();
    EXPECT_GE(area.min.y, KitWindow::UpperEdge(0, input.screenSize.x)) << news;
    EXPECT_LE(area.max.y, top - 62) << news;
    EXPECT_EQ(Shown().back(), news);
  }
  EXPECT_LT(Shown().size(), 5u);
  window.Close();
  Frames(2);
  EXPECT_EQ(Shown().size(), 5u) << "the others have waited";
}

// As windows do on a telephone: they reach up to the menus, and those beside the ship to the middle.
class WindowAtTheLeft : public TallWindow {
  Vec2 Place() const override { return {-430, 105}; }
};

TEST_F(RewardMessages, LeaveTheButtonThatClosesAWindow) {
  scene.Add("Window").Add<WindowAtTheLeft>().Open();
  notices.ShowSimple("Oyuncu bulunamadı ya da çevrimiçi değil: Zork");
  Frames(2);
  const Rect close = scene.FindByName("Close")->Get<UiRect>()->ScreenArea();
  const UiLabel& label = *notices.object().GetBelow<UiLabel>();
  const Rect text = {label.rect().ToScreen(label.DrawnArea().min),
                     label.rect().ToScreen(label.DrawnArea().max)};
  EXPECT_FALSE(text.Overlaps(close));
  EXPECT_GT(text.max.y, close.min.y) << "they lie beside each other";
}

TEST_F(RewardMessages, DoNotComeBackAfterNewerOnes) {
  scene.Add("Window").Add<TallWindow>().Open();
  const std::string bought = "Satın alındı:\n+1 Güverte\n-40.000 İnci",
                    refused = "Yetersiz İnci.\nİnci topla.\n!";
  RewardMessageUI::Celebrate("Görev tamamlandı: İlk Av", "");
  notices.ShowSimple(bought);
  Frames(60);
  EXPECT_THAT(Shown(), testing::ElementsAre(bought));
  notices.ShowSimple(refused);
  Frames(60);
  EXPECT_THAT(Shown(), testing::ElementsAre(refused));
  Frames(60 * 4);
  EXPECT_THAT(Shown(), testing::ElementsAre(testing::HasSubstr("İlk Av"))) << "nobody has seen it yet";
}

TEST_F(RewardMessages, LeaveRoomForAQuestion) {
  UiRect& question = UiRect::Add(canvas.rect(), "Question").Put({0.5f, 1}, {0.5f, 1}, {0, -58}, {560, 300});
  question.object().Add<NoticesBelow>();
  notices.ShowSimple("Haber");
  Frames(2);
  EXPECT_LT(notices.Sibling<UiRect>()->ScreenArea().max.y, question.ScreenArea().min.y);
  question.object().SetActive(false);
  Frames(2);
  EXPECT_GT(notices.Sibling<UiRect>()->ScreenArea().max.y, question.ScreenArea().min.y);
}

}  // namespace
