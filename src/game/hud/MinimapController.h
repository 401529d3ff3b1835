// The minimap: the whole sea map that the captain is on, with its islands, a dot for each ship and tower, and
// a frame around what the camera shows. Pressing or dragging on it moves the camera there.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Event.h"
#include "ui/PointerEvent.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

class Combatant;
class MapLocationOnline;
class UiButton;

class MinimapController : public Component, public HandlesPress, public HandlesDrag {
 public:
  static MinimapController& AddTo(UiRect& hud);
  // A round button on a corner of the frame: {1, −1} is the lower right one. Nothing where there is no
  // minimap.
  static UiButton* AddCornerButton(Vec2 corner, std::string name, std::string_view icon, std::string hint,
                                   OwnedCall onClick);

  void OnAfterFrame() override;
  void OnPointerDown(const PointerEvent& event) override { MoveCameraTo(event.position); }
  void OnDrag(const PointerEvent& event) override { MoveCameraTo(event.position); }

 private:
  struct Tracked {
    Ref<MapLocationOnline> location;
    Ref<Combatant> fighter;  // none for glitter
    Color color;
    bool isGoal = false;  // of a quest under way
    bool isRenowned = false;
    bool IsShownOn(const MapLocationOnline* map) const;
  };

  UiRect& content() const { return *Sibling<UiRect>(); }
  // Places on the minimap count from its middle.
  Vec2 WorldToMinimapLocal(Vec2 world) const;
  Vec2 MinimapLocalToWorld(Vec2 local) const;
  Vec2 ClampViewRect(Vec2 middle) const;
  void MoveCameraTo(Vec2 pixel);

  void BuildTitle(UiRect& panel);
  void Scan();
  void UpdateDots();
  void UpdateViewRect();
  void UpdateTexts();
  void UpdateHarborMarker();
  void UpdateBackground();

  Rect bounds_;  // of the sea map
  Vec2 scale_;   // units of the minimap for each of the world
  double nextScan_ = 0;
  std::vector<Tracked> tracked_;
  std::vector<std::pair<Vec2, Color>> places_;  // that quests send the captain to
  SpritePtr dot_, captain_, goal_;
  std::vector<Ref<UiImage>> dots_;  // only grows; those over are switched off
  Ref<UiRect> dotLayer_, viewRect_, harborMarker_;
  Ref<UiLabel> mapCodeText_, coordNumberText_, coordLettersText_;
};
