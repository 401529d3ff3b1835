#include <gtest/gtest.h>

#include "TestProgram.h"
#include "engine/ProgramLocal.h"

namespace {

// Writes down each of its callbacks.
struct Diary : Component {
  explicit Diary(std::string& out, std::string name = "a") : out_(out), name_(std::move(name)) {}
  void Note(const char* what) { out_ += name_ + what + ' '; }
  void OnCreate() override { Note("+"); }
  void OnEnable() override { Note("on"); }
  void OnDisable() override { Note("off"); }
  void OnStart() override { Note("start"); }
  void OnFrame() override { Note("frame"); }
  void OnDestroy() override { Note("-"); }
  std::string& out_;
  std::string name_;
};

struct Late : Diary {
  using Diary::Diary;
  void OnFrame() override {}
  void OnAfterFrame() override { Note("after"); }
};
struct Early : Late {
  using Late::Late;
  static constexpr int kAfterFrameOrder = 1;
};

std::string Take(std::string& text) {
  return std::exchange(text, {});
}

}  // namespace

TEST(Scene, CallsBackInOrder) {
  std::string diary;
  TestProgram program;
  Object& ship = program.scene.Build("Ship", [&](Object& object) {
    object.Add<Diary>(diary, "a");
    object.AddChild("Sail").Add<Diary>(diary, "b");
  });
  EXPECT_EQ(Take(diary), "a+ b+ aon bon ") << "all are created before any is switched on";
  program.Frames(1);
  EXPECT_EQ(Take(diary), "astart bstart aframe bframe ");

  ship.SetActive(false);
  program.Frames(1);
  EXPECT_EQ(Take(diary), "aoff boff ");
  ship.SetActive(true);
  program.Frames(1);
  EXPECT_EQ(Take(diary), "aon bon aframe bframe ");

  const Ref<Diary> held = ship.Get<Diary>();
  const std::map<Ref<Object>, int> byObject = {{ship, 7}};
  const Ref<Object> key = ship;
  ship.Destroy();
  EXPECT_EQ(Take(diary), "aoff boff a- b- ");
  EXPECT_FALSE(held);
  EXPECT_EQ(byObject.at(key), 7) << "a Ref still serves as a key";
  program.Frames(1);
  EXPECT_EQ(diary, "");
}

TEST(Scene, OrdersWhatRunsAfterTheFrame) {
  std::string diary;
  TestProgram program;
  program.scene.Add("1").Add<Late>(diary, "late");
  program.scene.Add("2").Add<Early>(diary, "early");
  Take(diary);
  program.Frames(1);
  EXPECT_EQ(Take(diary), "latestart earlystart earlyafter lateafter ");
}

TEST(Scene, MayChangeWhileItRuns) {
  struct Spawner : Component {
    void OnFrame() override {
      if (object().name() != "first") return;
      Object& fresh = scene().Add("fresh");
      fresh.Add<Spawner>();
      object().Destroy();
    }
  };
  TestProgram program;
  program.scene.Add("first").Add<Spawner>();
  program.scene.Add("second").Add<Spawner>();
  program.Frames(3);
  EXPECT_EQ(program.scene.Describe(), "second (0, 0) Spawner\nfresh (0, 0) Spawner\n");
}

TEST(Scene, FindsObjectsAndComponents) {
  std::string diary;
  TestProgram program;
  Object& window = program.scene.Add("Window");
  Object& row = window.AddChild("List").AddChild("Row");
  row.Add<Late>(diary);
  program.scene.Add("Other").Add<Diary>(diary);
  EXPECT_EQ(program.scene.FindByName("Row"), &row);
  EXPECT_EQ(window.Find("List/Row"), &row);
  EXPECT_EQ(window.Find("Row"), nullptr);
  EXPECT_EQ(window.FindBelow("Row"), &row);
  EXPECT_EQ(program.scene.All<Diary>().size(), 2u) << "derived classes count";
  EXPECT_EQ(&program.scene.First<Diary>()->object(), &row);
  EXPECT_EQ(row.GetUpwards<Late>(), row.Get<Diary>());
  window.SetActive(false);
  EXPECT_EQ(program.scene.All<Diary>().size(), 1u);
  EXPECT_EQ(program.scene.First<Late>(), nullptr);
  EXPECT_NE(program.scene.First<Late>(Object::Which::All), nullptr);
}

TEST(Object, FindsItsComponentsAsTheyComeAndGo) {
  struct Floats {
    virtual ~Floats() = default;
  };
  struct Hull : Component {};
  struct Deck : Component, Floats {};
  struct UpperDeck : Deck {};
  TestProgram program;
  Object &brig = program.scene.Add("Brig"), &sloop = program.scene.Add("Sloop");
  for (Object* ship : {&brig, &sloop}) {
    ship->Add<Hull>();
    EXPECT_EQ(ship->Get<Deck>(), nullptr);
    ship->Add<UpperDeck>();
    ship->Add<Deck>();
    EXPECT_EQ(ship->Get<Deck>(), ship->Get<UpperDeck>()) << "the first, though its class is a derived one";
    EXPECT_EQ(ship->Get<Floats>(), ship->Get<UpperDeck>());
    EXPECT_EQ(&ship->Get<Deck>()->object(), ship);
  }
  brig.Remove(*brig.Get<Hull>());
  brig.Remove(*brig.Get<UpperDeck>());
  EXPECT_EQ(brig.Get<Hull>(), nullptr);
  EXPECT_EQ(brig.Get<UpperDeck>(), nullptr);
  EXPECT_EQ(brig.Get<Floats>(), brig.Get<Deck>());
  const Hull& added = brig.Add<Hull>();
  EXPECT_EQ(brig.Get<Hull>(), &added);
  EXPECT_NE(sloop.Get<UpperDeck>(), nullptr) << "the other keeps what it has";
}

TEST(Scene, CopiesTemplatesAndKeepsSamplesOutOfSight) {
  struct Hull : Component {
    Vec3 bornAt;
    void OnCreate() override { bornAt = object().position(); }
  };
  TestProgram program;
  program.scene.RegisterTemplate("Ship", [](Object& object) { object.Add<Hull>(); });
  EXPECT_NE(program.scene.TemplateSample("Ship").Get<Hull>(), nullptr);
  EXPECT_EQ(program.scene.First<Hull>(Object::Which::All), nullptr);
  Object& ship = program.scene.Instantiate("Ship", {3, 4});
  EXPECT_EQ(ship.Get<Hull>()->bornAt, Vec3(3, 4));
  EXPECT_EQ(ship.name(), "Ship");
  EXPECT_THROW(program.scene.Instantiate("Shop"), std::invalid_argument);
}

TEST(Scene, ChangesBetweenFramesAndKeepsWhatItIsTold) {
  TestProgram program;
  program.scene.RegisterScene("Login", [](Scene& scene) { scene.Add("Panel"); });
  program.scene.RegisterScene("Sea", [](Scene& scene) { scene.Add("Water"); });
  program.scene.Load("Login");
  program.Frames(1);
  program.scene.KeepAcrossScenes(program.scene.Add("Service"));
  program.scene.Load("Sea");
  EXPECT_NE(program.scene.FindByName("Panel"), nullptr);
  program.Frames(1);
  EXPECT_EQ(program.scene.Describe(), "Service (0, 0)\nWater (0, 0)\n");
}

TEST(Scene, TakesAlongWhatIsMadeWhileItGoes) {
  struct Phoenix : Component {
    void OnDestroy() override { scene().Add("Phoenix").Add<Phoenix>(); }
  };
  TestProgram program;
  program.scene.RegisterScene("Sea", [](Scene& scene) { scene.Add("Phoenix").Add<Phoenix>(); });
  program.scene.RegisterScene("Login", [](Scene&) {});
  for (const char* name : {"Sea", "Login"}) {
    program.scene.Load(name);
    program.Frames(1);
  }
  EXPECT_EQ(program.scene.Describe(), "");
  program.scene.Add("Phoenix").Add<Phoenix>();  // the program must still come to its end
}

// A hit sinks the ship, the next line sets it on fire.
TEST(Object, TakesNoHarmFromWhatFollowsItsEnd) {
  std::string diary;
  TestProgram program;
  EXPECT_TRUE(program.scene.All<Diary>().empty());  // from now on there is an index
  Object& harpoon = program.scene.Add("Harpoon");
  harpoon.Add<Diary>(diary, "harpoon");
  Object& ship = program.scene.Add("Ship");
  Object& flag = ship.AddChild("Flag");
  Take(diary);
  ship.Destroy();
  auto& fire = ship.Add<Diary>(diary, "fire");
  ship.AddChild("Smoke").Add<Diary>(diary, "smoke");
  ship.Build("Splash", [&](Object& splash) { splash.Add<Diary>(diary, "splash"); });
  ship.Remove(fire);
  ship.MoveToFront();
  ship.DestroyChildren();
  flag.SetParent(nullptr);
  EXPECT_EQ(Take(diary), "");
  harpoon.SetParent(&ship);
  EXPECT_EQ(Take(diary), "harpoonoff harpoon- ") << "what comes below it goes with it";
  EXPECT_TRUE(program.scene.All<Diary>(Object::Which::All).empty());
  EXPECT_EQ(program.scene.Describe(), "");
  program.Frames(1);
}

TEST(Object, KeepsItsPlaceUnderANewParent) {
  TestProgram program;
  Object& parent = program.scene.Add("Parent");
  parent.SetLocalPosition({10, 0});
  parent.SetLocalRotation(90);
  parent.SetLocalScale({2, 2});
  Object& child = program.scene.Add("Child");
  child.SetPosition({3, 5});
  child.SetParent(&parent, Object::Keep::WorldPlace);
  EXPECT_LT((child.position() - Vec3(3, 5)).Length(), 1e-4f);
  EXPECT_LT((child.localPosition() - Vec3(2.5f, 3.5f)).Length(), 1e-4f);
  parent.SetParent(&child);
  EXPECT_EQ(parent.parent(), nullptr) << "no object hangs below itself";
}

TEST(ProgramLocal, BelongsToOneProgram) {
  static const ProgramLocal<std::vector<int>> numbers;
  TestProgram first, second;
  {
    const Program::Use use(first);
    numbers->push_back(1);
  }
  {
    const Program::Use use(second);
    EXPECT_TRUE(numbers->empty());
  }
}

TEST(Event, SurvivesLeavingAndThrowingSubscribers) {
  TestProgram program;
  std::string heard;
  Event<int> event;
  Object& first = program.scene.Add("1");
  Object& second = program.scene.Add("2");
  event.Subscribe(first, [&](int) {
    heard += "a";
    second.Destroy();
    throw std::runtime_error("no");
  });
  event.Subscribe(second, [&](int) { heard += "b"; });
  event.SubscribeForever([&](int value) { heard += std::to_string(value); });
  event.Raise(5);
  first.Destroy();
  event.Raise(6);
  EXPECT_EQ(heard, "a56");
}

TEST(Event, ForgetsTheDeadEvenWhenItIsNeverRaised) {
  TestProgram program;
  Event<> newYear;
  const auto held = std::make_shared<int>();
  for (int i = 0; i < 1000; ++i) {
    Object& ship = program.scene.Add("Ship");
    newYear.Subscribe(ship, [held] {});
    ship.Destroy();
  }
  EXPECT_LT(held.use_count(), 20);
}
