#include <gtest/gtest.h>

#include "base/Format.h"
#include "common/maps/OwnShip.h"
#include "engine/Preferences.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/ActiveBuffUI.h"
#include "game/hud/CooldownLabel.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/SlotIcon.h"
#include "support/AtSea.h"
#include "support/CaptainWorld.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"

namespace {

TEST(SlotIcon, WritesCountsInFewCharacters) {
  const std::pair<int64_t, const char*> cases[] = {{0, "0"},
                                                   {9'999, "9.999"},
                                                   {-12'345, "-12.345"},
                                                   {10'000, "10K"},
                                                   {12'349, "12,3K"},
                                                   {12'350, "12,4K"},
                                                   {99'949, "99,9K"},
                                                   {99'950, "100K"},
                                                   {123'456, "123K"},
                                                   {999'999, "1000K"},
                                                   {1'000'000, "1M"},
                                                   {1'234'567, "1,2M"},
                                                   {250'000'000, "250M"},
                                                   {1'234'567'890, "1235M"}};
  for (const auto& [count, text] : cases) EXPECT_EQ(SlotIcon::Compact(count), text);
  EXPECT_EQ(SlotIcon::Stock(1'000'000), "∞");
}

TEST(CooldownLabel, RoundsUp) {
  EXPECT_EQ(CooldownLabel::Format(59.2), "1:00");
  EXPECT_EQ(CooldownLabel::Format(3599.5), "1:00:00");
  EXPECT_EQ(CooldownLabel::Format(-3), "0");
}

TEST(Hotbar, EachAccountHasItsOwnSlots) {
  CaptainWorld world;
  const auto slotOf = [](const char* name) { return &OnScreen<HotbarSlot>(name); };
  Program& ali = world.SignIn(7);
  In(ali, [&] {
    Program::Current().preferences.SetInt("HotbarSlot_8_0_Type", 2);
    Program::Current().preferences.SetText("HotbarSlot_8_0_Id", "another's");
    Program::Current().preferences.SetInt("HotbarSlot_5_Type", 1);
    Program::Current().preferences.SetText("HotbarSlot_5_Id", "of an earlier version");
  });
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(7) != nullptr; }));
  world.Run(1s);
  In(ali, [&] {
    EXPECT_EQ(slotOf("HotbarSlot1")->id(), "");
    EXPECT_EQ(slotOf("HotbarSlot6")->id(), "of an earlier version");
    slotOf("HotbarSlot3")->Assign(HotbarAction::Ammo, "hollow");
    EXPECT_EQ(Program::Current().preferences.GetText("HotbarSlot_7_2_Id"), "hollow");
    EXPECT_EQ(Program::Current().preferences.GetText("HotbarSlot_8_0_Id"), "another's");
  });
}

TEST(ActiveBuffs, ShowWhatRunsAndHowLong) {
  CaptainWorld world;
  Program& ali = world.Arrive(7);
  // Those that are seen, by name: "slow 4s".
  const auto shown = [&] {
    return In(ali, [] {
      std::string all;
      for (const auto& slot : Scene::Current().First<ActiveBuffUI>()->object().children())
        if (slot->IsActive()) all += slot->name() + " " + slot->FindBelow("Text")->Get<UiLabel>()->text + ";";
      return all;
    });
  };
  In(world.server(), [&] {
    Object& ship = world.ShipOf(7)->object();
    auto& items = *ship.Get<PlayerItemInventoryOnline>();
    items.itemAmounts.Clear();
    items.itemAmounts.Set("powder", 2500);
    items.itemAmounts.Set("shield", 3);
    items.powderEnabled = true;
    for (const char* id : {"scouts_knowledge", "speed_stone"}) {
      items.ServerAddItem(id, 1);
      items.CmdUseItem(id);
    }
    ship.Get<PlayerSlowEffectOnline>()->ServerApplySlow(0.5f, 5);
    ship.Get<PlayerTimedBuffOnline>()->ServerAddCrystalBlessingDays(1);
  });
  world.Run(1500ms);
  EXPECT_EQ(shown(), "powder 2.500;scout 02:59;speed 9s;slow 4s;crystal 23sa 59dk;");
  world.Run(4s);
  EXPECT_EQ(shown(), "powder 2.500;scout 02:55;speed 5s;crystal 23sa 59dk;");
  EXPECT_EQ(ActiveBuffUI::FormatLeft(86'400), "1g");
  EXPECT_EQ(ActiveBuffUI::FormatLeft(86'401), "2g");
  EXPECT_EQ(ActiveBuffUI::FormatLeft(3'601), "2sa");
  EXPECT_EQ(ActiveBuffUI::FormatLeft(-5), "0dk");
}

// Each shot changes the numbers in the list.
class ActionsInAFight : public Screen {
 protected:
  ActionsInAFight() {
    ComeToSea("Ali");
    Shot().ServerAddAmmo("iron_shot", 500);
    Click(OnScreen<UiRect>("CannonballPanelButton"));
  }
  static Vec2 Card(std::string_view id) {
    return OnScreen<UiRect>(Format("Kind_{0}", id)).ScreenArea().Center();
  }
  void Fire() {
    Shot().ServerRemoveAmmo("iron_shot", 1);
    Shot().ServerRemoveAmmo("hollow_shot", 1);
    Frames(2);
  }
  static PlayerAmmoInventoryOnline& Shot() { return *OfOwnShip<PlayerAmmoInventoryOnline>(); }
};

TEST_F(ActionsInAFight, AClickOnTheListCounts) {
  Press(Card("iron_shot"));
  Fire();
  Release();
  Frame();
  EXPECT_EQ(Shot().selectedAmmoId.Get(), "iron_shot");
}

// A light that hides the ship would burn for an hour.
TEST_F(ActionsInAFight, ADoubleClickOnTheLastOfAKindLeavesTheNextKindAlone) {
  auto& items = *OfOwnShip<PlayerItemInventoryOnline>();
  items.itemAmounts.Clear();
  for (const char* id : {"scouts_knowledge", "tortuga_light", "hunt_talisman", "hell_fire"})
    items.ServerAddItem(id, 1);
  Click(OnScreen<UiRect>("ItemPanelButton"));
  const Vec2 place = Card("scouts_knowledge");
  for (int i = 0; i < 2; ++i) {
    Click(place);
    Frames(6);
  }
  EXPECT_EQ(items.GetItemAmount("scouts_knowledge"), 0);
  EXPECT_EQ(items.GetItemAmount("tortuga_light"), 1);
}

TEST_F(ActionsInAFight, WhatIsDraggedIsSeenAndArrives) {
  const auto& slot = OnScreen<HotbarSlot>("HotbarSlot1");
  const Vec2 place = slot.Sibling<UiRect>()->ScreenArea().Center();
  const auto drag = [&](Vec2 from) {
    Press(from);
    MoveTo(place + Vec2{0, 40});
    Fire();
    EXPECT_TRUE(OnScreen<UiRect>("HotbarDragGhost").object().IsActive());
    MoveTo(place);
    Release();
  };
  Click(OnScreen<UiRect>("HarpoonPanelButton"));
  drag(Card("hunting_harpoon"));
  EXPECT_EQ(slot.id(), "hunting_harpoon");
  Click(OnScreen<UiRect>("CannonballPanelButton"));
  drag(Card("iron_shot"));
  EXPECT_EQ(slot.id(), "iron_shot");
  input.mouse = place;
  input.PressButton(1);
  Frame();
  input.ReleaseButton(1);
  Frames(2);
  EXPECT_EQ(Shot().selectedAmmoId.Get(), "hollow_shot") << "the other button uses nothing";
  Click(place);
  Frame();
  EXPECT_EQ(Shot().selectedAmmoId.Get(), "iron_shot");
}

}  // namespace
