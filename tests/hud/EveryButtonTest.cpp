// Somebody who presses whatever can be pressed, in each window of a captain who owns a lot.
#include <atomic>
#include <map>
#include <random>

#include "base/Log.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/KitWindow.h"
#include "support/RichCaptain.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"

namespace {

// With a data folder, because some buttons of the staff make folders in it.
class CuriousPlayer : TemporaryFolder, public Screen {
 protected:
  CuriousPlayer() : Screen(path()) { ComeRich(); }

  void PressAll(KitWindow& window) {
    constexpr int kPatience = 300;
    for (int i = 0; i < kPatience; ++i) {
      if (!window.IsOpen()) window.Open();
      Sail(0.2);
      UiControl* control = Choose();
      if (!control) return;
      path_ += " > " + control->object().name();
      PressAt(control->rect().ScreenArea().Center(), chance_() % 4 == 0 ? 1 : 0);
      ExpectAllIsWell();
      if (HasFailure()) return;
    }
  }

  // What lies on top, and was not yet tried often.
  UiControl* Choose() {
    constexpr int kOfAKind = 12;
    std::vector<std::pair<UiControl*, std::string>> there;
    for (UiControl* control : scene.All<UiControl>()) {
      const Object& object = control->object();
      const std::string kind =
          object.parent()->name() + "/" + object.name().substr(0, object.name().find('_'));
      const auto hits = Interface::Current().HitsAt(control->rect().ScreenArea().Center());
      const bool isOnTop = !hits.empty() && (hits.front() == &object || hits.front()->IsBelow(object));
      if (isOnTop && control->AcceptsInput() && !LeavesTheGame(object.name()) && pressed_[kind] < kOfAKind)
        there.emplace_back(control, kind);
    }
    if (there.empty()) return nullptr;
    const auto& [control, kind] = there[chance_() % there.size()];
    ++pressed_[kind];
    return control;
  }
  static bool LeavesTheGame(std::string_view name) {
    return name == "LogoutButton" || name == "WhatsApp" || name == "Facebook";
  }

  void PressAt(Vec2 pixel, int button) {
    input.mouse = pixel;
    Frame();
    input.PressButton(button);
    Frame();
    input.ReleaseButton(button);
    Sail(0.3);
  }

  void ExpectAllIsWell() {
    EXPECT_EQ(errors_, 0) << path_;
    for (const UiRect* rect : scene.All<UiRect>()) {
      if (rect->object().name() != "Window" && rect->object().name() != "Box") continue;
      EXPECT_TRUE(Rect({}, input.screenSize).Grown(1).Contains(rect->ScreenArea().min)) << path_;
      EXPECT_TRUE(Rect({}, input.screenSize).Grown(1).Contains(rect->ScreenArea().max)) << path_;
    }
  }

  // Escape closes them one by one, and then all windows.
  int Layers() const {
    return (KitWindow::OpenCount() > 0) + static_cast<int>(scene.All<TakesEscape>().size()) +
           static_cast<int>(InputBlocker::IsTyping());
  }
  void LeaveByEscape() {
    for (int layers = Layers(); layers > 0; --layers) {
      ASSERT_EQ(Layers(), layers) << path_;
      Key("Escape");
      Sail(0.2);
    }
  }

  std::string path_;
  std::atomic<int> errors_ = 0;
  std::map<std::string, int> pressed_;
  std::mt19937 chance_{1};
  LogListener listener_{[this](LogLevel level, std::string_view) { errors_ += level == LogLevel::Error; }};
};

}  // namespace

TEST_F(CuriousPlayer, BreaksNothing) {
  for (KitWindow* window : scene.All<KitWindow>()) window->Close();
  for (KitWindow* window : scene.All<KitWindow>()) {
    path_ = window->TypeName();
    PressAll(*window);
    LeaveByEscape();
    if (HasFailure()) return;
  }
}
