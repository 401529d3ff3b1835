#include "game/loadtest/demo/TrophyDemoDirector.h"

#include "base/Json.h"
#include "common/content/Databases.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/loadtest/demo/DemoCursor.h"
#include "game/loadtest/demo/FrameRecorder.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/loadtest/probes/TrophyRoom.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "net/Network.h"
#include "render/Camera.h"
#include "ui/Interface.h"

namespace {

const std::string kRenegade = "t_renegade_colours";
constexpr const char *kHunter = "shelf_1", *kCaptain = "shelf_2", *kWarlord = "shelf_3";

const PlayerTrophyOnline& Own() {
  return *OfOwnShip<PlayerTrophyOnline>();
}
Vec2 PlaceOf(const Component& part) {
  return part.object().position().Flat();
}
Vec2 OwnPlace() {
  return PlaceOf(*OfOwnShip<ShipMovement>());
}
Vec2 OnScreen(float x, float y) {
  return Input::Current().screenSize * Vec2{x, y};
}

NpcIdentityOnline* FindNpc(std::string_view name) {
  NpcIdentityOnline* nearest = nullptr;
  for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
    const bool isNearer =
        !nearest || Distance(PlaceOf(*npc), OwnPlace()) < Distance(PlaceOf(*nearest), OwnPlace());
    if (npc->npcName.Get() == name && npc->currentHp > 0 && isNearer) nearest = npc;
  }
  return nearest;
}

// So far from the ship, on the player's side of it.
Vec2 Beside(const NpcIdentityOnline& npc, float away) {
  return PlaceOf(npc) + (OwnPlace() - PlaceOf(npc)).Normalized() * away;
}

Object* CaptainsSlot() {
  return TrophyRoom::Slot(kCaptain, 0);
}
Object* IconOf(const std::string& trophyId) {
  Object* row = TrophyRoom::Row(trophyId);
  return row ? row->FindBelow("Icon") : nullptr;
}

}  // namespace

Routine ShowTrophies(LoadTestMode::Bot& bot) {
  co_await bot.object().Add<TrophyDemoDirector>().Run();
  Program::Current().Quit();
}

Routine TrophyDemoDirector::Run() {
  co_await SetUp();
  co_await WinTheTrophy();
  co_await OpenTheRoom();
  co_await ShowShelves();
  co_await ShowTasks();
  co_await BuySlot();
  co_await PlaceTrophy();
  co_await TryAnotherShelf();
  co_await RaiseSlotAndTrophy();
  co_await SwapTrophy();
  co_await Close();
  co_await WrapUp();
}

// All scenes need the ship. When the line breaks, whoever waits for them goes on, and ends the film.
void TrophyDemoDirector::OnFrame() {
  if (!Network::Current().localPlayer()) StopAllRoutines();
}

// ---- Before and after the film

Routine TrophyDemoDirector::SetUp() {
  const Program& program = Program::Current();
  const std::string wanted = program.commandLine.Value("-demoout").value_or("");
  folder_ = wanted.empty() ? program.dataFolder / "trophydemo" : Path(wanted);
  std::filesystem::create_directories(folder_);
  for (const char* old : {"timeline.jsonl", "done.txt"}) std::filesystem::remove(folder_ / old);
  co_await WaitFor(
      "prepared",
      [] {
        const auto* own = OfOwnShip<PlayerTrophyOnline>();
        const auto counts = own->GetRequirementProgress(*TrophyDatabase::GetTrophy(kRenegade));
        return !counts.empty() && counts[0] >= 990;
      },
      60);
  LocalizationManager& texts = *LocalizationManager::Instance();
  language_ = texts.CurrentLanguage();
  texts.SetLanguage(GameLanguage::English);
  cursor_ = object().Add<DemoCursor>();
  cursor_->place = OnScreen(0.62f, 0.4f);
  Interface::Current().scale = 1.3f;  // a film is watched on small screens, too
  co_await GameSeconds{3};
  CloseWelcome();
  if (Object* advice = Seen::Find("FirstSteps/Close")) LoadTestMode::Bot::ClickUi(*advice);

  recorder_ = object().Add<FrameRecorder>();
  co_await recorder_->Begin(folder_ / "raw.mp4", program.commandLine.Value("-ffmpeg").value_or("ffmpeg"));
  const Vec2 screen = Input::Current().screenSize;
  Mark("meta", fmt::format(R"("w":{:.0f},"h":{:.0f})", screen.x, screen.y));
  co_await GameSeconds{0.2};
}

Routine TrophyDemoDirector::WrapUp() {
  Mark("end");
  co_await recorder_->End();
  const std::string result =
      fmt::format("{} frames={}", recorder_->isComplete ? "ok" : "failed", recorder_->FramesWritten);
  WriteFile(folder_ / "done.txt", result);
  Sibling<LoadTestMode::Bot>()->Row("demo_film", "{}", result);
  SpeakAsBefore();
}

void TrophyDemoDirector::SpeakAsBefore() {
  if (language_) LocalizationManager::Instance()->SetLanguage(*std::exchange(language_, std::nullopt));
}

Routine TrophyDemoDirector::WaitFor(std::string_view step, std::function<bool()> condition, double most) {
  const double end = Clock::Current().RealTime() + most;
  while (!condition() && Clock::Current().RealTime() < end) co_await NextFrame{};
  Sibling<LoadTestMode::Bot>()->Row(fmt::format("demo_{}", step), "{}", condition());
}

// ---- For the cutter

void TrophyDemoDirector::Mark(std::string_view type, std::string_view more) {
  timeline_.Add(folder_ / "timeline.jsonl",
                fmt::format(R"({{"t":{:.3f},"type":"{}"{}{}}})", recorder_->Seconds(), type,
                            more.empty() ? "" : ",", more));
}

void TrophyDemoDirector::Caption(std::string_view text, double seconds) {
  Mark("caption", fmt::format(R"("dur":{},"text":{})", seconds, JsonString(text)));
}

Routine TrophyDemoDirector::Focus(Ref<Object> element, double seconds, double zoom) {
  co_await NextFrame{};
  co_await EndOfFrame{};
  if (!element) co_return;
  const Rect area = element->Get<UiRect>()->ScreenArea();
  Mark("focus",
       fmt::format(R"("dur":{},"zoom":{},"x":{:.0f},"y":{:.0f},"w":{:.0f},"h":{:.0f})", seconds, zoom,
                   area.min.x, Input::Current().screenSize.y - area.max.y, area.Width(), area.Height()));
}

// ---- At sea

Routine TrophyDemoDirector::WinTheTrophy() {
  const std::string korsar = "Red Korsar";
  Caption("Every trophy is earned in battle.", 4);
  if (const NpcIdentityOnline* target = FindNpc(korsar)) {
    co_await cursor_->MoveTo(Camera::Main()->ToScreen(Beside(*target, 5)), 0.9);
    co_await cursor_->Click();
  }
  co_await GameSeconds{3.2};
  Caption("Hit the named ships and sea monsters to complete a trophy's tasks.", 5.5);
  const auto isWon = [] { return Own().IsTrophyUnlocked(kRenegade); };
  const double end = Clock::Current().RealTime() + 45;
  while (!isWon() && Clock::Current().RealTime() < end) {
    const Ref<NpcIdentityOnline> target = FindNpc(korsar);
    if (!target) {
      co_await GameSeconds{0.5};
      continue;
    }
    co_await Attack(target);
    const double patience = Clock::Current().RealTime() + 12;
    // He may sail away meanwhile.
    while (target && !isWon() && Clock::Current().RealTime() < patience &&
           Distance(PlaceOf(*target), OwnPlace()) < 12)
      co_await NextFrame{};
  }
  co_await WaitFor("won", isWon, 0);
  co_await GameSeconds{0.4};
  Focus(Seen::Find("RewardMessages"), 3.5, 2.2);
  Caption("Finish every task and the trophy unlocks!", 3.5);
  co_await GameSeconds{3.6};
  co_await WaitFor(
      "sunk", [] { return !OfOwnShip<PlayerTargeting>()->CurrentTarget(); }, 12);
  OfOwnShip<PlayerTargeting>()->CeaseFire();
  co_await GameSeconds{2};
}

Routine TrophyDemoDirector::Attack(Ref<NpcIdentityOnline> npc) {
  constexpr float kTooFar = 6.5f, kNear = 4.5f;
  if (const float away = Distance(PlaceOf(*npc), OwnPlace()); away > kTooFar) {
    OfOwnShip<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(Beside(*npc, kNear)));
    co_await GameSeconds{std::min((away - kNear) / 2.4, 4.0)};
  }
  if (!npc) co_return;
  co_await cursor_->MoveTo(Camera::Main()->ToScreen(PlaceOf(*npc)), 0.6);
  co_await cursor_->Click();
  auto& targeting = *OfOwnShip<PlayerTargeting>();
  if (npc) targeting.SelectTarget(npc.Get());  // it may have sailed on from under the hand
  co_await GameSeconds{0.35};
  co_await cursor_->MoveTo(Seen::Find("AttackButton"), 0.6);
  co_await cursor_->Click();
  if (!targeting.IsAttacking()) targeting.Attack();
  co_await cursor_->MoveTo(OnScreen(0.56f, 0.36f), 0.8);
}

// ---- In the room

Routine TrophyDemoDirector::OpenTheRoom() {
  Caption("Open the Trophy Room from the top bar.", 3.2);
  co_await cursor_->MoveTo(Seen::Find("Group_Quests"), 1.1);
  co_await cursor_->Click();
  co_await GameSeconds{0.3};
  Focus(Seen::Find("TrophyButton"), 1.6, 3);
  co_await cursor_->MoveTo(Seen::Find("TrophyButton"), 0.6);
  co_await GameSeconds{0.3};
  co_await cursor_->Click();
  co_await GameSeconds{1.2};
  if (!Seen::Find("TrophyRoomPanelUI/Trophies")) {  // a mission's reward waits
    co_await cursor_->MoveTo(Seen::Find("TrophyRoomPanelUI/Tab"), 0.6);
    co_await cursor_->Click();
  }
}

Routine TrophyDemoDirector::ShowShelves() {
  Focus(Seen::Find("TrophyRoomPanelUI/Window"), 7.5, 1.12);
  Caption("Three shelves — each shelf has its own trophies.", 3);
  co_await GameSeconds{1.2};
  const struct {
    const char *shelf, *caption;
    double way, seconds, pause;
  } kShelves[] = {
      {kHunter, "Hunter's Shelf: sea monster trophies.", 0.8, 2.2, 2.2},
      {kCaptain, "Captain's Shelf: NPC fleet and boss trophies.", 0.6, 2.2, 2.2},
      {kWarlord, "Warlord's Shelf: PvP, boarding and tower trophies.", 0.6, 2.4, 2.5},
  };
  for (const auto& [shelf, caption, way, seconds, pause] : kShelves) {
    const Object* board = TrophyRoom::Shelf(shelf);
    co_await cursor_->MoveTo(board ? board->FindBelow("Name") : nullptr, way);
    Caption(caption, seconds);
    co_await GameSeconds{pause};
  }
}

Routine TrophyDemoDirector::ShowTasks() {
  Caption("Hover a trophy to see its tasks, your progress and its reward.", 5);
  co_await cursor_->MoveTo(IconOf("t_spikeback_spine"), 1);
  co_await GameSeconds{0.15};
  Focus(Seen::Find("TrophyRoomPanelUI/TrophyInfo"), 4.6, 1.55);
  co_await cursor_->Wiggle(4.6);
  co_await cursor_->MoveTo(IconOf("t_frozen_heart"), 0.6);
  co_await cursor_->Wiggle(1.6);
}

Routine TrophyDemoDirector::BuySlot() {
  Caption("Unlock a slot on the shelf first.", 3.2);
  co_await cursor_->MoveTo(TrophyRoom::RaiseButton(CaptainsSlot()), 1);
  co_await GameSeconds{0.3};
  co_await cursor_->Click();
  co_await GameSeconds{0.5};
  Focus(Seen::Find("TrophyRoomPanelUI/Offer"), 3.2, 1.45);
  co_await GameSeconds{1.4};
  co_await cursor_->MoveTo(Seen::Find("TrophyRoomPanelUI/Offer/Answer", 1), 0.8);
  co_await GameSeconds{0.3};
  co_await cursor_->Click();
  co_await WaitFor("slot_bought", [] { return Own().GetSlotLevel(kCaptain, 0) > 0; });
  co_await GameSeconds{0.6};
}

Routine TrophyDemoDirector::PlaceTrophy() {
  Caption("Drag an unlocked trophy onto a slot of its own shelf.", 4.2);
  co_await cursor_->MoveTo(IconOf(kRenegade), 1);
  co_await GameSeconds{0.3};
  Focus(Seen::Find("TrophyRoomPanelUI/Window"), 3.2, 1.2);
  co_await cursor_->DragTo(CaptainsSlot(), 1.4);
  co_await WaitFor("placed", [] { return Own().GetTrophyInSlot(kCaptain, 0) == kRenegade; });
  co_await GameSeconds{0.5};
  Caption("Its bonus is active right away.", 3.4);
  co_await cursor_->MoveTo(CaptainsSlot(), 0.6);
  Focus(Seen::Find("TrophyRoomPanelUI/TrophyInfo"), 3.2, 1.5);
  co_await cursor_->Wiggle(3.4);
}

Routine TrophyDemoDirector::TryAnotherShelf() {
  Caption("A trophy only fits on its own shelf.", 3.6);
  co_await cursor_->MoveTo(IconOf(kRenegade), 0.9);
  co_await cursor_->DragTo(TrophyRoom::Slot(kHunter, 0), 1.2);
  co_await GameSeconds{0.3};
  Focus(Seen::Find("RewardMessages"), 2.6, 1.8);
  co_await GameSeconds{2.8};
}

Routine TrophyDemoDirector::RaiseSlotAndTrophy() {
  Caption("Level up the slot with pearls to raise its limit…", 4.2);
  co_await cursor_->MoveTo(TrophyRoom::RaiseButton(CaptainsSlot()), 1);
  co_await cursor_->Click();
  co_await GameSeconds{0.5};
  Focus(Seen::Find("TrophyRoomPanelUI/Offer"), 2.6, 1.45);
  co_await GameSeconds{1.2};
  co_await cursor_->MoveTo(Seen::Find("TrophyRoomPanelUI/Offer/Answer", 1), 0.7);
  co_await cursor_->Click();
  co_await WaitFor("slot_raised", [] { return Own().GetSlotLevel(kCaptain, 0) > 1; });
  co_await GameSeconds{0.8};

  Caption("…then level up the trophy itself. A trophy can't go above its slot's level.", 6.5);
  co_await cursor_->MoveTo(CaptainsSlot(), 0.8);
  co_await GameSeconds{0.2};
  co_await cursor_->Click();
  co_await GameSeconds{0.5};
  Focus(Seen::Find("TrophyRoomPanelUI/Offer"), 4.2, 1.4);
  co_await GameSeconds{2.2};
  co_await cursor_->MoveTo(Seen::Find("TrophyRoomPanelUI/Offer/Answer", 1), 0.8);
  co_await GameSeconds{0.3};
  co_await cursor_->Click();
  co_await WaitFor("trophy_raised", [] { return Own().GetTrophyLevel(kRenegade) > 1; });
  co_await GameSeconds{0.6};
  co_await cursor_->MoveTo(CaptainsSlot(), 0.6);
  Focus(Seen::Find("TrophyRoomPanelUI/TrophyInfo"), 2.8, 1.5);
  co_await cursor_->Wiggle(3);
}

Routine TrophyDemoDirector::SwapTrophy() {
  Caption("Right-click to take a trophy off the shelf and swap it any time.", 4.4);
  co_await GameSeconds{0.8};
  co_await cursor_->Click(1);
  co_await WaitFor("taken_off", [] { return Own().GetTrophyInSlot(kCaptain, 0).empty(); });
  co_await GameSeconds{0.8};
  co_await cursor_->MoveTo(IconOf(kRenegade), 0.9);
  co_await cursor_->DragTo(CaptainsSlot(), 1.2);
  co_await WaitFor("placed_again", [] { return Own().GetTrophyInSlot(kCaptain, 0) == kRenegade; });
  co_await GameSeconds{1.2};
}

Routine TrophyDemoDirector::Close() {
  Caption("12 trophies. 3 shelves. Permanent bonuses.", 3.4);
  co_await cursor_->MoveTo(Seen::Find("TrophyRoomPanelUI/Close"), 1.2);
  co_await GameSeconds{0.4};
  co_await cursor_->Click();
  co_await GameSeconds{2.6};
}
