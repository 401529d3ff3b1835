#include <gtest/gtest.h>

#include "TestProgram.h"

namespace {

struct Sailor : Component {
  std::string log;

  Routine Count(int from) {
    log += std::to_string(from);
    co_await GameSeconds{1};
    log += "one ";
    co_await NextFrame{};
    log += "next ";
    co_await Until{[this] { return log.size() > 100; }};
    log += "never";
  }
  Routine Fail(bool later) {
    if (later) co_await NextFrame{};
    throw std::runtime_error("rope broke");
  }
  Routine Outer(bool later) {
    try {
      co_await Fail(later);
    } catch (const std::exception& error) {
      log += error.what();
    }
  }
  Routine StopSelf() {
    StopAllRoutines();
    log += "still here ";  // it ends at its next pause
    co_await NextFrame{};
    log += "never";
  }
  Routine Work(Workers& workers) {
    const int value = co_await workers.Run([] { return 42; });
    log += std::to_string(value);
  }
};

struct Waiter : Component {
  int steps = 0;
  std::string taken;

  Routine Wait(std::function<bool()> condition) {
    co_await Until{condition};
    ++steps;
  }
  Routine After(Routine other) {
    co_await other;
    ++steps;
  }
  Routine Take(Later<std::string> later) { taken = co_await later; }
};

}  // namespace

TEST(Routine, RunsStepByStepAndEndsWithItsObject) {
  TestProgram program;
  auto& sailor = program.scene.Add("Sailor").Add<Sailor>();
  const Routine routine = sailor.Count(3);
  EXPECT_EQ(sailor.log, "3") << "the first step runs inside the call";
  program.Frames(9);
  EXPECT_EQ(sailor.log, "3");
  program.Frames(1);
  EXPECT_EQ(sailor.log, "3one ");
  program.Frames(1);
  EXPECT_EQ(sailor.log, "3one next ");
  sailor.SetEnabled(false);
  EXPECT_TRUE(routine.IsRunning()) << "switching off the component alone does not end it";
  sailor.object().SetActive(false);
  EXPECT_FALSE(routine.IsRunning());

  sailor.log.clear();
  EXPECT_FALSE(sailor.Count(1).IsRunning()) << "none starts on an inactive object";
  EXPECT_EQ(sailor.log, "");
  program.Frames(2);
}

TEST(Routine, HandsErrorsToWhoWaitsAndLogsTheRest) {
  TestProgram program;
  const LogRecorder log;
  auto& sailor = program.scene.Add("Sailor").Add<Sailor>();
  sailor.Outer(false);
  sailor.Outer(true);
  program.Frames(2);
  EXPECT_EQ(sailor.log, "rope brokerope broke");
  EXPECT_FALSE(log.Has("rope broke"));
  sailor.Fail(false);
  sailor.Fail(true);
  program.Frames(2);
  EXPECT_EQ(log.Count("[Sailor] A routine failed: rope broke"), 2);
}

TEST(Routine, MayStopItself) {
  TestProgram program;
  auto& sailor = program.scene.Add("Sailor").Add<Sailor>();
  EXPECT_FALSE(sailor.StopSelf().IsRunning());
  program.Frames(3);
  EXPECT_EQ(sailor.log, "still here ");
}

TEST(Routine, FailsWithTheConditionItWaitsFor) {
  TestProgram program;
  const LogRecorder log;
  auto& sailor = program.scene.Add("Sailor").Add<Waiter>();
  auto& other = program.scene.Add("Other").Add<Waiter>();
  sailor.Wait([]() -> bool { throw std::runtime_error("no such rope"); });
  other.Wait([] { return true; });
  program.Frames(1);
  EXPECT_EQ(log.Count("[Waiter] A routine failed: no such rope"), 1);
  EXPECT_EQ(sailor.steps, 0);
  EXPECT_EQ(other.steps, 1) << "it costs nobody else anything";
}

TEST(Routine, NeverWaitsForEver) {
  TestProgram program;
  auto& waiter = program.scene.Add("Waiter").Add<Waiter>();
  auto& sinking = program.scene.Add("Sinking").Add<Waiter>();
  auto& asleep = program.scene.Add("Asleep").Add<Waiter>();
  const auto never = [] { return false; };
  waiter.After(sinking.Wait(never));
  asleep.object().SetActive(false);
  waiter.After(asleep.Wait(never));
  EXPECT_EQ(waiter.steps, 1) << "what could not start has ended";
  sinking.object().Destroy();
  program.Frames(1);
  EXPECT_EQ(waiter.steps, 2);

  const Later<std::string> answer;
  waiter.Take(answer);
  auto& second = program.scene.Add("Second").Add<Waiter>();
  second.Take(answer);
  answer.Deliver("seven");
  program.Post([answer] { answer.Arrived(); });
  program.Frames(1);
  EXPECT_EQ(waiter.taken + second.taken, "sevenseven") << "each has the whole answer";
}

TEST(Routine, LeavesItsLocalsBeforeItsComponentGoes) {
  struct Ship : Component {
    std::string& log;
    std::string state = "busy";
    explicit Ship(std::string& out) : log(out) {}
    ~Ship() override { log += "gone"; }
    Routine SinkAfterThePicture() {
      struct Mark {
        Ship& ship;
        ~Mark() { ship.log += ship.state + ' '; }
      } const mark{*this};
      co_await EndOfFrame{};
      object().Destroy();
      co_await NextFrame{};
    }
  };
  std::string log;
  TestProgram program;
  program.scene.Add("Ship").Add<Ship>(log).SinkAfterThePicture();
  program.Frames(2);
  EXPECT_EQ(log, "busy gone");
}

TEST(Routine, WaitsForWorkers) {
  TestProgram program;
  auto& sailor = program.scene.Add("Sailor").Add<Sailor>();
  sailor.Work(program.workers);
  for (int i = 0; i < 2000 && sailor.log.empty(); ++i) {
    std::this_thread::sleep_for(1ms);
    program.Frames(1);
  }
  EXPECT_EQ(sailor.log, "42");
  EXPECT_EQ(program.workers.Run([] { return 7; }).Wait(), 7);
  int written = 0;
  program.workers.Run([&written] { written = 8; }).Wait();
  EXPECT_EQ(written, 8) << "work without a result is waited for too";
  EXPECT_THROW(program.workers.Run([]() -> int { throw std::runtime_error("x"); }).Wait(),
               std::runtime_error);
}

TEST(Program, AnswersOtherThreads) {
  TestProgram program;
  std::atomic<int> answer = 0;
  std::thread console([&] { answer = program.Ask([] { return 42; }).WaitFor(20s).value_or(-1); });
  while (answer == 0) {
    std::this_thread::sleep_for(1ms);
    program.Frames(1);
  }
  console.join();
  EXPECT_EQ(answer, 42);
  EXPECT_FALSE(program.Ask([] { return 43; }).WaitFor(1ms)) << "no frame runs meanwhile";
  program.Frames(1);
}

TEST(Timer, KeepsTimeWhileItsObjectSleeps) {
  TestProgram program;
  auto& sailor = program.scene.Add("Sailor").Add<Sailor>();
  int calls = 0;
  const uint64_t timer = sailor.Every(0.5, 1, [&calls] { ++calls; });
  sailor.object().SetActive(false);
  program.Frames(26);
  EXPECT_EQ(calls, 3);
  sailor.CancelTimer(timer);
  sailor.After(0.1, [&calls] { calls = 100; });
  sailor.object().Destroy();
  program.Frames(20);
  EXPECT_EQ(calls, 3);
}

TEST(Timer, ALateFrameBringsNoTwoTogetherForGood) {
  TestProgram program;
  auto& sailor = program.scene.Add("Sailor").Add<Sailor>();
  std::vector<int64_t> early, late;  // the frames in which they run
  sailor.Every(0.1, 1, [&] { early.push_back(program.clock.FrameNumber()); });
  sailor.Every(0.3, 1, [&] { late.push_back(program.clock.FrameNumber()); });
  program.Frames(1, 0.3);
  EXPECT_EQ(early, late);
  program.Frames(20);
  ASSERT_EQ(early.size(), 3u);
  ASSERT_EQ(late.size(), 3u);
  EXPECT_EQ(late[1] - early[1], 2);
  EXPECT_EQ(late[2] - early[2], 2);
}

TEST(Program, TakesARushOfCallsFromOutsideInSeveralFrames) {
  TestProgram program;
  std::vector<int> order;
  for (int i = 0; i < 10; ++i) {
    program.Post([&, i] {
      order.push_back(i);
      program.clock.Advance(0.001);  // takes a millisecond
    });
  }
  program.Frames(1);
  EXPECT_LT(order.size(), 6u);
  program.Frames(3);
  EXPECT_EQ(order, (std::vector{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
}

TEST(Program, TakesFixedStepsAndCapsLateFrames) {
  struct Steps : Component {
    int count = 0;
    void OnFixedStep() override { ++count; }
  };
  TestProgram program;
  auto& steps = program.scene.Add("Steps").Add<Steps>();
  program.Frames(10, 0.1);
  EXPECT_EQ(steps.count, 50);
  program.Frames(1, 100);
  EXPECT_EQ(steps.count, 65) << "a frame holds at most 0.3 s of game time";
  EXPECT_NEAR(program.clock.GameTime(), 1.3, 1e-9);
  EXPECT_NEAR(program.clock.UnscaledTime(), 101, 1e-9);
}
