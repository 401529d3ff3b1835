// Tells the player what happened: a purchase, a reward, a refusal. Each text is a line over the sea that goes
// after some seconds. It may hold names of players, so it has no tags. Above a window there is room for few:
// the newest comes first, then what the captain has worked for. What newer ones have covered does not come
// back, because it would seem to be news; the logbook has it.
//
//   RewardMessageUI::Notify(text);
//
// It also decides who gives way to whom in the middle of the sky: notices come below a question, titles below
// the notices, and both stay off windows and countdowns.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Color.h"
#include "engine/Component.h"

class UiLabel;
class UiRect;

// On what stands below the top bar and may not be covered by notices, such as a question: they come below it.
class NoticesBelow : public Component {};
// On what stands over the sea and may not be covered either, such as a countdown: they stay above it.
class NoticesAbove : public Component {};

class RewardMessageUI : public Component {
 public:
  // Below the middle of the top bar.
  static RewardMessageUI& AddTo(UiRect& hud);
  // ShowSimple on the play screen; nothing where there is none.
  static void Notify(std::string_view message, std::string_view forLogbook = {});
  // A larger notice that stays longer, and waits until it is seen, for what the captain has worked for. Texts
  // of the game only.
  static void Celebrate(std::string_view deed, std::string_view rewards);

  float showSeconds = 4;
  int maxMessages = 5;

  // What the notices leave free for a title of that width, in units from the upper edge. There may be none.
  struct Room {
    float from = 0, to = 0;
  };
  Room RoomForTitle(float width) const;

  // In whatever language the server sent it. A text that begins with "+" is golden. The logbook may keep
  // another one, which says on its own what it is about.
  void ShowSimple(std::string_view message, std::string_view forLogbook = {});
  // Sinking a renowned one is a deed.
  void ShowNpcReward(std::string_view npcName, bool isRenowned, int64_t gold, int64_t pearl, int32_t xp);
  void ShowKillReward(std::string_view victimName, int64_t awardedBp);

  void OnFrame() override;

 private:
  struct Line {
    Ref<UiRect> rect;
    double seconds;  // it stays on the screen
    bool isDeed;
    double shown = 0, hidden = 0;  // for how long it has been
    std::string text;              // of a plain notice, and how often it has come in a row
    int times = 1;

    bool IsShown() const;
    bool IsOver() const;
  };
  void Add(UiLabel& label, Color textColor, double seconds, bool isDeed);
  // Between the top bar and the open windows: menus and tabs stay free.
  void Place();
  // Where windows and countdowns begin that something of that width would cover.
  float Floor(float width) const;
  float DownTo(float pixel) const;

  std::vector<Line> lines_;  // the oldest first
  float end_ = 0;            // of the last one, from the upper edge
};
