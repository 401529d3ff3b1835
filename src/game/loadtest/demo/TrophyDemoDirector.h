// Plays the trophy room to a camera, as a captain would use it, on an account that PlayTrophyDemo has
// prepared. In its folder are raw.mp4, and timeline.jsonl for whoever cuts the film: what the captions say,
// and what to zoom in on. Both stand there and not in the picture. done.txt comes last.
#pragma once

#include "base/Files.h"
#include "engine/LineWriter.h"
#include "engine/Routine.h"

class DemoCursor;
class FrameRecorder;
class NpcIdentityOnline;
enum class GameLanguage : int32_t;

class TrophyDemoDirector : public Component {
 public:
  Routine Run();
  void OnFrame() override;
  void OnQuit() override { SpeakAsBefore(); }

 private:
  // ---- The scenes, in their order
  Routine SetUp();
  Routine WinTheTrophy();
  Routine Attack(Ref<NpcIdentityOnline> npc);
  Routine OpenTheRoom();
  Routine ShowShelves();
  Routine ShowTasks();
  Routine BuySlot();
  Routine PlaceTrophy();
  Routine TryAnotherShelf();
  Routine RaiseSlotAndTrophy();
  Routine SwapTrophy();
  Routine Close();
  Routine WrapUp();
  // The film's language would stay with whoever plays on this machine.
  void SpeakAsBefore();

  // Goes on in any case. The bot's events say whether it came to be.
  Routine WaitFor(std::string_view step, std::function<bool()> condition, double most = 5);

  // ---- For the cutter
  void Mark(std::string_view type, std::string_view more = {});
  void Caption(std::string_view text, double seconds);
  // Beside the scene, which does not wait for it.
  Routine Focus(Ref<Object> element, double seconds, double zoom);

  Path folder_;
  LineWriter timeline_;
  Ref<DemoCursor> cursor_;
  Ref<FrameRecorder> recorder_;
  std::optional<GameLanguage> language_;  // before the film
};
