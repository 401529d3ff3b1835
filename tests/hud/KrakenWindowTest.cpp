#include "common/maps/OwnShip.h"
#include "game/events/KrakenEvent.h"
#include "game/events/view/KrakenEventWindow.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiLabel.h"

namespace {

class KrakenWindow : public Screen {
 protected:
  KrakenWindow() { ComeToSea("Ali"); }

  void SurfaceIn(std::chrono::hours time) {
    const UtcTime at = Clock::Current().UtcNow() + time;
    const auto day = KrakenSchedule::DayOf(at);
    const auto minutes = std::chrono::floor<std::chrono::minutes>(at + KrakenSchedule::kAhead - day);
    KrakenEvent::Instance()->Change([&](KrakenSchedule& set) {
      set = {.startDay = day,
             .endDay = day,
             .timesMin = {static_cast<int32_t>(minutes.count())},
             .alwaysOn = false};
    });
    Sail(31);
  }
  bool HasSign() { return scene.FindByName("KrakenEventButton"); }
  std::string Text(std::string_view name) { return OnScreen<UiLabel>(name).text; }
};

}  // namespace

TEST_F(KrakenWindow, IsThereWhileThereIsSomethingToHunt) {
  EXPECT_FALSE(HasSign());
  SurfaceIn(48h);
  EXPECT_FALSE(HasSign());
  SurfaceIn(3h);
  ASSERT_TRUE(HasSign());
  Click(OnScreen<UiRect>("KrakenEventButton"));
  Sail(1);
  EXPECT_THAT(Text("Status"), testing::HasSubstr("1/1 haritası · 2 sa 5"));
  EXPECT_EQ(Text("Name"), "Kraken'e ilk hasarı veren burada görünür.");

  auto& ranks = *OfOwnShip<PlayerBattleRankOnline>();
  const std::string almostTenDays = std::to_string(Clock::UnixNow() + 863'000);
  ranks.TargetKrakenBoard(R"({"enabled":true,"nextSpawnMap":"2/1","nextSpawnUnix":)" + almostTenDays + "}");
  Sail(0.4);
  EXPECT_THAT(Text("Status"), testing::HasSubstr("2/1 haritası · 239 sa 43 dk"));
  ranks.TargetKrakenBoard(
      R"({"enabled":true,"alive":true,"hpPercent":7,"aliveMap":"2/1","rows":[{"name":"<b>Can</b>","damage":12345}]})");
  ranks.TargetKrakenBoard("{\"enabled\":tr");
  Sail(0.4);
  EXPECT_EQ(Text("Status"), "KRAKEN 2/1 haritasında! Kalan can: %7");
  EXPECT_EQ(Text("Name"), "<b>Can</b>");
  EXPECT_EQ(Text("Damage"), "12.345");
}
