#include "game/social/view/ChatPanelUI.h"

#include "engine/Preferences.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/TopBarDrawers.h"
#include "game/hud/TopPanelUI.h"
#include "game/social/SocialNet.h"
#include "support/OnScreen.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"
#include "ui/UiScroll.h"
#include "ui/UiTextField.h"

namespace {

using testing::HasSubstr;

class ChatPanel : public Screen {
 protected:
  ChatPanel() { Frame(); }

  static void Hear(const std::string& message, int32_t channel = ChatChannel::General, int64_t id = 0) {
    ChatHistory::Current().AddMessage({.name = "Kara Sakal"}, message, channel, id);
  }
  UiRect& Find(std::string_view name) { return OnScreen<UiRect>(name, Object::Which::All); }
  UiScroll& Lines() { return *Find("Lines").object().Get<UiScroll>(); }
  // The lines that the player sees, from above.
  std::vector<const UiLabel*> Seen() {
    std::vector<const UiLabel*> labels;
    const Rect window = Find("Viewport").ScreenArea();
    for (const UiLabel* label : Lines().content->object().GetAllBelow<UiLabel>()) {
      if (window.Contains(label->rect().ScreenArea().Center())) labels.push_back(label);
    }
    return labels;
  }
  std::string Written() { return Find("Input").object().Get<UiTextField>()->text(); }

  ChatPanelUI& chat = ChatPanelUI::AddTo(canvas.rect());
};

}  // namespace

TEST_F(ChatPanel, KeepsTheLastLinesInSight) {
  chat.Show();
  for (int i = 0; i < 200; ++i) {
    Hear("line " + std::to_string(i));
    Frame();
  }
  EXPECT_EQ(Lines().content->object().children().size(), ChatHistory::MaxMessages);
  EXPECT_THAT(Seen().back()->text, HasSubstr("line 199"));

  Lines().SetPosition({0, 0.5f});
  Frame();
  const std::string read = Seen().front()->text;
  const float place = Seen().front()->rect().ScreenArea().min.y;
  for (int i = 0; i < 10; ++i) Hear("more");
  Frame();
  EXPECT_EQ(Seen().front()->text, read) << "who reads older lines is left alone";
  EXPECT_FLOAT_EQ(Seen().front()->rect().ScreenArea().min.y, place);
}

TEST_F(ChatPanel, TellsOfOtherTabsAndForgetsWhatStaffTakeBack) {
  chat.Show();
  Hear("gone", ChatChannel::Global, 7);
  Hear("stays", ChatChannel::Global, 8);
  Frame(1);
  const auto hasDot = [&](const char* tab) {
    return Find(tab).object().Find("News")->Get<UiImage>()->IsEnabled();
  };
  EXPECT_TRUE(hasDot("Tab3"));
  EXPECT_FALSE(hasDot("Tab1"));
  Click(Find("Tab3"));
  Frame(1);
  EXPECT_FALSE(hasDot("Tab3"));
  EXPECT_EQ(Seen().size(), 2u);
  ChatHistory::Current().RemoveMessages({7, 0});
  Frame();
  ASSERT_EQ(Seen().size(), 1u);
  EXPECT_THAT(Seen()[0]->text, HasSubstr("stays"));
}

TEST_F(ChatPanel, LeadsToWhispersAndGuildMatesWhileItIsClosed) {
  TopPanelUI::AddTo(canvas.rect());
  ChatPanelUI::AddTo(canvas.rect());
  const auto hasDot = [&] {
    Frames(60);
    return Find("Group_Social").object().FindBelow("News")->Get<UiImage>()->IsEnabled();
  };
  Hear("to all");
  EXPECT_FALSE(hasDot());
  for (const bool isWhisper : {false, true}) {
    isWhisper ? ChatHistory::Current().AddWhisperMessage(ChatHistory::Line::WhisperReceived, {}, "psst")
              : Hear("to mates", ChatChannel::Guild);
    EXPECT_TRUE(hasDot()) << isWhisper;
    TopBarDrawers::Press("ChatButton");
    EXPECT_FALSE(hasDot()) << isWhisper;
    TopBarDrawers::Press("ChatButton");
  }
}

TEST_F(ChatPanel, TellsTheBannedWhyAndNothingElse) {
  chat.Show();
  Hear("hello");
  ChatHistory::Current().ShowBanLockScreen("banned");
  Hear("are you there?");
  ChatHistory::Current().AddSystemMessage("news");
  Frame();
  ASSERT_EQ(Seen().size(), 1u);
  EXPECT_EQ(Seen()[0]->text, "banned");
  EXPECT_FALSE(Find("Input").object().Get<UiTextField>()->isInteractable);

  ChatHistory::Current().BeginSession(7);
  Hear("welcome back");
  Frame();
  ASSERT_EQ(Seen().size(), 1u);
  EXPECT_THAT(Seen()[0]->text, HasSubstr("welcome back"));
  EXPECT_TRUE(Find("Input").object().Get<UiTextField>()->isInteractable);
}

TEST_F(ChatPanel, LeavesEnterToWhoeverSavesTheLayout) {
  HudLayout::AddTo(canvas.rect());
  auto& editor = HudConfigManager::AddTo(canvas.rect());
  chat.Show();
  Interface::Current().Select(nullptr);
  Frame();
  editor.StartConfiguring();
  Frame();
  Key("Enter");
  EXPECT_FALSE(HudConfigManager::IsConfiguring());
  EXPECT_FALSE(input.isTyping);
  Key("Enter");
  EXPECT_TRUE(input.isTyping);
}

TEST_F(ChatPanel, NamesAreThereToBeClickedAndWordsToBeCopied) {
  chat.Show();
  Hear("</noparse>all <b>hands");
  Frame();
  const UiLabel& line = *Seen()[0];
  const auto place = [&](size_t character) {
    const auto& at = line.Layout().characters[character];
    return line.rect().ToScreen(line.rect().Area().min + at.pen + Vec2{at.advance / 2, 2});
  };
  Click(place(3));
  EXPECT_EQ(Written(), "/w Kara Sakal ");
  for (const char* letter : {"h", "i"}) {
    input.PressKey(letter);
    input.Type(letter);
    Frame();
  }
  EXPECT_EQ(Written(), "/w Kara Sakal hi") << "the keyboard is there";

  const std::string before = line.text;
  Press(place(22));  // "Kara Sakal: </noparse>all <b>hands"
  MoveTo(place(30));
  Release();
  EXPECT_NE(line.text, before);
  EXPECT_EQ(line.Layout().characters.size(), 34u) << "no tag shows";
  input.PressKey("LeftControl");
  Key("C");
  EXPECT_EQ(input.ClipboardText(), "all <b>ha");
  Click(place(30));
  EXPECT_EQ(line.text, before);
}

TEST_F(ChatPanel, IsAsLargeAsThePlayerLeftIt) {
  chat.Show();
  Frame();
  const auto size = [&] { return Find("ChatPanel").sizeDelta; };
  const Vec2 built = size();
  const auto draw = [&](Vec2 way) {
    const Vec2 handle = Find("ResizeHandle").ScreenArea().Center();
    Press(handle);
    MoveTo(handle + way);
    Release();
  };
  draw({-200, 100});
  EXPECT_EQ(size(), built + Vec2(0, 100));
  Click(Find("ResizeHandle"));
  EXPECT_EQ(size(), built);
  Click(Find("ResizeHandle"));
  EXPECT_EQ(size(), built + Vec2(0, 100));
  draw({5000, 5000});
  EXPECT_EQ(size(), Vec2(1200, 800));

  canvas.object().Destroy();
  ChatPanelUI::AddTo(UiCanvas::AddOverScreen(scene, "Next").rect()).Show();
  Frame();
  EXPECT_EQ(size(), Vec2(1200, 800));
}

TEST_F(ChatPanel, GrowsAwayFromItsCornerAndCoversNoOtherPanelAtOnePress) {
  HudLayout::AddTo(canvas.rect());
  UiRect& bars = UiRect::Add(canvas.rect(), "Bars").Put({0, 0}, {0, 0}, {600, 12}, {400, 150});
  bars.object().Add<MovablePanel>("hotbar", "", "");
  program.preferences.SetFloat("ChatPanel_Width", 760);  // from when it did
  program.preferences.SetFloat("ChatPanel_Height", 480);
  Frame();
  chat.Show();
  Frame();
  const auto area = [&] { return Find("ChatPanel").ScreenArea(); };
  const Rect large = area();
  EXPECT_LT(large.max.x, bars.ScreenArea().min.x);
  Click(Find("ResizeHandle"));
  const Rect small = area();
  EXPECT_LT(small.Width(), large.Width());
  Click(Find("ResizeHandle"));
  EXPECT_EQ(area(), large);
  Click(Find("ResizeHandle"));
  bars.anchoredPosition.x = 400;  // under the rim of the smallest chat
  Click(Find("ResizeHandle"));
  EXPECT_EQ(area().Size(), Vec2(small.Width(), large.Height()));
  bars.anchoredPosition.x = 600;
  Click(Find("ResizeHandle"));
  Click(Find("ResizeHandle"));

  Find("ChatPlace").Put({1, 1}, {1, 1}, {-12, -50}, Find("ChatPlace").sizeDelta);
  const Vec2 corner = Find("ChatPlace").ScreenArea().max;
  Frame();
  EXPECT_EQ(area().max, corner);
  EXPECT_EQ(area().Size(), large.Size());
  Click(Find("ResizeHandle"));
  EXPECT_EQ(area().max, corner);
  EXPECT_EQ(area().Size(), small.Size());
}
