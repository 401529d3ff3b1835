// What a trophy is about, next to the pointer that rests on it: how far the captain has come with it, what it
// does now and will do next, and each deed that it asks for.
#pragma once

#include "engine/Routine.h"
#include "ui/PointerEvent.h"

struct TrophyDefinition;
struct TrophyRequirement;
class UiRect;

class TrophyInfoPanelUI : public Component {
 public:
  // Over all that is on a canvas, hidden.
  static TrophyInfoPanelUI& AddTo(UiRect& canvas);

  // For the mouse, or for a finger that rests where it came down.
  void Show(const TrophyDefinition& trophy, const PointerEvent& pointer);
  // What it shows may have changed.
  void Refresh();
  void Hide();

  void OnAfterFrame() override;

 private:
  void AddDeed(const TrophyRequirement& deed, int32_t count, float& down);
  void FollowPointer();

  const TrophyDefinition* trophy_ = nullptr;
  PointerEvent pointer_;
};

// On whatever stands for a trophy.
class TrophyHoverInfoUI : public Component, public HandlesHover, public ExplainsItself {
 public:
  void SetTrophy(const TrophyDefinition& trophy, TrophyInfoPanelUI& panel);

  void OnDisable() override;
  void OnPointerEnter(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent&) override { OnDisable(); }
  bool HasHint() const override { return true; }

 private:
  Routine Show(PointerEvent pointer);

  const TrophyDefinition* trophy_ = nullptr;
  Ref<TrophyInfoPanelUI> panel_;
  bool isPointedAt_ = false;
  Routine showing_;
};
