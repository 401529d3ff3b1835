// Where the panels of the play screen stand that carry a MovablePanel. The player arranges them with
// HudConfigManager, and chooses a side for the minimap and for the bars below. Both are kept by the corner or
// edge that a panel is near, so that they hold at every resolution. Mouse and fingers have each their own
// place for what they have moved.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "ui/UiLayout.h"

struct MovablePanel : Component {
  // `panelId` names the place in the preferences. An empty panel shows as `whenEmpty` in the editor.
  MovablePanel(std::string_view panelId, std::string_view inTurkish, std::string_view inEnglish,
               Vec2 whenEmpty = {})
      : id(panelId), turkish(inTurkish), english(inEnglish), emptySize(whenEmpty) {}
  const std::string_view id, turkish, english;
  const Vec2 emptySize;
  Ref<UiRect> seen;  // where that may reach out of the panel's own rectangle
};

class HudLayout : public Component {
 public:
  // A rectangle's place in its parent, apart from its size.
  struct Place {
    Vec2 anchor, pivot, position;
    static Place Of(const UiRect& rect) { return {rect.anchorMin, rect.pivot, rect.anchoredPosition}; }
    void Give(UiRect& rect) const;
    Place Mirrored() const;
    bool operator==(const Place&) const = default;
  };
  struct Panel {
    std::string_view id, turkish, english;
    Vec2 emptySize;  // what the editor shows of it while there is nothing to see
    Ref<UiRect> rect, seen;
    Place home, own;
    Place shown;  // as the game has put it there
    // Its contents stand in a row or in a column.
    UiGroup* group() const { return rect->object().Get<UiGroup>(); }
  };

  static HudLayout& AddTo(UiRect& hud);
  static HudLayout* Instance();

  // ---- The player's choices
  enum class Side { AsBuilt, Other };
  enum class Bars { Left, Middle, Right };
  static Side MinimapSide();
  static void SetMinimapSide(Side side);
  static Bars BarsSide();
  static void SetBarsSide(Bars side);
  // Of these two.
  static void ResetToDefault();

  // Where on the screen, in pixels, panels and the controls for fingers stand now.
  static std::vector<Rect> TakenAreas();
  Ref<UiRect> touchControls;  // each child is one of them
  // The stick among them, as panels see it, from the lower left corner of the screen. None for a mouse.
  static std::optional<Rect> Stick();

  // ---- For the editor
  std::vector<Panel>& panels() { return panels_; }
  // Everything goes where the player wants it.
  void Apply();
  // The same with the minimap and the bars on these sides, whatever he has chosen.
  void Arrange(Side minimap, Bars bars);
  // What stands elsewhere by now is the player's own, also after the next start.
  void Keep();
  // Every panel back to where it was built, for good.
  void ResetAll();
  static void SetVertical(const Panel& panel, bool isVertical);
  void ToggleOrientation(const Panel& panel) const;

  void OnStart() override;
  void OnFrame() override;

 private:
  static Place PlaceWanted(const Panel& panel);
  // Where one of the controls for fingers stands, as panels see it.
  std::optional<Rect> TouchControl(std::string_view name) const;
  void MakeRoomForFingers(const Panel& panel, Bars side, Place& place) const;
  void RaiseChatOverBars();

  std::vector<Panel> panels_;
  std::pair<Vec2, float> screen_;  // its size, and how large the player wants everything
};
