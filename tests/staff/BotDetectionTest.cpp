#include "game/staff/bots/BotDetectionSystem.h"

#include <gmock/gmock.h>

#include "base/Json.h"
#include "common/saving/ServerAuditLog.h"
#include "support/World.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

// What a script does: the same four places, one after the other, to the second.
BotBehaviorProfile SailRounds(int orders, double seconds) {
  BotBehaviorProfile profile(7, "Ali", 0);
  constexpr Vec2 kRound[] = {{0, 0}, {7.3f, 0}, {7.3f, 7.3f}, {0, 7.3f}};
  for (int i = 0; i < orders; ++i) profile.ReportMove(i * seconds, kRound[i % 4]);
  return profile;
}

TEST(BotBehaviorProfile, TellsAScriptFromAPlayer) {
  const BotFeatures script = SailRounds(600, 5).Extract(3000);
  EXPECT_FLOAT_EQ(script.moveIntervalCv, 0);
  EXPECT_FLOAT_EQ(script.moveIntervalRegularity, 1);
  EXPECT_FLOAT_EQ(script.routeCycleScore, 1);
  EXPECT_FLOAT_EQ(script.movesPerMinute, 12) << "also those that are no longer remembered one by one";
  EXPECT_FLOAT_EQ(script.destRepeatRatio, 596.f / 600);
  EXPECT_FLOAT_EQ(script.gridAlignRatio, 1);
  EXPECT_FLOAT_EQ(script.activeMinuteRatio, 1);

  BotBehaviorProfile player(8, "Ayşe", 0);
  Random chance(1);
  double now = 0;
  while (now < 3000) {
    player.ReportMove(now, {chance.Range(-40.f, 40.f), chance.Range(-40.f, 40.f)});
    now += chance.Range(0.f, 1.f) < 0.1f ? 90 : chance.Range(1.f, 15.f);
  }
  const BotFeatures features = player.Extract(3000);
  EXPECT_GT(features.moveIntervalCv, 1);
  EXPECT_LT(features.moveIntervalRegularity, 0.3f);
  EXPECT_EQ(features.routeCycleScore, 0);
  EXPECT_GT(features.destSpreadNorm, 0.7f);

  const BotScoreModel model;
  EXPECT_GT(model.Score(script), 95);
  EXPECT_LT(model.Score(features), 5);
}

TEST(BotBehaviorProfile, HoldsOutWhateverAClientSends) {
  BotBehaviorProfile profile(7, "Ali", 100);
  const BotFeatures young = profile.Extract(100);
  EXPECT_EQ(young.sessionHours, 1.f / 3600);
  for (const float far : {1e30f, -1e30f}) profile.ReportMove(100, {far, far});
  for (const float value : profile.Extract(100).ToArray()) EXPECT_TRUE(std::isfinite(value));

  for (int i = 0; i < 5000; ++i) profile.ReportMove(101, {static_cast<float>(i), 0});
  EXPECT_EQ(profile.Extract(101).destRepeatRatio, 0) << "new places beyond those remembered are no old ones";
  profile.ReportThrottle();
  EXPECT_EQ(profile.Extract(401).longestIdleRatio, 300.f / 301) << "a refused order is no sign of life";
}

TEST(BotScoreModel, TakesOnlyAWholeFile) {
  const TemporaryFolder folder;
  const Path file = folder.path() / "bot_model.json";
  const auto with = [&](const std::string& weights, const std::string& trained = "") {
    const std::string ones = "[1,1,1,1,1,1,1,1,1,1,1,1,1]";
    WriteFile(file, R"({"trainedAt":)" + trained + R"("mean":)" + ones + R"(,"scale":)" + ones +
                        R"(,"weight":)" + weights + "}");
    return BotScoreModel::Load(file);
  };
  const BotScoreModel trained = with("[2,0,0,0,0,0,0,0,0,0,0,0,0]", R"("June",)");
  EXPECT_THAT(trained.DescribeJson(),
              StartsWith(R"({"source":"bot_model.json","trainedAt":"June","features":[)"
                         R"({"name":"moveIntervalCv","weight":2},)"));
  EXPECT_EQ(trained.Score(BotFeatures::FromArray(trained.mean)), 50);
  for (const char* bad : {"[1,2]", "7", "[2,0,0,0,0,0,0,0,0,0,0,0,1e99]"})
    EXPECT_EQ(with(bad, R"("June",)").source, "built-in") << bad;
  std::filesystem::remove(file);
  EXPECT_EQ(BotScoreModel::Load(file).source, "built-in");
}

TEST(BotDetectionSystem, TellsStaffOfAScriptAndKeepsItsSession) {
  World world([](Program& program) { program.scene.Add("BotDetection").Add<BotDetectionSystem>(); });
  Program& server = world.server();
  const auto suspects = [&] {
    return In(server, [] { return ServerAuditLog::Current().Latest(100, {.kind = "bot.suspect"}); });
  };
  const auto sail = [&](int rounds) {
    for (int i = 0; i < rounds * 4; ++i) {
      world.Run(5s);
      In(server, [&] {
        BotDetectionSystem::ReportMove(7, "Ali", {i % 4 < 2 ? 0 : 7.3f, i % 4 % 3 == 0 ? 0 : 7.3f});
        if (i == 0) BotDetectionSystem::ReportChat(8, "Ayşe");
      });
    }
  };
  world.frameStep = 0.1;
  world.Run(1s);
  sail(5);
  EXPECT_EQ(In(server, [] { return BotDetectionSystem::ScoreFor(7); }), -1) << "too early to say";
  EXPECT_EQ(In(server, [] { return ToJson(BotDetectionSystem::Suspects()); }), "[]");
  sail(12);
  ASSERT_EQ(suspects().size(), 1u) << "once in five minutes";
  EXPECT_EQ(suspects()[0].severity, AuditSeverity::Alert);
  EXPECT_THAT(suspects()[0].message, HasSubstr("moveIntervalRegularity=1 (+4.75)"));
  EXPECT_GT(In(server, [] { return BotDetectionSystem::ScoreFor(7); }), 80);
  EXPECT_EQ(In(server, [] { return BotDetectionSystem::ScoreFor(8); }), -1) << "who only talks has no score";
  EXPECT_THAT(In(server, [] { return ToJson(BotDetectionSystem::Suspects()); }),
              StartsWith(R"([{"acc":7,"name":"Ali",)"));
  sail(5);
  EXPECT_EQ(suspects().size(), 2u);

  In(server, [] { BotDetectionSystem::ReportSessionEnd(7); });
  EXPECT_EQ(In(server, [] { return BotDetectionSystem::ScoreFor(7); }), -1);
  world.StopServer();
  const std::string lines =
      ReadFile(world.folder.path() / "server/bot_features/sessions-2026-06.jsonl").value();
  const auto session = JsonValue::Parse(lines.substr(0, lines.find('\n')));
  EXPECT_EQ(*session.Find("end")->As<std::string>(), "logout");
  EXPECT_TRUE(session.Find("label")->IsNull());
  EXPECT_EQ(session.Find("f")->As<JsonValue::Array>()->size(), BotFeatures::Count);
  EXPECT_THAT(lines, HasSubstr(R"("name":"Ayşe","end":"shutdown")"));
}

}  // namespace
