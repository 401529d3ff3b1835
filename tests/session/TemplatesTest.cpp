#include <gtest/gtest.h>

#include <algorithm>

#include "support/CaptainWorld.h"

// What a feature calls across the network must be on the ship, or on something else that it adds.
TEST(Templates, HaveEveryClassThatIsCalled) {
  CaptainWorld world;
  Scene& scene = world.server().scene;
  const std::vector<std::string> templates = scene.TemplateNames();
  for (const CallInfo* call : AllCalls()) {
    if (call->name.starts_with("{anonymous}")) continue;  // of another test
    EXPECT_TRUE(std::ranges::any_of(templates,
                                    [&](const std::string& name) {
                                      return std::ranges::any_of(
                                          scene.TemplateSample(name).components(),
                                          [call](const auto& component) { return call->fits(*component); });
                                    }))
        << call->name << ": no template has its class";
  }
}
