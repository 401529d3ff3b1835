#include <gtest/gtest.h>

#include "support/CaptainWorld.h"
#include "support/OnScreen.h"
#include "ui/UiLabel.h"

TEST(Ping, IsShownWithAColourForItsWorth) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  const UiLabel& value = *In(ali, [&ali] { return &OnScreen<UiLabel>("PingValue"); });
  // One way in seconds; then green, yellow and red.
  for (const auto& [delay, color] : {std::pair{0.01, Color{0.45f, 0.95f, 0.45f, 1}},
                                     {0.04, Color{1, 0.82f, 0.3f, 1}},
                                     {0.15, Color{1, 0.38f, 0.32f, 1}}}) {
    world.network.line = {.delay = delay};
    world.Run(30s);
    EXPECT_NEAR(std::stoi(value.text), delay * 2000, 40) << value.text;
    EXPECT_EQ(value.color, color) << value.text;
  }
}
